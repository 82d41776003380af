#include "CAddressChange.h"

#include "base/AddressText.h"
#include "configure/CCfgCenterThread.h"
#include "devicepage/CBasicImportDlg.h"
#include "devicepage/CDeviceRows.h"
#include "devicepage/CPageOverlay.h"
#include "devicetable/CMdfIpDlg.h"
#include "inventory/CDeviceList.h"
#include "inventory/DeviceFiles.h"
#include "model/DeviceIdentity.h"
#include "widgets/DialogPtr.h"
#include "widgets/TipInfo.h"

#include <QCoreApplication>

#include <algorithm>

namespace
{

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(QWidget)
};

/// What a remembered change takes over from a later one.
void copyChange(CBatchEditNetAddrBean& kept, const CBatchEditNetAddrBean& row)
{
    kept.m_enStatus = row.m_enStatus;
    kept.m_strOldIp = row.m_strOldIp;
    kept.m_strNewIp = row.m_strNewIp;
    kept.m_strSubnetMask = row.m_strSubnetMask;
    kept.m_strGateway = row.m_strGateway;
    kept.m_strUserName = row.m_strUserName;
    kept.m_strOldPassword = row.m_strOldPassword;
    kept.m_strPassword = row.m_strPassword;
    kept.m_nPort = row.m_nPort;
}

} // namespace

CAddressChange::CAddressChange(QWidget* page, CDeviceList& list, CDeviceRows& rows, CPageOverlay& overlay,
                               CCfgCenterThread* engine)
    : m_page(page), m_list(list), m_rows(rows), m_overlay(overlay), m_engine(engine)
{
    using Engine = CCfgCenterThread;
    connect(this, &CAddressChange::sigMdfIp, engine, &Engine::onReadyBasicModifyIP);
    connect(this, &CAddressChange::sigModifyDHCP, engine, &Engine::slotModifyDHCP);
    connect(this, &CAddressChange::sigGetCfgInfo, engine, &Engine::slotGetCfgInfo);
    connect(this, &CAddressChange::sigExportMdfIPCfg, engine, &Engine::slotExportMdfIpConfig);
    connect(engine, &Engine::sigGetCfgInfoFinish, this, &CAddressChange::slotGetCfgInfoFinish);
}

bool CAddressChange::isModifyIpSupported(qint64 devType)
{
    return devType != DT_ENCODER_501 && devType != DT_RPX_861;
}

// The dialog

void CAddressChange::readNetwork(QList<CUIDeviceBean> devices)
{
    devices.first().m_enDevTask = DEV_TASK_READ_NETWORK;
    m_lReadingDevId = devices.first().m_lDevId;
    m_overlay.show(false, false);
    emit sigGetCfgInfo(devices);
}

void CAddressChange::slotGetCfgInfoFinish(QList<CUIDeviceBean>& devices)
{
    // An answer from before a change of the project can come late.
    if (devices.first().m_lDevId != m_lReadingDevId)
        return;
    const auto hasToldNetwork = [this](const CUIDeviceBean& dev) {
        const auto listed = m_list.registry().find(dev.m_lDevId);
        return isMask(dev.m_strSubnetMask) || (listed && isMask(listed->m_strSubnetMask));
    };
    // When the first device is off, the second one is asked. For more of them the user would wait too long.
    if (devices.size() > 1 && devices[1].m_enDevTask == DEV_TASK_READ_NETWORK) {
        devices.swapItemsAt(0, 1);
    } else if (devices.size() > 1 && std::none_of(devices.cbegin(), devices.cend(), hasToldNetwork)) {
        devices.swapItemsAt(0, 1);
        return readNetwork(devices);
    }
    stop();
    m_bCfgInfoFetched = true;
    slotMdfIP(devices);
}

