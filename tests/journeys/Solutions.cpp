/*
 * Journey tests that drive the program through the upgrade of a whole site, from the choice of a
 * solution to the exported report. All but the last build a Visitor, which loads a JSON site,
 * starts the program and finds the devices, and whose helpers then click through the wizard.
 * Results are read twice: from the rows the page shows, and through SiteControl from the simulated
 * devices, so a status alone doesn't count as an upgrade. Faults, traits and time scales steer the
 * site; they have to be set before the step they are meant to hit, and a job held open this way
 * has to be let go again before the centre is free.
 */
#include "projects/CProjectTableView.h"
#include "solution/CSolutionMainView.h"
#include "solution/CUpgradeCheck.h"
#include "support/Eventually.h"
#include "support/Files.h"
#include "support/FullDisk.h"
#include "support/Installer.h"
#include "support/Mouse.h"
#include "support/SolutionUser.h"
#include "support/Typing.h"
#include "support/UpgradeSettings.h"
#include "upgrade/UpgradeTarget.h"
#include "upgradetables/CSolutionDevTableModel.h"
#include "upgradetables/CUgdDownload.h"

namespace
{

const char SmallSite[] = R"({"generate": [{"count": 4, "from": "10.64.0.1", "type": 1, "model": "IPC-R4"}],
    "solutions": [{"type": "Campus", "name": "Small", "versions": [
        {"version": "V1", "models": [["IPC-R4", "X.5.2.D1", "X.5.4.D2"]]}]}]})";
// One camera and one recorder with two channels: the search finds 2 devices, but a complete order
// has 4 rows. The channels take the IPC-R4 package and end at X.5.4.D2, the recorder takes its own
// and ends at X.5.4.D5, so the versions tell which package went where.
const char RecorderSite[] = R"({"devices": [{"address": "10.64.0.1", "model": "IPC-R4"},
        {"address": "10.64.0.9", "type": 101, "model": "REC-8", "profile": "recorder", "channels": 2}],
    "solutions": [{"type": "Campus", "name": "Small", "versions": [{"version": "V1",
        "models": [["IPC-R4", "X.5.2.D1", "X.5.4.D2"], ["REC-8", "X.5.2.D1", "X.5.4.D5"]]}]}]})";
// The recorders have two channels and one, so three channel rows in all, and a change at only one
// recorder can be told from a change at both.
const char TwoRecorders[] = R"({"devices": [
        {"address": "10.64.0.8", "type": 101, "model": "REC-8", "profile": "recorder", "channels": 2},
        {"address": "10.64.0.9", "type": 101, "model": "REC-8", "profile": "recorder", "channels": 1}],
    "solutions": [{"type": "Campus", "name": "Small", "versions": [{"version": "V1",
        "models": [["IPC-R4", "X.5.2.D1", "X.5.4.D2"], ["REC-8", "X.5.2.D1", "X.5.4.D5"]]}]}]})";
// What the IPC-R4 cameras have after an upgrade, on their own as well as behind a recorder. The
// recorders of model REC-8 end at X.5.4.D5 instead.
const QString Target = "X.5.4.D2";

/// The program beside a site, and somebody at its solution page who agrees to everything.
struct Visitor : SolutionUser {
    // The base class gets a reference to a member that is constructed only after it, so its
    // constructor may keep the reference but not use the program yet. A site that isn't found ends
    // the whole run with qFatal, because QVERIFY would merely return from the constructor and let
    // the test go on.
    Visitor(const QString& site, int devices, int threadCount) : SolutionUser(program), program(site)
    {
        // With a thread count of 1, a second device has to wait as long as the first is at work.
        // Several tests need that to have somebody in the queue.
        hurryUpgrades(threadCount);
        program.start();
        if (!installer.seesDevices(devices))
            qFatal("The site was not found");
    }

    /// Orders the rows with these addresses in the wizard, or else after "Check for Updates".
    bool orders(const QStringList& addresses)
    {
        // The visible main view means that the project has a solution already. The rows are then
        // offered by the check form, which is looked up before the click and so must exist by
        // then.
        QWidget* form = page();
        if (child<CSolutionMainView>(form)->isVisible()) {
            form = child<CUpgradeCheck>(form);
            does([this] { click(page(), "Check for Updates"); });
        }
        auto* offer = child<CSolutionDevTableView>(form);
        // Channel rows can be reached only while their recorder is expanded, and a check left from
        // before would spoil the count at the end.
        offer->setAllExpanded(true);
        offer->clearChecked();
        CUIDeviceBean dev;
        for (int row = 0; offer->getRowDev(row, dev); ++row) {
            if (addresses.contains(dev.m_strIp))
                clickOn(offer->viewport(), {10, offer->rowViewportPosition(row) + 20});
        }
        // Nothing is ordered unless exactly as many rows are checked as addresses were given. This
        // catches an address that isn't on offer as well as a click that checks more than its own
        // row.
        return offer->getCheckedDevList().size() == addresses.size() &&
               does([form] { click(form, "Download and Upgrade"); });
    }
    /// Hands the centre what the custom page does for a file upgrade, which never ends.
    void flashFromFile(const char* address = "10.64.0.1") const
    {
        program.folder.write("any.zip", "KXFW model=* version=X.9.9.D9\n");
        // Has to come before the order, or the device might finish. A test gets the centre free
        // again by letting the status queries fail.
        SiteControl::device(address).setTrait("upgradeEnds", 0);
        QList<CUIDeviceBean> devices{installer.device(address)};
        setUpgradeTarget(devices[0], UPGRADE_TARGET_DEVICE);
        devices[0].m_enDevTask = DEV_TASK_LOCAL_UPGRADE;
        devices[0].m_strUpgradeFilePath = program.folder.path() + "any.zip";
        centre()->slotDeviveUpgrade(devices);
    }
    CUpgradeCenterForm* centre() const { return program.find<CUpgradeCenterForm>(); }
    bool isUpgrading() const
    {
        // The slot answers through its argument. Starting with true makes an unanswered question
        // look busy, so that waiting for the end runs into its timeout instead of passing by
        // mistake.
        bool answer = true;
        centre()->slotGetUpgradeStatus(answer);
        return answer;
    }
    // Asks the simulated devices and not the table of the program. Each comparison adds 0 or 1, so
    // the result for SmallSite lies between 0 and 4.
    static int upgradedCameras()
    {
        int count = 0;
        for (int number = 1; number <= 4; ++number)
            count += SiteControl::device(QStringLiteral("10.64.0.%1").arg(number)).version() == Target;
        return count;
    }

