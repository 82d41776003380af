/*
 * Opens the settings dialogs for one camera or many and compares three accounts of a save: the
 * banner in the dialog, the settings that the simulated cameras hold afterwards, and the status or
 * data in the device list. Centre starts the program on a site and waits until it is quiet;
 * SiteControl then changes passwords, drops cameras or makes calls slow or fail at a chosen
 * moment. Several tests follow a camera whose port, name or address is changed by the save itself.
 * Others end a batch midway and check that no session stays open.
 */
#include "support/CentreUser.h"
#include "support/Mouse.h"
#include "support/Typing.h"

#include <QSlider>
#include <QStackedWidget>

namespace
{

QString cameras(int count)
{
    return QStringLiteral(R"({"generate": [{"count": %1, "from": "10.64.0.1", "model": "IPC-R4"}]})")
        .arg(count);
}

QString address(int number)
{
    return QStringLiteral("10.64.0.%1").arg(number);
}

// Asks the simulated camera and not the program, so it shows what has really arrived there.
QString nameServerOf(int number)
{
    return SiteControl::device(address(number)).record<KAVRIX_DNS_CFG_S>(KAVRIX_GET_DNS_CFG).preferredServer;
}

/// The running program with a listed site, at its configuration centre.
struct Centre : CentreUser {
    // The base class is set up before the member it refers to, so its constructor may keep the
    // reference to program but must not use it yet.
    explicit Centre(const QString& site) : CentreUser(program), program(site)
    {
        program.start();
        QVERIFY(list.seesDevices(SiteControl::deviceCount()));
        // Sessions from the first listing have to be closed, so that later checks for open
        // sessions concern the dialogs alone.
        QVERIFY(eventually([] { return SiteControl::openSessions() == 0; }));
    }

    // Checks the rows in the model of the device list, not in that of the configuration centre,
    // without any clicks.
    void checkAllListed() const
    {
        static_cast<CVTTableModel*>(child<QTableView>(list.page(), "oTableView")->model())->checkAll();
    }
    // Needs an open dialog and leaves it on the DNS page. It returns without waiting for the
    // result; callers use awaitBanner for that.
    void sendNameServer(const QString& server) const
    {
        click(dialog(), "DNS");
        typeInto(dialog(), "oPrefDnsWgt", server);
        typeInto(dialog(), "oAlterDnsWgt", server);
        click(dialog(), "Save");
    }

    // Must stand before list, which is made from it: members are initialised in the order of their
    // declaration.
    RunningProgram program;
    const Installer list{program};
};

} // namespace

/// Basic and channel settings, from the buttons of the configuration centre to the devices.
class SettingsDialogs : public QObject
{
    Q_OBJECT

private slots:
    void savesOnFortyCamerasOfWhichTwoRefuse()
    {
        const Centre centre(cameras(40));
        // Changed after the site was listed, so the program logs in with the old password and
        // fails. Camera 2 below lets it in but refuses the setting, which gives the two kinds of
        // failure that the loop tells apart.
        SiteControl::device(address(7)).setPassword("changed");
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").of("10.64.0.2").failsWith(KAVRIX_ERROR_REFUSED));
        QVERIFY(centre.openForAll());
        QCOMPARE(centre.dialog()->windowTitle(), "Basic Config (40 devices selected)");
        QCOMPARE(child<QStackedWidget>(centre.dialog())->currentWidget()->objectName(), "CTimeCfgWgt");

        centre.sendNameServer("9.9.9.9");
        // Two failures among forty are enough for this banner, while the other 38 cameras keep the
        // new value.
        QCOMPARE(centre.awaitBanner(), "Unable to save!");
        for (int number = 1; number <= 40; ++number) {
            QCOMPARE(nameServerOf(number) == "9.9.9.9", number != 2 && number != 7);
            QCOMPARE(centre.list.device(address(number)).m_enOperateStatus,
                     number == 2   ? OPERATE_STATUS_OPERATE_FAILED
                     : number == 7 ? OPERATE_STATUS_LOGIN_FAILED
                                   : OPERATE_STATUS_OPERATE_SUCCEED);
        }

        // The next save has a tally of its own.
        SiteControl::removeFaults();
        // With the old password back, camera 7 can be reached again, and the fault on camera 2 is
        // gone. The success banner then shows that the earlier failures are not carried over.
        SiteControl::device(address(7)).setPassword(SiteControl::device(address(1)).password());
        click(centre.dialog(), "Storage");
        answerDuring([&] { click(centre.dialog(), "Format"); }, [](QWidget* box) { click(box, "OK"); });
        QCOMPARE(centre.awaitBanner(), "Formatted successfully!");
        // Forty calls for forty cameras, so those that failed before take part again.
        QCOMPARE(SiteControl::calls("KAVRIX_FormatContainers"), 40);
        QVERIFY(centre.closeDialog());
    }

