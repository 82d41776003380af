#include "configure/CCfgCenterThread.h"

#include "base/CVTLogThread.h"
#include "configure/Address.h"
#include "configure/AddressFile.h"
#include "configure/CWorkerLogins.h"
#include "configure/ChannelCopy.h"
#include "configure/ChannelRecord.h"
#include "configure/DeviceOperation.h"
#include "configure/DisplayControl.h"
#include "configure/Encoding.h"
#include "configure/Image.h"
#include "configure/Maintenance.h"
#include "configure/Motion.h"
#include "configure/NameFile.h"
#include "configure/Network.h"
#include "configure/Osd.h"
#include "configure/OsdFile.h"
#include "configure/Password.h"
#include "configure/Relation.h"
#include "configure/Restart.h"
#include "configure/Scene.h"
#include "configure/ServerSettings.h"
#include "configure/Storage.h"
#include "configure/Time.h"
#include "device/CDeviceLocks.h"
#include "device/LoginHelpers.h"

#include <QSet>

#include <thread>

CCfgCenterThread::CCfgCenterThread()
    : m_motionMode(std::make_shared<KAVRIX_MOTION_MODE_S>()), m_copyCount(std::make_shared<CopyCount>(0))
{
}

CCfgCenterThread::~CCfgCenterThread()
{
    // While signals can still be sent: whoever waits for a result gets one. They come from another thread, as
    // ever: from this one they would call the owner in the middle of its own end.
    std::thread([this] { m_scheduler.stop(); }).join();
}

void CCfgCenterThread::schedule(CWorkScheduler::Entry entry)
{
    const auto logins = std::make_shared<CWorkerLogins>();
    entry.work = [logins, work = std::move(entry.work)] { logins->run(work); };
    entry.abort = [logins, abort = std::move(entry.abort)] {
        logins->abort();
        if (abort)
            abort();
    };
    m_scheduler.add(std::move(entry));
}