    // Must stay above the installer, which is built from it: members are constructed in the order
    // of their declaration and destroyed in reverse.
    RunningProgram program;
    const Installer installer{program};
};

} // namespace

/// An installer brings a site to the versions of a solution.
class Solutions : public QObject
{
    Q_OBJECT

private slots:
    /// The page asks the recorders for their channels, and another one may answer there by now.
    void sparesTheRecorderThatHasTakenTheAddress_data()
    {
        // QTest runs the test of the same name once for each row here, with the recorder itself
        // ordered first and then one of its channels.
        QTest::addColumn<QString>("row");
        QTest::newRow("itself") << "10.64.0.9";
        QTest::newRow("a channel") << "10.64.0.9_Channel1";
    }
    void sparesTheRecorderThatHasTakenTheAddress()
    {
        QFETCH(QString, row);
        // Gives the recorder a serial number by widening its type entry, for example to "type":
        // 101, "serial": "Gate". The camera has no such entry and stays as it is.
        const auto siteWith = [](const char* serial) {
            return QString(RecorderSite)
                .replace(R"("type": 101,)", QString(R"("type": 101, "serial": "%1",)").arg(serial));
        };
        Visitor visitor(siteWith("Gate"), 2, 5);
        // The recorder's channels come from the list that the end of the search leaves behind.
        const QString found = visitor.program.folder.path() + "UpgradeBag/DeviceListCache.csv";
        QVERIFY(eventually([&] { return QFile::exists(found) && readFile(found).contains("_Channel1"); }));
        // Address and model remain the same, so only the serial number shows that another recorder
        // answers now. The row must keep the old number, and no channel may be upgraded through
        // the new one.
        SiteControl::load(siteWith("Yard"));
        SiteControl::setTimeScale(100);
        QVERIFY(visitor.choosesEverything() && visitor.orders({row}) && visitor.seesTheEnd());
        QCOMPARE(visitor.rows().first().m_strSerialNum, "Gate");
        QCOMPARE(SiteControl::calls("KAVRIX_UpgradeDeviceChl"), 0);
    }

    // The broadest journey: everything that is offered gets ordered, and each row must end either
    // among the expected failures or at its target version.
    void upgradesTheBuiltInSite()
    {
        Visitor visitor({}, 25, 20);
        QVERIFY(visitor.choosesEverything());
        const int offered = child<QLabel>(visitor.page(), "oSelectCntLbl")->text().toInt();
        QCOMPARE(visitor.table()->getCheckedDevList().size(), offered);
        QVERIFY(visitor.runs("Download and Upgrade"));
        QCOMPARE(visitor.rows().size(), offered);

        QStringList failures;
        int channels = 0;
        // Failures are sorted out first, platforms are passed over, and only the remaining rows
        // are compared with the device. A row that fails unexpectedly therefore shows up by name
        // in the list below.
        for (const CUIDeviceBean& row : visitor.rows()) {
            if (isUpgradeFailure(row)) {
                // Twelve characters are just enough for "Update Error" and "Login failed";
                // whatever follows in the reason is not compared.
                failures << row.m_strDevName + ": " + CSolutionDevTableModel::getFailReasonText(row).left(12);
            } else if (!isPlatform(row)) {
                const DeviceControl device = SiteControl::device(row.m_strIp.section('_', 0, 0));
                QCOMPARE(isChannelRow(row) ? device.channelVersion(int(row.m_lChannelId)) : device.version(),
                         row.m_strTargetVersion);
                QCOMPARE(row.m_enUpgradeStatus, OPERATE_STATUS_UPGRADE_SUCCEED);
                channels += isChannelRow(row);
            }
        }
        // Makes the comparison independent of the order of the rows.
        failures.sort();
        QCOMPARE(failures.join(", "),
                 QString("Archive: Update Error, Cash desk: Login failed, Roof: Login failed"));
        QCOMPARE(channels, 16);
        // Smart mode leaves alone what has the lowest version.
        QCOMPARE(SiteControl::device("192.168.61.13").version(), QString("X.5.3.D9"));
        QCOMPARE(SiteControl::device("192.168.61.32").channelVersion(4), QString("X.5.3.D9"));

        // The device needs its new outcome before the retry starts. The search text comes before
        // checkAll() so that the retry is meant for the archive and not for the two devices whose
        // login failed.
        SiteControl::device("192.168.61.21").setTrait("upgradeEnds", 8);
        QTest::keyClicks(child<QLineEdit>(visitor.page(), "oSearchEdt"), "archive");
        visitor.checkAll();
        QVERIFY(visitor.runs("Retry Upgrade"));
        QCOMPARE(SiteControl::device("192.168.61.21").version(), Target);
    }

