/*
 * Restyles the window behind a combo box's list once, at construction, and on each opening nudges
 * the list down by one pixel before announcing it.
 */
#include "CustomBaseComboBox.h"

#include <QAbstractItemView>
#include <QFrame>
#include <QStyledItemDelegate>

CustomBaseComboBox::CustomBaseComboBox(QWidget* parent) : QComboBox(parent)
{
    makePopupPlain(this);
}

void CustomBaseComboBox::makePopupPlain(QComboBox* combo)
{
    QWidget* popup = combo->view()->window();
    popup->setWindowFlags(Qt::Popup | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint);
    // Without this, parts of the window that the style sheet leaves unpainted, such as rounded
    // corners, would be opaque.
    popup->setAttribute(Qt::WA_TranslucentBackground);
    // The default delegate of a combo box ignores the style sheet's item rules.
    combo->setItemDelegate(new QStyledItemDelegate(combo));
}

void CustomBaseComboBox::showPopup()
{
    QComboBox::showPopup();
    if (auto* popup = findChild<QFrame*>())
        popup->move(popup->x(), popup->y() + 1);
    emit sigComboBoxClicked();
}

#include "moc_CustomBaseComboBox.cpp"
