#include "CDeviceCommands.h"

#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "basicsettings/CBasicPswdDlg.h"
#include "configure/CCfgCenterThread.h"
#include "device/LoginHelpers.h"
#include "devicepage/CPageOverlay.h"
#include "devicepage/CRowCommands.h"
#include "devicetable/CEditDevInfo.h"
#include "inventory/CDeviceList.h"
#include "inventory/DeviceFiles.h"
#include "maintenance/CMtnmaintainDlg.h"
#include "video/CLivePreviewDlg.h"
#include "widgets/DialogPtr.h"
#include "widgets/Messages.h"
#include "widgets/TipInfo.h"
#include "widgets/WidgetHelpers.h"

#include <QCoreApplication>
#include <QTimer>

#include <algorithm>
#include <set>

namespace
{

const QString ExportPathKey = QStringLiteral("DevInfoExportPath");

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(QWidget)
};

bool isMaintained(qint64 type)
{
    return isFrontEnd(type) || isRecorder(type) || isDisplayControl(type);
}

/// Indoor stations hold the relations of a building: they are not restarted from here.
bool isOperated(qint64 type)
{
    return isMaintained(type) && type != DT_INDOOR_STATION_6;
}

/// Fewer than devices when two have the same address and port.
int countAddresses(const QList<CUIDeviceBean>& devices)
{
    std::set<std::pair<QString, int>> addresses;
    for (const CUIDeviceBean& dev : devices)
        addresses.emplace(dev.m_strIp, dev.m_nPort);
    return int(addresses.size());
}

/// CBasicPswdDlg::checkEmail(): another address than the device has
constexpr int NewEmail = 3;

int maintenanceGroup(qint64 type)
{
    if (isCamera(type))
        return 0;
    if (type == DT_DOOR_STATION_4 || type == DT_ZONE_STATION_5)
        return 1;
    if (type == DT_INDOOR_STATION_6)
        return 2;
    return type == DT_NVR_101 || type == DT_NVR_102 ? 3 : 4;
}

} // namespace

/// What was entered for the first device of a batch; it holds for all that have the same login.
struct CDeviceCommands::PasswordInput : stMdfPswdInfo {
    enum { Unasked, Accepted, Rejected } answer = Unasked;
};

CDeviceCommands::CDeviceCommands(QWidget* page, CDeviceList& list, CPageOverlay& overlay,
                                 CRowCommands& rowCommands, CCfgCenterThread* engine)
    : m_page(page), m_list(list), m_overlay(overlay), m_rowCommands(rowCommands),
      m_strExportCfgPath(getAppDir()), m_strImportCfgPath(getAppDir()), m_strDiagnosisPath(getAppDir())
{
    using Engine = CCfgCenterThread;
    using Commands = CDeviceCommands;
    using Dev = CUIDeviceBean&;
    connect(this, &Commands::sigMtnRestart, engine, &Engine::onReadyRebootDevice);
    connect(this, &Commands::sigMtnDevReset, engine, &Engine::onReadyResetDevice);
    connect(this, qOverload<ULONG, QString, Dev>(&Commands::sigDevMtn), engine,
            qOverload<ULONG, QString, Dev>(&Engine::onReadyDeviceMtn));
    connect(this, qOverload<QString, QString, Dev>(&Commands::sigDevMtn), engine,
            qOverload<QString, QString, Dev>(&Engine::onReadyDeviceMtn));
    connect(this, qOverload<QString, Dev>(&Commands::sigDevMtnExport), engine,
            qOverload<QString, Dev>(&Engine::onReadyDeviceMtnExport));
    connect(this, qOverload<QString, QString, Dev>(&Commands::sigDevMtnExport), engine,
            qOverload<QString, QString, Dev>(&Engine::onReadyDeviceMtnExport));
    connect(this, qOverload<QString, Dev>(&Commands::sigModifyPasswd), engine,
            qOverload<QString, Dev>(&Engine::onReadyModifyPswd));
    connect(this, qOverload<QString, QString, Dev>(&Commands::sigModifyPasswd), engine,
            qOverload<QString, QString, Dev>(&Engine::onReadyModifyPswd));
}

// Logging in and going on

void CDeviceCommands::login(QList<CUIDeviceBean> devices, int task, const BatchPtr& batch)
{
    for (CUIDeviceBean& dev : devices)
        dev.m_enDevTask = task;
    m_list.batches().start(batch, devices);
}

