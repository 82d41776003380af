#include "CAddDevices.h"

#include "CManualAdd.h"
#include "base/Common.h"
#include "base/Scramble.h"
#include "device/CDevDiscovery.h"
#include "devicepage/CPageOverlay.h"
#include "devicetable/CLoginDlg.h"
#include "inventory/CDeviceList.h"
#include "inventory/DeviceFiles.h"
#include "widgets/CMsgDlg.h"
#include "widgets/DialogPtr.h"

#include <QCoreApplication>
#include <QSettings>
#include <QTimer>

#include <algorithm>

namespace
{

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(QWidget)
};

} // namespace

CAddDevices::CAddDevices(QWidget* page, CDeviceList& list, CPageOverlay& overlay)
    : m_page(page), m_list(list), m_overlay(overlay)
{
}

void CAddDevices::add(const CUISearchModeBean& settings)
{
    const DialogPtr dialog(new CManualAdd(m_page));
    if (dialog->exec() != QDialog::Accepted || !dialog)
        return;
    const QList<CUIDeviceBean> wanted = dialog->getDevList();
    const int mode = dialog->getAddMode();
    int total = 0;
    int refused = 0;
    dialog->getDevCount(total, refused);
    total += refused;
    m_lstAddFailure = mode == CManualAdd::ImportedFile ? dialog->getImportDevList() : QList<stAddDevInfo>();

    m_list.readStoredDevices();
    const QList<CUIDeviceBean> devices = m_list.registry().admit(wanted);
    if (!dialog->isAddOffline()) {
        addOnline(devices, mode == CManualAdd::ImportedFile ? total : devices.size());
        return;
    }
    addOffline(devices);
    m_list.identify(settings);
    for (const auto& range : rangesOf(mode, wanted))
        CDevDiscovery::instance()->startDiscovery(range.first, range.second);
    showSummary(total);
}

QList<QPair<QString, QString>> CAddDevices::rangesOf(int addMode, const QList<CUIDeviceBean>& devices)
{
    if (devices.isEmpty())
        return {};
    if (addMode != CManualAdd::ImportedFile)
        return {{devices.first().m_strIp, devices.last().m_strIp}};

    struct Network {
        QString name;
        int lowest;
        int highest;
    };
    QList<Network> networks;
    for (const CUIDeviceBean& dev : devices) {
        const QString name = dev.m_strIp.section('.', 0, 2);
        const int host = dev.m_strIp.section('.', 3).toInt();
        const auto known = std::find_if(networks.begin(), networks.end(),
                                        [&](const Network& network) { return network.name == name; });
        if (known == networks.end()) {
            networks.append({name, host, host});
        } else {
            known->lowest = qMin(known->lowest, host);
            known->highest = qMax(known->highest, host);
        }
    }
    QList<QPair<QString, QString>> ranges;
    for (const Network& network : qAsConst(networks))
        ranges.append({network.name + '.' + QString::number(network.lowest),
                       network.name + '.' + QString::number(network.highest)});
    return ranges;
}

void CAddDevices::addOffline(const QList<CUIDeviceBean>& devices)
{
    for (const CUIDeviceBean& dev : devices)
        listAdded(dev);
    m_list.announceChange();
}

void CAddDevices::addOnline(const QList<CUIDeviceBean>& devices, int total)
{
    if (devices.isEmpty())
        return showSummary(total);
    auto batch = std::make_shared<DeviceBatch>();
    batch->onLogin = [this](DeviceBatch&, CUIDeviceBean& dev) { handleAddResult(dev); };
    batch->onEnd = [this, total](DeviceBatch& self) {
        m_list.announceChange();
        // Logins of other batches go on while the summary is open.
        if (!self.isCancelled())
            QTimer::singleShot(0, this, [this, total] { showSummary(total); });
    };
    // Refused rows are part of the whole.
    batch->total = total - devices.size();
    m_overlay.showFor(batch, true);
    m_list.batches().start(batch, devices);
}

void CAddDevices::handleAddResult(CUIDeviceBean& dev)
{
    m_list.takeDetails(dev);
    if (dev.m_lpUserID)
        listAdded(dev);
    else
        refuse(dev, Texts::tr("Incorrect username or password"));
    m_list.batches().finish(dev);
}

void CAddDevices::listAdded(const CUIDeviceBean& dev)
{
    if (!m_list.registry().add(dev))
        refuse(dev, Texts::tr("The number of devices to be added cannot exceed %1")
                        .arg(CDeviceRegistry::MostDevices));
}

void CAddDevices::refuse(const CUIDeviceBean& dev, const QString& reason)
{
    m_lstAddFailure.append({dev.m_strIp, dev.m_nPort, dev.m_strUserName, dev.m_strPassword, reason});
}

void CAddDevices::showSummary(int total)
{
    if (m_lstAddFailure.isEmpty())
        return;
    QString path;
    const bool written = exportFailureReport(m_lstAddFailure, path);
    const int failed = m_lstAddFailure.size();
    m_lstAddFailure.clear();

    const QString text = Texts::tr("{%1} succeeded and {%2} failed.")
                             .arg(QString::number(total - failed), QString::number(failed));
    const DialogPtr box(new CMsgDlg(Texts::tr("Message"), text, CMsgDlg::Warning, m_page));
    if (written) {
        box->showFolderBtn();
        box->setFolderPath(path);
    }
    box->exec();
}

void CAddDevices::addWithLogin(const QList<CUIDeviceBean>& devices)
{
    const DialogPtr dialog(new CLoginDlg(1, m_page));
    dialog->setWindowTitle(devices.size() == 1
                               ? Texts::tr("Add (%1)").arg(devices.first().m_strIp)
                               : Texts::tr("Batch Add (%1 devices selected)").arg(devices.size()));
    dialog->setIpInputVisible(false);
    dialog->setSavedUserInfo(devices.first());
    if (dialog->exec() != QDialog::Accepted || !dialog)
        return;
    stLoginInfo login;
    dialog->getLoginInfo(login);
    saveLoginPassword(login.m_strPassword, ULONG(devices.first().m_lDevType));

    QList<CUIDeviceBean> toLogin = devices;
    for (CUIDeviceBean& dev : toLogin) {
        dev.m_strUserName = login.m_strUserName;
        dev.m_strPassword = login.m_strPassword;
    }
    m_lstAddFailure.clear();
    addOnline(toLogin, toLogin.size());
}

void saveLoginPassword(const QString& password, ULONG devType)
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.beginGroup(isRecorder(qint64(devType)) ? "NVRUserInfo" : "IPCUserInfo");
    settings.setValue("Password", QString::fromLatin1(base64EncodeByTable(password.toUtf8(), coderTable())));
}

#include "moc_CAddDevices.cpp"
