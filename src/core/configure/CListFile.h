#pragma once

#include "model/CUIDeviceBean.h"

#include <QSaveFile>
#include <QStringList>

#include <functional>

/// A list that users edit and import again: CSV in UTF-8 with a byte-order mark. readCsv() reads it. The file
/// appears as a whole or not at all.
class CListFile
{
public:
    explicit CListFile(const QString& path) : m_file(path) {}

    /// With secrets inside, only the owner can read the file.
    bool open(const QStringList& header, bool holdsSecrets);
    bool writeLine(const QStringList& values);
    /// False when the file is not whole; an older one is left in its place.
    bool finish();

private:
    QSaveFile m_file;
    bool m_whole = true;
};

/// What stands in a list about many devices. CCfgCenterThread::exportList() writes it.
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
