/*
 * Drives the upgrade pages through their buttons, dialogs and slots against a simulated site, then
 * compares what the table and title bar show with what the simulated devices, the stored projects
 * and the exported report hold. Upgrader carries most of the traffic: run() checks rows, presses a
 * button and answers the dialogs that follow until a condition holds, while upgrade(), order() and
 * schedule() are narrower ways into it. Faults and traits set through SiteControl keep a job at a
 * chosen stage so that a test can act in the middle of it. A new upgrade window has to be stored
 * before takeWindow() or a restart brings it into play.
 */
#include "CTitleFrame.h"
#include "base/Common.h"
#include "configcentre/CDevCfgMainWgt.h"
#include "configure/Address.h"
#include "device/LoginHelpers.h"
#include "solution/CUpgradeCheck.h"
#include "support/Installer.h"
#include "support/Mouse.h"
#include "support/SolutionUser.h"
#include "support/Typing.h"
#include "support/UpgradeSettings.h"
#include "upgrade/UpgradeTarget.h"
#include "upgradecentre/CCustomUgdForm.h"
#include "upgradecentre/CDeviceUpgrade.h"
#include "upgradecentre/CUgdOnlineDlg.h"
#include "upgradecentre/CUpgradeCenterForm.h"
#include "upgradetables/CCustomUgdTableModel.h"
#include "upgradetables/CUgdDownload.h"

#include <QCheckBox>

namespace
{

// The four generated cameras fill table rows 0 to 3 and the recorder row 4, and the tests address
// them by these numbers. The cloud names a latest version for the camera model only, while the
// solution covers the recorder too. The recorder's second channel is a DOME, which neither of them
// lists, so it behaves differently from its two neighbours in channel upgrades.
const char Site[] = R"({"generate": [{"count": 4, "from": "10.64.0.1", "type": 1, "model": "IPC-R4"}],
    "devices": [{"address": "10.64.0.9", "type": 101, "model": "REC-8", "profile": "recorder",
        "channels": [{}, {"model": "DOME", "version": "V2.1"}, {}]}],
    "latestVersions": {"IPC-R4": "X.5.4.D2"},
    "solutions": [{"type": "Campus", "name": "Small", "versions": [
        {"version": "V1", "models": [["IPC-R4", "X.5.2.D1", "X.5.4.D2"], ["REC-8", "X.5.2.D1", "X.5.4.D5"]]}]}]})";
// The site text gives the devices no version, so this has to match what the simulator reports for
// a device that was never upgraded. The three constants differ, which lets a comparison tell where
// an installed package came from.
const QString Old = "X.5.1.D1";
const QString FromCloud = "X.5.4.D2";
// Must stay equal to the version written into any.zip and other.zip below, since the comparisons
// use this constant and the packages spell it out.
const QString FromFile = "X.9.9.D9";

/// The program with four cameras and a recorder in a saved project, and somebody at its custom upgrade page.
struct Upgrader {
    // With a thread count of 1 the first job occupies the only thread and a second one has to
    // queue. The tests about waiting and cancelling depend on that.
    explicit Upgrader(int threadCount = 10)
    {
        hurryUpgrades(threadCount);
        program.folder.write("any.zip", "KXFW model=* version=X.9.9.D9\n");
        program.start();
        // Five is four cameras plus the recorder. A QVERIFY here would only return from the
        // constructor and let the test run on with an incomplete list, so the process is aborted
        // instead.
        if (!installer.seesDevices(5))
            qFatal("The site was not found");
    }

    // Saves the found devices as a project and opens it, then confirms both that the list still
    // has its five devices and that the default project is no longer the current one.
    bool saveProject()
    {
        if (!installer.save("Site"))
            return false;
        installer.openProject("Site");
        return installer.devices().size() == 5 &&
               installer.page()->getCurProjectId() != CProjectBean::DefaultProject;
    }
    void showPage() const { program.window()->onShowUgdMainWgt(CUpgradeCenterForm::Custom); }
    CCustomUgdForm* page() const { return program.window()->findChild<CCustomUgdForm*>(); }
    // The form and its table must exist, because both lookups are dereferenced directly. The cast
    // relies on the table's model being a CVTTableModel.
    CVTTableModel* rows() const
    {
        return static_cast<CVTTableModel*>(page()->findChild<QTableView*>("tableView")->model());
    }
    QString status(int row) const
    {
        return rows()
            ->index(row, CCustomUgdTableModel::StatusColumn)
            .data(CVTTableModel::CellTextRole)
            .toString();
    }
    /// What the title bar says of upgrades and downloads.
    QString hints() const
    {
        // An empty result means that no hint is visible, and upgrade() takes that as the sign that
        // all work is over. Qt also reports a button as not visible when its window is hidden, so
        // the main window has to be on screen for this to mean anything.
        QStringList shown;
        for (const QPushButton* hint : program.window()->findChildren<QPushButton*>("oUgdHintText")) {
            if (hint->isVisible())
                shown << hint->text();
        }
        return shown.join(' ');
    }
    // Asks the simulated cameras themselves, not the table, so it shows what was really installed.
    // The result follows the camera order, index 0 being the first, and leaves out the recorder.
    static QStringList versions()
    {
        QStringList all;
        for (int number = 1; number <= 4; ++number)
            all << SiteControl::device(QStringLiteral("10.64.0.%1").arg(number)).version();
        return all;
    }