void CCfgCenterThread::run(const CUIDeviceBean& dev, DeviceOperation operation)
{
    struct Job {
        CUIDeviceBean dev;
        DeviceOperation operation;
        bool flag = false;
        bool worked = false;
    };
    const auto job = std::make_shared<Job>(Job{dev, std::move(operation)});

    CWorkScheduler::Entry entry;
    entry.rule = job->operation.rule;
    entry.group = job->operation.group;
    entry.work = [this, job] {
        const CDeviceLocks::Change change(job->dev);
        if (!change)
            return;
        job->worked = true;
        if (job->operation.runningStatus != OPERATE_STATUS_NONE) {
            job->dev.m_enOperateStatus = job->operation.runningStatus;
            emit sigUpdateCfgStatus(job->dev);
        }
        job->flag = job->operation.work(job->dev);
    };
    entry.report = [this, job](const CWorkScheduler::Ending& ending) {
        if (!job->worked)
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
    schedule(std::move(entry));
}

void CCfgCenterThread::runAside(std::function<void()> work, std::function<void()> report)
{
    CWorkScheduler::Entry entry;
    entry.rule = CWorkScheduler::Aside;
    entry.work = std::move(work);
    entry.report = [report](const CWorkScheduler::Ending&) { report(); };
    schedule(std::move(entry));
}

void CCfgCenterThread::exportList(const QString& path, const QList<CUIDeviceBean>& devs,
                                  const ListExport& list, int leftOut)
{
    struct Job {
        ListExport::Count count;
        QList<CUIDeviceBean> results;
        bool whole = false;
    };
    const auto job = std::make_shared<Job>();
    job->count.total = ULONG(leftOut);
    const auto work = [this, job, path, devs, list] {
        CListFile file(path);
        if (!file.open(list.header, list.holdsSecrets))
            return;
        for (CUIDeviceBean dev : devs) {
            if (m_scheduler.isStopping())
                return;
            if (list.writeDevice(dev, file, job->count))
                job->results.append(dev);
        }
        job->whole = !m_scheduler.isStopping() && file.finish();
    };
    runAside(work, [this, job, summary = list.summary] {
        // No device counts as exported before the file is on the disk.
        for (CUIDeviceBean& dev : job->results) {
            if (!job->whole)
                dev.m_enOperateStatus = OPERATE_STATUS_EXPORT_FAILED;
            emit sigFinishedResult(dev, false);
        }
        const ULONG failed = job->count.total - job->count.succeeded;
        if (job->whole)
            emit sigExportEnd(summary.arg(QString::number(job->count.succeeded), QString::number(failed)),
                              failed ? EXPORT_END_ERROR : EXPORT_END_NOTE);
        else
            emit sigExportEnd(tr("Unable to export."), EXPORT_END_ERROR);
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
        schedule(std::move(entry));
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
        if (first.m_lpUserID && !isListedDevice(first))
            KAVRIX_Logout(std::exchange(first.m_lpUserID, nullptr));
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
    run(dev, kind == TIME_CLOCK ? writeTime(*copyRecord<DeviceTimes>(times))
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
    if (kind == MAINTENANCE_EXPORT_DIAGNOSIS)
        run(dev, exportDiagnosis(path, m_scheduler));
    else if (kind == MAINTENANCE_IMPORT_CONFIG)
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
    for (const CUIDeviceBean& dev : qAsConst(devs)) {
        DeviceOperation operation = controlDisplay();
        if (dev.m_nXWCfgAction == DISPLAY_REFRESH)
            operation.droppedStatus = OPERATE_STATUS_LOGIN_FAILED;
        run(dev, std::move(operation));
    }
}

void CCfgCenterThread::slotConfigRelation(CUIDeviceBean& dev)
{
    run(dev, configureRelations());
}

void CCfgCenterThread::onReadyExportServerCfg(CUIDeviceBean& dev)
{
    if (!isServerExport(dev))
        return;
    const auto reading = std::make_shared<ServerReading>();
    DeviceOperation operation = readServerSettings(reading);
    operation.report = [this, reading](CUIDeviceBean& result, const DeviceOperation::Result& how) {
        emit sigServerExportResult(how.flag, result, reading->record, reading->online);
    };
    run(dev, std::move(operation));
}

void CCfgCenterThread::onReadyImportServerCfg(CUIDeviceBean& dev, void* servers)
{
    run(dev, writeServerSettings(*static_cast<const stServerImportCfg*>(servers)));
}

// Channels: image, scene, encoding

void CCfgCenterThread::onReadyModifyImage(ULONG kind, void* record, CUIDeviceBean& dev, void* capability)
{
    run(dev, writeImage(kind, record, capability));
}

void CCfgCenterThread::onReadyModifyScene(void* scenes, CUIDeviceBean& dev)
{
    run(dev, writeScenes(copyRecord<stSceneCfg>(scenes)));
}

void CCfgCenterThread::onReadyModifyEncode(void* streams, CUIDeviceBean& dev)
{
    run(dev, writeStreams(copyRecord<KAVRIX_STREAM_CFG_EX_S>(streams)));
}

void CCfgCenterThread::onReadyModifyCaptureMode(void* captureMode, CUIDeviceBean& dev)
{
    DeviceOperation operation = writeCaptureMode(*copyRecord<KAVRIX_CAPTURE_MODE_S>(captureMode));
    operation.group = CaptureModes;
    operation.groupEnd = [this](bool succeeded) { emit sigCaptureModeResult(succeeded); };
    run(dev, std::move(operation));
}

void CCfgCenterThread::onSetEncodeAndMode(void* captureMode, void* streams, CUIDeviceBean& dev)
{
    run(dev, writeCaptureModeAndStreams(*copyRecord<KAVRIX_CAPTURE_MODE_S>(captureMode),
                                        copyRecord<KAVRIX_STREAM_CFG_EX_S>(streams)));
}

// Channels: on-screen display and names

void CCfgCenterThread::changeOsdOf(const CUIDeviceBean& dev, DeviceOperation operation)
{
    operation.group = OsdWrites;
    operation.groupEnd = [this, kind = m_lastOsdKind](bool succeeded) { emit sigOSDResult(kind, succeeded); };
    run(dev, std::move(operation));
}

void CCfgCenterThread::onReadyModifyOSD(ULONG kind, void* record, CUIDeviceBean& dev)
{
    m_lastOsdKind = kind == OSD_CONTENT ? OSD_CONTENT : OSD_STYLE;
    changeOsdOf(dev, kind == OSD_CONTENT ? writeOsdContent(copyRecord<KAVRIX_OSD_CONTENT_S>(record))
                                         : writeOsdStyle(*copyRecord<KAVRIX_OSD_CONTENT_STYLE_S>(record)));
}

void CCfgCenterThread::onReadyModifyOSD(void* content, void* style, CUIDeviceBean& dev)
{
    changeOsdOf(dev, writeOsd(copyRecord<KAVRIX_OSD_CONTENT_S>(content),
                              *copyRecord<KAVRIX_OSD_CONTENT_STYLE_S>(style)));
}

void CCfgCenterThread::onReadyModifyOSDPic(QString file, CUIDeviceBean& dev)
{
    changeOsdOf(dev, uploadOsdPicture(file));
}

void CCfgCenterThread::slotExportOSDCfg(QString path, QList<CUIDeviceBean>& devs, int leftOut)
{
    exportList(path, devs, osdFile(), leftOut);
}

void CCfgCenterThread::slotImportOSDCfg(CUIDeviceBean& dev, KAVRIX_OSD_CONTENT_S& content,
                                        KAVRIX_OSD_CONTENT_STYLE_S& style)
{
    run(dev, importOsd(copyRecord<KAVRIX_OSD_CONTENT_S>(&content), style));
}

void CCfgCenterThread::slotExportDevName(QString path, QList<CUIDeviceBean>& devs, int leftOut)
{
    exportList(path, devs, nameFile(), leftOut);
}

void CCfgCenterThread::slotImportDevName(CUIDeviceBean& dev)
{
    run(dev, importName());
}

// Channels: audio, motion, intelligent server, copies

void CCfgCenterThread::onReadyModifyAudio(void* audio, CUIDeviceBean& dev)
{
    using Audio = KAVRIX_AUDIO_CFG_S;
    run(dev,
        writeChannelFields(copyRecord<Audio>(audio), KAVRIX_GET_AUDIO_CFG, KAVRIX_SET_AUDIO_CFG,
                           &Audio::audioOff, &Audio::audioFormat, &Audio::sampleRate, &Audio::inputGain));
}

void CCfgCenterThread::onReadyModifyServer(void* server, CUIDeviceBean& dev)
{
    run(dev, writeIntelligentServer(copyRecord<KAVRIX_INTELLIGENT_SERVER_S>(server)));
}

void CCfgCenterThread::onReadyModifyMotion(void* grid, void* schedule, void* linkage, CUIDeviceBean& dev)
{
    const auto linked = std::make_shared<bool>(false);
    DeviceOperation operation =
        writeRecorderMotion(copyRecord<KAVRIX_MOTION_GRID_S>(grid), copyRecord<KAVRIX_WEEK_PLAN_S>(schedule),
                            copyRecord<KAVRIX_MOTION_LINKAGE_S>(linkage), linked);
    operation.report = [this, linked](CUIDeviceBean& result, const DeviceOperation::Result& how) {
        emit sigFinishedResult(result, how.flag);
        emit sigBasicAdvResult(*linked);
    };
    run(dev, std::move(operation));
}

void CCfgCenterThread::onReadyModifyMotion(void* mode, void* areas, void* grid, void* interval,
                                           void* schedule, CUIDeviceBean& dev)
{
    slotMotionMode(mode);
    run(dev, writeCameraMotion(m_motionMode, copyRecord<KAVRIX_MOTION_AREA_S>(areas),
                               copyRecord<KAVRIX_MOTION_GRID_S>(grid),
                               copyRecord<KAVRIX_MOTION_INTERVAL_S>(interval),
                               copyRecord<KAVRIX_WEEK_PLAN_S>(schedule)));
}

void CCfgCenterThread::slotMotionMode(void* mode)
{
    m_motionMode = copyRecord<KAVRIX_MOTION_MODE_S>(mode);
}

void CCfgCenterThread::slotCfgChnTotalNum(int total)
{
    m_copyCount = std::make_shared<CopyCount>(total);
}

void CCfgCenterThread::onReadyCopyCfg(QList<CUIDeviceBean>& channels, QMap<ULONG, void*> groups,
                                      QMap<ULONG, void*> capabilities)
{
    LOG_INFO(QStringLiteral("cfg thread, onReadyCopyCfg, listnum:%1").arg(channels.size()));
    const auto report = [this, ofDevice = std::make_shared<CopyCount>(channels.size()),
                         running = std::weak_ptr<CopyCount>(m_copyCount)](
                            CUIDeviceBean& channel, const DeviceOperation::Result& how) {
        // Nobody waits for the counts of a copy once the next one has begun.
        const auto ofCopy = running.lock();
        if (ofCopy)
            LOG_INFO(QStringLiteral("cfg thread, CopyParametersToChn, sheng yu CfgAllNum:%1, CfgNum:%2")
                         .arg(QString::number(ofCopy->add(how.flag).remaining),
                              QString::number(m_scheduler.running())));
        const CopyCount::State state = ofDevice->add(how.flag);
        if (state.remaining > 0)
            return;
        if (ofCopy)
            emit sigCopyParametersResult(state.succeeded, state.failed);
        const bool succeeded = settle(channel, state.failed == 0);
        emit sigFinishedResult(channel, succeeded);
    };
    const auto writes = std::make_shared<const ChannelWrites>(copyWrites(groups, *m_motionMode));
    for (const CUIDeviceBean& channel : qAsConst(channels)) {
        const void* const capability = capabilities.value(ULONG(channel.m_lChannelId));
        DeviceOperation operation =
            copyToChannel(writes, capability ? copyRecord<KAVRIX_IMAGE_CAP_S>(capability)
                                             : std::make_shared<KAVRIX_IMAGE_CAP_S>());
        operation.rule = CWorkScheduler::ChannelCopy;
        operation.report = report;
        run(channel, std::move(operation));
        LOG_INFO(QStringLiteral("cfg thread, onReadyCopyCfg, CfgNum:%1").arg(m_scheduler.running()));
    }
}

#include "moc_CCfgCenterThread.cpp"
