#pragma once

#include <QString>

struct sqlite3;

/// Brings what can still be read in a damaged file into the open database that has replaced it: the projects
/// and devices that it lacks, and of its devices what may have changed since the backup, which is the login,
/// the address and the projects.
void salvageRows(const QString& damagedPath, sqlite3* to);
