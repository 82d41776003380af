#pragma once

#include "solution/DeviceTree.h"
#include "widgets/CVTTableView.h"
#include "widgets/TableType.h"

class CSolutionDevTableModel;

/// The tree of devices and channels on the solution page, and without ranges and retry buttons in a check for
/// updates. The tree belongs to the owner, who calls refreshDevList() after a change. Whether a row is open
/// is kept there too.
class CSolutionDevTableView : public CVTTableView
{
    Q_OBJECT

public:
    explicit CSolutionDevTableView(QWidget* parent = nullptr);

    /// Call it once, first of all, with TABLE_SOLUTION_DEVICE or TABLE_UPGRADE_DEVICE.
    void initModel(DeviceTree* devChnMap, int tableKind);
    int getTableKind() const { return m_nTableKind; }
    /// Shows the rows that are not below a closed one and have the keyword.
    void refreshDevList(const QString& keyword);
    void setAllExpanded(bool expanded);
    void clearChecked();

    /// The top level and the devices of the platforms, shown or not.
    QList<CUIDeviceBean> getAllDevList() const;
    /// The checked rows among those that are shown: the top level first.
    QList<CUIDeviceBean> getCheckedDevList() const;
    bool getRowDev(int row, CUIDeviceBean& out) const;

    QString btnIconPath(int row, int btnId) override;
    QString btnTextColor(int row, int btnId) override;

public slots:
    /// Opens or closes the row.
    void soltExpandRow(int row);

signals:
    void sigExpandRow(int row);
    void sigReDownload(int row);
    void sigReUpgrade(int row);
    /// On the solution page the owner may take rows out before they are shown.
    void sigGetFilterDevList(QList<CUIDeviceBean>& rows);

protected:
    void btnPressed(int x, int y, const QModelIndex& index) override;
    void btnHovered(int x, int y, const QModelIndex& index) override;

    /// A press on an expander leaves the checks as they are.
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    /// Right opens the current row, Left closes it.
    void keyPressEvent(QKeyEvent* event) override;

private:
    void shareColumns();
    void appendRows(const QStringList& key, const QString& keyword, QList<CUIDeviceBean>& rows) const;
    bool pressExpander(const QMouseEvent* event);
    /// The retry button at that place; -1 for none.
    int buttonAt(int x, const QModelIndex& index) const;

    int m_nTableKind = TABLE_SOLUTION_DEVICE;
    QList<CUIDeviceBean> m_lstShowDev;
    DeviceTree* m_pDevChnMap = nullptr;
    CSolutionDevTableModel* m_model = nullptr;
    QString m_strKeyword;
    bool m_isOnExpander = false; ///< the mouse went down on one
};
