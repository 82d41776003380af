#pragma once

#include <QByteArray>
#include <QImage>
#include <QVector>

// An endless animation of frames that show `delay` hundredths of a second each. Pixels are opaque or clear.
QByteArray writeGif(const QVector<QImage>& frames, int delay);
