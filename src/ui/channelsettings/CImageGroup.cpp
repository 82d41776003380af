#include "CImageGroup.h"

#include "widgets/CGroupHeading.h"
#include "widgets/CSlider.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/FormGrid.h"

#include <QAbstractItemView>
#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>
#include <QRadioButton>

CImageGroup::CImageGroup(const char* name, const QString& title, int blocks)
    : m_heading(new CGroupHeading(title, this)), m_body(new QWidget(this)),
      m_grid(FormGrid::make(blocks, m_body))
{
    setObjectName(name);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(10);
    column->addWidget(m_heading);
    column->addWidget(m_body);
}

QCheckBox* CImageGroup::makeFoldable()
{
    m_heading->setCheckable(true);
    m_heading->checkBox()->setChecked(true);
    return m_heading->checkBox();
}

void CImageGroup::setOpen(bool open)
{
    m_heading->checkBox()->setChecked(open);
    m_body->setVisible(open);
}

void CImageGroup::fill(QComboBox* combo, const ImageRules::Choices& choices)
{
    constexpr int paddingAndScrollBar = 32;
    combo->clear();
    int widest = 0;
    for (const ImageRules::Choice& choice : choices) {
        combo->addItem(choice.text, choice.value);
        widest = qMax(widest, combo->fontMetrics().horizontalAdvance(choice.text));
    }
    combo->view()->setMinimumWidth(widest + paddingAndScrollBar);
}

void CImageGroup::addField(int row, int block, const QString& label, QWidget* field)
{
    field->setFixedWidth(FormGrid::FieldWidth);
    QLabel* caption = FormGrid::addField(m_grid, row, block, label, field);
    caption->setToolTip(label);
    m_labels.insert(field, caption);
}

void CImageGroup::addWideField(int row, const QString& label, QComboBox* field)
{
    addField(row, 0, label, field);
    field->setMaximumWidth(QWIDGETSIZE_MAX);
    field->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    m_grid->removeWidget(field);
    m_grid->addWidget(field, row, 1, 1, m_grid->columnCount() - 1, Qt::AlignLeft);
}

void CImageGroup::showField(QWidget* field, bool shown)
{
    field->setVisible(shown);
    m_labels.value(field)->setVisible(shown);
}

CSlider* CImageGroup::makeSlider(const char* name, int min, int max)
{
    auto* slider = named<CSlider>(name);
    slider->setRange(min, max);
    if (min < 0)
        slider->setEditType(CVTLineEdit::DigitsAndHyphen, 4, 1);
    return slider;
}

CVTLineEdit* CImageGroup::makeEdit(const char* name)
{
    return makeField<CVTLineEdit>(name);
}

QRadioButton* CImageGroup::makeRadio(const char* name, const QString& text)
{
    auto* button = new QRadioButton(text);
    button->setObjectName(name);
    return button;
}

QWidget* CImageGroup::makeRange(QWidget* from, QWidget* to)
{
    auto* tilde = new QLabel(QStringLiteral("~"));
    tilde->setAlignment(Qt::AlignCenter);
    tilde->setProperty("caption", true);
    from->setFixedWidth(FormGrid::HalfFieldWidth);
    to->setFixedWidth(FormGrid::HalfFieldWidth);
    auto* field = new QWidget;
    auto* row = new QHBoxLayout(field);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(0);
    row->addWidget(from);
    row->addWidget(tilde, 1);
    row->addWidget(to);
    return field;
}

QWidget* CImageGroup::makeSwitch(QRadioButton* on, QRadioButton* off)
{
    auto* field = new QWidget;
    auto* row = new QHBoxLayout(field);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(32);
    row->addWidget(on);
    row->addWidget(off);
    row->addStretch();
    return field;
}

void CImageGroup::select(QComboBox* combo, int value)
{
    combo->setCurrentIndex(combo->findData(value));
}

int CImageGroup::valueOf(const QComboBox* combo)
{
    return combo->currentData().toInt();
}

void CImageGroup::takeValue(const QComboBox* combo, int32_t& field)
{
    if (combo->currentIndex() >= 0)
        field = valueOf(combo);
}

bool CImageGroup::takeNewText(const CVTLineEdit* edit, QString& kept)
{
    return std::exchange(kept, edit->text()) != edit->text();
}

void CImageGroup::keepFilled(CVTLineEdit* edit, const QString& kept)
{
    m_keptTexts.insert(edit, &kept);
    connect(edit, &CVTLineEdit::sigFocusInOut, this, [this, edit] {
        // A menu or another program takes the focus only for a while.
        if (isListening() && window()->focusWidget() != edit)
            refillEmptyEdits();
    });
}

void CImageGroup::refillEmptyEdits()
{
    for (auto kept = m_keptTexts.cbegin(); kept != m_keptTexts.cend(); ++kept) {
        if (kept.key()->text().isEmpty())
            kept.key()->setText(*kept.value());
    }
}

#include "moc_CImageGroup.cpp"
