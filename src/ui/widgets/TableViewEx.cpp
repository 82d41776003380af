#include "TableViewEx.h"

namespace
{
constexpr int OperationColumn = 10;
enum Button { Configure = 1, RemoteWeb = 2 };
} // namespace

TableViewEx::TableViewEx(QWidget* parent) : CVTTableView(parent)
{
    setOperationBtnCount(2);
    setSortingEnabled(false);
    setSortIndicator(1);
}

QString TableViewEx::btnIconPath(int row, int btnId)
{
    const bool active = hoveredBtn(row) == btnId;
    if (btnId == Configure)
        return active ? QStringLiteral(":/images/dev_cfg_active.png")
                      : QStringLiteral(":/images/dev_cfg_inactive.png");
    if (btnId == RemoteWeb)
        return active ? QStringLiteral(":/images/dev_remote_active.png")
                      : QStringLiteral(":/images/dev_remote_inactive.png");
    return QString();
}

QString TableViewEx::btnTextColor(int, int)
{
    return QString();
}

void TableViewEx::btnPressed(int x, int, const QModelIndex& index)
{
    if (index.column() != OperationColumn)
        return;
    const int position = btnPositionAt(x, index);
    if (position == 0)
        emit sigOpenCfgDlg();
    else if (position == 1)
        emit sigRemote();
}

void TableViewEx::btnHovered(int x, int y, const QModelIndex& index)
{
    const bool inBand = index.column() == OperationColumn && inBtnBand(x, y, index);
    const int position = inBand ? btnPositionAt(x, index) : -1;
    if (position >= 0)
        hoverBtn(position == 0 ? Configure : RemoteWeb, QString(), index);
    else
        resetBtnHover();
}

#include "moc_TableViewEx.cpp"
