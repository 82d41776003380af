#include "CQTableRowData.h"

#include "CCustomSceneContent.h"
#include "CCustomTimeEdt.h"
#include "SceneCells.h"

#include <QCheckBox>
#include <QRadioButton>
#include <QTableWidget>

CQTableRowData::CQTableRowData(int index, QTableWidget* table)
    : QObject(table), m_check(new CCustomQCheckBox), m_content(new CCustomSceneContent),
      m_times(new CTimeEditPack), m_illumination(new CCustomRangeEdit(100)),
      m_elevation(new CCustomRangeEdit(90)), m_operation(new CCustomButton(index))
{
    auto* number = new CCustomLabel(QString::number(index + 1));
    m_illumination->setToolTip(tr("Integer[0~100]"));
    m_elevation->setToolTip(tr("Integer[0~90]"));
    QWidget* const cells[ColumnCount] = {m_check,        number,      m_content,  m_times,
                                         m_illumination, m_elevation, m_operation};
    for (int column = 0; column < ColumnCount; ++column)
        table->setCellWidget(index, column, cells[column]);

    connect(number, &CCustomLabel::pressed, this, &CQTableRowData::onRowPressed);
    connect(m_operation, &CCustomButton::sigBtnClicked, this, &CQTableRowData::sigBtnClicked);
}

void CQTableRowData::fillSceneTypes(const ImageRules::Choices& types)
{
    m_content->fillSceneTypes(types);
}

void CQTableRowData::setRow(const SceneSchedule::Row& row)
{
    const auto orMidnight = [](QTime time) { return time.isValid() ? time : QTime(0, 0); };
    setTicked(row.enabled);
    m_content->setScene(row.type.value_or(-1), row.customName);
    m_times->start->setTime(orMidnight(row.start));
    m_times->end->setTime(orMidnight(row.end));
    m_illumination->setRange(row.illumination);
    m_elevation->setRange(row.elevation);
}

SceneSchedule::Row CQTableRowData::row() const
{
    return {isTicked(),           m_content->type(),       m_content->customName(), m_times->start->time(),
            m_times->end->time(), m_illumination->range(), m_elevation->range()};
}

void CQTableRowData::setInUse(bool inUse)
{
    m_inUse = inUse;
    m_operation->button->setChecked(inUse);
    for (QWidget* cell : std::initializer_list<QWidget*>{m_check, m_times, m_illumination, m_elevation})
        cell->setEnabled(!inUse);
}

bool CQTableRowData::isTicked() const
{
    return m_check->box->isChecked();
}

void CQTableRowData::setTicked(bool ticked)
{
    m_check->box->setChecked(ticked);
}

void CQTableRowData::onRowPressed()
{
    setTicked(true);
}

#include "moc_CQTableRowData.cpp"
