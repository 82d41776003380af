#pragma once

#include "KavrixSDK.h"

#include <QWidget>

class CUIDeviceBean;
class QTableWidget;

/// The sub-page "Trigger Actions": what a motion alarm on a recorder's channel sets off.
class CMotionLinkWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CMotionLinkWgt(QWidget* parent = nullptr);

    /// Asks the logged-in recorder for its cameras and alarm outputs.
    void setLinkCfg(const CUIDeviceBean& dev, const KAVRIX_MOTION_LINKAGE_S& linkage);
    /// Writes the choices into the record that was loaded. Entries without a check box stay as they are.
    void getLinkCfg(KAVRIX_MOTION_LINKAGE_S* linkage) const;

private:
    enum Column { Conventional, AlarmOutput, Recording, ColumnCount };

    void addBox(int row, Column column, const QString& text, bool checked);
    bool isChecked(int row, Column column) const;
    QList<int> checkedOf(const QList<int>& ids, Column column) const;

    QTableWidget* const m_table;
    QWidget* m_lastBox = nullptr; ///< the Tab key goes from there to the next box that is added
    QList<int> m_outputs;         ///< by row
    QList<int> m_cameras;         ///< by row
};
