#pragma once

#include <QTest>

/// Runs the event loop until the condition holds. False when it still doesn't after 30 seconds.
///
/// Use it for a condition that another thread can make false again. The QTRY macros ask once more after it
/// has held, and then fail with a time-out that "was too short", however little time has passed.
template <class Condition>
bool eventually(Condition condition)
{
    return QTest::qWaitFor(condition, 30000);
}
