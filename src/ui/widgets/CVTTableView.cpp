#include "CVTTableView.h"

#include "CVTTableModel.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QToolTip>

#include <algorithm>

namespace
{
constexpr int CheckColumn = 0;
constexpr int PortColumn = 9;
constexpr int TipRole = Qt::UserRole + 1;

/// Rows are unlimited, so the room grows with the rows that have something to remember.
template <typename Value>
void remember(QVector<Value>& values, int row, const Value& value, const Value& unset)
{
    const int known = values.size();
    if (row >= known) {
        if (value == unset)
            return;
        values.resize(row + 1);
        std::fill(values.begin() + known, values.end(), unset);
    }
    values[row] = value;
}

bool isPlainNumber(const QString& text)
{
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    return isNumber && QString::number(number) == text;
}
} // namespace

CVTTableView::CVTTableView(QWidget* parent) : QTableView(parent)
{
    QHeaderView* header = horizontalHeader();
    header->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    header->setStretchLastSection(true);
    header->setHighlightSections(false);
    verticalHeader()->hide();

    setSelectionBehavior(SelectRows);
    setSelectionMode(ExtendedSelection);
    setEditTriggers(NoEditTriggers);
    setShowGrid(false);
    setMouseTracking(true);
    setSortingEnabled(true);

    connect(header, &QHeaderView::sectionPressed, this, &CVTTableView::onHeaderClicked);
}

CVTTableView::~CVTTableView() = default;

void CVTTableView::setOperationBtnCount(int count)
{
    m_nBtnCount = count;
    m_nBtnWidth = count >= 1 ? count * BtnPitch - (BtnPitch - BtnSize) : 0;
}

void CVTTableView::setSortIndicator(int column)
{
    setSortIndicator(column, Qt::AscendingOrder);
}

void CVTTableView::setSortIndicator(int column, Qt::SortOrder order)
{
    horizontalHeader()->setSortIndicator(column, order);
}

void CVTTableView::setCheckable(bool checkable)
{
    m_bCheckable = checkable;
    setSortingEnabled(true);
    horizontalHeader()->setSortIndicatorShown(false);
}

void CVTTableView::setOptRect(const QRect& rect, const QModelIndex& index)
{
    if (index.isValid())
        remember(m_arrOptRect, index.row(), rect, QRect());
}

void CVTTableView::setRowMark(qint64 value, const QModelIndex& index)
{
    if (index.isValid())
        remember(m_arrRowMark, index.row(), value, qint64(-1));
}

void CVTTableView::resetBtnHover()
{
    remember(m_arrHoverBtn, m_nHoverRow, 0, 0);
    setCursor(Qt::ArrowCursor);
    m_bArrowCursor = true;
}

bool CVTTableView::inBtnBand(int x, int y, const QModelIndex& index) const
{
    const QRect band = optRect(index.row());
    return x > band.left() && x < band.left() + m_nBtnWidth && y > band.top() && y < band.bottom();
}

int CVTTableView::btnPositionAt(int x, const QModelIndex& index) const
{
    const int distance = x - optRect(index.row()).left();
    if (distance <= 0 || distance >= m_nBtnWidth || distance % BtnPitch >= BtnSize)
        return -1;
    return distance / BtnPitch;
}

void CVTTableView::hoverBtn(int hoverId, const QString& toolTip, const QModelIndex& index)
{
    remember(m_arrHoverBtn, index.row(), hoverId, 0);
    if (!toolTip.isEmpty())
        QToolTip::showText(QCursor::pos(), toolTip, this);
    setCursor(Qt::PointingHandCursor);
    m_bArrowCursor = false;
    update(index);
}

void CVTTableView::onHeaderClicked(int section)
{
    horizontalHeader()->setSortIndicatorShown(section != CheckColumn || !m_bCheckable);
}

void CVTTableView::showToolTip(const QModelIndex& index)
{
    if (!index.isValid())
        return;
    const QString text = index.column() == CheckColumn ? QString() : index.data(TipRole).toString();
    if (text.isEmpty() || (index.column() == PortColumn && isPlainNumber(text))) {
        QToolTip::hideText();
        return;
    }
    // Two neighbouring cells can hold the same text; only another text moves the tip to the mouse.
    QToolTip::showText(QCursor::pos(), QStringLiteral(" "), indexWidget(index));
    QToolTip::showText(QCursor::pos(), text, indexWidget(index));
}

QModelIndex CVTTableView::dataCellAt(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton && event->button() != Qt::RightButton)
        return QModelIndex();
    const QModelIndex index = indexAt(event->pos());
    if (!index.isValid()) {
        if (selectionModel())
            selectionModel()->clearCurrentIndex();
        return QModelIndex();
    }
    if (event->button() == Qt::RightButton || index.column() == CheckColumn)
        return QModelIndex();
    return index;
}

void CVTTableView::checkSelectedRows()
{
    auto* rows = qobject_cast<CVTTableModel*>(model());
    if (!rows)
        return;
    QList<int> selected;
    for (const QItemSelectionRange& range : selectionModel()->selection()) {
        for (int row = range.top(); row <= range.bottom(); ++row) {
            if (!isRowHidden(row))
                selected.append(row);
        }
    }
    rows->checkOnly(selected);
}

void CVTTableView::mousePressEvent(QMouseEvent* event)
{
    QTableView::mousePressEvent(event);
    const QModelIndex index = dataCellAt(event);
    if (!index.isValid())
        return;
    checkSelectedRows();
    btnPressed(event->pos().x(), event->pos().y(), index);
}

void CVTTableView::mouseReleaseEvent(QMouseEvent* event)
{
    QTableView::mouseReleaseEvent(event);
    if (dataCellAt(event).isValid())
        checkSelectedRows();
}

void CVTTableView::mouseMoveEvent(QMouseEvent* event)
{
    QTableView::mouseMoveEvent(event);
    const QModelIndex index = indexAt(event->pos());
    if (!currentIndex().isValid() || !index.isValid())
        resetBtnHover();
    if (!index.isValid()) {
        emit mouse_over_reset();
        viewport()->update();
        return;
    }
    if (index.row() != m_nHoverRow) {
        remember(m_arrHoverBtn, m_nHoverRow, 0, 0);
        m_nHoverRow = index.row();
        viewport()->update();
    }
    btnHovered(event->pos().x(), event->pos().y(), index);
}

void CVTTableView::leaveEvent(QEvent* event)
{
    QTableView::leaveEvent(event);
    resetBtnHover();
    emit mouse_over_reset();
    viewport()->update();
}

#include "moc_CVTTableView.cpp"
