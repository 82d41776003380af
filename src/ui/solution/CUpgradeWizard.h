#pragma once

#include "model/CUIDeviceBean.h"

#include <QMap>
#include <QWidget>

class CUpgradeCase;
class CUpgradeCheckList;
class CustomStep;
class QPushButton;
class QStackedWidget;

/// Leads a project without a solution through two steps: the solution, then the devices. Without its step bar
/// it is the editor behind "Change Solution". It saves the choice and tells the page what the user wants.
class CUpgradeWizard : public QWidget
{
    Q_OBJECT

public:
    enum Mode { SolutionStep = 0, DeviceStep = 1, Editing = 2 };
    enum Operation {
        Download = 0,
        Next = 1,
        DownloadAndUpgrade = 2,
        Saved = 3,
        SavedAndCheck = 4,
        Cancelled = 5,
        WentBack = 6,
    };

    explicit CUpgradeWizard(QWidget* parent = nullptr);

    CUpgradeCase* casePage() const { return m_casePage; }
    CUpgradeCheckList* checkPage() const { return m_checkPage; }

    /// Editing remembers the choice, so that Cancel can go back to it.
    void setWizardMode(Mode mode);
    Mode mode() const { return m_mode; }
    /// What was checked when the user last asked for a download or an upgrade.
    QList<CUIDeviceBean> getCheckedDevList() const { return m_lstCheckedDev; }
    /// Without the list of solutions there is nothing to operate.
    void setOperEnabled(bool enabled);

signals:
    void sigWizardOperType(CUpgradeWizard::Operation operation);

private:
    void makeSteps();
    QWidget* makeBackBar();
    QPushButton* addButton(Mode mode, Operation operation, const QString& name, const QString& text);
    void slotBtnClicked(Operation operation);
    void slotStepClicked(int step);
    void enableButtons();
    bool saveChoice();

    CustomStep* m_steps;
    QWidget* m_backBar;
    QStackedWidget* m_pages;
    CUpgradeCase* m_casePage;
    CUpgradeCheckList* m_checkPage;
    QWidget* m_buttonBar;
    QMultiMap<Mode, QPushButton*> m_buttons;
    QList<QPushButton*> m_needChoice; ///< disabled until a solution and a version are chosen
    Mode m_mode = SolutionStep;
    QList<CUIDeviceBean> m_lstCheckedDev;
};
