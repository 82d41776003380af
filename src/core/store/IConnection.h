#pragma once

#include <string>

class IStatement;

/// An open database file. While autocommit is off a transaction is always open.
class IConnection
{
public:
    virtual ~IConnection() = default;

    virtual void SetAutoCommit(bool on) = 0;
    virtual bool GetAutoCommit() const = 0;
    /// Both open the next transaction at once. After a failed commit the caller rolls back.
    virtual long Commit() = 0;
    virtual long Rollback() = 0;

    /// Never null; a text that can't be prepared shows when it is executed.
    virtual IStatement* OpenStatement(const std::string& sql) = 0;
    virtual void CloseStatement(IStatement* statement) = 0;

    /// Copies the database to the file of the same name with ".backup" appended.
    virtual long Backup() = 0;
    /// Puts the backup in the place of a damaged file, which stays beside it under another name.
    virtual long Restore() = 0;
    /// What the last call came to: DB_OK, DB_DAMAGED or DB_STATEMENT_FAILED.
    virtual long LastErrorState() = 0;
    /// DB_OK when every page of the file is sound.
    virtual long IntegrityCheck() = 0;

    /// A transaction is open. SQLite itself gives one up when, for instance, the disk is full.
    virtual bool InTransaction() const = 0;
};
