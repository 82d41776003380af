#pragma once

#include <QApplication>
#include <QtTest>

// The mouse, for tests that link the widgets.

inline void clickOn(QWidget* widget, const QPoint& point = {})
{
    QTest::mouseClick(widget, Qt::LeftButton, {}, point);
}

/// Presses the left button, moves in two steps and releases it.
inline void dragOver(QWidget* widget, const QPoint& from, const QPoint& to)
{
    QTest::mousePress(widget, Qt::LeftButton, {}, from);
    for (const QPoint& point : {(from + to) / 2, to}) {
        QMouseEvent move(QEvent::MouseMove, point, widget->mapToGlobal(point), Qt::NoButton, Qt::LeftButton,
                         {});
        QApplication::sendEvent(widget, &move);
    }
    QTest::mouseRelease(widget, Qt::LeftButton, {}, to);
}