    /// Presses the button for these rows and goes through the dialogs, with all channels, this mode and this
    /// file, until the condition holds. Agrees to everything, but opens no folder.
    template <class Condition>
    bool run(const QString& button, const QList<int>& checked, const QString& mode, const QString& file,
             Condition isDone)
    {
        // Replaces whatever was checked before, so a run does not inherit rows from an earlier
        // one.
        rows()->checkOnly(checked);
        QSet<QString> steps;
        // Yields true the first time a step is named and false from then on: "channels" is absent,
        // gets inserted, and the comma expression gives true; the next call finds it and stops.
        // This keeps a step from being repeated when the same dialog is offered to the handler
        // again.
        const auto once = [&](const char* step) { return !steps.contains(step) && (steps << step, true); };
        const auto answer = [&](QWidget* dialog) {
            if (auto* chooser = qobject_cast<QFileDialog*>(dialog)) {
                // A name with a leading slash is taken as it is, and any other is looked for in
                // the program's own folder. That is how tests can pass both "any.zip" and a path
                // below that folder.
                chooser->selectFile(file.startsWith('/') ? file : program.folder.path() + file);
                // QFileDialog::accept() is protected, but a slot invoked by name through the
                // meta-object is not subject to C++ access rules.
                QMetaObject::invokeMethod(chooser, "accept");
            } else if (qobject_cast<CMsgDlg*>(dialog)) {
                // The text is recorded before the click, because the click may end the dialog. A
                // box without a usable OK is closed, so that it cannot hold up the run.
                said << child<QLabel>(dialog, "oMsgLabel")->text();
                if (!click(dialog, "OK"))
                    dialog->close();
            } else if (qobject_cast<CUgdOnlineDlg*>(dialog)) {
                // The wait overlay is tested first on purpose: once() uses up its step when
                // called, so asking it while the channels are still loading would leave the dialog
                // unanswered later.
                if (!child<WaitWidget>(dialog)->isVisible() && once("channels")) {
                    child<CVTTableModel>(dialog)->checkAll();
                    click(dialog, "OK");
                }
            } else if (!qobject_cast<CDeviceUpgrade*>(dialog)) {
                // Reached by dialogs that are none of the kinds named here, which in these tests
                // means the report export. It is closed only if Export could be pressed.
                if (once("report") && click(dialog, "Export"))
                    dialog->close();
            } else if (once("upgrade")) {
                // The mode names the button to press, so a caller may also pass "btnCheckDwd" and
                // thereby start the check and download instead of choosing a kind of upgrade.
                click(dialog, mode);
                if (!file.isEmpty())
                    click(dialog, "Browse");
                // "Check and Download" is done when its button is free again.
                if (QTest::qWaitFor([&] { return child<QPushButton>(dialog, "btnCheckDwd")->isEnabled(); },
                                    60000)) {
                    // Runs after the choices are made and before Upgrade is pressed, which lets a
                    // test change the program's state behind an open dialog.
                    if (whileDialogIsOpen)
                        whileDialogIsOpen();
                    click(dialog, "Upgrade");
                }
                // Closes the dialog even if the button did not become free within the minute. No
                // upgrade is ordered then, and the caller learns of it through its condition or
                // its later comparisons.
                dialog->close();
            }
        };
        return installer.operate(button, answer, isDone);
    }
    // Returns once the title bar has no hint left, whether the upgrades succeeded or failed.
    // Callers therefore still have to look at the status or the versions.
    bool upgrade(const QList<int>& checked, const QString& mode, const QString& file = {})
    {
        return run("Device Upgrade", checked, mode, file, [this] { return hints().isEmpty(); });
    }
    // Unlike upgrade(), does not wait for the job: its condition holds at once. It suits jobs that
    // are meant to queue, to stay unfinished or to wait for their time window.
    bool order(const QList<int>& checked)
    {
        return run("Device Upgrade", checked, "File Upgrade", "any.zip", [] { return true; });
    }
    // Makes the running form take up a window that storeUpgradeWindow() has just stored. After a
    // restart this call is not needed.
    void takeWindow() const { program.window()->findChild<CUpgradeCenterForm*>()->slotUpParamChanged({}); }
    /// Orders a file upgrade for a time window that begins in an hour.
    bool schedule(const QList<int>& checked)
    {
        // The arguments are seconds from now for the beginning and the end, here one to two hours
        // ahead. The form must know the window before the order arrives, or the order would not be
        // held back for it.
        storeUpgradeWindow(3600, 7200);
        takeWindow();
        showPage();
        return order(checked);
    }

    /// Gives the device another address, of which the device list has yet to hear.
    static CBatchEditNetAddrBean move(const CUIDeviceBean& dev)
    {
        CBatchEditNetAddrBean row;
        row.m_lDevId = dev.m_lDevId;
        row.m_strSerialNum = dev.m_strSerialNum;
        row.m_strOldIp = dev.m_strIp;
        row.m_strNewIp = "10.64.0.77";
        row.m_strSubnetMask = "255.255.255.0";
        row.m_strGateway = "10.64.0.254";
        row.m_strUserName = dev.m_strUserName;
        row.m_strPassword = dev.m_strPassword;
        // The row keeps the old address beside the new one, as well as the device's id and serial
        // number. The caller passes it to slotRelationModifyIPSuccess() when the list is to learn
        // of the move.
        changeAddress(row, false);
        return row;
    }

    // Declared before the installer, which is built from it: members are initialised in the order
    // of declaration and destroyed in reverse.
    RunningProgram program{Site};
    Installer installer{program};
    // Collects message texts over all runs of this object. Clear it before comparing the whole
    // list.
    QStringList said;
    // Empty by default, and run() skips it then.
    std::function<void()> whileDialogIsOpen;
};

} // namespace

