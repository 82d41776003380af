#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"
#include "configure/ListExport.h"

#include <QHash>

/// What one line of the file says. The records are zero wherever it says nothing.
struct stOSDImportInfo {
    KAVRIX_OSD_CONTENT_S m_stContent;
    KAVRIX_OSD_CONTENT_STYLE_S m_stStyle;
    qint64 m_lChannelId;
};

/// The on-screen display of every online channel, a line each.
ListExport osdFile();
/// The lines of that file that name a channel and a whole style, by address and serial number.
using OsdLines = QHash<QPair<QString, QString>, QList<QStringList>>;
OsdLines osdLinesByDevice(const QList<QStringList>& lines);
stOSDImportInfo osdOfLine(const QStringList& line);
/// Writes what stood in one line of the file.
DeviceOperation importOsd(RecordCopy<KAVRIX_OSD_CONTENT_S> content, const KAVRIX_OSD_CONTENT_STYLE_S& style);
