#include "configure/CCfgCenterThread.h"

#include "configure/Address.h"
#include "configure/AddressFile.h"
#include "configure/DeviceOperation.h"
#include "configure/DisplayControl.h"
#include "configure/Maintenance.h"
#include "configure/Network.h"
#include "configure/Password.h"
#include "configure/Restart.h"
#include "configure/Storage.h"
#include "configure/Time.h"
#include "device/LoginHelpers.h"

#include <QSet>

CCfgCenterThread::CCfgCenterThread() = default;

CCfgCenterThread::~CCfgCenterThread()
{
    // While signals can still be sent: whoever waits for a result gets one.
    m_scheduler.stop();
}

void CCfgCenterThread::run(const CUIDeviceBean& dev, DeviceOperation operation)
{
    struct Job {
        CUIDeviceBean dev;
        DeviceOperation operation;
        bool flag;
    };
    const auto job = std::make_shared<Job>(Job{dev, std::move(operation), false});

    CWorkScheduler::Entry entry;
    entry.rule = job->operation.rule;
    entry.group = job->operation.group;
    entry.work = [this, job] {
        if (job->operation.runningStatus != OPERATE_STATUS_NONE) {
            job->dev.m_enOperateStatus = job->operation.runningStatus;
            emit sigUpdateCfgStatus(job->dev);
        }
        job->flag = job->operation.work(job->dev);
    };
    entry.report = [this, job](const CWorkScheduler::Ending& ending) {
        if (!ending.worked)
            job->dev.m_enOperateStatus = job->operation.droppedStatus;
        if (job->operation.report)
            job->operation.report(job->dev, {job->flag, ending.othersWait});
        else
            emit sigFinishedResult(job->dev, job->flag);
    };
    if (job->operation.groupEnd)
        entry.groupEnd = [job] { job->operation.groupEnd(job->flag); };
    // A transfer can last minutes; it ends with its login.
    entry.abort = [login = dev.m_lpUserID] {
        if (login)
            KAVRIX_Logout(login);
    };
    m_scheduler.add(std::move(entry));
}

void CCfgCenterThread::runAside(std::function<void()> work, std::function<void()> report)
{
    CWorkScheduler::Entry entry;
    entry.rule = CWorkScheduler::Aside;
    entry.work = std::move(work);
    entry.report = [report](const CWorkScheduler::Ending&) { report(); };
    m_scheduler.add(std::move(entry));
}

void CCfgCenterThread::exportList(const QString& path, const QList<CUIDeviceBean>& devs,
                                  const ListExport& list)
{
    struct Job {
        ListExport::Count count;
        bool whole = false;
    };
    const auto job = std::make_shared<Job>();
    const auto work = [this, job, path, devs, list] {
        CListFile file(path);
        if (!file.open(list.header, list.holdsSecrets))
            return;
        for (CUIDeviceBean dev : devs) {
            if (m_scheduler.isStopping())
                return;
            if (list.writeDevice(dev, file, job->count))
                emit sigFinishedResult(dev, false);
        }
        job->whole = file.finish();
    };
    runAside(work, [this, job, summary = list.summary] {
        if (job->whole)
            emit sigExportEnd(summary.arg(QString::number(job->count.succeeded),
                                          QString::number(job->count.total - job->count.succeeded)),
                              0);
        else
            emit sigExportEnd(tr("Unable to export."), 2);
    });
}

// Restart and defaults

void CCfgCenterThread::onReadyRebootDevice(CUIDeviceBean& dev)
{
    run(dev, restartDevice());
}

void CCfgCenterThread::onReadyResetDevice(ULONG mode, CUIDeviceBean& dev)
{
    run(dev, restoreDefaults(mode));
}

// Address and password

void CCfgCenterThread::onModifyDevIP(void* networkCards, CUIDeviceBean& dev)
{
    DeviceOperation operation = writeNetworkCards(networkCards);
    operation.rule = CWorkScheduler::Aside;
    run(dev, std::move(operation));
}

