#pragma once

#include "model/CUIDeviceBean.h"

#include <QJsonObject>
#include <QString>

// Settings that devices take as HTTP requests with JSON bodies, carried by the device SDK over a login.

struct stLapiRequest {
    void* m_lpUserID = nullptr;
    QString m_strPath;     ///< begins with "/LAPI/V1.0/"
    qint32 m_nMethod = -1; ///< KAVRIX_HTTP_METHOD_E
    QJsonObject m_oBody;
};

/// What a device answered, whatever it was.
struct LapiReply {
    bool sent = false;       ///< false: the SDK's last error says why
    QString text;            ///< for the log: without its secrets
    QString parseError;      ///< empty when the text was JSON
    QJsonValue responseItem; ///< "Response"
    QJsonObject response;    ///< the same when it was an object

    /// The outcome text is "ResponseString" for some requests and "StatusString" for others; empty when it
    /// is no text. Nothing but "Succeed" means success.
    QString outcome(const char* member) const { return response.value(QLatin1String(member)).toString(); }
    bool succeeded(const char* member) const { return outcome(member) == QLatin1String("Succeed"); }
};

LapiReply exchangeLapi(const stLapiRequest& request);
/// The same with a body that need not be JSON.
LapiReply exchangeLapi(void* lpUserID, const QString& path, qint32 method, const QByteArray& body);

/// 0 when "ResponseString" says success, else -1.
qint32 SendLapiRequest(const stLapiRequest& request);

enum LAPI_RESULT_E {
    LAPI_SUCCEED = 0,
    LAPI_REFUSED = 1,     ///< unreadable reply, or another outcome than success
    LAPI_NO_RESPONSE = 2, ///< the reply has no "Response" object
    LAPI_NOT_SENT = 3,
};
/// Judges by "StatusString". Hands back "Data", or the whole "Response" where it has none.
LAPI_RESULT_E SendLapiRequestData(void* lpUserID, const QString& path, qint32 method, const QJsonObject& body,
                                  QJsonObject& result);

/// Judges by "StatusString" and calls the request by its name in the log. `data` receives "Data", and stays
/// as it is when that is no object.
bool sendNamedLapiRequest(const QString& name, const stLapiRequest& request, QJsonValue* data = nullptr);

/// Let the device serve HTTP or RTSP without a login.
bool CloseHttpAuth(const CUIDeviceBean& dev);
bool CloseRtspAuth(const CUIDeviceBean& dev);
