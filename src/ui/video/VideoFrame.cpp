#include "VideoFrame.h"

#include "CVideoWidget.h"

CVideoWidget* makeFramedVideo(const QString& name, int width, QWidget* page)
{
    auto* frame = new QWidget(page);
    frame->setFixedSize(width, qRound(width * 9 / 16.0));
    frame->setPalette(QPalette(Qt::black));
    frame->setAutoFillBackground(true);
    auto* video = new CVideoWidget(frame);
    video->setObjectName(name);
    video->resize(frame->size());
    return video;
}
