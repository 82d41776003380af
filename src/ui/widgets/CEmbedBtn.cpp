/*
 * Places a push button at the right end inside another widget. Both constructors end in embed(),
 * whose layout makes the button a child of the host. The line-edit constructor then keeps the
 * button's width free of text.
 */
#include "CEmbedBtn.h"

#include <QHBoxLayout>
#include <QLineEdit>
#include <QStyleOptionButton>
#include <QStylePainter>

CEmbedBtn::CEmbedBtn(QLineEdit* host) : CEmbedBtn(static_cast<QWidget*>(host))
{
    // The delegated constructor has already fixed the size, so width() is 24 here.
    host->setTextMargins(0, 1, width(), 1);
}

CEmbedBtn::CEmbedBtn(QWidget* host)
{
    setFixedSize(24, 24);
    setIconSize({24, 24});
    embed(this, host);
}

void CEmbedBtn::setColorBtnStyle()
{
    setFixedSize(30, 18);
    setStyleSheet("border:1px solid #000000");
}

void CEmbedBtn::embed(QPushButton* button, QWidget* host)
{
    button->setFocusPolicy(Qt::NoFocus);
    button->setCursor(Qt::PointingHandCursor);
    auto* layout = new QHBoxLayout(host);
    layout->setContentsMargins(0, 0, 0, 0);
    // The stretch takes the free width and so pushes the button to the right edge.
    layout->addStretch();
    layout->addWidget(button);
}

void CEmbedBtn::paintEvent(QPaintEvent*)
{
    QStylePainter painter(this);
    QStyleOptionButton option;
    initStyleOption(&option);
    // A magnifier that can't be clicked yet still marks the field: it is not to look switched off.
    option.state |= QStyle::State_Enabled;
    painter.drawControl(QStyle::CE_PushButton, option);
}

#include "moc_CEmbedBtn.cpp"
