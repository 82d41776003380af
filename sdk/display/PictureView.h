#pragma once

#include "OverlayText.h"

#include <QImage>
#include <QPointer>
#include <QWidget>

/// Covers a window with the pictures of one stream. The mouse goes through to the window, which may become
/// another native window at any time.
class PictureView : public QWidget
{
    Q_OBJECT

public:
    explicit PictureView(QWidget* window);

    void setPicture(const QImage& picture, const OverlayTexts& texts);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QImage m_picture;
    OverlayTexts m_texts;
};
