/*
 * Checks the sorting, checking and labelling of CVTTableModel through a three-column subclass,
 * mostly without a view. The rows live in a list that the test owns and the model reaches by
 * pointer, so the effect of a sort is read from that list. devices() numbers the rows from 1 in
 * their first order, which makes a list of ids a record of where each row went. Checks belong to
 * ids and not to row numbers, so they have to survive a sort. The last test builds the same model
 * through CTableModelFactory.
 */
#include "model/CUIDeviceBean.h"
#include "support/Devices.h"
#include "support/WarningGuard.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CVTTableModel.h"

#include <QAbstractItemModelTester>
#include <QSignalSpy>
#include <QTableView>
#include <QTest>

namespace
{

class DeviceModel : public CVTTableModel
{
public:
    DeviceModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent)
        : CVTTableModel(view, parent), m_rows(rows)
    {
        setRows(rows, &CUIDeviceBean::m_lDevId);
        // A virtual call in a constructor reaches the version of the class being built, here the
        // override below, so this call can't be left to the base constructor.
        initHeaderLabels();
        // The test data for column 2 relies on this: its texts are ordered as addresses, not as
        // strings.
        setIpColumn(2);
    }
    int columnCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : 3; }
    void initHeaderLabels() override { m_headerLabels = QStringList{"√", "Name", "IP"}; }
    QVariant data(const QModelIndex& index, int role) const override
    {
        if (!index.isValid() || role != CellTextRole)
            return CVTTableModel::data(index, role);
        const CUIDeviceBean& dev = m_rows->at(index.row());
        // value() gives an empty text for a column beyond the list, whereas the row above is read
        // with at() and must exist.
        return QStringList{"", dev.m_strDevName, dev.m_strIp}.value(index.column());
    }

private:
    QList<CUIDeviceBean>* m_rows;
};

QList<CUIDeviceBean> devices(const QStringList& names, const QStringList& addresses = {})
{
    QList<CUIDeviceBean> rows;
    // The longer list decides the number of rows and the shorter one is filled up with empty
    // texts, so a test can give names or addresses alone.
    for (int i = 0; i < qMax(names.size(), addresses.size()); ++i) {
        CUIDeviceBean dev;
        dev.m_lDevId = i + 1;
        dev.m_strDevName = names.value(i);
        dev.m_strIp = addresses.value(i);
        rows.append(dev);
    }
    return rows;
}

} // namespace

class TableModel : public QObject
{
    Q_OBJECT

private slots:
    void keepsTheRulesOfModels()
    {
        WarningGuard guard;
        auto rows = devices({"b", "a", "c"}, {"10.0.0.2", "10.0.0.1", "10.0.0.3"});
        DeviceModel model(nullptr, &rows, nullptr);
        // The tester listens to the model's signals and checks its consistency after each change,
        // which is why the calls below have no comparisons of their own.
        QAbstractItemModelTester tester(&model, QAbstractItemModelTester::FailureReportingMode::QtTest);
        model.sort(2);
        model.checkAll();
        model.checkOnly({1});
        model.setHoverRow(2);
        model.clearChecked();
    }

    void sorts_data()
    {
        QTest::addColumn<int>("column");
        QTest::addColumn<QStringList>("texts");
        QTest::addColumn<QList<qint64>>("ascending");
        QTest::addColumn<QList<qint64>>("descending");
        using Ids = QList<qint64>;

        // Rows 1 and 3 both count as "gate" and stay 1, 3 in both directions, so descending is not
        // simply ascending read backwards.
        QTest::newRow("text: case and blanks don't count, equal rows stay in order")
            << 1 << QStringList{"gate", " Door", "GATE ", "attic"} << Ids{4, 2, 1, 3} << Ids{1, 3, 2, 4};
        QTest::newRow("addresses by number, no address last")
            << 2 << QStringList{"10.0.0.10", "", "10.0.0.9", "9.255.255.255", "no address", "200.0.0.1"}
            << Ids{4, 3, 1, 6, 2, 5} << Ids{2, 5, 6, 1, 3, 4};
        QTest::newRow("unusual spellings read as they always did")
            << 2 << QStringList{"10.0.0.9", "010.0.0.1", "10.1", "10.0.0.256", "10.0.0.2 "}
            << Ids{2, 3, 5, 1, 4} << Ids{4, 1, 5, 3, 2};
        QTest::newRow("a single row") << 1 << QStringList{"a"} << Ids{1} << Ids{1};
    }
    void sorts()
    {
        QFETCH(int, column);
        QFETCH(QStringList, texts);
        auto rows = column == 1 ? devices(texts) : devices({}, texts);
        const auto unsorted = rows;
        DeviceModel model(nullptr, &rows, nullptr);

        model.sort(column, Qt::AscendingOrder);
        QTEST(idsOf(rows), "ascending");
        // Assigning to the same list keeps the model's pointer valid. Starting again from the
        // first order matters for equal rows, whose order depends on where they were.
        rows = unsorted;
        model.sort(column, Qt::DescendingOrder);
        QTEST(idsOf(rows), "descending");
    }

