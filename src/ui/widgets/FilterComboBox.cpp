/*
 * Keeps Return and Enter from the base class and opens the list instead; the other keys go on to
 * it.
 */
#include "FilterComboBox.h"

#include <QKeyEvent>

FilterComboBox::FilterComboBox(QWidget* parent) : CustomBaseComboBox(parent)
{
}

void FilterComboBox::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        showPopup();
    else
        CustomBaseComboBox::keyPressEvent(event);
}

#include "moc_FilterComboBox.cpp"
