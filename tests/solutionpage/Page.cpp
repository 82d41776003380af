#include "../solution/Solutions.h"
#include "device/LoginHelpers.h"
#include "solution/CSolutionMainView.h"
#include "solution/CSoultionUgdForm.h"
#include "solution/CUgdUpdateCase.h"
#include "solution/CUpgradeCheck.h"
#include "support/FullDisk.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "upgrade/UpgradeTarget.h"
#include "upgradetables/CSolutionDevTableModel.h"
#include "upgradetables/CSolutionDevTableView.h"
#include "upgradetables/CUpgradeCaseTableView.h"
#include "upgradetables/UpgradeTableModels.h"
#include "widgets/StatusCell.h"
#include "widgets/WaitWidget.h"

#include <QComboBox>
#include <QDesktopServices>
#include <QHeaderView>
#include <QLineEdit>
#include <QRadioButton>

using Model = CSolutionDevTableModel;

static QStringList column(const QTableView* table, int column)
{
    QStringList texts;
    for (int row = 0; row < table->model()->rowCount(); ++row)
        texts << table->model()->index(row, column).data(Model::CellTextRole).toString();
    return texts;
}

static void clickCell(QTableView* table, int row, int column, int x)
{
    const QRect cell = table->visualRect(table->model()->index(row, column));
    table->viewport()->grab(); // a table learns where its buttons are by painting them
    QTest::mouseClick(table->viewport(), Qt::LeftButton, {}, {cell.left() + x, cell.center().y()});
}

static void checkAll(QTableView* table)
{
    QTest::mouseClick(table->horizontalHeader()->viewport(), Qt::LeftButton, {}, {10, 15});
}

/// The page of the project "Site" with three cameras, without an upgrade centre.
struct Visit : SolutionCloud {
    explicit Visit(const QString& storedVersion = {})
    {
        if (settings.storeCase(campus(storedVersion)))
            settings.setSmartMode(true);
        page.resize(1060, 700);
        page.show();
        page.setDevList({device(1), device(2, "IPC-R4", "X.5.3.D9"), device(3, "IPC-T2")});
        QObject::connect(&page, &CSoultionUgdForm::sigBatchUpgradeDev,
                         [this](const QList<CUIDeviceBean>& batch) { batches << batch; });
    }

    /// Does something and waits until the page is free again. Returns what the message boxes said.
    template <class Action>
    QStringList does(Action action, bool agrees = true)
    {
        QStringList said;
        const auto isFree = [this] {
            return !page.findChild<WaitWidget*>({}, Qt::FindDirectChildrenOnly)->isVisible();
        };
        answerDuring(
            [&] {
                action();
                if (!QTest::qWaitFor(isFree, 60000))
                    said << "The overlay stays";
            },
            [&](QWidget* dialog) {
                if (!qobject_cast<CMsgDlg*>(dialog))
                    return;
                said << child<QLabel>(dialog, "oMsgLabel")->text();
                if (!agrees || !click(dialog, "OK"))
                    dialog->close();
            });
        return said;
    }
    QStringList opens()
    {
        return does([this] { page.updateSolutionInfo(); });
    }
    QStringList presses(const QString& button, bool agrees = true)
    {
        return does([&] { click(&page, button); }, agrees);
    }
    QStringList types(const QString& combo, Qt::Key key, bool agrees = true)
    {
        return does([&] { QTest::keyClick(find<QComboBox>(combo), key); }, agrees);
    }
    template <class Widget>
    Widget* find(const QString& name = {}) const
    {
        return child<Widget>(&page, name);
    }
    QTableView* devices() const { return find<CSolutionDevTableView>(); }
    QTableView* models() const { return find<CUpgradeCaseTableView>(); }
    bool showsMainView() const { return find<CSolutionMainView>()->isVisible(); }
    bool isLocked() const { return !find<QComboBox>("oUpgradeModeCbx")->isEnabled(); }

    const CSolutionSettings settings{"Site"};
    CSoultionUgdForm page{"Site"};
    QList<QList<CUIDeviceBean>> batches;
};

class Page : public QObject
{
    Q_OBJECT

    QList<QUrl> m_opened;

public slots:
    void openLink(const QUrl& url) { m_opened << url; }

private slots:
    void initTestCase() { registerUpgradeTableModels(); }

