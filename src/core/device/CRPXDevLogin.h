#pragma once

#include "model/CUIDeviceBean.h"

#include <QJsonArray>
#include <QList>
#include <QMap>
#include <QObject>

#include <mutex>

class QJsonObject;
class QNetworkAccessManager;
class QNetworkReply;

/// Logs into video-management platforms over their HTTP interface, one after the other, and brings in the
/// devices that are registered there.
///
/// The page moves it to a thread of its own and reaches its slot by queued signal. Every platform that was
/// handed over comes back in one sigRpxLoginResult(), also when it fails or falls silent. getDevMap(),
/// addDevMap() and setDevMap() may be called from any thread.
class CRPXDevLogin : public QObject
{
    Q_OBJECT
public:
    CRPXDevLogin();

    /// The devices of each platform, by its address. Those of a result are there before its signal comes.
    QMap<QString, QList<CUIDeviceBean>> getDevMap() const;
    void addDevMap(const QMap<QString, QList<CUIDeviceBean>>& devices);
    void setDevMap(const QMap<QString, QList<CUIDeviceBean>>& devices);

signals:
    /// A logged-in platform has platformLogin() as its handle.
    void sigRpxLoginResult(CUIDeviceBean& platform);

public slots:
    /// Queues the platforms behind those that are still being worked on.
    void slotStartLogin(QList<CUIDeviceBean>& platforms);

private:
    void login();
    QString post(int port, const QString& path, const QByteArray& body);
    void slotNetworkFinished(QNetworkReply* reply);
    void readLoginReply(const QJsonObject& reply);

    // The steps, each started by the answer to the one before
    void slotReLoginWithAC(const QString& accessCode);
    void slotGetToken();
    void slotGetWebPort(int port);
    void slotGetRPXDeviceId(const QJsonArray& ids);
    void slotGetError(const QString& message);
    void finishPlatform(const QList<CUIDeviceBean>& devices);

    QNetworkAccessManager* m_network;
    QList<CUIDeviceBean> m_lstPlatform; ///< the first is being worked on
    bool m_bWorking = false;
    int m_nChallenges = 0; ///< access codes that the platform has asked to be signed

    mutable std::mutex m_mutex;
    QMap<QString, QList<CUIDeviceBean>> m_mapDevice;
};
