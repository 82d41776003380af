#include "CDeviceUpgrade.h"

#include "base/Common.h"
#include "clientconfig/SysConfigDlg.h"
#include "ui_CDeviceUpgrade.h"
#include "upgrade/CCheckBatch.h"
#include "upgrade/PackageList.h"
#include "upgrade/UpgradeTarget.h"
#include "widgets/DialogPtr.h"
#include "widgets/FormGrid.h"
#include "widgets/Messages.h"
#include "widgets/TextRoom.h"
#include "widgets/TipInfo.h"
#include "widgets/WaitWidget.h"
#include "widgets/WidgetHelpers.h"

#include <QFileDialog>

#include <algorithm>
#include <functional>

namespace
{

constexpr int DialogWidth = 600;

/// Leaves the file as it is, or as missing as it was.
bool canWrite(const QString& path)
{
    QFile file(path);
    const bool existed = file.exists();
    const bool opened = file.open(QIODevice::WriteOnly | QIODevice::Append);
    if (opened && !existed)
        file.remove();
    return opened;
}

} // namespace

CDeviceUpgrade::CDeviceUpgrade(const QList<CUIDeviceBean>& devices, QWidget* parent)
    : DialogEx(parent), ui(std::make_unique<Ui::CDeviceUpgrade>()),
      m_pWaitWidget(new WaitWidget(false, false, true, false)), m_lstDev(devices),
      m_strTemplatePath(getConfigValue("UpgradeTemplatePath").toString()),
      m_strFilePath(getConfigValue("UpgradeFilePath").toString())
{
    ui->setupUi(this);
    setResizable(false);
    m_pWaitWidget->setParentWidget(this);

    auto* configBtn = new QPushButton(QIcon(":/images/config_inactive.png"), QString());
    configBtn->setObjectName("oUpgradeCfgBtn");
    configBtn->setToolTip(ui->configHeading->text());
    configBtn->setIconSize({24, 24});
    configBtn->setFixedSize(26, 26);
    configBtn->setAutoDefault(false);
    ui->configHeading->addWidget(configBtn);
    setTabOrder(ui->oBrowseBtn, configBtn);

    showParameters(CUpgParamCfg());
    slotUpgradeTypeChanged();

    // Devices that never answer are written as the list knows them.
    m_loginLimit.setSingleShot(true);
    connect(&m_loginLimit, &QTimer::timeout, this, &CDeviceUpgrade::writeUpgradeTemplate);
    for (QRadioButton* mode : {ui->radioLocalUpgrade, ui->radioOnLineUpgrade, ui->radioFileUpgrade})
        connect(mode, &QRadioButton::toggled, this, &CDeviceUpgrade::slotUpgradeTypeChanged);
    connect(ui->oOkBtn, &QPushButton::clicked, this, &CDeviceUpgrade::slotOkBtnClicked);
    connect(ui->oCancelBtn, &QPushButton::clicked, this, &CDeviceUpgrade::slotCancelClicked);
    connect(ui->oBrowseBtn, &QPushButton::clicked, this, &CDeviceUpgrade::slotChooseUgdFile);
    connect(ui->btnExport, &QPushButton::clicked, this, &CDeviceUpgrade::slotExportTemplateFile);
    connect(ui->btnCheckDwd, &QPushButton::clicked, this, &CDeviceUpgrade::slotCheckDwnClicked);
    connect(configBtn, &QPushButton::clicked, this, &CDeviceUpgrade::slotConfigClicked);
}

CDeviceUpgrade::~CDeviceUpgrade() = default;

// The form

void CDeviceUpgrade::slotUpgradeTypeChanged()
{
    if (ui->radioLocalUpgrade->isChecked()) {
        m_nUpgradeType = TemplateFile;
        showPath(m_strTemplatePath);
        ui->hintLbl->setText(tr("Note: This mode uses a template that specifies paths to upgrade packages on "
                                "your computer and uses them to upgrade different types of devices."));
    } else if (ui->radioOnLineUpgrade->isChecked()) {
        m_nUpgradeType = Online;
        ui->hintLbl->setText(tr(
            "Note: This mode obtains upgrade packages from the cloud to upgrade various types of devices."));
    } else {
        m_nUpgradeType = SingleFile;
        showPath(m_strFilePath);
        ui->hintLbl->setText(
            tr("Note: This mode uploads upgrade files to upgrade devices of the same type."));
    }
    for (QWidget* part : QWidgetList{ui->labelCheckDwd, ui->btnCheckDwd})
        part->setVisible(offersCheckAndDownload());
    for (QWidget* part : QWidgetList{ui->labelExport, ui->btnExport})
        part->setVisible(m_nUpgradeType == TemplateFile);
    for (QWidget* part : QWidgetList{ui->labelPath, ui->widgetPath})
        part->setVisible(m_nUpgradeType != Online);
    for (QWidget* part : QWidgetList{ui->labelOnlinePath, ui->oOnlinePathLbl})
        part->setVisible(m_nUpgradeType == Online);
    fitHeight();
}

