#include "CSettingsFiles.h"

#include "LineOwners.h"
#include "base/CVTLogThread.h"
#include "configure/CCfgCenterThread.h"
#include "device/CDevCap.h"

#include <QCoreApplication>
#include <QFutureWatcher>
#include <QtConcurrentRun>

#include <algorithm>

namespace
{

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(CDevCfgMainWgt)
};

constexpr int LongestName = 63; ///< bytes of UTF-8
/// So many on-screen-display lines of one device are under way at a time: each becomes a record of 19 KB.
constexpr int MostOpenLines = 32;

int channelsOf(const CUIDeviceBean& dev)
{
    return int(qMax<qint64>(dev.m_lChannelNum, 1));
}

void setTask(CUIDeviceBean& dev, int task)
{
    dev.m_enDevTask = task;
    dev.m_lpUserID = nullptr;
    dev.m_asker = nullptr;
}

void setTask(QList<CUIDeviceBean>& devices, int task)
{
    for (CUIDeviceBean& dev : devices)
        setTask(dev, task);
}

/// How the probe is told a device: by its address, with the port unless that's the usual one.
QString probedAddress(const CUIDeviceBean& dev)
{
    return dev.m_nPort == 80 ? dev.m_strIp : QStringLiteral("%1:%2").arg(dev.m_strIp).arg(dev.m_nPort);
}

/// Deletes the engine's record as what it is.
template <class Record>
void takeRecord(Record& copy, void* record)
{
    copy = *std::unique_ptr<Record>(static_cast<Record*>(record));
}

} // namespace

CSettingsFiles::CSettingsFiles(CBatchRunner& runner, CCfgCenterThread* engine) : m_runner(runner)
{
    using Engine = CCfgCenterThread;
    using Files = CSettingsFiles;
    connect(this, &Files::sigExportDeviceName, engine, &Engine::slotExportDevName);
    connect(this, &Files::sigExportOSDCfg, engine, &Engine::slotExportOSDCfg);
    connect(this, &Files::sigImportDevName, engine, &Engine::slotImportDevName);
    connect(this, &Files::sigImportOSDCfg, engine, &Engine::slotImportOSDCfg);
    connect(this, &Files::sigServerCfgExport, engine, &Engine::onReadyExportServerCfg);
    // The record travels by its address, so the engine has to copy it before the signal returns.
    connect(this, &Files::sigServerCfgImport, engine, &Engine::onReadyImportServerCfg,
            Qt::BlockingQueuedConnection);
    connect(engine, &Engine::sigServerExportResult, this, &Files::slotExportServerCfgResult);
    connect(engine, &Engine::sigExportEnd, this, [this](const QString& message, ULONG kind) {
        // The engine writes other files for the page too.
        if (std::exchange(m_engineExports, false))
            emit sigExportEnd(message, kind);
    });
}

CSettingsFiles::~CSettingsFiles()
{
    stop();
    // Results that are still on their way hold records and logins.
    blockSignals(true);
    QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
}

void CSettingsFiles::start(const Request& request, QList<CUIDeviceBean> devices)
{
    stop();
    m_request = request;
    m_deviceCount = devices.size();
    if (devices.isEmpty())
        return endWithFailure();
    if (request.kind == DeviceNames || request.kind == OsdSettings) {
        setTask(devices, DEV_TASK_SETTINGS_FILE);
        return checkLogins(devices);
    }

    for (CUIDeviceBean& dev : devices)
        dev.m_lChannelId = 1;
    const bool intelligent = request.kind == IntelligentServer;
    if (request.isExport) {
        setTask(devices, intelligent ? DEV_TASK_EXPORT_INTELLIGENT_SERVER : DEV_TASK_EXPORT_MANAGER_SERVER);
        probeServers(devices);
    } else {
        setTask(devices, intelligent ? DEV_TASK_IMPORT_INTELLIGENT_SERVER : DEV_TASK_IMPORT_MANAGER_SERVER);
        readFile(devices, &CSettingsFiles::importServers);
    }
}

void CSettingsFiles::stop()
{
    if (const BatchPtr batch = std::exchange(m_batch, {}).lock())
        m_runner.abandon(batch);
    m_notLoggedIn.clear();
    m_engineExports = false;
    m_reader.reset();
    m_pDevCap.reset();
    m_unprobed.clear();
    m_capable.clear();
    m_exported.clear();
    m_exportedLines.clear();
}

// What all kinds share

std::shared_ptr<CChangeRun> CSettingsFiles::makeRun(CChangeRun::Step step)
{
    const auto run = std::make_shared<CChangeRun>(m_runner, std::move(step));
    run->onDeviceDone = [this](CUIDeviceBean& dev, CChangeRun::Outcome outcome) {
        if (outcome == CChangeRun::NoLogin)
            emit sigUpdateDevState(dev);
    };
    m_batch = run;
    return run;
}

