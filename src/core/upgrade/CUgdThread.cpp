#include "CUgdThread.h"

#include "CloudMessage.h"
#include "base/CVTLogThread.h"
#include "base/CXmlDocHelper.h"
#include "base/InputLimits.h"

#include <QCoreApplication>
#include <QNetworkAccessManager>
#include <QNetworkReply>

namespace
{
QString item(const CXmlDocHelper& message, const char* name)
{
    QString text;
    message.getString(name, text);
    return text;
}
} // namespace

CUgdThread::CUgdThread() = default;

CUgdThread::~CUgdThread() = default;

CUgdThread* CUgdThread::instance()
{
    static CUgdThread service;
    return &service;
}

void CUgdThread::init()
{
    // Open requests end with the application object, which the network needs.
    static const bool endsInTime = [] {
        qAddPostRoutine([] { instance()->m_network.reset(); });
        return true;
    }();
    Q_UNUSED(endsInTime)
    m_network = std::make_unique<QNetworkAccessManager>();
    m_server.clear();
}

void CUgdThread::onQueryUgdSvc()
{
    const QString host = cloudHost();
    QNetworkReply* reply =
        m_network->post(cloudRequest(host), cloudMessage({{"t", "Query"}, {"sn", cloudClientSerial()}}));
    limitReplySize(reply);
    connect(reply, &QNetworkReply::finished, this, [=] {
        reply->deleteLater();
        const bool found = reply->error() == QNetworkReply::NoError && readServer(reply->readAll());
        if (!found) {
            LOG_ERROR(QStringLiteral("query upgrade server failed, Cloud Svr: %1, ErrorCode:%2.")
                          .arg(host, QString::number(reply->error())));
        }
        emit sigQueryUgdSvcEnd(found);
    });
}

bool CUgdThread::readServer(const QByteArray& reply)
{
    CXmlDocHelper message;
    message.loadString(QString::fromLatin1(reply));
    const QString server = item(message, "ua");
    if (item(message, "t") != "Query" || item(message, "sn") != cloudClientSerial() || server.isEmpty())
        return false;
    m_server = server;
    return true;
}

void CUgdThread::onCheckUpdate(CUIDeviceBean program)
{
    if (m_server.isEmpty()) {
        emit sigCheckUpdateRet(m_answer);
        return;
    }
    QNetworkReply* reply =
        m_network->post(cloudRequest(m_server), cloudMessage({{"t", "Update"},
                                                              {"sn", program.m_strSerialNum},
                                                              {"dt", program.m_strModel},
                                                              {"ev", program.m_strVersion},
                                                              {"uv", program.m_strUbootVersion},
                                                              {"hv", program.m_strHardwareVersion}}));
    limitReplySize(reply);
    connect(reply, &QNetworkReply::finished, this, [=] {
        reply->deleteLater();
        if (reply->error() == QNetworkReply::NoError) {
            readVersion(reply->readAll());
        } else {
            LOG_ERROR(QStringLiteral("checking failed, Upgrade Svr: %1, ErrorCode:%2.")
                          .arg(m_server, QString::number(reply->error())));
        }
        emit sigCheckUpdateRet(m_answer);
    });
}

void CUgdThread::readVersion(const QByteArray& reply)
{
    CXmlDocHelper message;
    message.loadString(QString::fromLatin1(reply));
    m_answer = CUIDeviceBean();
    m_answer.m_strSerialNum = item(message, "sn");
    if (item(message, "uf") != "true") {
        m_answer.m_strVersionDesc = tr("Already the latest");
        return;
    }
    m_answer.m_strNewVersion = item(message, "ev");
    m_answer.m_strReleaseDate = item(message, "date");
    m_answer.m_strDownloadUrl = item(message, "url");
    m_answer.m_strVersionDesc = item(message, "vd");
    m_answer.m_strFileSize = item(message, "size");
}

#include "moc_CUgdThread.cpp"
