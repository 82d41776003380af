#include "CRPXDevLogin.h"

#include "CReplyTimeout.h"
#include "LoginHelpers.h"
#include "base/CVTCryptopp.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "base/InputLimits.h"
#include "model/LoginTrust.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>

namespace
{

constexpr int LoginPort = 8088;
/// A platform that never stops asking must not keep the others waiting.
constexpr int MostChallenges = 10;
/// Every platform enciphers the passwords of its devices with this key.
const char PasswordKey[] = "q7wm2vnx9tpb4kcf8hzr6jyd";

const QString LoginPath = QStringLiteral("/VIID/login");
const QString SettingsPath = QStringLiteral("/private/config/product/get");
const QString IdsPath = QStringLiteral("/private/devicemanage/device/id/list");
const QString DevicesPath = QStringLiteral("/private/devicemanage/device/list");

QByteArray compact(const QJsonObject& json)
{
    return QJsonDocument(json).toJson(QJsonDocument::Compact);
}

QString signatureOf(const CUIDeviceBean& platform, const QString& accessCode)
{
    const QByteArray text = CVTCryptopp::base64Encode(platform.m_strUserName.toUtf8()) + accessCode.toUtf8() +
                            CVTCryptopp::md5Hex(platform.m_strPassword.toUtf8());
    return QString::fromLatin1(CVTCryptopp::md5Hex(text));
}

CUIDeviceBean readDevice(const QJsonObject& json)
{
    CUIDeviceBean dev;
    dev.m_strIp = json["deviceIp"].toString();
    dev.m_nPort = json["devicePort"].toInt();
    dev.m_strModel = json["deviceModel"].toString();
    dev.m_strDevName = json["deviceName"].toString();
    dev.m_strSerialNum = json["deviceSerial"].toString();
    dev.m_strVersion = json["deviceVersion"].toString();
    dev.m_strUserName = json["deviceUserName"].toString();
    dev.m_strPassword =
        QString::fromUtf8(CVTCryptopp::decrypt(json["devicePassword"].toString().toLatin1(), PasswordKey));
    dev.m_strDevKey = dev.m_strSerialNum + dev.m_strIp;
    switch (json["deviceSubType"].toInt()) {
    case 1:
        dev.m_lDevType = DT_IPC_1;
        break;
    case 2:
        dev.m_lDevType = DT_NVR_101;
        break;
    default:
        break;
    }
    return dev;
}

QList<CUIDeviceBean> readDevices(const QJsonArray& list)
{
    QList<CUIDeviceBean> devices;
    for (const QJsonValue& device : list)
        devices.append(readDevice(device.toObject()));
    return devices;
}

} // namespace

CRPXDevLogin::CRPXDevLogin() : m_network(new QNetworkAccessManager(this))
{
    connect(m_network, &QNetworkAccessManager::finished, this, &CRPXDevLogin::slotNetworkFinished);
}

QMap<QString, QList<CUIDeviceBean>> CRPXDevLogin::getDevMap() const
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return m_mapDevice;
}

void CRPXDevLogin::addDevMap(const QMap<QString, QList<CUIDeviceBean>>& devices)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    for (auto platform = devices.cbegin(); platform != devices.cend(); ++platform)
        m_mapDevice.insert(platform.key(), platform.value());
}

void CRPXDevLogin::setDevMap(const QMap<QString, QList<CUIDeviceBean>>& devices)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_mapDevice = devices;
}

void CRPXDevLogin::slotStartLogin(QList<CUIDeviceBean>& platforms)
{
    m_lstPlatform += platforms;
    if (m_bWorking || m_lstPlatform.isEmpty())
        return;
    m_bWorking = true;
    QTimer::singleShot(100, this, &CRPXDevLogin::login);
}

void CRPXDevLogin::login()
{
    m_nChallenges = 0;
    post(LoginPort, LoginPath, {});
}

/// Sends a request to the platform that is being worked on. There is never more than one on its way.
QString CRPXDevLogin::post(int port, const QString& path, const QByteArray& body)
{
    QUrl url;
    url.setScheme("http");
    url.setHost(m_lstPlatform.first().m_strIp);
    url.setPort(port);
    url.setPath(path);
    QNetworkRequest request = httpRequest(url);
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/json");
    request.setHeader(QNetworkRequest::ContentLengthHeader, body.size());
    new CReplyTimeout(m_network->post(request, body));
    return url.toString();
}

