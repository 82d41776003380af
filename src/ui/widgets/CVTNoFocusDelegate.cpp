#include "CVTNoFocusDelegate.h"

#include "CVTTableModel.h"
#include "CVTTableView.h"
#include "WidgetHelpers.h"
#include "base/CCustomizedProduct.h"
#include "model/StatusText.h"

#include <QApplication>
#include <QPainter>

namespace
{
constexpr int OperationColumn = 11;
constexpr int ProjectOperationColumn = 6;
constexpr int TextIndent = 20;
constexpr int LevelIndent = 15;

const QColor RowLine("#D8D8D8");
const QColor Failed("#FF4D4F");
const QColor FailReason("#99000000");
const QColor Succeeded("#52C41A");
const QColor MarkedVersion("#588DE8");
const QColor TreeBox("#999999");

bool isRunning(qint64 status)
{
    return status == OPERATE_STATUS_UPGRADE_PREPARING || status == OPERATE_STATUS_UPLOADING ||
           status == OPERATE_STATUS_UPGRADING || status == OPERATE_STATUS_CHN_UPGRADING;
}

QColor textColor(const QModelIndex& index)
{
    const QVariant color = index.data(Qt::ForegroundRole);
    return color.isValid() ? color.value<QBrush>().color() : QColor(Qt::black);
}
} // namespace

CVTNoFocusDelegate::CVTNoFocusDelegate(QTableView* view, int tableType, QObject* parent)
    : QStyledItemDelegate(parent), m_view(view), m_tableType(tableType),
      m_customPaint(tableType == TABLE_SOLUTION_CASE || tableType == TABLE_UPGRADE_DEVICE ||
                    tableType == TABLE_SOLUTION_DEVICE)
{
}

void CVTNoFocusDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                               const QModelIndex& index) const
{
    QStyleOptionViewItem cell(option);
    cell.state &= ~QStyle::State_HasFocus;
    QStyledItemDelegate::paint(painter, cell, index);

    painter->save();
    QFont font = option.font;
    font.setPixelSize(12);
    painter->setFont(font);
    painter->setPen(textColor(index));
    if (!m_customPaint || !paintSpecialCell(painter, option.rect, index)) {
        if (m_customPaint && isMarkedVersion(index))
            painter->setPen(MarkedVersion);
        drawText(painter, option.rect.adjusted(TextIndent, 0, 0, 0),
                 index.data(CVTTableModel::CellTextRole).toString());
    }
    painter->setPen(RowLine);
    painter->drawLine(option.rect.bottomLeft(), option.rect.bottomRight());
    painter->restore();
}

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
    const QRect band = cell.adjusted(10, 0, 0, 0);
    tableView->setOptRect(band, index);

    QPoint position = band.topLeft() + QPoint(0, 11);
    for (int button : buttons) {
        const QString ground = tableView->btnTextColor(index.row(), button);
        if (!ground.isEmpty())
            painter->fillRect(QRect(position, QSize(CVTTableView::BtnSize, CVTTableView::BtnSize)),
                              QColor(ground));
        drawIcon(painter, position, tableView->btnIconPath(index.row(), button));
        position.rx() += CVTTableView::BtnPitch;
    }
}

bool CVTNoFocusDelegate::paintSpecialCell(QPainter* painter, const QRect& cell,
                                          const QModelIndex& index) const
{
    switch (m_tableType) {
    case TABLE_DEVICE_LIST:
    case TABLE_CONFIG_CENTRE:
    case TABLE_PROJECT:
        if (index.column() == (m_tableType == TABLE_PROJECT ? ProjectOperationColumn : OperationColumn))
            drawButtons(painter, cell, index, operationButtons(index));
        else if (auto* tableView = qobject_cast<CVTTableView*>(m_view))
            tableView->setRowMark(-1, index);
        return false;
    case TABLE_UPGRADE_DEVICE:
    case TABLE_SOLUTION_DEVICE:
        switch (index.data(CVTTableModel::CellKindRole).toInt()) {
        case CellTree:
            paintTreeCell(painter, cell, index);
            return true;
        case CellRetry:
            drawButtons(painter, cell, index, operationButtons(index));
            return false;
        case CellStatus:
            return (m_tableType == TABLE_SOLUTION_DEVICE && paintProgressCell(painter, cell, index)) ||
                   paintStatusCell(painter, cell, index);
        default:
            return false;
        }
    default:
        return false;
    }
}

void CVTNoFocusDelegate::paintTreeCell(QPainter* painter, const QRect& cell, const QModelIndex& index) const
{
    const int indent = LevelIndent * index.data(CVTTableModel::LevelRole).toInt();
    const int state = index.data(CVTTableModel::ExpandStateRole).toInt();
    if (state == 1 || state == 2) {
        const QRect box(cell.left() + indent + 5, cell.top() + (cell.height() - 10) / 2, 10, 10);
        const QPen textPen = painter->pen();
        painter->setPen(TreeBox);
        painter->drawRect(box.adjusted(0, 0, -1, -1));
        painter->drawLine(box.left() + 2, box.top() + 5, box.right() - 1, box.top() + 5);
        if (state == 1)
            painter->drawLine(box.left() + 5, box.top() + 2, box.left() + 5, box.top() + 8);
        painter->setPen(textPen);
    }
    drawText(painter, cell.adjusted(indent + TextIndent, 0, 0, 0),
             index.data(CVTTableModel::CellTextRole).toString());
}