// Qt Test runs the private slots as tests, and a slot ending in _data supplies the rows for its
// namesake. QVERIFY, QCOMPARE and their QTRY forms return from the function they stand in, so
// inside a lambda a failure leaves only that lambda and the test body goes on.
class Upgrades : public QObject
{
    Q_OBJECT

private slots:
    void checksUpgradesAndReports()
    {
        Upgrader user;
        QVERIFY(user.saveProject());
        user.showPage();
        user.rows()->checkAll();
        // The first entry of this menu only checks for a newer version; the last one, used further
        // down, downloads the packages as well.
        child<QPushButton>(user.page(), "CheckDwdBtn")->menu()->actions().first()->trigger();
        QTRY_VERIFY_WITH_TIMEOUT(
            user.page()->findChild<WaitWidget*>({}, Qt::FindDirectChildrenOnly)->isHidden(), 60000);
        QCOMPARE(user.status(0), "Upgradeable.");
        QCOMPARE(user.status(4), "Already the latest");

        QVERIFY(user.upgrade({0, 1, 2}, "Online Upgrade"));
        // The fourth camera was not checked for the upgrade and must keep its old version.
        QCOMPARE(user.versions(), QStringList({FromCloud, FromCloud, FromCloud, Old}));
        QVERIFY(user.run("Channel Upgrade", {4}, "File Upgrade", "any.zip",
                         [&] { return user.hints().isEmpty(); }));
        QCOMPARE(SiteControl::device("10.64.0.9").channelVersion(2), FromFile);
        // A channel upgrade changes the cameras behind the recorder and must leave the recorder's
        // own version alone.
        QCOMPARE(SiteControl::device("10.64.0.9").version(), Old);
        const qint64 id = user.installer.device("10.64.0.1").m_lDevId;
        // Compared with retries, since the result may reach the database later than the title bar
        // falls silent.
        QTRY_COMPARE(Installer::storedIn("Site")[id].m_enUpgradeStatus, OPERATE_STATUS_UPGRADE_SUCCEED);

        // A failure takes the place of an earlier success in the database too.
        user.program.folder.write("other.zip", "KXFW model=OTHER version=X.9.9.D9\n");
        // The package is for another model, so the camera refuses it. This camera succeeded a
        // moment ago, which makes it the one to show that the newer result replaces the older.
        QVERIFY(user.upgrade({1}, "File Upgrade", "other.zip"));
        QTRY_COMPARE(
            Installer::storedIn("Site")[user.installer.device("10.64.0.2").m_lDevId].m_enUpgradeStatus,
            OPERATE_STATUS_VERSION_MISMATCH);

        // The report still knows all of it after a visit to the device list.
        user.program.window()->onShowBasicMainWgt();
        user.installer.page()->slotRefreshBtnClicked();
        QTRY_COMPARE_WITH_TIMEOUT(user.installer.device("10.64.0.1").m_strVersion, FromCloud, 60000);
        user.showPage();
        // Three checked rows give four lines: one for the first camera, none for the fourth
        // camera, which has no result, and one for each of the recorder's three channels.
        QVERIFY(user.run("Export Upgrade Report", {0, 3, 4}, {}, "report.csv", [] { return true; }));
        // Devices stand in the order in which they were found.
        QStringList rows = QString(user.program.folder.read("report.csv")).trimmed().split('\n').mid(1);
        rows.sort();
        QCOMPARE(rows.join('\n') + '\n', "10.64.0.1,80,IPC-R4,X.5.4.D2,Upgrade succeeded\n"
                                         "10.64.0.9_Channel1,80,,,Upgrade succeeded\n"
                                         "10.64.0.9_Channel2,80,,,Upgrade succeeded\n"
                                         "10.64.0.9_Channel3,80,,,Upgrade succeeded\n");
    }

    /// A change that began on another page can end while this one is open.
    void anUpgradeGoesToWhereTheDeviceIsByThen_data()
    {
        // Each row names the way of upgrading, the device that moves and the version it must end
        // with. The recorder's row expects the version from the solution, as the cloud offers none
        // for its model.
        QTest::addColumn<QString>("mode");
        QTest::addColumn<QString>("address");
        QTest::addColumn<QString>("version");
        QTest::newRow("file") << "File Upgrade"
                              << "10.64.0.1" << FromFile;
        QTest::newRow("online") << "Online Upgrade"
                                << "10.64.0.1" << FromCloud;
        QTest::newRow("solution") << "Solution"
                                  << "10.64.0.1" << FromCloud;
        QTest::newRow("solution, a recorder with channels") << "Solution"
                                                            << "10.64.0.9"
                                                            << "X.5.4.D5";
    }
    void anUpgradeGoesToWhereTheDeviceIsByThen()
    {
        QFETCH(QString, mode);
        QFETCH(QString, address);
        Upgrader user;
        SolutionUser solution(user.program);
        const bool isSolution = mode == "Solution";
        if (isSolution)
            QVERIFY(solution.choosesEverything());
        else
            user.showPage();
        // A copy taken before the move. Its serial number is what finds the device again at the
        // end, when its address has changed.
        const CUIDeviceBean dev = user.installer.device(address);
        CBatchEditNetAddrBean row = Upgrader::move(dev);
        QTRY_VERIFY(SiteControl::device(row.m_strNewIp));
        // The password changes along with the address, so an upgrade that still uses either of the
        // old values cannot reach the device.
        SiteControl::device(row.m_strNewIp).setPassword("Own#2024x");
        row.m_strPassword = "Own#2024x";
        // Tells the device list about the move only now, with the upgrade page already open or the
        // solution already chosen. What those hold was read before the change.
        user.installer.page()->slotRelationModifyIPSuccess(row);

        if (isSolution) {
            QVERIFY(solution.runs("Download and Upgrade"));
            // Success has to be reported for all rows of the solution, not just for the device
            // that moved.
            QCOMPARE(solution.count(OPERATE_STATUS_UPGRADE_SUCCEED), solution.rows().size());
        } else {
            user.rows()->checkOnly({0});
            child<QPushButton>(user.page(), "CheckDwdBtn")->menu()->actions().first()->trigger();
            QTRY_VERIFY_WITH_TIMEOUT(
                user.page()->findChild<WaitWidget*>({}, Qt::FindDirectChildrenOnly)->isHidden(), 60000);
            QCOMPARE(user.status(0), "Upgradeable.");
            QVERIFY(user.upgrade({0}, mode, "any.zip"));
            QCOMPARE(user.status(0), "Upgrade succeeded");
        }
        QFETCH(QString, version);
        QTRY_COMPARE(SiteControl::deviceWithSerial(dev.m_strSerialNum).version(), version);
    }

