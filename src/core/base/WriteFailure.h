#pragma once

#include "CVTLogThread.h"

#include <QFileDevice>

/// Logs which file could not be written, and why: the pages only say that their operation failed. Always
/// false, for the caller to return.
inline bool logNotWritten(const QFileDevice& file)
{
    LOG_ERROR(QStringLiteral("cannot write %1: %2").arg(file.fileName(), file.errorString()));
    return false;
}
