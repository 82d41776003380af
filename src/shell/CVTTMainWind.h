#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QWidget>

#include <memory>

class CAppMainWgt;
class CBasicMainWgt;
class CCapMainWgt;
class CDevCfgMainWgt;
class CFilterFrame;
class CMenuFrame;
class CNvrMainWgt;
class CTitleFrame;
class CUgdMainWgt;
class CUpgradeCenterForm;
class ProjectCommands;

namespace Ui
{
class CVTTMainWind;
}

/// The program's window: menu column, title bar and the pages. Pages know each other only through the
/// signals that are connected here.
class CVTTMainWind : public QWidget
{
    Q_OBJECT

public:
    explicit CVTTMainWind(QWidget* parent = nullptr);
    ~CVTTMainWind() override;

    /// Gives the menu's width to the pages on a screen that is too narrow for both.
    void collapseMenuIfNarrow();

signals:
    void sigIsMaxWindow(bool maximised);
    void sigRefreshList();
    void sigAppCheckUpdate();

public slots:
    // The window itself
    void showMaxSlot();
    void showMinSlot();
    /// Fits the window to its screen.
    void onDesktopResize();

    // Pages
    void onShowBasicMainWgt();
    void slotShowDevCfgMainWgt();
    void onShowUgdMainWgt(int page);
    void onShowNvrMainWgt();
    void onShowCapMainWgt();
    void onShowAppMainWgt();
    void slotToDevManager();

    // Help
    void showAboutSlot();
    void showHelpSlot(const QString& language);
    void slotShowLicense(const QString& language);

private slots:
    // Between pages
    void slotUpdateDevCount(int count);
    void slotGetDevList();
    void onBasicCfgRet(CUIDeviceBean& dev);
    void slotFilteredListChanged();
    void slotUpdateDevCfgColumn(CUICustomMadeBean& choice);
    void slotUpdateBasicColumn(CUICustomMadeBean& choice);

    // Once, soon after the start
    void onClearTimerOut();
    void slotCheckUpgradeTask();

protected:
    void closeEvent(QCloseEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    /// Asks the user when devices are being worked on, or changes still wait for the database.
    bool mayQuit();
    void addPages();
    void connectFrames();
    void connectPages();
    void showPage(QWidget* page, bool withFilter);
    void openDocument(const QString& name, const QString& language, const QString& openFailed,
                      const QString& missing);

    std::unique_ptr<Ui::CVTTMainWind> ui;
    CMenuFrame* m_pMenuFrame = nullptr;
    CTitleFrame* m_pTitleFrame = nullptr;
    CFilterFrame* m_pFilterFrame = nullptr;
    CBasicMainWgt* m_pBasicMainWgt = nullptr;
    CDevCfgMainWgt* m_pDevCfgMainWgt = nullptr;
    CNvrMainWgt* m_pNvrMainWgt = nullptr;
    CCapMainWgt* m_pCapMainWgt = nullptr;
    CUgdMainWgt* m_pUgdMainWgt = nullptr; ///< stays hidden, outside the stack of pages
    CUpgradeCenterForm* m_pUpgradeCenterForm = nullptr;
    CAppMainWgt* m_pAppMainWgt = nullptr; ///< null in a customised edition
    ProjectCommands* m_projects = nullptr;
    QPoint m_oNormalPos; ///< where the window was before it was maximised
    bool m_bMax = false;
};
