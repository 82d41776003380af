/*
 * Feeds hand-made device records to two upgrade tables and checks what the views show and accept.
 * One test drives the device table by check-all, key and mouse; the other measures a column of the
 * solution table. Both register the table models before a model is created, and both declare the
 * records ahead of the view, so the data outlives the view that was given its address.
 */
#include "upgradetables/CSolutionDevTableModel.h"
#include "upgradetables/CSolutionDevTableView.h"
#include "upgradetables/CUpgradeDevTableModel.h"
#include "upgradetables/CUpgradeDevTableView.h"
#include "upgradetables/UpgradeTableModels.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CVTNoFocusDelegate.h"

#include <QAbstractItemModelTester>
#include <QtTest>

class UpgradeDevTableTest : public QObject
{
    Q_OBJECT

private slots:
    void locksRowsAndReportsExpanders()
    {
        // Ids are taken from the row count, so rows 0 to 3 carry ids 1 to 4.
        QList<CUIDeviceBean> rows;
        for (const int type : {DT_RPX_861, DT_NVR_101, DT_IPC_1, DT_IPC_1}) {
            rows.append(CUIDeviceBean());
            rows.last().m_lDevId = rows.size();
            rows.last().m_lDevType = type;
        }
        rows[1].m_lstParentKey << "10.0.0.1_80";
        rows[2].m_enUpgradeStatus = OPERATE_STATUS_UPLOADING;
        registerUpgradeTableModels();
        CUpgradeDevTableView view;
        CVTTableModel* model =
            CTableModelFactory::getInstance()->createTableModel(TABLE_UPGRADE_DEVICE, &view, &rows);
        model->setParent(&view);
        const QAbstractItemModelTester tester(model);
        view.setModel(model);
        view.resize(800, 300);
        view.show();
        QCOMPARE(model->columnCount(), 7);
        QCOMPARE(model->index(2, 6).data(CVTTableModel::CellTextRole), "Uploading:");
        QVERIFY(model->index(0, 0).data(CUpgradeDevTableModel::BusyRole).toBool());

        // Ids 1 and 3 stay out: row 2 is uploading and row 0 reports itself busy. The second call
        // clears the ticks, so the space key on row 0 must leave the count at 0.
        model->checkAll();
        QCOMPARE(model->checkedIds(), QList<qint64>({2, 4}));
        model->checkAll();
        view.setCurrentIndex(model->index(0, 1));
        QTest::keyClick(&view, Qt::Key_Space);
        QCOMPARE(model->checkedCount(), 0);

        // Two clicks per row, 10 and 25 pixels into column 1, yet rows 0 and 1 send one signal
        // each and rows 2 and 3 none.
        QSignalSpy expanded(&view, &CUpgradeDevTableView::sigExpandRow);
        for (int row = 0; row < rows.size(); ++row) {
            for (const int x : {10, 25})
                QTest::mouseClick(view.viewport(), Qt::LeftButton, {},
                                  view.visualRect(model->index(row, 1)).topLeft() + QPoint(x, 20));
        }
        QCOMPARE(expanded, QList<QVariantList>({{0}, {1}}));
    }

    void showsTheWholeVersionOfAPlatform()
    {
        CUIDeviceBean platform;
        platform.m_lDevType = DT_RPX_861;
        platform.m_strVersion = "A.1.2.3.C5.9";
        DeviceTree devices{{{}, {platform}}};
        registerUpgradeTableModels();
        CSolutionDevTableView view;
        view.initModel(&devices, TABLE_SOLUTION_DEVICE);
        view.resize(1030, 300);
        view.show();
        view.refreshDevList({});
        QVERIFY(view.columnWidth(CSolutionDevTableModel::VersionColumn) >=
                CVTNoFocusDelegate::TextIndent + view.fontMetrics().horizontalAdvance(platform.m_strVersion));
    }
};

QTEST_MAIN(UpgradeDevTableTest)
#include "UpgradeDevTable.moc"