bool CVTNoFocusDelegate::paintProgressCell(QPainter* painter, const QRect& cell,
                                           const QModelIndex& index) const
{
    const int packed = index.data(CVTTableModel::CellTextRole).toInt();
    CUIDeviceBean dev;
    dev.m_enUpgradeStatus = packed >> 16 & 0xFF;
    dev.m_lUpgChnNo = packed >> 8 & 0xFF;
    if (!isRunning(dev.m_enUpgradeStatus))
        return false;

    const QRect textRect(QPoint(cell.left() + TextIndent, cell.top() - 20),
                         QPoint(cell.left() + TextIndent + 99, cell.bottom()));
    const QString text = upgradeProgressText(dev);
    painter->drawText(textRect, Qt::AlignCenter | Qt::TextSingleLine,
                      painter->fontMetrics().elidedText(text, Qt::ElideRight, textRect.width()));

    QStyleOptionProgressBar bar;
    bar.rect = QRect(cell.left() + TextIndent, cell.top() + cell.height() / 2 + 6, 90, 10);
    bar.palette = QApplication::palette();
    bar.fontMetrics = painter->fontMetrics();
    bar.state = QStyle::State_Enabled | QStyle::State_Horizontal;
    bar.maximum = 100;
    bar.progress = packed & 0xFF;
    bar.text = QString::number(bar.progress) + '%';
    bar.textVisible = true;
    bar.textAlignment = Qt::AlignCenter;
    QApplication::style()->drawControl(QStyle::CE_ProgressBar, &bar, painter);
    return true;
}

bool CVTNoFocusDelegate::paintStatusCell(QPainter* painter, const QRect& cell, const QModelIndex& index) const
{
    const auto* model = qobject_cast<const CVTTableModel*>(index.model());
    const CUIDeviceBean* dev = model ? model->device(index.row()) : nullptr;
    if (!dev)
        return false;
    const QString text = index.data(CVTTableModel::CellTextRole).toString();
    const qint64 status = dev->m_enUpgradeStatus;

    if (status == OPERATE_STATUS_UPGRADE_SUCCEED || status == OPERATE_STATUS_DOWNLOAD_SUCCEED) {
        drawIcon(painter, cell.topLeft() + QPoint(10, 11), ":/images/ugd_status_success.png");
        painter->setPen(Succeeded);
        drawText(painter, {cell.left() + 35, cell.top() + 7, cell.width() - 35, 35}, text);
        return true;
    }
    // 42 has no name of its own: the solution table alone counts it among the failures.
    if (retryButton(status) < 0 && !(status == 42 && m_tableType == TABLE_SOLUTION_DEVICE))
        return false;
    drawIcon(painter, cell.topLeft() + QPoint(10, 4), ":/images/ugd_status_failed.png");
    painter->setPen(Failed);
    drawText(painter, {cell.left() + 35, cell.top() + 4, cell.width() - 35, 24}, text);
    painter->setPen(FailReason);
    drawText(painter, {cell.left() + 18, cell.top() + 24, cell.width() - 18, 24},
             upgradeFailReasonText(*dev));
    return true;
}

QList<int> CVTNoFocusDelegate::operationButtons(const QModelIndex& index) const
{
    if (m_tableType == TABLE_PROJECT)
        return {BtnEdit, BtnDelete, BtnSwitchProject};

    if (m_tableType == TABLE_UPGRADE_DEVICE || m_tableType == TABLE_SOLUTION_DEVICE) {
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
    const int type = index.data(CVTTableModel::DeviceTypeRole).toInt();
    if (m_tableType == TABLE_DEVICE_LIST && type >= DT_IPC_1 && type <= DT_ZONE_STATION_5 &&
        index.data(CVTTableModel::LoginStateRole).toInt() == LOGIN_STATE_ONLINE)
        buttons.append(BtnPreview);
    return buttons;
}

bool CVTNoFocusDelegate::isMarkedVersion(const QModelIndex& index) const
{
    const auto* model = qobject_cast<const CVTTableModel*>(index.model());
    const CUIDeviceBean* dev =
        m_tableType == TABLE_SOLUTION_CASE && model ? model->device(index.row()) : nullptr;
    return dev && ((index.column() == 3 && dev->m_oCaseVerInfo.m_bMinMark) ||
                   (index.column() == 4 && dev->m_oCaseVerInfo.m_bMaxMark));
}

#include "moc_CVTNoFocusDelegate.cpp"
