#pragma once

#include "support/EngineRun.h"
#include "support/WarningGuard.h"

#include <QtTest>

/// The base of the tests that work an engine. Each test function gets a fresh site and engine, and fails if
/// it leaves a login or a reply open.
class EngineTest : public QObject
{
protected:
    /// For init().
    void begin()
    {
        m_guard = std::make_unique<WarningGuard>();
        m_run = std::make_unique<EngineRun>();
    }

    /// For cleanup().
    void end()
    {
        QVERIFY(m_run->leavesNothingOpen());
        m_run.reset();
        m_guard.reset();
    }

private:
    std::unique_ptr<WarningGuard> m_guard;

protected:
    std::unique_ptr<EngineRun> m_run;
};
