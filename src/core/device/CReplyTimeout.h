#pragma once

#include <QObject>

class QNetworkReply;

/// Aborts an HTTP reply that takes too long or grows too large. Belongs to the reply and goes with it.
class CReplyTimeout : public QObject
{
    Q_OBJECT
public:
    static constexpr int UsualTime = 5000;

    explicit CReplyTimeout(QNetworkReply* reply, int milliseconds = UsualTime);

signals:
    void timeout();

private slots:
    void slotTimeout();

private:
    QNetworkReply* m_reply;
};
