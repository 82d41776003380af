#include "CVersionCheck.h"

#include "CloudMessage.h"
#include "base/CVTLogThread.h"
#include "base/InputLimits.h"

#include <QCoreApplication>
#include <QNetworkReply>

#include <utility>

/// Qt opens six connections to a host. Further requests would use up their time in its queue.
static constexpr int MostUnderWay = 6;

CVersionCheck::CVersionCheck(int patienceMs)
{
    m_patience.setSingleShot(true);
    m_patience.setInterval(patienceMs);
    connect(&m_patience, &QTimer::timeout, this, &CVersionCheck::slotCheckUgdTimeout);
}

CVersionCheck::~CVersionCheck()
{
    for (QNetworkReply* reply : m_network.findChildren<QNetworkReply*>())
        reply->disconnect(this);
}

void CVersionCheck::queryServer()
{
    m_server = cloudHost();
    QNetworkReply* reply = m_network.post(cloudRequest(m_server), cloudServerQuery());
    limitReplySize(reply);
    connect(reply, &QNetworkReply::finished, this, [this, reply] {
        reply->deleteLater();
        if (reply->error() != QNetworkReply::NoError) {
            LOG_ERROR(QStringLiteral("Upgrade Svr: %1").arg(reply->url().toString()));
            return;
        }
        const QString named = CCloudAnswer(reply->readAll()).server();
        if (!named.isEmpty())
            m_server = named;
    });
}

void CVersionCheck::check(const CUIDeviceBean& dev, Answer answer)
{
    m_open.insert(m_nextNumber++, {dev, std::move(answer)});
    m_patience.start();
    sendWaiting();
    LOG_DEBUG(QStringLiteral("Dev(addr:%1, serial:%2) checkUpdate").arg(dev.m_strIp, dev.m_strSerialNum));
}

void CVersionCheck::sendWaiting()
{
    while (m_nextToSend < m_nextNumber && m_replies.size() < MostUnderWay) {
        const quint64 number = m_nextToSend++;
        QNetworkReply* reply = m_network.post(cloudRequest(m_server), cloudUpdateCheck(m_open[number].dev));
        limitReplySize(reply);
        connect(reply, &QNetworkReply::finished, this, [=] { replyFinished(reply, number); });
        m_replies.append(reply);
        m_patience.start();
    }
}

void CVersionCheck::replyFinished(QNetworkReply* reply, quint64 number)
{
    reply->deleteLater();
    m_replies.removeOne(reply);
    sendWaiting();
    // A check without a proper answer stays open until slotCheckUgdTimeout().
    if (reply->error() != QNetworkReply::NoError) {
        LOG_ERROR(QStringLiteral("Dev Check Upgrade Reply Error"));
        return;
    }
    const CCloudAnswer message(reply->readAll());
    if (message.item("t") != "Update" ||
        message.item("sn").trimmed() != m_open[number].dev.m_strSerialNum.trimmed())
        return;

    auto [dev, answer] = m_open.take(number);
    // The status of an earlier check that got no answer would be taken for the outcome of this one.
    if (dev.m_enUpgradeStatus == OPERATE_STATUS_CLOUD_EXCEPTION)
        dev.m_enUpgradeStatus = OPERATE_STATUS_NONE;
    dev.m_bCheckFlag = message.item("uf") != "false";
    if (dev.m_bCheckFlag)
        message.copyOfferTo(dev);
    else
        dev.m_strVersionDesc = QCoreApplication::translate("CMaintainThread", "Already the latest");
    answer(dev);
}

void CVersionCheck::slotCheckUgdTimeout()
{
    for (QNetworkReply* reply : std::exchange(m_replies, {})) {
        reply->disconnect(this);
        reply->abort();
        reply->deleteLater();
    }
    m_nextToSend = m_nextNumber;
    for (Check& check : std::exchange(m_open, {})) {
        check.dev.m_enUpgradeStatus = OPERATE_STATUS_CLOUD_EXCEPTION;
        check.dev.m_bCheckFlag = false;
        check.answer(check.dev);
    }
}

#include "moc_CVersionCheck.cpp"
