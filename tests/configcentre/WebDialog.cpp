#include "configcentre/DevWebConfig.h"
#include "support/Toast.h"
#include "support/Widgets.h"
#include "widgets/WaitWidget.h"

#include <QtTest>

class WebDialogTest : public QObject
{
    Q_OBJECT

private slots:
    void closesWhenNoPageLoads()
    {
        DevWebConfig dialog({});
        dialog.show();
        QVERIFY(child<WaitWidget>(&dialog)->isVisible());
        auto* timer = child<QTimer>(&dialog, "oCheckTimer");
        QCOMPARE(timer->interval(), 10000);
        timer->start(1);
        QTRY_VERIFY(!dialog.isVisible());
        QCOMPARE(takeToast(), "Not supported");
        QVERIFY(!timer->isActive());
    }

    void staysOnceThePageHasAnswered()
    {
        DevWebConfig loaded({}), talking({});
        loaded.show();
        talking.show();
        loaded.slotWebLoginFinished();
        loaded.slotCheckTimerOut();
        talking.slotToCSMessage(1, "ready");
        for (const DevWebConfig* dialog : {&loaded, &talking}) {
            QVERIFY(dialog->isVisible() && !child<WaitWidget>(dialog)->isVisible());
            QVERIFY(!child<QTimer>(dialog, "oCheckTimer")->isActive());
        }
        loaded.slotSetUUID(0, "Gate");
        loaded.slotSetUUID(1, "Yard");
        QCOMPARE(loaded.windowTitle(), "Gate");
    }
};

QTEST_MAIN(WebDialogTest)
#include "WebDialog.moc"
