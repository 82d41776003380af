#include "configure/CCfgCenterThread.h"

#include "configure/DeviceOperation.h"
#include "configure/Restart.h"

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
    m_scheduler.add(std::move(entry));
}

void CCfgCenterThread::runAside(std::function<void()> work, std::function<void(bool worked)> report)
{
    CWorkScheduler::Entry entry;
    entry.rule = CWorkScheduler::Aside;
    entry.work = std::move(work);
    entry.report = [report](const CWorkScheduler::Ending& ending) { report(ending.worked); };
    m_scheduler.add(std::move(entry));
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

void CCfgCenterThread::onModifyDevIP(void*, CUIDeviceBean&)
{
}
void CCfgCenterThread::onReadyBasicModifyIP(QList<CBatchEditNetAddrBean>&, bool)
{
}
void CCfgCenterThread::slotModifyDHCP(CUIDeviceBean&)
{
}
void CCfgCenterThread::slotExportMdfIpConfig(QString, QList<CUIDeviceBean>&)
{
}
void CCfgCenterThread::slotGetCfgInfo(QList<CUIDeviceBean>&)
{
}
void CCfgCenterThread::onReadyModifyPswd(QString, CUIDeviceBean&)
{
}
void CCfgCenterThread::onReadyModifyPswd(QString, QString, CUIDeviceBean&)
{
}

// Time, network services, storage

void CCfgCenterThread::onReadyModifyTime(ULONG, void*, CUIDeviceBean&)
{
}
void CCfgCenterThread::onReadyModifyNet(ULONG, void*, CUIDeviceBean&)
{
}
void CCfgCenterThread::onReadyModifySNMP(void*, CUIDeviceBean&)
{
}
void CCfgCenterThread::onReadyModifyOnvif(int, CUIDeviceBean&)
{
}
void CCfgCenterThread::onReadyModifyStorage(void*, CUIDeviceBean&)
{
}
void CCfgCenterThread::onReadySDStorageFormat(CUIDeviceBean&)
{
}

// Diagnosis and configuration files

void CCfgCenterThread::onReadyDeviceMtn(ULONG, QString, CUIDeviceBean&)
{
}
void CCfgCenterThread::onReadyDeviceMtn(QString, QString, CUIDeviceBean&)
{
}
void CCfgCenterThread::onReadyDeviceMtnExport(QString, CUIDeviceBean&)
{
}
void CCfgCenterThread::onReadyDeviceMtnExport(QString, QString, CUIDeviceBean&)
{
}

// Display controllers, intercom, servers

void CCfgCenterThread::slotReadyModifyXWCfg(QList<CUIDeviceBean>&)
{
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
