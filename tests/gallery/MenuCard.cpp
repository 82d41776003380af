/*
 * Builds a card with the main menu twice, wide with captions and narrow with icons alone. entry
 * and subEntry make frames that are told apart by object name and a "state" property, which style
 * sheets can select on, and column stacks them from the top. The entries are plain frames that
 * show a fixed state and do not react to clicks.
 */
#include "Card.h"
#include "Cards.h"

#include <QIcon>
#include <QLabel>
#include <QVariant>

namespace
{
QFrame* entry(const QString& icon, const QString& text, const char* state)
{
    auto* frame = new QFrame;
    frame->setObjectName("oMenuFrm");
    // Set before the frame is first shown, because a style sheet does not pick up a later change
    // of a property until the widget is polished again.
    frame->setProperty("state", state);
    // The icon of 32 with margins of 13 above and below gives 58; a caption that wraps to more
    // lines can still make the entry taller.
    frame->setMinimumHeight(58);
    auto* layout = new QHBoxLayout(frame);
    layout->setContentsMargins(13, 13, 9, 13);
    layout->setSpacing(8);
    auto* picture = new QLabel;
    picture->setPixmap(QIcon(icon).pixmap(32, 32));
    picture->setFixedSize(32, 32);
    layout->addWidget(picture);
    // Without text there is no label at all, so the narrow menu reserves no width for one.
    if (!text.isEmpty()) {
        auto* label = new QLabel(text);
        label->setFixedWidth(98);
        label->setWordWrap(true);
        layout->addWidget(label);
    }
    layout->addStretch();
    return frame;
}

QFrame* subEntry(const QString& name, const QString& text, const char* state)
{
    auto* frame = new QFrame;
    frame->setObjectName(name);
    frame->setProperty("state", state);
    frame->setFixedHeight(50);
    auto* layout = new QHBoxLayout(frame);
    layout->addSpacing(40);
    layout->addWidget(new QLabel(text));
    return frame;
}

QFrame* column(int width, const QList<QWidget*>& entries)
{
    auto* frame = new QFrame;
    frame->setObjectName("oMenuFrame");
    frame->setFixedWidth(width);
    auto* layout = new QVBoxLayout(frame);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    for (QWidget* widget : entries)
        layout->addWidget(widget);
    layout->addStretch();
    return frame;
}
} // namespace

QWidget* menuCard()
{
    auto* card = new Card("Menu");
    // Makes new frames on each call, since a widget can sit in just one of the two columns.
    const auto entries = [](bool texts) {
        const auto text = [texts](const char* caption) { return texts ? QString(caption) : QString(); };
        return QList<QWidget*>{
            entry(":/images/device_active.png", text("Device Management"), "normal"),
            entry(":/images/menu_devconfig.png", text("Device Configuration"), "hover"),
            entry(":/images/menu_nvr.png", text("NVR Channel Manager"), "checked"),
            entry(":/images/menu_upgrade.png", text("Upgrade Center"), "normal"),
        };
    };
    card->grid()->addWidget(column(210, entries(true)
                                            << subEntry("oSolutionFrm", "Solution Upgrade", "normal")
                                            << subEntry("oCustomFrm", "Custom Upgrade", "checked")),
                            0, 0);
    card->grid()->addWidget(column(50, entries(false)), 0, 1);
    // The empty third column takes the spare width and keeps both menus at the left.
    card->grid()->setColumnStretch(2, 1);
    return card;
}
