#pragma once

#include <QString>

#include <string>

class IRecordSet;

/// One prepared SQL text. Its parameters are written $1, $2 ... in ascending order and bound by number.
/// Deleting it closes it; rows of its query must be gone by then.
class IStatement
{
public:
    virtual ~IStatement() = default;

    /// Runs a change. After DB_OK the statement can be bound and run again.
    virtual long ExecuteUpdate() = 0;
    /// Null when the text could not be prepared.
    virtual IRecordSet* ExecuteQuery() = 0;
    virtual void CloseRecordSet(IRecordSet* rows) = 0;

    // These return SQLite's own codes.
    virtual int BindInt32(int index, qint32 value) = 0;
    virtual int BindInt(int index, int value) = 0;
    virtual int BindDouble(int index, double value) = 0;
    virtual int BindInt64(int index, qint64 value) = 0;
    virtual int BindText(int index, const std::string& text) = 0;
    virtual int BindQString(int index, const QString& text) = 0;

    virtual int ChangedRows() = 0;
    virtual qint64 LastInsertId() = 0;
};
