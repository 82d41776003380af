#pragma once

#include <QCoreApplication>
#include <QTimer>

/// Whether the action ends the program.
template <typename Action>
bool quits(Action action)
{
    constexpr int goesOn = 99;
    QObject context; // what comes too late dies with it
    QTimer::singleShot(1, &context, [&] {
        action();
        QTimer::singleShot(1, &context, [] { QCoreApplication::exit(goesOn); });
    });
    return QCoreApplication::exec() != goesOn;
}
