/*
 * Builds a card of input fields, one row per kind of field and one column per state. The small
 * factories give the fields one common size, and the loop passes a new field of each kind through
 * Card::inState. The fourth column is filled by hand afterwards, because error and read-only are
 * properties of the fields and not states that inState knows.
 */
#include "Card.h"
#include "Cards.h"

#include "widgets/CVTLineEdit.h"
#include "widgets/CustomBaseComboBox.h"
#include "widgets/IpWidget.h"

#include <QIcon>
#include <QLabel>
#include <QPushButton>

namespace
{
constexpr int ErrorColumn = 3;
const QSize FieldSize(136, 30);

QLineEdit* lineEdit(const QString& text)
{
    auto* edit = new QLineEdit(text);
    edit->setPlaceholderText("Please enter");
    edit->setFixedSize(FieldSize);
    return edit;
}

IpWidget* address(const QString& text)
{
    auto* widget = new IpWidget;
    widget->setFixedSize(FieldSize);
    widget->setText(text);
    return widget;
}

QComboBox* combo()
{
    auto* box = new CustomBaseComboBox;
    box->addItems({"DHCP", "Static IP Address", "PPPoE"});
    box->setFixedSize(FieldSize);
    return box;
}

CVTLineEdit* password()
{
    auto* edit = new CVTLineEdit;
    edit->setInputType(CVTLineEdit::Password, 32, 0);
    edit->setPwdEyeEnabled(true);
    edit->setText("secret");
    edit->slotTimerOut(); // what the focus brings about
    edit->setFixedSize(FieldSize);
    return edit;
}
} // namespace

QWidget* fieldsCard()
{
    auto* card = new Card("Fields");
    card->addStates({"Normal", "Hover", "Focus", "Error / read-only", "Disabled"}, 76, 136);
    card->addCaption("Line edit", 0);
    card->addCaption("IP address", 1);
    card->addCaption("Combo box", 2);
    card->addCaption("Password", 3);

    // Pairs are needed because the columns differ from the enum: without a Pressed column, Focus
    // (3 in the enum) moves to column 2, and column 3 is left for ErrorColumn.
    const QList<QPair<Card::State, int>> columns{
        {Card::Normal, 0}, {Card::Hover, 1}, {Card::Focus, 2}, {Card::Disabled, 4}};
    for (const auto& [state, column] : columns) {
        // The normal field stays empty so that its placeholder shows; the others carry text.
        card->add(Card::inState(lineEdit(state == Card::Normal ? "" : "Lobby Dome"), state), 0, column);
        IpWidget* ip = address(state == Card::Normal ? "" : "10.0.4.7");
        card->add(Card::inState(ip, state), 1, column);
        card->add(Card::inState(combo(), state), 2, column);
        card->add(Card::inState(password(), state), 3, column);
    }

    QLineEdit* readOnly = lineEdit("D:/reports");
    readOnly->setReadOnly(true);
    card->add(readOnly, 0, ErrorColumn);
    IpWidget* wrong = address("10.0.0.0");
    wrong->setErrorStyle(true);
    card->add(wrong, 1, ErrorColumn);
    IpWidget* fixed = address("192.168.1.64");
    fixed->setReadOnly(true);
    // In this column the combo box row holds a read-only address instead, and the password row
    // stays empty.
    card->add(fixed, 2, ErrorColumn);
    return card;
}
