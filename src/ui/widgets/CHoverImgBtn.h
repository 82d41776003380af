#pragma once

#include <QPushButton>

/// Button with one icon while the mouse is over it and another one otherwise.
class CHoverImgBtn : public QPushButton
{
    Q_OBJECT

public:
    explicit CHoverImgBtn(QWidget* parent = nullptr);

    /// The icon changes when the mouse next enters or leaves.
    void setImages(const QString& hoverImage, const QString& normalImage);
    void showHoverImage();
    void showNormalImage();

protected:
    void enterEvent(QEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QString m_hoverImage;
    QString m_normalImage;
};
