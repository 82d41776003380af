#include "CTableRowData.h"

#include "CCustomOSDContent.h"
#include "SceneCells.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QTableWidget>

CTableRowData::CTableRowData(int index, QTableWidget* table)
    : m_index(index), m_check(new CCustomQCheckBox), m_area(new CCustomComboBox("oAreaCbo")),
      m_content(new CCustomOSDContent)
{
    auto* number = new CCustomLabel(QString::number(index + 1));
    auto* areaCell = new QWidget;
    auto* layout = new QHBoxLayout(areaCell);
    layout->setContentsMargins(4, 0, 8, 0);
    layout->addWidget(m_area);
    table->setCellWidget(index, Check, m_check);
    table->setCellWidget(index, Number, number);
    table->setCellWidget(index, Area, areaCell);
    table->setCellWidget(index, Content, m_content);

    connect(number, &CCustomLabel::pressed, this, &CTableRowData::onRowPressed);
    connect(m_check, &CCustomQCheckBox::sigStateChanged, this, [this] { emit sigSelectRow(m_index); });
    connect(m_check, &CCustomQCheckBox::sigClicked, this, &CTableRowData::slotCheckBoxClicked);
    connect(m_area, &CCustomComboBox::pressed, this, &CTableRowData::onRowPressed);
    connect(m_area, qOverload<int>(&QComboBox::currentIndexChanged), this,
            [this] { emit sigAreaIDChanged(m_index); });
    connect(m_content, &CCustomOSDContent::sigContentPressed, this, &CTableRowData::onRowPressed);
    connect(m_content, &CCustomOSDContent::sigCmbPressed, this, &CTableRowData::onRowPressed);
    connect(m_content, &CCustomOSDContent::sigContentEdited, this, &CTableRowData::sigContentChanged);
    connect(m_content, &CCustomOSDContent::sigCmbChanged, this, &CTableRowData::sigContentChanged);
    connect(m_content, &CCustomOSDContent::sigPicTransEdited, this, &CTableRowData::sigContentChanged);
    connect(m_content, &CCustomOSDContent::sigShowPicArea, this, &CTableRowData::sigShowPicArea);
}

void CTableRowData::setAreaCount(int count)
{
    const QSignalBlocker noChange(m_area);
    m_area->clear();
    for (int area = 0; area < count; ++area)
        m_area->addItem(tr("Area%1").arg(area + 1), area);
}

void CTableRowData::setContentTypes(const QList<uint32_t>& types)
{
    m_content->setContentTypes(types);
}

void CTableRowData::setRow(const OsdRules::Row& row)
{
    const QSignalBlocker noChange(m_area);
    setChecked(row.checked);
    m_area->setCurrentIndex(row.area);
    m_content->setContent(row.type, row.text);
    setSelectorsEnabled(!row.locked);
}

void CTableRowData::clearSelectors()
{
    setAreaCount(0);
    setContentTypes({});
    m_content->setContent(OsdRules::NoContent, {});
}

void CTableRowData::setSelectorsEnabled(bool enabled)
{
    m_area->setEnabled(enabled);
    m_content->typeCombo->setEnabled(enabled);
}

OsdRules::Row CTableRowData::row() const
{
    return {m_check->box->isChecked(), m_area->currentIndex(), m_content->type(), m_content->text()};
}

OsdRules::Row CTableRowData::collect()
{
    if (!OsdRules::isComplete(row()))
        setChecked(false);
    if (m_check->box->isChecked())
        m_content->tidyTransparency();
    return row();
}

bool CTableRowData::hasText() const
{
    return !m_content->typeCombo->currentText().isEmpty();
}

void CTableRowData::setChecked(bool checked)
{
    const QSignalBlocker noSelection(m_check);
    m_check->box->setChecked(checked);
}

QList<QWidget*> CTableRowData::tabStops() const
{
    return {m_check->box, m_area, m_content->typeCombo, m_content->transparencyEdit};
}

void CTableRowData::onRowPressed()
{
    setChecked(true);
    emit sigSelectRow(m_index);
    emit sigShowPicArea(m_content->type() == OsdRules::Picture);
}

void CTableRowData::slotCheckBoxClicked()
{
    if (hasText())
        emit sigContentChanged();
}

#include "moc_CTableRowData.cpp"
