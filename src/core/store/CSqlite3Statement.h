#pragma once

#include "IStatement.h"

#include <vector>

struct sqlite3;
struct sqlite3_stmt;

class CSqlite3Statement : public IStatement
{
public:
    CSqlite3Statement(sqlite3* db, const std::string& sql);
    ~CSqlite3Statement() override;
    CSqlite3Statement(const CSqlite3Statement&) = delete;
    CSqlite3Statement& operator=(const CSqlite3Statement&) = delete;

    long ExecuteUpdate() override;
    IRecordSet* ExecuteQuery() override;
    void CloseRecordSet(IRecordSet* rows) override;
    int BindInt32(int index, qint32 value) override { return BindInt(index, value); }
    int BindInt(int index, int value) override;
    int BindDouble(int index, double value) override;
    int BindInt64(int index, qint64 value) override;
    int BindText(int index, const std::string& text) override;
    int BindQString(int index, const QString& text) override;
    int ChangedRows() override;
    qint64 LastInsertId() override;

private:
    int bindKeptText(int index);

    sqlite3* m_pDb;
    sqlite3_stmt* m_pStatement = nullptr;
    std::vector<std::string> m_vecText; ///< bound texts by index; their memory is reused for the next row
};
