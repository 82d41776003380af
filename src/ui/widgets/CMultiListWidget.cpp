/*
 * Wraps a list of check rows in a popup that gives neither focus nor selection to the list itself.
 * The parent has to be the box that opens it, since the mouse handler compares presses with that
 * widget's area.
 */
#include "CMultiListWidget.h"

#include <QListWidget>
#include <QMouseEvent>
#include <QVBoxLayout>

CMultiListWidget::CMultiListWidget(QWidget* parent) : QWidget(parent), m_list(new QListWidget(this))
{
    setObjectName(QStringLiteral("CMultiListWidget"));
    m_list->setObjectName(QStringLiteral("CheckListWidget"));
    m_list->setFocusPolicy(Qt::NoFocus);
    m_list->setSelectionMode(QAbstractItemView::NoSelection);
    m_list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_list);
}

void CMultiListWidget::mousePressEvent(QMouseEvent* event)
{
    // A press on the box below closes this popup; passed on, it would open it again.
    const QWidget* box = parentWidget();
    if (box && box->rect().contains(box->mapFromGlobal(event->globalPos())))
        setAttribute(Qt::WA_NoMouseReplay);
    // The base class closes a popup on a press outside it, so the attribute must be set before.
    QWidget::mousePressEvent(event);
}

#include "moc_CMultiListWidget.cpp"
