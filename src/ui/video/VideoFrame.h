#pragma once

#include <QString>

class CVideoWidget;
class QWidget;

/// A picture of 16:9 in a black frame of its size, which keeps its place while it fills the screen. The frame
/// is its parent, and is what goes into a layout.
CVideoWidget* makeFramedVideo(const QString& name, int width, QWidget* page);