/// Not for channels: the list of such a download names their recorder, which would be flashed in their place.
bool CDeviceUpgrade::offersCheckAndDownload() const
{
    return m_nUpgradeType == TemplateFile && m_lstDev.value(0).m_nUpgradeTarget == UPGRADE_TARGET_DEVICE;
}

void CDeviceUpgrade::showPath(const QString& path)
{
    ui->oBrowseLineEdit->setText(path);
    ui->oBrowseLineEdit->setToolTip(plainToolTip(path));
}

void CDeviceUpgrade::showParameters(const CUpgParamCfg& param)
{
    static const QString Format = QStringLiteral("yyyy-MM-dd hh:mm");
    ui->oMaxUpNumlbl->setNum(param.m_nThreadCount);
    ui->oTimeRangeLbl->setText(param.m_oStartTime.toString(Format) + " ~ " +
                               param.m_oEndTime.toString(Format));
    ui->labelTime->setVisible(param.m_bTimeEnable);
    ui->oTimeRangeLbl->setVisible(param.m_bTimeEnable);
    ui->oOnlinePathLbl->setText(param.m_strOnlinePath);
}

void CDeviceUpgrade::fitHeight()
{
    ensurePolished();
    // Translated labels and modes may need more than the form gives them.
    const int labelWidth = widenLabels({ui->labelUpgradeType, ui->labelCheckDwd, ui->labelExport,
                                        ui->labelPath, ui->labelMaxUp, ui->labelTime, ui->labelOnlinePath});
    layout()->activate();
    const int width =
        qMax(DialogWidth, labelWidth + ui->modes->sizeHint().width() + 2 * (FormGrid::SideMargin + 1));
    setFixedSize(width, layout()->totalHeightForWidth(width));
}

void CDeviceUpgrade::slotChooseUgdFile()
{
    const bool isTemplate = m_nUpgradeType == TemplateFile;
    QString& chosen = isTemplate ? m_strTemplatePath : m_strFilePath;
    const QString start =
        isTemplate && chosen.contains(".csv") ? chosen.left(chosen.lastIndexOf('/') + 1) : chosen;
    const QString path = QFileDialog::getOpenFileName(
        this, tr("Select Upgrade File"), start,
        isTemplate ? tr("csv Files(*.csv)") : tr("zip Files (*.zip);;bin Files (*.bin);;tgz Files (*.tgz)"));
    if (path.isEmpty())
        return;
    chosen = path;
    setConfigValue(isTemplate ? "UpgradeTemplatePath" : "UpgradeFilePath", path);
    showPath(path);
}

void CDeviceUpgrade::slotConfigClicked()
{
    const DialogPtr options(new SysConfigDlg(this));
    connect(options.get(), &SysConfigDlg::sigUpParamChanged, this, &CDeviceUpgrade::slotMaxUpgradeNum);
    options->exec();
}

void CDeviceUpgrade::slotMaxUpgradeNum(const CUpgParamCfg& param)
{
    showParameters(param);
    fitHeight();
    emit sigMaxUpNumChanged(param);
}

// Upgrading

void CDeviceUpgrade::slotOkBtnClicked()
{
    if (!prepareDevices())
        return;
    // The task may have started, or been cancelled, while this dialog was open.
    const bool hasTask = CUpgParamCfg().m_bTaskEnable;
    if (confirm(this, hasTask ? tr("An upgrade task already exists. Overwrite it?")
                              : tr("Do you want to upgrade the software?")))
        accept();
}

void CDeviceUpgrade::slotCancelClicked()
{
    reject();
}

bool CDeviceUpgrade::prepareDevices()
{
    const QString path = ui->oBrowseLineEdit->text();
    const bool isPackage = UpgradeFile::isPackagePath(path);
    if ((m_nUpgradeType == TemplateFile && !path.contains(".csv")) ||
        (m_nUpgradeType == SingleFile && !isPackage)) {
        showWarning(this, tr("Please select the upgrade file."));
        return false;
    }
    if (m_nUpgradeType == TemplateFile)
        return !readUpgradeTemplate();

    m_lstUgdDev = m_lstDev;
    for (CUIDeviceBean& dev : m_lstUgdDev) {
        dev.m_enDevTask = m_nUpgradeType == Online ? DEV_TASK_ONLINE_UPGRADE : DEV_TASK_LOCAL_UPGRADE;
        if (m_nUpgradeType == SingleFile) {
            dev.m_strUpgradeFilePath = path;
            dev.m_lstUpgChnFile = QVector<QString>(chosenChannelCount(dev), path).toList();
            for (CUIDeviceBean& channel : dev.m_lstChannel)
                channel.m_strTargetVersion.clear(); // the user's file may take it to any version
        }
    }
    return true;
}

