#pragma once

#include <QString>

struct sqlite3;

// What happens to a database as a file: creating, copying, checking and swapping it.

/// Creates the file, when it is missing, readable by its owner only: the stores keep passwords in it.
bool createPrivateFile(const QString& path);

/// DB_OK when SQLite finds every page of an open database sound.
long checkDatabase(sqlite3* db);

/// Writes a copy of an open database to a file. An existing file stays as it was until the copy is whole.
long copyDatabase(sqlite3* from, const QString& path);

/// Puts a sound backup in the place of a closed database, which stays beside it as "<name>.damaged-<time>".
/// Whatever fails, the database stays where it is.
long replaceDatabase(const QString& path, const QString& backupPath, QString& damagedPath);
/// Does the same with an empty file in place of the backup.
long emptyDatabase(const QString& path, QString& damagedPath);
