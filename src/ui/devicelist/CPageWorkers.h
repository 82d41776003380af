#pragma once

#include <QObject>
#include <QThread>

#include <memory>

class CBasicMainWgt;
class CCfgCenterThread;
class CDevThread;
class CRPXDevLogin;
class CRemoteCfgThread;

/// What works for the device list on threads of its own. The page reaches all of it by queued signals only.
class CPageWorkers
{
public:
    CPageWorkers();
    void connectTo(CBasicMainWgt* page);
    /// Ends the rest. What was sent to the logouts is done before.
    ~CPageWorkers();

    /// After this, operations have no more results than those that are on their way to the page.
    void endOperations();

    CCfgCenterThread* cfgCenter() const { return m_pCfgCenter.get(); }
    CRPXDevLogin* rpxDevLogin() const { return m_pRpxDevLogin.get(); }

private:
    std::unique_ptr<CRemoteCfgThread> m_pRemoteCfg;
    std::unique_ptr<CCfgCenterThread> m_pCfgCenter;
    std::unique_ptr<CRPXDevLogin> m_pRpxDevLogin;
    std::unique_ptr<CDevThread> m_pDevThread;
    QThread m_oRemoteThread;
    QThread m_oCfgCenterThread;
    QThread m_oRpxThread;
    QThread m_oDevThreadThread;
};