    /// The customer reads in the report which versions he has.
    void tellsTheVersionsOfARecordersCamerasAsSoonAsItIsAskedAgain()
    {
        Visitor visitor(TwoRecorders, 2, 10);
        QVERIFY(visitor.choosesEverything() && visitor.runs("Download and Upgrade"));
        // Returns the versions of the channels in a fixed order, because QMap sorts by key. The
        // keys are the last part of the address, here "8_Channel1", "8_Channel2" and "9_Channel1",
        // so the third version belongs to the recorder 10.64.0.9.
        const auto versions = [&visitor] {
            visitor.table()->setAllExpanded(true);
            QMap<QString, QString> shown;
            for (const CUIDeviceBean& row : visitor.rows()) {
                if (isChannelRow(row))
                    shown.insert(row.m_strIp.section('.', -1), row.m_strVersion);
            }
            return QStringList(shown.values()).join(' ');
        };
        // Right after the upgrade the rows still show the versions from before, since nobody has
        // asked the recorders again.
        QCOMPARE(versions(), "X.5.1.D1 X.5.1.D1 X.5.1.D1");

        visitor.program.window()->onShowBasicMainWgt();
        // Only this recorder is checked for the refresh, so only the third version may change. The
        // other two follow once "Check for Updates" has been clicked.
        visitor.installer.check("10.64.0.9");
        QVERIFY(visitor.installer.refresh() && visitor.opensPage());
        QTRY_COMPARE(versions(), "X.5.1.D1 X.5.1.D1 X.5.4.D2");
        QVERIFY(visitor.does([&] { click(visitor.page(), "Check for Updates"); }));
        child<CUpgradeCheck>(visitor.page())->close();
        QTRY_COMPARE(versions(), "X.5.4.D2 X.5.4.D2 X.5.4.D2");
        // The filter drops the rows of the recorders themselves. The list stands in parentheses
        // because the macro would otherwise take its commas for separators of arguments.
        QCOMPARE(visitor.exportsReport("report").filter("_Channel"),
                 (QStringList{"10.64.0.8_Channel1,80,IPC-R4,X.5.4.D2,Upgrade succeeded",
                              "10.64.0.8_Channel2,80,IPC-R4,X.5.4.D2,Upgrade succeeded",
                              "10.64.0.9_Channel1,80,IPC-R4,X.5.4.D2,Upgrade succeeded"}));
    }

    /// The next project may get the old name.
    void aRenamedProjectTakesItsSolutionAlong()
    {
        Visitor visitor(SmallSite, 4, 10);
        QVERIFY(visitor.installer.save("Site"));
        visitor.installer.openProject("Site");
        QVERIFY(visitor.choosesEverything());
        QVERIFY(visitor.runs("Download Upgrade"));
        child<CUgdDownload>(visitor.page())->close();

        // The button's parent is kept because it also holds btnAddPro, which is needed further
        // down.
        const auto* projects = visitor.program.find<QPushButton>("btnShowPro")->parentWidget();
        bool isRenamed = false;
        answerDuring(
            [&] {
                clickOn(child<QPushButton>(projects, "btnShowPro"), {5, 5});
            },
            [&](QWidget* dialog) {
                // This handler meets two kinds of dialog. The project table comes first and asks
                // for its first row to be edited, which brings up the dialog for the name. When
                // the table is met again, isRenamed is true and it gets closed. The flag is set
                // before the signal goes out, so a nested call already sees it.
                if (auto* table = dialog->findChild<CProjectTableView*>()) {
                    if (std::exchange(isRenamed, true))
                        dialog->close();
                    else
                        emit table->sigEdit(table->model()->index(0, 0));
                } else {
                    typeInto(dialog, "oProName", "Harbour");
                    click(dialog, "OK");
                }
            });
        // The same view is looked at again after each change of project: hidden means that the
        // project has no solution, visible that it has one.
        const auto* choice = child<CSolutionMainView>(visitor.page());
        QVERIFY(visitor.does([&] { click(choice, "Change Solution"); }));
        QVERIFY(visitor.does([&] { click(visitor.page(), "Save"); }));

        // The old name is free now. A new project that takes it must start without a solution,
        // while "Harbour" still has the one chosen before the renaming.
        answerDuring(
            [&] {
                clickOn(child<QPushButton>(projects, "btnAddPro"), {5, 5});
            },
            [](QWidget* dialog) {
                typeInto(dialog, "oProName", "Site");
                click(dialog, "OK");
            });
        QVERIFY(visitor.opensPage());
        QVERIFY(!choice->isVisible());
        visitor.installer.openProject("Harbour");
        QVERIFY(visitor.opensPage());
        QVERIFY(choice->isVisible());
    }

