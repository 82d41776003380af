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
    QString text;            ///< the reply for the log, with its secrets masked
    QString parseError;      ///< empty when the text was JSON
    QJsonValue responseItem; ///< "Response"
    QJsonObject response;    ///< "Response" when it is an object, else empty

    /// The outcome text is "ResponseString" for some requests and "StatusString" for others; empty when it
    /// is no text. Nothing but "Succeed" means success.
    QString outcome(const char* member) const { return response.value(QLatin1String(member)).toString(); }
    bool succeeded(const char* member) const { return outcome(member) == QLatin1String("Succeed"); }
};

LapiReply exchangeLapi(const stLapiRequest& request);
/// Sends a request whose body need not be JSON, and returns the reply.
LapiReply exchangeLapi(void* lpUserID, const QString& path, qint32 method, const QByteArray& body);

/// Sends the request. Returns 0 when the reply's "ResponseString" says success, else -1.
qint32 SendLapiRequest(const stLapiRequest& request);

enum LAPI_RESULT_E {
    LAPI_SUCCEED = 0,
    LAPI_REFUSED = 1,     ///< unreadable reply, or another outcome than success
    LAPI_NO_RESPONSE = 2, ///< the reply has no "Response" object
    LAPI_NOT_SENT = 3,
};
/// Sends a request and takes the reply's "StatusString" for its outcome. Hands back "Data", or the whole
/// "Response" where it has none.
LAPI_RESULT_E SendLapiRequestData(void* lpUserID, const QString& path, qint32 method, const QJsonObject& body,
                                  QJsonObject& result);

/// Sends a request, takes the reply's "StatusString" for its outcome and logs it under the given name. `data`
/// receives "Data", and stays as it is when that is no object.
bool sendNamedLapiRequest(const QString& name, const stLapiRequest& request, QJsonValue* data = nullptr);

/// Let the device serve HTTP or RTSP without a login.
bool CloseHttpAuth(const CUIDeviceBean& dev);
bool CloseRtspAuth(const CUIDeviceBean& dev);