void CSettingsFiles::markFailed(CUIDeviceBean& dev, int status)
{
    dev.m_enOperateStatus = status;
    emit sigUpdateDevState(dev);
}

void CSettingsFiles::endWithSummary(int succeeded)
{
    emit sigExportEnd(Texts::tr("Completed. %1 device(s) succeeded, %2 device(s) failed.")
                          .arg(QString::number(succeeded), QString::number(m_deviceCount - succeeded)),
                      succeeded == m_deviceCount ? EXPORT_END_NOTE : EXPORT_END_ERROR);
}

void CSettingsFiles::endWithFailure()
{
    emit sigExportEnd(m_request.isExport ? Texts::tr("Unable to export.") : Texts::tr("Import failed."),
                      EXPORT_END_ERROR);
}

std::optional<CSettingsFiles::FileContent> CSettingsFiles::read(const Request& request,
                                                                const QList<CUIDeviceBean>& devices,
                                                                const QList<CUIDeviceBean>& listed)
{
    std::optional<QList<QStringList>> lines = CListFile::read(request.path);
    if (!lines)
        return std::nullopt;
    OwnerCells cells{1, 0};
    if (request.kind == OsdSettings)
        cells.channel = 2;
    restoreSerials(*lines, cells, devices + listed);
    FileContent content;
    if (request.kind == DeviceNames) {
        content.m_mapDevName = namesBySerial(*lines);
    } else if (request.kind == OsdSettings) {
        content.m_osdLines = osdLinesByDevice(*lines);
    } else {
        content.m_protocol = ServerFile::protocolOf(*lines);
        content.m_serverLines = ServerFile::linesByCamera(*lines, request.kind == IntelligentServer);
    }
    return content;
}

/// Reads on another thread, because a file can have thousands of long lines.
void CSettingsFiles::readFile(const QList<CUIDeviceBean>& devices,
                              void (CSettingsFiles::*import)(QList<CUIDeviceBean>))
{
    auto* reader = new QFutureWatcher<std::optional<FileContent>>;
    m_reader.reset(reader);
    connect(reader, &QFutureWatcherBase::finished, this, [this, reader, devices, import] {
        m_reader.release()->deleteLater();
        if (const std::optional<FileContent> content = reader->result()) {
            m_file = *content;
            return (this->*import)(devices);
        }
        LOG_ERROR("open file failed.");
        for (CUIDeviceBean dev : devices)
            markFailed(dev, OPERATE_STATUS_IMPORT_FAILED);
        endWithFailure();
    });
    reader->setFuture(QtConcurrent::run(&CSettingsFiles::read, m_request, devices + m_notLoggedIn,
                                        m_runner.listedDevices()));
}

// Names and on-screen display

/// A first login finds out which devices take part, and how many channels they have.
void CSettingsFiles::checkLogins(const QList<CUIDeviceBean>& devices)
{
    QHash<qint64, int> placeById;
    for (const CUIDeviceBean& dev : devices)
        placeById.insert(dev.m_lDevId, placeById.size());
    const auto batch = std::make_shared<DeviceBatch>();
    batch->onLogin = [this, placeById, places = QVector<int>()](DeviceBatch& self,
                                                                CUIDeviceBean& dev) mutable {
        if (dev.m_lpUserID) {
            // The file lists the devices as the table does, whichever logs in first.
            const int place = placeById.value(dev.m_lDevId);
            const int index = int(std::lower_bound(places.cbegin(), places.cend(), place) - places.cbegin());
            places.insert(index, place);
            self.results.insert(index, dev);
            setTask(self.results[index], DEV_TASK_CENTRE_LOGIN);
        } else {
            m_notLoggedIn.append(dev);
        }
        emit sigUpdateDevState(dev);
        m_runner.finish(dev);
    };
    batch->onEnd = [this](DeviceBatch& self) { startSettingsFileWork(self.results); };
    m_batch = batch;
    m_runner.start(batch, devices);
}

void CSettingsFiles::startSettingsFileWork(QList<CUIDeviceBean> loggedIn)
{
    if (loggedIn.isEmpty())
        return endWithFailure();
    if (!m_request.isExport)
        return readFile(loggedIn, &CSettingsFiles::importOnDevices);
    int leftOut = 0;
    for (const CUIDeviceBean& dev : qAsConst(m_notLoggedIn))
        leftOut += weightOf(dev);
    m_engineExports = true;
    if (m_request.kind == DeviceNames)
        emit sigExportDeviceName(m_request.path, loggedIn, leftOut);
    else
        emit sigExportOSDCfg(m_request.path, loggedIn, leftOut);
}

