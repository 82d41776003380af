#include "IconButton.h"

#include "widgets/CHoverImgBtn.h"
#include "widgets/Fields.h"

QPushButton* makeIconButton(const QString& name, const QString& text, const QString& image,
                            const QString& hoverImage)
{
    auto* button = named<CHoverImgBtn>(name);
    button->setText(text);
    button->setAutoDefault(false);
    button->setIcon(QIcon(image));
    button->setIconSize({24, 24});
    button->setImages(hoverImage.isEmpty() ? image : hoverImage, image);
    button->setFixedHeight(FormGrid::FieldHeight);
    return button;
}