bool CDeviceUpgrade::readUpgradeTemplate()
{
    m_lstUgdDev.clear();
    UpgradeFile::Reading reading = UpgradeFile::readTemplate(m_strTemplatePath, m_lstDev, m_lstUgdDev);
    if (m_nTemplateMode == UpgradeFile::ChannelTemplate && reading == UpgradeFile::Reading::Ok) {
        // The user has chosen channels. A recorder that the file names alone would be flashed in their place.
        const auto namesNoChannel = [](const CUIDeviceBean& dev) {
            return std::all_of(dev.m_lstUpgChnFile.cbegin(), dev.m_lstUpgChnFile.cend(),
                               std::mem_fn(&QString::isEmpty));
        };
        m_lstUgdDev.erase(std::remove_if(m_lstUgdDev.begin(), m_lstUgdDev.end(), namesNoChannel),
                          m_lstUgdDev.end());
    }
    if (m_lstUgdDev.isEmpty() && reading == UpgradeFile::Reading::Ok)
        reading = UpgradeFile::Reading::Invalid;
    if (reading == UpgradeFile::Reading::CannotOpen)
        showWarning(this, tr("Failed to open file."));
    else if (reading == UpgradeFile::Reading::Invalid)
        showWarning(this, tr("The imported file is invalid. Please download the template and try again."));
    return reading != UpgradeFile::Reading::Ok;
}

// Templates

void CDeviceUpgrade::slotExportTemplateFile()
{
    const QString path = askForCsvFile(this, tr("Export Upgrade Template"), tr("Upgrade Template(*.csv)"),
                                       getAppDir(), tr("Upgrade Template"), false);
    if (path.isEmpty())
        return;
    if (!canWrite(path)) {
        showWarning(this, tr("Failed to open file."));
        return;
    }
    m_strExportPath = path;
    if (m_nTemplateMode == UpgradeFile::ChannelTemplate || m_lstDev.isEmpty()) {
        writeUpgradeTemplate();
        return;
    }

    // A device template holds what only a login tells.
    QList<CUIDeviceBean> toLogin = m_lstDev;
    for (int i = 0; i < toLogin.size(); ++i) {
        toLogin[i].m_enDevTask = DEV_TASK_UPGRADE_INFO;
        m_awaitedLogins.insert(toLogin[i].m_lDevId, i);
    }
    m_pWaitWidget->show();
    m_pWaitWidget->raise();
    m_loginLimit.start(CCheckBatch::DefaultPatience);
    emit sigLoginDev(toLogin);
}

void CDeviceUpgrade::slotLoginFinish(const CUIDeviceBean& report)
{
    const auto awaited = m_awaitedLogins.constFind(report.m_lDevId);
    if (awaited == m_awaitedLogins.cend())
        return;
    CUIDeviceBean& dev = m_lstDev[*awaited];
    m_awaitedLogins.erase(awaited);
    // Another device has the address now, and must not become the one that is to be upgraded.
    if (!serialsDiffer(dev.m_strSerialNum, report.m_strSerialNum)) {
        dev.m_strSerialNum = report.m_strSerialNum;
        dev.m_strProtoName = report.m_strProtoName;
        dev.m_strUbootVersion = report.m_strUbootVersion;
        dev.m_strHardwareVersion = report.m_strHardwareVersion;
        dev.m_strModel = report.m_strModel;
        dev.m_strVersion = report.m_strVersion;
    }
    // The last report comes from the middle of the device list's work, where no message box may open.
    m_loginLimit.start(m_awaitedLogins.isEmpty() ? 0 : CCheckBatch::DefaultPatience);
}

void CDeviceUpgrade::writeUpgradeTemplate()
{
    m_awaitedLogins.clear();
    m_pWaitWidget->hide();
    if (UpgradeFile::writeTemplate(m_strExportPath, m_lstDev, m_nTemplateMode))
        TipInfo::getInstance()->showTip(TipInfo::Success, tr("Export template successfully!"));
    else
        showWarning(this, tr("Failed to open file."));
}

void CDeviceUpgrade::slotCheckDwnClicked()
{
    ui->btnCheckDwd->setText(tr("Downloading..."));
    ui->btnCheckDwd->setEnabled(false);
    emit sigCheckDownload();
}

void CDeviceUpgrade::slotCheckDwnFinish(const QString& listPath)
{
    if (offersCheckAndDownload() && !listPath.isEmpty()) {
        m_strTemplatePath = listPath;
        showPath(listPath);
    }
    ui->btnCheckDwd->setText(tr("Check and Download"));
    ui->btnCheckDwd->setEnabled(true);
}

#include "moc_CDeviceUpgrade.cpp"
