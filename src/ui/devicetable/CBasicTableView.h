#pragma once

#include "model/Records.h"
#include "widgets/CVTTableView.h"
#include "widgets/TableType.h"

class ColumnWidths;

/// The table of devices: its last column offers operations as icons, one signal each. The row that was
/// clicked is the current one then.
class CBasicTableView : public CVTTableView
{
    Q_OBJECT

public:
    explicit CBasicTableView(QWidget* parent = nullptr);

    /// The configuration centre offers fewer operations than the device list.
    void setTableType(int tableType) { m_tableType = tableType; }
    /// Shows the chosen columns beside those that are always there. They share the table's width so that
    /// addresses and operations are never cut. Call it after the header and the model are set.
    void setColumns(const CUICustomMadeBean& choice);

    QString btnIconPath(int row, int btnId) override;
    QString btnTextColor(int row, int btnId) override;

signals:
    void sigEdit();
    void sigDetails();
    void sigRemote();
    void sigCloudServe();
    void sigPreview();

protected:
    void btnPressed(int x, int y, const QModelIndex& index) override;
    void btnHovered(int x, int y, const QModelIndex& index) override;

private:
    /// The operation whose icon is at x; -1 beside them all.
    int operationAt(int x, int row) const;

    int m_tableType = TABLE_DEVICE_LIST;
    ColumnWidths* m_columnWidths;
};
