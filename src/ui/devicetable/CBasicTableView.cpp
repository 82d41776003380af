#include "CBasicTableView.h"

#include "CBasicTableModel.h"
#include "ColumnWidths.h"
#include "base/CCustomizedProduct.h"
#include "model/Codes.h"
#include "widgets/CVTNoFocusDelegate.h"

#include <QHeaderView>
#include <QToolTip>

namespace
{
using Column = CBasicTableModel::Column;

/// An operation of a row.
struct Operation {
    int button;
    const char* icon;
    const char* hoverIcon;
    const char* toolTip;
    void (CBasicTableView::*signal)();
};
const Operation Operations[] = {
    {CVTNoFocusDelegate::BtnDetails, ":/images/detail_new_normal.png", ":/images/detail_new_hover.png",
     QT_TRANSLATE_NOOP("CBasicTableView", "Details"), &CBasicTableView::sigDetails},
    {CVTNoFocusDelegate::BtnWeb, ":/images/web_new_normal.png", ":/images/web_new_hover.png",
     QT_TRANSLATE_NOOP("CBasicTableView", "Remote Web"), &CBasicTableView::sigRemote},
    {CVTNoFocusDelegate::BtnCloud, ":/images/cloud_new_normal.png", ":/images/cloud_new_hover.png",
     QT_TRANSLATE_NOOP("CBasicTableView", "Cloud Service"), &CBasicTableView::sigCloudServe},
    {CVTNoFocusDelegate::BtnEdit, ":/images/edit_new_inactive.png", ":/images/edit_new_active.png",
     QT_TRANSLATE_NOOP("CBasicTableView", "Edit"), &CBasicTableView::sigEdit},
    {CVTNoFocusDelegate::BtnPreview, ":/images/preview_new_inactive.png", ":/images/preview_new_active.png",
     QT_TRANSLATE_NOOP("CBasicTableView", "Preview Live Video"), &CBasicTableView::sigPreview},
};

const Operation* findOperation(int button)
{
    const auto* operation = std::find_if(std::begin(Operations), std::end(Operations),
                                         [=](const Operation& o) { return o.button == button; });
    return operation == std::end(Operations) ? nullptr : operation;
}

/// Where an operation takes clicks, from the first icon's left edge; wider than the icon, to be easy to hit.
struct Band {
    int button;
    int left;
    int right;
};

bool hasCloudService()
{
    return CCustomizedProduct::instance()->m_oProductInfo.m_nCloudService != 0;
}

/// The first band that holds a place has it.
QVector<Band> bands(int tableType)
{
    using Delegate = CVTNoFocusDelegate;
    if (tableType == TABLE_DEVICE_LIST && hasCloudService())
        return {{Delegate::BtnEdit, 0, 24},
                {Delegate::BtnDetails, 32, 56},
                {Delegate::BtnCloud, 56, 88},
                {Delegate::BtnWeb, 80, 120},
                {Delegate::BtnPreview, 104, 152}};
    if (tableType == TABLE_DEVICE_LIST)
        return {{Delegate::BtnEdit, 0, 24},
                {Delegate::BtnDetails, 32, 56},
                {Delegate::BtnWeb, 56, 88},
                {Delegate::BtnPreview, 80, 120}};
    if (tableType == TABLE_CONFIG_CENTRE && hasCloudService())
        return {{Delegate::BtnDetails, 0, 24}, {Delegate::BtnCloud, 32, 56}, {Delegate::BtnWeb, 56, 88}};
    if (tableType == TABLE_CONFIG_CENTRE)
        return {{Delegate::BtnDetails, 0, 24}, {Delegate::BtnWeb, 32, 56}};
    return {};
}

bool canPreview(const QModelIndex& index)
{
    const qint64 type = index.data(CVTTableModel::DeviceTypeRole).toLongLong();
    return index.data(CVTTableModel::LoginStateRole).toInt() == LOGIN_STATE_ONLINE && type >= DT_IPC_1 &&
           type <= DT_ZONE_STATION_5;
}
} // namespace

CBasicTableView::CBasicTableView(QWidget* parent)
    : CVTTableView(parent), m_columnWidths(new ColumnWidths(this))
{
    setHorizontalScrollMode(ScrollPerPixel);
    connect(this, &QAbstractItemView::entered, this, &CBasicTableView::showToolTip);
}

void CBasicTableView::setColumns(const CUICustomMadeBean& choice)
{
    ensurePolished(); // for the font
    using Width = ColumnWidths::Column;
    const auto whole = [](bool isShown) {
        return Width{180, 50, isShown, ColumnWidths::WholeContent, false};
    };
    const int operations = (m_tableType == TABLE_DEVICE_LIST ? 145 : 115) + (hasCloudService() ? 25 : 0);
    m_columnWidths->setColumns({{30, 30},
                                {260, 100, true, ColumnWidths::Content},
                                whole(true),
                                {200, 70, true, ColumnWidths::Content},
                                {260, 70, choice.m_bShowVersion, ColumnWidths::Content, false},
                                whole(choice.m_bShowMac),
                                {220, 80, choice.m_bShowSerialNo, ColumnWidths::Content, false},
                                whole(choice.m_bShowSubnetMask),
                                whole(choice.m_bShowGateway),
                                whole(choice.m_bShowPort),
                                {170, 130},
                                {operations, operations}});
}

QString CBasicTableView::btnIconPath(int row, int btnId)
{
    const Operation* operation = findOperation(btnId);
    if (!operation)
        return {};
    return hoveredBtn(row) == btnId + 1 ? operation->hoverIcon : operation->icon;
}

QString CBasicTableView::btnTextColor(int row, int btnId)
{
    return findOperation(btnId) && hoveredBtn(row) == btnId + 1 ? QStringLiteral("#58A1F4") : QString();
}

int CBasicTableView::operationAt(int x, int row) const
{
    const int distance = x - optRect(row).left();
    for (const Band& band : bands(m_tableType)) {
        if (distance > band.left && distance < band.right)
            return band.button;
    }
    return -1;
}

void CBasicTableView::btnPressed(int x, int, const QModelIndex& index)
{
    if (index.column() != Column::OperationColumn)
        return;
    const int button = operationAt(x, index.row());
    const Operation* operation = findOperation(button);
    if (operation && (button != CVTNoFocusDelegate::BtnPreview || canPreview(index)))
        emit(this->*operation->signal)();
}

void CBasicTableView::btnHovered(int x, int y, const QModelIndex& index)
{
    if (index.column() != Column::OperationColumn) {
        resetBtnHover();
        return;
    }
    if (bands(m_tableType).isEmpty() || !inBtnBand(x, y, index))
        return;
    const int button = operationAt(x, index.row());
    const Operation* operation = findOperation(button);
    const bool isOffered = operation && (button != CVTNoFocusDelegate::BtnPreview || canPreview(index));
    if (!isOffered)
        QToolTip::hideText();
    hoverBtn(operation ? button + 1 : hoveredBtn(index.row()), isOffered ? tr(operation->toolTip) : QString(),
             index);
}

#include "moc_CBasicTableView.cpp"