    // The same late move as above, but for a channel upgrade: the dialog has to ask the recorder
    // for its channels at the new address.
    void theChannelsOfARecorderThatHasMovedAreOffered()
    {
        Upgrader user;
        user.showPage();
        const CUIDeviceBean dev = user.installer.device("10.64.0.9");
        CBatchEditNetAddrBean row = Upgrader::move(dev);
        QTRY_VERIFY(SiteControl::device(row.m_strNewIp));
        user.installer.page()->slotRelationModifyIPSuccess(row);
        QVERIFY(user.run("Channel Upgrade", {4}, "File Upgrade", "any.zip",
                         [&] { return user.hints().isEmpty(); }));
        QCOMPARE(SiteControl::device(row.m_strNewIp).channelVersion(2), FromFile);
    }

    void channelsFollowTheCloud()
    {
        Upgrader user;
        user.showPage();
        const auto upgrade = [&] {
            return user.run("Channel Upgrade", {4}, "Online Upgrade", {},
                            [&] { return user.hints().isEmpty(); });
        };
        QVERIFY(upgrade());
        QCOMPARE(user.status(4), "Channel upgrade succeeded");
        // One result per channel, in channel order. The DOME in the middle has no version in the
        // cloud and so differs from the two around it.
        QCOMPARE(user.rows()->device(4)->m_lstChnUpgResult, (QList<int>{7, 62, 7}));
        // On the second round the first and third channel already have the cloud's version, so
        // there is nothing left to install.
        QVERIFY(upgrade());
        QCOMPARE(user.status(4), "Already the latest");
        QCOMPARE(SiteControl::device("10.64.0.9").channelVersion(3), FromCloud);
    }

    void aTemplateFlashesWhatItNames()
    {
        Upgrader user;
        user.showPage();
        // Each line below the headings assigns a package to an address. Only a device that is both
        // checked and listed is upgraded: the first camera gets its package, the second names a
        // file that does not exist, the third is checked but not listed, the fourth is listed but
        // not checked, and the last address belongs to no device.
        user.program.folder.write("plan.csv", "2\nIP,Port,Model,Version,Path\n10.64.0.1,80,,,any.zip\n"
                                              "10.64.0.2,80,,,missing.zip\n10.64.0.4,80,,,any.zip\n"
                                              "10.64.7.7,80,,,any.zip\n");
        QVERIFY(user.upgrade({0, 1, 2}, "Template File", "plan.csv"));
        QCOMPARE(user.versions(), QStringList({FromFile, Old, Old, Old}));
        QCOMPARE(user.status(1), "Upload failed");

        // Presses the check and download button itself, with no file to browse for. The Upgrade
        // that follows then installs the package from the cloud.
        QVERIFY(user.upgrade({2}, "btnCheckDwd"));
        QVERIFY(user.said.contains("The upgrade package has been downloaded. Check it now?"));
        QCOMPARE(user.versions(), QStringList({FromFile, Old, FromCloud, Old}));
    }

    void aChannelUpgradeTakesThePackagesOfASolution()
    {
        Upgrader user;
        SolutionUser solution(user.program);
        QVERIFY(solution.choosesEverything() && solution.runs("Download Upgrade"));
        child<CUgdDownload>(solution.page())->close();
        // From here on HTTP requests fail, so the channel upgrade can succeed only with the
        // packages that the solution has already put on disk.
        SiteControl::inject(Fault("HTTP").failsWith(503));
        user.showPage();
        QVERIFY(user.run("Channel Upgrade", {4}, "Template File", "UpgradeBag/Campus-Small/UpgradeFile.csv",
                         [&] { return user.hints().isEmpty(); }));
        const DeviceControl recorder = SiteControl::device("10.64.0.9");
        // The second channel is left out because the solution has no package for its model.
        QCOMPARE((QStringList{recorder.channelVersion(1), recorder.channelVersion(3)}),
                 (QStringList{FromCloud, FromCloud}));
        QTRY_COMPARE(recorder.version(), "X.5.4.D5"); // the list names it too
        QCOMPARE(user.rows()->device(4)->m_strNewVersion, "");
        QCOMPARE(user.versions(), QStringList({Old, Old, Old, Old}));
    }

    void theReportKeepsAFailureWhileAnotherPackageIsFetched()
    {
        Upgrader user;
        SolutionUser solution(user.program);
        // Gives the device a success first, so that the failure which follows has an older result
        // to be confused with.
        QVERIFY(solution.choosesEverything() && solution.runs("Download and Upgrade"));
        user.program.window()->onShowBasicMainWgt();
        user.showPage();
        user.program.folder.write("other.zip", "KXFW model=OTHER version=X.9.9.D9\n");
        QVERIFY(user.upgrade({0}, "File Upgrade", "other.zip"));
        const QString failure = user.status(0);

        QVERIFY(solution.opensPage() && solution.does([&] { click(solution.page(), "Check for Updates"); }));
        auto* offer = child<CUpgradeCheck>(solution.page());
        child<CVTTableModel>(offer)->checkAll();
        // Holds the new download before it can deliver anything. The device stays in the waiting
        // state while the report is written.
        SiteControl::inject(Fault("HTTP").path("downloadurl").stalls());
        answerDuring([&] { click(offer, "Download Upgrade"); }, [](QWidget* box) { click(box, "OK"); });
        user.showPage();
        QTRY_COMPARE(user.status(0), "Waitting for download");
        QVERIFY(user.run("Export Upgrade Report", {0}, {}, "report.csv", [] { return true; }));
        // The page shows the new waiting state, yet the report must give the last finished result.
        // With one row exported, the last comma-separated field of the file is that result.
        QCOMPARE(QString(user.program.folder.read("report.csv")).trimmed().section(',', -1), failure);
    }

