#pragma once

#include <QString>

class QPushButton;

/// A button of an upgrade page's toolbar. Its images are named without folder and ending; the style sheet
/// gives it its rank by its name.
QPushButton* makeToolButton(const QString& text, const QString& name, const QString& image,
                            const QString& hoverImage);
