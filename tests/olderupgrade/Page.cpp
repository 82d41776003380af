/*
 * Tests the page that lists devices for an upgrade and the offline and online dialogs it opens.
 * Pressing the upgrade button first checks the selection and then asks for logins through a
 * signal; a handler in the test logs the device in and hands it back, which opens the dialog.
 * Confirming there comes back as a signal with the file and the devices, and the tests compare
 * that request. Devices that are merely listed are plain beans, while those that reach a dialog
 * have a session with a simulated recorder, which cleanup closes.
 */
#include "base/CCustomizedProduct.h"
#include "base/Common.h"
#include "device/LoginHelpers.h"
#include "olderupgrade/CUgdMainWgt.h"
#include "olderupgrade/CUgdOfflineDlg.h"
#include "olderupgrade/CUgdWgtTableModel.h"
#include "support/Devices.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "support/Widgets.h"
#include "upgradecentre/CUgdOnlineDlg.h"
#include "upgradetables/COnlineUgdDlgTableModel.h"
#include "upgradetables/UpgradeTableModels.h"

#include <QAbstractItemModelTester>
#include <QtTest>

namespace
{

using Devices = QList<CUIDeviceBean>;
using Model = CUgdWgtTableModel;

const char Site[] = R"({"devices": [
    {"address": "10.0.0.1", "type": 101, "channels": [{"name": "Gate"}, {"status": 0}, {"name": "Yard"}]},
    {"address": "10.0.0.2", "type": 101, "channels": 600}]})";

// Fills a bean without logging in. The id is also the last part of the address, so device(10) is
// 10.0.0.10.
CUIDeviceBean device(int id, qint64 type = DT_IPC_1, qint64 status = OPERATE_STATUS_NONE)
{
    CUIDeviceBean dev;
    dev.m_lDevId = id;
    dev.m_lDevType = type;
    dev.m_strIp = QStringLiteral("10.0.0.%1").arg(id);
    dev.m_enOperateStatus = status;
    return dev;
}

QStringList column(const QWidget* in, int column)
{
    const QAbstractItemModel* rows = child<QTableView>(in)->model();
    QStringList texts;
    for (int row = 0; row < rows->rowCount(); ++row)
        texts << rows->index(row, column).data(Model::CellTextRole).toString();
    return texts;
}

void clickHeader(const QWidget* in, int section)
{
    QHeaderView* header = child<QTableView>(in)->horizontalHeader();
    QTest::mouseClick(header->viewport(), Qt::LeftButton, {},
                      {header->sectionViewportPosition(section) + 15, 10});
}

void clickRow(const QWidget* in, int row, Qt::KeyboardModifiers keys = {})
{
    auto* view = child<QTableView>(in);
    QTest::mouseClick(view->viewport(), Qt::LeftButton, keys,
                      view->visualRect(view->model()->index(row, 2)).center());
}

/// Presses "OK" and agrees; returns what the message box said.
QString pressOk(QWidget* dialog)
{
    QString said;
    answerDuring([&] { click(dialog, "oOkBtn"); },
                 [&](QWidget* box) {
                     // The handler can be given the dialog itself, because that is modal too. It
                     // must be skipped, or its own button would be pressed again.
                     if (box == dialog)
                         return;
                     said = child<QLabel>(box, "oMsgLabel")->text();
                     click(box, "oOkBtn");
                     box->close();
                 });
    return said;
}

/// Presses "Upgrade" and works in the dialog that opens, which is closed afterwards.
void inDialog(QWidget* page, const std::function<void(QWidget*)>& work)
{
    bool opened = false;
    answerDuring([&] { click(page, "oUgdBtn"); },
                 [&](QWidget* dialog) {
                     // Runs the work for the first window only. Message boxes that come up during
                     // the work belong to pressOk.
                     if (std::exchange(opened, true))
                         return;
                     work(dialog);
                     click(dialog, "oCancelBtn");
                 });
    QVERIFY(opened);
}

} // namespace

class PageTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<ProgramFolder> m_folder;
    WarningGuard m_guard;
    Devices m_logins;

    CUIDeviceBean recorder(int id)
    {
        CUIDeviceBean dev = siteDevice(QStringLiteral("10.0.0.%1").arg(id));
        dev.m_lDevId = id;
        dev.m_lpUserID = loginDevice(dev);
        getDevTypeAndChnNum(dev);
        // Kept with its session handle so that cleanup can log it out even if the test stops
        // early.
        m_logins << dev;
        return dev;
    }