    void theReportSaysTheSameAsThePageAfterACancelledRetry()
    {
        Upgrader user(1);
        user.showPage();
        SiteControl::device("10.64.0.1").setTrait("upgradeEnds", KAVRIX_UPGRADE_TIMED_OUT);
        QVERIFY(user.upgrade({0}, "File Upgrade", "any.zip"));
        QCOMPARE(user.status(0), "Upgrade timeout");
        // With this trait the second camera's upgrade does not end by itself, and it blocks the
        // only thread. It has to be ordered first so that the retry of the first camera is the one
        // left waiting.
        SiteControl::device("10.64.0.2").setTrait("upgradeEnds", 0);
        QVERIFY(user.order({1}) && user.order({0}));
        QTRY_COMPARE(user.status(0), "Waitting for upgrade");
        answerDuring([&] { emit user.program.find<CTitleFrame>()->sigCancelUpgrade(); },
                     [](QWidget* box) { click(box, "OK"); });
        // Cancelling the queued retry has to bring back the result of the attempt before it, not
        // an empty status.
        QTRY_COMPARE(user.status(0), "Upgrade timeout");
        QVERIFY(user.run("Export Upgrade Report", {0}, {}, "report.csv", [] { return true; }));
        const QString said = QString(user.program.folder.read("report.csv")).trimmed().section(',', -1);
        // Making the status query fail ends the second camera's job. The comparison of the report
        // comes after that, so a mismatch does not leave the test with the job still running.
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").failsWith(114));
        QTRY_COMPARE_WITH_TIMEOUT(user.hints(), "", 60000);
        QCOMPARE(said, "Upgrade timeout");
    }

    void theFirstSwitchCancelsTheQueueAndABusyDeviceIsLocked()
    {
        Upgrader user(1);
        QVERIFY(user.installer.save("Site"));
        SiteControl::device("10.64.0.1").setTrait("upgradeEnds", 0);
        user.showPage();
        // One thread, two orders: the first camera is being upgraded and the second waits. The
        // checks below need one device in each of these states.
        QVERIFY(user.order({0}) && user.order({1}));
        QTRY_VERIFY_WITH_TIMEOUT(user.status(0).startsWith("Upgrading:"), 60000);
        QCOMPARE(user.hints(), "Device upgrading...");
        const QString refusal = "Please do not operate the device that is upgrading.";
        // The list is compared as a whole below, so the messages of the earlier orders have to go.
        user.said.clear();
        QVERIFY(user.order({1}));
        QCOMPARE(user.said, QStringList(refusal));
        user.program.window()->onShowBasicMainWgt();
        // A queued device is locked just like one whose upgrade is running.
        for (const char* runningOrQueued : {"10.64.0.1", "10.64.0.2"}) {
            user.installer.check(runningOrQueued);
            QCOMPARE(messagesDuring([&] { user.installer.press("Restart"); }),
                     QStringList("Message: " + refusal));
        }
        user.program.window()->slotShowDevCfgMainWgt();
        const auto* centreTable = child<QTableView>(user.program.find<CDevCfgMainWgt>());
        auto* centreRows = static_cast<CVTTableModel*>(centreTable->model());
        // The configuration page has a table of its own, which must have received the upgrading
        // state before an action there can be refused for it.
        QTRY_COMPARE(centreRows->device(0)->m_enUpgradeStatus, OPERATE_STATUS_UPGRADING);
        centreRows->checkOnly({0});
        QCOMPARE(messagesDuring([&] { user.installer.press("Basic Config"); }),
                 QStringList("Message: " + refusal));

        // Agreeing to the switch drops the waiting job but lets the running one finish: the hint
        // stays, while the second camera is free again.
        answerDuring([&] { user.installer.openProject("Site"); }, [](QWidget* box) { click(box, "OK"); });
        QCOMPARE(user.hints(), "Device upgrading...");
        QVERIFY(!isDevUpgrading(user.installer.device("10.64.0.2")));
        user.showPage();
        QCOMPARE(user.status(1), "--");
        // value(0) gives an empty string when no message appeared, so a silent close fails the
        // check instead of reading past the end.
        QVERIFY(messagesDuring([&] { user.program.window()->close(); })
                    .value(0)
                    .contains("currently in progress"));

        // The job ends, and nobody takes its place.
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").failsWith(114));
        QTRY_COMPARE_WITH_TIMEOUT(user.status(0), "Update Error", 60000);
        QTRY_COMPARE(user.hints(), "");
        // With no job left, closing has to ask the ordinary question again. It is retried because
        // the end of the job may take a moment to arrive.
        QTRY_VERIFY(
            messagesDuring([&] { user.program.window()->close(); }).value(0).contains("want to quit"));
        // The cancelled job must not have reached the device, even though the thread became free
        // in the meantime.
        QCOMPARE(SiteControl::device("10.64.0.2").calls("KAVRIX_UpgradeDevice"), 0);
    }