    void leadsThroughTheWizard()
    {
        Visit visit;
        QCOMPARE(visit.opens(), QStringList());
        visit.presses("Next");
        QVERIFY(visit.find<QWidget>("oBlankFrm")->isVisible());

        visit.types("oChoseCaseCbx", Qt::Key_Down);
        QCOMPARE(visit.find<QComboBox>("oChoseVersionCbx")->currentText(), QString("V2.1"));
        QCOMPARE(column(visit.models(), 2), (QStringList{"1", "1"}));
        QCOMPARE(visit.presses("Full Upgrade", false).size(), 1);
        QVERIFY(visit.find<QRadioButton>("oSmartModeRad")->isChecked() && visit.settings.isSmartMode());
        visit.presses("Full Upgrade");
        QCOMPARE(column(visit.models(), 2), (QStringList{"2", "1"}));
        QVERIFY(visit.models()->isColumnHidden(3));

        visit.presses("Next");
        visit.presses("Back");
        QVERIFY(visit.models()->isVisible());
        visit.presses("Next");
        // Coming back to the page leaves the wizard where it was.
        visit.opens();
        QCOMPARE(column(visit.devices(), Model::NameColumn),
                 (QStringList{"Device 1", "Device 2", "Device 3"}));
        QCOMPARE(visit.presses("Download and Upgrade"), QStringList("Please select devices."));
        checkAll(visit.devices());
        QTest::keyClicks(visit.find<QLineEdit>("lineEdit"), "ipc-r");
        visit.presses("Download and Upgrade", false);
        QVERIFY(!visit.settings.hasCase() && visit.batches.isEmpty());

        QCOMPARE(visit.presses("Download and Upgrade"),
                 QStringList("The upgrade may take some time. Do not disconnect network."));
        QCOMPARE(idsOf(visit.batches.value(0)), (QList<qint64>{1, 2}));
        QVERIFY(visit.showsMainView());
        QCOMPARE(visit.find<QLabel>("oSolutionVerLbl")->text(), QString("Campus-Standard (V2.1)"));
        QCOMPARE(visit.find<QComboBox>("oUpgradeModeCbx")->currentText(), QString("Full Upgrade"));

        // Each project has its own solution.
        visit.page.setCurProName("Other");
        visit.opens();
        QVERIFY(!visit.showsMainView() && visit.find<QWidget>("oBlankFrm")->isVisible());
        QVERIFY(visit.find<QRadioButton>("oSmartModeRad")->isChecked());
    }

    void tabReachesTheModeAndTheKeywordField()
    {
        Visit visit;
        visit.opens();
        visit.types("oChoseCaseCbx", Qt::Key_Down);
        const auto tabStops = [&visit] {
            QStringList names;
            for (int stop = 0; stop < 20; ++stop) {
                QTest::keyClick(&visit.page, Qt::Key_Tab);
                names << visit.page.focusWidget()->objectName();
            }
            return names;
        };
        QVERIFY(tabStops().contains("oSmartModeRad"));
        visit.presses("Next");
        QVERIFY(tabStops().contains("lineEdit"));
    }

    void tellsWhatTheServiceFailsToGive()
    {
        Visit visit;
        SiteControl::inject(Fault("HTTP").next(1).failsWith(503));
        QCOMPARE(visit.opens(), QStringList("Failed to get solution list."));
        QVERIFY(!visit.find<QComboBox>("oChoseCaseCbx")->isEnabled());
        visit.opens();
        SiteControl::inject(Fault("HTTP").path("table.csv").next(1).failsWith(404));
        QCOMPARE(visit.types("oChoseCaseCbx", Qt::Key_Down),
                 QStringList("Failed to download the solution matching table file."));
        SiteControl::inject(Fault("HTTP").failsWith(503));
        QCOMPARE(visit.types("oChoseVersionCbx", Qt::Key_Up),
                 QStringList("Failed to parse the solution matching table file."));
    }

