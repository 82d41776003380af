/*
 * Checks a device table from two sides: the texts its model gives for a bean, and the buttons its
 * view paints in the operation column. The model reads a list of beans owned by the test through a
 * pointer, so a change in that list shows in the next read. The view gets synthetic mouse events,
 * and its signals and icon paths tell what they hit.
 */
#include "maintenance/CMtnTableModel.h"
#include "maintenance/CMtnTableView.h"

#include <QAbstractItemModelTester>
#include <QtTest>

class DeviceTableTest : public QObject
{
    Q_OBJECT

private slots:
    void showsTheStateOfADevice()
    {
        QList<CUIDeviceBean> rows{CUIDeviceBean()};
        rows[0].m_strMac = "0200AABBCC01";
        CMtnTableModel model(nullptr, &rows);
        const QAbstractItemModelTester tester(&model);
        const auto text = [&](int column) {
            return model.index(0, column).data(model.CellTextRole).toString();
        };
        QCOMPARE(text(model.MacColumn), "02:00:AA:BB:CC:01");
        QCOMPARE(text(model.LoginColumn), "Not logged in");
        const QMap<int, QString> statuses{{-1, ""},
                                          {12, "Channel upgrade failed"},
                                          {13, ""},
                                          {14, ""},
                                          {21, ""},
                                          {37, "Modification failed(invalid IP)"},
                                          {43, "Not supported"},
                                          {46, "--"},
                                          {51, "Restart succeeded"},
                                          {61, ""}};
        for (const int status : statuses.keys()) {
            rows[0].m_enOperateStatus = status;
            QCOMPARE(text(model.StatusColumn), statuses[status]);
        }
    }

    void paintedButtonsAnswerTheMouse()
    {
        QList<CUIDeviceBean> rows{CUIDeviceBean()};
        CMtnTableView view;
        // The model needs the view's address, so the view is made first. Being declared last, the
        // model is destroyed before the view and the list.
        CMtnTableModel model(&view, &rows);
        view.setModel(&model);
        view.setColumnWidth(model.OperationColumn, 140);
        view.resize(1500, 200);
        view.show();
        // Forces a paint now, where show() alone may leave it to the event loop.
        view.grab();
        QString pressed;
        connect(&view, &CMtnTableView::sigDetails, [&] { pressed += 'D'; });
        connect(&view, &CMtnTableView::sigDevmtnDlg, [&] { pressed += 'M'; });
        connect(&view, &CMtnTableView::sigRestart, [&] { pressed += 'R'; });
        connect(&view, &CMtnTableView::sigCloudServe, [&] { pressed += 'C'; });
        const QPoint band = view.visualRect(model.index(0, model.OperationColumn)).topLeft() + QPoint(10, 20);
        // The clicks go from left to right, the first one 40 pixels left of the column. Seven
        // clicks may leave just four letters, so at least three must press nothing, and the
        // letters follow the order of the buttons.
        for (const int x : {-50, 12, 28, 44, 84, 108, 125})
            QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, band + QPoint(x, 0));
        QCOMPARE(pressed, "DMRC");

        QMouseEvent move(QEvent::MouseMove, band + QPoint(70, 0), Qt::NoButton, {}, {});
        // Sent straight to the viewport, so the hover state is set without moving the real
        // pointer.
        QApplication::sendEvent(view.viewport(), &move);
        QCOMPARE(view.btnIconPath(0, view.BtnRestart), ":/images/restart_active.png");
        QCOMPARE(view.btnIconPath(0, view.BtnCloud), ":/images/cloud_inactive.png");
    }
};

QTEST_MAIN(DeviceTableTest)
#include "DeviceTable.moc"