    // "Download Upgrade" only fetches the packages, unlike "Download and Upgrade", so no camera
    // may have changed after the first step.
    void downloadsFirstAndKeepsTheSolutionWithoutTheService()
    {
        Visitor visitor(SmallSite, 4, 10);
        QVERIFY(visitor.installer.save("Site"));
        visitor.installer.openProject("Site");
        QVERIFY(visitor.choosesEverything());
        QVERIFY(visitor.runs("Download Upgrade"));
        QCOMPARE(Visitor::upgradedCameras(), 0);
        // One package serves all four cameras, as they have the same model. The two lists beside
        // it are part of what the program keeps on disk.
        QCOMPARE(QDir(visitor.program.folder.path() + "UpgradeBag/Campus-Small").entryList(QDir::Files),
                 (QStringList{"IPC-R4_X.5.4.D2.zip", "UpgradeFile.csv", "V1.csv"}));

        // From here on no download can succeed. The upgrade has to use the package in the folder,
        // and the restart below has to manage with what is stored.
        SiteControl::inject(Fault("HTTP").failsWith(503));
        QVERIFY(visitor.runs("Upgrade", child<CUgdDownload>(visitor.page())));
        QCOMPARE(Visitor::upgradedCameras(), 4);
        // The restart reads the status back from the project, so the test first waits until the
        // success has been stored.
        QTRY_COMPARE(Installer::storedIn("Site").last().m_enUpgradeStatus, OPERATE_STATUS_UPGRADE_SUCCEED);

        visitor.program.restart();
        visitor.installer.openProject("Site");
        // Forgets what was said during the upgrade. Only a message from reopening the project
        // could appear in the list, and there must be none.
        visitor.said.clear();
        QVERIFY(visitor.opensPage());
        QVERIFY(child<CSolutionMainView>(visitor.page())->isVisible());
        QCOMPARE(child<QLabel>(visitor.page(), "oSolutionVerLbl")->text(), QString("Campus-Small (V1)"));
        QCOMPARE(visitor.count(OPERATE_STATUS_UPGRADE_SUCCEED), 4);
        QCOMPARE(visitor.said, QStringList());
    }

    void upgradesWithoutInternetWhatItHasDownloaded()
    {
        Visitor visitor(RecorderSite, 2, 10);
        QVERIFY(visitor.choosesEverything());
        // Only the next request for the recorder's package fails. The camera's package comes
        // through, so there is something left for "Retry Download".
        SiteControl::inject(Fault("HTTP").path("REC-8").next(1).failsWith(503));
        QVERIFY(visitor.runs("Download Upgrade"));
        child<CUgdDownload>(visitor.page())->close();

        // The missing package arrives while the user looks at another page.
        visitor.table()->setAllExpanded(true);
        visitor.checkAll();
        // The page is left in the same step as the click, and the wait is over as soon as the page
        // is locked, which shows that the download has begun.
        QVERIFY(visitor.does(
            [&] {
                click(visitor.page(), "Retry Download");
                visitor.program.window()->onShowBasicMainWgt();
            },
            [&] { return visitor.isLocked(); }));
        QVERIFY(visitor.seesTheEnd());
        const QStringList all{"10.64.0.1", "10.64.0.9", "10.64.0.9_Channel1", "10.64.0.9_Channel2"};
        // Takes the first column of the list. After sorting, the addresses come before an entry
        // that starts with a letter, so the first four must be the camera, the recorder and its
        // two channels.
        QStringList listed;
        for (const QByteArray& line :
             visitor.program.folder.read("UpgradeBag/Campus-Small/UpgradeFile.csv").trimmed().split('\n'))
            listed << line.split(',').first();
        listed.sort();
        QCOMPARE(listed.mid(0, 4), all);

        // Everything has been fetched by now, so the complete order must work with the service
        // gone.
        SiteControl::inject(Fault("HTTP").failsWith(503));
        QVERIFY(visitor.opensPage() && visitor.orders(all) && visitor.seesTheEnd());
        const DeviceControl recorder = SiteControl::device("10.64.0.9");
        QCOMPARE((QStringList{SiteControl::device("10.64.0.1").version(), recorder.version(),
                              recorder.channelVersion(1), recorder.channelVersion(2)}),
                 (QStringList{Target, "X.5.4.D5", Target, Target}));
    }

    void upgradesWithoutInternetWhatItHadDownloadedBefore_data()
    {
        QTest::addColumn<bool>("startsAgain");
        QTest::newRow("a visit to another project") << false;
        QTest::newRow("a new start") << true;
    }
    void upgradesWithoutInternetWhatItHadDownloadedBefore()
    {
        QFETCH(bool, startsAgain);
        Visitor visitor(RecorderSite, 2, 10);
        QVERIFY(visitor.installer.save("Site"));
        visitor.installer.openProject("Site");
        QVERIFY(visitor.choosesEverything() && visitor.runs("Download Upgrade"));
        child<CUgdDownload>(visitor.page())->close();
        // Both ways leave the project. The restart also loses everything the program had in
        // memory, while the visit to another project tests the return within the same run.
        if (startsAgain)
            visitor.program.restart();
        else
            QVERIFY(visitor.does([&] { visitor.installer.openProject("Default Project"); }));
        QVERIFY(visitor.does([&] { visitor.installer.openProject("Site"); }));

        // The service fails before the page opens, so both the downloaded status and the packages
        // themselves must come from what was kept.
        SiteControl::inject(Fault("HTTP").failsWith(503));
        QVERIFY(visitor.opensPage());
        QCOMPARE(visitor.count(OPERATE_STATUS_DOWNLOAD_SUCCEED), 2);
        QVERIFY(visitor.orders({"10.64.0.1", "10.64.0.9", "10.64.0.9_Channel1", "10.64.0.9_Channel2"}) &&
                visitor.seesTheEnd());
        const DeviceControl recorder = SiteControl::device("10.64.0.9");
        QCOMPARE((QStringList{SiteControl::device("10.64.0.1").version(), recorder.version(),
                              recorder.channelVersion(1), recorder.channelVersion(2)}),
                 (QStringList{Target, "X.5.4.D5", Target, Target}));
    }

