#include "CSolutionDevTableView.h"

#include "CSolutionDevTableModel.h"
#include "devicetable/ColumnWidths.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CTooltipHeaderView.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/StatusCell.h"

#include <QMouseEvent>

#include <algorithm>

using Model = CSolutionDevTableModel;
using Delegate = CVTNoFocusDelegate;

static constexpr int LevelIndent = 15;
static constexpr int ExpanderLeft = 5;
static constexpr int ExpanderRight = 15;
static constexpr int TwoLineHeader = 44;

CSolutionDevTableView::CSolutionDevTableView(QWidget* parent) : CVTTableView(parent)
{
    setHorizontalHeader(new CTooltipHeaderView(Qt::Horizontal, this));
    setSortingEnabled(false);
    horizontalHeader()->setMinimumSectionSize(24);
    verticalHeader()->setDefaultSectionSize(StatusCell::RowHeight);
    setOperationBtnCount(1);
    connect(this, &QAbstractItemView::entered, this, &CSolutionDevTableView::showToolTip);
    connect(this, &CSolutionDevTableView::sigExpandRow, this, &CSolutionDevTableView::soltExpandRow);
}

void CSolutionDevTableView::initModel(DeviceTree* devChnMap, int tableKind)
{
    m_pDevChnMap = devChnMap;
    m_nTableKind = tableKind;
    m_model = static_cast<Model*>(
        CTableModelFactory::getInstance()->createTableModel(TABLE_SOLUTION_DEVICE, this, &m_lstShowDev));
    m_model->setParent(this);
    if (tableKind == TABLE_UPGRADE_DEVICE) {
        m_model->setColumnList({Model::CheckColumn, Model::NameColumn, Model::IpColumn, Model::ModelColumn,
                                Model::VersionColumn, Model::TargetColumn, Model::StatusColumn});
    }
    setModel(m_model);
    setItemDelegate(new Delegate(this, tableKind, this));
    shareColumns();

    connect(this, &QAbstractItemView::entered, m_model,
            [this](const QModelIndex& cell) { m_model->setHoverRow(cell.row()); });
    connect(horizontalHeader(), &QHeaderView::sectionPressed, m_model, [this](int section) {
        if (section == Model::CheckColumn)
            m_model->checkAll();
    });
}

void CSolutionDevTableView::shareColumns()
{
    using Column = ColumnWidths::Column;
    const auto fitted = [](int least, int most) {
        return Column{most, least, true, ColumnWidths::Content, false};
    };
    const auto fixed = [](int width) { return Column{width, width, true, ColumnWidths::Given, false}; };
    auto* const widths = new ColumnWidths(this);
    if (m_nTableKind == TABLE_UPGRADE_DEVICE) {
        widths->setColumns({fixed(30), fitted(168, 260), fitted(168, 200), fitted(116, 200), fitted(116, 260),
                            fitted(116, 260), fixed(210)});
    } else {
        horizontalHeader()->setFixedHeight(TwoLineHeader);
        const Column currentVersion{260, 76, true, ColumnWidths::WholeContent, false};
        widths->setColumns({fixed(30), fitted(112, 260), fitted(112, 200), fitted(104, 200), currentVersion,
                            fitted(112, 260), fitted(116, 260), fitted(76, 260), fixed(80), fixed(200)});
    }
}

// Rows

void CSolutionDevTableView::refreshDevList(const QString& keyword)
{
    m_strKeyword = keyword;
    QList<CUIDeviceBean> rows;
    appendRows({}, keyword, rows);
    if (m_nTableKind == TABLE_SOLUTION_DEVICE)
        emit sigGetFilterDevList(rows);
    m_lstShowDev = rows;
    m_model->rowsChanged();
}

void CSolutionDevTableView::appendRows(const QStringList& key, const QString& keyword,
                                       QList<CUIDeviceBean>& rows) const
{
    const QList<CUIDeviceBean> list = m_pDevChnMap->value(key);
    for (const CUIDeviceBean& dev : list) {
        if (m_model->hasKeyword(dev, keyword))
            rows.append(dev);
        if (dev.m_bExpanded || Model::expanderOf(dev) == Model::NoExpander)
            appendRows(childKey(dev), keyword, rows);
    }
}

void CSolutionDevTableView::soltExpandRow(int row)
{
    CUIDeviceBean shown;
    if (!getRowDev(row, shown) || !m_pDevChnMap->contains(shown.m_lstParentKey))
        return;
    for (CUIDeviceBean& dev : (*m_pDevChnMap)[shown.m_lstParentKey]) {
        if (isSameAddress(dev, shown))
            dev.m_bExpanded = !shown.m_bExpanded;
    }
    refreshDevList(m_strKeyword);
}

void CSolutionDevTableView::setAllExpanded(bool expanded)
{
    for (QList<CUIDeviceBean>& list : *m_pDevChnMap) {
        for (CUIDeviceBean& dev : list)
            dev.m_bExpanded = expanded;
    }
    refreshDevList(m_strKeyword);
}

