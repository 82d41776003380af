#include "CDevCap.h"

#include "CReplyTimeout.h"
#include "base/CVTLogThread.h"
#include "base/CXmlDocHelper.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>

namespace
{

const auto AskedIp = QNetworkRequest::User;

bool hasElement(const QByteArray& xml, const QString& element)
{
    CXmlDocHelper document;
    return document.loadString(QString::fromUtf8(xml.constData())) == CXmlDocHelper::Ok &&
           !document.elementsByTagName(element).isEmpty();
}

} // namespace

CDevCap::CDevCap(QObject* parent)
    : QObject(parent), m_network(new QNetworkAccessManager(this)), m_sendTimer(new QTimer(this))
{
    m_sendTimer->setInterval(100);
    connect(m_sendTimer, &QTimer::timeout, this, &CDevCap::slotTimeOut);
    connect(m_network, &QNetworkAccessManager::finished, this, &CDevCap::slotDevCapFinished);
}

void CDevCap::getDevCap(const QString& ip, const QString& element)
{
    m_lstWaitingIp.append(ip);
    m_mapQuestion.insert(ip, element);
    if (!m_sendTimer->isActive())
        m_sendTimer->start();
}

void CDevCap::slotTimeOut()
{
    if (m_lstWaitingIp.isEmpty()) {
        m_sendTimer->stop();
        return;
    }
    const QString ip = m_lstWaitingIp.takeFirst();
    QNetworkRequest request(QUrl(QStringLiteral("http://%1/device_cap.xml").arg(ip)));
    request.setAttribute(AskedIp, ip);
    new CReplyTimeout(m_network->get(request));
}

void CDevCap::slotDevCapFinished(QNetworkReply* reply)
{
    reply->deleteLater();
    const QString ip = reply->request().attribute(AskedIp).toString();
    const bool asked = m_mapQuestion.contains(ip);
    const QString element = m_mapQuestion.take(ip);
    QPair<QString, bool> answer;
    if (reply->error() != QNetworkReply::NoError) {
        emit sigGetDevCapFinished(ip, answer);
        LOG_ERROR(QStringLiteral("%1 slotDevCap get ErrorCode:%2").arg(ip, QString::number(reply->error())));
    } else if (asked) {
        answer = {element, hasElement(reply->readAll(), element)};
        emit sigGetDevCapFinished(ip, answer);
    }
    if (m_mapQuestion.isEmpty())
        emit sigGetDevCapFinished("255", answer);
}

#include "moc_CDevCap.cpp"
