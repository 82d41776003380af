#pragma once

#include <QString>

class QPushButton;

/// A button with a picture before its text, and another picture under the mouse if one is named.
QPushButton* makeIconButton(const QString& name, const QString& text, const QString& image,
                            const QString& hoverImage = {});
