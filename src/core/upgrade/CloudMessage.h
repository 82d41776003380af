#pragma once

#include <QByteArray>
#include <QList>
#include <QNetworkRequest>
#include <QPair>
#include <QString>

// How the maker's cloud is asked for versions: small XML documents, posted over HTTP.

/// Host of the version service: the product settings' "cloudweb", or else the edition's own.
QString cloudHost();
/// What the service recognises its clients by; its answer to a "Query" repeats it.
QString cloudClientSerial();

/// A request to the service on that host. Gives up after ten seconds.
QNetworkRequest cloudRequest(const QString& host);
/// The XML body of a request, with one element for each item, in their order.
QByteArray cloudMessage(const QList<QPair<QString, QString>>& items);
