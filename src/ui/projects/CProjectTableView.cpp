/*
 * Gives each project row its operation buttons. btnAt() turns a horizontal mouse position into a
 * button id, which a click turns into a signal and a hover into a highlight with a hint. The base
 * view remembers the hovered button, and the icon and text colour are chosen by comparing with it.
 * Whatever is stored or compared there has to go through hoverId().
 */
#include "CProjectTableView.h"

#include "CProjectTableModel.h"
#include "widgets/CVTNoFocusDelegate.h"

namespace
{
/// What the view remembers of the button under the mouse: 0 means none, so ids move up by one.
int hoverId(int btnId)
{
    return btnId + 1;
}
} // namespace

CProjectTableView::CProjectTableView(QWidget* parent) : CVTTableView(parent)
{
    connect(this, &QAbstractItemView::entered, this, &CVTTableView::showToolTip);
}

QString CProjectTableView::btnIconPath(int row, int btnId)
{
    // The same test as in btnTextColor(), so a button's icon and text light up together.
    const bool isHovered = hoveredBtn(row) == hoverId(btnId);
    switch (btnId) {
    case CVTNoFocusDelegate::BtnEdit:
        return isHovered ? ":/images/edit_new_active.png" : ":/images/edit_new_inactive.png";
    case CVTNoFocusDelegate::BtnDelete:
        return isHovered ? ":/images/delete_active.png" : ":/images/delete_inactive.png";
    case CVTNoFocusDelegate::BtnSwitchProject:
        return isHovered ? ":/images/switch_project_active.png" : ":/images/switch_project_normal.png";
    default:
        return {};
    }
}

QString CProjectTableView::btnTextColor(int row, int btnId)
{
    return hoveredBtn(row) == hoverId(btnId) ? "#58A1F4" : QString();
}

int CProjectTableView::btnAt(int x, const QModelIndex& index) const
{
    // Counted from the left edge of the row's button area, with limits that belong to no button: 1
    // to 23 is edit, 33 to 55 delete, 57 to 87 switch. A distance of 28 hits nothing.
    const int distance = x - optRect(index.row()).left();
    if (index.column() != CProjectTableModel::OperationColumn)
        return -1;
    if (distance > 0 && distance < 24)
        return CVTNoFocusDelegate::BtnEdit;
    if (distance > 32 && distance < 56)
        return CVTNoFocusDelegate::BtnDelete;
    // The gap before the last button belongs to it.
    if (distance > 56 && distance < 88)
        return CVTNoFocusDelegate::BtnSwitchProject;
    return -1;
}

void CProjectTableView::btnPressed(int x, int, const QModelIndex& index)
{
    switch (btnAt(x, index)) {
    case CVTNoFocusDelegate::BtnEdit:
        emit sigEdit(index);
        break;
    case CVTNoFocusDelegate::BtnDelete:
        // Carries no row, unlike the other two: the receiver goes by the checked row.
        emit sigDelete();
        break;
    case CVTNoFocusDelegate::BtnSwitchProject:
        emit sigChange(index.row());
        break;
    default:
        break;
    }
}

void CProjectTableView::btnHovered(int x, int y, const QModelIndex& index)
{
    if (index.column() != CProjectTableModel::OperationColumn) {
        resetBtnHover();
        return;
    }
    if (!inBtnBand(x, y, index)) {
        update(index);
        return;
    }
    // Between two buttons this is -1, and no branch below sets a hover.
    const int button = btnAt(x, index);
    if (button == CVTNoFocusDelegate::BtnEdit)
        hoverBtn(hoverId(button), tr("Edit"), index);
    else if (button == CVTNoFocusDelegate::BtnDelete)
        hoverBtn(hoverId(button), tr("Delete"), index);
    else if (button == CVTNoFocusDelegate::BtnSwitchProject)
        hoverBtn(hoverId(button), tr("Switch Project"), index);
}

#include "moc_CProjectTableView.cpp"
