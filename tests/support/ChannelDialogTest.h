#pragma once

#include "support/ChannelDialogRun.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"

/// The base of the tests that work the channel settings. Each test function gets a fresh site and run, and
/// fails if it leaves a login, a stream or an enumeration open.
class ChannelDialogTest : public QObject
{
protected:
    /// For init(). The site is a description for SiteControl::load().
    void begin(const char* site, double timeScale = 200)
    {
        QVERIFY(SiteControl::load(site));
        SiteControl::setTimeScale(timeScale);
        m_guard = std::make_unique<WarningGuard>();
        m_run = std::make_unique<ChannelDialogRun>();
    }

    /// For cleanup().
    void end()
    {
        QVERIFY(m_run->leavesNothingOpen());
        QCOMPARE(SiteControl::openEnumerations(), 0);
        m_run.reset();
        m_guard.reset();
    }

    CAdvCfgDlg* dialog() const { return m_run->dialog(); }

private:
    ProgramFolder m_folder;
    std::unique_ptr<WarningGuard> m_guard;

protected:
    std::unique_ptr<ChannelDialogRun> m_run;
};
