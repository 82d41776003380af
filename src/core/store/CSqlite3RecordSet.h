#pragma once

#include "IRecordSet.h"

struct sqlite3;
struct sqlite3_stmt;

/// Rows of a statement, which must outlive them.
class CSqlite3RecordSet : public IRecordSet
{
public:
    CSqlite3RecordSet(sqlite3* db, sqlite3_stmt* statement) : m_pDb(db), m_pStatement(statement) {}

    bool Next() override;
    bool IsFirstRow() const override { return m_nRow == 0; }
    bool IsLastRow() const override;
    int GetInt32(int column) override { return GetInt(column); }
    int GetInt32(const std::string& column) override { return GetInt(column); }
    int GetInt(int column) override;
    int GetInt(const std::string& column) override { return GetInt(GetColumnIndex(column)); }
    double GetDouble(int column) override;
    double GetDouble(const std::string& column) override { return GetDouble(GetColumnIndex(column)); }
    qint64 GetInt64(int column) override;
    qint64 GetInt64(const std::string& column) override { return GetInt64(GetColumnIndex(column)); }
    const char* GetString(int column) override;
    const char* GetString(const std::string& column) override { return GetString(GetColumnIndex(column)); }
    long Result() const override { return m_lResult; }
    int GetColumnIndex(const std::string& column) const override;

private:
    sqlite3* m_pDb;
    sqlite3_stmt* m_pStatement;
    int m_nRow = -1;
    bool m_bEnd = false;
    long m_lResult = 0;
};
