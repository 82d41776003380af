/*
 * Drives the program's real window against a simulated site and follows the configuration centre
 * through export, import, renaming, building setup and display control. A Visit starts the
 * program, saves the found devices as a project and opens the centre; its helpers then press
 * buttons and wait for messages as a user would. Faults injected into the site make chosen calls
 * fail or take long. Most flows end by comparing the database with the simulated devices, which
 * must agree on addresses and names even after a failure or an interruption.
 */
#include "base/CListFile.h"
#include "device/LoginHelpers.h"
#include "devicepage/CBasicImportDlg.h"
#include "support/Eventually.h"
#include "support/Files.h"
#include "support/Installer.h"
#include "support/SqliteFile.h"
#include "support/Toast.h"

namespace
{

/// The stations have the serial numbers of those in the built-in site, which the sample template names.
const char* const Site = R"({"generate": [{"count": 6, "from": "10.64.0.1", "model": "IPC-R4",
    "profile": "rich", "capabilityFile": ["VMServer"]}], "devices": [
    {"address": "192.168.61.41", "type": 4, "serial": "SIM00057", "profile": "door"},
    {"address": "192.168.61.42", "type": 5, "serial": "SIM00058", "profile": "door"},
    {"address": "192.168.61.43", "type": 6, "serial": "SIM00059", "profile": "door"},
    {"address": "192.168.61.44", "type": 6, "serial": "SIM00060", "profile": "door"},
    {"address": "10.65.0.1", "type": 201, "name": "Wall", "profile": "display",
     "displayer": ["ManageService", "KVM"]},
    {"address": "10.66.0.1", "port": 8001, "type": 1, "serial": "21023580000012310001", "name": "Yard A"},
    {"address": "10.66.0.1", "port": 8002, "type": 1, "serial": "21023580000012310002", "name": "Yard B"}]})";
// These are beginnings of addresses: the first fits the six generated cameras, the second the four
// door and indoor stations.
const QString Cameras = "10.64.";
const QString Stations = "192.168.";

// It is a function because applicationDirPath() needs the application object, which doesn't exist
// yet when the constants above are set up.
QString sampleTemplate()
{
    return QCoreApplication::applicationDirPath() + "/../../bin/samples/building.csv";
}

/// The running program at the configuration centre of a saved project.
struct Visit {
    Visit()
    {
        program.start();
        // The project is made from what the list shows, so all devices of the site must have been
        // found before it is saved.
        QVERIFY(list.seesDevices(SiteControl::deviceCount()));
        QVERIFY(list.save("Riverside"));
        list.openProject("Riverside");
        program.window()->slotShowDevCfgMainWgt();
        // Takes the message about the saved project away, so that the next awaitToast() of a test
        // gets the message of its own action.
        QCOMPARE(awaitToast(), "Saved successfully.");
    }

