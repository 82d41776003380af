#pragma once

#include <QByteArray>
#include <QString>

// The process keeps UTF-8 as its locale codec, or Qt would no longer find files with non-ASCII names.
// Some files and peers were written for GBK all the same: exactly those go through here.

QByteArray toGbk(const QString& text);
/// A path for the device library: GBK, or UTF-8 when GBK can't hold it.
QByteArray toSdkPath(const QString& path);
/// Reads the bytes as GBK, also when they look like UTF-8.
QString fromGbk(const QByteArray& bytes);
/// A text file as installers hand it in: in the encoding of its byte-order mark, or GBK without one.
QString fromFileBytes(const QByteArray& bytes);
/// The same for a table that the program wrote as UTF-8: some spreadsheets keep that and drop the mark.
QString fromTableBytes(const QByteArray& bytes);

/// The text with a blank for each control character: what a device says must stay on its line of a log or
/// file.
QString withoutControls(QString text);
