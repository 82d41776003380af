/*
 * Paints table cells in layers: the base class lays the ground, then comes one kind of content,
 * and a line along the bottom edge closes the row. The content is a status cell if the model has
 * one, otherwise a tree, address or button cell in some table types, and otherwise the cell's text
 * cut to fit. What to draw comes from the model's roles and, for buttons, from the view, which is
 * told where they lie. The ground depends on the check state in column 0, so a row looks the same
 * across its columns.
 */
#include "CVTNoFocusDelegate.h"

#include "CVTTableModel.h"
#include "CVTTableView.h"
#include "StatusCell.h"
#include "WidgetHelpers.h"
#include "base/CCustomizedProduct.h"
#include "model/CUIDeviceBean.h"

#include <QPainter>

namespace
{
constexpr int OperationColumn = 11;
constexpr int ProjectOperationColumn = 6;
constexpr int LevelIndent = 15;

const QColor CheckedGround("#EAEAEA");
const QColor RowLine("#D8D8D8");
const QColor MarkedVersion("#588DE8");

// Black stands in where the model gives no foreground.
QColor textColor(const QModelIndex& index)
{
    const QVariant color = index.data(Qt::ForegroundRole);
    return color.isValid() ? color.value<QBrush>().color() : QColor(Qt::black);
}

/// A channel's address breaks after its "_" where it doesn't fit. False for any other text.
bool paintChannelAddress(QPainter* painter, const QRect& place, const QModelIndex& index)
{
    // indexOf() gives -1 without a "_", so split is 0 and the caller draws the text as usual.
    // "NVR_3" has split 4 and is drawn as "NVR_" above "3".
    QString text = index.data(CVTTableModel::CellTextRole).toString();
    const int split = text.indexOf('_') + 1;
    if (split == 0 || painter->fontMetrics().horizontalAdvance(text) <= place.width())
        return false;
    painter->drawText(place, Qt::AlignLeft | Qt::AlignVCenter, text.insert(split, '\n'));
    return true;
}
} // namespace

// m_customPaint is settled here once from the table type, so other tables skip the checks for
// special cells and marked versions at each paint.
CVTNoFocusDelegate::CVTNoFocusDelegate(QTableView* view, int tableType, QObject* parent)
    : QStyledItemDelegate(parent), m_view(view), m_tableType(tableType),
      m_customPaint(tableType == TABLE_SOLUTION_CASE || tableType == TABLE_UPGRADE_DEVICE ||
                    tableType == TABLE_SOLUTION_DEVICE)
{
}

void CVTNoFocusDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                               const QModelIndex& index) const
{
    // The option is const, so a copy loses the focus flag; otherwise the style would draw a focus
    // frame around the current cell.
    QStyleOptionViewItem cell(option);
    cell.state &= ~QStyle::State_HasFocus;
    QStyledItemDelegate::paint(painter, cell, index);

    // The same painter goes on to other cells, so font and pen must be restored at the end.
    painter->save();
    QFont font = option.font;
    font.setPixelSize(12);
    painter->setFont(font);
    painter->setPen(textColor(index));
    // The order matters: a status cell rules out the others, and paintSpecialCell() runs only
    // without one. False from both means that the text is still to be drawn.
    const bool painted = paintStatusCell(painter, option.rect, index) ||
                         (m_customPaint && paintSpecialCell(painter, option.rect, index));
    if (!painted) {
        if (m_customPaint && isMarkedVersion(index))
            painter->setPen(MarkedVersion);
        drawText(painter, option.rect.adjusted(TextIndent, 0, 0, 0),
                 index.data(CVTTableModel::CellTextRole).toString());
    }
    // Drawn last so that no content covers it. bottomLeft() is the last pixel row inside the cell,
    // so the next row doesn't paint over it.
    painter->setPen(RowLine);
    painter->drawLine(option.rect.bottomLeft(), option.rect.bottomRight());
    painter->restore();
}

// The height of a status cell depends on the column's width, so rows need sizing again after that
// width changes.
QSize CVTNoFocusDelegate::sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const
{
    QSize size = QStyledItemDelegate::sizeHint(option, index);
    const QVariant status = index.data(CVTTableModel::StatusCellRole);
    if (status.isValid() && m_view)
        size.setHeight(
            status.value<StatusCell>().height(option.fontMetrics, m_view->columnWidth(index.column())));
    return size;
}

