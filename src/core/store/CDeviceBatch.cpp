#include "CDeviceBatch.h"

#include "CDbManager.h"
#include "DbResult.h"
#include "DeviceRow.h"
#include "IConnection.h"
#include "IStatement.h"

CDeviceBatch::CDeviceBatch(DeviceMap& stored, std::shared_mutex& lock)
    : m_mapStored(stored), m_lockStored(lock), m_oTransaction(CDbManager::GetConnection())
{
}

CDeviceBatch::~CDeviceBatch() = default;

const CUIDeviceBean* CDeviceBatch::find(qint64 id) const
{
    const auto changed = m_mapChanged.find(id);
    if (changed != m_mapChanged.end())
        return changed->second;
    const auto stored = m_mapStored.find(id);
    return stored == m_mapStored.end() ? nullptr : &stored->second;
}

bool CDeviceBatch::write(const DeviceChange& change, const CUIDeviceBean& dev)
{
    if (!execute(change, dev, true))
        return false;
    // Long lists come in the order of their ids, and then nothing has to be searched.
    m_mapChanged.insert_or_assign(m_mapChanged.end(), dev.m_lDevId, &dev);
    return true;
}

bool CDeviceBatch::remove(const CUIDeviceBean& dev)
{
    if (!execute(DeleteDevice, dev, false))
        return false;
    m_mapChanged[dev.m_lDevId] = nullptr;
    return true;
}

bool CDeviceBatch::execute(const DeviceChange& change, const CUIDeviceBean& dev, bool hitsRow)
{
    std::unique_ptr<IStatement>& statement = m_mapStatement[&change];
    if (!statement)
        statement.reset(CDbManager::GetConnection()->OpenStatement(change.sql));
    change.bind(*statement, dev);
    long result = m_oTransaction.Execute(*statement);
    if (result != DB_OK) {
        m_obstructed |= CDbManager::GetConnection()->LastObstacle() != IConnection::NoObstacle;
        statement.reset();
    } else if (hitsRow && statement->ChangedRows() == 0) {
        result = DB_STATEMENT_FAILED; // another program has deleted the row
    }
    if (m_lResult == DB_OK)
        m_lResult = result;
    return result == DB_OK;
}

long CDeviceBatch::finish()
{
    // A commit would succeed with nothing to write, and make the failure look like that of single rows.
    if (m_obstructed)
        return m_lResult;
    const long committed = m_oTransaction.Commit();
    if (committed != DB_OK)
        return m_lResult != DB_OK ? m_lResult : committed;

    m_committed = true;
    const std::unique_lock<std::shared_mutex> lock(m_lockStored);
    for (const auto& [id, dev] : m_mapChanged) {
        if (dev)
            m_mapStored.insert_or_assign(m_mapStored.end(), id, *dev);
        else
            m_mapStored.erase(id);
    }
    return m_lResult;
}
