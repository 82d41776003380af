#pragma once

#include "support/Widgets.h"

#include <QComboBox>
#include <QLineEdit>
#include <QtTest>

// Entries made with the keyboard, for tests that link the widgets.

/// Replaces the text of the edit with that name. Of an address field, each box gets its number.
inline void typeInto(const QObject* in, const QString& name, const QString& text)
{
    QWidget* const field = child<QWidget>(in, name);
    auto* const edit = qobject_cast<QLineEdit*>(field);
    const QList<QLineEdit*> boxes = edit ? QList<QLineEdit*>{edit} : field->findChildren<QLineEdit*>();
    for (int i = 0; i < boxes.size(); ++i) {
        QTest::keyClick(boxes[i], Qt::Key_A, Qt::ControlModifier);
        QTest::keyClick(boxes[i], Qt::Key_Delete);
        QTest::keyClicks(boxes[i], edit ? text : text.section('.', i, i));
    }
}

/// Steps with the arrow keys to an entry of the combo box with that name.
inline void chooseEntry(const QObject* in, const QString& name, const QString& entry)
{
    auto* const combo = child<QComboBox>(in, name);
    const int steps = combo->findText(entry) - combo->currentIndex();
    for (int i = 0; i < qAbs(steps); ++i)
        QTest::keyClick(combo, steps > 0 ? Qt::Key_Down : Qt::Key_Up);
}