    void flashesNoWaitingDeviceAfterAnInterruption_data()
    {
        QTest::addColumn<bool>("switchesProject");
        QTest::newRow("cancel") << false;
        QTest::newRow("project switch") << true;
    }
    // With one thread, the first camera is at work and the other three wait when the interruption
    // comes. Only the first may be finished.
    void flashesNoWaitingDeviceAfterAnInterruption()
    {
        QFETCH(bool, switchesProject);
        Visitor visitor(SmallSite, 4, 1);
        QVERIFY(visitor.installer.save("Site"));
        visitor.installer.openProject("Site");
        QVERIFY(visitor.choosesEverything());
        // The first upgrade doesn't get on until the test lets it.
        const int held = SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").after(1).failsWith(1));
        // Both clocks are slowed, the one of the site and the one of the program's thread, so that
        // the interruption falls into the first upgrade. They go back to full speed together once
        // the fault is gone.
        SiteControl::setTimeScale(5);
        CMaintainThread::setTimeScale(5);
        QVERIFY(visitor.does([&] { click(visitor.page(), "Download and Upgrade"); },
                             [] { return SiteControl::calls("KAVRIX_UpgradeDevice") == 1; }));

        QVERIFY(visitor.does([&] {
            if (switchesProject)
                visitor.installer.openProject("Default Project");
            else
                visitor.centre()->slotCancelUgdTask();
        }));
        // The number from inject() takes away just this fault, and the first upgrade can now come
        // to its end.
        SiteControl::removeFault(held);
        SiteControl::setTimeScale(100);
        CMaintainThread::setTimeScale(100);
        QVERIFY(visitor.does([&] { visitor.installer.openProject("Site"); }));
        QVERIFY(visitor.seesTheEnd());
        QTRY_VERIFY_WITH_TIMEOUT(!visitor.isUpgrading(), 60000);
        // The counter covers the whole test, so 1 means that none of the three waiting cameras was
        // started, neither before the return to the project nor after it.
        QCOMPARE(SiteControl::calls("KAVRIX_UpgradeDevice"), 1);
        QTRY_COMPARE(visitor.count(OPERATE_STATUS_UPGRADE_SUCCEED), 1);
        QCOMPARE(visitor.count(OPERATE_STATUS_WAIT_UPGRADE) + visitor.count(OPERATE_STATUS_DOWNLOADING), 0);
        QCOMPARE(Visitor::upgradedCameras(), 1);
    }

    void runsAllScheduledOrdersInTheirWindow_data()
    {
        QTest::addColumn<bool>("restarts");
        QTest::newRow("in the same run") << false;
        QTest::newRow("after a restart") << true;
    }
    // Three separate orders must all survive until the window opens, even though the first names a
    // channel whose recorder is ordered only later.
    void runsAllScheduledOrdersInTheirWindow()
    {
        QFETCH(bool, restarts);
        Visitor visitor(RecorderSite, 2, 10);
        // Both limits are relative to the present: 3600 puts the start into the future, and -120
        // further down means that the window is already open.
        storeUpgradeWindow(3600, 7200);
        // A running centre has to be told that the stored window has changed. After a restart that
        // isn't needed.
        visitor.centre()->slotUpParamChanged({});
        QVERIFY(visitor.choosesEverything());
        QVERIFY(visitor.orders({"10.64.0.1", "10.64.0.9_Channel1"}));
        QVERIFY(visitor.orders({"10.64.0.9"}));
        QVERIFY(visitor.orders({"10.64.0.9_Channel2"}));
        // Two rows from the first order and one from each of the others make 4, and none of them
        // may have reached a device.
        QCOMPARE(visitor.count(OPERATE_STATUS_WAIT_UPGRADE), 4);
        QCOMPARE(SiteControl::calls("KAVRIX_UpgradeDevice"), 0);

        storeUpgradeWindow(-120, 7200);
        if (restarts)
            visitor.program.restart();
        else
            visitor.centre()->slotUpParamChanged({});
        // The action is empty on purpose: the open window alone must get the upgrades going,
        // without a click.
        QVERIFY(visitor.does([] {}, [] { return SiteControl::calls("KAVRIX_UpgradeDevice") > 0; }));
        QVERIFY(visitor.seesTheEnd() && visitor.opensPage());
        const DeviceControl recorder = SiteControl::device("10.64.0.9");
        QCOMPARE((QStringList{SiteControl::device("10.64.0.1").version(), recorder.version(),
                              recorder.channelVersion(1), recorder.channelVersion(2)}),
                 (QStringList{Target, "X.5.4.D5", Target, Target}));
        const QStringList report = visitor.exportsReport("report");
        QCOMPARE(report.size(), 4);
        // The filtered report equals the whole one only if each of its lines tells of a success.
        QCOMPARE(report.filter("Upgrade succeeded"), report);
        visitor.table()->setAllExpanded(true);
        // Row 3 is the last of the four when expanded. That it can be checked shows that the
        // finished task no longer locks the table.
        clickOn(visitor.table()->viewport(), {10, visitor.table()->rowViewportPosition(3) + 20});
        QCOMPARE(visitor.table()->getCheckedDevList().size(), 1);
    }

