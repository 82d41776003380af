#pragma once

#include <QMutex>
#include <QString>

#include <list>
#include <mutex>
#include <string>

class CDbTransaction;
class IConnection;

/// What the start-up check has found and done.
struct DatabaseState {
    enum Condition {
        Usable,
        Held,      ///< another program holds the file
        Unwritable ///< the file can't be written, and perhaps not read
    } condition = Usable;
    enum Repair { None, Restored, BegunAnew } repair = None;
    QString damagedPath; ///< where the file lies that a repair has replaced
};

/// Keeper of the program's one connection to vttv3.db, and base of the stores that share it.
/// Changes go through a CDbTransaction; queries need no lock.
class CDbManager
{
public:
    CDbManager() = default;
    virtual ~CDbManager() = default;
    CDbManager(const CDbManager&) = delete;
    CDbManager& operator=(const CDbManager&) = delete;

    /// Start-up check: repairs or restores a damaged file, creates or migrates the tables, keeps a backup.
    /// Call it before the stores are created, and again only while the file is out of reach. It waits for
    /// another program once at most.
    static int initDatabase(DatabaseState* state = nullptr);
    /// True when the file could not be read at the start. The stores stay empty and don't wait for it again.
    static bool IsOutOfReach();
    /// Tells without waiting whether another program still reads or writes the file.
    static bool IsHeld();
    /// Keeps a backup of a sound file, also of one without devices, unless another program holds it.
    static void BackupAtExit();
    static QString GetPath();

    /// Never null: a connection that could not open the file fails in every call.
    static IConnection* GetConnection();
    static void CloseConnection();
    /// The lock of a CDbTransaction. Backup, restore and vacuum take it too, because they can't run during
    /// one. Take it before any other lock of the stores.
    static std::mutex& GetTransactionLock();
    /// The lock that is held around every single change of the database.
    static QMutex* GetDbMutex();

    static int Vacuum();
    static long Backup();
    static long Restore();
    /// Restores the backup if the last call found the file damaged.
    static int CheckAndRecover();

    // Table, column and condition are the program's own texts, never input.
    static int GetTableCount(const std::string& table, int* count, const char* condition = nullptr);
    static int GetMaxRowId(const std::string& table);
    static int DeleteFromTable(const std::string& table, const std::string& column, int id);
    static int DeleteFromTableByIds(const std::string& table, const std::string& column,
                                    const std::list<int>& ids);
    /// Deletes a project's row. No other project will get its number, which a backup may still know.
    static long DeleteProjectRow(CDbTransaction& transaction, qint64 projectId);
    /// Deletes the rows whose time is before the given one (seconds since 1970; 0 means now).
    static int DeleteBelow(const std::string& table, const std::string& column, quint32 time);

protected:
    static void SetOutOfReach();
};
