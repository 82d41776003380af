#include "SplitButton.h"

#include <QHBoxLayout>
#include <QMenu>
#include <QMouseEvent>
#include <QPushButton>

SplitButton::SplitButton(QPushButton* button, QWidget* parent)
    : QWidget(parent), m_button(button), m_menuBtn(new QPushButton), m_menu(new QMenu(this))
{
    m_button->setIconSize({24, 24});
    m_button->setFixedHeight(30);
    m_menuBtn->setObjectName("oSearchMenuBtn"); // the style sheet's name for the arrow half
    m_menuBtn->setFixedSize(30, 30);
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_button);
    layout->addWidget(m_menuBtn);

    m_menu->setToolTipsVisible(true);
    m_menu->setWindowFlag(Qt::NoDropShadowWindowHint);
    m_menu->installEventFilter(this);
    connect(m_menuBtn, &QPushButton::clicked, this, &SplitButton::slotMenuBtnClick);
}

void SplitButton::slotMenuBtnClick()
{
    m_menu->setAttribute(Qt::WA_NoMouseReplay, false);
    m_menu->setMinimumWidth(m_button->width() + m_menuBtn->width());
    m_menu->popup(m_button->mapToGlobal({0, m_button->height()}));
}

bool SplitButton::eventFilter(QObject* watched, QEvent* event)
{
    // A press on the arrow closes the open menu. Handed on to the arrow, it would open it again.
    if (event->type() == QEvent::MouseButtonPress) {
        const QPoint position = m_menuBtn->mapFromGlobal(static_cast<QMouseEvent*>(event)->globalPos());
        if (m_menuBtn->rect().contains(position))
            m_menu->setAttribute(Qt::WA_NoMouseReplay);
    }
    return QWidget::eventFilter(watched, event);
}

#include "moc_SplitButton.cpp"
