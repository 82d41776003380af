#include "CManualAdd.h"

#include "base/CListFile.h"
#include "base/Common.h"
#include "base/Csv.h"
#include "device/DeviceListFile.h"
#include "device/HostRange.h"
#include "devicetable/CLoginDlg.h"
#include "ui_CManualAdd.h"
#include "widgets/CImportBtn.h"
#include "widgets/Messages.h"
#include "widgets/TipInfo.h"
#include "widgets/WidgetHelpers.h"

#include <QButtonGroup>
#include <QDateTime>
#include <QFileDialog>

namespace
{

const QString ExportPathKey = QStringLiteral("SearchExportPath");

} // namespace

CManualAdd::CManualAdd(QWidget* parent)
    : DialogEx(parent), ui(std::make_unique<Ui::CManualAdd>()), m_pModeGroup(new QButtonGroup(this))
{
    ui->setupUi(this);
    setResizable(false);
    ui->oUserEdt->setInputType(CVTLineEdit::UserName, 32, 1);
    ui->oPwdEdt->setInputType(CVTLineEdit::Password, 32, 0);
    ui->oPwdEdt->setPwdEyeEnabled(true);
    ui->oPortEdt->setNumRange(65535, 1);
    for (QLabel* label :
         {ui->oIPLabel, ui->oIpRangeLbl, ui->label_3, ui->label_4, ui->label_5, ui->label_6, ui->label_7})
        label->setToolTip(label->text());

    auto* browse = new CImportBtn(ui->oImportEdt);
    browse->setObjectName("BasicBtn");
    ui->oOkBtn->setObjectName("oSaveBtn");
    ui->oCancelBtn->setObjectName("BasicBtn");
    loadExportPath();
    ui->oImportEdt->setText(m_strExportPath);

    connect(ui->oOkBtn, &QPushButton::clicked, this, &CManualAdd::slotOkBtn);
    connect(ui->oCancelBtn, &QPushButton::clicked, this, &CManualAdd::slotCancelBtn);
    connect(ui->oExpBtn, &QPushButton::clicked, this, &CManualAdd::slotExportBtnClicked);
    connect(browse, &QPushButton::clicked, this, &CManualAdd::slotFileBtnClicked);
    connect(ui->oIPStartWgt, &IpWidget::allTextChanged, this, &CManualAdd::slotStartChanged);
    connect(m_pModeGroup, &QButtonGroup::idToggled, this, &CManualAdd::slotBtnToggled);

    const QList<QRadioButton*> modes{ui->oIpRaBtn, ui->oIpSegRaBtn, ui->oExcelRaBtn};
    for (int id = 0; id < modes.size(); ++id) {
        modes[id]->setToolTip(modes[id]->text());
        m_pModeGroup->addButton(modes[id], id);
    }
    ui->oIpRaBtn->setChecked(true);
}

CManualAdd::~CManualAdd() = default;

bool CManualAdd::isAddOffline() const
{
    if (m_nAddMode == ImportedFile)
        return m_bUpgradeTemplate || ui->oExcelOfflineCbx->isChecked();
    return ui->oAddIpOfflineCbx->isChecked();
}

void CManualAdd::getDevCount(int& devices, int& failed) const
{
    devices = m_lstDevice.size();
    failed = m_lstFailed.size();
}

void CManualAdd::slotBtnToggled(int id, bool checked)
{
    if (!checked)
        return;
    m_nAddMode = id;
    ui->oStackWgt->setCurrentIndex(id == ImportedFile ? 1 : 0);
    if (id == ImportedFile) {
        ui->oImportEdt->setFocus(Qt::OtherFocusReason);
        return;
    }
    const bool range = id == AddressRange;
    ui->oIPLabel->setVisible(!range);
    ui->oIpWgt->setVisible(!range);
    ui->oIpRangeLbl->setVisible(range);
    ui->oIpSegFrm->setVisible(range);
    (range ? ui->oIPStartWgt : ui->oIpWgt)->setFocus(Qt::OtherFocusReason);
}

/// A block lies in one network: only the end of the last address is left to type.
void CManualAdd::slotStartChanged(const QString& a, const QString& b, const QString& c, const QString&)
{
    ui->oIpEndWgt->setPartText(a, 0);
    ui->oIpEndWgt->setPartText(b, 1);
    ui->oIpEndWgt->setPartText(c, 2);
}

void CManualAdd::slotOkBtn()
{
    const QString error = takeInput();
    if (error.isEmpty())
        accept();
    else
        showWarning(this, error);
}

void CManualAdd::slotCancelBtn()
{
    close();
}

/// Makes the devices out of what was typed, or tells what is wrong with it.
QString CManualAdd::takeInput()
{
    switch (m_nAddMode) {
    case OneAddress:
        return takeAddress();
    case AddressRange:
        return takeRange();
    default:
        // The file may have been corrected since it was chosen.
        return ui->oImportEdt->text().contains(".csv") ? takeFile(ui->oImportEdt->text())
                                                       : tr("Please select the import file.");
    }
}

