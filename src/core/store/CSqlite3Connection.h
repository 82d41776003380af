#pragma once

#include "IConnection.h"

#include <QString>

struct sqlite3;

class CSqlite3Connection : public IConnection
{
public:
    CSqlite3Connection() = default;
    ~CSqlite3Connection() override;
    CSqlite3Connection(const CSqlite3Connection&) = delete;
    CSqlite3Connection& operator=(const CSqlite3Connection&) = delete;

    /// Opens the file, or creates it readable by its owner only.
    long Open(const QString& path);
    long Exec(const char* sql);
    void Close();

    void SetAutoCommit(bool on) override;
    bool GetAutoCommit() const override { return m_bAutoCommit; }
    long Commit() override;
    long Rollback() override;
    IStatement* OpenStatement(const std::string& sql) override;
    void CloseStatement(IStatement* statement) override;
    long Backup() override;
    long Restore() override;
    QString DamagedPath() const override { return m_damagedPath; }
    long BeginAnew() override;
    void Salvage() override;
    void SetBusyTimeout(int milliseconds) override;
    Obstacle LastObstacle() override;
    long LastErrorState() override;
    long IntegrityCheck() override;
    bool InTransaction() const override;

private:
    void makeDurable();

    sqlite3* m_pDb = nullptr;
    bool m_bAutoCommit = true;
    bool m_bDurable = false;
    QString m_strPath;
    QString m_damagedPath;
};