void CRPXDevLogin::slotNetworkFinished(QNetworkReply* reply)
{
    reply->deleteLater();
    if (reply->error() != QNetworkReply::NoError) {
        slotGetError(QStringLiteral("slotNetworkFinished error with error code:%1").arg(reply->error()));
        return;
    }
    const QByteArray body = reply->readAll();
    const QString path = reply->request().url().path();
    LOG_INFO(QStringLiteral("slotNetworkFinished parse reauest url is: %1.\n Replay data is: \n%2\n")
                 .arg(path, maskSecrets(QString::fromUtf8(body))));
    QJsonParseError error;
    const QJsonObject json = QJsonDocument::fromJson(body, &error).object();
    if (error.error != QJsonParseError::NoError) {
        const QString message =
            QStringLiteral("slotNetworkFinished parse reply data failed with error code %1").arg(error.error);
        LOG_INFO(message);
        slotGetError(message);
        return;
    }

    const QJsonValue data = json["data"];
    if (path == LoginPath) {
        readLoginReply(json);
    } else if (json.contains("ErrMsg") || data.isUndefined()) {
        slotGetError(json["ErrMsg"].toString("the reply holds no data"));
    } else if (path == SettingsPath) {
        slotGetWebPort(data["webPort"].toInt());
    } else if (path == IdsPath) {
        LOG_INFO("slotNetworkFinished deal get rpx device id");
        slotGetRPXDeviceId(data.toArray());
    } else {
        LOG_INFO("slotNetworkFinished deal get rpx device list");
        finishPlatform(readDevices(data["deviceList"].toArray()));
    }
}

void CRPXDevLogin::readLoginReply(const QJsonObject& reply)
{
    const QString accessCode = reply["AccessCode"].toString();
    if (reply.contains("ErrMsg"))
        slotGetError(reply["ErrMsg"].toString());
    else if (!accessCode.isEmpty())
        slotReLoginWithAC(accessCode);
    else if (!reply["AccessToken"].toString().isEmpty())
        slotGetToken();
    else
        slotGetError("the login reply says nothing");
}

void CRPXDevLogin::slotReLoginWithAC(const QString& accessCode)
{
    if (++m_nChallenges > MostChallenges) {
        slotGetError("the platform keeps asking for another signature");
        return;
    }
    const CUIDeviceBean& platform = m_lstPlatform.first();
    post(LoginPort, LoginPath,
         compact({{"UserName", platform.m_strUserName},
                  {"AccessCode", accessCode},
                  {"LoginSignature", signatureOf(platform, accessCode)}}));
}

/// The platform asks for the token nowhere: it knows the address that has logged in.
void CRPXDevLogin::slotGetToken()
{
    CUIDeviceBean& platform = m_lstPlatform.first();
    platform.m_lpUserID = platformLogin();
    platform.m_enOperateStatus = OPERATE_STATUS_LOGIN_SUCCEED;
    platform.m_nLoginState = LOGIN_STATE_ONLINE;
    platform.m_enLoginTrust = LOGIN_ACCEPTED;
    post(platform.m_nPort, SettingsPath, compact({}));
}

void CRPXDevLogin::slotGetWebPort(int port)
{
    CUIDeviceBean& platform = m_lstPlatform.first();
    platform.m_nHttpPort = port;
    LOG_INFO("getRPXDeviceId request url is " +
             post(platform.m_nPort, IdsPath, compact({{"deviceType", 0}})));
}

void CRPXDevLogin::slotGetRPXDeviceId(const QJsonArray& ids)
{
    if (ids.isEmpty()) {
        LOG_INFO("slotGetRPXDeviceId response data is empty");
        finishPlatform({});
        return;
    }
    QJsonArray texts;
    for (const QJsonValue& id : ids)
        texts.append(id.toString());
    LOG_INFO("getRPXDeviceList request url is " +
             post(m_lstPlatform.first().m_nPort, DevicesPath, compact({{"deviceIdList", texts}})));
}

void CRPXDevLogin::slotGetError(const QString& message)
{
    LOG_INFO("rpx login get error with message " + message);
    CUIDeviceBean& platform = m_lstPlatform.first();
    platform.m_lpUserID = nullptr;
    platform.m_nLoginState = LOGIN_STATE_FAILED;
    platform.m_enOperateStatus = OPERATE_STATUS_LOGIN_FAILED;
    finishPlatform({});
}

void CRPXDevLogin::finishPlatform(const QList<CUIDeviceBean>& devices)
{
    CUIDeviceBean platform = m_lstPlatform.takeFirst();
    addDevMap({{platform.m_strIp, devices}});
    emit sigRpxLoginResult(platform);
    m_bWorking = !m_lstPlatform.isEmpty();
    if (m_bWorking)
        login();
}

#include "moc_CRPXDevLogin.cpp"