    void asksAModelThatMovesItsRowsItself()
    {
        auto rows = devices({"c", "a", "d", "b"});
        DeviceModel model(nullptr, &rows, nullptr);
        int requests = 0;
        connect(&model, &CVTTableModel::changePos, &model, [&](int first, int second) {
            ++requests;
            rows.swapItemsAt(first, second);
        });
        model.sort(1);
        QCOMPARE(idsOf(rows), (QList<qint64>{2, 4, 1, 3}));
        // The four rows form a single cycle of moves, which three swaps can resolve; asking for
        // more would be wasted work.
        QVERIFY(requests < rows.size());
    }

    void tellsEachNewSortColumnOnce()
    {
        auto rows = devices({"a", "b"});
        DeviceModel model(nullptr, &rows, nullptr);
        QSignalSpy spy(&model, &CVTTableModel::sigSortColumnChanged);
        // Column 0 holds the boxes and is no sort column, so nothing is told. Later the same
        // column in the other direction does count as new.
        model.sort(0);
        QCOMPARE(spy.size(), 0);
        model.sort(1);
        model.sort(1);
        QCOMPARE(spy.size(), 1);
        model.sort(1, Qt::DescendingOrder);
        QCOMPARE(spy.size(), 2);
    }

    void checksWhatTheViewShows()
    {
        auto rows = devices({"a", "b", "c"});
        QTableView view;
        DeviceModel model(&view, &rows, nullptr);
        view.setModel(&model);
        view.hideRow(1);
        QSignalSpy spy(&model, qOverload<>(&CVTTableModel::sigChangeSelect));

        model.checkAll();
        QCOMPARE(model.checkedIds(), (QList<qint64>{1, 3}));
        QCOMPARE(model.data(model.index(0, 0), Qt::CheckStateRole).toInt(), int(Qt::Checked));
        QCOMPARE(model.data(model.index(1, 0), Qt::CheckStateRole).toInt(), int(Qt::Unchecked));
        // Row 1 is hidden and stays unchecked, yet all the visible rows are checked, so the second
        // call clears them. Each call tells of its change once, however many rows it touched.
        model.checkAll();
        QCOMPARE(model.checkedIds(), QList<qint64>());
        QCOMPARE(spy.size(), 2);
    }

    void rememberesChecksByIdInTheirOrder()
    {
        auto rows = devices({"c", "b", "a"});
        DeviceModel model(nullptr, &rows, nullptr);
        model.setData(model.index(2, 0), Qt::Checked, Qt::CheckStateRole);
        model.setData(model.index(0, 0), Qt::Checked, Qt::CheckStateRole);
        model.setData(model.index(0, 0), Qt::Checked, Qt::CheckStateRole);
        // The ids come in the order of checking, not of the rows, and checking row 0 twice adds it
        // once.
        QCOMPARE(model.checkedIds(), (QList<qint64>{3, 1}));

        // Sorting by name turns c, b, a round: id 3 moves to row 0 with its check, and id 1 is now
        // the one at row 2.
        model.sort(1);
        QCOMPARE(model.data(model.index(0, 0), Qt::CheckStateRole).toInt(), int(Qt::Checked));
        model.setData(model.index(2, 0), Qt::Unchecked, Qt::CheckStateRole);
        QCOMPARE(model.checkedIds(), (QList<qint64>{3}));
    }

    void checksFollowASelectionInOneStep()
    {
        auto rows = devices({"a", "b", "c", "d"});
        DeviceModel model(nullptr, &rows, nullptr);
        model.checkByKey(99); // not a row: stays out
        model.checkByKey(1);
        QSignalSpy selection(&model, qOverload<>(&CVTTableModel::sigChangeSelect));
        QSignalSpy cells(&model, &QAbstractItemModel::dataChanged);
        // Rows 1 and 2 carry the ids 2 and 3, and id 1 loses its check. Three rows change but each
        // signal comes once, and repeating the same choice sends nothing.
        model.checkOnly({1, 2});
        QCOMPARE(model.checkedIds(), (QList<qint64>{2, 3}));
        model.checkOnly({1, 2});
        QCOMPARE(selection.size(), 1);
        QCOMPARE(cells.size(), 1);
    }

    void labelsItsColumns()
    {
        auto rows = devices({});
        DeviceModel model(nullptr, &rows, nullptr);
        QCOMPARE(model.headerData(0, Qt::Horizontal).toString(), QString("√"));
        // The header shown to a view is indented by three blanks, while headerLabel() gives the
        // plain text. The box column has no indent.
        QCOMPARE(model.headerData(1, Qt::Horizontal).toString(), QString("   Name"));
        QCOMPARE(model.headerLabel(1), QString("Name"));
    }

    void factoryBuildsWhatWasRegistered()
    {
        CTableModelFactory* factory = CTableModelFactory::getInstance();
        factory->registerModel<DeviceModel, CUIDeviceBean>(TABLE_CAPACITY);
        auto rows = devices({"a"});
        QList<int> others;
        QTableView view;
        // The test owns the model it gets. It is declared after the view and the rows, so it is
        // destroyed before them.
        const std::unique_ptr<CVTTableModel> model(factory->createTableModel(TABLE_CAPACITY, &view, &rows));
        QVERIFY(model);
        QCOMPARE(model->rowCount(), 1);
        QVERIFY(!factory->createTableModel(5, &view, &rows));
        // The list must hold the row type given at registration; a list of another type yields no
        // model instead of being read as devices.
        QVERIFY(!factory->createTableModel(TABLE_CAPACITY, &view, &others));
    }
};

QTEST_MAIN(TableModel)
#include "TableModel.moc"