    CDevCfgMainWgt* page() const { return program.find<CDevCfgMainWgt>(); }
    // Works for the centre's page as well as for a dialog. The cast isn't checked at run time, so
    // the first table below the widget has to have a CVTTableModel.
    static CVTTableModel* rowsOf(QWidget* widget)
    {
        return static_cast<CVTTableModel*>(widget->findChild<QTableView*>()->model());
    }
    // Checks the rows whose address starts with the given text and unchecks the others. Rows that
    // a filter hides from the model aren't considered, and without a match nothing is checked.
    void check(const QString& network) const
    {
        CVTTableModel* model = rowsOf(page());
        QList<int> rows;
        for (int row = 0; row < model->rowCount(); ++row) {
            if (model->device(row)->m_strIp.startsWith(network))
                rows.append(row);
        }
        model->checkOnly(rows);
    }
    /// Presses a button of the centre, or chooses an entry of its menus.
    void press(const QString& text) const
    {
        // Menu entries come first, and the first one with this text ends the search. A text that
        // is neither an entry nor a button fails the test.
        for (QAction* action : page()->findChildren<QAction*>()) {
            if (action->text() == text)
                return action->trigger();
        }
        QVERIFY(click(page(), text));
    }
    static CBasicImportDlg* fileDialog()
    {
        // Gives null if no dialog is open or if the open one is of another kind, which
        // leavesNothingBehind() uses to tell the flows apart.
        return qobject_cast<CBasicImportDlg*>(QApplication::activeModalWidget());
    }
    void startExport() const
    {
        // The dialog is looked up before the click, since a file chooser on top of it would be the
        // active modal widget.
        CBasicImportDlg* dialog = fileDialog();
        chooseFile(file, [&] { click(dialog, "Export"); });
    }
    void startImport() const
    {
        CBasicImportDlg* dialog = fileDialog();
        // This button chooses the file; the import itself starts with OK.
        chooseFile(file, [&] { click(dialog, "BasicBtn"); });
        click(dialog, "OK");
    }
    static QString awaitToast()
    {
        QString text;
        // Keeps asking until there is some text. If none comes in time, the result is empty and
        // the caller's comparison fails.
        eventually([&] { return !(text += takeToast()).isEmpty(); });
        return text;
    }
    bool isFree() const
    {
        // The search is limited to direct children, so that a wait widget deeper in the page isn't
        // mistaken for the centre's own. An open modal dialog counts as busy, too.
        return !page()->findChild<WaitWidget*>({}, Qt::FindDirectChildrenOnly)->isVisible() &&
               !QApplication::activeModalWidget();
    }
    /// The stored devices that are not where, or not called what, the project says.
    static QStringList strangers()
    {
        QStringList strangers;
        for (const CUIDeviceBean& dev : Installer::storedIn("Riverside")) {
            // Devices are matched by serial number, because their address and name are the very
            // things that may differ.
            const DeviceControl device = SiteControl::deviceWithSerial(dev.m_strSerialNum);
            if (device.address() != dev.m_strIp || device.name() != dev.m_strDevName)
                strangers << dev.m_strIp;
        }
        return strangers;
    }

    // The two members below are initialised from the program, so it has to be declared before
    // them.
    RunningProgram program{Site};
    const Installer list{program};
    const QString file = program.folder.path() + "settings.csv";
};

} // namespace

