#include "CUpgradeWizard.h"

#include "CUpgradeCase.h"
#include "CUpgradeCheckList.h"
#include "SolutionParts.h"
#include "upgradetables/ButtonBar.h"
#include "upgradetables/ToolButton.h"
#include "widgets/CustomStep.h"
#include "widgets/CustomStepBtn.h"
#include "widgets/Messages.h"

#include <QStackedWidget>

CUpgradeWizard::CUpgradeWizard(QWidget* parent)
    : QWidget(parent), m_steps(named<CustomStep>("stepwidget")), m_backBar(makeBackBar()),
      m_pages(new QStackedWidget), m_casePage(named<CUpgradeCase>("oSolutionCaseWgt")),
      m_checkPage(named<CUpgradeCheckList>("oUgdCheckWgt")), m_buttonBar(makeButtonBar({}))
{
    setObjectName("oUgdCaseFrm");
    setAttribute(Qt::WA_StyledBackground);
    makeSteps();
    m_pages->addWidget(m_casePage);
    m_pages->addWidget(m_checkPage);

    addButton(Editing, Cancelled, "oCancelBtn", tr("Cancel"));
    m_needChoice << addButton(Editing, Saved, "oCaseSaveBtn", tr("Save"))
                 << addButton(Editing, SavedAndCheck, "oSaveBtn", tr("Save && Check for Upgrades"))
                 << addButton(SolutionStep, Next, "oSaveBtn", tr("Next"));
    addButton(DeviceStep, WentBack, "oCancelBtn", tr("Back"));
    addButton(DeviceStep, Download, "oCaseSaveBtn", tr("Download Upgrade"));
    addButton(DeviceStep, DownloadAndUpgrade, "oSaveBtn", tr("Download and Upgrade"));

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_steps);
    layout->addWidget(m_backBar);
    layout->addWidget(m_pages, 1);
    layout->addWidget(m_buttonBar);
    setWizardMode(SolutionStep);
    enableButtons();
    connect(m_casePage, &CUpgradeCase::sigChoiceShown, this, &CUpgradeWizard::enableButtons);
}

void CUpgradeWizard::makeSteps()
{
    m_steps->setFixedHeight(102);
    m_steps->setStepCount(2);
    CustomStepBtn* const solution = m_steps->stepBtnList().first();
    solution->setTitle(tr("Select Mode & Solution"));
    solution->setImages(":/images/wizard_step_1_active.png", ":/images/wizard_step_1_active.png",
                        ":/images/wizard_step_complete.png");
    CustomStepBtn* const devices = m_steps->stepBtnList().last();
    devices->setTitle(tr("Device Upgrade"));
    devices->setImages(":/images/wizard_step_2_normal.png", ":/images/wizard_step_2_active.png",
                       ":/images/wizard_step_complete.png");
    connect(m_steps, &CustomStep::sigBtnClicked, this, &CUpgradeWizard::slotStepClicked);
}

QWidget* CUpgradeWizard::makeBackBar()
{
    QPushButton* const back = makeToolButton(tr("Back"), "ClearBtn", "pre_page_btn", "pre_page_btn");
    connect(back, &QPushButton::clicked, this, [this] { slotBtnClicked(Cancelled); });
    auto* bar = named<QWidget>("oBackFrm");
    auto* row = new QHBoxLayout(bar);
    row->setContentsMargins(FormGrid::RowGap, FormGrid::RowGap, 0, 0);
    row->addWidget(back, 0, Qt::AlignLeft);
    return bar;
}

QPushButton* CUpgradeWizard::addButton(Mode mode, Operation operation, const QString& name,
                                       const QString& text)
{
    QPushButton* const button = makeButton(name, text);
    m_buttonBar->layout()->addWidget(button);
    m_buttons.insert(mode, button);
    connect(button, &QPushButton::clicked, this, [this, operation] { slotBtnClicked(operation); });
    return button;
}

void CUpgradeWizard::setWizardMode(Mode mode)
{
    m_mode = mode;
    m_steps->setVisible(mode != Editing);
    m_steps->setCurrentStep(mode == DeviceStep ? 1 : 0);
    m_backBar->setVisible(mode == Editing);
    m_pages->setCurrentIndex(mode == DeviceStep ? 1 : 0);
    // The button that was pressed goes away, and would pass the keyboard on to the menu.
    if (m_buttonBar->isAncestorOf(window()->focusWidget()))
        m_pages->currentWidget()->setFocus();
    for (auto button = m_buttons.cbegin(); button != m_buttons.cend(); ++button)
        (*button)->setVisible(button.key() == mode);
    if (mode == Editing)
        m_casePage->backupCaseInfo();
}

void CUpgradeWizard::setOperEnabled(bool enabled)
{
    for (QWidget* part : QWidgetList{m_steps, m_casePage, m_buttonBar})
        part->setEnabled(enabled);
}

void CUpgradeWizard::enableButtons()
{
    for (QPushButton* button : qAsConst(m_needChoice))
        button->setEnabled(m_casePage->choice().isComplete());
}

void CUpgradeWizard::slotStepClicked(int step)
{
    if (step == 0)
        setWizardMode(SolutionStep);
    else if (m_mode == SolutionStep && m_casePage->choice().isComplete())
        slotBtnClicked(Next);
}

void CUpgradeWizard::slotBtnClicked(Operation operation)
{
    switch (operation) {
    case Cancelled:
        m_casePage->restoreCaseInfo();
        break;
    case Saved:
    case SavedAndCheck:
        if (!saveChoice())
            return;
        break;
    case Next:
    case WentBack:
        setWizardMode(operation == Next ? DeviceStep : SolutionStep);
        break;
    case Download:
    case DownloadAndUpgrade:
        m_lstCheckedDev = m_checkPage->getCheckedDevList();
        if (!confirmOrder(this, !m_lstCheckedDev.isEmpty(), operation == DownloadAndUpgrade) || !saveChoice())
            return;
        break;
    }
    emit sigWizardOperType(operation);
}

bool CUpgradeWizard::saveChoice()
{
    if (m_casePage->saveCaseSetting())
        return true;
    showWarning(this, tr("Failed to save the solution."));
    return false;
}

#include "moc_CUpgradeWizard.cpp"
