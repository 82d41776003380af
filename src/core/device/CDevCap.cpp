#include "CDevCap.h"

#include "CReplyTimeout.h"
#include "base/CVTLogThread.h"
#include "base/CXmlDocHelper.h"
#include "base/InputLimits.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>

namespace
{

const auto AskedAddress = QNetworkRequest::User;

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

void CDevCap::getDevCap(const QString& address, const QString& element)
{
    m_lstWaiting.append(address);
    m_mapQuestion.insert(address, element);
    if (!m_sendTimer->isActive())
        m_sendTimer->start();
}

void CDevCap::slotTimeOut()
{
    if (m_lstWaiting.isEmpty()) {
        m_sendTimer->stop();
        return;
    }
    const QString address = m_lstWaiting.takeFirst();
    QNetworkRequest request = httpRequest(QUrl(QStringLiteral("http://%1/device_cap.xml").arg(address)));
    request.setAttribute(AskedAddress, address);
    new CReplyTimeout(m_network->get(request));
}

void CDevCap::slotDevCapFinished(QNetworkReply* reply)
{
    reply->deleteLater();
    const QString address = reply->request().attribute(AskedAddress).toString();
    const bool asked = m_mapQuestion.contains(address);
    const QString element = m_mapQuestion.take(address);
    QPair<QString, bool> answer;
    if (reply->error() != QNetworkReply::NoError) {
        emit sigGetDevCapFinished(address, answer);
        LOG_ERROR(
            QStringLiteral("%1 slotDevCap get ErrorCode:%2").arg(address, QString::number(reply->error())));
    } else if (asked) {
        answer = {element, hasElement(reply->readAll(), element)};
        emit sigGetDevCapFinished(address, answer);
    }
    if (m_mapQuestion.isEmpty())
        emit sigGetDevCapFinished("255", answer);
}

#include "moc_CDevCap.cpp"
