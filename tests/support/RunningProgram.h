#pragma once

#include "CVTTMainWind.h"
#include "SiteControl.h"
#include "StartUp.h"
#include "base/CCustomizedProduct.h"
#include "base/CVTLogThread.h"
#include "configcentre/CDevCfgMainWgt.h"
#include "device/CDevDiscovery.h"
#include "devicelist/CBasicMainWgt.h"
#include "store/CDevManager.h"
#include "store/CProManager.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "support/Widgets.h"
#include "upgrade/CUgdThread.h"
#include "widgets/Look.h"

#include <QPushButton>
#include <QTimer>
#include <QtTest>

/// The real main window on a program folder of its own, started as main() does it, beside the simulated site.
/// Fails the test on misuses that Qt warns of, and on devices that are still logged in at the end.
class RunningProgram
{
public:
    /// JSON text of the site; nothing for the default site.
    explicit RunningProgram(const QString& site = {})
    {
        SiteControl::load(site);
        SiteControl::setTimeScale(20);
    }
    ~RunningProgram()
    {
        end();
        const bool loggedOut = QTest::qWaitFor([] { return SiteControl::openSessions() == 0; }, 20000);
        if (!loggedOut)
            QTest::qFail("Devices are still logged in", __FILE__, __LINE__);
    }
    RunningProgram(const RunningProgram&) = delete;

    void start()
    {
        static const bool prepared = [] {
            registerTypes();
            return true;
        }();
        Q_UNUSED(prepared)
        CCustomizedProduct::instance()->load();
        CDevDiscovery::instance()->init();
        CVTLogThread::instance()->init();
        CUgdThread::instance()->init();
        applyLook();
        m_window = std::make_unique<CVTTMainWind>();
        // The site is quicker than a real one, and so are the pages that wait for it.
        for (QTimer* timer :
             find<CBasicMainWgt>()->findChildren<QTimer*>() + find<CDevCfgMainWgt>()->findChildren<QTimer*>())
            timer->setInterval(timer->interval() / 20);
        m_window->show();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
    }
    void end()
    {
        m_window.reset();
        CVTLogThread::instance()->stop();
        CDevManager::release();
        CProManager::release();
        CDbManager::CloseConnection();
    }
    void restart()
    {
        end();
        start();
    }

    CVTTMainWind* window() const { return m_window.get(); }
    /// A widget of the window by its class, or by its name too.
    template <class Widget>
    Widget* find(const QString& name = {}) const
    {
        return child<Widget>(m_window.get(), name);
    }

    const WarningGuard guard;
    const ProgramFolder folder{ProgramFolder::ShippedResources};

private:
    std::unique_ptr<CVTTMainWind> m_window;
};