    void changesTheSolutionOrGoesBackToIt()
    {
        Visit visit("V2.0");
        visit.opens();
        const QString description = visit.settings.storedCase().description;
        visit.presses("Change Solution");
        visit.types("oChoseVersionCbx", Qt::Key_Down);
        visit.presses("Full Upgrade");
        visit.presses("Cancel");
        QVERIFY(visit.showsMainView() && visit.settings.isSmartMode());
        QCOMPARE(visit.settings.storedCase().description, description);
        visit.presses("Check for Updates");
        QCOMPARE(column(child<QTableView>(visit.find<CUpgradeCheck>()), 5),
                 (QStringList{"X.5.3.D9", "X.5.4.D4"}));
        visit.find<CUpgradeCheck>()->reject();

        // Another solution doesn't have the stored version, and can't be saved without one.
        visit.presses("Change Solution");
        visit.types("oChoseCaseCbx", Qt::Key_Down);
        visit.presses("Save");
        QVERIFY(!visit.showsMainView());
        visit.types("oChoseVersionCbx", Qt::Key_Down);
        visit.presses("Save && Check for Upgrades");
        QCOMPARE(visit.settings.caseName(), QString("Residential-Intercom"));
        QCOMPARE(column(child<QTableView>(visit.find<CUpgradeCheck>()), 5), QStringList("X.5.4.D2"));
    }

    void keepsTheTargetsOfItsRowsWhenAChangeIsCancelled()
    {
        Visit visit("V2.0");
        visit.opens();
        visit.presses("Check for Updates");
        checkAll(child<QTableView>(visit.find<CUpgradeCheck>()));
        visit.presses("Download Upgrade");
        visit.presses("Change Solution");
        visit.types("oChoseVersionCbx", Qt::Key_Down);
        visit.presses("Full Upgrade");
        visit.presses("Cancel");
        QCOMPARE(column(visit.devices(), Model::TargetColumn), (QStringList{"X.5.3.D9", "X.5.4.D4"}));
    }

    void keepsItsSolutionWhenAnotherCannotBeSaved()
    {
        Visit visit("V2.0");
        visit.opens();
        visit.presses("Change Solution");
        visit.types("oChoseVersionCbx", Qt::Key_Down);
        QStringList said;
        {
            const FullDisk full;
            said = visit.presses("Save");
            // A disk that fills up after the mode has been written.
            QVERIFY(!visit.settings.storeCase(campus("V2.1")));
        }
        QCOMPARE(said, QStringList("Failed to save the solution."));
        visit.presses("Cancel");
        QCOMPARE(visit.find<QLabel>("oSolutionVerLbl")->text(), QString("Campus-Standard (V2.0)"));
    }

    void followsAJobForChannelsAlone()
    {
        Visit visit("V2.1");
        QList<CUIDeviceBean> waiting;
        QObject::connect(&visit.page, &CSoultionUgdForm::sigOrdered,
                         [&waiting](const QList<CUIDeviceBean>& devices) { waiting << devices; });
        const CUIDeviceBean owner = recorder(1);
        visit.page.setDevList({owner});
        visit.opens();
        visit.presses("Check for Updates");
        visit.page.slotDevChnUpdate({{{}, {owner}}, {childKey(owner), {channel(owner, 4)}}});
        auto* const offered = child<CSolutionDevTableView>(visit.find<CUpgradeCheck>());
        clickCell(offered, 1, Model::ModelColumn, 30);
        visit.presses("Download and Upgrade");
        CUIDeviceBean job = visit.batches.value(0).value(0);
        QCOMPARE(job.m_nUpgradeTarget, UPGRADE_TARGET_CHANNELS);
        const auto report = [&](int status, int channelStatus) {
            job.m_enUpgradeStatus = status;
            job.m_lstChnUpgResult = {channelStatus};
            visit.page.updateDevStatus({job});
        };

        // The other pages have to leave the recorder alone from the order on.
        QCOMPARE(idsOf(waiting), QList<qint64>{1});
        QCOMPARE(waiting[0].m_nUpgradeTarget, UPGRADE_TARGET_CHANNELS);

        // After a visit to another project only the recorder has a row.
        report(OPERATE_STATUS_UPLOADING, OPERATE_STATUS_UPLOADING);
        visit.page.setCurProName("Site");
        visit.page.setDevList({job});
        visit.opens();
        report(OPERATE_STATUS_CHN_UPGRADE_FAILED, OPERATE_STATUS_UPLOAD_FAILED);
        QCOMPARE(column(visit.devices(), Model::StatusColumn), QStringList("Channel upgrade fail."));
    }

