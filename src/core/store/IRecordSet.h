#pragma once

#include <QtGlobal>

#include <string>

/// Rows of a query, read from the first to the last. Columns count from 0; names are case-sensitive.
/// A column that doesn't exist reads as 0 or "".
class IRecordSet
{
public:
    virtual ~IRecordSet() = default;

    /// False at the end of the rows and when reading failed: Result() tells which.
    virtual bool Next() = 0;
    virtual bool IsFirstRow() const = 0;
    /// False from a driver that can't look ahead, such as SQLite's.
    virtual bool IsLastRow() const = 0;

    virtual int GetInt32(int column) = 0;
    virtual int GetInt32(const std::string& column) = 0;
    virtual int GetInt(int column) = 0;
    virtual int GetInt(const std::string& column) = 0;
    virtual double GetDouble(int column) = 0;
    virtual double GetDouble(const std::string& column) = 0;
    virtual qint64 GetInt64(int column) = 0;
    virtual qint64 GetInt64(const std::string& column) = 0;
    /// Never null. Valid until the next Next().
    virtual const char* GetString(int column) = 0;
    virtual const char* GetString(const std::string& column) = 0;

    /// DB_OK as long as every row could be read.
    virtual long Result() const = 0;
    /// -1 for a name that the result doesn't have. For loops over many rows.
    virtual int GetColumnIndex(const std::string& column) const = 0;
};
