#include "CUgdThread.h"

#include "CloudMessage.h"
#include "base/CVTLogThread.h"
#include "base/InputLimits.h"

#include <QCoreApplication>
#include <QNetworkAccessManager>
#include <QNetworkReply>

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
    QNetworkReply* reply = m_network->post(cloudRequest(host), cloudServerQuery());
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
    const QString server = CCloudAnswer(reply).server();
    if (server.isEmpty())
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
    QNetworkReply* reply = m_network->post(cloudRequest(m_server), cloudUpdateCheck(program));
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
    const CCloudAnswer message(reply);
    m_answer = CUIDeviceBean();
    m_answer.m_strSerialNum = message.item("sn");
    if (message.item("uf") != "true") {
        m_answer.m_strVersionDesc = tr("Already the latest");
        return;
    }
    message.copyOfferTo(m_answer);
}

#include "moc_CUgdThread.cpp"
