#pragma once

#include <QString>

// Bit rates that the encoding page proposes, in Kbps. Codec: 0 MJPEG, 1 H.264, 2 H.265.

quint32 getDefaultBitRate(const QString& resolution, int codec);
/// Resolutions whose bit rate the basic smart-encoding mode lowers.
bool isSmartEncodingResolution(const QString& resolution);
/// smartMode: 0 off, 1 basic, 2 advanced.
quint32 getRecommendBitRate(const QString& resolution, quint32 baseBitRate, int codec, int frameRate,
                            int smartMode);
