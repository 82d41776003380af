#pragma once

#include "base/CListFile.h"
#include "model/CUIDeviceBean.h"

#include <functional>

/// Describes a CSV export of many devices: header, lines and summary. CCfgCenterThread::exportList() writes
/// it.
struct ListExport {
    struct Count {
        ULONG total = 0;
        ULONG succeeded = 0;
    };

    QStringList header;
    QString summary; ///< %1 succeeded, %2 failed
    /// Writes and counts the lines of one device. Returns whether its record goes out as a result.
    std::function<bool(CUIDeviceBean& dev, CListFile& file, Count& count)> writeDevice;
    bool holdsSecrets = false;
};
