#pragma once

#include <QMap>
#include <QObject>
#include <QPair>
#include <QStringList>

class QNetworkAccessManager;
class QNetworkReply;
class QTimer;

/// Asks devices whether their capability file names a server, such as "VMServer". Ten questions a second
/// leave at most; the answers come in any order.
class CDevCap : public QObject
{
    Q_OBJECT
public:
    explicit CDevCap(QObject* parent = nullptr);

    /// Queues the question for an address, such as "10.0.0.1" or "10.0.0.1:8081". A second question for one
    /// that has not answered yet replaces the first.
    void getDevCap(const QString& address, const QString& element);

signals:
    /// The address with the element and whether the device has it; an empty element when the device has no
    /// such file or doesn't answer. With the last open question comes another signal for the address "255".
    void sigGetDevCapFinished(QString address, QPair<QString, bool> element);

private slots:
    void slotDevCapFinished(QNetworkReply* reply);
    void slotTimeOut();

private:
    QNetworkAccessManager* m_network;
    QTimer* m_sendTimer;
    QStringList m_lstWaiting;
    QMap<QString, QString> m_mapQuestion; ///< element by address, until answered
};