private slots:
    void initTestCase()
    {
        registerUpgradeTableModels();
        registerOlderUpgradeModels();
    }
    void cleanupTestCase() { KAVRIX_Cleanup(); }
    void init()
    {
        m_folder = std::make_unique<ProgramFolder>();
        QVERIFY(SiteControl::load(Site));
        KAVRIX_Init();
        // The setting outlives a test, and one of them sets it to 0, so it is put back here.
        CCustomizedProduct::instance()->m_oProductInfo.m_nOnlineUpgrade = 1;
    }
    void cleanup()
    {
        // The list is emptied while its devices are logged out, so the next test does not log them
        // out again. The count of open sessions is right only after this.
        for (CUIDeviceBean& dev : std::exchange(m_logins, {}))
            logoutDevice(dev);
        m_folder.reset();
        QCOMPARE(SiteControl::openSessions(), 0);
    }

    void tabsShareDevicesColumnsAndOrder()
    {
        CUgdMainWgt page;
        Devices devices{device(10, DT_IPC_1, OPERATE_STATUS_CHN_UPGRADING),
                        device(9, DT_IPC_1, OPERATE_STATUS_WAIT_UPGRADE),
                        device(2, DT_IPC_1, OPERATE_STATUS_CHN_UPGRADE_TIMEOUT)};
        devices[0].m_lUpgChnNo = 3;
        devices[1].m_lProgress = 45;
        page.setDevList(devices);
        page.show();
        const QAbstractItemModelTester tester(child<QTableView>(&page)->model());
        QCOMPARE(column(&page, Model::IpColumn), QStringList({"10.0.0.2", "10.0.0.9", "10.0.0.10"}));
        QCOMPARE(column(&page, Model::ProgressColumn), QStringList({"--", "45", "--"}));
        QCOMPARE(column(&page, Model::StatusColumn), QStringList({"", "45", "Upgrading channel3..."}));
        QVERIFY(child<QTableView>(&page)->isColumnHidden(Model::GatewayColumn));

        CUICustomMadeBean columns;
        columns.m_bShowGateway = true;
        page.setColumns(columns);
        // A click on the column that already sorts turns the order round; the one after it, on the
        // check column, selects the three rows.
        clickHeader(&page, Model::IpColumn);
        clickHeader(&page, Model::CheckColumn);
        const QLabel* count = child<QLabel>(&page, "oSelectCntLbl");
        QCOMPARE(count->text(), "3");

        child<QTabBar>(&page)->setCurrentIndex(1);
        QCOMPARE(child<QTableView>(&page)->objectName(), "oOnlineTbv");
        // The second tab takes over the reversed order and the gateway column, but not the
        // selection, so the count below is 0.
        QCOMPARE(column(&page, Model::IpColumn), QStringList({"10.0.0.10", "10.0.0.9", "10.0.0.2"}));
        QVERIFY(!child<QTableView>(&page)->isColumnHidden(Model::GatewayColumn));
        QCOMPARE(count->text(), "0");
        // Called while the online tab is in front, it also has to clear the three rows chosen on
        // the other tab, as the count shows after going back.
        page.clearSelection();
        child<QTabBar>(&page)->setCurrentIndex(0);
        QCOMPARE(count->text(), "0");

        // Set before the page is built, which then has a single tab.
        CCustomizedProduct::instance()->m_oProductInfo.m_nOnlineUpgrade = 0;
        CUgdMainWgt offlineOnly;
        offlineOnly.show();
        QCOMPARE(child<QTabBar>(&offlineOnly)->count(), 1);
    }

    void refusesOrAsksForLogins_data()
    {
        QTest::addColumn<Devices>("devices");
        QTest::addColumn<int>("tab");
        QTest::addColumn<QString>("outcome");
        QTest::newRow("none") << Devices() << 0 << "Message: Please select devices.";
        QTest::newRow("mixed") << Devices{device(1), device(2, DT_NVR_101)} << 0
                               << "Message: Please select devices of the same type: IPC,NVR or Display.";
        // Status 39 counts as upgrading, so no login is asked for.
        QTest::newRow("busy") << Devices{device(1), device(2, 1, 39)} << 1
                              << "Message: Please do not select devices that are upgrading.";
        QTest::newRow("first row decides")
            << Devices{device(1, 1, 8), device(2, 1, 20)} << 0
            << "Message: Device upgrade completed. Please click Refresh first.";
        QTest::newRow("door station")
            << Devices{device(1), device(2, DT_DOOR_STATION_4)} << 0 << "2 for task 10";
        QTest::newRow("online") << Devices{device(1)} << 1 << "1 for task 14";
    }
    void refusesOrAsksForLogins()
    {
        QFETCH(Devices, devices);
        QFETCH(int, tab);
        CUgdMainWgt page;
        page.show();
        page.setDevList(devices);
        child<QTabBar>(&page)->setCurrentIndex(tab);
        QString asked;
        connect(&page, &CUgdMainWgt::sigLoginUgd, [&](Devices& chosen, ULONG task) {
            asked = QStringLiteral("%1 for task %2").arg(chosen.size()).arg(task);
        });
        click(&page, "oLoginBtn");
        // Asking for a login needs no selection: the list is empty and the task is 8. The note is
        // emptied here so that the outcome below holds just what the upgrade button caused.
        QCOMPARE(std::exchange(asked, {}), "0 for task 8");
        clickHeader(&page, Model::CheckColumn);
        const QStringList messages = messagesDuring([&] { click(&page, "oUgdBtn"); });
        // Message and request are joined, so a refusal that asks for logins all the same would not
        // match.
        QTEST(QString(messages.join('\n') + asked), "outcome");
    }

    void localUpgradeNamesFileAndChannels()
    {
        m_folder->write("new.zip", "firmware");
        const QString package = m_folder->path() + "new.zip";
        CUgdMainWgt page;
        page.show();
        page.setDevList({device(1, DT_NVR_101)});
        clickRow(&page, 0);
        // Stands in for the program around the page: it logs the device in and returns it through
        // the slot within the signal, so the dialog opens while the button is still being handled.
        connect(&page, &CUgdMainWgt::sigLoginUgd, [&](Devices&, ULONG task) {
            CUIDeviceBean dev = recorder(1);
            dev.m_lUpgChnNum = 5; // left from an earlier upgrade
            page.onsigDevUgdSelectedDevListslot({dev}, task);
        });
        Devices request;
        QString path;
        connect(&page, &CUgdMainWgt::sigUpgradeInfo, [&](const QString& file, int, Devices& devices) {
            path = file;
            request = devices;
        });

        inDialog(&page, [&](QWidget* dialog) {
            const QAbstractItemModelTester tester(child<QTableView>(dialog)->model());
            // A login result that arrives while a dialog is open must not replace its devices, and
            // the title still names 10.0.0.1.
            page.onsigDevUgdSelectedDevListslot({device(7)}, CUgdMainWgt::OfflineTask); // a late login
            QCOMPARE(dialog->windowTitle(), "Offline Upgrade (10.0.0.1)");
            QCOMPARE(column(dialog, 1),
                     QStringList({"10.0.0.1", "   10.0.0.1_Channel1", "   10.0.0.1_Channel3"}));
            // The checks run in a fixed order: first the file, then the selection, then the
            // question whether to go on.
            QCOMPARE(pressOk(dialog), "Please select the upgrade file.");
            chooseFile(package, [&] { click(dialog, "oFileBtn"); });
            // The rows start out selected, so this click clears them and the second one selects
            // them again.
            clickHeader(dialog, 0);
            QCOMPARE(pressOk(dialog), "Please select devices.");
            clickHeader(dialog, 0);
            QCOMPARE(pressOk(dialog), "Do you want to upgrade the software?");
        });
        QCOMPARE(path, package);
        QCOMPARE(getConfigValue("UpgradeFilePath"), package);
        QCOMPARE(request.size(), 1);
        QCOMPARE(request[0].m_lDevId, 1);
        // The two channels replace the 5 left in the bean, and the second id is 3, the number of
        // the channel and not its place in the list.
        QCOMPARE(request[0].m_lUpgChnNum, 2);
        QCOMPARE(request[0].m_arrUpgChnId[1], 3);

        inDialog(&page, [&](QWidget* dialog) {
            // Row 0 is the recorder, row 1 "Gate" and row 2 "Yard". The two chosen channels still
            // make a single request, which carries the name "Yard".
            clickRow(dialog, 2);
            clickRow(dialog, 1, Qt::ControlModifier);
            pressOk(dialog);
        });
        QCOMPARE(request.size(), 1);
        QCOMPARE(request[0].m_strDevName, "Yard");
        QCOMPARE(request[0].m_lUpgChnNum, 2);

        // With the remembered package gone, the field falls back to its folder. The channels
        // cannot be queried either, and the dialog still opens with the recorder's row alone.
        QVERIFY(QFile::remove(package));
        SiteControl::inject(Fault("KAVRIX_QueryVideoChlDetailList").failsWith(10));
        inDialog(&page, [&](QWidget* dialog) {
            QCOMPARE(child<QLineEdit>(dialog, "oUpdFileEdt")->text(), m_folder->path());
            QCOMPARE(column(dialog, 1), QStringList{"10.0.0.1"});
        });
    }

    void channelsStayWithinTheirRoom()
    {
        CUIDeviceBean dev = recorder(2);
        m_folder->write("new.zip", "firmware");
        setConfigValue("UpgradeFilePath", m_folder->path() + "new.zip");
        CUgdOfflineDlg dialog;
        dialog.loadFilePath();
        dialog.setDevList({dev});
        QList<qint64> counts;
        connect(&dialog, &CUgdOfflineDlg::sigOfflineUpgrade, [&](const QString&, int, Devices& entries) {
            for (const CUIDeviceBean& entry : entries)
                counts << entry.m_lUpgChnNum;
        });
        pressOk(&dialog);
        // One entry holds as many channels as ChannelIds has room for, and the other 600 -
        // Capacity go into a second entry for the same recorder.
        QCOMPARE(counts, QList<qint64>({ChannelIds::Capacity, 600 - ChannelIds::Capacity}));

        dev.m_lChannelNum = 4; // the recorder has got more channels since it was logged into
        QCOMPARE(CUgdOfflineDlg::channelsOf(dev).size(), 4);
    }

    void givesUpOnASilentRecorderButNotOnASilentChannel()
    {
        SiteControl::setTimeScale(100);
        const CUIDeviceBean dev = recorder(2);
        // One channel that does not answer is left out and the others are still asked: 600 - 1 =
        // 599.
        SiteControl::inject(Fault("KAVRIX_GetDevChlBasicInfo").next(1).timesOut());
        QCOMPARE(CUgdOfflineDlg::channelsOf(dev).size(), 599);

        // Now the list query fails as well from its second call on. With both silent the result is
        // empty, not the ten channels that had answered.
        SiteControl::inject(Fault("KAVRIX_GetDevChlBasicInfo").after(10).timesOut());
        SiteControl::inject(Fault("KAVRIX_QueryVideoChlDetailList").after(1).timesOut());
        QCOMPARE(CUgdOfflineDlg::channelsOf(dev).size(), 0);
        // The first run asked 600 times. The second stopped after ten answers and one timeout
        // instead of waiting for the other 589 channels.
        QCOMPARE(SiteControl::calls("KAVRIX_GetDevChlBasicInfo"), 600 + 11);
    }

    void canBeDeletedUnderItsFileChooser()
    {
        QPointer<CUgdOfflineDlg> dialog = new CUgdOfflineDlg;
        // The dialog goes away while its own click handler waits for the chooser, so that handler
        // must not touch the dialog once the chooser returns.
        answerDuring([&] { click(dialog, "oFileBtn"); }, [&](QWidget*) { delete dialog; });
        QVERIFY(!dialog && !QApplication::activeModalWidget());
    }

    void onlineDialogGetsChannelsAndAsksTheCloud()
    {
        CUgdMainWgt page;
        page.show();
        page.setDevList({recorder(1)});
        child<QTabBar>(&page)->setCurrentIndex(1);
        clickRow(&page, 0);
        inDialog(&page, [&](QWidget* dialog) {
            QCOMPARE(dialog->windowTitle(), "Online Upgrade (10.0.0.1)");
            static_cast<CUgdOnlineDlg*>(dialog)->soltExpandRow(0);
            // Skips the recorder's own row and leaves the channels that expanding has added.
            QCOMPARE(column(dialog, COnlineUgdDlgTableModel::NameColumn).mid(1),
                     QStringList({"Gate", "Yard"}));
            // The versions arrive later, row by row. An empty text means that a row has no answer
            // yet, since contains compares whole strings.
            QTRY_VERIFY_WITH_TIMEOUT(!column(dialog, COnlineUgdDlgTableModel::NewVersionColumn).contains(""),
                                     60000);
        });
    }
};

QTEST_MAIN(PageTest)
#include "Page.moc"
