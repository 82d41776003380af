#pragma once

#include <QObject>
#include <QThread>

#include <functional>
#include <memory>

class CBatchRunner;
class CCfgCenterThread;
class CDevThread;
class CRPXDevLogin;
class CRemoteCfgThread;
class QUrl;

/// What works for one page on threads of its own. The page reaches all of it by queued signals only.
class CPageWorkers
{
public:
    /// The opener shows an address in the user's browser.
    explicit CPageWorkers(std::function<void(const QUrl&)> opener);
    /// Ends all threads, after the logouts that were asked for.
    ~CPageWorkers();

    /// Logs the runner's platforms in and its devices out.
    void serve(CBatchRunner& runner);
    /// Ends the engine. No result follows but those that are already on their way to the page.
    void endOperations();

    CCfgCenterThread* cfgCenter() const { return m_pCfgCenter.get(); }
    CRemoteCfgThread* remoteCfg() const { return m_pRemoteCfg.get(); }
    CDevThread* devThread() const { return m_pDevThread.get(); }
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