/// The operation's result comes to the page, which ends the device's part in the batch.
void CDeviceCommands::run(const QList<CUIDeviceBean>& devices, int task, const Operation& operation)
{
    // A scheduled upgrade can start while the user is asked.
    for (const CUIDeviceBean& dev : devices) {
        if (m_rowCommands.checkDevUpgrading(m_list.registry().find(dev.m_lDevId).value_or(dev)))
            return;
    }
    auto batch = std::make_shared<DeviceBatch>();
    batch->onLogin = [this, operation](DeviceBatch& self, CUIDeviceBean& dev) {
        if (dev.m_lpUserID && !self.isCancelled()) {
            operation(dev);
            return;
        }
        m_list.takeLogin(dev);
        m_list.batches().finish(dev);
    };
    m_overlay.showFor(batch, true);
    login(devices, task, batch);
}

// Restart and defaults

void CDeviceCommands::restart(const QList<CUIDeviceBean>& devices)
{
    if (m_rowCommands.canStart(devices, isOperated) && confirm(m_page, tr("Restart the devices?"), YesNo))
        run(devices, DEV_TASK_RESTART, [this](CUIDeviceBean& dev) { emit sigMtnRestart(dev); });
}

void CDeviceCommands::restoreDefaults(const QList<CUIDeviceBean>& devices)
{
    if (m_rowCommands.canStart(devices, isOperated) &&
        confirm(m_page, tr("Restoring defaults may cause network disconnection. Continue?"), YesNo))
        run(devices, DEV_TASK_RESTORE,
            [this](CUIDeviceBean& dev) { emit sigMtnDevReset(RESTORE_DEFAULTS, dev); });
}

void CDeviceCommands::restoreFactoryDefaults(const QList<CUIDeviceBean>& devices)
{
    if (m_rowCommands.canStart(devices, isOperated) &&
        confirm(m_page, tr("Restoring factory defaults may cause network disconnection. Continue?"), YesNo))
        run(devices, DEV_TASK_FACTORY_RESTORE,
            [this](CUIDeviceBean& dev) { emit sigMtnDevReset(RESTORE_FACTORY, dev); });
}

// Maintenance

bool CDeviceCommands::isSameDevTypeGroup(const QList<CUIDeviceBean>& devices)
{
    return std::all_of(devices.cbegin(), devices.cend(), [&](const CUIDeviceBean& dev) {
        return maintenanceGroup(dev.m_lDevType) == maintenanceGroup(devices.first().m_lDevType);
    });
}

void CDeviceCommands::maintain(const QList<CUIDeviceBean>& devices)
{
    if (!m_rowCommands.canStart(devices, isMaintained))
        return;
    if (!isSameDevTypeGroup(devices)) {
        showWarning(m_page, tr("Please select devices of the same type."));
        return;
    }
    const DialogPtr dialog(
        new CMtnmaintainDlg(m_page, m_strExportCfgPath, m_strImportCfgPath, m_strDiagnosisPath));
    dialog->setWindowTitle(devices.size() == 1 ? tr("Maintenance (%1)").arg(devices.first().m_strIp)
                                               : tr("Maintenance (%1 devices selected)").arg(devices.size()));
    dialog->setDevInfo(devices.first());
    if (dialog->exec() != QDialog::Accepted || !dialog)
        return;
    const stMtnParam choice = dialog->getMtnInfo();
    rememberFolder(choice);
    run(devices, DEV_TASK_MAINTENANCE,
        [this, choice](CUIDeviceBean& dev) { startDevMaintenance(choice, dev); });
}

void CDeviceCommands::rememberFolder(const stMtnParam& choice)
{
    if (choice.m_nMtnType == stMtnParam::ExportDiagnosis)
        m_strDiagnosisPath = choice.m_strPath;
    else if (choice.m_nMtnType == stMtnParam::ExportConfig)
        m_strExportCfgPath = choice.m_strPath;
    else if (choice.m_nMtnType == stMtnParam::ImportConfig)
        m_strImportCfgPath = choice.m_strPath.section('/', 0, -2);
}

