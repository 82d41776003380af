#include "base/CCustomizedProduct.h"
#include "devicetable/CBasicTableHeaderView.h"
#include "devicetable/CBasicTableModel.h"
#include "devicetable/CBasicTableView.h"
#include "devicetable/DeviceTableModels.h"
#include "support/Devices.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/Look.h"
#include "widgets/StatusCell.h"

#include <QAbstractItemModelTester>
#include <QElapsedTimer>
#include <QSignalSpy>
#include <QtTest>

#include <memory>

namespace
{
using Column = CBasicTableModel::Column;

CUIDeviceBean device(qint64 id, const QString& name, const QString& ip = "192.168.1.20")
{
    CUIDeviceBean dev;
    dev.m_lDevId = id;
    dev.m_strDevName = name;
    dev.m_strIp = ip;
    dev.m_strModel = "";
    dev.m_nLoginState = LOGIN_STATE_ONLINE;
    dev.m_lDevType = DT_IPC_1;
    return dev;
}

/// The table as a page sets it up.
struct Table {
    explicit Table(QList<CUIDeviceBean> devices, int type = TABLE_DEVICE_LIST, int width = 1038)
        : rows(std::move(devices))
    {
        registerDeviceTableModels();
        model.reset(CTableModelFactory::getInstance()->createTableModel(type, &view, &rows));
        view.setTableType(type);
        view.setOperationBtnCount(type == TABLE_DEVICE_LIST ? 5 : 3);
        view.setModel(model.get());
        view.setItemDelegate(new CVTNoFocusDelegate(&view, &rows, type, &view));
        header = new CBasicTableHeaderView(Qt::Horizontal);
        view.setHorizontalHeader(header);
        model->setIpColumn(Column::IpColumn);
        view.verticalHeader()->setDefaultSectionSize(48);
        view.setSortIndicator(Column::IpColumn);
        view.resize(width, 520);
        CUICustomMadeBean columns;
        columns.m_bShowVersion = columns.m_bShowMac = columns.m_bShowSerialNo = true;
        view.setColumns(columns);
        view.show();
        (void)QTest::qWaitForWindowExposed(&view);
        view.grab(); // the delegate tells where the operations are
    }
    QPoint operation(int row, int x) const
    {
        return view.visualRect(model->index(row, Column::OperationColumn)).topLeft() + QPoint(10 + x, 24);
    }

    QList<CUIDeviceBean> rows;
    CBasicTableView view;
    std::unique_ptr<CVTTableModel> model;
    CBasicTableHeaderView* header;
};
} // namespace