QString CManualAdd::findError(const QString& ip) const
{
    stLoginInfo login;
    login.m_strIp = ip;
    login.m_unPort = ui->oPortEdt->text().toUInt();
    login.m_strUserName = ui->oUserEdt->text();
    return CLoginDlg::findError(login, true);
}

QString CManualAdd::takeAddress()
{
    const QString ip = ui->oIpWgt->text(true);
    const QString error = findError(ip);
    if (error.isEmpty())
        m_lstDevice = {makeDevice(ip)};
    return error;
}

QString CManualAdd::takeRange()
{
    const QString start = ui->oIPStartWgt->text(true);
    const QString end = ui->oIpEndWgt->text(true);
    if (!isValidIPv4(start) || !isValidIPv4(end))
        return tr("Please enter valid IP addresses.");

    m_lstDevice.clear();
    forgetFile();
    const quint32 first = ipQStrToUint(start);
    const quint32 last = ipQStrToUint(end);
    if (last < first)
        return tr("The end IP address must be greater than the start IP address.");
    if (first >> 16 != last >> 16)
        return tr("The first two segments of the IP address should be the same.");
    if (last - first >= MostImportedDevices)
        return tr("The number of devices to be searched cannot exceed %1.").arg(MostImportedDevices);
    const QString error = findError(start);
    if (!error.isEmpty())
        return error;

    for (const HostRun& run : hostRuns(first, last)) {
        for (int host = run.first; host <= run.last; ++host)
            m_lstDevice.append(makeDevice(QString::fromLatin1(uintToIpStr(run.network + quint32(host)))));
    }
    return {};
}

CUIDeviceBean CManualAdd::makeDevice(const QString& ip) const
{
    CUIDeviceBean dev;
    dev.m_strIp = ip;
    dev.m_nPort = ui->oPortEdt->text().toInt();
    dev.m_strUserName = ui->oUserEdt->text();
    dev.m_strPassword = ui->oPwdEdt->text();
    dev.m_enOperateStatus = OPERATE_STATUS_IDLE;
    dev.m_nLoginState = LOGIN_STATE_NEW;
    dev.m_enDevTask = DEV_TASK_MANUAL_ADD;
    return dev;
}

void CManualAdd::slotFileBtnClicked()
{
    const QString path = QFileDialog::getOpenFileName(this, tr("Import file"), m_strExportPath + "devSearch",
                                                      tr("csv Files(*.csv)"));
    if (path.isEmpty())
        return;
    const QString error = takeFile(path);
    if (!error.isEmpty())
        return showWarning(this, error);
    ui->oImportEdt->setText(path);
    saveExportPath(path);
}

/// Makes the devices out of the file, or tells what is wrong with it.
QString CManualAdd::takeFile(const QString& path)
{
    const DeviceListFile list = readDeviceListFile(path);
    m_lstDevice = list.devices;
    m_lstFailed = list.refused;
    m_bUpgradeTemplate = list.problem == DeviceListFile::None && list.kind == DeviceListFile::UpgradeTemplate;
    if (list.problem == DeviceListFile::None)
        return {};
    forgetFile();
    if (list.problem == DeviceListFile::UnknownKind)
        return tr("The imported file is invalid.");
    if (list.problem == DeviceListFile::ShortHeader)
        return tr("The imported file is invalid. Please download the template and try again.");
    return tr("Please select the import file.");
}

/// OK must not pass with the name of an earlier file when its devices are gone.
void CManualAdd::forgetFile()
{
    ui->oImportEdt->setText(m_strExportPath);
}

void CManualAdd::slotExportBtnClicked()
{
    const QString path =
        askForCsvFile(this, tr("Export Template"), tr("csv Files(*.csv)"), m_strExportPath, "devSearch_");
    if (path.isEmpty())
        return;
    if (writeTemplate(path))
        TipInfo::getInstance()->showTip(TipInfo::Success, tr("Export template successfully!"));
    else
        TipInfo::getInstance()->showTip(TipInfo::Warning, tr("Export template unsuccessfully!"));
    saveExportPath(path);
}

bool CManualAdd::exportFailureReport() const
{
    QList<QStringList> lines{{"IP", tr("Failure information")}};
    for (const stAddDevInfo& row : m_lstFailed)
        lines.append({asPlainCell(row.m_strIp), tr("Invalid IP Address")});
    const QString time = QDateTime::currentDateTime().toString("yyyyMMddhhmmss");
    return CListFile::write(m_strExportPath + "importFailure_" + time + ".csv", lines, false);
}

void CManualAdd::loadExportPath()
{
    const QString saved = getConfigValue(ExportPathKey).toString();
    m_strExportPath = saved.isEmpty() ? getAppDir() : saved;
}

/// The next file dialog starts where this file is.
void CManualAdd::saveExportPath(const QString& file)
{
    m_strExportPath = file.left(file.lastIndexOf('/') + 1);
    setConfigValue(ExportPathKey, m_strExportPath);
}

#include "moc_CManualAdd.cpp"
