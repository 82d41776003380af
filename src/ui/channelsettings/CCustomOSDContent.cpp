/*
 * Joins an editable combo box, which serves as both type list and text field, with a transparency
 * edit for pictures. A custom text is held as "no current item" plus the edit's text, so the type
 * is worked out from the text shown and not from the current index. The setters block the combo
 * box's signals and remember what they show. The handlers of finished edits compare with those
 * remembered texts and signal only a difference.
 */
#include "CCustomOSDContent.h"

#include "configure/OsdRules.h"
#include "widgets/CLimitValidator.h"
#include "widgets/Fields.h"
#include "widgets/WidgetHelpers.h"

#include <QBoxLayout>
#include <QLabel>
#include <QWheelEvent>

CCustomComboBox::CCustomComboBox(const QString& name)
{
    setObjectName(name);
    setFixedHeight(Height);
    setFocusPolicy(Qt::StrongFocus);
    connect(this, &QComboBox::textHighlighted, &onShowTip);
}

void CCustomComboBox::mousePressEvent(QMouseEvent* event)
{
    // Sent before the base class handles the press, so listeners have run by the time the list
    // opens.
    emit pressed();
    CustomBaseComboBox::mousePressEvent(event);
}

void CCustomComboBox::wheelEvent(QWheelEvent* event)
{
    // An ignored event goes on to the parent widget, so the wheel can scroll what lies around the
    // box.
    event->ignore();
}

void CCustomLineEdit::setRange(int maximum, int minimum)
{
    setValidator(new CLimitValidator(minimum, maximum, this));
    // As many characters as the maximum has digits: 100 allows three.
    setMaxLength(QString::number(maximum).size());
    setToolTip(QStringLiteral("[%1 ~ %2]").arg(minimum).arg(maximum));
}

void CCustomLineEdit::mousePressEvent(QMouseEvent* event)
{
    emit pressed();
    QLineEdit::mousePressEvent(event);
}

CCustomOSDContent::CCustomOSDContent()
    : typeCombo(new CCustomComboBox("oContentCbo")),
      transparencyEdit(named<CCustomLineEdit>("oTransparencyEdt")),
      m_transparencyLabel(new QLabel(tr("Transparency:")))
{
    auto* textEdit = new CCustomLineEdit;
    typeCombo->setLineEdit(textEdit);
    typeCombo->setInsertPolicy(QComboBox::NoInsert);
    typeCombo->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    // Typing is to give a text: the combo box must neither complete it nor look it up by itself.
    typeCombo->setCompleter(nullptr);
    // setLineEdit makes this connection, so it can only be cut after that call. onContentEdited
    // does the work instead.
    disconnect(textEdit, SIGNAL(editingFinished()), typeCombo, nullptr);

    transparencyEdit->setFixedSize(48, CCustomComboBox::Height);
    transparencyEdit->setRange(100, 0);
    transparencyEdit->setPlaceholderText(QStringLiteral("0"));

    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(4, 0, 8, 0);
    layout->setSpacing(12);
    layout->addWidget(typeCombo, 1);
    layout->addWidget(m_transparencyLabel);
    layout->addWidget(transparencyEdit);
    showTransparency(false);

    connect(textEdit, &CCustomLineEdit::pressed, this, &CCustomOSDContent::sigContentPressed);
    connect(typeCombo, &CCustomComboBox::pressed, this, &CCustomOSDContent::sigCmbPressed);
    connect(textEdit, &QLineEdit::editingFinished, this, &CCustomOSDContent::onContentEdited);
    connect(typeCombo, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &CCustomOSDContent::onContentIDChanged);
    connect(transparencyEdit, &CCustomLineEdit::pressed, this, &CCustomOSDContent::sigContentPressed);
    connect(transparencyEdit, &QLineEdit::editingFinished, this, &CCustomOSDContent::onPicTransEdted);
}

void CCustomOSDContent::setContentTypes(const QList<uint32_t>& types)
{
    // Filling the list moves the current item, which onContentIDChanged would otherwise report as
    // a choice of the user.
    const QSignalBlocker noChange(typeCombo);
    fillCodes(typeCombo, types, OsdRules::contentTypeText);
}

void CCustomOSDContent::setContent(uint32_t type, const QString& text)
{
    const QSignalBlocker noChange(typeCombo);
    if (type == OsdRules::Custom)
        showCustomText(text);
    else
        selectCode(typeCombo, type);
    // Read back from the box, because a listed type shows its name there and not the text that was
    // passed in.
    m_storedText = typeCombo->currentText();
    m_storedTransparency = type == OsdRules::Picture ? text : QString();
    transparencyEdit->setText(m_storedTransparency);
    showTransparency(this->type() == OsdRules::Picture);
}

uint32_t CCustomOSDContent::type() const
{
    // The current index is -1 while a custom text is shown, so it can't answer this. A typed text
    // that equals the name of an entry counts as that entry's type.
    const int item = typeCombo->findText(typeCombo->currentText());
    return item < 0 ? OsdRules::Custom : typeCombo->itemData(item).toUInt();
}

QString CCustomOSDContent::text() const
{
    switch (type()) {
    case OsdRules::Custom:
        return typeCombo->currentText();
    case OsdRules::Picture:
        // An empty edit converts to 0, which agrees with its placeholder.
        return QString::number(qBound(0, transparencyEdit->text().toInt(), 100));
    default:
        return {};
    }
}

void CCustomOSDContent::tidyTransparency()
{
    if (type() != OsdRules::Picture)
        return;
    // Remembered as well as shown, so that an empty edit turned into "0" isn't reported as a
    // change when the user next leaves it.
    m_storedTransparency = text();
    transparencyEdit->setText(m_storedTransparency);
}

void CCustomOSDContent::onContentEdited()
{
    if (typeCombo->currentText() == m_storedText)
        return;
    m_storedText = typeCombo->currentText();
    // The current item is dropped unless the text names an entry of a list that begins with the
    // custom type. type() goes by the text in either case.
    if (typeCombo->findText(m_storedText) < 0 || typeCombo->findData(OsdRules::Custom) != 0)
        showCustomText(m_storedText);
    showTransparency(type() == OsdRules::Picture);
    emit sigContentEdited();
}

void CCustomOSDContent::onContentIDChanged(int index)
{
    // showCustomText causes this when it takes the current item away; there is no choice to
    // report.
    if (index < 0)
        return;
    const uint32_t chosen = typeCombo->itemData(index).toUInt();
    showTransparency(chosen == OsdRules::Picture);
    emit sigShowPicArea(chosen == OsdRules::Picture);
    if (chosen == OsdRules::Custom) {
        // The change is reported when the text has been typed.
        showCustomText(typeCombo->findText(m_storedText) < 0 ? m_storedText : QString());
        return;
    }
    m_storedText = typeCombo->currentText();
    emit sigCmbChanged(index);
}

void CCustomOSDContent::onPicTransEdted()
{
    if (transparencyEdit->text() == m_storedTransparency)
        return;
    m_storedTransparency = transparencyEdit->text();
    emit sigPicTransEdited();
}

void CCustomOSDContent::showCustomText(const QString& text)
{
    // Taking the current item away also empties the edit, so the text has to be set afterwards.
    typeCombo->setCurrentIndex(-1);
    typeCombo->setEditText(text);
}

void CCustomOSDContent::showTransparency(bool show)
{
    m_transparencyLabel->setVisible(show);
    transparencyEdit->setVisible(show);
}

#include "moc_CCustomOSDContent.cpp"
