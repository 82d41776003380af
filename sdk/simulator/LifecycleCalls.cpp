#include "Address.h"
#include "Call.h"
#include "Discovery.h"
#include "HttpPeers.h"
#include "SiteFile.h"
#include "SiteState.h"
#include "Streams.h"

#include <QDir>
#include <QJsonDocument>

/// The folder of the program that uses the SDK: its site file and what is kept of the site lie there, under
/// "simulation". Empty until the program has named its log folder, which is beside them.
static QString& programFolder()
{
    static QString* const folder = new QString;
    return *folder;
}

int32_t KAVRIX_SetLogPath(const char* folder)
{
    if (!folder || !*folder) {
        setLastError(KAVRIX_ERROR_PARAMETER);
        return 0;
    }
    // Callers send UTF-8 or Latin-1, and only one of them names a place that is there.
    const auto parentOf = [](const QString& path) { return QDir::cleanPath(path + "/.."); };
    QString path = QString::fromUtf8(folder);
    if (!QFileInfo::exists(parentOf(path)))
        path = QString::fromLatin1(folder);
    if (!QFileInfo::exists(parentOf(path)) || !QDir().mkpath(path)) {
        setLastError(KAVRIX_ERROR_FILE);
        return 0;
    }
    const auto lock = Site::instance().lock();
    programFolder() = parentOf(path);
    return 1;
}

static QJsonObject readJson(const QString& name)
{
    QFile file(name);
    return file.open(QIODevice::ReadOnly) ? QJsonDocument::fromJson(file.readAll()).object() : QJsonObject();
}

int32_t KAVRIX_Init(void)
{
    Site& site = Site::instance();
    QString folder;
    {
        const auto lock = site.lock();
        // A site that is in use already stays as it is.
        if (!site.forTests && (site.closed || !site.isLasting))
            folder = programFolder();
        site.closed = false;
    }
    if (!folder.isEmpty()) {
        const QJsonObject described = readJson(folder + "/simulation/site.json");
        const QJsonObject kept = SiteState::instance().open(folder + "/simulation/state.json");
        const auto lock = site.lock();
        site.load(described.isEmpty() ? defaultSite() : described);
        site.restore(kept);
        site.isLasting = true;
    }
    startHttpPeers();
    return 1;
}

int32_t KAVRIX_Cleanup(void)
{
    {
        Site& site = Site::instance();
        const auto lock = site.lock();
        site.closed = true;
        site.endCalls();
        site.sessions.clear();
    }
    Discovery::instance().stop();
    endStreams();
    stopHttpPeers();
    SiteState::instance().close();
    return 1;
}

int32_t KAVRIX_SetRevTimeOut(const KAVRIX_REV_TIMEOUT_S* timeouts)
{
    if (!timeouts || timeouts->RevTimeOut <= 0 || timeouts->FileReportTimeOut <= 0) {
        setLastError(KAVRIX_ERROR_PARAMETER);
        return 0;
    }
    Site& site = Site::instance();
    const auto lock = site.lock();
    site.callTimeOut = timeouts->RevTimeOut;
    site.fileTimeOut = timeouts->FileReportTimeOut;
    return 1;
}

int32_t KAVRIX_SetDiscoveryCallBack(void (*callback)(const KAVRIX_DISCOVERY_S*, void*), void* user)
{
    Discovery::instance().setCallback(callback, user);
    return 1;
}

int32_t KAVRIX_Discovery(const char* firstAddress, const char* lastAddress)
{
    const QByteArray first = firstAddress;
    const QByteArray last = lastAddress;
    const bool everywhere = first == "0.0.0.0" && last == "0.0.0.0";
    if (!everywhere && (!addressNumber(first) || !addressNumber(last))) {
        setLastError(KAVRIX_ERROR_PARAMETER);
        return 0;
    }
    Discovery::instance().ask(addressNumber(first), addressNumber(last));
    return 1;
}

int32_t KAVRIX_SetExceptionCallBack(void (*)(void*, int32_t, void*, void*), void*)
{
    return 1;
}

int32_t KAVRIX_SetConnectTime(int32_t, int32_t)
{
    return 1;
}
