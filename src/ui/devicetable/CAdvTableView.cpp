#include "CAdvTableView.h"

#include "CAdvTableModel.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/StatusCell.h"

#include <QHeaderView>

namespace
{
constexpr int OperationColumn = 9;
constexpr int NotAddedState = 2; ///< CUIDeviceBean::m_nAddState
constexpr int ButtonCount = 3;
constexpr int NoButton = -1;

bool canBeAdded(const QModelIndex& index)
{
    const auto* rows = qobject_cast<const CVTTableModel*>(index.model());
    const CUIDeviceBean* dev = rows ? rows->device(index.row()) : nullptr;
    return dev && dev->m_nAddState == NotAddedState;
}

/// A row without "Add" leaves its place empty, so that the other buttons stand below each other.
class CAddButtonsDelegate : public CVTNoFocusDelegate
{
public:
    explicit CAddButtonsDelegate(QTableView* view) : CVTNoFocusDelegate(view, TABLE_DEVICE_LIST, view) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override
    {
        CVTNoFocusDelegate::paint(painter, option, index);
        if (index.column() == OperationColumn)
            drawButtons(painter, option.rect, index,
                        {canBeAdded(index) ? CAdvTableView::BtnAdd : NoButton,
                         CAdvTableView::BtnResetPassword, CAdvTableView::BtnWeb});
    }
};
} // namespace

CAdvTableView::CAdvTableView(QWidget* parent) : CVTTableView(parent)
{
    setItemDelegate(new CAddButtonsDelegate(this));
    setOperationBtnCount(ButtonCount);
    verticalHeader()->setDefaultSectionSize(StatusCell::RowHeight);
    connect(this, &QAbstractItemView::entered, this, &CAdvTableView::showToolTip);
}

QString CAdvTableView::btnIconPath(int row, int btnId)
{
    const bool isHovered = hoveredBtn(row) == btnId + 1;
    switch (btnId) {
    case BtnAdd:
        return isHovered ? ":/images/autosearch_add_active.png" : ":/images/autosearch_add_normal.png";
    case BtnResetPassword:
        return isHovered ? ":/images/resetpw_active.png" : ":/images/resetpw_normal.png";
    case BtnWeb:
        return isHovered ? ":/images/web_new_hover.png" : ":/images/web_new_normal.png";
    default:
        return {};
    }
}

QString CAdvTableView::btnTextColor(int row, int btnId)
{
    return btnId != NoButton && hoveredBtn(row) == btnId + 1 ? QStringLiteral("#58A1F4") : QString();
}

int CAdvTableView::buttonAt(int x, const QModelIndex& index) const
{
    const int distance = x - optRect(index.row()).left();
    if (distance > 0 && distance < 24 && canBeAdded(index))
        return BtnAdd;
    if (distance > 32 && distance < 56)
        return BtnResetPassword;
    return distance > 56 && distance < 88 ? BtnWeb : NoButton;
}

void CAdvTableView::btnPressed(int x, int, const QModelIndex& index)
{
    if (index.column() != OperationColumn)
        return;
    const int button = buttonAt(x, index);
    if (button == BtnAdd)
        emit sigAdds(index.row());
    else if (button == BtnResetPassword)
        emit sigResetPassword(index.row());
    else if (button == BtnWeb)
        emit sigRemote();
}

void CAdvTableView::btnHovered(int x, int y, const QModelIndex& index)
{
    if (index.column() != OperationColumn) {
        resetBtnHover();
        return;
    }
    if (!inBtnBand(x, y, index))
        return;
    const int button = buttonAt(x, index);
    const QString toolTip = button == BtnAdd             ? tr("Add")
                            : button == BtnResetPassword ? tr("Reset Password")
                            : button == BtnWeb           ? tr("Remote Web")
                                                         : QString();
    hoverBtn(button == NoButton ? hoveredBtn(index.row()) : button + 1, toolTip, index);
}

#include "moc_CAdvTableView.cpp"
