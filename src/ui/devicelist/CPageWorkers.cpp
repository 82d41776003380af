#include "CPageWorkers.h"

#include "CBasicMainWgt.h"
#include "configure/CCfgCenterThread.h"
#include "configure/CRemoteCfgThread.h"
#include "device/CDevThread.h"
#include "device/CRPXDevLogin.h"

#include <QDesktopServices>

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

CPageWorkers::CPageWorkers()
    : m_pRemoteCfg(
          std::make_unique<CRemoteCfgThread>([](const QUrl& url) { QDesktopServices::openUrl(url); })),
      m_pCfgCenter(std::make_unique<CCfgCenterThread>()), m_pRpxDevLogin(std::make_unique<CRPXDevLogin>()),
      m_pDevThread(std::make_unique<CDevThread>())
{
    start(m_pRemoteCfg.get(), m_oRemoteThread);
    start(m_pRpxDevLogin.get(), m_oRpxThread);
    start(m_pDevThread.get(), m_oDevThreadThread);
    start(m_pCfgCenter.get(), m_oCfgCenterThread);
}

void CPageWorkers::connectTo(CBasicMainWgt* page)
{
    using Engine = CCfgCenterThread;
    using Page = CBasicMainWgt;
    Engine* const engine = m_pCfgCenter.get();
    QObject::connect(page, &Page::sigMtnRestart, engine, &Engine::onReadyRebootDevice);
    QObject::connect(page, &Page::sigMtnDevReset, engine, &Engine::onReadyResetDevice);
    QObject::connect(page, qOverload<ULONG, QString, CUIDeviceBean&>(&Page::sigDevMtn), engine,
                     qOverload<ULONG, QString, CUIDeviceBean&>(&Engine::onReadyDeviceMtn));
    QObject::connect(page, qOverload<QString, QString, CUIDeviceBean&>(&Page::sigDevMtn), engine,
                     qOverload<QString, QString, CUIDeviceBean&>(&Engine::onReadyDeviceMtn));
    QObject::connect(page, qOverload<QString, CUIDeviceBean&>(&Page::sigDevMtnExport), engine,
                     qOverload<QString, CUIDeviceBean&>(&Engine::onReadyDeviceMtnExport));
    QObject::connect(page, qOverload<QString, QString, CUIDeviceBean&>(&Page::sigDevMtnExport), engine,
                     qOverload<QString, QString, CUIDeviceBean&>(&Engine::onReadyDeviceMtnExport));
    QObject::connect(page, qOverload<QString, CUIDeviceBean&>(&Page::sigModifyPasswd), engine,
                     qOverload<QString, CUIDeviceBean&>(&Engine::onReadyModifyPswd));
    QObject::connect(page, qOverload<QString, QString, CUIDeviceBean&>(&Page::sigModifyPasswd), engine,
                     qOverload<QString, QString, CUIDeviceBean&>(&Engine::onReadyModifyPswd));
    QObject::connect(page, &Page::sigMdfIp, engine, &Engine::onReadyBasicModifyIP);
    QObject::connect(page, &Page::sigModifyDHCP, engine, &Engine::slotModifyDHCP);
    QObject::connect(page, &Page::sigGetCfgInfo, engine, &Engine::slotGetCfgInfo);
    QObject::connect(page, &Page::sigExportMdfIPCfg, engine, &Engine::slotExportMdfIpConfig);
    QObject::connect(engine, &Engine::sigUpdateCfgStatus, page, &Page::slotUpdateDeviceCfgStatus);
    QObject::connect(engine, &Engine::sigFinishedResult, page, &Page::slotDevCfgFinished);
    QObject::connect(engine, &Engine::sigMdfPswdFinished, page, &Page::slotMdfPswdFinished);
    QObject::connect(engine, &Engine::sigDevCfgMdfIPResult, page, &Page::slotModifyIPResult);
    QObject::connect(engine, &Engine::sigGetCfgInfoFinish, page, &Page::slotGetCfgInfoFinish);

    QObject::connect(page, &Page::sigRemoteCfg, m_pRemoteCfg.get(), &CRemoteCfgThread::devRecoteCfgSlot);
    QObject::connect(m_pRemoteCfg.get(), &CRemoteCfgThread::sigOpenFinish, page, &Page::OnRemoteCfgFinish);
    QObject::connect(page, &Page::sigRpxLogin, m_pRpxDevLogin.get(), &CRPXDevLogin::slotStartLogin);
    QObject::connect(m_pRpxDevLogin.get(), &CRPXDevLogin::sigRpxLoginResult, page,
                     &Page::slotRPXDevLoginResult);
    QObject::connect(page, &Page::sigLogout, m_pDevThread.get(), &CDevThread::devLogoutSlot);
}

CPageWorkers::~CPageWorkers()
{
    endOperations();
    end(m_oRemoteThread);
    end(m_oRpxThread);
    // Behind the logouts that still wait.
    QMetaObject::invokeMethod(
        m_pDevThread.get(), [this] { m_oDevThreadThread.quit(); }, Qt::QueuedConnection);
    m_oDevThreadThread.wait();
}

void CPageWorkers::endOperations()
{
    end(m_oCfgCenterThread);
    m_pCfgCenter.reset();
}
