#include "CBasicPage.h"

#include "configure/CDeviceReads.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/CustomBaseComboBox.h"
#include "widgets/FormGrid.h"
#include "widgets/IpWidget.h"
#include "widgets/Messages.h"
#include "widgets/WidgetHelpers.h"

#include <QGridLayout>
#include <QLabel>
#include <QRadioButton>

template <class Field>
static Field* makeField(const char* name)
{
    auto* field = new Field;
    field->setObjectName(name);
    field->setFixedSize(FormGrid::FieldWidth, FormGrid::FieldHeight);
    return field;
}

CBasicPage::CBasicPage(const char* name, QWidget* parent) : QWidget(parent), m_grid(FormGrid::make(2))
{
    setObjectName(name);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(FormGrid::SideMargin, FormGrid::TopMargin, FormGrid::SideMargin, 0);
    layout->setSpacing(0);
    layout->addLayout(m_grid);
    layout->addStretch();
}

void CBasicPage::setDevList(CDeviceReads& reads)
{
    m_dev = reads.device();
    load(reads);
}

bool CBasicPage::enableIfRead(bool wasRead, const QString& failure)
{
    setEnabled(wasRead);
    if (!wasRead)
        showError(failure);
    return wasRead;
}

void CBasicPage::showError(const QString& text)
{
    // A box whose parent is a disabled page would be disabled too.
    showMessage(window(), CMsgDlg::Error, text, tr("Error"));
}

bool CBasicPage::refuse(const QString& text)
{
    showWarning(window(), text);
    return false;
}

void CBasicPage::addField(int row, int block, const QString& label, QWidget* field)
{
    QLabel* caption = FormGrid::addField(m_grid, row, block, label, field);
    caption->setToolTip(label);
    field->setAccessibleName(label);
    m_labels.insert(field, caption);
}

void CBasicPage::addRow(const QString& label, QWidget* field)
{
    addField(m_grid->count() == 0 ? 0 : m_grid->rowCount(), 0, label, field);
}

void CBasicPage::addWideRow(const QString& label, QWidget* field)
{
    addRow(label, field);
    m_grid->removeWidget(field);
    m_grid->addWidget(field, m_grid->rowCount() - 1, 1, 1, -1);
    field->setMaximumWidth(QWIDGETSIZE_MAX);
}

QWidget* CBasicPage::addRow(const QString& label, std::initializer_list<QWidget*> controls)
{
    auto* row = new QWidget;
    auto* layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(FormGrid::RowGap);
    for (QWidget* control : controls)
        layout->addWidget(control);
    layout->addStretch();
    addWideRow(label, row);
    return row;
}

void CBasicPage::setFieldsVisible(std::initializer_list<QWidget*> fields, bool visible)
{
    for (QWidget* field : fields) {
        field->setVisible(visible);
        m_labels.value(field)->setVisible(visible);
    }
}

void CBasicPage::setFieldsEnabled(std::initializer_list<QWidget*> fields, bool enabled)
{
    for (QWidget* field : fields) {
        field->setEnabled(enabled);
        m_labels.value(field)->setEnabled(enabled);
    }
}

QComboBox* CBasicPage::makeCombo(const char* name, const QStringList& entries)
{
    auto* combo = makeField<CustomBaseComboBox>(name);
    for (const QString& entry : entries)
        combo->addItem(entry, combo->count());
    connect(combo, &QComboBox::textHighlighted, &onShowTip);
    return combo;
}

CVTLineEdit* CBasicPage::makeEdit(const char* name)
{
    return makeField<CVTLineEdit>(name);
}

IpWidget* CBasicPage::makeAddress(const char* name)
{
    return makeField<IpWidget>(name);
}

QRadioButton* CBasicPage::makeRadio(const char* name, const QString& text)
{
    auto* radio = new QRadioButton(text);
    radio->setObjectName(name);
    radio->setToolTip(text);
    radio->setMinimumWidth(FormGrid::HalfFieldWidth);
    return radio;
}

uint CBasicPage::numberOf(CVTLineEdit* edit)
{
    edit->onEditEnd();
    return edit->text().toUInt();
}

#include "moc_CBasicPage.cpp"