    void aSwitchEndsACheckAndTheTitleBarCancelsTheQueue()
    {
        Upgrader user(1);
        QVERIFY(user.installer.save("Site"));
        user.showPage();
        user.rows()->checkAll();
        child<QPushButton>(user.page(), "CheckDwdBtn")->menu()->actions().last()->trigger();
        const auto* overlay = user.page()->findChild<WaitWidget*>({}, Qt::FindDirectChildrenOnly);
        QVERIFY(overlay->isVisible());
        user.installer.openProject("Site");
        // Checked without waiting: the switch itself has to take the overlay down, not the end of
        // the interrupted check.
        QVERIFY(overlay->isHidden());
        QCOMPARE(user.rows()->checkedCount(), 0);

        SiteControl::device("10.64.0.1").setTrait("upgradeEnds", 0);
        SiteControl::device("10.64.0.2").setTrait("upgradeEnds", 0);
        QVERIFY(user.order({0, 1}));
        auto* title = user.program.window()->findChild<CTitleFrame*>();
        // Nothing is being downloaded, so cancelling downloads must not raise a question.
        QCOMPARE(messagesDuring([&] { emit title->sigCancelDownload(); }), QStringList());
        // Counts the question without agreeing to it, so the queue is still there for the
        // confirmed cancel below.
        QCOMPARE(messagesDuring([&] { emit title->sigCancelUpgrade(); }).size(), 1);
        QCOMPARE(user.hints(), "Device upgrading...");
        answerDuring([&] { emit title->sigCancelUpgrade(); }, [](QWidget* box) { click(box, "OK"); });
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").failsWith(114));
        const auto isUpgrading = [&] {
            bool answer = false;
            // The signal carries the answer back through its argument, so the receiver has to fill
            // it in before the emit returns. The preset false stands if nothing does.
            emit title->sigGetUpgradeStatus(answer);
            return answer;
        };
        QTRY_VERIFY_WITH_TIMEOUT(!isUpgrading(), 60000);
        // One call in total for two ordered cameras: the running one was sent, and the queued one
        // did not follow when the thread became free.
        QCOMPARE(SiteControl::calls("KAVRIX_UpgradeDevice"), 1);
        // The packages that the file upgrades placed in the download folder must be gone once the
        // jobs are over.
        QVERIFY(QDir(getConfigValue("UpgradeOnlinePath").toString()).entryList({"LocalUgdFile_*"}).isEmpty());
    }

    void cancellingOrQuittingHalfWayLeavesNothingBehind()
    {
        Upgrader user;
        QVERIFY(user.saveProject());
        // Stalls only the firmware files. Checking for versions still works, so the state reached
        // is a download that has begun and does not end.
        SiteControl::inject(Fault("HTTP").path("/firmware/").stalls());
        const auto checkAndDownload = [&] {
            user.showPage();
            user.rows()->checkOnly({0});
            child<QPushButton>(user.page(), "CheckDwdBtn")->menu()->actions().last()->trigger();
        };
        checkAndDownload();
        QTRY_COMPARE_WITH_TIMEOUT(user.status(0), "Downloading...", 60000);
        QVERIFY(user.hints().startsWith("Downloading the upgrade package"));
        auto* title = user.program.window()->findChild<CTitleFrame*>();
        answerDuring([&] { emit title->sigCancelDownload(); }, [](QWidget* box) { click(box, "OK"); });
        QCOMPARE(user.hints(), "");

        // One camera's package is on its way, and another camera waits for the same one.
        QVERIFY(user.run("Device Upgrade", {1}, "Online Upgrade", {}, [] { return true; }));
        QCOMPARE(user.status(1), "Waitting for upgrade");
        // Quits with one download under way and one upgrade waiting for it. Afterwards the second
        // camera must show no status, and the title bar no hint.
        user.program.restart();
        QVERIFY(user.installer.seesDevices(5));
        user.installer.openProject("Site");
        checkAndDownload();
        QCOMPARE(user.status(1), "--");
        QCOMPARE(user.hints(), "");

        user.program.restart(); // in the middle of that check
        QCOMPARE(SiteControl::calls("KAVRIX_UpgradeDevice"), 0);
    }

    void aScheduledTaskSurvivesARestartAndTheWayBackToItsProject()
    {
        Upgrader user;
        QVERIFY(user.saveProject() && user.schedule({1}));
        const QString hint =
            "The upgrade task will begin at " + getConfigValue("UpgradeStartTime").toString() + '.';
        QCOMPARE(user.hints(), hint);

        user.program.restart();
        QTRY_COMPARE_WITH_TIMEOUT(user.hints(), hint, 60000);
        // Opens a project and counts the questions that come up. Going back to the task's own
        // project asks nothing, while leaving for another asks once; as the hint survives, the
        // question does not count as agreed to.
        const auto questionsBefore = [&](const QString& project) {
            return messagesDuring([&] { user.installer.openProject(project); }).size();
        };
        QCOMPARE(questionsBefore("Site"), 0);
        QVERIFY(user.installer.page()->getCurProjectId() != CProjectBean::DefaultProject);
        QCOMPARE(user.hints(), hint);
        QCOMPARE(questionsBefore("Default Project"), 1);
        QCOMPARE(user.hints(), hint);
        QCOMPARE(user.versions(), QStringList({Old, Old, Old, Old}));

        // A window that opened two minutes ago, stored before the restart, so the program finds
        // its task due as soon as it reads it.
        storeUpgradeWindow(-120, 7200);
        user.program.restart();
        QTRY_VERIFY_WITH_TIMEOUT(user.versions()[1] == FromFile && user.hints().isEmpty(), 60000);
        QCOMPARE(user.versions(), QStringList({Old, FromFile, Old, Old}));
    }

    void aMissedNightIsNotAnnounced()
    {
        Upgrader user;
        QVERIFY(user.schedule({0}));
        // Both ends lie in the past, so the task can no longer start. The title bar must say that
        // it missed its time and not that it will begin.
        storeUpgradeWindow(-7200, -3600);
        user.program.restart();
        QTRY_VERIFY_WITH_TIMEOUT(!user.hints().isEmpty(), 60000);
        QCOMPARE(user.hints(),
                 "The upgrade task missed its time, " + getConfigValue("UpgradeStartTime").toString() + '.');
        // Cancelling dismisses the notice and also switches the stored task off, as the last check
        // confirms.
        emit user.program.find<CTitleFrame>()->sigCancelUpgrade();
        QCOMPARE(user.hints(), "");
        QVERIFY(!getConfigValue("UpgradeTaskEnable").toBool());
    }