    // The window lies entirely in the past. With one thread, the first camera is still upgraded,
    // and the other three stay at the status of a finished download: 1 + 3 = 4.
    void tellsWhomTheEndOfTheWindowHasLeftOut()
    {
        Visitor visitor(SmallSite, 4, 1);
        storeUpgradeWindow(-7200, -3600);
        visitor.centre()->slotUpParamChanged({});
        QVERIFY(visitor.choosesEverything());
        QVERIFY(visitor.runs("Download and Upgrade"));
        QTRY_COMPARE(visitor.count(OPERATE_STATUS_UPGRADE_SUCCEED), 1);
        QCOMPARE(visitor.count(OPERATE_STATUS_DOWNLOAD_SUCCEED), 3);
        QCOMPARE(Visitor::upgradedCameras(), 1);
        QCOMPARE(visitor.said.mid(1), // after the question before the upgrade
                 QStringList("The time window for upgrades is over. The devices that were still waiting have "
                             "not been upgraded."));
    }

    void retriesAChannelOfATaskFromTheLastRun()
    {
        Visitor visitor(RecorderSite, 2, 10);
        storeUpgradeWindow(3600, 7200);
        visitor.centre()->slotUpParamChanged({});
        QVERIFY(visitor.choosesEverything());
        QVERIFY(visitor.orders({"10.64.0.9_Channel1"}));
        storeUpgradeWindow(-120, 7200);
        // Set before the restart, because the upgrade then starts by itself. Only one call fails,
        // so the retry can succeed.
        SiteControl::inject(Fault("KAVRIX_UpgradeDeviceChl").next(1).failsWith(1));
        visitor.program.restart();
        QVERIFY(visitor.does([] {}, [] { return SiteControl::calls("KAVRIX_UpgradeDeviceChl") == 1; }));
        QVERIFY(visitor.seesTheEnd() && visitor.opensPage());

        visitor.table()->setAllExpanded(true);
        visitor.checkAll();
        QVERIFY(visitor.runs("Retry Upgrade"));
        const DeviceControl recorder = SiteControl::device("10.64.0.9");
        QCOMPARE(recorder.channelVersion(1), Target);
        // Only the channel was ordered. Its retry must not upgrade the recorder along with it.
        QVERIFY(recorder.version() != "X.5.4.D5");
    }

    void aRetryMakesTheFailureOfAChannelGood()
    {
        // A recorder of this type has no expander.
        Visitor visitor(QString(RecorderSite).replace("101", "103"), 2, 10);
        QVERIFY(visitor.choosesEverything());
        // A single failed call leaves both channels as failed, as the count of 2 below shows, and
        // one retry has to make up for both.
        SiteControl::inject(Fault("KAVRIX_UpgradeDeviceChl").next(1).failsWith(1));
        QVERIFY(visitor.runs("Download and Upgrade"));
        QCOMPARE(visitor.count(OPERATE_STATUS_UPLOAD_FAILED), 2);
        visitor.checkAll();
        QVERIFY(visitor.runs("Retry Upgrade"));
        QCOMPARE(SiteControl::device("10.64.0.9").channelVersion(2), Target);
        const QStringList report = visitor.exportsReport("report");
        QCOMPARE(report.size(), 4);
        QCOMPARE(report.filter("succeeded"), report);
    }

    // A scheduled task locks the page although nothing is at work yet. Cancelling must release it
    // without a single device having been started.
    void isFreeAgainAfterCancellingAScheduledTask()
    {
        Visitor visitor(RecorderSite, 2, 10);
        storeUpgradeWindow(3600, 7200);
        visitor.centre()->slotUpParamChanged({});
        QVERIFY(visitor.choosesEverything());
        QVERIFY(visitor.orders({"10.64.0.1", "10.64.0.9_Channel1"}) && visitor.isLocked());
        visitor.centre()->slotCancelUgdTask();
        QVERIFY(visitor.seesTheEnd());
        QCOMPARE(visitor.count(OPERATE_STATUS_WAIT_UPGRADE), 0);
        QCOMPARE(SiteControl::calls("KAVRIX_UpgradeDevice"), 0);
    }

    void leavesADeviceToTheCustomPage_data()
    {
        QTest::addColumn<bool>("isCustomPageFirst");
        QTest::newRow("while the wizard offers it") << true;
        QTest::newRow("while the addresses are asked for") << false;
    }
    void leavesADeviceToTheCustomPage()
    {
        QFETCH(bool, isCustomPageFirst);
        Visitor visitor(SmallSite, 4, 10);
        QVERIFY(visitor.choosesEverything());
        if (isCustomPageFirst)
            visitor.flashFromFile();
        // The custom page's upgrade never ends, so waiting for all four would be in vain. The
        // three others must succeed beside it.
        QVERIFY(visitor.does(
            [&] {
                click(visitor.page(), "Download and Upgrade");
                if (!isCustomPageFirst)
                    visitor.flashFromFile();
            },
            [&] { return visitor.count(OPERATE_STATUS_UPGRADE_SUCCEED) == 3; }));
        // The fault hits the status queries of all devices, so it may come only after the three
        // others are done. It ends the upgrade that would go on for ever.
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").failsWith(114));
        QTRY_VERIFY_WITH_TIMEOUT(!visitor.isUpgrading(), 60000);
        // One call is the custom page's own. A second would mean that the solution had flashed the
        // camera as well.
        QCOMPARE(SiteControl::device("10.64.0.1").calls("KAVRIX_UpgradeDevice"), 1);
        QVERIFY(visitor.seesTheEnd());
    }

