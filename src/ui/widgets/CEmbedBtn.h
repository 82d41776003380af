#pragma once

#include <QPushButton>

class QLineEdit;

/// A 24 px button at the right end inside another widget, such as the magnifier of a search field.
/// The host must not have a layout of its own.
class CEmbedBtn : public QPushButton
{
    Q_OBJECT

public:
    /// Keeps the text of the edit clear of the button.
    explicit CEmbedBtn(QLineEdit* host);
    explicit CEmbedBtn(QWidget* host);

    /// Makes it a colour swatch; the caller paints the colour.
    void setColorBtnStyle();

    /// Puts a button at the right end inside the host, out of the way of keyboard and text.
    static void embed(QPushButton* button, QWidget* host);

protected:
    void paintEvent(QPaintEvent* event) override;
};
