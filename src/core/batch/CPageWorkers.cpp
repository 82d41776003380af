#include "CPageWorkers.h"

#include "CBatchRunner.h"
#include "configure/CCfgCenterThread.h"
#include "configure/CRemoteCfgThread.h"
#include "device/CDevThread.h"
#include "device/CRPXDevLogin.h"

namespace
{

void start(QObject* worker, QThread& thread)
{
    worker->moveToThread(&thread);
    thread.start(QThread::InheritPriority);
}

void end(QThread& thread)
{
    thread.quit();
    thread.wait();
}

} // namespace

CPageWorkers::CPageWorkers(std::function<void(const QUrl&)> opener)
    : m_pRemoteCfg(std::make_unique<CRemoteCfgThread>(std::move(opener))),
      m_pCfgCenter(std::make_unique<CCfgCenterThread>()), m_pRpxDevLogin(std::make_unique<CRPXDevLogin>()),
      m_pDevThread(std::make_unique<CDevThread>())
{
    start(m_pRemoteCfg.get(), m_oRemoteThread);
    start(m_pRpxDevLogin.get(), m_oRpxThread);
    start(m_pDevThread.get(), m_oDevThreadThread);
    start(m_pCfgCenter.get(), m_oCfgCenterThread);
}

void CPageWorkers::serve(CBatchRunner& runner)
{
    QObject::connect(&runner, &CBatchRunner::sigLogout, devThread(), &CDevThread::devLogoutSlot);
    QObject::connect(&runner, &CBatchRunner::sigRpxLogin, rpxDevLogin(), &CRPXDevLogin::slotStartLogin);
    QObject::connect(rpxDevLogin(), &CRPXDevLogin::sigRpxLoginResult, &runner,
                     &CBatchRunner::slotRPXDevLoginResult);
}

CPageWorkers::~CPageWorkers()
{
    endOperations();
    end(m_oRemoteThread);
    end(m_oRpxThread);
    // The thread is told to quit behind the logouts that still wait.
    QMetaObject::invokeMethod(
        m_pDevThread.get(), [this] { m_oDevThreadThread.quit(); }, Qt::QueuedConnection);
    m_oDevThreadThread.wait();
}

void CPageWorkers::endOperations()
{
    end(m_oCfgCenterThread);
    m_pCfgCenter.reset();
}
