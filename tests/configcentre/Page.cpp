/*
 * Runs the configuration centre page on a device list owned by the test and checks its table, its
 * refusals and the dialogs it opens. A test fills m_devices, hands its address to the page with
 * setDevList() and then ticks rows and presses commands. It hands the list over again after
 * changing it. SiteControl counts calls and sessions, and cleanup() waits for both to reach zero
 * so that background work cannot run into the next test.
 */
#include "configcentre/CDevCfgMainWgt.h"
#include "configcentre/CKVMCfgDlg.h"
#include "configcentre/CKVMCfgTabelModel.h"
#include "devicepage/CBasicImportDlg.h"
#include "devicetable/CBasicTableView.h"
#include "devicetable/DeviceTableModels.h"
#include "support/Eventually.h"
#include "support/ModalAnswers.h"
#include "support/PageRun.h"
#include "support/Widgets.h"
#include "widgets/CommonPageWdt.h"
#include "widgets/WaitWidget.h"

#include <QAbstractItemModelTester>
#include <QLabel>

/// The configuration centre alone, on a list that the test keeps.
class Page : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        registerQueuedTypes();
        registerDeviceTableModels();
        registerConfigCentreModels();
        SiteControl::load();
        SiteControl::setTimeScale(20);
        m_page = std::make_unique<CDevCfgMainWgt>();
        m_page->show();
    }
    // The page was given a pointer to m_devices, so it goes before the list is cleared. A session
    // that stays open fails the test that opened it.
    void cleanup()
    {
        m_page.reset();
        m_devices.clear();
        QVERIFY(
            eventually([] { return SiteControl::runningCalls() == 0 && SiteControl::openSessions() == 0; }));
    }

    void pagesSortsAndEmptiesItsTable()
    {
        auto* link = child<QPushButton>(m_page.get(), "ToDevManagerBtn");
        auto* table = child<QTableView>(m_page.get());
        auto* count = child<QLabel>(m_page.get(), "oSelectCntLbl");
        QVERIFY(link->isVisible() && !table->isVisible());
        for (int number = 0; number < 510; ++number)
            add(DT_IPC_1).m_strIp = QString("10.0.%1.%2").arg(number / 100).arg(number % 100);
        m_page->setDevList(&m_devices);
        QVERIFY(!link->isVisible() && table->isVisible());
        table->sortByColumn(2, Qt::DescendingOrder);
        checkAll(table);
        m_page->setDevList(&m_devices);
        QCOMPARE(count->text(), QString("500"));
        QCOMPARE(text(table, 0, 2), QString("10.0.4.99"));

        // Turning the page drops the ticks, while the descending order carries over.
        child<CommonPageWdt>(m_page.get())->slotBtnNextClicked();
        QCOMPARE(count->text(), QString("0"));
        QCOMPARE(text(table, 0, 2), QString("10.0.5.9"));

        // Ticks the ten rows first, so that the count of 0 below shows that emptying the list
        // clears them.
        checkAll(table);
        m_devices.clear();
        m_page->setDevList(&m_devices);
        QVERIFY(link->isVisible());
        QCOMPARE(count->text(), QString("0"));
        QCOMPARE(messagesDuring([&] { m_page->slotModifyDevNameBtnClicked(); }),
                 QStringList("Message: Please select devices."));
        // The page must also cope with having no list at all.
        m_page->setDevList(nullptr);
        QCOMPARE(messagesDuring([&] { m_page->slotAduBtnClicked(); }),
                 QStringList("Message: Please add a display control device."));
    }

    // An empty refusal means that the command goes ahead and opens its dialog.
    void checksTheChosenDevices_data()
    {
        QTest::addColumn<QString>("command");
        QTest::addColumn<QList<int>>("types"); // a device's model is its type; a negative one is upgrading
        QTest::addColumn<QString>("refusal");
        const QString notAlike = "Please select IPC or EC devices of the same model.";
        const QString upgrading = "Please do not operate the device that is upgrading.";
        using Types = QList<int>;
        QTest::newRow("names") << "Modify Device Name" << Types{101, 1, 6, 301} << "";
        QTest::newRow("names of a wall")
            << "Modify Device Name" << Types{1, 201} << "This operation only applies to IPC,NVR or EC.";
        QTest::newRow("names while upgrading") << "Modify Device Name" << Types{1, -1} << upgrading;
        QTest::newRow("OSD") << "Modify OSD" << Types{301, 301} << "";
        QTest::newRow("OSD of a recorder") << "Modify OSD" << Types{101} << notAlike;
        // Types 1 and 2 also give two different models, which the OSD command refuses; the servers
        // row below allows 1 and 4 together.
        QTest::newRow("OSD of two models") << "Modify OSD" << Types{1, 2} << notAlike;
        QTest::newRow("servers") << "Management Server" << Types{1, 4} << "";
        QTest::newRow("servers of a recorder")
            << "Intelligent Server" << Types{1, 101} << "This operation only applies to IPC.";
        QTest::newRow("building") << "Import" << Types{4, 5, 6, 101} << "Unsupported device type.";
        // One upgrading device is enough to refuse the whole choice, even beside an idle one.
        QTest::newRow("displays") << "Display and Control Config" << Types{201, -202} << upgrading;
    }
    void checksTheChosenDevices()
    {
        QFETCH(QString, command);
        QFETCH(QList<int>, types);
        QFETCH(QString, refusal);
        // The sign only selects the status: -202 becomes type 202 with an upload running.
        for (const int type : types)
            add(qAbs(type)).m_enUpgradeStatus = type < 0 ? OPERATE_STATUS_UPLOADING : OPERATE_STATUS_NONE;
        m_page->setDevList(&m_devices);
        checkAll(child<QTableView>(m_page.get()));
        // A command may sit on a button or in an action, so both are tried by their text.
        const QStringList messages = messagesDuring([&] {
            click(m_page.get(), command);
            for (QAction* action : m_page->findChildren<QAction*>()) {
                if (action->text() == command)
                    action->trigger();
            }
        });
        // Joining the messages makes an unexpected second one fail the comparison, and a command
        // that goes ahead must leave an empty text.
        QCOMPARE(messages.join('|').remove("Message: "), refusal);
        QCOMPARE(bool(m_page->findChild<CBasicImportDlg*>()), refusal.isEmpty());
        // Neither a refusal nor opening the dialog may log in to a device.
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), 0);
    }

    void saysWhenTheWebPageDoesNotOpen()
    {
        m_devices = PageRun::devices({11});
        m_page->setDevList(&m_devices);
        auto* table = child<CBasicTableView>(m_page.get());
        // The signal carries no device, so the current row has to tell the page which one is
        // meant.
        table->setCurrentIndex(table->model()->index(0, 1));
        QString told; // the tests' platform has no browser
        answerDuring(
            [&] {
                emit table->sigRemote();
                // Waiting here keeps events running until the box has been read; the other
                // function fills the text that ends the wait.
                QTRY_VERIFY_WITH_TIMEOUT(!told.isEmpty(), 30000);
            },
            [&](QWidget* box) {
                told = child<QLabel>(box, "oMsgLabel")->text();
                box->close();
            });
        QVERIFY2(told.startsWith("Failed to open the link."), qPrintable(told));
    }

    void switchesDisplayControllers()
    {
        // The displays are listed in descending order, yet the dialog must show 51, 52 and 53.
        // Device 11 becomes a camera and must not appear there.
        m_devices = PageRun::devices({53, 52, 51, 11});
        for (CUIDeviceBean& dev : m_devices) {
            dev.m_lDevType = dev.m_lDevId == 11 ? DT_IPC_1 : DT_DISPLAY_201;
            dev.m_strModel = "M1";
        }
        // This is device 53, whose row must therefore report a failed login and show dashes for
        // the rest.
        m_devices[0].m_strPassword = "wrong";
        m_page->setDevList(&m_devices);
        click(m_page.get(), "Display and Control Config");
        QTRY_VERIFY_WITH_TIMEOUT(m_page->findChild<CKVMCfgDlg*>(), 30000);
        // The dialog deletes itself after closing, and the guarded pointer turns null then, which
        // the end of the test waits for.
        const QPointer<CKVMCfgDlg> dialog = child<CKVMCfgDlg>(m_page.get());
        auto* table = child<QTableView>(dialog);
        // Watches the model for inconsistent indexes and signals through all later changes; the
        // table owns it.
        new QAbstractItemModelTester(table->model(), table);
        const auto rows = [table] {
            QStringList rows;
            for (int row = 0; row < table->model()->rowCount(); ++row) {
                rows << text(table, row, 1);
                for (int column = 4; column < 8; ++column)
                    rows.last() += '|' + text(table, row, column);
            }
            return rows;
        };
        QStringList expected{"M1_192.168.61.51|Disabled|Splicing Mode|1000M FULL|Login succeeded",
                             "M1_192.168.61.52|-|Splicing Mode|100M FULL|Login succeeded",
                             "M1_192.168.61.53|-|-|-|Login failed(device offline)"};
        QCOMPARE(rows(), expected);
        QCOMPARE(messagesDuring([&] { click(dialog, "KVM Mode"); }),
                 QStringList("Message: Please select a display control device."));

        QTest::mouseClick(table->horizontalHeader()->viewport(), Qt::LeftButton, {}, {60, 12}); // by name
        checkAll(table);
        // The click that ticks all rows lands on the same header and must not undo the sorting by
        // name.
        QVERIFY(table->horizontalHeader()->isSortIndicatorShown());
        auto* overlay = child<WaitWidget>(dialog);
        // No must leave everything idle; only Yes may start the change and bring up the overlay.
        for (const QString answer : {"No", "Yes"}) {
            answerDuring([&] { click(dialog, "KVM Mode"); }, [&](QWidget* box) { click(box, answer); });
            QCOMPARE(overlay->isVisible(), answer == "Yes");
        }
        QTRY_VERIFY_WITH_TIMEOUT(!overlay->isVisible(), 30000);
        // All three rows were ticked, but only 51 may change. 52, which has a dash in the second
        // field, and 53, which never logged in, keep their rows.
        expected[0] = "M1_192.168.61.51|Disabled|KVM Mode|1000M FULL|Configuration modified "
                      "successfully(device restarting)";
        QCOMPARE(rows(), expected);
        dialog->close();
        QTRY_VERIFY(!dialog);
    }