    /// The contact breaks while a device installs its firmware, which it does all the same.
    void aRetryMakesGoodWhatHasWorkedMeanwhile()
    {
        Visitor visitor(SmallSite, 4, 10);
        QVERIFY(visitor.choosesEverything());
        const auto hurry = [](double scale) {
            SiteControl::setTimeScale(scale);
            CMaintainThread::setTimeScale(scale);
        };
        hurry(5); // slow enough to be seen at it
        QVERIFY(visitor.orders({"10.64.0.1"}));
        // The contact must not break before the firmware is being installed, or the camera would
        // never reach the new version.
        QTRY_COMPARE(visitor.count(OPERATE_STATUS_UPGRADING), 1);
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").failsWith(114));
        hurry(100);
        QVERIFY(visitor.seesTheEnd());
        // The program and the device disagree here: the row says failed, while the camera reaches
        // the target version.
        QCOMPARE(visitor.count(OPERATE_STATUS_UPGRADE_FAILED), 1);
        QTRY_COMPARE(SiteControl::device("10.64.0.1").version(), Target);

        SiteControl::removeFaults();
        visitor.program.window()->onShowBasicMainWgt();
        // The program has to learn the new version before the retry, which then finds nothing to
        // do.
        QVERIFY(visitor.installer.refresh());
        QTRY_COMPARE(visitor.installer.device("10.64.0.1").m_strVersion, Target);
        QVERIFY(visitor.opensPage());
        visitor.checkAll();
        QVERIFY(visitor.runs("Retry Upgrade"));
        QCOMPARE(visitor.exportsReport("report"),
                 QStringList("10.64.0.1,80,IPC-R4,X.5.4.D2,Already the latest"));
        // Still the call from the first attempt: the retry must not flash a camera that already
        // has the version.
        QCOMPARE(SiteControl::device("10.64.0.1").calls("KAVRIX_UpgradeDevice"), 1);
    }

    /// The next day, the installer must know which devices to look after.
    void keepsAFailureWhoseRetryIsCancelled()
    {
        Visitor visitor(SmallSite, 4, 1);
        QVERIFY(visitor.installer.save("Site"));
        visitor.installer.openProject("Site");
        QVERIFY(visitor.choosesEverything());
        SiteControl::device("10.64.0.1").setTrait("upgradeEnds", KAVRIX_UPGRADE_FAILED);
        QVERIFY(visitor.orders({"10.64.0.1"}) && visitor.seesTheEnd());
        // The stored devices are looked up by this number, before the restart and after it.
        const qint64 id = visitor.installer.device("10.64.0.1").m_lDevId;
        QTRY_COMPARE(Installer::storedIn("Site")[id].m_enUpgradeStatus, OPERATE_STATUS_UPGRADE_FAILED);

        visitor.flashFromFile("10.64.0.2"); // the retry waits behind this one
        // The other camera has to hold the only thread before the retry is clicked, or the retry
        // would run at once instead of waiting.
        QTRY_COMPARE(SiteControl::device("10.64.0.2").calls("KAVRIX_UpgradeDevice"), 1);
        visitor.checkAll();
        QVERIFY(visitor.does([&] { click(visitor.page(), "Retry Upgrade"); }));
        QTRY_COMPARE(visitor.count(OPERATE_STATUS_WAIT_UPGRADE), 1);
        QTest::qWait(500); // its package is there already
        QVERIFY(visitor.does([&] { visitor.centre()->slotCancelUgdTask(); }));
        QTRY_COMPARE(visitor.count(OPERATE_STATUS_WAIT_UPGRADE), 0);
        // Lets the blocking upgrade end so that the centre is idle before the restart.
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").failsWith(114));
        QTRY_VERIFY_WITH_TIMEOUT(!visitor.isUpgrading(), 60000);

        visitor.program.restart();
        // Neither the waiting nor the cancelling may replace the failure in the stored project.
        QCOMPARE(Installer::storedIn("Site")[id].m_enUpgradeStatus, OPERATE_STATUS_UPGRADE_FAILED);
    }

    // The camera holds the only thread. Behind it wait the recorder, ordered by the custom page,
    // and its channel, ordered by the solution, which makes 2 waiting rows. Cancelling must drop
    // both, so the recorder gets no call even after the thread is free.
    void cancellingFreesARecorderThatTwoPagesHaveOrdered()
    {
        Visitor visitor(RecorderSite, 2, 1);
        QVERIFY(visitor.choosesEverything());
        visitor.flashFromFile();
        visitor.flashFromFile("10.64.0.9");
        QVERIFY(visitor.orders({"10.64.0.9_Channel1"}));
        QCOMPARE(visitor.count(OPERATE_STATUS_WAIT_UPGRADE), 2);
        QVERIFY(visitor.does([&] { visitor.centre()->slotCancelUgdTask(); }));
        QTRY_COMPARE(visitor.count(OPERATE_STATUS_WAIT_UPGRADE), 0);
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").failsWith(114));
        QTRY_VERIFY_WITH_TIMEOUT(!visitor.isUpgrading(), 60000);
        QCOMPARE(SiteControl::device("10.64.0.9").calls("KAVRIX_UpgradeDevice"), 0);
    }

