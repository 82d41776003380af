#pragma once

#include "Common.h"

/// Where a path leads now that the program's folder was moved or copied from `formerAppDir`, which ends in
/// "/" and is empty when unknown. A path outside that folder stays as it is.
inline QString followProgramFolder(const QString& path, const QString& formerAppDir)
{
    if (formerAppDir.isEmpty() || !(path + '/').startsWith(formerAppDir))
        return path;
    return getAppDir() + path.mid(formerAppDir.size());
}