private:
    // Ids count from 1, as the size is read after appending. The returned reference points into
    // the list, so use it before the next add().
    CUIDeviceBean& add(int type)
    {
        m_devices.append(CUIDeviceBean());
        CUIDeviceBean& dev = m_devices.last();
        dev.m_lDevId = m_devices.size();
        dev.m_strIp = QString("10.0.0.%1").arg(dev.m_lDevId);
        dev.m_lDevType = type;
        dev.m_strModel = QString::number(type);
        return dev;
    }
    // The tick box sits at the left end of the header, so the click goes to a fixed spot there.
    static void checkAll(QTableView* table)
    {
        QTest::mouseClick(table->horizontalHeader()->viewport(), Qt::LeftButton, {}, {12, 12});
    }
    // Reads through the table's own model, so row 0 is the first row in its current order.
    static QString text(const QTableView* table, int row, int column)
    {
        return table->model()->index(row, column).data(CVTTableModel::CellTextRole).toString();
    }

    const WarningGuard m_guard;
    const ProgramFolder m_folder;
    // Declared before the page, which holds its address, so it outlives the page on destruction
    // too.
    QList<CUIDeviceBean> m_devices;
    std::unique_ptr<CDevCfgMainWgt> m_page;
};

QTEST_MAIN(Page)
#include "Page.moc"
