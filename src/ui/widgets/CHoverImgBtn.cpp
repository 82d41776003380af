/*
 * Swaps a button's icon as the mouse enters and leaves, and does its own painting when there is
 * both a menu and an icon. Both mouse handlers go through the public show methods, which leave the
 * icon alone while the button is disabled.
 */
#include "CHoverImgBtn.h"

#include <QStyleOptionButton>
#include <QStylePainter>

CHoverImgBtn::CHoverImgBtn(QWidget* parent) : QPushButton(parent)
{
}

void CHoverImgBtn::setImages(const QString& hoverImage, const QString& normalImage)
{
    m_hoverImage = hoverImage;
    m_normalImage = normalImage;
}

void CHoverImgBtn::showHoverImage()
{
    if (isEnabled())
        setIcon(QIcon(m_hoverImage));
}

void CHoverImgBtn::showNormalImage()
{
    if (isEnabled())
        setIcon(QIcon(m_normalImage));
}

void CHoverImgBtn::enterEvent(QEvent* event)
{
    QPushButton::enterEvent(event);
    showHoverImage();
}

void CHoverImgBtn::leaveEvent(QEvent* event)
{
    QPushButton::leaveEvent(event);
    showNormalImage();
}

void CHoverImgBtn::paintEvent(QPaintEvent* event)
{
    if (!menu() || icon().isNull())
        return QPushButton::paintEvent(event);
    // Qt ignores the padding of a button with a menu, so the icon and the text are drawn as if it had none.
    QStylePainter painter(this);
    QStyleOptionButton option;
    initStyleOption(&option);
    // The bevel is drawn while the option still has its menu flag. The flag has to go before the
    // contents rectangle is asked for, or the label would be placed as for a menu button.
    painter.drawControl(QStyle::CE_PushButtonBevel, option);
    option.features.setFlag(QStyleOptionButton::HasMenu, false);
    option.rect = style()->subElementRect(QStyle::SE_PushButtonContents, &option, this);
    painter.drawControl(QStyle::CE_PushButtonLabel, option);
}

#include "moc_CHoverImgBtn.cpp"
