#pragma once

#include <QAbstractButton>

// Finding and pressing what a window holds, for tests that link the widgets.

/// A widget inside another by its class, or by its name too. Ends the test when there is none.
template <class Widget>
Widget* child(const QObject* in, const QString& name = {})
{
    Widget* widget = in->findChild<Widget*>(name);
    if (!widget)
        qFatal("There is no %s %s", Widget::staticMetaObject.className(), qPrintable(name));
    return widget;
}

/// Clicks the button with that text, or else with that name; false when the widget has none.
inline bool click(const QObject* in, const QString& textOrName)
{
    QAbstractButton* found = in->findChild<QAbstractButton*>(textOrName);
    for (QAbstractButton* button : in->findChildren<QAbstractButton*>()) {
        if (button->text() == textOrName) {
            found = button;
            break;
        }
    }
    if (found)
        found->click();
    return found;
}
