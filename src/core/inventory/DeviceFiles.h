#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

// The CSV files that the device list writes for people and reads from them.

/// Writes the devices that could not be added, and why, into a new file in the configured folder. `path`
/// receives its name.
bool exportFailureReport(const QList<stAddDevInfo>& failures, QString& path);

/// What the device table shows, one line for each device under the given column titles.
bool exportDevInfo(const QString& path, const QStringList& titles, const QList<CUIDeviceBean>& devices);

/// The rows of an address-change file, as the program exports it. False when it can't be read.
bool readMdfIpFile(const QString& path, QList<CBatchEditNetAddrBean>& rows);
