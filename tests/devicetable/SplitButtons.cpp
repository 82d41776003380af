/*
 * Checks that a two-part button keeps its parts apart: the main half emits one signal, and the
 * menu behind the other half emits a different one. The data function builds one widget per row
 * with its two signal names, and the test body then clicks through the halves while two spies
 * count.
 */
#include "devicetable/CModifyIPWgt.h"
#include "devicetable/CSearchDevWgt.h"
#include "support/WarningGuard.h"

#include <QMenu>
#include <QPushButton>
#include <QSignalSpy>
#include <QtTest>

class SplitButtons : public QObject
{
    Q_OBJECT

private slots:
    void eachHalfHasItsOwnSignal_data()
    {
        QTest::addColumn<QWidget*>("button");
        QTest::addColumn<QByteArray>("mainSignal");
        QTest::addColumn<QByteArray>("menuSignal");
        QTest::newRow("search") << static_cast<QWidget*>(new CSearchDevWgt)
                                << QByteArray(SIGNAL(sigSearchBtnClick()))
                                << QByteArray(SIGNAL(sigSearchSettingClick()));
        QTest::newRow("modify addresses")
            << static_cast<QWidget*>(new CModifyIPWgt) << QByteArray(SIGNAL(sigMdfIPBtnClick()))
            << QByteArray(SIGNAL(sigImportClick()));
    }
    void eachHalfHasItsOwnSignal()
    {
        WarningGuard guard;
        QFETCH(QWidget*, button);
        QFETCH(QByteArray, mainSignal);
        QFETCH(QByteArray, menuSignal);
        // Takes over the widget made in the data function, so a failed check that returns early
        // still deletes it.
        const std::unique_ptr<QWidget> owner(button);
        QSignalSpy mainSpy(button, mainSignal);
        QSignalSpy menuSpy(button, menuSignal);
        button->show();
        QVERIFY(QTest::qWaitForWindowExposed(button));

        const auto halves = button->findChildren<QPushButton*>();
        QCOMPARE(halves.last()->objectName(), QString("oSearchMenuBtn"));
        auto* menu = button->findChild<QMenu*>();
        // click() has to return with the menu still open, as the next checks look at it.
        halves.last()->click();
        QVERIFY(menu->isVisible());
        // Directly below the main half: at height 30, the menu starts at that half's local point
        // (0, 30).
        QCOMPARE(menu->pos(), halves.first()->mapToGlobal({0, halves.first()->height()}));
        QVERIFY(menu->width() >= halves.first()->width() + halves.last()->width());
        QCOMPARE(mainSpy.size() + menuSpy.size(), 0);

        // actionGeometry() is in menu coordinates, which mouseClick() expects.
        QTest::mouseClick(menu, Qt::LeftButton, {}, menu->actionGeometry(menu->actions().first()).center());
        QCOMPARE(menuSpy.size(), 1);
        QCOMPARE(mainSpy.size(), 0);
        halves.first()->click();
        QCOMPARE(mainSpy.size(), 1);
    }
};

QTEST_MAIN(SplitButtons)
#include "SplitButtons.moc"
