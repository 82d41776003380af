#include "Platform.h"

#include "Address.h"
#include "Device.h"
#include "Site.h"

#include <QCryptographicHash>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <algorithm>

static const char accessCode[] = "7F3A90";

/// The factory password as platforms send it; the site file gives any other one in this form.
static const char defaultPassword[] = "aKygpaZNYW+lDU9if6iV8A==";

static QByteArray md5(const QByteArray& data)
{
    return QCryptographicHash::hash(data, QCryptographicHash::Md5).toHex();
}

static QJsonObject login(const Device& platform, const QJsonObject& answer)
{
    if (answer.isEmpty())
        return {{"AccessCode", accessCode}};
    const QByteArray signature = md5(platform.userName.toBase64() + accessCode + md5(platform.password));
    if (answer.value("AccessCode") != accessCode ||
        answer.value("UserName") != QString::fromUtf8(platform.userName) ||
        answer.value("LoginSignature") != QString::fromLatin1(signature))
        return {{"ErrMsg", "Wrong user name or password"}};
    return {{"AccessToken", QString::fromLatin1(md5(signature))}};
}

/// One device as the platform describes it: what the site knows, unless the site file says otherwise.
static QJsonObject describe(const QJsonObject& entry)
{
    const QByteArray address = entry.value("address").toString().toLatin1();
    const int port = entry.value("port").toInt(80);
    QJsonObject json{{"deviceIp", QString::fromLatin1(address)},
                     {"devicePort", port},
                     {"deviceSubType", entry.value("subtype").toInt(1)},
                     {"deviceUserName", "admin"},
                     {"devicePassword", entry.value("password").toString(defaultPassword)}};
    if (const std::shared_ptr<Device> device = Site::instance().find(addressNumber(address), port)) {
        json.insert("deviceModel", QString::fromUtf8(device->model));
        json.insert("deviceName", QString::fromUtf8(device->name));
        json.insert("deviceSerial", QString::fromUtf8(device->serial));
        json.insert("deviceVersion", QString::fromUtf8(device->version));
        json.insert("deviceUserName", QString::fromUtf8(device->userName));
        json.insert("deviceSubType", device->isRecorder() ? 2 : 1);
    }
    return json;
}

HttpReply answerPlatform(const Device& platform, const HttpRequest& request)
{
    const QJsonObject body = QJsonDocument::fromJson(request.body).object();
    const QJsonObject settings = platform.traits.value("platform").toObject();
    const QJsonArray devices = settings.value("devices").toArray();
    const QString path = request.url.path();
    const bool atLoginPort = request.url.port(80) == platformLoginPort;
    if ((path == "/VIID/login") != atLoginPort)
        return {404, {}};
    QJsonObject answer;
    if (atLoginPort) {
        answer = login(platform, body);
    } else if (path == "/private/config/product/get") {
        answer = {{"data", QJsonObject{{"webPort", settings.value("webPort")}}}};
    } else if (path == "/private/devicemanage/device/id/list") {
        QJsonArray ids;
        for (int i = 0; i < devices.size(); ++i)
            ids.append(QString::number(i + 1));
        answer = {{"data", ids}};
    } else if (path == "/private/devicemanage/device/list") {
        QJsonArray list;
        for (const QJsonValue& id : body.value("deviceIdList").toArray()) {
            const int place = id.toString().toInt() - 1;
            if (place >= 0 && place < devices.size())
                list.append(describe(devices.at(place).toObject()));
        }
        answer = {{"data", QJsonObject{{"deviceList", list}}}};
    } else {
        return {404, {}};
    }
    return {200, QJsonDocument(answer).toJson(QJsonDocument::Compact)};
}
