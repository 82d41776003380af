#pragma once

#include <string>

class IStatement;
class QString;

/// An open database file. While autocommit is off a transaction is always open.
class IConnection
{
public:
    static constexpr int BusyTimeout = 3000; ///< milliseconds

    virtual ~IConnection() = default;

    virtual void SetAutoCommit(bool on) = 0;
    virtual bool GetAutoCommit() const = 0;
    /// Commit() and Rollback() both begin the next transaction at once. After a failed commit the caller
    /// rolls back.
    virtual long Commit() = 0;
    virtual long Rollback() = 0;

    /// Never null; a text that can't be prepared shows when it is executed.
    virtual IStatement* OpenStatement(const std::string& sql) = 0;
    virtual void CloseStatement(IStatement* statement) = 0;

    /// Copies the database to the file of the same name with ".backup" appended.
    virtual long Backup() = 0;
    /// Puts the backup in the place of a damaged file, which stays beside it under another name.
    virtual long Restore() = 0;
    /// Where the last Restore() or BeginAnew() has left the damaged file.
    virtual QString DamagedPath() const = 0;
    /// Puts an empty file in the place of a damaged one, which stays beside it under another name.
    virtual long BeginAnew() = 0;
    /// Brings over what is newer in the damaged file and can still be read.
    virtual void Salvage() = 0;
    /// How long a call waits for another program that holds the file.
    virtual void SetBusyTimeout(int milliseconds) = 0;
    enum Obstacle {
        NoObstacle,
        HeldByOther,
        NoAccess ///< missing rights, or a full or failing disk
    };
    /// Why the last call could not reach the file. Damage inside the file is no obstacle.
    virtual Obstacle LastObstacle() = 0;
    /// What the last call came to: DB_OK, DB_DAMAGED or DB_STATEMENT_FAILED.
    virtual long LastErrorState() = 0;
    /// DB_OK when every page of the file is sound.
    virtual long IntegrityCheck() = 0;

    /// True while a transaction is open. SQLite itself gives one up when, for instance, the disk is full.
    virtual bool InTransaction() const = 0;
};
