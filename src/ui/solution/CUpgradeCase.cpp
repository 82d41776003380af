#include "CUpgradeCase.h"

#include "CCaseTitle.h"
#include "SolutionParts.h"
#include "base/CVTLogThread.h"
#include "upgradetables/CUpgradeCaseTableView.h"
#include "widgets/CGroupHeading.h"
#include "widgets/ElidedLabel.h"
#include "widgets/Fields.h"
#include "widgets/Messages.h"

#include <QComboBox>
#include <QGridLayout>
#include <QPointer>
#include <QRadioButton>
#include <QTextEdit>

namespace
{

/// The stars of required fields hang in the page's margin.
constexpr int StarWidth = 10;

QWidget* makeHeading(const QString& text, const QString& note)
{
    auto* heading = new CGroupHeading(text);
    auto* label = named<ElidedLabel>("InstructionLbl");
    label->setText(note);
    label->setProperty("caption", true);
    label->setContentsMargins(8, 0, 0, 0);
    heading->addWidget(label);
    return heading;
}

} // namespace

CUpgradeCase::CUpgradeCase(QWidget* parent)
    : QWidget(parent), m_smart(named<QRadioButton>("oSmartModeRad")),
      m_full(named<QRadioButton>("oFullModeRad")), m_solutions(makeCombo("oChoseCaseCbx")),
      m_versions(makeCombo("oChoseVersionCbx")), m_description(makeDescription("oCaseInfoTipLbl")),
      m_blank(named<QWidget>("oBlankFrm")), m_tableArea(named<QWidget>("oCaseDetailFrm")),
      m_title(new CCaseTitle), m_table(named<CUpgradeCaseTableView>("tableView"))
{
    makeTableArea();
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(FormGrid::SideMargin - StarWidth, 10, FormGrid::SideMargin, FormGrid::RowGap);
    grid->setSpacing(0);
    grid->setColumnMinimumWidth(0, StarWidth);
    grid->setColumnStretch(1, 1);
    grid->addWidget(
        makeHeading(tr("Select Mode & Solution"),
                    tr("Note: Please choose an upgrade mode and solution to upgrade your devices.")),
        0, 1);
    grid->addLayout(makeChoices(), 1, 0, 1, 2);
    grid->addWidget(makeHeading(tr("Solution Matching Table"),
                                tr("Note: Only manageable device types are displayed in this table.")),
                    2, 1);
    grid->addWidget(m_blank, 3, 1);
    grid->addWidget(m_tableArea, 3, 1);
    grid->setRowStretch(3, 1);
    setTabOrder(m_smart, m_full);
    setTabOrder(m_full, m_solutions);
    setTabOrder(m_solutions, m_versions);
    showMode(UpgradeMode::Smart);
    showChoice();

    const auto changed = qOverload<int>(&QComboBox::currentIndexChanged);
    connect(m_solutions, changed, this, &CUpgradeCase::slotCaseChanged);
    connect(m_versions, changed, this, &CUpgradeCase::slotCaseVerChanged);
    connect(m_smart, &QRadioButton::toggled, this, &CUpgradeCase::slotSmartModeToggled);
    connect(m_full, &QRadioButton::toggled, this, &CUpgradeCase::slotFullModeTooggled);
}

void CUpgradeCase::focusInEvent(QFocusEvent*)
{
    // With a focus proxy, Tab would pass over the mode.
    m_solutions->setFocus();
}

QLayout* CUpgradeCase::makeChoices()
{
    m_smart->setText(tr("Smart Upgrade"));
    m_full->setText(tr("Full Upgrade"));
    auto* modes = new QHBoxLayout;
    modes->setSpacing(4);
    modes->addWidget(m_smart);
    modes->addWidget(
        makeHelpTip(tr("Upgrades the device to the highest solution version if the current device "
                       "version is lower than the lowest solution version.")));
    modes->addSpacing(16);
    modes->addWidget(m_full);
    modes->addWidget(
        makeHelpTip(tr("Upgrades the device to the highest solution version if the current device "
                       "version is lower than the highest solution version.")));
    modes->addStretch();

    auto* grid = new QGridLayout;
    grid->setContentsMargins(0, 10, 0, 16);
    grid->setHorizontalSpacing(0);
    grid->setVerticalSpacing(FormGrid::RowGap);
    const QStringList labels{tr("Select Upgrade Mode"), tr("Select Solution"), tr("Select Solution Version")};
    for (int row = 0; row < labels.size(); ++row) {
        QLabel* const star = makeLabel("*", "StarLabel");
        star->setFixedSize(StarWidth, FormGrid::FieldHeight);
        grid->addWidget(star, row, 0);
        QLabel* const label = makeLabel(labels[row]);
        label->setContentsMargins(0, 0, 4, 0);
        grid->addWidget(label, row, 1);
    }
    grid->setColumnMinimumWidth(1, FormGrid::LabelWidth);
    grid->setColumnMinimumWidth(3, FormGrid::BlockGap);
    grid->setColumnStretch(4, 1);
    grid->addLayout(modes, 0, 2, 1, 3);
    grid->addWidget(m_solutions, 1, 2);
    grid->addWidget(m_versions, 2, 2);
    m_description->setFixedHeight(2 * FormGrid::FieldHeight + FormGrid::RowGap);
    grid->addWidget(m_description, 1, 4, 2, 1);
    return grid;
}