    void aTaskThatStartsBehindTheDialogKeepsItsDevice()
    {
        Upgrader user;
        storeUpgradeWindow(3600, 7200);
        user.takeWindow();
        user.showPage();
        // Leaves a scheduled online upgrade for the first camera. The second dialog, opened below,
        // orders a file upgrade for the same device.
        QVERIFY(user.run("Device Upgrade", {0}, "Online Upgrade", {}, [] { return true; }));
        SiteControl::inject(Fault("HTTP").path("/firmware/").stalls());
        // Lets the scheduled task begin while the second dialog is open. The stalled download
        // holds the device in that state, so the order that follows has to be refused.
        user.whileDialogIsOpen = [&user] {
            storeUpgradeWindow(-120, 7200);
            user.takeWindow();
            QTRY_COMPARE_WITH_TIMEOUT(user.status(0), "Downloading...", 20000);
        };
        QVERIFY(user.order({0}));
        QCOMPARE(user.said.last(), "Please do not operate the device that is upgrading.");
        QCOMPARE(SiteControl::calls("KAVRIX_UpgradeDevice"), 0);
    }

    void aRestartSparesADeviceWhoseUpgradeStartsMeanwhile_data()
    {
        // Two moments at which the upgrade can overtake a restart: before the question is
        // answered, or after it, while the restart is still logging in.
        QTest::addColumn<bool>("isAsked");
        QTest::newRow("while the question is open") << true;
        QTest::newRow("while the restart logs in") << false;
    }
    void aRestartSparesADeviceWhoseUpgradeStartsMeanwhile()
    {
        QFETCH(bool, isAsked);
        Upgrader user;
        SiteControl::device("10.64.0.1").setTrait("upgradeEnds", 0);
        QVERIFY(user.schedule({0}));
        user.program.window()->onShowBasicMainWgt();
        user.installer.check("10.64.0.1");
        bool isStarting = false;
        const auto startTask = [&] {
            // Waiting with QTRY_COMPARE processes events, so the handler below can be called again
            // for the question that is still open. The flag makes it leave the dialog alone until
            // the upgrade has begun.
            isStarting = true;
            storeUpgradeWindow(-120, 7200);
            user.takeWindow();
            QTRY_COMPARE(user.installer.device("10.64.0.1").m_enUpgradeStatus, OPERATE_STATUS_UPGRADING);
            isStarting = false;
        };
        // Slows down the next login to this camera only, which leaves time to start the upgrade
        // between the answer and the restart.
        if (!isAsked)
            SiteControl::inject(Fault("KAVRIX_Login_V30").of("10.64.0.1").next(1).takes(300));
        QStringList said;
        const auto answer = [&](QWidget* dialog) {
            if (isStarting)
                return;
            said << child<QLabel>(dialog, "oMsgLabel")->text();
            if (isAsked && said.size() == 1)
                startTask();
            if (!click(dialog, "Yes"))
                dialog->close();
        };
        answerDuring([&] { user.installer.press("Restart"); }, answer);
        if (!isAsked)
            startTask();
        QTRY_VERIFY_WITH_TIMEOUT(user.installer.isFree(), 20000);
        QCOMPARE(SiteControl::calls("KAVRIX_Reboot"), 0);
        // When asked, the user has to see the refusal as the second message. In the other case
        // there is no second message, and value(1) then gives an empty string.
        QCOMPARE(said.value(1), isAsked ? "Please do not operate the device that is upgrading." : "");
    }

    void aScheduledTaskLearnsANewPassword_data()
    {
        QTest::addColumn<bool>("restarts");
        QTest::newRow("in the same run") << false;
        QTest::newRow("after a restart, when only its project knows the device") << true;
    }
    void aScheduledTaskLearnsANewPassword()
    {
        QFETCH(bool, restarts);
        Upgrader user;
        QVERIFY(user.saveProject() && user.schedule({0}));
        user.program.window()->onShowBasicMainWgt();
        user.installer.check("10.64.0.1");
        DeviceControl camera = SiteControl::device("10.64.0.1");
        // The order was placed with the old password. The step counts as done only when the camera
        // itself no longer has it.
        QVERIFY(user.installer.changePassword("Own#2024x", [&] { return camera.password() != "870293"; }));

        storeUpgradeWindow(-120, 7200);
        if (restarts) {
            // Keeps the camera out of the search after the restart, so the new password can come
            // only from the saved project.
            SiteControl::inject(Fault("KAVRIX_Discovery").of("10.64.0.1").failsWith(KAVRIX_ERROR_REFUSED));
            user.program.restart();
        } else {
            user.takeWindow();
        }
        QTRY_COMPARE_WITH_TIMEOUT(camera.version(), FromFile, 20000);
    }

