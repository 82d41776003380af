#pragma once

#include <QtGlobal>

/// Fails the running test when Qt warns of a misuse while this lives: a connection to a signal that does
/// not exist, arguments that cannot be queued, timers and parents of another thread, a missing %1 ...
/// Put one at the start of a test function, or make it in init() and delete it in cleanup().
class WarningGuard
{
public:
    WarningGuard();
    ~WarningGuard();
    Q_DISABLE_COPY(WarningGuard)
};
