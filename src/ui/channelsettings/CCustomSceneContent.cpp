#include "CCustomSceneContent.h"

#include "CImageGroup.h"
#include "configure/SceneSchedule.h"
#include "widgets/CustomBaseComboBox.h"
#include "widgets/WidgetHelpers.h"

#include <QHBoxLayout>
#include <QLineEdit>

CCustomSceneContent::CCustomSceneContent() : m_combo(new CustomBaseComboBox(this))
{
    m_combo->setFixedHeight(27);
    m_combo->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    m_combo->setEditable(true);
    m_combo->setInsertPolicy(QComboBox::NoInsert);
    // A name that begins like a type is not to be completed to it.
    m_combo->setCompleter(nullptr);
    QLineEdit* edit = m_combo->lineEdit();
    edit->setPlaceholderText(tr("Custom"));
    edit->setReadOnly(true);
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(4, 0, 8, 0);
    layout->addWidget(m_combo);

    connect(m_combo, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &CCustomSceneContent::onContentIDChanged);
    connect(m_combo, &QComboBox::textHighlighted, this, &onShowTip);
    connect(edit, &QLineEdit::editingFinished, this, &CCustomSceneContent::onContentEdited);
}

void CCustomSceneContent::fillSceneTypes(const ImageRules::Choices& types)
{
    const QSignalBlocker blocker(m_combo);
    CImageGroup::fill(m_combo, types);
    m_combo->setCurrentIndex(-1);
}

void CCustomSceneContent::setScene(int type, const QString& customName)
{
    m_type.reset();
    m_strText.clear();
    m_combo->lineEdit()->setReadOnly(true);
    m_combo->setCurrentIndex(-1);
    m_combo->setCurrentIndex(m_combo->findData(type));
    if (!customName.isEmpty())
        m_strText = customName;
    showText(m_strText);
    // The hint would pass off a type that is not on offer as "Custom".
    m_combo->lineEdit()->setPlaceholderText(m_type ? tr("Custom") : QString());
}

void CCustomSceneContent::onContentIDChanged(int index)
{
    if (index < 0)
        return;
    m_type = m_combo->itemData(index).toInt();
    const bool custom = m_type == SceneSchedule::CustomType;
    m_combo->lineEdit()->setReadOnly(!custom);
    m_combo->lineEdit()->setPlaceholderText(tr("Custom"));
    if (custom)
        m_combo->setCurrentIndex(-1);
    else
        m_strText = m_combo->itemText(index);
    showText(custom && isItemText(m_strText) ? QString() : m_strText);
}

void CCustomSceneContent::onContentEdited()
{
    // An edit that only shows its hint has not been given an empty name.
    if (!m_combo->lineEdit()->isModified())
        return;
    m_strText = m_combo->currentText();
    showText(m_strText);
}

void CCustomSceneContent::mousePressEvent(QMouseEvent* event)
{
    emit pressed();
    QWidget::mousePressEvent(event);
}

void CCustomSceneContent::resizeEvent(QResizeEvent*)
{
    if (m_combo->lineEdit()->isReadOnly())
        showText(m_strText);
}

bool CCustomSceneContent::isItemText(const QString& text) const
{
    return m_combo->findText(text, Qt::MatchFixedString) >= 0;
}

/// A long name shows its beginning, and all of it in the tooltip. One that can be edited is not shortened.
void CCustomSceneContent::showText(const QString& text)
{
    constexpr int marginsAndArrow = 50;
    const bool fixed = m_combo->lineEdit()->isReadOnly();
    m_combo->setEditText(fixed ? fontMetrics().elidedText(text, Qt::ElideRight, width() - marginsAndArrow)
                               : text);
    m_combo->lineEdit()->setCursorPosition(0);
    m_combo->setToolTip(text.isEmpty() ? QString() : plainToolTip(text));
}

#include "moc_CCustomSceneContent.cpp"