void CUpgradeCase::makeTableArea()
{
    m_table->hideChecks();
    auto* table = new QVBoxLayout(m_tableArea);
    table->setContentsMargins(0, 0, 0, 0);
    table->setSpacing(0);
    table->addWidget(m_title);
    table->addWidget(m_table, 1);

    auto* picture = named<QLabel>("oBlankLbl");
    picture->setPixmap(QIcon(":/images/ugd_empty_solution.png").pixmap(132, 88));
    auto* blank = new QVBoxLayout(m_blank);
    blank->addStretch();
    blank->addWidget(picture, 0, Qt::AlignHCenter);
    blank->addWidget(makeNote(tr("Select a solution to view the corresponding table.")), 0, Qt::AlignHCenter);
    blank->addStretch();
}

// Solution and version

void CUpgradeCase::setProjectName(const QString& name)
{
    m_settings = CSolutionSettings(name);
    selectSolution({});
    setCaseDetails({});
    setCaseRows({});
    refreshUgdMode();
    showChoice();
}

void CUpgradeCase::updateSolutionList(const QList<stSolutionProfile>& profiles)
{
    m_lstSolutionProfile = profiles;
    {
        const QSignalBlocker silent(m_solutions);
        m_solutions->clear();
        for (const stSolutionProfile& profile : profiles)
            m_solutions->addItem(profile.title());
    }
    const QString stored = m_settings.caseName();
    if (selectSolution(stored))
        return slotCaseChanged();
    if (!stored.isEmpty())
        LOG_ERROR(QStringLiteral("updateSolutionList:cannot find case name[%1]").arg(stored));
    showChoice();
}

void CUpgradeCase::RecoverCaseInfo(const CUgdCaseDetailInfo& info)
{
    if (!selectSolution(info.title()))
        LOG_ERROR(QStringLiteral("RecoverCaseInfo:cannot find case name[%1]").arg(info.title()));
    if (info.version.isEmpty()) {
        LOG_ERROR(QStringLiteral("RecoverCaseInfo::case version is empty. case name[%1]").arg(info.title()));
    } else if (!selectVersion(info.version)) {
        LOG_ERROR(QStringLiteral("RecoverCaseInfo::cannot find the case version:[%1] case name[%2]")
                      .arg(info.version, info.title()));
    }
    if (info.name.isEmpty() && info.type.isEmpty()) {
        showMode(UpgradeMode::Smart);
        m_settings.setSmartMode(true);
    }
    showChoice();
}

bool CUpgradeCase::selectSolution(const QString& title)
{
    const QSignalBlocker silent(m_solutions);
    m_solutions->setCurrentIndex(m_solutions->findText(title));
    fillVersions();
    return m_solutions->currentIndex() >= 0;
}

void CUpgradeCase::fillVersions()
{
    const QSignalBlocker silent(m_versions);
    m_versions->clear();
    m_versions->addItems(m_lstSolutionProfile.value(m_solutions->currentIndex()).versionList);
    m_versions->setCurrentIndex(-1);
}

bool CUpgradeCase::selectVersion(const QString& version)
{
    const QSignalBlocker silent(m_versions);
    m_versions->setCurrentIndex(m_versions->findText(version));
    return m_versions->currentIndex() >= 0;
}

void CUpgradeCase::slotCaseChanged()
{
    fillVersions();
    const QString stored = m_settings.caseVersion();
    if (stored.isEmpty()) {
        selectVersion(m_versions->itemText(m_versions->count() - 1));
    } else if (!selectVersion(stored)) {
        LOG_ERROR(QStringLiteral("slotCaseChanged::cannot find the case version:[%1] case name[%2]")
                      .arg(stored, m_solutions->currentText()));
    }
    slotCaseVerChanged();
}