// The base class calls this while painting. Rows without a check state in column 0 keep the normal
// selection look. In the others the ground shows only the check: grey if checked, even when
// selected too, and a partly checked row counts as unchecked. The selected flag is dropped so that
// the style paints no highlight over it.
void CVTNoFocusDelegate::initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const
{
    QStyledItemDelegate::initStyleOption(option, index);
    const QVariant check = index.siblingAtColumn(0).data(Qt::CheckStateRole);
    if (!check.isValid())
        return;
    if (check.toInt() == Qt::Checked)
        option->backgroundBrush = CheckedGround;
    else if (option->backgroundBrush == Qt::NoBrush && option->state & QStyle::State_Selected)
        option->backgroundBrush = QColor(Qt::white); // the view has shaded the row already
    option->state &= ~QStyle::State_Selected;
}

// Tells which step to repeat: a failed download starts with the download, while failures in
// upload, preparation, login or upgrade need only the upgrade. -1 means that the status offers no
// retry.
int CVTNoFocusDelegate::retryButton(qint64 upgradeStatus)
{
    switch (upgradeStatus) {
    case OPERATE_STATUS_DOWNLOAD_FAILED:
    case OPERATE_STATUS_DOWNLOAD_FAILED_EX:
        return BtnRetryDownload;
    case OPERATE_STATUS_UPGRADE_FAILED:
    case OPERATE_STATUS_UPGRADE_PREPARE_FAILED:
    case OPERATE_STATUS_UPLOAD_FAILED:
    case OPERATE_STATUS_UPGRADE_FAILED_EX:
    case OPERATE_STATUS_UPGRADE_LOGIN_FAILED:
        return BtnRetryUpgrade;
    default:
        return -1;
    }
}

// The width is measured with the painter's current font, so that must be set before the call. Line
// breaks in the text count as spaces.
void CVTNoFocusDelegate::drawText(QPainter* painter, const QRect& rect, const QString& text)
{
    painter->drawText(rect, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine,
                      painter->fontMetrics().elidedText(text, Qt::ElideRight, rect.width()));
}

void CVTNoFocusDelegate::drawButtons(QPainter* painter, const QRect& cell, const QModelIndex& index,
                                     const QList<int>& buttons) const
{
    auto* tableView = qobject_cast<CVTTableView*>(m_view);
    if (!tableView)
        return;
    // The buttons start 10 pixels in from the cell's left edge. The view gets this same band, so
    // its idea of where the buttons are matches what is painted.
    const QRect band = cell.adjusted(10, 0, 0, 0);
    tableView->setOptRect(band, index);

    // Centres the buttons vertically, then moves them up by one pixel; each further button lies
    // BtnPitch to the right.
    QPoint position = band.topLeft() + QPoint(0, (band.height() - CVTTableView::BtnSize) / 2 - 1);
    for (int button : buttons) {
        const QString ground = tableView->btnTextColor(index.row(), button);
        // An empty colour name means that the icon has no ground of its own.
        if (!ground.isEmpty())
            painter->fillRect(QRect(position, QSize(CVTTableView::BtnSize, CVTTableView::BtnSize)),
                              QColor(ground));
        drawIcon(painter, position, tableView->btnIconPath(index.row(), button));
        position.rx() += CVTTableView::BtnPitch;
    }
}

// True means that the cell is finished; after false, paint() draws the cell's text as well. A
// retry cell therefore shows its text along with the button, and an address that fits is left to
// the normal text drawing.
bool CVTNoFocusDelegate::paintSpecialCell(QPainter* painter, const QRect& cell,
                                          const QModelIndex& index) const
{
    switch (m_tableType) {
    case TABLE_DEVICE_LIST:
    case TABLE_CONFIG_CENTRE:
    case TABLE_PROJECT:
        if (index.column() == (m_tableType == TABLE_PROJECT ? ProjectOperationColumn : OperationColumn))
            drawButtons(painter, cell, index, operationButtons(index));
        return false;
    case TABLE_UPGRADE_DEVICE:
    case TABLE_SOLUTION_DEVICE:
        switch (index.data(CVTTableModel::CellKindRole).toInt()) {
        case CellTree:
            paintTreeCell(painter, cell, index);
            return true;
        case CellAddress:
            return paintChannelAddress(painter, cell.adjusted(TextIndent, 0, 0, 0), index);
        case CellRetry:
            drawButtons(painter, cell, index, operationButtons(index));
            return false;
        default:
            return false;
        }
    default:
        return false;
    }
}

