#include "CDbTransaction.h"

#include "CDbManager.h"
#include "DbResult.h"
#include "IConnection.h"
#include "IStatement.h"
#include "base/CVTLogThread.h"

#include <QMutexLocker>

CDbTransaction::CDbTransaction(IConnection* connection)
    : m_lock(CDbManager::GetTransactionLock()), m_pConnection(connection)
{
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
