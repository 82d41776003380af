#pragma once

#include "configure/DeviceOperation.h"
#include "configure/ListExport.h"

#include <QHash>

struct stDevNameImportInfo {
    QString m_strDevName;
    QString m_strIp;
};

/// The names of devices, a line each.
ListExport nameFile();
/// What the lines of that file say, by serial number. Of two lines for one device the later holds.
QHash<QString, stDevNameImportInfo> namesBySerial(const QList<QStringList>& lines);
/// Gives the device the name that its record holds.
DeviceOperation importName();