    void showsARecorderAsItIsByNow()
    {
        Visit visit("V2.1");
        CUIDeviceBean owner = recorder(1);
        owner.m_enUpgradeStatus = OPERATE_STATUS_UPLOADING;
        visit.page.setDevList({owner});
        visit.opens();
        visit.presses("Check for Updates");
        visit.page.slotDevChnUpdate({{{}, {owner}}, {childKey(owner), {channel(owner, 4)}}});
        owner.m_enUpgradeStatus = OPERATE_STATUS_UPLOAD_FAILED;
        visit.page.updateDevStatus({owner});
        visit.page.setDevList({owner}); // and the result is forgotten
        clickCell(child<CSolutionDevTableView>(visit.find<CUpgradeCheck>()), 1, Model::ModelColumn, 30);
        visit.presses("Download and Upgrade");
        QCOMPARE(column(visit.devices(), Model::StatusColumn),
                 (QStringList{"Upgrade failed", "Waitting for upgrade"}));
    }

    void offersADeviceAgainWhenItsOtherUpgradeHasEnded()
    {
        Visit visit;
        visit.opens();
        visit.types("oChoseCaseCbx", Qt::Key_Down);
        visit.presses("Next");
        CUIDeviceBean other = device(1);
        const auto report = [&](int status) {
            other.m_enDevTask = DEV_TASK_ONLINE_UPGRADE;
            other.m_enUpgradeStatus = status;
            visit.page.updateDevStatus({other});
            checkAll(visit.devices());
            return idsOf(visit.find<CSolutionDevTableView>()->getCheckedDevList());
        };
        QCOMPARE(report(OPERATE_STATUS_WAIT_UPGRADE), QList<qint64>{3});
        QCOMPARE(column(visit.devices(), 6), (QStringList{"Waitting for upgrade", "--"}));
        checkAll(visit.devices());
        QCOMPARE(report(OPERATE_STATUS_UPGRADE_FAILED), (QList<qint64>{1, 3}));
        QCOMPARE(column(visit.devices(), 6), (QStringList{"Upgrade failed", "--"}));
    }

    void offersEverythingUnfolded()
    {
        Visit visit("V2.1");
        const CUIDeviceBean top = platform(9);
        const CUIDeviceBean member =
            below(top, device(4, "REC-X4", "X.5.1.D1", DT_NVR_103)); // has no expander
        visit.page.setDevList({top});
        visit.opens();
        visit.presses("Check for Updates");
        visit.page.slotDevChnUpdate({{{}, {top}},
                                     {childKey(top), {member}},
                                     {childKey(member), {channel(member, 1), channel(member, 2)}}});
        auto* const offered = child<CSolutionDevTableView>(visit.find<CUpgradeCheck>());
        checkAll(offered);
        QCOMPARE(idsOf(offered->getCheckedDevList()), (QList<qint64>{9, 4, 4001, 4002}));
        clickCell(offered, 0, Model::NameColumn, 10);
        QCOMPARE(idsOf(offered->getCheckedDevList()), QList<qint64>{9});
    }

    void renewsTheTargetsOfItsRowsWithASavedChange()
    {
        Visit visit("V2.0");
        visit.opens();
        visit.presses("Check for Updates");
        checkAll(child<QTableView>(visit.find<CUpgradeCheck>()));
        visit.presses("Download Upgrade");
        QCOMPARE(column(visit.devices(), Model::TargetColumn), (QStringList{"X.5.3.D9", "X.5.4.D4"}));
        visit.presses("Change Solution");
        visit.types("oChoseVersionCbx", Qt::Key_Down);
        visit.presses("Save");
        QCOMPARE(column(visit.devices(), Model::TargetColumn), (QStringList{"X.5.4.D2", "X.5.4.D4"}));
    }

    void rowsOfATaskKeepItsTargetsUntilItHasEnded()
    {
        Visit visit("V2.1");
        visit.opens();
        CUIDeviceBean camera = device(1);
        camera.m_strTargetVersion = "X.5.3.D9";
        CUIDeviceBean owner = recorder(4);
        CUIDeviceBean chosen; // all that a stored task knows of a channel
        chosen.m_lChannelId = 2;
        chosen.m_strTargetVersion = "X.5.3.D9";
        owner.m_nUpgradeTarget = UPGRADE_TARGET_CHANNELS;
        owner.m_arrUpgChnId.set(int(owner.m_lUpgChnNum++), 2);
        owner.m_lstChannel << chosen;
        QList<CUIDeviceBean> task{camera, owner};
        for (CUIDeviceBean& dev : task) {
            dev.m_enDevTask = DEV_TASK_SOLUTION_UPGRADE;
            dev.m_enUpgradeStatus = OPERATE_STATUS_WAIT_UPGRADE;
        }
        visit.page.addUgdTaskDevs(task);
        visit.find<CSolutionDevTableView>()->setAllExpanded(true);
        const auto targets = [&] {
            return column(visit.devices(), Model::TargetColumn).mid(0, 1) +
                   column(visit.devices(), Model::TargetColumn).mid(2);
        };
        visit.opens();
        QCOMPARE(targets(), (QStringList{"X.5.3.D9", "X.5.3.D9"}));

        for (CUIDeviceBean& dev : task) {
            dev.m_enUpgradeStatus = OPERATE_STATUS_UPGRADE_LOGIN_FAILED;
            dev.m_lstChnUpgResult = {OPERATE_STATUS_UPGRADE_LOGIN_FAILED};
        }
        visit.page.updateDevStatus(task);
        visit.page.setUpgradeFinished(true);
        QCOMPARE(targets(), (QStringList{"X.5.4.D2", "X.5.3.D9"}));
        visit.presses("Get Latest Version");
        QCOMPARE(targets(), (QStringList{"X.5.4.D2", "X.5.3.D9"}));
    }

