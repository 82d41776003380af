#pragma once

class QByteArray;
class QNetworkReply;
class QNetworkRequest;
class QString;
class QUrl;

// Limits for what comes from the network or from files that anybody can edit.

/// True for a well-formed XML document that is small and flat enough for a parser that calls itself for each
/// level. Every XML text passes here before it is parsed.
bool isXmlWithinLimits(const QString& xml);
bool isXmlWithinLimits(const QByteArray& xml);

/// A request that asks for an answer as it is, as every request of the program does. Qt would unpack a
/// compressed one, which then passes every limit, and forget its announced length.
QNetworkRequest httpRequest(const QUrl& url);
/// Aborts a reply that is to be read into memory as soon as it grows beyond 16 MB.
void limitReplySize(QNetworkReply* reply);
