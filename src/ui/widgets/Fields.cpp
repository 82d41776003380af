/*
 * Makes the controls and page parts of settings forms, adjusts how finished ones take wheel and
 * keys, and moves device codes between combo boxes and plain fields. Event filters do the
 * adjusting: one shared guard for the wheel, and one guard per date edit for separators. For
 * codes, fillCodes() lists them, selectCode() shows a value and takeCode() reads the choice back.
 * Functions that walk through a page reach the children it has at that moment, so they have to run
 * after it is filled.
 */
#include "Fields.h"

#include "widgets/CustomBaseComboBox.h"
#include "widgets/WidgetHelpers.h"

#include <QAbstractSpinBox>
#include <QBoxLayout>
#include <QDateTimeEdit>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollArea>
#include <QSlider>

#include <limits>

namespace
{
class WheelGuard : public QObject
{
public:
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        if (event->type() != QEvent::Wheel || static_cast<QWidget*>(watched)->hasFocus())
            return false;
        // An ignored wheel event is offered to the parent widget next, so the page can scroll;
        // left accepted, it would end here.
        event->ignore();
        return true;
    }
};

class SeparatorGuard : public QObject
{
public:
    explicit SeparatorGuard(QDateTimeEdit* edit) : QObject(edit), m_edit(edit)
    {
        edit->installEventFilter(this);
        // The mouse is pressed in the inner field.
        edit->findChild<QLineEdit*>()->installEventFilter(this);
    }
    bool eventFilter(QObject*, QEvent* event) override
    {
        // A click can lead back to a part that was typed. A part that the focus leaves half typed is
        // restored.
        if (event->type() == QEvent::MouseButtonPress ||
            (event->type() == QEvent::FocusOut && m_filledPart == m_edit->currentSectionIndex()))
            m_filledPart = NoPart;
        // Shift passes without a trace: it often comes before a colon and would otherwise clear
        // m_filledPart below.
        if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent*>(event)->key() == Qt::Key_Shift)
            return false;
        const QString text = static_cast<QKeyEvent*>(event)->text();
        const bool isSign = !text.isEmpty() && text.at(0).isPrint();
        // The edit would take nothing that is typed over the whole text.
        if (isSign && m_edit->findChild<QLineEdit*>()->selectedText() == m_edit->text())
            m_edit->setSelectedSection(m_edit->sectionAt(0));
        const int part = m_edit->currentSectionIndex();
        if (isSign && text.at(0).isDigit()) {
            // Nor would it take a digit where a part is full, and a click can stand before the only one: the
            // part is typed anew.
            if (m_filledPart != part && !m_edit->findChild<QLineEdit*>()->hasSelectedText())
                m_edit->setSelectedSection(m_edit->currentSection());
            m_filledPart = part;
            return false;
        }
        const int key = static_cast<QKeyEvent*>(event)->key();
        if (key == Qt::Key_Backspace || key == Qt::Key_Delete) {
            // What is left of the part is typed on.
            m_filledPart = part;
            return false;
        }
        // In hh:mm, the 2 of "12" notes part 0 and the edit goes on to part 1; the colon then
        // finds 0 < 1 and is swallowed. Where a lone 1 leaves the edit in part 0, 0 < 0 fails and
        // the colon gets through to move it on. The exchange forgets the part, so a second
        // separator passes.
        return std::exchange(m_filledPart, NoPart) < part && isSign;
    }

private:
    // Above every section index, so the comparison with the current part fails when no digit is
    // noted.
    static constexpr int NoPart = std::numeric_limits<int>::max();

    QDateTimeEdit* const m_edit;
    int m_filledPart = NoPart; ///< where the last key has put a digit
};
} // namespace

QComboBox* makeCombo(const QString& name)
{
    auto* combo = makeField<CustomBaseComboBox>(name);
    QObject::connect(combo, &QComboBox::textHighlighted, onShowTip);
    return combo;
}

QPushButton* makeButton(const QString& name, const QString& text)
{
    auto* button = named<QPushButton>(name);
    button->setText(text);
    button->setAutoDefault(false);
    return button;
}

QFrame* makeButtonBar()
{
    // The style in Look.cpp finds button bars by this name and sets their height, margins and
    // spacing, provided they have a layout.
    auto* bar = named<QFrame>("oBottomFrm");
    new QHBoxLayout(bar);
    return bar;
}

QScrollArea* makeScrollArea(QWidget* content)
{
    auto* area = named<QScrollArea>("oPageScroll");
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus);
    area->setWidgetResizable(true);
    area->setWidget(content);
    // The dialog's ground shows through.
    area->viewport()->setAutoFillBackground(false);
    // Has to follow setWidget(), which turns the filling of the content's background on.
    content->setAutoFillBackground(false);
    return area;
}

void keepWheelForScrolling(const QWidget* page)
{
    static WheelGuard guard;
    for (QWidget* control : page->findChildren<QWidget*>()) {
        if (qobject_cast<QComboBox*>(control) || qobject_cast<QSlider*>(control) ||
            qobject_cast<QAbstractSpinBox*>(control)) {
            // With Qt::WheelFocus the turn itself would bring the focus, and the guard would let
            // it through.
            control->setFocusPolicy(Qt::StrongFocus);
            control->installEventFilter(&guard);
        }
    }
}

void acceptTypedSeparators(QDateTimeEdit* edit)
{
    new SeparatorGuard(edit);
}

QVBoxLayout* makePageLayout(QWidget* page)
{
    auto* layout = new QVBoxLayout(page);
    layout->setContentsMargins(FormGrid::SideMargin, FormGrid::TopMargin, FormGrid::SideMargin,
                               FormGrid::RowGap);
    layout->setSpacing(0);
    return layout;
}

QWidget* withRange(QWidget* edit, QWidget* rangeLabel)
{
    // Of the 176 pixels, an edit of HalfFieldWidth and the gap leave 176 - 81 - 8 = 87 to the
    // label.
    auto* field = new QWidget;
    field->setFixedWidth(FormGrid::FieldWidth);
    auto* row = new QHBoxLayout(field);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(8);
    row->addWidget(edit);
    row->addWidget(rangeLabel, 1);
    rangeLabel->setProperty("caption", true);
    return field;
}

void tipWithOwnTexts(const QWidget* form)
{
    for (QLabel* label : form->findChildren<QLabel*>())
        label->setToolTip(label->text().trimmed());
    for (QAbstractButton* button : form->findChildren<QAbstractButton*>())
        button->setToolTip(button->text());
}

void fillCodes(QComboBox* combo, const QList<uint32_t>& codes, const std::function<QString(uint32_t)>& textOf)
{
    combo->clear();
    for (const uint32_t code : codes)
        combo->addItem(textOf(code), code);
    // The first item added to an empty box becomes current by itself.
    combo->setCurrentIndex(-1);
}

void selectCode(QComboBox* combo, uint32_t code)
{
    // findData() gives -1 for an unknown code, which clears the selection.
    combo->setCurrentIndex(combo->findData(code));
}

void takeCode(const QComboBox* combo, uint32_t& field)
{
    if (combo->currentIndex() >= 0)
        field = combo->currentData().toUInt();
}
