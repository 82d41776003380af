#pragma once

#include <QByteArray>
#include <QString>
#include <QVariant>

// Folders, single settings, addresses and small conversions that every folder uses.

/// Folder of the program with a trailing "/": settings, database, log and downloads live here.
QString getAppDir();
QByteArray getAppDirStdString();
/// Makes another folder the program's folder; an empty path gives back the executable's own.
void setAppDir(const QString& path);
/// Sibling "Resources" of the program's folder, with a trailing "/": what ships with the program.
QString getResourcesDir();
/// True when the folder was there already; otherwise creates it and returns false.
bool ensureDirExists(const QString& path);

/// Path of res/config.ini. Created readable by its owner only: it holds remembered logins.
QString getConfigPath();
/// Writes one value under the group of its own name; false when it could not be written.
bool setConfigValue(const QString& key, const QVariant& value);
/// The value under the group of its own name; invalid when it is missing or empty.
QVariant getConfigValue(const QString& key);

/// A well-formed dotted address that a device can have.
bool isValidIPv4(const QString& text);
bool isValidUnicastIp(const QString& text, bool checkLastOctet);
/// A dotted address as a number in host byte order; 4294967295 for a text that is no address.
quint32 ipStrToUint(const char* text);
quint32 ipQStrToUint(const QString& text);
QByteArray uintToIpStr(quint32 address);
/// The subnet mask that is proposed for an address; empty when the address begins or ends with 0.
QString usualMask(const QString& address);
/// The first host address of the network, where its gateway usually is.
QString usualGateway(const QString& address, const QString& mask);

/// "yyyy-MM-dd HH:mm:ss" in UTC; 0 means now.
QByteArray formatUtcTime(quint32 secondsSince1970);
quint32 roundUpTo128(quint32 value);
/// Every "%20" becomes a blank, in both texts.
void unescapeSpaces(QString& first, QString& second);
/// A MAC address as people read it, in pairs joined by colons. One that has colons stays as it is.
QString withColons(QString mac);

/// Standard Base64 text of the bytes.
QByteArray Base64Encode(const QByteArray& data);

/// A copy of a JSON, XML or header text in which the values of passwords, access codes, tokens and
/// signatures are replaced by "***": for the log.
QString maskSecrets(const QString& text);