    void reportsACameraThatRefusedBeforeTheDialogOpened()
    {
        const Centre centre(cameras(3));
        // Here the login fails already while the dialog is being opened. The camera still counts
        // in the title, and its failure must still show in the banner of a later save.
        SiteControl::device(address(1)).setPassword("changed");
        QVERIFY(centre.openForAll());
        QCOMPARE(centre.dialog()->windowTitle(), "Basic Config (3 devices selected)");
        centre.sendNameServer("9.9.9.9");
        QCOMPARE(centre.awaitBanner(), "Unable to save!");
        QCOMPARE(nameServerOf(2), "9.9.9.9");
        QCOMPARE(nameServerOf(3), "9.9.9.9");
        QVERIFY(centre.closeDialog());
    }

    void changesThePageByKeyboard()
    {
        const Centre centre(cameras(1));
        QVERIFY(centre.openForAll());
        auto* firstPage = child<QPushButton>(centre.dialog(), "oCfgBtn");
        // A click with the mouse must not set the mark for keyboard focus; the arrow keys below
        // must.
        clickOn(firstPage);
        QVERIFY(!firstPage->property("keyboardFocus").toBool());
        // Puts a text into the banner, so that the check at the end can show that changing the
        // page clears it.
        click(centre.dialog(), "Save");
        QCOMPARE(centre.awaitBanner(), "Saved!");
        for (const char* page : {"Time", "DST"}) {
            // The key goes to whatever has the focus at that moment, so the loop proves that the
            // focus moves on one page with each press.
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Down);
            QCOMPARE(QApplication::focusWidget()->property("text"), page);
            QVERIFY(QApplication::focusWidget()->property("keyboardFocus").toBool());
        }
        QCOMPARE(child<CResultBanner>(centre.dialog())->text(), "");
        QVERIFY(centre.closeDialog());
    }

    void followsCamerasToTheirNewPort()
    {
        Centre centre(cameras(3));
        // Saved as a project first, because the new port is checked there after a restart.
        QVERIFY(centre.list.save("Harbour"));
        QVERIFY(centre.openForAll());
        click(centre.dialog(), "Port");
        typeInto(centre.dialog(), "oHttpPortEdt", "8080");
        answerDuring([&] { click(centre.dialog(), "Save"); }, [](QWidget* box) { click(box, "oOkBtn"); });
        QCOMPARE(centre.awaitBanner(), "Saved!");

        // Every camera is logged in anew for this, and no result may bring the old port back.
        click(centre.dialog(), "Storage");
        click(centre.dialog(), "Save");
        QCOMPARE(centre.awaitBanner(), "Saved!");
        QVERIFY(centre.closeDialog());
        centre.program.restart();
        centre.list.openProject("Harbour");
        // After the restart the entries come from the stored project, so the new port must have
        // been written there and not just kept in memory.
        for (int number = 1; number <= 3; ++number)
            QCOMPARE(centre.list.device(address(number)).m_nPort, 8080);
    }

    void renamesTheFirstDeviceThatLogsIn()
    {
        Centre centre(cameras(2));
        QVERIFY(centre.list.save("Harbour"));
        // Camera 1 is gone but still listed. The title below shows that the dialog turned to
        // camera 2, the first one that answers.
        SiteControl::device(address(1)).drop();
        QVERIFY(centre.openForAll());
        QCOMPARE(centre.dialog()->windowTitle(), "Basic Config (10.64.0.2)");
        // "%1" is the placeholder of QString::arg. The name has to come through as typed, which
        // would fail if it were used as a pattern on its way.
        typeInto(centre.dialog(), "oDevNamEdt", "Quay %1");
        // The Return key in the name field has to save just as the button would.
        QTest::keyClick(child<QWidget>(centre.dialog(), "oDevNamEdt"), Qt::Key_Return);
        QCOMPARE(centre.awaitBanner(), "Saved!");
        // A later result must not bring the old name back.
        centre.sendNameServer("9.9.9.9");
        QCOMPARE(centre.awaitBanner(), "Saved!");
        QVERIFY(centre.closeDialog());

        QCOMPARE(SiteControl::device(address(2)).name(), "Quay %1");
        centre.program.restart();
        centre.list.openProject("Harbour");
        QCOMPARE(centre.list.device(address(2)).m_strDevName, "Quay %1");
    }

    void followsACameraToItsNewAddress()
    {
        const Centre centre(cameras(1));
        QVERIFY(centre.openForAll());
        click(centre.dialog(), "Network");
        typeInto(centre.dialog(), "oIpAddrWgt", address(77));
        answerDuring([&] { click(centre.dialog(), "Save"); }, [](QWidget* box) { click(box, "Yes"); });
        QCOMPARE(centre.awaitBanner(), "Saved!");
        // Looking up an address gives something that converts to false while no camera is there,
        // so this waits until the camera has moved.
        QVERIFY(eventually([] { return bool(SiteControl::device(address(77))); }));
        // The same serial number at the new address shows that the entry has moved with the
        // camera.
        QCOMPARE(centre.list.device(address(77)).m_strSerialNum, SiteControl::device(address(77)).serial());
        QCOMPARE(centre.dialog()->windowTitle(), "Basic Config (10.64.0.77)");

        // A second save from the same dialog can succeed only if the dialog uses the new address
        // from now on.
        click(centre.dialog(), "Storage");
        chooseEntry(centre.dialog(), "comboBox_Strategy", "Alarm Recording Only");
        click(centre.dialog(), "Save");
        QCOMPARE(centre.awaitBanner(), "Saved!");
        QVERIFY(centre.closeDialog());
    }

    void followsACameraThatGetsAFixedAddressAfterDhcp()
    {
        Centre centre(R"({"devices": [{"address": "10.64.0.1", "dhcpAddress": "10.64.0.50"}]})");
        QVERIFY(centre.list.save("Harbour"));
        // Saves, agrees to the question and returns the banner; used for both changes of the
        // address.
        const auto saveNetwork = [&] {
            answerDuring([&] { click(centre.dialog(), "Save"); }, [](QWidget* box) { click(box, "Yes"); });
            return centre.awaitBanner();
        };
        QVERIFY(centre.openForAll());
        click(centre.dialog(), "Network");
        chooseEntry(centre.dialog(), "oIpTypeCmb", "DHCP");
        QCOMPARE(saveNetwork(), "Saved!");
        QTRY_VERIFY(SiteControl::device(address(50)));
        // Formatting logs in anew, and must not meet another device at the old address.
        click(centre.dialog(), "Storage");
        answerDuring([&] { click(centre.dialog(), "Format"); }, [](QWidget* box) { click(box, "OK"); });
        QCOMPARE(centre.awaitBanner(), "Formatted successfully!");
        click(centre.dialog(), "Network");
        chooseEntry(centre.dialog(), "oIpTypeCmb", "Static IP Address");
        // The second move, from .50 to .77, is typed in by the user, so the program has to follow
        // both kinds of change in a row.
        typeInto(centre.dialog(), "oIpAddrWgt", address(77));
        QCOMPARE(saveNetwork(), "Saved!");
        QTRY_VERIFY(SiteControl::device(address(77)));
        QCOMPARE(centre.list.device(address(77)).m_strSerialNum, SiteControl::device(address(77)).serial());
        QVERIFY(centre.closeDialog());
        centre.program.restart();
        centre.list.openProject("Harbour");
        QCOMPARE(centre.list.device(address(77)).m_strSerialNum, SiteControl::device(address(77)).serial());
    }

    void brightensAllCamerasThatLogIn()
    {
        const Centre centre(cameras(45));
        SiteControl::device(address(9)).setPassword("changed");
        CAdvCfgDlg* const dialog = centre.openAdvancedForAll();
        QVERIFY(dialog);
        QCOMPARE(dialog->windowTitle(), "Advanced Config (45 devices selected)");

        // The End key takes the slider to its maximum, which the loop below expects as 255 in the
        // cameras.
        QTest::keyClick(child<QSlider>(child<QWidget>(dialog, "oBrightnessSlider")), Qt::Key_End);
        QTRY_COMPARE_WITH_TIMEOUT(child<CResultBanner>(dialog)->text(), "Unable to save!", 30000);
        for (int number = 1; number <= 45; ++number) {
            const DeviceControl camera = SiteControl::device(address(number));
            // Compares two truths: 44 cameras have the full value, and camera 9, which refuses the
            // login, must not.
            QCOMPARE(camera.record<KAVRIX_IMAGE_ENHANCE_S>(KAVRIX_GET_IMAGE_ENHANCE).brightness == 255,
                     number != 9);
        }
        QCOMPARE(centre.list.device(address(9)).m_enOperateStatus, OPERATE_STATUS_LOGIN_FAILED);
        QVERIFY(centre.closeDialog(dialog));
    }

    void opensNothingWhenNobodyLogsIn()
    {
        const Centre centre(cameras(3));
        SiteControl::inject(Fault("KAVRIX_Login_V30").failsWith(KAVRIX_ERROR_CREDENTIALS));
        centre.pressForAll();
        // The page is covered while the logins run. Once all have failed the cover has to go
        // without a dialog taking its place.
        QVERIFY(centre.isCovered());
        QVERIFY(eventually([&] { return !centre.isCovered(); }));
        QVERIFY(!centre.dialog());
        QCOMPARE(centre.list.device(address(3)).m_enOperateStatus, OPERATE_STATUS_LOGIN_FAILED);
    }

    void refusesIndoorStations()
    {
        const Centre centre(R"({"generate": [{"count": 1, "from": "10.64.0.1", "type": 1},
                                             {"count": 1, "from": "10.64.0.2", "type": 6}]})");
        // The message has to appear during the press itself, and the page must not be left covered
        // after it.
        QCOMPARE(messagesDuring([&] { centre.pressForAll(); }),
                 QStringList{"Message: Unsupported device type."});
        QVERIFY(!centre.isCovered());
    }

    void opensNothingAfterASwitchOfProjects()
    {
        const Centre centre(cameras(2));
        QVERIFY(centre.list.save("Harbour"));
        // One camera is checked, so Quay holds just that one while Harbour holds both.
        centre.list.check(address(1));
        QVERIFY(centre.list.save("Quay"));
        centre.list.openProject("Harbour");
        // Longer than the dialog takes to be made.
        SiteControl::inject(Fault("KAVRIX_Login_V30").takes(40));
        centre.pressForAll();
        QVERIFY(eventually([] { return SiteControl::runningCalls() > 0; }));
        // The switch happens while logins are running. The cover has to go at once, but the logins
        // may finish in their own time.
        centre.list.openProject("Quay");
        QVERIFY(!centre.isCovered());
        // The dialog could still appear as long as a login is under way, so its absence is checked
        // after the last call has ended and its session is closed.
        QVERIFY(
            eventually([] { return SiteControl::runningCalls() == 0 && SiteControl::openSessions() == 0; }));
        QVERIFY(!centre.dialog());
    }

    /// The program's end finds out whether a login has stayed open.
    void endsInTheMiddle_data()
    {
        QTest::addColumn<QByteArray>("slowCall");
        QTest::newRow("of a save") << QByteArray("KAVRIX_SetDevConfig");
        QTest::newRow("of the storage task") << QByteArray("KAVRIX_Login_V30");
    }
    void endsInTheMiddle()
    {
        QFETCH(QByteArray, slowCall);
        Centre centre(cameras(60));
        QVERIFY(centre.openForAll());
        // Injected after the dialog has opened, so that the opening itself is not slowed down.
        // Sixty cameras with a slow call keep the batch busy long enough to be cut off.
        SiteControl::inject(Fault(slowCall).takes(10));
        if (slowCall == "KAVRIX_SetDevConfig")
            centre.sendNameServer("9.9.9.9");
        else
            click(centre.dialog(), "Storage");
        // Makes sure that a call is really in progress when the program ends.
        QVERIFY(eventually([] { return SiteControl::runningCalls() > 0; }));
        centre.program.end();
        // Tasks left in the global thread pool have to finish even though the program's windows
        // are gone.
        QVERIFY(QThreadPool::globalInstance()->waitForDone(60000));
    }

    void endsABatchOfTheDeviceList()
    {
        const Centre centre(cameras(2));
        CBasicMainWgt* const page = centre.list.page();
        // Without a dialog there is nothing to start, cut off or end.
        page->slotBasicStartBatch();
        page->slotAdvStartBatch();
        page->disconnectAdvCfgDlg(nullptr);
        page->slotCancelAdvBatch();

        centre.checkAllListed();
        // The QPointer turns null when the dialog is deleted, which is how the wait below notices
        // that cancelling has removed it.
        const QPointer<CAdvCfgDlg> channels = new CAdvCfgDlg(page);
        page->connectAdvCfgDlg(channels);
        QVERIFY(eventually([&] { return channels->isVisible(); }));
        page->slotCancelAdvBatch();
        QVERIFY(eventually([&] { return !channels && SiteControl::openSessions() == 0; }));

        page->connectBasicCfgDlg(new CBasicCfgDlg(page));
        QVERIFY(eventually([&] { return centre.dialog()->isVisible(); }));
        // Cuts the open dialog off from the batch, so what it sends next must reach no camera; the
        // last line checks that.
        page->disconnectBasicCfgDlg(centre.dialog());
        centre.sendNameServer("9.9.9.9");
        page->slotCancelBaiscBatch();
        QVERIFY(eventually([&] { return !centre.dialog() && SiteControl::openSessions() == 0; }));
        QVERIFY(nameServerOf(1) != "9.9.9.9");
    }

    void savesFromBothPagesAtOnce()
    {
        const Centre centre(cameras(5));
        QVERIFY(centre.openForAll());
        // A second dialog on the same five cameras, from the device list this time, so that two
        // batches run side by side.
        auto* ofList = new CBasicCfgDlg(centre.list.page());
        centre.checkAllListed();
        centre.list.page()->connectBasicCfgDlg(ofList);
        QVERIFY(eventually([&] { return ofList->isVisible(); }));
        auto* ofCentre = child<CBasicCfgDlg>(centre.page());

        // The two dialogs change different settings, the HTTPS port and the name servers, so that
        // each result can be told from the other on every camera.
        click(ofList, "Port");
        typeInto(ofList, "oHttpsPortEdt", "8443");
        click(ofCentre, "DNS");
        typeInto(ofCentre, "oPrefDnsWgt", "9.9.9.9");
        typeInto(ofCentre, "oAlterDnsWgt", "9.9.9.9");
        answerDuring([&] { click(ofList, "Save"); }, [](QWidget* box) { click(box, "oOkBtn"); });
        click(ofCentre, "Save");
        // Both saves were started one right after the other, and each dialog has to report its own
        // success.
        for (const CBasicCfgDlg* dialog : {ofList, ofCentre})
            QTRY_COMPARE_WITH_TIMEOUT(child<CResultBanner>(dialog)->text(), "Saved!", 60000);
        for (int number = 1; number <= 5; ++number) {
            QCOMPARE(nameServerOf(number), "9.9.9.9");
            const DeviceControl device = SiteControl::device(address(number));
            QCOMPARE(device.record<KAVRIX_DEVICE_PORT_S>(KAVRIX_GET_DEVICE_PORT).httpsPort, 8443u);
        }
        // Both dialogs have to go, and the sessions of both batches with them, before the test
        // ends.
        ofList->reject();
        ofCentre->reject();
        QVERIFY(eventually([&] { return !centre.dialog() && SiteControl::openSessions() == 0; }));
    }
};

// Makes a main function of its own, so these tests run as a separate program with its own
// QApplication.
QTEST_MAIN(SettingsDialogs)
#include "SettingsDialogs.moc"
