#pragma once

#include <sqlite3.h>

/// Locks a connection against other threads, so that the error text read after a call belongs to that call.
class SqliteGuard
{
public:
    explicit SqliteGuard(sqlite3* db) : m_pMutex(sqlite3_db_mutex(db)) { sqlite3_mutex_enter(m_pMutex); }
    ~SqliteGuard() { sqlite3_mutex_leave(m_pMutex); }
    SqliteGuard(const SqliteGuard&) = delete;
    SqliteGuard& operator=(const SqliteGuard&) = delete;

private:
    sqlite3_mutex* m_pMutex;
};
