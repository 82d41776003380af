#pragma once

class QByteArray;
class QNetworkReply;
class QString;

// Limits for what comes from the network or from files that anybody can edit.

/// True for a well-formed XML document that is small and flat enough for a parser that calls itself for each
/// level. Every XML text passes here before it is parsed.
bool isXmlWithinLimits(const QString& xml);
bool isXmlWithinLimits(const QByteArray& xml);

/// Aborts a reply that is to be read into memory as soon as it grows beyond 16 MB.
void limitReplySize(QNetworkReply* reply);
