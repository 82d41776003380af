#pragma once

#include <QTest>

/// Runs the event loop until the condition holds. False when it still doesn't after 30 seconds.
template <class Condition>
bool eventually(Condition condition)
{
    return QTest::qWaitFor(condition, 30000);
}