void CDeviceCommands::startDevMaintenance(const stMtnParam& choice, CUIDeviceBean& dev)
{
    switch (choice.m_nMtnType) {
    case stMtnParam::ExportDiagnosis:
        emit sigDevMtn(MAINTENANCE_EXPORT_DIAGNOSIS, choice.m_strPath, dev);
        return;
    case stMtnParam::ImportConfig:
        if (choice.m_bEncrypted)
            emit sigDevMtn(choice.m_strPath, choice.m_strPassword, dev);
        else
            emit sigDevMtn(MAINTENANCE_IMPORT_CONFIG, choice.m_strPath, dev);
        return;
    case stMtnParam::ExportConfig:
        if (choice.m_bEncrypted)
            emit sigDevMtnExport(choice.m_strPath, choice.m_strPassword, dev);
        else
            emit sigDevMtnExport(choice.m_strPath, dev);
        return;
    default:
        m_list.batches().finish(dev);
    }
}

// Passwords

void CDeviceCommands::managePasswords(const QList<CUIDeviceBean>& devices)
{
    if (!m_rowCommands.canStart(devices, isOperated))
        return;
    const auto input = std::make_shared<PasswordInput>();
    auto batch = std::make_shared<DeviceBatch>();
    batch->onLogin = [this, input](DeviceBatch& self, CUIDeviceBean& dev) {
        handlePswdManageEvent(self, input, dev);
    };
    m_overlay.showFor(batch, false);
    login(devices, DEV_TASK_PASSWORD, batch);
}

void CDeviceCommands::handlePswdManageEvent(DeviceBatch& batch, const std::shared_ptr<PasswordInput>& input,
                                            CUIDeviceBean& dev)
{
    if (!dev.m_lpUserID)
        m_list.takeLogin(dev);
    if (!dev.m_lpUserID || batch.isCancelled() || input->answer == PasswordInput::Rejected) {
        m_list.batches().finish(dev);
    } else if (input->answer == PasswordInput::Unasked) {
        m_list.batches().hold(batch, true);
        m_overlay.hide();
        QTimer::singleShot(0, this, [this, self = batch.shared_from_this(), input, dev]() mutable {
            askForPassword(self, *input, dev);
        });
    } else if (dev.m_strUserName == input->m_strUserName && dev.m_strPassword == input->m_strOldPassword) {
        sendPassword(*input, dev);
    } else {
        dev.m_enOperateStatus = OPERATE_STATUS_MODIFY_FAILED;
        dev.m_nLoginState = LOGIN_STATE_FAILED;
        emit sigRefused(dev, false);
    }
}

void CDeviceCommands::askForPassword(const BatchPtr& batch, PasswordInput& input, CUIDeviceBean& dev)
{
    const DialogPtr dialog(new CBasicPswdDlg(m_page));
    dialog->setWindowTitle(
        batch->total == 1 ? Texts::tr("Manage Device Password (%1)").arg(dev.m_strIp)
                          : Texts::tr("Manage Device Password (%1 device(s) selected )").arg(batch->total));
    QList<CUIDeviceBean> devices{dev};
    dialog->setDevList(devices);
    const bool accepted = dialog->exec() == QDialog::Accepted;
    if (!dialog)
        return;
    if (accepted) {
        input.answer = PasswordInput::Accepted;
        input.m_strUserName = dialog->getUserName();
        input.m_strOldPassword = dialog->getOldPassword();
        input.m_strNewPassword = dialog->getNewPassword();
        // An address that nobody has touched is the first device's own: the others keep theirs.
        input.m_strEmail = dialog->checkEmail() == NewEmail ? dialog->getEmail() : QString();
        m_overlay.showFor(batch, true);
        sendPassword(input, dev);
    } else {
        input.answer = PasswordInput::Rejected;
        m_list.batches().finish(dev);
    }
    m_list.batches().hold(*batch, false);
}

void CDeviceCommands::sendPassword(const PasswordInput& input, const CUIDeviceBean& dev)
{
    // The engine logs in anew, and the device may have moved while the dialog was open.
    QList<CUIDeviceBean> devices{dev};
    m_list.batches().bringUpToDate(devices);
    if (!input.m_strEmail.isEmpty())
        emit sigModifyPasswd(input.m_strNewPassword, input.m_strEmail, devices.first());
    else
        emit sigModifyPasswd(input.m_strNewPassword, devices.first());
}

// Logins of the devices