/// The flows of the configuration centre in the real window, down to devices and database.
class Centre : public QObject
{
    Q_OBJECT

private slots:
    void saysThatThereAreNoDevicesOnlyWhenThereAreNone()
    {
        const Visit visit;
        const auto* hint = child<QLabel>(visit.page(), "labelText");
        auto* keyword = visit.program.find<QLineEdit>("oSearchEdit");
        // No device matches this keyword. The table is empty then, but the project isn't, so the
        // hint has to stay hidden.
        QTest::keyClicks(keyword, "nowhere");
        QTRY_COMPARE(visit.rowsOf(visit.page())->rowCount(), 0);
        QVERIFY(!hint->isVisible());
        // Selecting all and deleting clears the keyword the way a user does, and all devices come
        // back.
        QTest::keyClick(keyword, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClick(keyword, Qt::Key_Delete);
        QTRY_COMPARE(visit.rowsOf(visit.page())->rowCount(), SiteControl::deviceCount());

        visit.program.window()->slotToDevManager();
        // With every device deleted from the project, the same empty table does call for the hint.
        visit.list.checkAll();
        visit.list.press("Delete");
        visit.program.window()->slotShowDevCfgMainWgt();
        QTRY_VERIFY(hint->isVisible());
    }

    void renamesFromAFileBesideARefresh()
    {
        const Visit visit;
        visit.check(Cameras);
        visit.press("Modify Device Name");
        visit.startExport();
        QCOMPARE(visit.awaitToast(), "Completed. 6 device(s) succeeded, 0 device(s) failed.");
        // As a spreadsheet saves it: UTF-8 without the mark.
        writeFile(visit.file, readFile(visit.file).mid(3).replace("Camera 2", "\"大门, north\""));
        // Just one call for one camera fails, so five of the six renamings succeed.
        SiteControl::inject(Fault("KAVRIX_ModifyDeviceName").of("10.64.0.3").next(1).failsWith(10));
        // The refresh of the device list runs while the import is at work, and must not bring back
        // old names or addresses.
        visit.list.page()->slotRefreshBtnClicked();
        visit.startImport();
        QCOMPARE(visit.awaitToast(), "Completed. 5 device(s) succeeded, 1 device(s) failed.");
        QVERIFY(visit.isFree());
        QCOMPARE(SiteControl::device("10.64.0.2").name(), "大门, north");
        QCOMPARE(visit.strangers(), QStringList());

        // The failure of one import doesn't stick to the next.
        QVERIFY(eventually([] { return SiteControl::openSessions() == 0; }));
        // The same file is imported again without the fault, so all six devices have to succeed,
        // including the one that failed before.
        visit.press("Modify Device Name");
        visit.startImport();
        QCOMPARE(visit.awaitToast(), "Completed. 6 device(s) succeeded, 0 device(s) failed.");
        stFilterCondition filter;
        filter.m_bAllTypes = true;
        filter.m_strKeyword = "大门";
        // The filter is applied on the page of the device list, yet it is the centre's table that
        // must shrink to the renamed camera.
        visit.list.page()->applyFrameFilter(filter);
        QCOMPARE(visit.rowsOf(visit.page())->rowCount(), 1);
        // The import logged in to this camera. That login has ended, so the row must not hold on
        // to its handle.
        QVERIFY(!visit.rowsOf(visit.page())->device(0)->m_lpUserID);
        QCOMPARE(visit.list.device("10.64.0.3").m_enOperateStatus, OPERATE_STATUS_IMPORT_SUCCEED);
    }

    void givesNoCameraTheNameOfItsNeighbour()
    {
        const Visit visit;
        const auto checkCameraAt = [&visit](int port) {
            CVTTableModel* model = visit.rowsOf(visit.page());
            for (int row = 0; row < model->rowCount(); ++row) {
                if (model->device(row)->m_nPort == port)
                    model->checkOnly({row});
            }
        };
        checkCameraAt(8002);
        visit.press("Modify Device Name");
        visit.startExport();
        QCOMPARE(visit.awaitToast(), "Completed. 1 device(s) succeeded, 0 device(s) failed.");
        // The dialog stays open after an export and has to be closed before the command is chosen
        // for the other camera.
        visit.fileDialog()->close();
        // A spreadsheet leaves 15 digits, which both cameras behind the address have.
        const QByteArray exported = readFile(visit.file);
        QVERIFY(exported.contains("10.66.0.1,21023580000012310002,"));
        // Turns 21023580000012310002 into 21023580000012300000. The first 15 digits,
        // 210235800000123, are also those of the camera at port 8001.
        writeFile(visit.file, QByteArray(exported).replace("310002", "300000"));
        checkCameraAt(8001);
        visit.press("Modify Device Name");
        // The file has the line of Yard B, but the camera at port 8001 is checked. Address and
        // shortened number fit both, so the import has to fail rather than call Yard A by the
        // other name.
        visit.startImport();
        QCOMPARE(visit.awaitToast(), "Completed. 0 device(s) succeeded, 1 device(s) failed.");
        QCOMPARE(SiteControl::device("10.66.0.1", 8001).name(), "Yard A");
    }

    void saysWhenNewNamesCantBeStored()
    {
        const Visit visit;
        visit.check(Cameras);
        visit.press("Modify Device Name");
        visit.startExport();
        // The import is expected to end with the same counts as this export, since the cameras
        // themselves accept their new names.
        const QString summary = visit.awaitToast();
        writeFile(visit.file, readFile(visit.file).replace("Camera", "Dock"));
        SqliteFile other(visit.program.folder.path() + "vttv3.db");
        // A second connection locks the database, so the program can't write to it until the
        // COMMIT below.
        QCOMPARE(other.run("BEGIN EXCLUSIVE"), QStringList());
        visit.startImport();
        // Waits for the end of the import instead of the first message, so that the warning and
        // the summary are compared as one text.
        QVERIFY(eventually([&] { return visit.isFree(); }));
        QCOMPARE(takeToast(), "Unable to save!\n" + summary);
        other.run("COMMIT");
        // After the lock has gone, the new names must reach the database without another action by
        // the user.
        QTRY_COMPARE_WITH_TIMEOUT(visit.strangers(), QStringList(), 30000);
    }

    void setsUpTheSampleBuilding()
    {
        // Loads the built-in site to make sure that its stations still have the serial numbers
        // which Site repeats. The Visit then starts with Site.
        SiteControl::load();
        QCOMPARE(SiteControl::device("192.168.61.41").serial(), "SIM00057");
        QCOMPARE(SiteControl::device("192.168.61.44").serial(), "SIM00060");
        const Visit visit;
        visit.check(Stations);
        // Makes the first call of this kind slow, so that the import is surely still running when
        // the window is asked to close.
        SiteControl::inject(Fault("KAVRIX_SetDeviceLocationInfo").next(1).takes(20));
        chooseFile(sampleTemplate(), [&] { visit.press("Import"); });
        QVERIFY(!visit.isFree());
        // Ended half-way, it would leave stations that don't find each other.
        const QStringList asked = messagesDuring([&] { visit.program.window()->close(); });
        QCOMPARE(asked.size(), 1);
        QVERIFY(asked.first().startsWith("Message: An operation on devices is currently in progress."));
        // The result of this import comes in a message box instead of a toast. The handler reads
        // its label and closes it, and the wait ends as soon as there is some text.
        const auto awaitSummary = [] {
            QString text;
            answerDuring([&] { eventually([&] { return !text.isEmpty(); }); },
                         [&](QWidget* box) {
                             text = child<QLabel>(box, "oMsgLabel")->text();
                             box->close();
                         });
            return text;
        };
        // Both %1 are filled by one arg() call, so arg(4) gives {4} in either half. The braces are
        // part of the program's text.
        const QString summary = "Configuration result of related devices: {%1} succeded, {0} failed; "
                                "IP change result: {%1} succeeded, {0} failed.";
        QCOMPARE(awaitSummary(), summary.arg(4));
        QVERIFY(visit.isFree());
        const CUIDeviceBean door = visit.list.device("192.168.61.141");
        // The template moves the door station from .41 to .141 and relates it to the three other
        // stations. List, database and the station itself must agree, and the database must still
        // have it under the same id.
        QCOMPARE(door.m_vecRelatedDev.size(), 3);
        QCOMPARE(Installer::storedIn("Riverside")[door.m_lDevId].m_strIp, "192.168.61.141");
        QCOMPARE(SiteControl::deviceWithSerial("SIM00057").relatedStations().size(), 3);
        QTRY_COMPARE_WITH_TIMEOUT(visit.strangers(), QStringList(), 30000);

        // Lines of stations that are listed, but not chosen, have not failed.
        QVERIFY(eventually([&] { // the page shows the new address a moment later
            visit.check("192.168.61.143");
            return Visit::rowsOf(visit.page())->checkedCount() == 1;
        }));
        chooseFile(sampleTemplate(), [&] { visit.press("Import"); });
        // The template has lines for all four stations, but one is checked: one success is
        // reported, and the other three aren't counted as failures.
        QCOMPARE(awaitSummary(), summary.arg(1));
    }

    void takesOnlyTheStateOfADisplayController()
    {
        const Visit visit;
        visit.press("Display and Control Config");
        QVERIFY(eventually([] { return QApplication::activeModalWidget(); }));
        QWidget* dialog = QApplication::activeModalWidget();
        visit.rowsOf(dialog)->checkAll();
        // The command asks for confirmation first, and the handler answers with Yes.
        answerDuring([&] { click(dialog, "Enable Management"); }, [](QWidget* box) { click(box, "Yes"); });
        QVERIFY(eventually([&] { return visit.list.device("10.65.0.1").m_bMngSvcEnabled; }));
        // The dialog works on its own rows. What comes back to the device list may change the
        // management state and the operation status, but not the name or the serial number.
        const CUIDeviceBean wall = visit.list.device("10.65.0.1");
        QCOMPARE(wall.m_strDevName, "Wall");
        QCOMPARE(wall.m_strSerialNum, SiteControl::device("10.65.0.1").serial());
        QCOMPARE(wall.m_enOperateStatus, OPERATE_STATUS_OPERATE_SUCCEED);
        // Changing the project afterwards must find nothing still running, and the stored devices
        // must be as they were.
        visit.list.openProject("Default Project");
        QVERIFY(visit.isFree());
        QCOMPARE(visit.strangers(), QStringList());
    }

    void leavesNothingBehind_data()
    {
        QTest::addColumn<QString>("command");
        QTest::addColumn<bool>("imports");
        QTest::addColumn<QByteArray>("call"); // what it is in the middle of
        QTest::addColumn<bool>("quits");
        // Every flow is interrupted in the middle of the named call. Where a command appears more
        // than once, the call or the direction differs, so that it is stopped at another stage.
        const std::tuple<const char*, bool, QByteArray> flows[] = {
            {"Modify Device Name", false, "KAVRIX_Login_V30"},
            {"Modify Device Name", true, "KAVRIX_ModifyDeviceName"},
            {"Modify OSD", false, "KAVRIX_GetDevConfig"},
            {"Management Server", false, "HTTP"},
            {"Management Server", false, "KAVRIX_GetDevConfig"},
            {"Management Server", true, "KAVRIX_SetDevConfig"},
            {"Import", false, "KAVRIX_SetDeviceLocationInfo"},
            {"Import", false, "KAVRIX_ModifyDeviceAddr"},
            {"Display and Control Config", false, "KAVRIX_GetDevConfig"},
        };
        for (const auto& [command, imports, call] : flows) {
            // Runs each of the nine flows twice, once ended by a change of project and once by the
            // end of the program, which makes 18 rows.
            for (const bool quits : {false, true})
                QTest::addRow("%s, %s, %s", command, call.constData(), quits ? "end" : "other project")
                    << command << imports << call << quits;
        }
    }
    void leavesNothingBehind()
    {
        QFETCH(QString, command);
        QFETCH(bool, imports);
        QFETCH(QByteArray, call);
        QFETCH(bool, quits);
        Visit visit;
        const bool isBuilding = command == "Import";
        visit.check(isBuilding ? Stations : Cameras);
        // An import needs a file to read, so one is exported first. Its dialog stays open and is
        // used again for the import below.
        if (imports) {
            visit.press(command);
            visit.startExport();
            QVERIFY(visit.awaitToast().startsWith("Completed. 6"));
        }
        // Set after the export above, so that the slow calls fall into the flow under test. The
        // count taken next serves the same end: a higher one shows that the flow has reached the
        // call.
        SiteControl::inject(Fault(call).next(3).takes(4));
        const int before = SiteControl::calls(call);
        if (isBuilding)
            chooseFile(sampleTemplate(), [&] { visit.press(command); });
        else if (!imports)
            visit.press(command);
        // The command was pressed above already, except for an import, whose dialog is still open.
        // Other commands that open the file dialog go on with an export; those without it are
        // running by now.
        if (imports)
            visit.startImport();
        else if (visit.fileDialog())
            visit.startExport();

        messagesDuring([&] {
            // The interruption comes once the call has begun, while it is still held up by the
            // fault.
            QVERIFY(eventually([&] { return SiteControl::calls(call) > before; }));
            if (quits)
                visit.program.end();
            else
                visit.list.openProject("Default Project");
            // After the end of the program its page can't be asked any more, so isFree() is left
            // out then. No call may still run and no login may stay open in either case.
            QVERIFY(eventually([&] {
                return (quits || visit.isFree()) && SiteControl::runningCalls() == 0 &&
                       SiteControl::openSessions() == 0;
            }));
        });
        // The program starts again on the same folder, which gives it the chance to bring the
        // database in line with the devices.
        if (quits)
            visit.program.start();
        else if (isBuilding)
            QTRY_VERIFY_WITH_TIMEOUT(SiteControl::device("192.168.61.144"), 30000);
        else
            QCOMPARE(visit.rowsOf(visit.page())->checkedCount(), 0);
        // Wherever the flow was stopped, names and addresses in the project must end up as the
        // devices have them.
        QTRY_COMPARE_WITH_TIMEOUT(visit.strangers(), QStringList(), 30000);
    }

    void sharesItsFilesWithTheDeviceList()
    {
        const Visit visit;
        visit.program.window()->onShowBasicMainWgt();
        CBasicMainWgt* page = visit.list.page();
        visit.list.check("10.64.0.1");
        page->startImportExport(CBasicImportDlg::ManagementServer);
        visit.startExport();
        QCOMPARE(visit.awaitToast(), "Completed. 1 device(s) succeeded, 0 device(s) failed.");
        // The line with the titles has index 1, after one other line.
        QCOMPARE(CListFile::read(visit.file)->at(1).last(), "Expiration Date(s)");
        visit.fileDialog()->close();

        QList<CUIDeviceBean> devices{visit.list.device("10.64.0.2")};
        // The new name stands in the fourth field, and the first line is taken as the header. The
        // file names this one camera, which matters again further down.
        QVERIFY(CListFile::write(visit.file,
                                 {{"header"}, {"10.64.0.2", devices[0].m_strSerialNum, "", "Dock"}}, false));
        page->slotImportDeviceName(visit.file, devices);
        QTRY_COMPARE_WITH_TIMEOUT(visit.list.device("10.64.0.2").m_strDevName, "Dock", 30000);
        QTRY_COMPARE_WITH_TIMEOUT(visit.strangers(), QStringList(), 30000);
        QCOMPARE(messagesDuring([&] { page->getRecorderChannelList(devices[0]); }),
                 QStringList("Message: Device offline!"));

        // A device that the file doesn't name fails, and its login is ended all the same.
        CUIDeviceBean unnamed = visit.list.device("10.64.0.3");
        // The login is made here and handed over in the copy of the device. The test doesn't end
        // it, so the page has to, even when the import fails.
        unnamed.m_lpUserID = loginDevice(unnamed);
        QVERIFY(unnamed.m_lpUserID);
        page->applyDevNameImport(unnamed);
        QTRY_COMPARE_WITH_TIMEOUT(visit.list.device("10.64.0.3").m_enOperateStatus,
                                  OPERATE_STATUS_IMPORT_FAILED, 30000);
        QVERIFY(eventually([] { return SiteControl::openSessions() == 0; }));
    }

    void sharesItsColumnsWithTheDeviceList()
    {
        const Visit visit;
        CUICustomMadeBean choice;
        const auto showsPort = [](QWidget* page) {
            return !page->findChild<QTableView*>()->isColumnHidden(CBasicTableModel::PortColumn);
        };
        choice.m_bShowPort = true;
        emit visit.list.page()->sigUpdateColumn(choice);
        // A choice made on one page is passed to the other. The sender's own table isn't changed
        // by the signal, so at this point the device list still hides the port.
        QVERIFY(showsPort(visit.page()) && !showsPort(visit.list.page()));
        emit visit.page()->sigUpdateColumn(choice);
        QVERIFY(showsPort(visit.list.page()));
    }
};

// Real windows need a QApplication, which the guiless variant of this macro doesn't create.
QTEST_MAIN(Centre)
#include "Centre.moc"