void CAddressChange::slotMdfIP(const QList<CUIDeviceBean>& devices)
{
    if (m_pMdfIpDlg || devices.isEmpty())
        return;
    const DialogPtr dialog(new CMdfIpDlg(m_page));
    m_pMdfIpDlg = dialog.get();
    dialog->showOkBtn();
    connect(this, &CAddressChange::sigModifyIPResult, dialog.get(), &CMdfIpDlg::onGetModifyRltSlot);
    connect(this, &CAddressChange::sigModfiyDHCPResult, dialog.get(), &CMdfIpDlg::slotModfiyDHCPResult);
    connect(this, &CAddressChange::sigModifyResult, dialog.get(), &CMdfIpDlg::slotModifyResult);
    connect(dialog.get(), &CMdfIpDlg::sigModifyIP, this, &CAddressChange::slotModifyIP);
    connect(dialog.get(), &CMdfIpDlg::sigModifyDHCP, this, &CAddressChange::slotModifyDHCP);
    connect(dialog.get(), &CMdfIpDlg::sigSaveMdifList, this, &CAddressChange::slotSaveMdifList);

    const CUIDeviceBean& first = devices.first();
    if (devices.size() == 1) {
        dialog->setWindowTitle(Texts::tr("Modify IP (%1)").arg(first.m_strIp));
        dialog->hideEndIp();
        dialog->setNewIpText();
    } else {
        dialog->setWindowTitle(Texts::tr("Modify IP (%1 device(s) selected )").arg(devices.size()));
        dialog->showEndIp();
        dialog->setIpRangeText();
    }
    QList<CBatchEditNetAddrBean> rows;
    for (CUIDeviceBean dev : devices) {
        // One that is off may have told its network before, and others have logged in meanwhile.
        const auto listed = m_list.registry().find(dev.m_lDevId);
        if (listed && dev.m_strSubnetMask.isEmpty()) {
            dev.m_strSubnetMask = listed->m_strSubnetMask;
            dev.m_strGateway = listed->m_strGateway;
        }
        rows.append(rowOf(dev));
    }
    const bool isCurrent = first.m_nLoginState == LOGIN_STATE_ONLINE || m_bCfgInfoFetched;
    // Nothing is learnt from a device that didn't answer.
    if (isCurrent && !first.m_strSubnetMask.isEmpty())
        rememberModifiedAddress(first);
    dialog->setDevList(rows, m_lstMdfNetAddr);
    dialog->setStartIp(first.m_strIp);

    m_overlay.hide();
    dialog->exec();
    if (dialog)
        m_bCfgInfoFetched = false;
}

CBatchEditNetAddrBean CAddressChange::rowOf(const CUIDeviceBean& dev)
{
    CBatchEditNetAddrBean row;
    row.m_lDevId = dev.m_lDevId;
    if (dev.m_nLoginState == LOGIN_STATE_ONLINE)
        row.m_enStatus = OPERATE_STATUS_LOGIN_SUCCEED;
    else if (dev.m_nLoginState == LOGIN_STATE_FAILED)
        row.m_enStatus = OPERATE_STATUS_LOGIN_FAILED;
    row.m_strDevKey = dev.m_strModel + '_' + dev.m_strIp;
    row.m_lDevType = dev.m_lDevType;
    row.m_strOldIp = dev.m_strIp;
    row.m_strSubnetMask = dev.m_strSubnetMask;
    row.m_strGateway = dev.m_strGateway;
    row.m_strUserName = dev.m_strUserName;
    row.m_strOldPassword = row.m_strPassword = dev.m_strPassword;
    row.m_strMac = dev.m_strMac;
    row.m_strSerialNum = dev.m_strSerialNum;
    row.m_nPort = dev.m_nPort;
    row.m_lChannelId = dev.m_lChannelId;
    row.m_strModel = dev.m_strModel;
    row.m_strVersion = dev.m_strVersion;
    return row;
}

void CAddressChange::send(QList<CBatchEditNetAddrBean>& rows, bool byNetworkCard)
{
    for (const CBatchEditNetAddrBean& row : qAsConst(rows))
        m_sent.insert(row.m_lDevId);
    emit sigMdfIp(rows, byNetworkCard);
}

void CAddressChange::takeResult(CBatchEditNetAddrBean& row)
{
    m_sent.remove(row.m_lDevId);
    if (row.m_enStatus == OPERATE_STATUS_MODIFY_SUCCEED)
        m_list.changeAddress(row);
    m_list.whenStored(this, [this, row]() mutable {
        showStatus(row.m_lDevId, row.m_enStatus);
        emit sigModifyIPResult(row);
        emit sigImportResult(OPERATE_STATUS_E(row.m_enStatus), 1);
    });
}

void CAddressChange::showStatus(qint64 id, qint64 status)
{
    m_list.setStatus(id, status);
    m_rows.refreshSoon();
}