void CVTNoFocusDelegate::paintTreeCell(QPainter* painter, const QRect& cell, const QModelIndex& index) const
{
    // Level 2 indents by 30 pixels: in a cell 40 high the icon lies 27 from the left and 8 from
    // the top. The text's indent doesn't depend on the icon, so rows of one level line up with or
    // without it.
    const int indent = LevelIndent * index.data(CVTTableModel::LevelRole).toInt();
    const int state = index.data(CVTTableModel::ExpandStateRole).toInt();
    if (state == 1 || state == 2)
        drawIcon(painter, {cell.left() + indent - 3, cell.top() + (cell.height() - 24) / 2},
                 state == 1 ? ":/images/tree_unfold.png" : ":/images/tree_fold.png");
    drawText(painter, cell.adjusted(indent + TextIndent, 0, 0, 0),
             index.data(CVTTableModel::CellTextRole).toString());
}

bool CVTNoFocusDelegate::paintStatusCell(QPainter* painter, const QRect& cell, const QModelIndex& index)
{
    const QVariant status = index.data(CVTTableModel::StatusCellRole);
    if (status.isValid())
        status.value<StatusCell>().paint(painter, cell);
    return status.isValid();
}

// The order of the list is the order from left to right in drawButtons().
QList<int> CVTNoFocusDelegate::operationButtons(const QModelIndex& index) const
{
    if (m_tableType == TABLE_PROJECT)
        return {BtnEdit, BtnDelete, BtnSwitchProject};

    if (m_tableType == TABLE_UPGRADE_DEVICE || m_tableType == TABLE_SOLUTION_DEVICE) {
        // An index from another model, such as a proxy, or a row without a device gives no button.
        const auto* model = qobject_cast<const CVTTableModel*>(index.model());
        const CUIDeviceBean* dev = model ? model->device(index.row()) : nullptr;
        const int button = dev ? retryButton(dev->m_enUpgradeStatus) : -1;
        return button < 0 ? QList<int>() : QList<int>{button};
    }

    QList<int> buttons{BtnDetails};
    if (m_tableType == TABLE_DEVICE_LIST)
        buttons.prepend(BtnEdit);
    if (CCustomizedProduct::instance()->m_oProductInfo.m_nCloudService != 0)
        buttons.append(BtnCloud);
    buttons.append(BtnWeb);
    // The range test relies on the order of the device type values. An online device within it
    // gets, in the device list with cloud service on, Edit, Details, Cloud, Web and Preview.
    const int type = index.data(CVTTableModel::DeviceTypeRole).toInt();
    if (m_tableType == TABLE_DEVICE_LIST && type >= DT_IPC_1 && type <= DT_ZONE_STATION_5 &&
        index.data(CVTTableModel::LoginStateRole).toInt() == LOGIN_STATE_ONLINE)
        buttons.append(BtnPreview);
    return buttons;
}

// Column 3 follows the minimum mark and column 4 the maximum mark, in the solution case table
// alone. A row without a device is never marked.
bool CVTNoFocusDelegate::isMarkedVersion(const QModelIndex& index) const
{
    const auto* model = qobject_cast<const CVTTableModel*>(index.model());
    const CUIDeviceBean* dev =
        m_tableType == TABLE_SOLUTION_CASE && model ? model->device(index.row()) : nullptr;
    return dev && ((index.column() == 3 && dev->m_oCaseVerInfo.m_bMinMark) ||
                   (index.column() == 4 && dev->m_oCaseVerInfo.m_bMaxMark));
}

#include "moc_CVTNoFocusDelegate.cpp"