    void checksTheChosenModelsOfANewerVersion()
    {
        Visit visit("V2.0");
        visit.opens();
        SiteControl::inject(Fault("HTTP").next(1).replies("No JSON"));
        QCOMPARE(visit.presses("Get Latest Version"), QStringList("Failed to get latest solution version."));
        visit.presses("Get Latest Version");
        auto* const dialog = visit.find<CUgdUpdateCase>();
        QVERIFY(dialog->isVisible());
        QAbstractItemModelTester tester(child<QTableView>(dialog)->model());
        QCOMPARE(visit.does([&] { click(dialog, "Check for Updates"); }),
                 QStringList("Please select devices."));

        QDesktopServices::setUrlHandler("https", this, "openLink");
        QDesktopServices::setUrlHandler("file", this, "openLink");
        click(dialog, "View Version Details");
        CUgdCaseDetailInfo hostile = campus("V2.1");
        hostile.diffDescriptionFileUrl = "file:///tmp/run.desktop";
        dialog->setCaseDetails(hostile);
        click(dialog, "View Version Details");
        QDesktopServices::unsetUrlHandler("https");
        QDesktopServices::unsetUrlHandler("file");
        QCOMPARE(m_opened, QList<QUrl>{QUrl("https://solution-files.example/2/changes.html")});

        clickCell(child<QTableView>(dialog), 1, 1, 30);
        click(dialog, "Check for Updates");
        QVERIFY(!dialog->isVisible());
        QCOMPARE(column(child<QTableView>(visit.find<CUpgradeCheck>()), Model::ModelColumn),
                 QStringList("IPC-T2"));
    }

    void filtersAndRetriesFailures()
    {
        Visit visit("V2.1");
        visit.opens();
        visit.types("oUpgradeModeCbx", Qt::Key_Down, false);
        QCOMPARE(visit.find<QComboBox>("oUpgradeModeCbx")->currentIndex(), 0);
        visit.types("oUpgradeModeCbx", Qt::Key_Down);
        visit.presses("Check for Updates");
        checkAll(child<QTableView>(visit.find<CUpgradeCheck>()));
        visit.presses("Download and Upgrade");
        QList<CUIDeviceBean> results = visit.batches.takeFirst();
        results[0].m_enUpgradeStatus = OPERATE_STATUS_UPGRADE_LOGIN_FAILED;
        results[1].m_enUpgradeStatus = OPERATE_STATUS_DOWNLOAD_FAILED_EX;
        results[2].m_enUpgradeStatus = OPERATE_STATUS_UPLOADING;
        results[2].m_lProgress = 45;
        visit.page.updateDevStatus(results);
        QTableView* const table = visit.devices();
        QCOMPARE(visit.find<QLabel>("labDevNum")->text(), QString("Total: 3; Upgrading: 1; Downloading: 0."));
        const auto cell =
            table->model()->index(2, Model::StatusColumn).data(Model::StatusCellRole).value<StatusCell>();
        QCOMPARE(cell.text, QString("Uploading... 45%"));
        QTRY_VERIFY(table->rowHeight(0) > table->rowHeight(2));

        clickCell(table, 2, Model::ModelColumn, 30);
        QCOMPARE(visit.presses("Retry Upgrade"), QStringList("Please select devices."));
        visit.types("oStatusComb", Qt::Key_Down);
        QCOMPARE(column(table, Model::NameColumn), QStringList("Device 2"));
        visit.does([&] { clickCell(table, 0, Model::OperationColumn, 20); });
        QCOMPARE(visit.batches.takeFirst().value(0).m_enDevTask, DEV_TASK_SOLUTION_DOWNLOAD);

        // The password was corrected in the device list meanwhile.
        CUIDeviceBean corrected = device(1);
        corrected.m_strPassword = "Right";
        visit.page.setDevList({corrected});
        visit.types("oStatusComb", Qt::Key_Up);
        checkAll(table);
        visit.presses("Retry Upgrade");
        QCOMPARE(idsOf(visit.batches.value(0)), QList<qint64>{1});
        QCOMPARE(visit.batches[0][0].m_strPassword, QString("Right"));

        visit.types("oUpgradeModeCbx", Qt::Key_Up);
        QCOMPARE(column(table, Model::TargetColumn), (QStringList{"X.5.4.D2", "", "X.5.4.D4"}));
    }

