#pragma once

#include "WindowDrag.h"
#include "model/Records.h"

#include <QPixmap>
#include <QWidget>

#include <memory>

class CProjectCardWgt;
class CUpgradeCardWgt;
class CustomMenu;
class QVariantAnimation;

namespace Ui
{
class CMenuFrame;
}

/// The column at the left of the main window: project selector and one entry per page. Collapsed to its
/// icons, it shows the project and upgrade controls on cards that pop out beside them.
class CMenuFrame : public QWidget
{
    Q_OBJECT

public:
    explicit CMenuFrame(QWidget* parent = nullptr);
    ~CMenuFrame() override;

    /// Chooses the default project and announces it.
    void initProjectList(const QList<CProjectBean>& projects);
    /// After a project was added, changed or deleted. Chooses an added one unless told to keep the selection.
    void updateProjectList(const QList<CProjectBean>& projects, bool keepSelection);
    /// Shows the project as the current one, without asking the user and without a signal.
    void setCurrentProject(qint64 projectId);
    QString currentProjectName() const;

    /// Marks the device list's entry as current when that page was shown without a click in the menu.
    void selectDevManagement();
    /// Hides the entry of the solution page, for an edition without it.
    void hideSolutionUpgrade();
    /// At once, without the animation.
    void collapse();

signals:
    void sigShowBasicMainWgt();
    void sigShowDevCfgMainWgt();
    void sigShowUgdWgt(int page);
    void sigShowNvrMainWgt();
    void sigShowCapMainWgt();
    void sigShowAppMainWgt();
    void sigShowMax();
    void sigAddProjectDlg(bool saveDevices);
    void sigShowProjectDlg();
    void sigSelectProject(qlonglong projectId);

public slots:
    void isMaxWindow(bool maximised);

private slots:
    void slotUpgradeBtnClicked();
    void slotUpgradeCardClicked(int page);
    void slotSliderBtnClicked();
    void slotAnimationFinished();
    void slotAddProBtnClicked();
    void slotShowProBtnClicked();
    void slotSelectProject(int index);
    void slotCardSelectProject(int index);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    void initEntries();
    void initProjects();
    void choosePage(CustomMenu* entry);
    void clearPages(CustomMenu* except = nullptr);
    void showLogo();
    void announceProject();

    std::unique_ptr<Ui::CMenuFrame> ui;
    QVariantAnimation* m_animation;
    CUpgradeCardWgt* m_upgradeCard;
    CProjectCardWgt* m_projectCard;
    QList<CustomMenu*> m_pages;
    bool m_expanded = true;
    bool m_upgradeUnfolded = false;
    int m_upgradePage;
    qint64 m_project = -1; ///< the one last announced or set
    WindowDrag m_drag;
    bool m_maximised = false;
};