void CUpgradeCase::slotCaseVerChanged()
{
    showChoice();
    if (CUgdCaseDetailInfo info = choice(); info.isComplete())
        emit sigGetCaseDetails(info);
}

CUgdCaseDetailInfo CUpgradeCase::choice() const
{
    const stSolutionProfile profile = m_lstSolutionProfile.value(m_solutions->currentIndex());
    CUgdCaseDetailInfo info;
    info.type = profile.type;
    info.name = profile.name;
    info.version = m_versions->currentText();
    return info;
}

/// Description and table of another case must not stand under this choice.
void CUpgradeCase::showChoice()
{
    const bool isKnown = m_details.isComplete() && m_details.isSameCase(choice());
    m_description->setPlainText(isKnown ? m_details.description : QString());
    m_tableArea->setVisible(isKnown);
    m_blank->setVisible(!isKnown);
    emit sigChoiceShown();
}

void CUpgradeCase::setCaseDetails(const CUgdCaseDetailInfo& info)
{
    m_details = info;
    m_title->setCaseDetails(info);
    showChoice();
}

void CUpgradeCase::setCaseRows(const QList<CUIDeviceBean>& rows)
{
    m_table->setCaseRows(rows);
}

// Mode

bool CUpgradeCase::isFullMode() const
{
    return !m_smart->isChecked();
}

void CUpgradeCase::slotSmartModeToggled(bool checked)
{
    if (checked) {
        askForMode(UpgradeMode::Smart,
                   tr("After switching to smart upgrade mode, devices lower than the lowest solution version "
                      "will be upgraded to the highest solution version. Continue?"));
    }
}

void CUpgradeCase::slotFullModeTooggled(bool checked)
{
    if (checked) {
        askForMode(UpgradeMode::Full,
                   tr("After switching to full upgrade mode, devices lower than the highest solution version "
                      "will be upgraded to the highest solution version. Continue?"));
    }
}

void CUpgradeCase::askForMode(UpgradeMode mode, const QString& question)
{
    const QPointer<CUpgradeCase> alive(this);
    const bool smart = mode == UpgradeMode::Smart;
    if (confirm(this, question)) {
        showMode(mode);
        m_settings.setSmartMode(smart);
        emit sigUgdModeChanged();
    } else if (alive) {
        showMode(smart ? UpgradeMode::Full : UpgradeMode::Smart);
    }
}

void CUpgradeCase::showMode(UpgradeMode mode)
{
    const QSignalBlocker silentSmart(m_smart);
    const QSignalBlocker silentFull(m_full);
    (mode == UpgradeMode::Smart ? m_smart : m_full)->setChecked(true);
    m_table->setLowestColumnHidden(mode == UpgradeMode::Full);
}

void CUpgradeCase::updateUgdMode(UpgradeMode mode)
{
    showMode(mode);
    LOG_INFO(QStringLiteral("updateUgdMode::change upgrade mode is [%1]").arg(int(mode)));
    emit sigUgdModeChanged();
}

void CUpgradeCase::refreshUgdMode()
{
    if (m_settings.hasCase())
        showMode(m_settings.isSmartMode() ? UpgradeMode::Smart : UpgradeMode::Full);
}

// Saving and going back

bool CUpgradeCase::saveCaseSetting()
{
    const CUgdCaseDetailInfo chosen = choice();
    return m_settings.setSmartMode(!isFullMode()) &&
           m_settings.storeCase(m_details.isSameCase(chosen) ? m_details : chosen);
}

void CUpgradeCase::backupCaseInfo()
{
    if (!m_settings.hasCase()) {
        LOG_ERROR(QStringLiteral("refreshUgdMode:cannot find ugd mode current pro name[%1]")
                      .arg(m_settings.projectName()));
    }
    refreshUgdMode();
    m_oBackupCase = choice();
    m_bBackupSmartMode = !isFullMode();
}

void CUpgradeCase::restoreCaseInfo()
{
    const bool isSameMode = m_bBackupSmartMode != isFullMode();
    if (isSameMode && m_oBackupCase.isSameCase(choice()))
        return;
    if (!isSameMode) {
        showMode(m_bBackupSmartMode ? UpgradeMode::Smart : UpgradeMode::Full);
        m_settings.setSmartMode(m_bBackupSmartMode);
    }
    selectSolution(m_oBackupCase.title());
    selectVersion(m_oBackupCase.version);
    slotCaseVerChanged();
}

#include "moc_CUpgradeCase.cpp"
