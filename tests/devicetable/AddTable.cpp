#include "devicetable/CAdvTableModel.h"
#include "devicetable/CAdvTableView.h"
#include "support/WarningGuard.h"

#include <QAbstractItemModelTester>
#include <QSignalSpy>
#include <QtTest>

static constexpr int BandIndent = 10;

class AddTable : public QObject
{
    Q_OBJECT

private slots:
    void offersWhatARowNeeds()
    {
        WarningGuard guard;
        QList<CUIDeviceBean> rows{CUIDeviceBean(), CUIDeviceBean()};
        rows[0].m_nAddState = 1;
        rows[0].m_enOperateStatus = OPERATE_STATUS_LOGIN_TIMEOUT;
        CAdvTableView view;
        CAdvTableModel model(&view, &rows, nullptr);
        QAbstractItemModelTester tester(&model, QAbstractItemModelTester::FailureReportingMode::QtTest);
        const QModelIndex added = model.index(0, 9), fresh = model.index(1, 9);
        QCOMPARE(model.index(0, 8).data(CVTTableModel::CellTextRole).toString(), QString("Added"));
        QCOMPARE(model.index(1, 8).data(CVTTableModel::CellTextRole).toString(), QString("Not Added"));
        QCOMPARE(added.data(Qt::ForegroundRole).value<QColor>(), QColor(102, 102, 102));

        view.setTableModel(&model);
        view.setModel(view.getTableModel());
        view.resize(1200, 200);
        view.show();
        view.grab(); // painting tells the view where the buttons are
        QSignalSpy add(&view, &CAdvTableView::sigAdds);
        QSignalSpy reset(&view, &CAdvTableView::sigResetPassword);
        QSignalSpy web(&view, &CAdvTableView::sigRemote);
        for (const QModelIndex& cell : {added, fresh}) {
            for (int x : {10, 24, 32, 40, 70})
                QTest::mouseClick(view.viewport(), Qt::LeftButton, {},
                                  view.visualRect(cell).topLeft() + QPoint(BandIndent + x, 5));
        }
        QCOMPARE(add, QList<QList<QVariant>>({{1}}));
        QCOMPARE(reset, QList<QList<QVariant>>({{0}, {1}}));
        QCOMPARE(web.size(), 2);

        const QPoint onAdd = view.visualRect(fresh).topLeft() + QPoint(BandIndent + 10, 20);
        QMouseEvent move(QEvent::MouseMove, onAdd, Qt::NoButton, Qt::NoButton, Qt::NoModifier);
        QApplication::sendEvent(view.viewport(), &move);
        QCOMPARE(view.btnIconPath(1, CAdvTableView::BtnAdd), ":/images/autosearch_add_active.png");

        const QImage emptyPlace =
            view.viewport()->grab({view.visualRect(added).topLeft(), QSize(BandIndent + 30, 40)}).toImage();
        QImage ground = emptyPlace;
        ground.fill(emptyPlace.pixel(0, 0));
        QCOMPARE(emptyPlace, ground);
    }

    void sortsAddressesAsNumbers()
    {
        QList<CUIDeviceBean> rows{CUIDeviceBean(), CUIDeviceBean()};
        rows[0].m_strIp = "10.0.0.10";
        rows[1].m_strIp = "10.0.0.9";
        CAdvTableModel(nullptr, &rows, nullptr).sort(3, Qt::AscendingOrder);
        QCOMPARE(rows[0].m_strIp, "10.0.0.9");
    }
};

QTEST_MAIN(AddTable)
#include "AddTable.moc"