void CDeviceCommands::edit(const QList<CUIDeviceBean>& devices)
{
    if (!m_rowCommands.canStart(devices))
        return;
    const int addresses = countAddresses(devices);
    const CUIDeviceBean& first = devices.first();
    if (devices.size() == 1 && m_list.registry().countAtAddress(first.m_strIp, first.m_nPort) > 1) {
        showWarning(m_page,
                    tr("An added device has the same IP and port as this device. Please modify the IP "
                       "before editing."));
        return;
    }
    if (devices.size() > 1)
        LOG_INFO(QStringLiteral("Edit deveice oCheckedList size:%1, oIPAndPortSet size:%2")
                     .arg(QString::number(devices.size()), QString::number(addresses)));
    if (addresses < devices.size()) {
        showWarning(m_page, tr("Some of the selected devices have the same IP and port. Please modify the IP "
                               "before editing."));
        return;
    }

    const DialogPtr dialog(new CEditDevInfo(false, m_page));
    dialog->setWindowTitle(tr("Edit"));
    dialog->setUserInfo(first.m_strUserName, first.m_strPassword);
    const bool accepted = dialog->exec() == QDialog::Accepted;
    if (!dialog)
        return;
    if (accepted) {
        stLoginInfo info;
        dialog->getDevInfo(info);
        m_overlay.showFor(m_list.edit(devices, info.m_strUserName, info.m_strPassword), true);
    } else {
        m_list.relogin(devices);
    }
}

bool CDeviceCommands::refresh(const QList<CUIDeviceBean>& devices)
{
    QList<CUIDeviceBean> toRefresh;
    for (const CUIDeviceBean& dev : devices) {
        if (isDevUpgrading(dev))
            continue;
        toRefresh.append(dev);
        toRefresh.last().m_enDevTask = DEV_TASK_REFRESH;
    }
    // Without platforms both lists share their records.
    const auto isPlatform = [](const CUIDeviceBean& dev) { return dev.m_lDevType == DT_RPX_861; };
    QList<CUIDeviceBean> normal = toRefresh;
    if (std::any_of(normal.cbegin(), normal.cend(), isPlatform))
        normal.erase(std::remove_if(normal.begin(), normal.end(), isPlatform), normal.end());
    const int addresses = countAddresses(normal);
    LOG_INFO(QStringLiteral("Normal device list size:%1, normal device set size:%2")
                 .arg(QString::number(normal.size()), QString::number(addresses)));
    if (addresses < normal.size()) {
        showWarning(m_page, tr("There are duplicate IPs and ports among the devices awaiting refresh. Please "
                               "edit the IP and then refresh."));
        return false;
    }
    m_list.startRefresh(toRefresh);
    return true;
}

// A file about the devices

void CDeviceCommands::exportInfo(const QStringList& titles, const QList<CUIDeviceBean>& devices)
{
    if (devices.isEmpty()) {
        showWarning(m_page, tr("Please select devices."));
        return;
    }
    const QString saved = getConfigValue(ExportPathKey).toString();
    const QString path = askForCsvFile(m_page, tr("Export Device Info"), tr("csv Files(*.csv)"),
                                       saved.isEmpty() ? getAppDir() : saved, "dev_info_");
    if (path.isEmpty())
        return;
    setConfigValue(ExportPathKey, path.left(path.lastIndexOf('/') + 1));
    if (exportDevInfo(path, titles, devices))
        TipInfo::getInstance()->showTip(TipInfo::Success, tr("Exported!"));
    else
        TipInfo::getInstance()->showTip(TipInfo::Error, tr("Unable to export."));
}

// One device

void CDeviceCommands::showPreview(const CUIDeviceBean& dev)
{
    // The page stays free meanwhile, so a second click must not open a second picture.
    const BatchPtr opening = m_preview.lock();
    if (opening && !opening->isAbandoned())
        return;
    const auto play = [this](CUIDeviceBean& loggedIn) {
        {
            const DialogPtr dialog(new CLivePreviewDlg(m_page));
            if (dialog->startPlay(loggedIn))
                dialog->exec();
            if (!dialog)
                return;
        }
        m_list.batches().finish(loggedIn);
    };
    m_preview = m_rowCommands.runOne(dev, DEV_TASK_PREVIEW, play, CRowCommands::NoOverlay);
}

#include "moc_CDeviceCommands.cpp"
