#include "CDbTransaction.h"

#include "CDbManager.h"
#include "DbResult.h"
#include "IConnection.h"
#include "IStatement.h"
#include "base/CVTLogThread.h"

#include <QElapsedTimer>
#include <QMutexLocker>

CDbTransaction::CDbTransaction(IConnection* connection)
    : m_lock(CDbManager::GetTransactionLock(), std::defer_lock), m_pConnection(connection)
{
    // The time behind another thread, which may itself wait for the file, counts towards the time-out.
    QElapsedTimer waiting;
    waiting.start();
    m_lock.lock();
    m_pConnection->SetBusyTimeout(int(qMax<qint64>(0, IConnection::BusyTimeout - waiting.elapsed())));
    m_pConnection->SetAutoCommit(false);
    if (m_pConnection->InTransaction())
        m_lOpened = DB_OK;
    else
        m_lOpened = m_pConnection->LastErrorState() == DB_NO_DATABASE ? DB_NO_DATABASE : DB_STATEMENT_FAILED;
}

CDbTransaction::~CDbTransaction()
{
    if (!m_bCommitted && m_pConnection->InTransaction())
        m_pConnection->Rollback();
    m_pConnection->SetAutoCommit(true);
    m_pConnection->SetBusyTimeout(IConnection::BusyTimeout);
}

long CDbTransaction::Execute(IStatement& statement)
{
    QMutexLocker lock(CDbManager::GetDbMutex());
    // Outside a transaction the change would be stored at once, and alone.
    return m_pConnection->InTransaction() ? statement.ExecuteUpdate() : long(DB_STATEMENT_FAILED);
}

long CDbTransaction::Commit()
{
    if (!m_pConnection->InTransaction())
        return DB_SQL_FAILED;
    const long result = m_pConnection->Commit();
    m_bCommitted = result == DB_OK;
    if (!m_bCommitted)
        LOG_ERROR(QString("commit failed(err:%1), nothing was stored").arg(result));
    return result;
}