void CSolutionDevTableView::clearChecked()
{
    m_model->clearChecked();
}

QList<CUIDeviceBean> CSolutionDevTableView::getAllDevList() const
{
    QList<CUIDeviceBean> devices;
    const QList<CUIDeviceBean> top = m_pDevChnMap->value({});
    for (const CUIDeviceBean& dev : top) {
        devices.append(dev);
        if (isPlatform(dev))
            devices += m_pDevChnMap->value(childKey(dev));
    }
    return devices;
}

QList<CUIDeviceBean> CSolutionDevTableView::getCheckedDevList() const
{
    QSet<qint64> ids;
    for (const CUIDeviceBean& dev : m_lstShowDev) {
        if (m_model->isChecked(dev.m_lDevId))
            ids.insert(dev.m_lDevId);
    }
    QList<CUIDeviceBean> checked;
    for (const QList<CUIDeviceBean>& list : qAsConst(*m_pDevChnMap)) {
        std::copy_if(list.cbegin(), list.cend(), std::back_inserter(checked),
                     [&ids](const CUIDeviceBean& dev) { return ids.contains(dev.m_lDevId); });
    }
    return checked;
}

bool CSolutionDevTableView::getRowDev(int row, CUIDeviceBean& out) const
{
    if (row < 0 || row >= m_lstShowDev.size())
        return false;
    out = m_lstShowDev[row];
    return true;
}

// Retry buttons

QString CSolutionDevTableView::btnIconPath(int row, int btnId)
{
    if (btnId != Delegate::BtnRetryDownload && btnId != Delegate::BtnRetryUpgrade)
        return {};
    const bool hovered = hoveredBtn(row) == btnId;
    if (btnId == Delegate::BtnRetryDownload)
        return hovered ? ":/images/retry_download_active.png" : ":/images/retry_download.png";
    return hovered ? ":/images/retry_upgrade_active.png" : ":/images/retry_upgrade.png";
}

QString CSolutionDevTableView::btnTextColor(int row, int btnId)
{
    return btnId > 0 && hoveredBtn(row) == btnId ? QStringLiteral("#58A1F4") : QString();
}

int CSolutionDevTableView::buttonAt(int x, const QModelIndex& index) const
{
    if (index.data(Model::CellKindRole) != Model::OperationColumn || btnPositionAt(x, index) != 0)
        return -1;
    return Delegate::retryButton(m_lstShowDev[index.row()].m_enUpgradeStatus);
}

void CSolutionDevTableView::btnPressed(int x, int, const QModelIndex& index)
{
    const int button = buttonAt(x, index);
    if (button < 0)
        return;
    resetBtnHover();
    if (button == Delegate::BtnRetryDownload)
        emit sigReDownload(index.row());
    else
        emit sigReUpgrade(index.row());
}

void CSolutionDevTableView::btnHovered(int x, int, const QModelIndex& index)
{
    const int button = buttonAt(x, index);
    if (button < 0)
        resetBtnHover();
    else
        hoverBtn(button, button == Delegate::BtnRetryDownload ? tr("ReDownload") : tr("ReUpgrade"), index);
}

// Expanders

bool CSolutionDevTableView::pressExpander(const QMouseEvent* event)
{
    const QModelIndex cell = indexAt(event->pos());
    const int x = event->x() - visualRect(cell).left() - LevelIndent * cell.data(Model::LevelRole).toInt();
    m_isOnExpander = (event->button() == Qt::LeftButton || event->button() == Qt::RightButton) &&
                     cell.data(Model::ExpandStateRole).toInt() != Model::NoExpander && x >= ExpanderLeft &&
                     x <= ExpanderRight;
    if (m_isOnExpander)
        emit sigExpandRow(cell.row());
    return m_isOnExpander;
}

void CSolutionDevTableView::mousePressEvent(QMouseEvent* event)
{
    if (!pressExpander(event))
        CVTTableView::mousePressEvent(event);
}

void CSolutionDevTableView::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (!pressExpander(event))
        CVTTableView::mouseDoubleClickEvent(event);
}

void CSolutionDevTableView::mouseMoveEvent(QMouseEvent* event)
{
    if (!m_isOnExpander)
        CVTTableView::mouseMoveEvent(event);
}

void CSolutionDevTableView::mouseReleaseEvent(QMouseEvent* event)
{
    if (!std::exchange(m_isOnExpander, false))
        CVTTableView::mouseReleaseEvent(event);
}

void CSolutionDevTableView::keyPressEvent(QKeyEvent* event)
{
    const QModelIndex name = currentIndex().siblingAtColumn(Model::NameColumn);
    if (event->key() != Qt::Key_Right && event->key() != Qt::Key_Left)
        CVTTableView::keyPressEvent(event);
    else if (name.data(Model::ExpandStateRole) ==
             (event->key() == Qt::Key_Right ? Model::Collapsed : Model::Expanded))
        emit sigExpandRow(name.row());
}

#include "moc_CSolutionDevTableView.cpp"
