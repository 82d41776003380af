#include "CMtnTableView.h"

#include "CMtnTableModel.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/StatusCell.h"

#include <QHeaderView>

namespace
{

struct RowButton {
    int id;
    int left, right; ///< from the start of the band; the edges themselves don't count
    const char* image;
    const char* toolTip;
    void (CMtnTableView::*signal)();
};

const RowButton RowButtons[] = {
    {CMtnTableView::BtnDetails, 0, 24, "detail", QT_TRANSLATE_NOOP("CMtnTableView", "Details"),
     &CMtnTableView::sigDetails},
    {CMtnTableView::BtnMaintenance, 32, 56, "maintain", QT_TRANSLATE_NOOP("CMtnTableView", "Maintenance"),
     &CMtnTableView::sigDevmtnDlg},
    {CMtnTableView::BtnRestart, 56, 88, "restart", QT_TRANSLATE_NOOP("CMtnTableView", "Restart"),
     &CMtnTableView::sigRestart},
    {CMtnTableView::BtnCloud, 80, 120, "cloud", QT_TRANSLATE_NOOP("CMtnTableView", "Cloud Service"),
     &CMtnTableView::sigCloudServe},
};

const RowButton* buttonAt(int distance)
{
    for (const RowButton& button : RowButtons) {
        if (distance > button.left && distance < button.right)
            return &button;
    }
    return nullptr;
}

class CButtonsDelegate : public CVTNoFocusDelegate
{
public:
    explicit CButtonsDelegate(QTableView* view) : CVTNoFocusDelegate(view, TABLE_DEVICE_LIST, view) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override
    {
        CVTNoFocusDelegate::paint(painter, option, index);
        if (index.column() != CMtnTableModel::OperationColumn)
            return;
        QList<int> ids;
        for (const RowButton& button : RowButtons)
            ids << button.id;
        drawButtons(painter, option.rect, index, ids);
    }
};

} // namespace

CMtnTableView::CMtnTableView(QWidget* parent) : CVTTableView(parent)
{
    setItemDelegate(new CButtonsDelegate(this));
    setOperationBtnCount(int(std::size(RowButtons)));
    verticalHeader()->setDefaultSectionSize(StatusCell::RowHeight);
    connect(this, &QAbstractItemView::entered, this, &CMtnTableView::showToolTip);
}

QString CMtnTableView::btnIconPath(int row, int btnId)
{
    for (const RowButton& button : RowButtons) {
        if (button.id == btnId)
            return QStringLiteral(":/images/%1_%2.png")
                .arg(button.image, hoveredBtn(row) == btnId + 1 ? "active" : "inactive");
    }
    return {};
}

void CMtnTableView::btnPressed(int x, int, const QModelIndex& index)
{
    const RowButton* button = buttonAt(x - optRect(index.row()).left());
    if (button && index.column() == CMtnTableModel::OperationColumn)
        emit(this->*button->signal)();
}

void CMtnTableView::btnHovered(int x, int y, const QModelIndex& index)
{
    const RowButton* button = buttonAt(x - optRect(index.row()).left());
    if (button && index.column() == CMtnTableModel::OperationColumn && inBtnBand(x, y, index))
        hoverBtn(button->id + 1, tr(button->toolTip), index);
    else
        resetBtnHover();
}

#include "moc_CMtnTableView.cpp"