class DeviceTable : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        const ProgramFolder folder(ProgramFolder::ShippedResources);
        applyLook(); // widths depend on the font
        qRegisterMetaType<Qt::SortOrder>("Qt::SortOrder");
    }
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup()
    {
        CCustomizedProduct::instance()->m_oProductInfo.m_nCloudService = 1;
        m_guard.reset();
    }

    void showsADevice()
    {
        CUIDeviceBean dev = device(1, "Gate");
        dev.m_strMac = "0011223344AA";
        dev.m_nPort = 8000;
        dev.m_enOperateStatus = OPERATE_STATUS_CHN_UPGRADING;
        dev.m_lUpgChnNo = 3;
        QList<CUIDeviceBean> rows{dev, dev};
        rows[1].m_nLoginState = LOGIN_STATE_NEW;
        rows[1].m_strMac = "00:11:22:33:44:ab";
        CBasicTableModel model(nullptr, &rows, nullptr);
        QAbstractItemModelTester tester(&model, QAbstractItemModelTester::FailureReportingMode::QtTest);

        const auto text = [&](int row, int column) {
            return model.index(row, column).data(CVTTableModel::CellTextRole).toString();
        };
        QCOMPARE(text(0, Column::MacColumn), QString("00:11:22:33:44:AA"));
        QCOMPARE(text(1, Column::MacColumn), QString("00:11:22:33:44:ab"));
        QCOMPARE(text(0, Column::PortColumn), QString("8000"));
        QCOMPARE(text(0, Column::StatusColumn), QString("Upgrading channel3:"));
        QCOMPARE(model.index(0, 1).data(Qt::ForegroundRole).value<QColor>(), QColor(0, 0, 0));
        QCOMPARE(model.index(1, 1).data(Qt::ForegroundRole).value<QColor>(), QColor(102, 102, 102));
    }

    void sorts_data()
    {
        QTest::addColumn<int>("column");
        QTest::addColumn<QStringList>("texts");
        QTest::addColumn<QList<qint64>>("ascending");
        QTest::addColumn<QList<qint64>>("descending");
        using Ids = QList<qint64>;

        QTest::newRow("equal names turn round with the order")
            << int(Column::NameColumn) << QStringList{"b", "a", "b", "B"} << Ids{4, 2, 3, 1}
            << Ids{1, 3, 2, 4};
        QTest::newRow("no text is the smallest, in its own order")
            << int(Column::ModelColumn) << QStringList{"", "x", "", "w"} << Ids{1, 3, 4, 2}
            << Ids{2, 4, 1, 3};
        QTest::newRow("nothing to sort by")
            << int(Column::ModelColumn) << QStringList{"", "", ""} << Ids{1, 2, 3} << Ids{1, 2, 3};
        QTest::newRow("addresses by number")
            << int(Column::IpColumn) << QStringList{"192.168.1.10", "", "192.168.1.9", "192.168.1.9"}
            << Ids{4, 3, 1, 2} << Ids{2, 1, 3, 4};
        QTest::newRow("ports as text")
            << int(Column::PortColumn) << QStringList{"80", "10000", "9"} << Ids{2, 1, 3} << Ids{3, 1, 2};
        QTest::newRow("operations don't sort")
            << int(Column::OperationColumn) << QStringList{"b", "a"} << Ids{1, 2} << Ids{1, 2};
    }
    void sorts()
    {
        QFETCH(int, column);
        QFETCH(QStringList, texts);
        QList<CUIDeviceBean> unsorted;
        for (const QString& text : qAsConst(texts)) {
            CUIDeviceBean dev = device(unsorted.size() + 1, text, text);
            dev.m_strModel = text;
            dev.m_nPort = text.toInt();
            unsorted.append(dev);
        }
        QList<CUIDeviceBean> rows;
        CBasicTableModel model(nullptr, &rows, nullptr);
        model.setIpColumn(Column::IpColumn);
        QSignalSpy told(&model, &CVTTableModel::sigSortColumnChanged);

        rows = unsorted;
        model.sort(column, Qt::AscendingOrder);
        QTEST(idsOf(rows), "ascending");
        rows = unsorted;
        model.sort(column, Qt::DescendingOrder);
        QTEST(idsOf(rows), "descending");
        QCOMPARE(told.size(), column == Column::OperationColumn ? 0 : 2);
    }

    void aRowCheckedTwiceTakesTwoUnchecks()
    {
        QList<CUIDeviceBean> rows{device(1, "a")};
        CBasicTableModel model(nullptr, &rows, nullptr);
        const QModelIndex box = model.index(0, 0);
        for (auto state : {Qt::Checked, Qt::Checked, Qt::Unchecked})
            QVERIFY(model.setData(box, state, Qt::CheckStateRole));
        QVERIFY(model.isChecked(1));
        model.setData(box, Qt::Unchecked, Qt::CheckStateRole);
        QVERIFY(!model.isChecked(1));

        model.setData(box, Qt::Checked, Qt::CheckStateRole);
        model.setData(box, Qt::Checked, Qt::CheckStateRole);
        model.clearChecked();
        model.setData(box, Qt::Checked, Qt::CheckStateRole);
        model.setData(box, Qt::Unchecked, Qt::CheckStateRole);
        QVERIFY(!model.isChecked(1));
    }

    void offersOperations_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<int>("cloud");
        QTest::addColumn<int>("x");
        QTest::addColumn<QString>("operation");
        const int list = TABLE_DEVICE_LIST, centre = TABLE_CONFIG_CENTRE;
        QTest::newRow("edit") << list << 1 << 12 << "Edit";
        QTest::newRow("the gap behind edit") << list << 1 << 28 << "";
        QTest::newRow("details") << list << 1 << 44 << "Details";
        QTest::newRow("cloud, left of its icon") << list << 1 << 60 << "Cloud";
        QTest::newRow("where two overlap") << list << 1 << 85 << "Cloud";
        QTest::newRow("web") << list << 1 << 108 << "Web";
        QTest::newRow("preview") << list << 1 << 140 << "Preview";
        QTest::newRow("web moves up without cloud") << list << 0 << 60 << "Web";
        QTest::newRow("preview without cloud") << list << 0 << 108 << "Preview";
        QTest::newRow("centre: details") << centre << 1 << 12 << "Details";
        QTest::newRow("centre: cloud") << centre << 1 << 44 << "Cloud";
        QTest::newRow("centre: web") << centre << 1 << 76 << "Web";
        QTest::newRow("centre: web without cloud") << centre << 0 << 44 << "Web";
    }
    void offersOperations()
    {
        QFETCH(int, type);
        QFETCH(int, cloud);
        QFETCH(int, x);
        CCustomizedProduct::instance()->m_oProductInfo.m_nCloudService = cloud;
        Table table({device(1, "a"), device(2, "b")}, type);
        QStringList chosen;
        connect(&table.view, &CBasicTableView::sigEdit, this, [&] { chosen << "Edit"; });
        connect(&table.view, &CBasicTableView::sigDetails, this, [&] { chosen << "Details"; });
        connect(&table.view, &CBasicTableView::sigCloudServe, this, [&] { chosen << "Cloud"; });
        connect(&table.view, &CBasicTableView::sigRemote, this, [&] { chosen << "Web"; });
        connect(&table.view, &CBasicTableView::sigPreview, this, [&] { chosen << "Preview"; });

        QTest::mouseClick(table.view.viewport(), Qt::LeftButton, {}, table.operation(1, x));
        QTEST(chosen.join(' '), "operation");
        QCOMPARE(table.view.currentIndex().row(), 1);
    }

    void previewsOnlyCamerasThatAreLoggedIn()
    {
        CUIDeviceBean offline = device(1, "a");
        offline.m_nLoginState = LOGIN_STATE_FAILED;
        CUIDeviceBean recorder = device(2, "b");
        recorder.m_lDevType = DT_NVR_101;
        Table table({offline, recorder});
        QSignalSpy preview(&table.view, &CBasicTableView::sigPreview);
        for (int row : {0, 1})
            QTest::mouseClick(table.view.viewport(), Qt::LeftButton, {}, table.operation(row, 140));
        QCOMPARE(preview.size(), 0);
    }

    void marksTheOperationUnderTheMouse()
    {
        Table table({device(1, "a"), device(2, "b")});
        const int details = CVTNoFocusDelegate::BtnDetails;
        const QString atRest = table.view.btnIconPath(0, details);
        QTest::mouseMove(table.view.viewport(), table.operation(0, 44));
        QVERIFY(table.view.btnIconPath(0, details) != atRest);
        QCOMPARE(table.view.btnTextColor(0, details), QString("#58A1F4"));
        QTest::mouseMove(table.view.viewport(), table.operation(1, 12));
        QCOMPARE(table.view.btnIconPath(0, details), atRest);
        QVERIFY(table.view.btnTextColor(0, details).isEmpty());
    }

    void headerOffersTheChoiceOfColumns()
    {
        Table table({device(2, "b", "10.0.0.2"), device(1, "a", "10.0.0.1")});
        QSignalSpy chooser(table.header, &CBasicTableHeaderView::sigFilterBtnClicked);
        const int width = table.header->width();
        for (int x : {width - 37, width - 36, width - 12, width - 11})
            QTest::mousePress(table.header->viewport(), Qt::LeftButton, {}, {x, 10});
        QCOMPARE(chooser.size(), 2);
        QTest::mouseRelease(table.header->viewport(), Qt::LeftButton, {}, {width - 20, 10});
        QCOMPARE(table.header->sortIndicatorSection(), int(Column::IpColumn));
    }

    void addressesAndOperationsAreNeverCut_data()
    {
        QTest::addColumn<int>("width");
        QTest::newRow("start size") << 1030;
        QTest::newRow("narrow") << 760;
        QTest::newRow("large screen") << 2300;
    }
    void addressesAndOperationsAreNeverCut()
    {
        QFETCH(int, width);
        CUIDeviceBean dev = device(1, "a", "192.168.100.200");
        dev.m_strMac = "D0DAAAA444DD";
        Table table({dev}, TABLE_DEVICE_LIST, width);
        const QFontMetrics metrics = table.view.fontMetrics();
        QVERIFY(table.view.columnWidth(Column::IpColumn) >=
                20 + metrics.horizontalAdvance("192.168.100.200"));
        QVERIFY(table.view.columnWidth(Column::MacColumn) >=
                20 + metrics.horizontalAdvance("D0:DA:AA:A4:44:DD"));
        QVERIFY(table.view.columnWidth(Column::OperationColumn) >= 170);
        if (width >= 1030) {
            QCOMPARE(table.header->length(), table.view.viewport()->width());
            table.view.resize(width + 100, 520);
            QCOMPARE(table.header->length(), table.view.viewport()->width());
        }

        table.header->resizeSection(Column::NameColumn, 300); // as the user does with the mouse
        table.view.resize(width + 50, 520);
        QCOMPARE(table.view.columnWidth(Column::NameColumn), 300);
        QVERIFY(table.view.columnWidth(Column::OperationColumn) >= 170);
    }

    void spareWidthGoesToTheStatusThenToTheName()
    {
        CUIDeviceBean dev = device(1, "a");
        dev.m_strVersion = "X.5.1.D1";
        dev.m_enOperateStatus = OPERATE_STATUS_LOGIN_FAILED;
        Table table({dev}, TABLE_DEVICE_LIST, 1900);
        QVERIFY(table.view.columnWidth(Column::VersionColumn) < 110);
        QVERIFY(table.view.columnWidth(Column::StatusColumn) >= 250);
        QVERIFY(table.view.columnWidth(Column::NameColumn) >= 250);

        table.rows[0].m_strVersion = "X.5.1.D1.20240101";
        table.model->rowsChanged();
        QVERIFY(table.view.columnWidth(Column::VersionColumn) >
                20 + table.view.fontMetrics().horizontalAdvance(table.rows[0].m_strVersion));

        const auto status = table.model->index(0, Column::StatusColumn)
                                .data(CVTTableModel::StatusCellRole)
                                .value<StatusCell>();
        QCOMPARE(status.kind, StatusCell::Failed);
        QCOMPARE(status.text, "Login failed");
        QCOMPARE(status.reason, "incorrect username or password");
    }

    void staysQuickWithTenThousandRows()
    {
        QList<CUIDeviceBean> rows;
        for (int i = 0; i < 10000; ++i)
            rows.append(
                device(i, QString::number(i * 7919 % 10000), QString("10.0.%1.%2").arg(i % 40).arg(i / 40)));
        Table table(rows);
        const auto isQuick = [](const char* what, const std::function<void()>& action) {
            QElapsedTimer timer;
            timer.start();
            action();
            const qint64 ms = timer.elapsed();
            if (ms > 100)
                qInfo("%s took %lld ms", what, ms);
            return ms < 500; // ten times what it takes, for busy machines
        };
        QVERIFY(isQuick("sorting by name", [&] { table.view.setSortIndicator(Column::NameColumn); }));
        QVERIFY(isQuick("sorting by address", [&] { table.view.setSortIndicator(Column::IpColumn); }));
        QVERIFY(isQuick("checking all", [&] { table.model->checkAll(); }));
        QVERIFY(isQuick("selecting all", [&] {
            QTest::keyClick(&table.view, Qt::Key_A, Qt::ControlModifier);
            QTest::mouseClick(table.view.viewport(), Qt::LeftButton, Qt::ControlModifier, {200, 30});
        }));
        QCOMPARE(table.model->checkedCount(), 9999);
        QVERIFY(isQuick("scrolling", [&] {
            table.view.scrollToBottom();
            table.view.grab();
        }));
    }

private:
    std::unique_ptr<WarningGuard> m_guard;
};

QTEST_MAIN(DeviceTable)
#include "DeviceTable.moc"
