#include "CClickComboBox.h"

#include "CustomBaseComboBox.h"

#include <QMouseEvent>

CClickComboBox::CClickComboBox(QWidget* parent) : QComboBox(parent)
{
    CustomBaseComboBox::makePopupPlain(this);
}

void CClickComboBox::mousePressEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton)
        emit clicked();
    QComboBox::mousePressEvent(event);
}

#include "moc_CClickComboBox.cpp"