int CSettingsFiles::weightOf(const CUIDeviceBean& dev) const
{
    return m_request.kind == OsdSettings ? channelsOf(dev) : 1;
}

void CSettingsFiles::applyLastFile(Kind kind, CUIDeviceBean& dev)
{
    stop();
    m_runner.finish(dev);
    m_request = {kind, false, {}};
    QList<CUIDeviceBean> devices{dev};
    setTask(devices, DEV_TASK_CENTRE_LOGIN);
    importOnDevices(devices);
}

void CSettingsFiles::importOnDevices(QList<CUIDeviceBean> devices)
{
    const bool byChannel = m_request.kind == OsdSettings;
    // Every line brings a result, also those beyond the device's channels. The count has to wait for them.
    for (CUIDeviceBean& dev : devices) {
        const int lines = m_file.m_osdLines.value({dev.m_strIp, dev.m_strSerialNum}).size();
        if (lines > channelsOf(dev))
            dev.m_lChannelNum = lines;
    }
    QList<CUIDeviceBean> counted = devices + m_notLoggedIn;
    emit sigSetDevList(counted);

    const auto queues = std::make_shared<QHash<qint64, OsdQueue>>(); // by device
    const auto run = makeRun([this, byChannel, queues](CUIDeviceBean& dev) {
        return byChannel ? importOSDCfg(dev, (*queues)[dev.m_lDevId]) : importDevName(dev);
    });
    run->onAnswer = [this, queues, count = run->onAnswer](DeviceBatch& self, CUIDeviceBean& dev,
                                                          bool succeeded) {
        OsdQueue& queue = (*queues)[dev.m_lDevId];
        if (self.isAbandoned()) {
            // The device is logged out only when all its lines are counted.
            for (; !queue.unsent.isEmpty(); queue.unsent.removeLast())
                count(self, dev, false);
        } else {
            m_importResults.append({OPERATE_STATUS_E(dev.m_enOperateStatus), 1});
            queue.openChannels.remove(dev.m_lChannelId);
            sendOsdLines(dev, queue);
        }
        count(self, dev, succeeded);
    };
    run->onDeviceDone = [this](CUIDeviceBean& dev, CChangeRun::Outcome outcome) {
        if (outcome != CChangeRun::NoLogin)
            return;
        emit sigUpdateDevState(dev);
        m_importResults.append({OPERATE_STATUS_LOGIN_FAILED, weightOf(dev)});
    };
    // The last result announces the end, so all of them wait until the changes are stored.
    run->onDone = [this](const ChangeTally&) {
        for (const auto& [status, count] : std::exchange(m_importResults, {}))
            emit sigImportResult(status, count);
    };
    m_importResults.clear();
    for (const CUIDeviceBean& dev : qAsConst(m_notLoggedIn))
        m_importResults.append({OPERATE_STATUS_LOGIN_FAILED, weightOf(dev)});
    run->start(devices);
}

int CSettingsFiles::importDevName(CUIDeviceBean& dev)
{
    const auto entry = m_file.m_mapDevName.constFind(dev.m_strSerialNum);
    const bool isListed = entry != m_file.m_mapDevName.cend() && entry->m_strIp == dev.m_strIp;
    if (isListed && entry->m_strDevName.toUtf8().size() <= LongestName) {
        CUIDeviceBean renamed = dev;
        renamed.m_strDevName = entry->m_strDevName;
        emit sigImportDevName(renamed);
        return 1;
    }
    markFailed(dev, isListed ? OPERATE_STATUS_IMPORT_NAME_TOO_LONG : OPERATE_STATUS_IMPORT_FAILED);
    m_importResults.append({OPERATE_STATUS_LOGIN_FAILED, 1});
    return 0;
}

void CSettingsFiles::sendOsdLines(CUIDeviceBean dev, OsdQueue& queue)
{
    while (!queue.unsent.isEmpty() && queue.openChannels.size() < MostOpenLines) {
        stOSDImportInfo info = osdOfLine(queue.unsent.first());
        // Of two lines for one channel the later one wins, so it waits for the answer to the earlier one.
        if (queue.openChannels.contains(info.m_lChannelId))
            return;
        queue.unsent.removeFirst();
        queue.openChannels.insert(info.m_lChannelId);
        dev.m_lChannelId = info.m_lChannelId;
        emit sigImportOSDCfg(dev, info.m_stContent, info.m_stStyle);
    }
}

