#pragma once

#include <QAbstractTableModel>
#include <QHash>
#include <QPointer>
#include <QStringList>
#include <QTableView>

#include <functional>
#include <type_traits>

class CUIDeviceBean;

/// Base of every table's model. The rows belong to the page that shows the table: it changes its list and
/// then calls rowsChanged(). Checked rows are remembered by their ids, so they survive that.
///
/// A derived model calls setRows() and initHeaderLabels() in its constructor and answers data() for
/// CellTextRole and Qt::ForegroundRole; checks, hover and sorting are done here.
class CVTTableModel : public QAbstractTableModel
{
    Q_OBJECT

public:
    /// What delegate, view and sort ask a model for.
    enum ItemRole {
        ExpandStateRole = Qt::UserRole,    ///< tree cell: 0 no box, 1 collapsed, 2 expanded
        CellTextRole = Qt::UserRole + 1,   ///< the text that is drawn, and by which the column sorts
        LevelRole = Qt::UserRole + 3,      ///< tree cell: depth, from 0
        HeaderTipRole = Qt::UserRole + 4,  ///< tooltip of the column's header
        CellKindRole = Qt::UserRole + 5,   ///< upgrade tables: CVTNoFocusDelegate::CellKind
        LoginStateRole = Qt::UserRole + 6, ///< LOGIN_STATE_E
        DeviceTypeRole = Qt::UserRole + 7, ///< DEVICE_TYPE_E
        StatusCellRole = Qt::UserRole + 8, ///< a StatusCell, painted in place of the text
    };

    /// The view may be null; it shows the model and knows which rows are hidden.
    explicit CVTTableModel(QObject* view, QObject* parent = nullptr);

    int rowCount(const QModelIndex& parent = {}) const override;
    /// Answers the background of the row under the mouse and the check state of column 0.
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    /// Checks or unchecks a row through column 0.
    bool setData(const QModelIndex& index, const QVariant& value, int role = Qt::EditRole) override;
    /// The header of the check column has a check state: all, some or none of the rows.
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    /// Sorts stably, ignoring case and blanks around a text. The IP column sorts by address.
    void sort(int column, Qt::SortOrder order = Qt::AscendingOrder) override;

    /// False for a column that a click on its header doesn't sort by: the sort arrow then stays where it is.
    virtual bool isSortable(int column) const;
    /// The column that answers StatusCellRole; -1 for none, and until the table has had a row.
    virtual int statusColumn() const;

    /// The owner has changed its list: shows it as it stands now, without sorting it.
    void rowsChanged();

    /// Checks every row that the view shows; when they all are checked, unchecks them.
    virtual void checkAll();
    virtual void clearChecked();
    /// Forgets the checks of rows that the owner's list no longer holds: they must not count as chosen.
    void uncheckMissing();
    virtual void checkByKey(qint64 id);
    /// Checks exactly these rows, with one signal for all of them. A row click and Space come this way.
    virtual void checkOnly(const QList<int>& rows);
    /// Hides the rows without the text and returns how many are left, in tables that offer it.
    virtual int filterByText(const QString& text);
    /// Fills m_headerLabels, one text per column.
    virtual void initHeaderLabels() = 0;

    /// Ids of the checked rows in the order in which they were checked.
    QList<qint64> checkedIds() const;
    int checkedCount() const { return m_checked.size(); }
    bool isChecked(qint64 id) const { return m_checked.contains(id); }

    void setHoverRow(int row);
    /// A table without a check column stays in its order until a header is clicked or sort() is called.
    void setCheckable(bool checkable);
    /// The column that sorts by IPv4 address; -1 for none.
    void setIpColumn(qint64 column) { m_ipColumn = column; }
    /// The label as it stands, for exports; headerData() indents it.
    QString headerLabel(int column) const { return m_headerLabels.value(column); }
    /// What tells the row apart from all others.
    qint64 rowId(int row) const { return m_rowId(row); }
    /// The record behind a row of devices; null in tables of anything else.
    const CUIDeviceBean* device(int row) const { return m_device(row); }

public slots:
    void OnMouseLeaveView();

signals:
    /// Asks the owner to swap two rows of its list before the signal returns. As long as nobody is connected,
    /// the model swaps the rows of setRows() itself.
    void changePos(int first, int second);
    void sigSortColumnChanged(int column, Qt::SortOrder order);
    void sigChangeSelect();
    void sigChangeSelect(qlonglong id);

protected:
    /// Gives the model the owner's list, and the member of a row that holds its id.
    template <class Row>
    void setRows(QList<Row>* rows, qint64 Row::*id)
    {
        m_rowCount = [rows] { return rows->size(); };
        m_rowId = [rows, id](int row) { return rows->at(row).*id; };
        m_swapRows = [rows](int first, int second) { rows->swapItemsAt(first, second); };
        if constexpr (std::is_same_v<Row, CUIDeviceBean>)
            m_device = [rows](int row) { return row >= 0 && row < rows->size() ? &rows->at(row) : nullptr; };
    }

    /// The user has changed the check of this row: by its box, by a click on the row or with Space. A model
    /// whose rows belong together changes the others with setChecked().
    virtual void checkChanged(int row, bool checked);
    /// Rows that answer false are locked: their box is disabled, and checkAll() and clicks leave them out.
    virtual bool isRowCheckable(int row) const;
    /// Brings the owner's list into this order with few changePos() and resets the model: the row that
    /// stands at order[i] moves to i.
    void applyOrder(QVector<int> order);
    /// The rows in the order of a column's IPv4 addresses; equal ones keep theirs.
    QVector<int> orderOfAddresses(int column, Qt::SortOrder order) const;
    /// The rows in the order of a column's texts, compared by their characters. Rows without a text, or with
    /// the given placeholder, stand at the small end. Turning the order round turns equal rows round, too.
    QVector<int> orderOfTexts(int column, Qt::SortOrder order, const QString& placeholder = {}) const;
    void setChecked(qint64 id, bool checked);
    QTableView* view() const { return m_view; }

    QStringList m_headerLabels;
    qint64 m_ipColumn = -1;
    bool m_allChecked = false;

private:
    void emitRowChanged(int row);
    /// True for a row that checkAll() checks.
    bool isOffered(int row) const;
    Qt::CheckState stateOfAll() const;

    std::function<int()> m_rowCount = [] { return 0; };
    std::function<qint64(int)> m_rowId = [](int row) { return row; };
    std::function<void(int, int)> m_swapRows = [](int, int) {};
    std::function<const CUIDeviceBean*(int)> m_device = [](int) { return nullptr; };

    QPointer<QTableView> m_view;
    int m_hoverRow = -1;
    bool m_checkable = true;
    mutable int m_statusColumn = -1;
    int m_sortColumn = 0;
    Qt::SortOrder m_sortOrder = Qt::AscendingOrder;
    QHash<qint64, quint64> m_checked; ///< the checked ids, each with a number that orders the checks
    quint64 m_checkMoment = 0;
};
