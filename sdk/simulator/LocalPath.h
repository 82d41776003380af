#pragma once

#include <QString>

/// A file name as callers pass it in their local 8-bit encoding: UTF-8 when such a file is there, else GBK.
QString localPath(const char* path, bool withBackslashes = false);
