#include "DatabaseFile.h"

#include "DbResult.h"
#include "base/CVTLogThread.h"

#include <QDateTime>
#include <QFile>
#include <QFileInfo>

#include <sqlite3.h>

#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

namespace
{

/// Files that SQLite keeps beside a database and applies to whatever database bears the name.
const char* const Companions[] = {"-journal", "-wal", "-shm"};

void removeDatabase(const QString& path)
{
    QFile::remove(path);
    for (const char* companion : Companions)
        QFile::remove(path + companion);
}

/// Without this a power cut can bring the old directory entries back.
void syncFolderOf(const QString& path)
{
    const int folder =
        ::open(QFile::encodeName(QFileInfo(path).absolutePath()).constData(), O_RDONLY | O_DIRECTORY);
    if (folder < 0)
        return;
    ::fsync(folder);
    ::close(folder);
}

bool moveOver(const QString& from, const QString& to)
{
    if (std::rename(QFile::encodeName(from).constData(), QFile::encodeName(to).constData()) != 0)
        return false;
    syncFolderOf(to);
    return true;
}

long copyPages(sqlite3* from, const QString& path)
{
    removeDatabase(path);
    createPrivateFile(path);

    sqlite3* to = nullptr;
    long result = DB_OK;
    if (sqlite3_open(path.toUtf8().constData(), &to) != SQLITE_OK) {
        LOG_ERROR(QString("sqlite3_open failed: %1").arg(sqlite3_errmsg(to)));
        result = DB_NO_DATABASE;
    } else {
        sqlite3_backup* backup = sqlite3_backup_init(to, "main", from, "main");
        const int step = backup ? sqlite3_backup_step(backup, -1) : SQLITE_ERROR;
        if (sqlite3_backup_finish(backup) != SQLITE_OK || step != SQLITE_DONE) {
            LOG_ERROR(QString("sqlite3_backup failed: %1").arg(sqlite3_errmsg(to)));
            result = DB_STATEMENT_FAILED;
        }
    }
    if (sqlite3_close(to) != SQLITE_OK && result == DB_OK)
        result = DB_STATEMENT_FAILED;
    return result;
}

/// Gives a database a second name, with the files that belong to it.
bool keepAs(const QString& path, const QString& name)
{
    const bool linked = ::link(QFile::encodeName(path).constData(), QFile::encodeName(name).constData()) == 0;
    // Some file systems know no second name.
    if (!linked && !QFile::copy(path, name))
        return false;
    for (const char* companion : Companions) {
        if (QFile::exists(path + companion) && !moveOver(path + companion, name + companion))
            return false;
    }
    return true;
}

/// Gives the fresh file the database's name, and the database another.
long swapIn(const QString& fresh, const QString& path, QString& damagedPath)
{
    const QString name = path + ".damaged-" + QDateTime::currentDateTime().toString("yyyyMMddhhmmsszzz");
    if ((QFile::exists(path) && !keepAs(path, name)) || !moveOver(fresh, path)) {
        LOG_ERROR(QString("cannot replace %1").arg(path));
        removeDatabase(fresh);
        return DB_STATEMENT_FAILED;
    }
    damagedPath = name;
    return DB_OK;
}

} // namespace

bool createPrivateFile(const QString& path)
{
    const int file =
        ::open(QFile::encodeName(path).constData(), O_CREAT | O_EXCL | O_RDWR, S_IRUSR | S_IWUSR);
    if (file < 0)
        return false;
    ::close(file);
    return true;
}

long checkDatabase(sqlite3* db)
{
    sqlite3_stmt* statement = nullptr;
    bool sound = false;
    if (sqlite3_prepare_v2(db, "PRAGMA integrity_check;", -1, &statement, nullptr) == SQLITE_OK) {
        while (!sound && sqlite3_step(statement) == SQLITE_ROW) {
            const unsigned char* text = sqlite3_column_text(statement, 0);
            sound = text && qstrcmp(reinterpret_cast<const char*>(text), "ok") == 0;
        }
    }
    if (sound)
        LOG_INFO("check end result: success.");
    else
        LOG_ERROR(QString("sqlite3_prepare_v2 result: %1.").arg(sqlite3_errmsg(db)));
    sqlite3_finalize(statement);
    return sound ? DB_OK : DB_CHECK_FAILED;
}

long copyDatabase(sqlite3* from, const QString& path)
{
    const QString fresh = path + ".new";
    long result = copyPages(from, fresh);
    if (result == DB_OK && !moveOver(fresh, path)) {
        LOG_ERROR(QString("cannot rename %1").arg(fresh));
        result = DB_STATEMENT_FAILED;
    }
    if (result != DB_OK)
        removeDatabase(fresh);
    return result;
}

long replaceDatabase(const QString& path, const QString& backupPath, QString& damagedPath)
{
    // SQLite takes an empty file for a sound database without tables.
    if (QFileInfo(backupPath).size() == 0) {
        LOG_ERROR(QString("no backup at %1").arg(backupPath));
        return DB_NO_DATABASE;
    }

    const QString fresh = path + ".new";
    sqlite3* backup = nullptr;
    long result = DB_OK;
    if (sqlite3_open_v2(backupPath.toUtf8().constData(), &backup, SQLITE_OPEN_READONLY, nullptr) !=
        SQLITE_OK) {
        LOG_ERROR(QString("sqlite3_open failed: %1").arg(sqlite3_errmsg(backup)));
        result = DB_NO_DATABASE;
    } else {
        result = checkDatabase(backup);
        if (result == DB_OK)
            result = copyPages(backup, fresh);
    }
    sqlite3_close(backup);

    if (result == DB_OK)
        return swapIn(fresh, path, damagedPath);
    removeDatabase(fresh);
    return result;
}

long emptyDatabase(const QString& path, QString& damagedPath)
{
    const QString fresh = path + ".new";
    removeDatabase(fresh);
    return createPrivateFile(fresh) ? swapIn(fresh, path, damagedPath) : long(DB_NO_DATABASE);
}
