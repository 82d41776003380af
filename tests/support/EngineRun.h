#pragma once

#include "configure/CCfgCenterThread.h"

#include <QObject>
#include <QPair>
#include <QThread>

#include <memory>

/// What workers are sent, as the program registers it at its start.
void registerQueuedTypes();

/// A configuration engine on a thread of its own, driven and heard as a page does it, with the devices of the
/// simulated site. What it reports is collected here.
class EngineRun : public QObject
{
    Q_OBJECT
public:
    struct Result {
        CUIDeviceBean dev;
        bool flag;
    };

    /// Loads the site afresh: JSON text, or nothing for the default site.
    explicit EngineRun(const QString& site = {});
    ~EngineRun() override;

    /// The record of a device as a search leaves it, with the right user name and password.
    static CUIDeviceBean record(const QString& address, int port = 80);
    /// The same, logged in.
    static CUIDeviceBean loggedIn(const QString& address, int port = 80);

    /// Calls slots of the engine on its thread; what they take by address may go afterwards.
    void call(const std::function<void(CCfgCenterThread& engine)>& send);
    /// Sends one device and waits for its result.
    Result carryOut(const std::function<void(CCfgCenterThread& engine)>& send);
    /// False when they don't come.
    bool waitForResults(int count);

    /// Ends the engine as a page does when it goes.
    void end();
    /// Logs out what the engine handed back. True when the site then counts no open session and no reply that
    /// was not released.
    bool leavesNothingOpen();

    QList<Result> results;
    QList<CUIDeviceBean> running; ///< records that were announced as busy
    QList<CBatchEditNetAddrBean> rows;
    QList<QPair<QString, ULONG>> exportEnds;
    CCfgCenterThread* engine() const { return m_engine.get(); }

private:
    QThread m_thread;
    std::unique_ptr<CCfgCenterThread> m_engine;
};
