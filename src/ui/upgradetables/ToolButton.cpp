#include "ToolButton.h"

#include "widgets/CHoverImgBtn.h"

QPushButton* makeToolButton(const QString& text, const QString& name, const QString& image,
                            const QString& hoverImage)
{
    const auto path = [](const QString& file) { return ":/images/" + file + ".png"; };
    auto* button = new CHoverImgBtn;
    button->setObjectName(name);
    button->setText(text);
    button->setToolTip(text);
    button->setFixedHeight(30);
    button->setIconSize({24, 24});
    button->setImages(path(hoverImage), path(image));
    button->showNormalImage();
    return button;
}
