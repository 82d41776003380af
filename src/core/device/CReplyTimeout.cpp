#include "CReplyTimeout.h"

#include "base/CVTLogThread.h"
#include "base/InputLimits.h"

#include <QNetworkReply>
#include <QTimer>

CReplyTimeout::CReplyTimeout(QNetworkReply* reply, int milliseconds) : QObject(reply), m_reply(reply)
{
    if (!reply || !reply->isRunning())
        return;
    limitReplySize(reply);
    QTimer::singleShot(milliseconds, this, &CReplyTimeout::slotTimeout);
}

void CReplyTimeout::slotTimeout()
{
    if (m_reply->isRunning()) {
        emit timeout();
        m_reply->abort();
        m_reply->deleteLater();
    }
    LOG_ERROR("CReplyTimeout::Time out happend with request url is " + m_reply->request().url().toString());
}

#include "moc_CReplyTimeout.cpp"
