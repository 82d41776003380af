#pragma once

#include "support/Installer.h"

/// The base of journeys through the device list. Each test function starts the program afresh, and sees
/// devices of every type.
class ListJourney : public QObject
{
protected:
    /// For init(). Waits until so many devices of the site are found.
    void begin(const char* site, int deviceCount)
    {
        m_program = std::make_unique<RunningProgram>(site);
        m_program->start();
        m_user = std::make_unique<Installer>(*m_program);
        QVERIFY(m_user->seesDevices(deviceCount));
        stFilterCondition everything;
        everything.m_bAllTypes = true;
        m_user->page()->setFilterCondition(everything);
    }

    /// For cleanup().
    void end() { m_program.reset(); }

    std::unique_ptr<RunningProgram> m_program;
    std::unique_ptr<Installer> m_user;
};