    void retriesGetTheVersionThatWasChosenInTheWizard()
    {
        Visit visit;
        CUIDeviceBean failed = device(1);
        failed.m_enUpgradeStatus = OPERATE_STATUS_UPGRADE_FAILED;
        visit.page.setCurProName("Site");
        visit.page.setDevList({failed, device(3, "IPC-T2")});
        visit.opens();
        visit.types("oChoseCaseCbx", Qt::Key_Down); // shows the latest version first
        visit.types("oChoseVersionCbx", Qt::Key_Up);
        visit.presses("Next");
        clickCell(visit.devices(), 1, Model::ModelColumn, 30);
        visit.presses("Download and Upgrade");
        QCOMPARE(column(visit.devices(), Model::TargetColumn), (QStringList{"X.5.3.D9", "X.5.4.D4"}));
    }

    void staysLockedUntilBothTasksHaveEnded()
    {
        Visit visit("V2.1");
        visit.page.setUpgradeFinished(false);
        visit.page.setDownloadFinished(false);
        visit.page.setUpgradeFinished(true);
        QTest::qWait(1200); // longer than the lock lasts after the last task
        QVERIFY(visit.isLocked());
        visit.page.cancelWaitDownload({});
        QVERIFY(visit.isLocked());
        QTRY_VERIFY(!visit.isLocked());
    }

    void showsTheChannelsOfARecorderWithoutAnExpander()
    {
        const CUIDeviceBean owner = device(1, "REC-X4", "X.5.1.D1", DT_NVR_103);
        DeviceTree tree{{{}, {owner}}, {childKey(owner), {channel(owner, 4)}}};
        CSolutionDevTableView table;
        table.initModel(&tree, TABLE_SOLUTION_DEVICE);
        table.refreshDevList({});
        QCOMPARE(column(&table, Model::IpColumn), (QStringList{"10.0.0.1", "10.0.0.1_Channel4"}));
    }

    void opensRowsAtAnyDepth()
    {
        const CUIDeviceBean top = platform(9);
        const CUIDeviceBean owner = below(top, recorder(1));
        DeviceTree tree{
            {{}, {top, device(2)}}, {childKey(top), {owner}}, {childKey(owner), {channel(owner, 4)}}};
        CSolutionDevTableView table;
        table.initModel(&tree, TABLE_SOLUTION_DEVICE);
        QAbstractItemModelTester tester(table.model());
        table.resize(1060, 400);
        table.show();
        table.refreshDevList({});
        QCOMPARE(idsOf(table.getAllDevList()), (QList<qint64>{9, 1, 2}));

        clickCell(&table, 0, Model::NameColumn, 16);
        QCOMPARE(table.model()->rowCount(), 2);
        QTest::keyClick(&table, Qt::Key_Right);
        clickCell(&table, 1, Model::NameColumn, 20);
        QCOMPARE(column(&table, Model::IpColumn),
                 (QStringList{"10.0.0.9", "10.0.0.1", "10.0.0.1_Channel4", "10.0.0.2"}));

        checkAll(&table);
        clickCell(&table, 0, Model::NameColumn, 15);
        QCOMPARE(idsOf(table.getCheckedDevList()), (QList<qint64>{9, 2}));
        clickCell(&table, 0, Model::NameColumn, 5);
        QCOMPARE(idsOf(table.getCheckedDevList()), (QList<qint64>{9, 2, 1, 1004}));
        table.refreshDevList("CHANNEL");
        QCOMPARE(idsOf(table.getCheckedDevList()), QList<qint64>{1004});
    }
};

QTEST_MAIN(Page)
#include "Page.moc"