void CCfgCenterThread::onReadyBasicModifyIP(QList<CBatchEditNetAddrBean>& rows, bool byNetworkCard)
{
    const auto identity = [](const CBatchEditNetAddrBean& row) {
        return QStringLiteral("%1 %2 %3")
            .arg(QString::number(row.m_lDevId), row.m_strOldIp, row.m_strSerialNum);
    };
    QSet<QString> asked;
    for (const CBatchEditNetAddrBean& row : qAsConst(rows))
        asked.insert(identity(row));
    // This request replaces what still waits of the last one. Rows that it doesn't bring again have failed.
    for (const CWorkScheduler::Entry& entry : m_scheduler.takeBack(AddressRows)) {
        if (!asked.contains(entry.subject))
            entry.report({});
    }

    for (const CBatchEditNetAddrBean& wanted : qAsConst(rows)) {
        const auto row = std::make_shared<CBatchEditNetAddrBean>(wanted);
        CWorkScheduler::Entry entry;
        entry.rule = CWorkScheduler::Alone;
        entry.group = AddressRows;
        entry.subject = identity(wanted);
        entry.work = [row, byNetworkCard] { changeAddress(*row, byNetworkCard); };
        entry.report = [this, row](const CWorkScheduler::Ending& ending) {
            if (!ending.worked)
                row->m_enStatus = OPERATE_STATUS_MODIFY_FAILED;
            emit sigDevCfgMdfIPResult(*row);
        };
        m_scheduler.add(std::move(entry));
    }
}

void CCfgCenterThread::slotModifyDHCP(CUIDeviceBean& dev)
{
    run(dev, switchToDhcp());
}

void CCfgCenterThread::slotExportMdfIpConfig(QString path, QList<CUIDeviceBean>& devs)
{
    exportList(path, devs, addressFile());
}

void CCfgCenterThread::slotGetCfgInfo(QList<CUIDeviceBean>& devs)
{
    if (devs.isEmpty())
        return;
    struct Job {
        QList<CUIDeviceBean> devs;
        bool read;
    };
    const auto job = std::make_shared<Job>(Job{devs, false});
    const auto work = [job] {
        // The login stays open: it goes back with the record.
        CUIDeviceBean& first = job->devs.first();
        first.m_lpUserID = loginDevice(first);
        job->read = readNetworkInfo(first);
    };
    runAside(work, [this, job] {
        emit sigFinishedResult(job->devs.first(), job->read);
        emit sigGetCfgInfoFinish(job->devs);
    });
}

void CCfgCenterThread::changePasswordOf(const CUIDeviceBean& dev, const QString& newPassword,
                                        DeviceOperation operation)
{
    std::atomic<bool>& anyChanged = m_passwordChanged[isRecorder(dev.m_lDevType)];
    anyChanged = false;
    operation.group = Passwords;
    operation.report = [this, newPassword, &anyChanged](CUIDeviceBean& result,
                                                        const DeviceOperation::Result& how) {
        if (how.flag)
            anyChanged = true;
        emit sigFinishedResult(result, false);
        if (!how.othersWait)
            emit sigMdfPswdFinished(anyChanged, newPassword, ULONG(result.m_lDevType));
    };
    run(dev, std::move(operation));
}

void CCfgCenterThread::onReadyModifyPswd(QString newPassword, CUIDeviceBean& dev)
{
    changePasswordOf(dev, newPassword, changePassword(newPassword));
}

void CCfgCenterThread::onReadyModifyPswd(QString newPassword, QString email, CUIDeviceBean& dev)
{
    changePasswordOf(dev, newPassword, changePassword(newPassword, email));
}

// Time, network services, storage

void CCfgCenterThread::onReadyModifyTime(ULONG kind, void* times, CUIDeviceBean& dev)
{
    run(dev, kind == 0 ? writeTime(*copyRecord<DeviceTimes>(times))
                       : writeDaylightSaving(*copyRecord<KAVRIX_DST_CFG_S>(times)));
}

void CCfgCenterThread::onReadyModifyNet(ULONG kind, void* record, CUIDeviceBean& dev)
{
    run(dev, writeNetworkService(kind, record));
}

void CCfgCenterThread::onReadyModifySNMP(void* snmp, CUIDeviceBean& dev)
{
    run(dev, writeSnmp(*copyRecord<KAVRIX_SNMP_INFO_S>(snmp)));
}

void CCfgCenterThread::onReadyModifyOnvif(int authMode, CUIDeviceBean& dev)
{
    run(dev, writeOnvifAuthentication(authMode));
}

