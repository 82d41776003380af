#include "CHoverImgBtn.h"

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

#include "moc_CHoverImgBtn.cpp"
