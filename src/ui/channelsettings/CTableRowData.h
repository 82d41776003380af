#pragma once

#include "configure/OsdRules.h"

#include <QObject>

class CCustomComboBox;
class CCustomOSDContent;
class CCustomQCheckBox;
class QTableWidget;

/// One content of the on-screen display as a row of its table. The table owns the cells.
class CTableRowData : public QObject
{
    Q_OBJECT

public:
    enum Column { Check, Number, Area, Content, ColumnCount };

    /// Puts its cells into that row of the table.
    CTableRowData(int index, QTableWidget* table);

    // These three report no change of content.
    void setAreaCount(int count);
    void setContentTypes(const QList<uint32_t>& types);
    void setRow(const OsdRules::Row& row);

    /// Empties both selectors, without a report.
    void clearSelectors();
    void setSelectorsEnabled(bool enabled);

    OsdRules::Row row() const;
    /// The row for a save. It is unchecked first when it has no area or no content.
    OsdRules::Row collect();
    bool hasText() const;
    /// Doesn't select the row.
    void setChecked(bool checked);
    /// Where the Tab key stops, from left to right.
    QList<QWidget*> tabStops() const;

signals:
    void sigSelectRow(int index);
    void sigContentChanged();
    void sigAreaIDChanged(int index);
    void sigShowPicArea(bool show);

public slots:
    void onRowPressed();
    void slotCheckBoxClicked();

private:
    const int m_index;
    CCustomQCheckBox* const m_check;
    CCustomComboBox* const m_area;
    CCustomOSDContent* const m_content;
};
