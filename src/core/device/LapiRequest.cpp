#include "device/LapiRequest.h"

#include "KavrixSDK.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"

#include <QJsonDocument>

LapiReply exchangeLapi(const stLapiRequest& request)
{
    return exchangeLapi(request.m_lpUserID, request.m_strPath, request.m_nMethod,
                        QJsonDocument(request.m_oBody).toJson(QJsonDocument::Indented));
}

LapiReply exchangeLapi(void* lpUserID, const QString& path, qint32 method, const QByteArray& body)
{
    char* text = nullptr;
    int32_t length = 0;
    LapiReply reply;
    reply.sent = KAVRIX_HttpSendWithWait(lpUserID, path.toUtf8().constData(), method, body.constData(), &text,
                                         &length) != 0;
    const QByteArray bytes(text);
    if (text)
        KAVRIX_HttpSendDataFree(text);

    reply.text = maskSecrets(QString::fromUtf8(bytes));
    QJsonParseError error;
    reply.responseItem = QJsonDocument::fromJson(bytes, &error).object().value(QStringLiteral("Response"));
    if (error.error != QJsonParseError::NoError)
        reply.parseError = error.errorString();
    reply.response = reply.responseItem.toObject();
    return reply;
}

qint32 SendLapiRequest(const stLapiRequest& request)
{
    const LapiReply reply = exchangeLapi(request);
    if (!reply.sent) {
        LOG_ERROR(QStringLiteral("KAVRIX_HttpSendWithWait failed %1").arg(KAVRIX_GetLastError()));
        return -1;
    }
    LOG_INFO(QStringLiteral("KAVRIX_HttpSendWithWait ReturnData %1").arg(reply.text));
    if (!reply.parseError.isEmpty()) {
        LOG_ERROR(
            QStringLiteral("KAVRIX_HttpSendWithWait String2Json failed,ErrorCode:%1").arg(reply.parseError));
    } else if (reply.responseItem.isUndefined()) {
        LOG_ERROR(QStringLiteral("KAVRIX_HttpSendWithWait not contains Response"));
    } else if (!reply.responseItem.isObject()) {
        LOG_ERROR(QStringLiteral("KAVRIX_HttpSendWithWait Response not Object"));
    } else if (!reply.response.contains(QStringLiteral("ResponseString"))) {
        LOG_ERROR(QStringLiteral("KAVRIX_HttpSendWithWait Response not contains ResponseString"));
    } else if (!reply.succeeded("ResponseString")) {
        LOG_INFO(
            QStringLiteral("KAVRIX_HttpSendWithWait ResponeString %1").arg(reply.outcome("ResponseString")));
    } else {
        return 0;
    }
    return -1;
}

LAPI_RESULT_E SendLapiRequestData(void* lpUserID, const QString& path, qint32 method, const QJsonObject& body,
                                  QJsonObject& result)
{
    const LapiReply reply = exchangeLapi({lpUserID, path, method, body});
    if (!reply.sent) {
        LOG_ERROR(QStringLiteral("KAVRIX_HttpSendWithWait failed, errorcode:%1").arg(KAVRIX_GetLastError()));
        return LAPI_NOT_SENT;
    }
    if (!reply.parseError.isEmpty()) {
        LOG_ERROR(QStringLiteral("StringToJson failed, ErrorCode:%1").arg(reply.parseError));
        return LAPI_REFUSED;
    }
    if (!reply.responseItem.isObject())
        return LAPI_NO_RESPONSE;
    result = reply.response;
    if (!reply.succeeded("StatusString"))
        return LAPI_REFUSED;
    const QJsonValue data = result.value(QStringLiteral("Data"));
    if (data.isObject())
        result = data.toObject();
    return LAPI_SUCCEED;
}

bool sendNamedLapiRequest(const QString& name, const stLapiRequest& request, QJsonValue* data)
{
    LOG_INFO(name + QStringLiteral(" Begin"));
    const LapiReply reply = exchangeLapi(request);
    if (!reply.sent) {
        LOG_ERROR(name + QStringLiteral(" KAVRIX_HttpSendWithWait failed"));
        return false;
    }
    LOG_INFO(QStringLiteral("ReturnData %1").arg(reply.text));
    if (!reply.parseError.isEmpty()) {
        LOG_ERROR(QStringLiteral("String2Json failed,ErrorCode:%1").arg(reply.parseError));
        return false;
    }
    if (!reply.responseItem.isObject()) {
        LOG_ERROR(QStringLiteral("Json2Response failed,ErrorCode"));
        return false;
    }
    if (!reply.succeeded("StatusString")) {
        LOG_ERROR(name + QStringLiteral(" failed,ErrorCode:%1").arg(reply.outcome("StatusString")));
        return false;
    }
    const QJsonValue given = reply.response.value(QStringLiteral("Data"));
    if (data && given.isObject())
        *data = given;
    if (request.m_nMethod == KAVRIX_HTTP_READ)
        LOG_INFO(name + QStringLiteral(" Succeed"));
    return true;
}

static bool closeAuth(const CUIDeviceBean& dev, const QString& name, const QString& path)
{
    const bool closed =
        SendLapiRequest({dev.m_lpUserID, path, KAVRIX_HTTP_WRITE, {{QStringLiteral("Mode"), 0}}}) == 0;
    if (closed)
        LOG_INFO(QStringLiteral("%1 %2 Succeed").arg(dev.m_strIp, name));
    else
        LOG_ERROR(QStringLiteral("%1 %2 Faild").arg(dev.m_strIp, name));
    return closed;
}

bool CloseHttpAuth(const CUIDeviceBean& dev)
{
    return closeAuth(dev, QStringLiteral("CloseHttpAuth"), QStringLiteral("/LAPI/V1.0/Network/HttpAuth"));
}

bool CloseRtspAuth(const CUIDeviceBean& dev)
{
    return closeAuth(dev, QStringLiteral("CloseRtspAuth"), QStringLiteral("/LAPI/V1.0/Network/RtspAuth"));
}
