#pragma once

#include "base/CXmlDocHelper.h"

#include <QByteArray>
#include <QNetworkRequest>
#include <QString>

class CUIDeviceBean;

// How the maker's cloud is asked for versions: small XML documents, posted over HTTP.

/// Host of the version service: the product settings' "cloudweb", or else the edition's own.
QString cloudHost();
/// What the service recognises its clients by; its answer to a "Query" repeats it.
QString cloudClientSerial();

/// A request to the service on that host. Gives up after ten seconds.
QNetworkRequest cloudRequest(const QString& host);
/// The body that asks which server knows the versions.
QByteArray cloudServerQuery();
/// The body that asks for a newer version of a device's firmware.
QByteArray cloudUpdateCheck(const CUIDeviceBean& dev);

/// An answer of the service. One that can't be read has only empty items.
class CCloudAnswer
{
public:
    explicit CCloudAnswer(const QByteArray& body);

    QString item(const char* name) const;
    /// The host that a valid answer to cloudServerQuery() names; otherwise empty.
    QString server() const;
    /// Gives the record the offered version with its date, address, description and size.
    void copyOfferTo(CUIDeviceBean& dev) const;

private:
    CXmlDocHelper m_message;
};
