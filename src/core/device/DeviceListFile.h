#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <QList>
#include <QStringList>

/// What a file with devices holds. The first cell of its first line tells which kind of file it is.
struct DeviceListFile {
    enum Kind {
        DeviceCache = 1,     ///< the list of the last search, as the program keeps it
        UpgradeTemplate = 2, ///< devices without logins, from the upgrade centre
        ImportTemplate = 3,  ///< filled in by hand
    };
    enum Problem { None, Unreadable, UnknownKind, ShortHeader };

    Problem problem = None;
    int kind = 0;
    QList<CUIDeviceBean> devices;
    QList<stAddDevInfo> refused; ///< rows with a fault, which m_strFailInfo tells
};

/// Most devices that templates can bring; further rows are left out.
constexpr int MostImportedDevices = 10000;

DeviceListFile readDeviceListFile(const QString& path);
/// A row of the device cache, which has at least four cells.
CUIDeviceBean readCacheRow(const QStringList& cells);
/// Checks a row of the import template; tells in `failure` why it is refused.
bool checkImportRow(const CUIDeviceBean& row, stAddDevInfo& failure);

/// Writes an import template with a sample row.
bool writeTemplate(const QString& path);