void CAddressChange::takeDhcpResult(CUIDeviceBean& dev)
{
    m_list.whenStored(this, [this, dev]() mutable {
        emit sigModfiyDHCPResult(dev, OPERATE_STATUS_E(dev.m_enOperateStatus));
    });
}

// What was changed before

void CAddressChange::rememberModifiedAddress(const CUIDeviceBean& dev)
{
    m_list.registry().change(dev.m_lDevId, [&](CUIDeviceBean& listed) {
        listed.m_strSubnetMask = dev.m_strSubnetMask;
        listed.m_strGateway = dev.m_strGateway;
    });
    const auto kept =
        std::find_if(m_lstMdfNetAddr.begin(), m_lstMdfNetAddr.end(), [&](const CBatchEditNetAddrBean& row) {
            return row.m_strNewIp == dev.m_strIp && row.m_nPort == dev.m_nPort &&
                   row.m_strSerialNum == dev.m_strSerialNum;
        });
    if (kept != m_lstMdfNetAddr.end()) {
        kept->m_strSubnetMask = dev.m_strSubnetMask;
        kept->m_strGateway = dev.m_strGateway;
        return;
    }
    CBatchEditNetAddrBean row;
    copyChange(row, rowOf(dev));
    row.m_enStatus = OPERATE_STATUS_MODIFY_SUCCEED;
    row.m_strNewIp = dev.m_strIp;
    row.m_strSerialNum = dev.m_strSerialNum;
    m_lstMdfNetAddr.append(row);
}

void CAddressChange::slotSaveMdifList(const QList<CBatchEditNetAddrBean>& rows)
{
    if (m_lstMdfNetAddr.isEmpty()) {
        m_lstMdfNetAddr = rows;
        return;
    }
    for (const CBatchEditNetAddrBean& row : rows) {
        if (row.m_enStatus != OPERATE_STATUS_MODIFY_SUCCEED)
            continue;
        bool known = false;
        for (CBatchEditNetAddrBean& kept : m_lstMdfNetAddr) {
            if (kept.m_strNewIp != row.m_strOldIp)
                continue;
            copyChange(kept, row);
            known = true;
        }
        if (!known) {
            m_lstMdfNetAddr.append(CBatchEditNetAddrBean());
            copyChange(m_lstMdfNetAddr.last(), row);
        }
    }
}

/// The devices may have moved since the dialog has opened, also by an earlier change there.
void CAddressChange::slotModifyIP(QList<CBatchEditNetAddrBean>& rows, bool byNetworkCard)
{
    for (CBatchEditNetAddrBean& row : rows) {
        const CUIDeviceBean dev = deviceOf(row);
        row.m_strOldIp = dev.m_strIp;
        row.m_nPort = dev.m_nPort;
        row.m_strSerialNum = dev.m_strSerialNum;
        row.m_strMac = dev.m_strMac;
        if (const auto listed = m_list.registry().find(row.m_lDevId))
            row.m_strOldPassword = listed->m_strPassword;
    }
    send(rows, byNetworkCard);
}

// Addresses from a DHCP server

void CAddressChange::slotModifyDHCP(const QList<CBatchEditNetAddrBean>& rows)
{
    QList<CUIDeviceBean> devices;
    for (const CBatchEditNetAddrBean& row : rows) {
        devices.append(deviceOf(row));
        devices.last().m_enDevTask = DEV_TASK_DHCP;
    }

    auto batch = std::make_shared<DeviceBatch>();
    batch->onLogin = [this](DeviceBatch&, CUIDeviceBean& dev) {
        if (dev.m_lpUserID) {
            emit sigModifyDHCP(dev);
            return;
        }
        m_list.takeLogin(dev);
        emit sigModfiyDHCPResult(dev, OPERATE_STATUS_MODIFY_FAILED);
        m_list.batches().finish(dev);
    };
    batch->onEnd = [this](DeviceBatch&) { emit sigModifyResult(); };
    m_list.batches().start(batch, devices);
}

