/*
 * Picks the animation file that suits the screen and marks its frames with the matching pixel
 * ratio.
 */
#include "SharpMovie.h"

#include <QFileInfo>
#include <QGuiApplication>

SharpMovie::SharpMovie(QObject* parent) : QMovie(parent)
{
}

void SharpMovie::setFile(const QString& file)
{
    const QFileInfo info(file);
    const QString sharpFile = info.path() + '/' + info.completeBaseName() + "@2x." + info.suffix();
    const bool sharp = qApp->devicePixelRatio() > 1 && QFileInfo::exists(sharpFile);
    m_ratio = sharp ? 2 : 1;
    setFileName(sharp ? sharpFile : file);
}

QPixmap SharpMovie::frame() const
{
    QPixmap pixmap = currentPixmap();
    // At ratio 2 a frame 64 pixels wide is drawn 32 wide.
    pixmap.setDevicePixelRatio(m_ratio);
    return pixmap;
}

#include "moc_SharpMovie.cpp"
