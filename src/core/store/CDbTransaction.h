#pragma once

#include <mutex>

class IConnection;
class IStatement;

/// Changes that are stored together or not at all.
///
/// All threads share one connection, so from its construction to its end a transaction keeps every other
/// change out: none joins it, none is rolled back with it. Construct it before taking a store's map lock.
class CDbTransaction
{
public:
    explicit CDbTransaction(IConnection* connection);
    /// Rolls back what was not committed.
    ~CDbTransaction();
    CDbTransaction(const CDbTransaction&) = delete;
    CDbTransaction& operator=(const CDbTransaction&) = delete;

    /// DB_OK, or why no change can be made: the file can't be opened or another program holds it.
    long Opened() const { return m_lOpened; }
    /// A failed change leaves the others as they are, unless the whole transaction was lost with it, as on a
    /// full disk: then everything after it fails too.
    long Execute(IStatement& statement);
    /// DB_OK only when everything is safely on disk.
    long Commit();

private:
    std::unique_lock<std::mutex> m_lock;
    IConnection* m_pConnection;
    long m_lOpened;
    bool m_bCommitted = false;
};
