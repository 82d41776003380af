#include "base/Common.h"
#include "device/CDeviceLocks.h"
#include "solution/CSoultionUgdForm.h"
#include "support/Files.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "support/Widgets.h"
#include "upgrade/UpgradeTarget.h"
#include "upgradecentre/CCustomUgdForm.h"
#include "upgradecentre/CDeviceUpgrade.h"
#include "upgradecentre/CUgdOnlineDlg.h"
#include "upgradecentre/CUpgradeCenterForm.h"
#include "upgradecentre/ExportUgdReoprt.h"
#include "upgradetables/CCustomUgdTableModel.h"
#include "upgradetables/CUgdDownload.h"
#include "upgradetables/UpgradeTableModels.h"
#include "widgets/StatusCell.h"
#include "widgets/WaitWidget.h"

#include <QAbstractItemModelTester>
#include <QtTest>

namespace
{

using Model = CCustomUgdTableModel;
using Devices = QList<CUIDeviceBean>;

CUIDeviceBean device(int id, qint64 type = DT_IPC_1, qint64 status = OPERATE_STATUS_NONE)
{
    CUIDeviceBean dev;
    dev.m_lDevId = id;
    dev.m_lDevType = type;
    dev.m_strIp = QStringLiteral("10.0.0.%1").arg(id);
    dev.m_nPort = 80;
    dev.m_strDevKey = dev.identityKey();
    dev.m_enUpgradeStatus = status;
    return dev;
}

/// Leaves the centre with a task for device 1 that waits until tomorrow.
void scheduleOnlineUpgrade(CUpgradeCenterForm& centre)
{
    const QDateTime now = QDateTime::currentDateTime();
    centre.slotUpParamChanged({1, true, now.addDays(1), now.addDays(2), {}, false, false});
    Devices online{device(1)};
    online[0].m_enDevTask = DEV_TASK_ONLINE_UPGRADE;
    centre.slotDeviveUpgrade(online);
}

Devices channelsOf(const CUIDeviceBean& recorder, int count)
{
    Devices channels;
    for (int number = 1; number <= count; ++number) {
        CUIDeviceBean channel;
        channel.m_lDevId = 100000 + recorder.m_lDevId * 10 + number;
        channel.m_lParentDevId = recorder.m_lDevId;
        channel.m_lChannelId = number;
        channel.m_lstParentKey << addressAndPort(recorder);
        channel.m_strIp = recorder.m_strIp + "_Channel" + QString::number(number);
        channels << channel;
    }
    return channels;
}

QStringList column(const QWidget* page, int column)
{
    const QAbstractItemModel* rows = child<QTableView>(page, "tableView")->model();
    QStringList texts;
    for (int row = 0; row < rows->rowCount(); ++row)
        texts << rows->index(row, column).data(Model::CellTextRole).toString();
    return texts;
}

void clickCell(QTableView* view, int row, int column, int x)
{
    const QRect cell = view->visualRect(view->model()->index(row, column));
    QTest::mouseClick(view->viewport(), Qt::LeftButton, {}, {cell.left() + x, cell.center().y()});
}

QString text(const QWidget* in, const char* label)
{
    return child<QLabel>(in, label)->text();
}

/// Presses "Upgrade" and agrees; returns what the message boxes said.
QStringList upgrade(CDeviceUpgrade& dialog)
{
    QStringList said;
    answerDuring([&] { click(&dialog, "Upgrade"); },
                 [&](QWidget* box) {
                     said << text(box, "oMsgLabel");
                     click(box, "oOkBtn");
                     box->close();
                 });
    return said;
}

} // namespace

class CustomPageTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<ProgramFolder> m_folder;
    WarningGuard m_guard;

