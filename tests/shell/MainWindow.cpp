#include "CVTTMainWind.h"
#include "StartUp.h"
#include "base/CCustomizedProduct.h"
#include "store/CDevManager.h"
#include "store/CProManager.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "upgrade/CUgdThread.h"
#include "widgets/Look.h"

#include <QtTest>

/// The real main window on an empty program folder.
class MainWindow : public QObject
{
    Q_OBJECT

private slots:
    void isBuiltWithoutComplaint()
    {
        const WarningGuard guard;
        ProgramFolder folder(ProgramFolder::ShippedResources);
        CCustomizedProduct::instance()->load();
        CUgdThread::instance()->init();
        registerTypes();
        applyLook();
        {
            CVTTMainWind window;
            window.show();
            QVERIFY(QTest::qWaitForWindowExposed(&window));
        }
        CDevManager::release();
        CProManager::release();
        CDbManager::CloseConnection();
    }
};

QTEST_MAIN(MainWindow)
#include "MainWindow.moc"