int CSettingsFiles::importOSDCfg(CUIDeviceBean& dev, OsdQueue& queue)
{
    const QList<QStringList> lines = m_file.m_osdLines.value({dev.m_strIp, dev.m_strSerialNum});
    queue.unsent = lines;
    sendOsdLines(dev, queue);
    if (lines.size() < channelsOf(dev)) {
        markFailed(dev, OPERATE_STATUS_IMPORT_FAILED);
        m_importResults.append({OPERATE_STATUS_IMPORT_FAILED, channelsOf(dev) - lines.size()});
    }
    return lines.size();
}

// Servers

void CSettingsFiles::importServers(QList<CUIDeviceBean> devices)
{
    const auto run = makeRun([this](CUIDeviceBean& dev) {
        const QStringList line = m_file.m_serverLines.value({dev.m_strIp, dev.m_strSerialNum});
        if (line.isEmpty()) {
            LOG_ERROR(QStringLiteral("batchServerImport:device IP %1 can not find in configuration files")
                          .arg(dev.m_strIp));
            dev.m_nLoginState = LOGIN_STATE_FAILED;
            markFailed(dev, OPERATE_STATUS_OPERATE_FAILED);
            return 0;
        }
        stServerImportCfg servers = ServerFile::recordOf(m_file.m_protocol, line);
        emit sigServerCfgImport(dev, &servers);
        return 1;
    });
    run->onDone = [this](const ChangeTally& tally) { endWithSummary(tally.succeeded); };
    run->start(devices);
}

void CSettingsFiles::probeServers(const QList<CUIDeviceBean>& devices)
{
    m_pDevCap = std::make_unique<CDevCap>();
    connect(m_pDevCap.get(), &CDevCap::sigGetDevCapFinished, this, &CSettingsFiles::slotGetDevCapFinished);
    for (const CUIDeviceBean& dev : devices) {
        const QString address = probedAddress(dev);
        // A device that is listed twice is asked once.
        if (!m_unprobed.contains(address))
            m_pDevCap->getDevCap(address, m_request.kind == IntelligentServer ? "SmartTms" : "VMServer");
        m_unprobed.insert(address, dev);
    }
}

void CSettingsFiles::slotGetDevCapFinished(const QString& address, const QPair<QString, bool>& element)
{
    const QList<CUIDeviceBean> devices = m_unprobed.values(address);
    if (m_unprobed.remove(address) == 0)
        return;
    for (CUIDeviceBean dev : devices) {
        if (element.second) {
            m_capable.append(dev);
        } else {
            dev.m_nLoginState = LOGIN_STATE_FAILED;
            markFailed(dev, OPERATE_STATUS_NOT_SUPPORT);
        }
    }
    if (m_unprobed.isEmpty())
        exportServers(std::exchange(m_capable, {}));
}

void CSettingsFiles::exportServers(const QList<CUIDeviceBean>& devices)
{
    const auto run = makeRun([this](CUIDeviceBean& dev) {
        emit sigServerCfgExport(dev);
        return 1;
    });
    run->onDone = [this](const ChangeTally&) { writeServerFile(); };
    run->start(devices);
}

void CSettingsFiles::slotExportServerCfgResult(bool succeeded, CUIDeviceBean& dev, void* record, int online)
{
    stServerImportCfg servers{{}, {}, dev.m_strSerialNum, dev.m_strIp};
    if (record && dev.m_enDevTask == DEV_TASK_EXPORT_INTELLIGENT_SERVER)
        takeRecord(servers.m_stIntelligent, record);
    else if (record)
        takeRecord(servers.m_stManager, record);

    const BatchPtr batch = m_batch.lock();
    const bool isAwaited = batch && batch->asker() == dev.m_asker;
    if (isAwaited && succeeded) {
        m_exported.append(dev);
        m_exportedLines.append(ServerFile::line(m_request.protocol, servers, m_request.withStatus, online));
    } else if (isAwaited) {
        emit sigUpdateDevState(dev);
    }
    m_runner.takeAnswer(dev, succeeded);
}

/// No device counts as exported before the file is on the disk. Without any device an older file stays.
void CSettingsFiles::writeServerFile()
{
    const QList<CUIDeviceBean> devices = std::exchange(m_exported, {});
    const QList<QStringList> lines =
        ServerFile::heading(m_request.protocol, m_request.withStatus) + std::exchange(m_exportedLines, {});
    const bool written = devices.isEmpty() || CListFile::write(m_request.path, lines, true);
    for (CUIDeviceBean dev : devices) {
        dev.m_enOperateStatus = written ? OPERATE_STATUS_EXPORT_SUCCEED : OPERATE_STATUS_EXPORT_FAILED;
        emit sigUpdateDevState(dev);
    }
    if (written)
        endWithSummary(devices.size());
    else
        endWithFailure();
}

#include "moc_CSettingsFiles.cpp"
