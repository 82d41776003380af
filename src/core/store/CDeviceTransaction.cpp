#include "CDeviceTransaction.h"

#include "CDbManager.h"
#include "DbResult.h"
#include "IConnection.h"
#include "IStatement.h"

CDeviceTransaction::CDeviceTransaction(Devices& stored, std::shared_mutex& lock)
    : m_mapStored(stored), m_lockStored(lock), m_oTransaction(CDbManager::GetConnection())
{
}

CDeviceTransaction::~CDeviceTransaction() = default;

const CUIDeviceBean* CDeviceTransaction::find(qint64 id) const
{
    const bool isBeyond = m_mapChanged.empty() || id > m_mapChanged.rbegin()->first;
    const auto changed = isBeyond ? m_mapChanged.end() : m_mapChanged.find(id);
    if (changed != m_mapChanged.end())
        return &changed->second;
    if (m_removedIds.contains(id))
        return nullptr;
    const auto stored = m_mapStored.find(id);
    return stored == m_mapStored.end() ? nullptr : &stored->second;
}

bool CDeviceTransaction::write(const DeviceChange& change, const CUIDeviceBean& dev)
{
    if (!execute(change, dev, true))
        return false;
    // Long lists come in the order of their ids, and then nothing has to be searched.
    m_mapChanged.insert_or_assign(m_mapChanged.end(), dev.m_lDevId, dev);
    return true;
}

bool CDeviceTransaction::remove(const CUIDeviceBean& dev)
{
    if (!execute(DeleteDevice, dev, false))
        return false;
    m_mapChanged.erase(dev.m_lDevId);
    m_removedIds.insert(dev.m_lDevId);
    return true;
}

bool CDeviceTransaction::execute(const DeviceChange& change, const CUIDeviceBean& dev, bool hitsRow)
{
    std::unique_ptr<IStatement>& statement = m_mapStatement[&change];
    if (!statement)
        statement.reset(CDbManager::GetConnection()->OpenStatement(change.sql));
    change.bind(*statement, dev, m_cells);
    const long result = m_oTransaction.Execute(*statement);
    if (result == DB_OK && hitsRow && statement->ChangedRows() == 0)
        return note(DB_STATEMENT_FAILED); // another program has deleted the row
    const bool succeeded = note(result);
    if (!succeeded)
        statement.reset();
    return succeeded;
}

bool CDeviceTransaction::removeProject(qint64 id)
{
    return note(CDbManager::DeleteProjectRow(m_oTransaction, id));
}

/// Keeps the first failure.
bool CDeviceTransaction::note(long result)
{
    if (result != DB_OK)
        m_obstructed |= CDbManager::GetConnection()->LastObstacle() != IConnection::NoObstacle;
    if (m_lResult == DB_OK)
        m_lResult = result;
    return result == DB_OK;
}

long CDeviceTransaction::finish()
{
    // A commit would succeed with nothing to write, and make the failure look like that of single rows.
    if (m_obstructed)
        return m_lResult;
    const long committed = m_oTransaction.Commit();
    if (committed != DB_OK)
        return m_lResult != DB_OK ? m_lResult : committed;

    m_committed = true;
    const std::unique_lock<std::shared_mutex> lock(m_lockStored);
    for (const qint64 id : qAsConst(m_removedIds))
        m_mapStored.erase(id);
    if (m_mapStored.empty())
        m_mapStored.swap(m_mapChanged);
    // New devices move over without being copied; those that are stored already stay behind.
    m_mapStored.merge(m_mapChanged);
    for (auto& [id, dev] : m_mapChanged)
        m_mapStored[id] = std::move(dev);
    return m_lResult;
}