void CCfgCenterThread::onReadyModifyStorage(void* policy, CUIDeviceBean& dev)
{
    if (policy)
        run(dev, writeStoragePolicy(*copyRecord<StoragePolicy>(policy)));
}

void CCfgCenterThread::onReadySDStorageFormat(CUIDeviceBean& dev)
{
    run(dev, formatStorageCard());
}

// Diagnosis and configuration files

void CCfgCenterThread::onReadyDeviceMtn(ULONG kind, QString path, CUIDeviceBean& dev)
{
    if (kind == 0)
        run(dev, exportDiagnosis(path, m_scheduler));
    else if (kind == 1)
        run(dev, importConfig(path));
}

void CCfgCenterThread::onReadyDeviceMtn(QString file, QString key, CUIDeviceBean& dev)
{
    run(dev, importConfig(file, key));
}

void CCfgCenterThread::onReadyDeviceMtnExport(QString folder, CUIDeviceBean& dev)
{
    DeviceOperation operation = exportConfig(folder);
    // Exports keep their order: none overtakes those that wait for their turn.
    operation.group = ConfigExports;
    if (m_scheduler.isWaiting(ConfigExports))
        operation.rule = CWorkScheduler::Alone;
    run(dev, std::move(operation));
}

void CCfgCenterThread::onReadyDeviceMtnExport(QString folder, QString key, CUIDeviceBean& dev)
{
    DeviceOperation operation = exportConfig(folder, key);
    operation.group = ConfigExports;
    run(dev, std::move(operation));
}

// Display controllers, intercom, servers

void CCfgCenterThread::slotReadyModifyXWCfg(QList<CUIDeviceBean>& devs)
{
    for (const CUIDeviceBean& dev : qAsConst(devs))
        run(dev, controlDisplay());
}

void CCfgCenterThread::slotConfigRelation(CUIDeviceBean&)
{
}

void CCfgCenterThread::onReadyExportServerCfg(CUIDeviceBean&)
{
}

void CCfgCenterThread::onReadyImportServerCfg(CUIDeviceBean&, void*)
{
}

// Channels: image, scene, encoding

void CCfgCenterThread::onReadyModifyImage(ULONG, void*, CUIDeviceBean&, void*)
{
}

void CCfgCenterThread::onReadyModifyScene(void*, CUIDeviceBean&)
{
}

void CCfgCenterThread::onReadyModifyEncode(void*, CUIDeviceBean&)
{
}

void CCfgCenterThread::onReadyModifyCaptureMode(void*, CUIDeviceBean&)
{
}

void CCfgCenterThread::onSetEncodeAndMode(void*, void*, CUIDeviceBean&)
{
}

// Channels: on-screen display and names

void CCfgCenterThread::onReadyModifyOSD(ULONG, void*, CUIDeviceBean&)
{
}

void CCfgCenterThread::onReadyModifyOSD(void*, void*, CUIDeviceBean&)
{
}

void CCfgCenterThread::onReadyModifyOSDPic(QString, CUIDeviceBean&)
{
}

void CCfgCenterThread::slotExportOSDCfg(QString, QList<CUIDeviceBean>&)
{
}

void CCfgCenterThread::slotImportOSDCfg(CUIDeviceBean&, KAVRIX_OSD_CONTENT_S&, KAVRIX_OSD_CONTENT_STYLE_S&)
{
}

void CCfgCenterThread::slotExportDevName(QString, QList<CUIDeviceBean>&)
{
}

void CCfgCenterThread::slotImportDevName(CUIDeviceBean&)
{
}

// Channels: audio, motion, intelligent server, copies

void CCfgCenterThread::onReadyModifyAudio(void*, CUIDeviceBean&)
{
}

void CCfgCenterThread::onReadyModifyServer(void*, CUIDeviceBean&)
{
}

void CCfgCenterThread::onReadyModifyMotion(void*, void*, void*, CUIDeviceBean&)
{
}

void CCfgCenterThread::onReadyModifyMotion(void*, void*, void*, void*, void*, CUIDeviceBean&)
{
}

void CCfgCenterThread::slotMotionMode(void*)
{
}

void CCfgCenterThread::slotCfgChnTotalNum(int)
{
}

void CCfgCenterThread::onReadyCopyCfg(QList<CUIDeviceBean>&, QMap<ULONG, void*>, QMap<ULONG, void*>)
{
}

#include "moc_CCfgCenterThread.cpp"
