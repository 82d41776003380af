#pragma once

#include "widgets/Fields.h"

#include <QBoxLayout>
#include <QFrame>
#include <QPushButton>

/// The bar at the bottom of a dialog, with these buttons at its right end. Enter presses the filled one.
inline QFrame* makeButtonBar(const QList<QPushButton*>& buttons)
{
    QFrame* bar = makeButtonBar();
    auto* row = static_cast<QBoxLayout*>(bar->layout());
    row->addStretch();
    for (QPushButton* button : buttons) {
        row->addWidget(button);
        button->setAutoDefault(true);
        button->setDefault(button->objectName() == "oOkBtn");
    }
    return bar;
}