private slots:
    void initTestCase()
    {
        registerUpgradeTableModels();
        qRegisterMetaType<Devices>("QList<CUIDeviceBean>&");
    }
    void init() { m_folder = std::make_unique<ProgramFolder>(); }
    void cleanup() { m_folder.reset(); }

    void rowsFollowResultsSearchAndSort()
    {
        CCustomUgdForm page;
        auto* view = child<QTableView>(&page, "tableView");
        const QAbstractItemModelTester tester(view->model());
        page.setDevList({device(3), device(1), device(2), device(4, DT_ENCODER_501), device(5, DT_RPX_861)});
        Devices results{device(1, DT_IPC_1, OPERATE_STATUS_CHN_UPGRADING),
                        device(3, DT_IPC_1, OPERATE_STATUS_DOWNLOADING), device(2, DT_IPC_1, 8)};
        results[0].m_lUpgChnNo = 3;
        results[0].m_lProgress = 75;
        results[2].m_strIp = "10.9.9.9"; // another device that had this id
        page.updateDevStatus(results);
        QCOMPARE(column(&page, Model::StatusColumn),
                 QStringList({"Upgrading channel3: 75%", "--", "Downloading..."}));
        QCOMPARE(view->model()
                     ->index(0, Model::StatusColumn)
                     .data(Model::StatusCellRole)
                     .value<StatusCell>()
                     .percent,
                 75);

        view->sortByColumn(Model::StatusColumn, Qt::AscendingOrder);
        QCOMPARE(column(&page, Model::IpColumn), QStringList({"10.0.0.2", "10.0.0.3", "10.0.0.1"}));
        page.updateDevStatus({device(2, DT_IPC_1, OPERATE_STATUS_UPGRADE_FAILED)});
        QCOMPARE(column(&page, Model::IpColumn), QStringList({"10.0.0.3", "10.0.0.2", "10.0.0.1"}));

        QTest::keyClicks(child<QLineEdit>(&page, "oSearchEdt"), "update err");
        QCOMPARE(column(&page, Model::IpColumn), QStringList("10.0.0.2"));
        QCOMPARE(text(&page, "labDevNum"), "Total: 3; Upgrading: 1; Downloading: 1.");
        page.updateDevStatus({device(3, DT_IPC_1, OPERATE_STATUS_UPGRADE_FAILED), device(2, DT_IPC_1, 7)});
        QCOMPARE(column(&page, Model::IpColumn), QStringList("10.0.0.3"));
        QCOMPARE(text(&page, "labDevNum"), "Total: 3; Upgrading: 1; Downloading: 0.");
    }

    void shiftChecksTheAddressesBetweenTwoClicks()
    {
        CCustomUgdForm page;
        page.setDevList({device(141), device(18), device(13)});
        page.show();
        auto* view = child<QTableView>(&page, "tableView");
        clickCell(view, 0, Model::NameColumn, 10);
        const int last = column(&page, Model::IpColumn).indexOf("10.0.0.18");
        const QRect cell = view->visualRect(view->model()->index(last, Model::NameColumn));
        QTest::mouseClick(view->viewport(), Qt::LeftButton, Qt::ShiftModifier, cell.center());
        QList<qint64> checked = static_cast<Model*>(view->model())->checkedIds();
        std::sort(checked.begin(), checked.end());
        QCOMPARE(checked, (QList<qint64>{13, 18}));
    }

    void onlyNewDevicesAreCheckedByThemselves()
    {
        setConfigValue("UpgradeAutoCheck", true);
        CCustomUgdForm page;
        QSignalSpy checks(&page, &CCustomUgdForm::sigBatchLoginDev);
        page.setDevList({device(1)});
        page.setDevList({device(1)});
        page.setDevList({device(1), device(2)});
        QCOMPARE(checks.size(), 2);
        const Devices second = checks[1][0].value<Devices>();
        QVERIFY(second.size() == 1 && second[0].m_lDevId == 2 &&
                second[0].m_enDevTask == DEV_TASK_CHECK_UPGRADE);
        QCOMPARE(checks[1][1], true);
    }

    void refusesWhatItCannotWorkOn()
    {
        CCustomUgdForm page;
        auto* rows = static_cast<Model*>(child<QTableView>(&page, "tableView")->model());
        QSignalSpy checks(&page, &CCustomUgdForm::sigBatchLoginDev);
        CUIDeviceBean recorder = device(3, DT_NVR_101);
        recorder.m_nUpgradeTarget = UPGRADE_TARGET_CHANNELS; // from its last upgrade
        recorder.m_lUpgChnNum = 1;
        recorder.m_nLastUpgStatus = OPERATE_STATUS_CHN_UPGRADE_FAILED;
        page.setDevList({device(1), device(2, DT_IPC_1, OPERATE_STATUS_WAIT_UPGRADE), recorder});
        const auto answerTo = [&](const char* button, const QList<int>& checked) {
            rows->checkOnly(checked);
            return messagesDuring([&] { click(&page, button); }).join('\n');
        };
        QCOMPARE(answerTo("Export Upgrade Report", {}), "Message: Please select devices.");
        QCOMPARE(answerTo("Channel Upgrade", {0}), "Message: Please select an NVR.");
        QCOMPARE(answerTo("Device Upgrade", {0, 1}),
                 "Message: Please do not operate the device that is upgrading.");

        rows->checkOnly({2});
        child<QPushButton>(&page, "CheckDwdBtn")->menu()->actions().last()->trigger();
        const CUIDeviceBean sent = checks.value(0).value(0).value<Devices>().value(0);
        QCOMPARE(sent.m_enDevTask, DEV_TASK_CHECK_DOWNLOAD);
        QVERIFY(sent.m_nUpgradeTarget == UPGRADE_TARGET_DEVICE && sent.m_lUpgChnNum == 0);
        QCOMPARE(sent.m_nLastUpgStatus, OPERATE_STATUS_UNUPGRADED); // the failure was not its own
    }

    void worksOnTheRowThatWasClickedAlone()
    {
        CCustomUgdForm page;
        auto* view = child<QTableView>(&page, "tableView");
        QSignalSpy checks(&page, &CCustomUgdForm::sigBatchLoginDev);
        page.setDevList({device(1), device(2)});
        clickCell(view, 0, Model::IpColumn, 5);
        QTest::keyClicks(child<QLineEdit>(&page, "oSearchEdt"), "10.0.0.2");
        clickCell(view, 0, Model::IpColumn, 5);
        child<QPushButton>(&page, "CheckDwdBtn")->menu()->actions().last()->trigger();
        const auto sent = checks.value(0).value(0).value<Devices>();
        QCOMPARE(sent.size(), 1);
        QCOMPARE(sent.first().m_lDevId, 2);
    }

    void channelsAreChosenInTheTree()
    {
        const CUIDeviceBean east = device(1, DT_NVR_101);
        CUIDeviceBean west = device(2, DT_NVR_102);
        west.m_strIp = east.m_strIp;
        west.m_nPort = 8080;
        CUgdOnlineDlg dialog;
        auto* view = child<QTableView>(&dialog);
        const QAbstractItemModelTester tester(view->model());
        dialog.setDevList({east, west});
        dialog.show();
        QVERIFY(child<WaitWidget>(&dialog)->isVisible());
        click(&dialog, "btnStopWaitWidget");
        QVERIFY(!child<WaitWidget>(&dialog)->isVisible());
        QCOMPARE(messagesDuring([&] { click(&dialog, "OK"); }),
                 QStringList("Message: Please select devices."));

        const CUgdOnlineDlg::ChannelMap map{{{}, {east, west}},
                                            {{addressAndPort(east)}, channelsOf(east, 3)},
                                            {{addressAndPort(west)}, channelsOf(west, 2)}};
        dialog.setChannelMap(map);
        dialog.setChannelMap(map);
        dialog.setChannelMap({{{}, {device(3, DT_NVR_101)}}}); // late, for an earlier opening
        CUIDeviceBean answer = channelsOf(east, 3).last();
        answer.m_bCheckFlag = true;
        answer.m_strDownloadUrl = "http://cloud.example/3.zip";
        dialog.getCheckRltSlot(answer);
        const auto isChecked = [&](int row) {
            return view->model()->index(row, 0).data(Qt::CheckStateRole) == Qt::Checked;
        };

        QTest::mouseClick(view->horizontalHeader()->viewport(), Qt::LeftButton, {}, {10, 10});
        QCOMPARE(text(&dialog, "labSelectNum"), "Selected channel(s): 5");
        clickCell(view, 0, 1, 10);
        QCOMPARE(view->model()->rowCount(), 5);
        clickCell(view, 0, 2, 30);
        QCOMPARE(text(&dialog, "labSelectNum"), "Selected channel(s): 3");
        QTest::keyClick(view, Qt::Key_Down);
        QTest::keyClick(view, Qt::Key_Space);
        QVERIFY(!isChecked(0) && !isChecked(1) && isChecked(2));
        QTest::keyClick(view, Qt::Key_Space);
        QVERIFY(isChecked(0));
        clickCell(view, 2, 0, 10);
        clickCell(view, 4, 0, 10);
        QCOMPARE(text(&dialog, "labSelectNum"), "Selected channel(s): 4");

        // The cloud still has to answer for the others.
        click(&dialog, "OK");
        QVERIFY(dialog.isVisible() && child<WaitWidget>(&dialog)->isVisible());
        for (const CUIDeviceBean& channel : channelsOf(east, 3).mid(0, 2) + channelsOf(west, 2))
            dialog.getCheckRltSlot(channel);
        QVERIFY(!dialog.isVisible());
        const Devices chosen = dialog.getSelected();
        QCOMPARE(chosen.size(), 2);
        QVERIFY(chosen[0].m_nPort == 80 && chosen[0].m_nUpgradeTarget == UPGRADE_TARGET_CHANNELS);
        QVERIFY(chosen[0].m_lUpgChnNum == 2 && chosen[0].m_arrUpgChnId[0] == 3 &&
                chosen[0].m_arrUpgChnId[1] == 1);
        QCOMPARE(chosen[0].m_lstChnDownloadUrl, QStringList({answer.m_strDownloadUrl, ""}));
        QVERIFY(chosen[1].m_nPort == 8080 && chosen[1].m_lUpgChnNum == 2);
    }

    void channelListsReachThePageThatAsked()
    {
        CUpgradeCenterForm centre;
        QWidget* page = centre.getUgdWidget(CUpgradeCenterForm::Custom);
        const CUIDeviceBean recorder = device(1, DT_NVR_101);
        centre.setDevInfoMap({{1, recorder}});
        static_cast<Model*>(child<QTableView>(page, "tableView")->model())->checkAll();
        answerDuring([&] { click(page, "Channel Upgrade"); },
                     [](QWidget* dialog) { static_cast<CUgdOnlineDlg*>(dialog)->onCloseDialog(); });

        QList<qint64> ids;
        connect(&centre, &CUpgradeCenterForm::sigSolutionDevChnUpdate, this, [&](const auto& map) {
            for (const CUIDeviceBean& channel : map.value({addressAndPort(recorder)}))
                ids << channel.m_lDevId;
        });
        CUpgradeCenterForm::ChannelMap answer{{{}, {recorder}},
                                              {{addressAndPort(recorder)}, Devices{{}, {}}}};
        centre.slotUpdateDevChannelFinished(answer); // for the dialog, which is closed
        centre.slotUpdateDevChannelFinished(answer);
        QCOMPARE(ids, QList<qint64>({100002, 100003}));
    }

    void aSolutionAsksBeforeItReplacesATask()
    {
        CUpgradeCenterForm centre;
        scheduleOnlineUpgrade(centre);

        Devices solution{device(2)};
        solution[0].m_enDevTask = DEV_TASK_SOLUTION_UPGRADE;
        const auto order = [&] { centre.slotBatchUpgradeDev(solution, DEV_TASK_SOLUTION_UPGRADE); };
        QSignalSpy released(&centre, &CUpgradeCenterForm::sigSolutionCancelWaitUpgrade);
        QCOMPARE(messagesDuring(order),
                 QStringList("Message: An upgrade task already exists. Overwrite it?"));
        QCOMPARE(released.size(), 1);
        QVERIFY(m_folder->read("UpgradeTask.csv").contains("10.0.0.1,"));
        answerDuring(order, [](QWidget* box) { click(box, "OK"); });
        const QByteArray task = m_folder->read("UpgradeTask.csv");
        QVERIFY2(task.contains("10.0.0.2,") && !task.contains("10.0.0.1,"), task);
    }

    /// It has moved since its order.
    void aSolutionsDeviceStaysLockedWhileTheUserIsAsked()
    {
        CUpgradeCenterForm centre;
        scheduleOnlineUpgrade(centre);

        Devices solution{device(2)};
        solution[0].m_strSerialNum = "S2";
        solution[0].m_enDevTask = DEV_TASK_SOLUTION_UPGRADE;
        emit centre.findChild<CSoultionUgdForm*>()->sigOrdered(solution);
        connect(&centre, &CUpgradeCenterForm::sigBringUpToDate, this,
                [](Devices& devices) { devices[0].m_strIp = "10.0.0.99"; });
        bool isLocked = false;
        answerDuring([&] { centre.slotBatchUpgradeDev(solution, DEV_TASK_SOLUTION_UPGRADE); },
                     [&](QWidget* box) {
                         isLocked = !CDeviceLocks::Change(solution[0]);
                         box->close();
                     });
        QVERIFY(isLocked);
        QVERIFY(bool(CDeviceLocks::Change(solution[0])));
    }

    void aTaskThatCannotBeStoredIsToldAndHoldsUpQuitting()
    {
        QVERIFY(QDir().mkdir(m_folder->path() + "UpgradeTask.csv"));
        const QDateTime now = QDateTime::currentDateTime();
        CUpgradeCenterForm centre;
        centre.slotUpParamChanged({1, true, now.addDays(1), now.addDays(2), {}, false, false});
        Devices online{device(1)};
        online[0].m_enDevTask = DEV_TASK_ONLINE_UPGRADE;
        const auto order = [&] {
            centre.slotDeviveUpgrade(online);
            QCoreApplication::processEvents();
        };
        bool wouldBeLost = false;
        QVERIFY(messagesDuring(order).value(0).contains("could not be saved"));
        centre.slotGetUpgradeStatus(wouldBeLost);
        QVERIFY(wouldBeLost);

        QVERIFY(QDir().rmdir(m_folder->path() + "UpgradeTask.csv"));
        QCOMPARE(messagesDuring(order), QStringList());
        centre.slotGetUpgradeStatus(wouldBeLost);
        QVERIFY(!wouldBeLost);
    }

    void anUpgradeThatBeganBehindTheDialogIsNotOrderedAgain()
    {
        CCustomUgdForm page;
        QSignalSpy orders(&page, &CCustomUgdForm::sigDeviceUpgrade);
        page.setDevList({device(1)});
        static_cast<Model*>(child<QTableView>(&page, "tableView")->model())->checkAll();
        QString said;
        answerDuring([&] { click(&page, "Device Upgrade"); },
                     [&](QWidget* dialog) {
                         if (qobject_cast<CDeviceUpgrade*>(dialog)) {
                             page.updateDevStatus({device(1, DT_IPC_1, OPERATE_STATUS_UPLOADING)});
                             click(dialog, "Online Upgrade");
                             click(dialog, "Upgrade");
                         } else {
                             said = text(dialog, "oMsgLabel");
                             click(dialog, "oOkBtn");
                             dialog->close();
                         }
                     });
        QCOMPARE(said, "Please do not operate the device that is upgrading.");
        QCOMPARE(orders.size(), 0);
    }

    void theUpgradeDialogWantsAFittingFile()
    {
        CUIDeviceBean recorder = device(1, DT_NVR_101);
        recorder.m_nUpgradeTarget = UPGRADE_TARGET_CHANNELS;
        recorder.m_lUpgChnNum = 2;
        CDeviceUpgrade dialog({recorder});
        const auto with = [&](const char* file, const QByteArray& content) {
            m_folder->write(file, content);
            chooseFile(m_folder->path() + file, [&] { click(&dialog, "Browse"); });
            return upgrade(dialog).join('\n');
        };
        QCOMPARE(upgrade(dialog), QStringList("Please select the upgrade file."));
        QCOMPARE(with("noise.csv", QByteArray("\xff\x01,\0\"\n\x99", 7)),
                 "The imported file is invalid. Please download the template and try again.");
        QFile::remove(m_folder->path() + "noise.csv");
        QCOMPARE(upgrade(dialog), QStringList("Failed to open file."));

        click(&dialog, "File Upgrade");
        QCOMPARE(with("A.ZIP", "x"), "Please select the upgrade file.");
        setConfigValue("UpgradeTaskEnable", true);
        QCOMPARE(with("a.zip", "x"), "An upgrade task already exists. Overwrite it?");
        QCOMPARE(dialog.result(), QDialog::Accepted);
        const QString file = m_folder->path() + "a.zip";
        QCOMPARE(dialog.getUpgradeDevList().value(0).m_lstUpgChnFile, QStringList({file, file}));
        QCOMPARE(getConfigValue("UpgradeFilePath").toString(), file);
    }

    void aChannelUpgradeNeedsAFileForAChannel()
    {
        CUIDeviceBean recorder = device(1, DT_NVR_101), other = device(2, DT_NVR_101);
        for (CUIDeviceBean* dev : {&recorder, &other}) {
            dev->m_nUpgradeTarget = UPGRADE_TARGET_CHANNELS;
            dev->m_lUpgChnNum = 1;
            dev->m_arrUpgChnId.set(0, 3);
        }
        CDeviceUpgrade dialog({recorder, other});
        dialog.setTemplateMode(UpgradeFile::ChannelTemplate);
        const auto with = [&](const QByteArray& rows) {
            m_folder->write("list.csv",
                            "2\nIP,Port,Model,Version,Path\n10.0.0.1,80,,,/recorder.zip\n" + rows);
            chooseFile(m_folder->path() + "list.csv", [&] { click(&dialog, "Browse"); });
            return upgrade(dialog).join('\n');
        };
        const QString invalid = "The imported file is invalid. Please download the template and try again.";
        QCOMPARE(with(""), invalid);
        QCOMPARE(with("10.0.0.2_Channel7,80,,,/camera.zip\n"), invalid);
        with("10.0.0.2_Channel3,80,,,/camera.zip\n");
        QCOMPARE(dialog.getUpgradeDevList().size(), 1);
        QCOMPARE(dialog.getUpgradeDevList()[0].m_lDevId, other.m_lDevId);
    }

    void anUpgradeNeedsAFileThatNamesItsDevices()
    {
        CUIDeviceBean camera = device(1);
        camera.m_nUpgradeTarget = UPGRADE_TARGET_DEVICE;
        CDeviceUpgrade dialog({camera});
        m_folder->write("list.csv", "2\nIP,Port,Model,Version,Path\n10.0.0.2,80,,,/camera.zip\n");
        chooseFile(m_folder->path() + "list.csv", [&] { click(&dialog, "Browse"); });
        QCOMPARE(upgrade(dialog), QStringList("The imported file is invalid. Please download the template "
                                              "and try again."));
    }

    void aChannelUpgradeTakesNoListOfItsRecordersPackages()
    {
        for (const int target : {UPGRADE_TARGET_DEVICE, UPGRADE_TARGET_CHANNELS}) {
            CUIDeviceBean recorder = device(1, DT_NVR_101);
            recorder.m_nUpgradeTarget = target;
            CDeviceUpgrade dialog({recorder});
            dialog.show();
            click(&dialog, "File Upgrade");
            click(&dialog, "Template File");
            dialog.slotCheckDwnFinish("/packages/UpgradeFile.csv");
            QCOMPARE(child<QPushButton>(&dialog, "btnCheckDwd")->isVisible(),
                     target == UPGRADE_TARGET_DEVICE);
            QCOMPARE(child<QLineEdit>(&dialog)->text().isEmpty(), target == UPGRADE_TARGET_CHANNELS);
        }
    }

    void theTemplateIsWrittenAfterEachDevicesLogin()
    {
        CUIDeviceBean known = device(1);
        known.m_strSerialNum = "SN1";
        CDeviceUpgrade dialog({known, device(2)});
        QSignalSpy logins(&dialog, &CDeviceUpgrade::sigLoginDev);
        const QString file = m_folder->path() + "template.csv";
        chooseFile(file, [&] { click(&dialog, "Export"); });
        Devices reports = logins.value(0).value(0).value<Devices>();
        QCOMPARE(reports.value(1).m_enDevTask, DEV_TASK_UPGRADE_INFO);
        reports[0].m_strSerialNum = "OTHER";
        dialog.slotLoginFinish(reports[0]);
        dialog.slotLoginFinish(reports[0]);
        QCoreApplication::processEvents();
        QVERIFY(!QFile::exists(file) && !child<WaitWidget>(&dialog)->isHidden());
        reports[1].m_strSerialNum = "SN2";
        dialog.slotLoginFinish(reports[1]);
        QTRY_VERIFY(readFile(file).contains("10.0.0.2,80,,,SN2,"));
        QVERIFY(readFile(file).contains("10.0.0.1,80,,,SN1,"));
        QVERIFY(child<WaitWidget>(&dialog)->isHidden());
    }

    void theReportCountsDevicesOnly()
    {
        Devices devices;
        for (const int status : {7, 8, 64, 66, 68, 69, 7, 7}) {
            devices << device(devices.size() + 1);
            devices.last().m_nUpgradeTarget = UPGRADE_TARGET_DEVICE;
            devices.last().m_nLastUpgStatus = status;
        }
        devices[6].m_nUpgradeTarget = 0;
        devices[7].m_nUpgradeTarget = UPGRADE_TARGET_CHANNELS;
        ExportUgdReoprt dialog;
        dialog.setDevList(devices);
        QStringList counts;
        for (const char* label : {"labNum", "labUgdNum", "labSucceedNum", "labFailNum"})
            counts << text(&dialog, label);
        QCOMPARE(counts.join(' '), "8 6 1 2");
        QString caption;
        answerDuring([&] { click(&dialog, "Export"); },
                     [&](QWidget* window) {
                         auto* files = qobject_cast<QFileDialog*>(window);
                         caption = files->windowTitle();
                         files->selectFile(m_folder->path() + "report");
                         QMetaObject::invokeMethod(files, "accept");
                     });
        QCOMPARE(caption, "Export Upgrade Report");
        QVERIFY(m_folder->read("report.csv").endsWith("10.0.0.6,80,,,Unupgraded\n"));
    }

    void aDownloadResultOffersWhatHasArrived()
    {
        CUgdDownload dialog;
        QSignalSpy upgrades(&dialog, &CUgdDownload::sigUpgrade);
        dialog.setDownloadResult("/list.csv", {device(1, DT_IPC_1, OPERATE_STATUS_DOWNLOAD_FAILED)});
        QVERIFY(child<QPushButton>(&dialog, "oOkBtn")->isHidden());
        dialog.setDownloadResult("/list.csv", {device(1, DT_IPC_1, 41), device(2, DT_IPC_1, 40), device(3)});
        QCOMPARE(text(&dialog, "oResultLbl"), "Failed!");
        QCOMPARE(text(&dialog, "oTiplbl"), "Download: 1 succeed, 2 failed.");
        click(&dialog, "Upgrade");
        QCOMPARE(upgrades.value(0).value(0).value<Devices>(), Devices{device(2, DT_IPC_1, 40)});
    }
};

QTEST_MAIN(CustomPageTest)
#include "CustomPage.moc"
