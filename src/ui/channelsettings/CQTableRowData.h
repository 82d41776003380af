#pragma once

#include "configure/ImageRules.h"
#include "configure/SceneSchedule.h"

#include <QObject>

class CCustomButton;
class CCustomQCheckBox;
class CCustomRangeEdit;
class CCustomSceneContent;
class CTimeEditPack;
class QTableWidget;

/// One scene template as a row of the schedule. The table owns the row and its cells.
class CQTableRowData : public QObject
{
    Q_OBJECT

public:
    enum Column { Check, Number, Scene, Schedule, Illumination, Elevation, Operation, ColumnCount };

    CQTableRowData(int index, QTableWidget* table);

    void fillSceneTypes(const ImageRules::Choices& types);
    void setRow(const SceneSchedule::Row& row);
    SceneSchedule::Row row() const;

    /// Marks the row as the one in use, of which only the type can be changed.
    void setInUse(bool inUse);
    bool isInUse() const { return m_inUse; }
    bool isTicked() const;
    void setTicked(bool ticked);

signals:
    void sigBtnClicked(int index);

public slots:
    void onRowPressed();

private:
    CCustomQCheckBox* m_check;
    CCustomSceneContent* m_content;
    CTimeEditPack* m_times;
    CCustomRangeEdit* m_illumination;
    CCustomRangeEdit* m_elevation;
    CCustomButton* m_operation;
    bool m_inUse = false;
};