    /// The projects were prepared at the office, with nothing but an address that both sites use.
    void aTaskForAnAddressIsShownWhereItRunsAfterARestart_data()
    {
        QTest::addColumn<QStringList>("projects"); ///< the last one's camera is ordered
        QTest::newRow("one project") << QStringList{"Riverside"};
        QTest::newRow("two projects") << QStringList{"Harbour", "Riverside"};
    }
    void aTaskForAnAddressIsShownWhereItRunsAfterARestart()
    {
        QFETCH(QStringList, projects);
        // Starts with no devices and without Upgrader, whose constructor insists on finding five.
        RunningProgram program(R"({"devices": []})");
        hurryUpgrades(10);
        program.folder.write("any.zip", "KXFW model=* version=X.9.9.D9\n");
        program.start();
        const Installer installer(program);
        for (const QString& project : qAsConst(projects)) {
            answerDuring([&] { program.find<QPushButton>("btnAddPro")->click(); },
                         [&](QWidget* dialog) {
                             typeInto(dialog, "oProName", project);
                             click(dialog, "OK");
                         });
            answerDuring([&] { click(installer.page(), "Add"); },
                         [](QWidget* dialog) {
                             typeInto(dialog, "oIpWgt", "10.64.0.1");
                             typeInto(dialog, "oUserEdt", "admin");
                             typeInto(dialog, "oPwdEdt", "870293");
                             // There is no device at this address yet, so it has to be added as an
                             // offline one.
                             child<QCheckBox>(dialog, "oAddIpOfflineCbx")->click();
                             click(dialog, "OK");
                         });
            QTRY_COMPARE(Installer::storedIn(project).size(), 1);
        }
        storeUpgradeWindow(3600, 7200);
        auto* centre = program.find<CUpgradeCenterForm>();
        centre->slotUpParamChanged({});
        QList<CUIDeviceBean> devices = installer.devices().values();
        // Hands the order straight to the upgrade centre in place of the dialogs. The list belongs
        // to the project added last, so that project's camera is the one ordered.
        setUpgradeTarget(devices[0], UPGRADE_TARGET_DEVICE);
        devices[0].m_enDevTask = DEV_TASK_LOCAL_UPGRADE;
        devices[0].m_strUpgradeFilePath = program.folder.path() + "any.zip";
        centre->slotDeviveUpgrade(devices);

        // The camera comes into being only now, after the order and before the restart in which
        // the task falls due.
        SiteControl::load(R"({"devices": [{"address": "10.64.0.1"}]})");
        // The simulator and the program's maintenance threads each keep a time scale. They are
        // changed together so that both sides run at the same pace.
        const auto setTimeScale = [](double scale) {
            SiteControl::setTimeScale(scale);
            CMaintainThread::setTimeScale(scale);
        };
        setTimeScale(3); // slow enough to be seen at it
        storeUpgradeWindow(-120, 7200);
        program.restart();
        QTRY_COMPARE_WITH_TIMEOUT(SiteControl::calls("KAVRIX_UpgradeDevice"), 1, 20000);
        QTest::qWait(1000);
        // Sampled while the upgrade is running but judged at the very end, after the job is over,
        // so a failure does not cut the test short in the middle of an upgrade.
        const bool isShown = isDevUpgrading(installer.device("10.64.0.1"));
        setTimeScale(100);
        const auto isOver = [&] {
            bool isUpgrading = true;
            program.find<CUpgradeCenterForm>()->slotGetUpgradeStatus(isUpgrading);
            return !isUpgrading;
        };
        QTRY_VERIFY_WITH_TIMEOUT(isOver(), 20000);
        QTest::qWait(1000);
        // The other project has a camera with the same address. Its stored status must stay
        // untouched, as the order was not placed there.
        if (projects.size() > 1)
            QCOMPARE(Installer::storedIn("Harbour").first().m_enUpgradeStatus, qint64(OPERATE_STATUS_NONE));
        QVERIFY(isShown);
    }

    /// Many clear the list only to search anew.
    void theTaskOutlivesAListThatIsCleared()
    {
        Upgrader user;
        QVERIFY(user.saveProject() && user.schedule({0, 1}));
        user.program.window()->onShowBasicMainWgt();
        QVERIFY(user.installer.operate(
            "Clear", [](QWidget* box) { click(box, "OK"); },
            [&] { return user.installer.devices().isEmpty(); }));
        QVERIFY(user.hints().contains("will begin"));
        storeUpgradeWindow(-120, 7200);
        user.takeWindow();
        // Both cameras are upgraded although the list was empty when the time came, so the task
        // has to bring its own record of the devices.
        QTRY_COMPARE_WITH_TIMEOUT(user.versions(), QStringList({FromFile, FromFile, Old, Old}), 60000);
    }

    void deletingAnyProjectCancelsTheTask_data()
    {
        // waits tells whether to let the title bar announce the task before the project is
        // deleted. Without it the deletion comes straight after the restart.
        QTest::addColumn<bool>("restarts");
        QTest::addColumn<bool>("waits");
        QTest::newRow("in the same run") << false << true;
        QTest::newRow("after a restart") << true << true;
        QTest::newRow("before the task is read") << true << false;
    }
    void deletingAnyProjectCancelsTheTask()
    {
        QFETCH(bool, restarts);
        QFETCH(bool, waits);
        Upgrader user;
        QVERIFY(user.installer.save("Site") && user.schedule({0}));
        if (restarts)
            user.program.restart();
        // Holds at once when the row does not wait; otherwise it needs the hint that the task has
        // been read.
        QTRY_VERIFY_WITH_TIMEOUT(!waits || user.hints().contains("will begin"), 60000);

        // The default project stays on show.
        QStringList said;
        // Serves two kinds of dialog: message boxes are recorded and agreed to, and the project
        // list gets its first row clicked and deleted. The click goes to the viewport, halfway
        // down row 0.
        const auto answer = [&said](QWidget* dialog) {
            if (qobject_cast<CMsgDlg*>(dialog)) {
                said << child<QLabel>(dialog, "oMsgLabel")->text();
                click(dialog, "OK");
                return;
            }
            auto* table = child<QTableView>(dialog);
            clickOn(table->viewport(), {12, table->rowHeight(0) / 2});
            click(dialog, "Delete");
            dialog->close();
        };
        answerDuring([&] { user.program.find<QPushButton>("btnShowPro")->click(); }, answer);
        QCOMPARE(said, QStringList("Deleting the project will interrupt all upgrade tasks. Continue?"));
        // Reads the task again explicitly. Even then, and with the window opened right after,
        // nothing may be found to start.
        user.program.window()->findChild<CUpgradeCenterForm*>()->loadUpgradeTask();
        storeUpgradeWindow(-120, 7200);
        user.takeWindow();
        QCOMPARE(user.hints(), "");
        QCOMPARE(SiteControl::calls("KAVRIX_UpgradeDevice"), 0);
    }
};

// Supplies main() for this test program. The generated moc file is included below because the
// class with Q_OBJECT is defined in a source file and not in a header.
QTEST_MAIN(Upgrades)
#include "Upgrades.moc"
