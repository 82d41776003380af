#pragma once

#include "model/CUIDeviceBean.h"

#include <QMap>
#include <QNetworkAccessManager>
#include <QTimer>

#include <functional>

/// Asks the maker's cloud whether devices have newer firmware. Each check is tied to its own request.
class CVersionCheck : public QObject
{
    Q_OBJECT

public:
    using Answer = std::function<void(const CUIDeviceBean&)>;

    /// Checks that are still open so long after the last one was asked for or sent end with status 63.
    explicit CVersionCheck(int patienceMs = 5000);
    ~CVersionCheck() override;

    /// Chooses the default server, and then the one that the default server names.
    void queryServer();
    /// Calls back once, through the event loop, with the record and what the cloud said.
    void check(const CUIDeviceBean& dev, Answer answer);

private:
    struct Check {
        CUIDeviceBean dev;
        Answer answer;
    };

    void sendWaiting();
    void replyFinished(QNetworkReply* reply, quint64 number);
    void slotCheckUgdTimeout();

    QNetworkAccessManager m_network;
    QTimer m_patience;
    QString m_server;
    QMap<quint64, Check> m_open; ///< by number, which counts up
    quint64 m_nextNumber = 0;
    quint64 m_nextToSend = 0;
    QList<QNetworkReply*> m_replies; ///< of the checks under way
};
