#pragma once

#include <QAbstractButton>

#include <algorithm>

// Finding and pressing what a window holds, for tests that link the widgets.

/// A widget inside another by its class, or by its name too. Pages have widgets of the same name: one
/// that is shown comes first. Ends the test when there is none.
template <class Widget>
Widget* child(const QObject* in, const QString& name = {})
{
    Widget* widget = in->findChild<Widget*>(name);
    if constexpr (std::is_base_of_v<QWidget, Widget>) {
        const QList<Widget*> all = in->findChildren<Widget*>(name);
        const auto shown = std::find_if(all.cbegin(), all.cend(), [](QWidget* w) { return w->isVisible(); });
        if (shown != all.cend() && !widget->isVisible())
            widget = *shown;
    }
    if (!widget)
        qFatal("There is no %s %s", Widget::staticMetaObject.className(), qPrintable(name));
    return widget;
}

/// Clicks the button with that text, or else with that name; false when the widget has none.
inline bool click(const QObject* in, const QString& textOrName)
{
    QAbstractButton* found = in->findChild<QAbstractButton*>(textOrName);
    for (QAbstractButton* button : in->findChildren<QAbstractButton*>()) {
        if (button->text() == textOrName &&
            (!found || found->text() != textOrName || (!found->isVisible() && button->isVisible())))
            found = button;
    }
    if (found)
        found->click();
    return found;
}