    void cancellingFreesAChannelWhoseRecorderIsUpgraded()
    {
        Visitor visitor(RecorderSite, 2, 10);
        QVERIFY(visitor.choosesEverything());
        SiteControl::device("10.64.0.9").setTrait("upgradeEnds", 0);
        // The slow package keeps the channel at its download long enough for the cancelling to hit
        // it there.
        SiteControl::inject(Fault("HTTP").path("IPC-R4").takes(500));
        QVERIFY(visitor.orders({"10.64.0.9"}));
        QTRY_COMPARE(visitor.count(OPERATE_STATUS_UPGRADING), 1);
        QVERIFY(visitor.orders({"10.64.0.9_Channel1"}));
        QTRY_COMPARE(visitor.count(OPERATE_STATUS_DOWNLOADING), 1);
        QVERIFY(visitor.does([&] { visitor.centre()->slotCancelUgdTask(); }));
        // The channel goes back to idle, while the recorder, which has already begun, carries on.
        // Its upgrade never ends by itself, hence the fault below.
        QTRY_COMPARE(visitor.count(OPERATE_STATUS_IDLE), 1);
        QCOMPARE(visitor.count(OPERATE_STATUS_UPGRADING), 1);
        SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").failsWith(114));
        QTRY_VERIFY_WITH_TIMEOUT(!visitor.isUpgrading(), 60000);
    }

    void retriesWaitForTheRecorderThatIsAtWork()
    {
        Visitor visitor(QString(RecorderSite).replace("\"channels\": 2", "\"channels\": 3"), 2, 10);
        QVERIFY(visitor.choosesEverything());
        SiteControl::inject(Fault("KAVRIX_UpgradeDeviceChl").next(1).failsWith(1));
        SiteControl::setTimeScale(3); // slow enough to be seen at it
        const QStringList channels{"10.64.0.9_Channel1", "10.64.0.9_Channel2", "10.64.0.9_Channel3"};
        // The recorder and its three channels are ordered together, and the one failed call makes
        // all three channels fail while the recorder is still at work.
        QVERIFY(visitor.orders(QStringList{"10.64.0.9"} + channels));
        QTRY_COMPARE(visitor.count(OPERATE_STATUS_UPLOAD_FAILED), 3);
        visitor.table()->setAllExpanded(true);
        // Row 0 is the recorder, as the camera was not ordered, and rows 1 to 3 are its channels.
        // Each is retried on its own, so the checks are cleared in between.
        for (int row = 1; row <= 3; ++row) {
            visitor.table()->clearChecked();
            clickOn(visitor.table()->viewport(), {10, visitor.table()->rowViewportPosition(row) + 20});
            QVERIFY(visitor.does([&] { click(visitor.page(), "Retry Upgrade"); }));
        }
        QTest::qWait(700); // the recorder goes on telling of its first job
        QCOMPARE(visitor.count(OPERATE_STATUS_WAIT_UPGRADE), 3);

        SiteControl::setTimeScale(20);
        int failures = 0;
        QVERIFY(visitor.does([] {},
                             [&] {
                                 // Counts at each look while waiting, so that a failure which
                                 // shows up only for a moment is noticed too. The sum must stay 0
                                 // until the page is unlocked.
                                 failures += visitor.count(OPERATE_STATUS_UPLOAD_FAILED);
                                 return !visitor.isLocked();
                             }));
        QCOMPARE(failures, 0);
        const DeviceControl recorder = SiteControl::device("10.64.0.9");
        for (int channel = 1; channel <= 3; ++channel)
            QCOMPARE(recorder.channelVersion(channel), Target);
        const QStringList report = visitor.exportsReport("report");
        QCOMPARE(report.filter("succeeded"), report);
    }

    void takesNoSolutionThatCannotBeStored()
    {
        Visitor visitor(SmallSite, 4, 10);
        QVERIFY(visitor.choosesEverything());
        {
            // The disk is full only inside this block. Afterwards the page opens under normal
            // conditions and must still show no solution, so the failed choice was not kept in
            // memory either.
            const FullDisk full;
            QVERIFY(visitor.does([&] { click(visitor.page(), "Download and Upgrade"); }));
        }
        QCOMPARE(visitor.said.last(), QString("Failed to save the solution."));
        QVERIFY(visitor.opensPage());
        QVERIFY(!child<CSolutionMainView>(visitor.page())->isVisible());
        QCOMPARE(SiteControl::calls("KAVRIX_UpgradeDevice"), 0);
    }

    void isMissingInTheCustomisedEdition()
    {
        const RunningProgram program;
        registerTypes();
        // The product information is shared by the whole process. The rollback restores the old
        // value when the test ends, on a failure too.
        const QScopedValueRollback<int> edition(CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized,
                                                1);
        QVERIFY(!CUpgradeCenterForm().getUgdWidget(CUpgradeCenterForm::Solution));
    }
};

// The class with Q_OBJECT is defined in a source file, so the output of moc has to be included
// here, after the definition, for the program to link.
QTEST_MAIN(Solutions)
#include "Solutions.moc"
