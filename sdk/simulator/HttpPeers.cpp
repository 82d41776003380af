#include "HttpPeers.h"

#include "Address.h"
#include "Call.h"
#include "Device.h"
#include "HttpServer.h"
#include "Platform.h"
#include "SolutionService.h"
#include "VersionService.h"

#include <QJsonArray>
#include <QNetworkProxyFactory>

#include <atomic>

static std::atomic<quint16> proxyPort{0};

/// Names that lead nowhere on the real network. The maker's cloud is served under all of them.
static bool isCloudHost(const QString& host)
{
    return host.endsWith(".example", Qt::CaseInsensitive);
}

/// Sends requests for simulated addresses to the stand-in, so that no class of a program needs to know of it.
class StandInProxyFactory : public QNetworkProxyFactory
{
public:
    QList<QNetworkProxy> queryProxy(const QNetworkProxyQuery& query) override
    {
        const QString host = query.peerHostName();
        if (proxyPort && isCloudHost(host) && query.protocolTag() == "https")
            return {QNetworkProxy(QNetworkProxy::HttpProxy, "127.0.0.1", proxyPort)};
        if (proxyPort && (isCloudHost(host) || isSimulated(addressNumber(host.toLatin1()))))
            return {QNetworkProxy(QNetworkProxy::HttpCachingProxy, "127.0.0.1", proxyPort)};
        return {QNetworkProxy::NoProxy};
    }

private:
    static bool isSimulated(quint32 address)
    {
        if (!address)
            return false;
        Site& site = Site::instance();
        const auto lock = site.lock();
        return site.isSimulated(address);
    }
};

static HttpReply capabilityFile(const Device& device)
{
    const QJsonValue servers = device.traits.value("capabilityFile");
    if (servers.isNull())
        return {404, {}};
    QByteArray xml = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<DeviceCap><Network>";
    for (const QJsonValue& server : servers.toArray())
        xml += "<" + server.toString().toLatin1() + ">1</" + server.toString().toLatin1() + ">";
    return {200, xml + "</Network></DeviceCap>\n"};
}

/// Who answers at the URL; null for the cloud and for a port that nobody listens on.
static std::shared_ptr<Device> deviceAt(const QUrl& url)
{
    const quint32 address = addressNumber(url.host().toLatin1());
    for (const std::shared_ptr<Device>& device : Site::instance().devices()) {
        if (device->address == address &&
            (device->port == url.port(80) || (device->type == 861 && url.port() == platformLoginPort)))
            return device;
    }
    return nullptr;
}

static HttpReply answer(const HttpRequest& request)
{
    Call call({"HTTP", 0, -1, request.url.toEncoded()});
    const bool cloud = isCloudHost(request.url.host());
    call.device = cloud ? nullptr : deviceAt(request.url);
    if (!cloud && !call.device)
        return {502, {}};

    const int error = cloud ? call.meetFaults() : call.reach(call.device);
    if (error == KAVRIX_ERROR_TIMEOUT || error == KAVRIX_ERROR_HANDLE) {
        HttpReply silence;
        silence.silent = true;
        return silence;
    }
    HttpReply reply;
    if (error)
        reply.status = error;
    else if (cloud && isSolutionRequest(request))
        reply = answerSolutionService(request);
    else if (cloud)
        reply = answerVersionService(request);
    else if (call.device->type == 861)
        reply = answerPlatform(*call.device, request);
    else
        reply = request.url.path() == "/device_cap.xml" ? capabilityFile(*call.device) : HttpReply{404, {}};

    for (const Fault& fault : call.faults) {
        if (fault.hasReply) {
            reply.body = fault.reply;
            reply.filling = 0;
        }
        if (!fault.redirection.isEmpty()) {
            reply.status = 302;
            reply.location = fault.redirection;
        }
        reply.breaksOff |= fault.breaks;
        reply.stalls |= fault.stalling;
        reply.takes += fault.trickling;
    }
    reply.takes /= call.site.time.scale();
    return reply;
}

static HttpConnection::Certificate certificateFor(const QString& host)
{
    Call call({"TLS", 0, -1, host.toUtf8()});
    return call.meetFaults() ? HttpConnection::Unknown : HttpConnection::Trusted;
}

static HttpServer& server()
{
    static auto* const standIn = new HttpServer;
    return *standIn;
}

void startHttpPeers()
{
    if (proxyPort)
        return;
    proxyPort = server().start(answer, certificateFor);
    // Qt owns the factory from then on; without a port it lets everything pass.
    static bool installed = false;
    if (!installed) {
        QNetworkProxyFactory::setApplicationProxyFactory(new StandInProxyFactory);
        HttpConnection::trustCertificate();
    }
    installed = true;
}

void stopHttpPeers()
{
    proxyPort = 0;
    server().stop();
}
