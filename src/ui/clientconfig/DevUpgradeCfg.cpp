#include "DevUpgradeCfg.h"

#include "ConfigPage.h"
#include "base/Common.h"
#include "widgets/Fields.h"
#include "widgets/Messages.h"

#include <QCheckBox>
#include <QDateTimeEdit>
#include <QFileDialog>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpressionValidator>

#include <tuple>

namespace
{

constexpr int MostUpgrades = 60;

/// What the user can change on the page.
auto choices(const CUpgParamCfg& param)
{
    return std::tie(param.m_nThreadCount, param.m_bTimeEnable, param.m_oStartTime, param.m_oEndTime,
                    param.m_strOnlinePath, param.m_bAutoCheck);
}

QVariantMap settingsOf(const CUpgParamCfg& param)
{
    const QString format = QStringLiteral("yyyy-MM-dd hh:mm");
    return {{"ThreadCount", param.m_nThreadCount},
            {"UpgradeTimeEnable", param.m_bTimeEnable},
            {"UpgradeStartTime", param.m_oStartTime.toString(format)},
            {"UpgradeEndTime", param.m_oEndTime.toString(format)},
            {"UpgradeOnlinePath", param.m_strOnlinePath},
            {"UpgradeAutoCheck", param.m_bAutoCheck}};
}

QDateTimeEdit* makeTimeEdit(const char* name)
{
    auto* edit = new QDateTimeEdit;
    edit->setObjectName(name);
    edit->setDisplayFormat("yyyy/M/d H:mm");
    acceptTypedSeparators(edit);
    edit->setFixedSize(150, FormGrid::FieldHeight);
    return edit;
}

} // namespace

DevUpgradeCfg::DevUpgradeCfg(QWidget* parent) : QWidget(parent)
{
    setObjectName("DevUpgradeCfg");
    setWindowTitle(tr("Upgrade Config"));
    buildForm();
    initUpgradeCfg();
    slotCbxTimeClicked();
    connect(m_timeBox, &QCheckBox::toggled, this, &DevUpgradeCfg::slotCbxTimeClicked);
    connect(m_countEdit, &QLineEdit::editingFinished, this, &DevUpgradeCfg::onEditEnd);
}

void DevUpgradeCfg::buildForm()
{
    QGridLayout* grid = ConfigPage::addGroup(this, tr("Auto Upgrade Detection:"));
    m_autoCheckBox = new QCheckBox(tr("Auto Upgrade Detection"));
    m_autoCheckBox->setObjectName("cbxAutoCheck");
    grid->addWidget(m_autoCheckBox, 0, 0, 1, -1, Qt::AlignLeft);
    ConfigPage::addNote(grid, 1,
                        tr("Note: Auto detection will start after device import or software startup."));

    grid = ConfigPage::addGroup(this, tr("Max Upgrades"));
    m_countEdit = new QLineEdit;
    m_countEdit->setObjectName("labNumChoose");
    m_countEdit->setFixedSize(FormGrid::HalfFieldWidth, FormGrid::FieldHeight);
    m_countEdit->setToolTip(QStringLiteral("1~%1").arg(MostUpgrades));
    m_countEdit->setValidator(new QRegularExpressionValidator(QRegularExpression("[0-9]{1,2}"), this));
    FormGrid::addField(grid, 0, 0, tr("Max. Simultaneous Upgrades:"), m_countEdit);
    grid->setAlignment(m_countEdit, Qt::AlignLeft);

    grid = ConfigPage::addGroup(this, tr("Upgrade Time"));
    m_timeBox = new QCheckBox(tr("Upgrade Time:"));
    m_timeBox->setObjectName("cbxTimeState");
    m_times = new QWidget;
    auto* times = new QHBoxLayout(m_times);
    times->setContentsMargins(0, 0, 0, 0);
    times->setSpacing(4);
    times->addWidget(m_startEdit = makeTimeEdit("dateTimeEditStart"));
    times->addWidget(new QLabel("~"));
    times->addWidget(m_endEdit = makeTimeEdit("dateTimeEditEnd"));
    grid->addWidget(m_timeBox, 0, 0);
    grid->addWidget(m_times, 0, 1, 1, -1, Qt::AlignLeft);

    grid = ConfigPage::addGroup(this, tr("Online Upgrade Path"));
    const ConfigPage::FolderRow row = ConfigPage::addFolderRow(grid, tr("File Path:"), tr("Browse"));
    m_pathEdit = row.edit;
    connect(row.browseBtn, &QPushButton::clicked, this, &DevUpgradeCfg::slotChooseUgdFile);
}

void DevUpgradeCfg::initUpgradeCfg()
{
    m_countEdit->setText(QString::number(m_oUpgParamCfg.m_nThreadCount));
    m_timeBox->setChecked(m_oUpgParamCfg.m_bTimeEnable);
    m_startEdit->setDateTime(m_oUpgParamCfg.m_oStartTime);
    m_endEdit->setDateTime(m_oUpgParamCfg.m_oEndTime);
    m_pathEdit->setText(m_oUpgParamCfg.m_strOnlinePath);
    m_autoCheckBox->setChecked(m_oUpgParamCfg.m_bAutoCheck);
}

int DevUpgradeCfg::threadCount() const
{
    return qBound(1, m_countEdit->text().toInt(), MostUpgrades);
}

void DevUpgradeCfg::onEditEnd()
{
    m_countEdit->setText(QString::number(threadCount()));
}

void DevUpgradeCfg::slotCbxTimeClicked()
{
    m_times->setEnabled(m_timeBox->isChecked());
}

void DevUpgradeCfg::slotChooseUgdFile()
{
    ensureDirExists(m_pathEdit->text());
    const QString folder =
        QFileDialog::getExistingDirectory(this, tr("Select Upgrade File"), m_pathEdit->text());
    if (!folder.isEmpty())
        m_pathEdit->setText(folder);
}

int DevUpgradeCfg::saveConfig()
{
    CUpgParamCfg param(threadCount(), m_timeBox->isChecked(), m_startEdit->dateTime(), m_endEdit->dateTime(),
                       m_pathEdit->text(), m_oUpgParamCfg.m_bTaskEnable, m_autoCheckBox->isChecked());
    if (param.m_bTimeEnable && param.m_oStartTime >= param.m_oEndTime) {
        showWarning(this, tr("The start time should be earlier than the end time."));
        return ConfigPage::Refused;
    }
    const bool taskLosesWindow =
        m_oUpgParamCfg.m_bTimeEnable && m_oUpgParamCfg.m_bTaskEnable && !param.m_bTimeEnable;
    QVariantMap settings = settingsOf(param);
    if (taskLosesWindow) {
        const std::optional<bool> starts = ask(this, tr("Do you want to start the upgrade task now?"));
        if (!starts)
            return ConfigPage::Refused;
        // A task that is no longer marked as waiting starts at once; one that still is gets cancelled.
        if (*starts) {
            param.m_bTaskEnable = false;
            settings.insert("UpgradeTaskEnable", false);
        }
    }
    if (choices(param) == choices(m_oUpgParamCfg))
        return ConfigPage::Saved;
    if (ConfigPage::store(settings) != ConfigPage::Saved)
        return ConfigPage::NotWritten;
    m_oUpgParamCfg = param;
    emit sigUpParamChanged(param);
    return ConfigPage::Saved;
}

#include "moc_DevUpgradeCfg.cpp"
