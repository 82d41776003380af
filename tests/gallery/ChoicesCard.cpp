/*
 * Builds a card of check boxes, radio buttons and sliders in four rows. The controls differ in
 * width, so addRow gives a row its own horizontal layout in one grid cell instead of using the
 * state columns of the card. Normal controls stay live, the hovered and disabled ones are
 * pictures.
 */
#include "Card.h"
#include "Cards.h"

#include "widgets/CSlider.h"

#include <QCheckBox>
#include <QRadioButton>

namespace
{
// QRadioButton has no setCheckState, so the branch is chosen at compile time. For a radio button
// PartiallyChecked would count as off.
template <class Choice>
QWidget* choice(const QString& text, Qt::CheckState checked, Card::State state)
{
    auto* box = new Choice(text);
    if constexpr (std::is_same_v<Choice, QCheckBox>)
        box->setCheckState(checked);
    else
        box->setChecked(checked == Qt::Checked);
    return Card::inState(box, state);
}

QWidget* slider(int value)
{
    auto* control = new CSlider;
    control->setFixedWidth(142);
    control->setRange(0, 255);
    control->setValue(value);
    return control;
}

void addRow(Card* card, int row, const QList<QWidget*>& widgets)
{
    auto* layout = new QHBoxLayout;
    layout->setSpacing(16);
    for (QWidget* widget : widgets)
        layout->addWidget(widget);
    layout->addStretch();
    // Goes to the raw grid row, without the shift of Card::add, as this card has no state
    // captions.
    card->grid()->addLayout(layout, row, 0);
}
} // namespace

QWidget* choicesCard()
{
    auto* card = new Card("Choices and slider");
    addRow(card, 0,
           {choice<QCheckBox>("Off", Qt::Unchecked, Card::Normal),
            choice<QCheckBox>("Hover", Qt::Unchecked, Card::Hover),
            choice<QCheckBox>("On", Qt::Checked, Card::Normal),
            choice<QCheckBox>("Some", Qt::PartiallyChecked, Card::Normal)});
    addRow(card, 1,
           {choice<QCheckBox>("Off", Qt::Unchecked, Card::Disabled),
            choice<QCheckBox>("On, disabled", Qt::Checked, Card::Disabled)});
    // The live Off and On buttons end up with the card as parent and so exclude each other; the
    // two pictures take no part.
    addRow(card, 2,
           {choice<QRadioButton>("Off", Qt::Unchecked, Card::Normal),
            choice<QRadioButton>("Hover", Qt::Unchecked, Card::Hover),
            choice<QRadioButton>("On", Qt::Checked, Card::Normal),
            choice<QRadioButton>("Disabled", Qt::Unchecked, Card::Disabled)});
    addRow(card, 3, {slider(96), Card::inState(slider(128), Card::Disabled)});
    return card;
}
