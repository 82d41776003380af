#pragma once

#include "batch/CPageWorkers.h"
#include "channelsettings/CAdvCfgDlg.h"
#include "configure/CCfgCenterThread.h"
#include "device/LoginHelpers.h"
#include "devicepage/CPageOverlay.h"
#include "devicepage/CRowCommands.h"
#include "devicepage/CSettingsCommands.h"
#include "support/Devices.h"
#include "support/EngineRun.h"
#include "support/Widgets.h"
#include "widgets/CResultBanner.h"
#include "widgets/WaitWidget.h"

#include <QPushButton>
#include <QtTest>

/// The channel settings with all that a page of devices puts behind them, for tests that link the widgets.
class ChannelDialogRun
{
public:
    static constexpr int Patience = 60000;

    ChannelDialogRun()
    {
        registerQueuedTypes();
        m_workers.serve(m_runner);
        QObject::connect(m_workers.cfgCenter(), &CCfgCenterThread::sigFinishedResult, &m_runner,
                         &CBatchRunner::takeAnswer);
        QObject::connect(&m_tick, &QTimer::timeout, &m_runner, &CBatchRunner::handleLogins);
        m_tick.start(2);
        m_page.show();
    }

    /// The records of these simulated devices as the list has them. An address may end in ":port".
    static QList<CUIDeviceBean> listed(const QStringList& addresses)
    {
        QList<CUIDeviceBean> devices;
        for (const QString& address : addresses) {
            const int port = address.contains(':') ? address.section(':', 1).toInt() : 80;
            CUIDeviceBean dev = EngineRun::loggedIn(address.section(':', 0, 0), port);
            getDevTypeAndChnNum(dev);
            logoutDevice(dev);
            dev.m_lDevId = devices.size() + 1;
            devices.append(dev);
        }
        return devices;
    }

    /// Opens the dialog, and a page by the text of its button. Ends the test when no dialog comes.
    CAdvCfgDlg* open(const QStringList& addresses, const QString& page = {})
    {
        commands.openAdvanced(listed(addresses));
        if (!QTest::qWaitFor([this] { return dialog() && dialog()->isVisible(); }, Patience))
            qFatal("The channel settings have not opened");
        if (!page.isEmpty())
            click(dialog(), page);
        return dialog();
    }

    CAdvCfgDlg* dialog() const { return m_page.findChild<CAdvCfgDlg*>(); }
    CCfgCenterThread* engine() const { return m_workers.cfgCenter(); }
    bool isBusy() const { return child<WaitWidget>(dialog())->isVisible(); }

    /// Waits for the end of the save under way and returns what the banner says.
    QString result() const
    {
        if (!isBusy())
            return "nothing was sent";
        QString text = "no result";
        if (QTest::qWaitFor([this] { return !isBusy(); }, Patience))
            text = child<CResultBanner>(dialog())->text();
        return text;
    }
    QString save() const
    {
        click(dialog(), "Save");
        return result();
    }

    /// Closes the dialog. True when it then has gone, and the site counts no open login or stream.
    bool leavesNothingOpen() const
    {
        if (dialog())
            QTest::keyClick(dialog(), Qt::Key_Escape);
        return QTest::qWaitFor(
            [this] { return !dialog() && !SiteControl::openSessions() && !SiteControl::openStreams(); },
            Patience);
    }

private:
    QWidget m_page;
    CPageWorkers m_workers{nullptr};
    CBatchRunner m_runner;
    CPageOverlay m_overlay{&m_page, m_runner};
    CRowCommands m_rowCommands{&m_page, m_runner, m_workers, m_overlay};
    QTimer m_tick;

public:
    CSettingsCommands commands{&m_page, m_runner, m_workers.cfgCenter(), m_overlay, m_rowCommands};
};