/// The device as it is listed now, with the login that was entered in the dialog.
CUIDeviceBean CAddressChange::deviceOf(const CBatchEditNetAddrBean& row) const
{
    CUIDeviceBean gone;
    gone.m_lDevType = row.m_lDevType;
    gone.m_strIp = row.m_strOldIp;
    gone.m_nPort = row.m_nPort;
    gone.m_strSerialNum = row.m_strSerialNum;
    gone.m_strMac = row.m_strMac;
    CUIDeviceBean dev = m_list.registry().find(row.m_lDevId).value_or(gone);
    dev.m_lDevId = row.m_lDevId;
    dev.m_lChannelId = row.m_lChannelId;
    dev.m_strUserName = row.m_strUserName;
    dev.m_strPassword = row.m_strPassword;
    return dev;
}

// Addresses from a file

void CAddressChange::openFileDialog()
{
    const DialogPtr dialog(new CBasicImportDlg(nullptr));
    connect(this, &CAddressChange::sigExportEnd, dialog.get(), &CBasicImportDlg::slotExportEnd);
    connect(this, &CAddressChange::sigImportResult, dialog.get(), &CBasicImportDlg::slotImportResult);
    connect(this, &CAddressChange::sigSetDevList, dialog.get(), &CBasicImportDlg::slotSetDevList);
    connect(m_engine, &CCfgCenterThread::sigExportEnd, dialog.get(), &CBasicImportDlg::slotExportEndDlg);
    connect(dialog.get(), &CBasicImportDlg::sigUpdateDevList, this, &CAddressChange::slotGetDevList);
    dialog->setImportType(CBasicImportDlg::IpChanges);
    dialog->exec();
}

void CAddressChange::slotGetDevList(const QString& path, bool isExport)
{
    QList<CUIDeviceBean> devices = m_rows.checkedDevices();
    // The list goes on changing behind the dialog, which waits for an answer.
    if (devices.isEmpty()) {
        emit sigExportEnd();
        TipInfo::getInstance()->showTip(TipInfo::Error,
                                        isExport ? tr("Unable to export.") : tr("Import failed."));
        return;
    }
    if (isExport) {
        emit sigExportMdfIPCfg(path, devices);
        return;
    }
    emit sigSetDevList(devices);
    importFile(path, devices);
}

void CAddressChange::importFile(const QString& path, const QList<CUIDeviceBean>& devices)
{
    QList<CBatchEditNetAddrBean> fileRows;
    QList<CBatchEditNetAddrBean> rows;
    // A file that can't be read has no row for any device.
    readMdfIpFile(path, fileRows);
    for (const CUIDeviceBean& dev : devices) {
        // A spreadsheet rounds a serial number that is a number. The MAC tells the device all the same.
        bool isNumber = false;
        dev.m_strSerialNum.toDouble(&isNumber);
        const bool mayBeRounded = isNumber && !dev.m_strMac.isEmpty();
        const auto isNamed = [&](const CBatchEditNetAddrBean& candidate) {
            return isIdentified(dev) && candidate.m_strMac == dev.m_strMac &&
                   (mayBeRounded || candidate.m_strSerialNum == dev.m_strSerialNum);
        };
        const auto isMeant = [&](const CBatchEditNetAddrBean& candidate) {
            // Of a device that was added by its address, only the export may know who it is.
            return candidate.m_strOldIp == dev.m_strIp && (!isIdentified(dev) || isNamed(candidate));
        };
        // An earlier import of the file has moved it.
        const auto hasMoved = [&](const CBatchEditNetAddrBean& candidate) {
            return candidate.m_strNewIp == dev.m_strIp && isNamed(candidate);
        };
        auto row = std::find_if(fileRows.cbegin(), fileRows.cend(), isMeant);
        if (row == fileRows.cend())
            row = std::find_if(fileRows.cbegin(), fileRows.cend(), hasMoved);
        const bool isAmbiguous = !isIdentified(dev) && row != fileRows.cend() &&
                                 std::any_of(std::next(row), fileRows.cend(), isMeant);
        if (row == fileRows.cend() || isAmbiguous) {
            showStatus(dev.m_lDevId, OPERATE_STATUS_MODIFY_FAILED);
            emit sigImportResult(OPERATE_STATUS_MODIFY_FAILED, 1);
            continue;
        }
        rows.append(*row);
        rows.last().m_lDevId = dev.m_lDevId;
        rows.last().m_strOldIp = dev.m_strIp;
        if (mayBeRounded)
            rows.last().m_strSerialNum = dev.m_strSerialNum;
        rows.last().m_strOldPassword = dev.m_strPassword;
    }
    send(rows, false);
}

#include "moc_CAddressChange.cpp"
