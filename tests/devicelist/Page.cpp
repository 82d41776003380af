#include "devicelist/CBasicMainWgt.h"

#include "SiteControl.h"
#include "device/CDevDiscovery.h"
#include "devicetable/CBasicTableView.h"
#include "devicetable/DeviceTableModels.h"
#include "store/CDevManager.h"
#include "store/CProManager.h"
#include "support/EngineRun.h"
#include "support/Eventually.h"
#include "support/ModalAnswers.h"
#include "support/OpenStore.h"
#include "support/WarningGuard.h"
#include "support/Widgets.h"
#include "widgets/CVTTableModel.h"
#include "widgets/IpWidget.h"
#include "widgets/WaitWidget.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSignalSpy>
#include <QtTest>

static const char* const Site =
    R"({"generate": [{"count": 60, "from": "10.64.0.1", "type": 1, "model": "IPC-R4",
    "name": "Camera %n"}], "devices": [{"address": "10.64.1.1", "type": 101, "model": "REC-8", "channels": 3},
    {"address": "10.64.5.4", "local": false}]})";

static constexpr int DeviceCount = 61;

/// The whole page beside the simulated site.
class PageTest : public QObject
{
    Q_OBJECT
private slots:
    void initTestCase()
    {
        registerQueuedTypes();
        registerDeviceTableModels();
    }
    void init()
    {
        m_guard = std::make_unique<WarningGuard>();
        m_store = std::make_unique<OpenStore>();
        QVERIFY(SiteControl::load(Site));
        SiteControl::setTimeScale(20);
        CDevDiscovery::instance()->init();
        openPage();
    }
    void cleanup()
    {
        m_page.reset();
        QVERIFY(
            eventually([] { return SiteControl::runningCalls() == 0 && SiteControl::openSessions() == 0; }));
        m_store.reset();
        m_guard.reset();
    }

    void fillsItselfAtTheFirstStart()
    {
        QSignalSpy counts(m_page.get(), &CBasicMainWgt::sigUpdateDevCount);
        m_page->switchProject(CProjectBean::DefaultProject);
        QVERIFY(allLoggedIn());
        QCOMPARE(counts.last().first().toInt(), DeviceCount);
        QCOMPARE(table()->model()->rowCount(), DeviceCount);
        QTRY_VERIFY(QFile::exists(m_store->folder.path() + "UpgradeBag/DeviceListCache.csv"));
        // Nobody has saved anything.
        QCOMPARE(storedNames().size(), 0);
        QVERIFY(!isCovered());

        // The list goes on changing under the user's hands.
        table()->selectRow(1);
        m_page->slotRefreList();
        QVERIFY(table()->selectionModel()->isRowSelected(1, {}));
    }

    void storesWhatASavedProjectFinds()
    {
        // One login takes longer than the search would wait for answers.
        SiteControl::inject(Fault("KAVRIX_Login_V30").of("10.64.0.5").takes(10));
        SiteControl::inject(Fault("KAVRIX_GetDevConfig")
                                .of("10.64.0.5")
                                .command(KAVRIX_GET_DEVICE_IDENTITY)
                                .alters<KAVRIX_DEVICE_IDENTITY_S>([](KAVRIX_DEVICE_IDENTITY_S& identity) {
                                    qstrcpy(identity.name, "Told late");
                                }));
        const qint64 project = addProject("Harbour");
        m_page->switchProject(project);
        QCOMPARE(m_page->getDevMap().size(), 0);
        m_page->slotSearchBtnClicked();
        QVERIFY(allLoggedIn());
        QTRY_COMPARE(storedNames().count("Told late"), 1);
        QCOMPARE(storedNames().size(), DeviceCount);

        // The default project finds them again and knows them.
        const QMap<qint64, CUIDeviceBean> devices = m_page->getDevMap();
        m_page->switchProject(CProjectBean::DefaultProject);
        QVERIFY(allLoggedIn());
        QCOMPARE(m_page->getDevMap().keys(), devices.keys());
        m_page->switchProject(project);
        QCOMPARE(m_page->getDevMap().keys(), devices.keys());
        QCOMPARE(m_page->getDevMap().first().m_enOperateStatus, qint64(OPERATE_STATUS_IDLE));
    }

    void anotherProjectOpensAtItsTop()
    {
        search();
        const qint64 project = addProject("Harbour");
        m_page->prepareSaveDevList();
        m_page->slotSaveToPro(project);
        table()->scrollToBottom();
        QVERIFY(table()->rowAt(0) > 0);
        m_page->switchProject(project);
        QCOMPARE(table()->rowAt(0), 0);
    }

    void savesTheDefaultProject()
    {
        search();
        const qint64 project = addProject("Harbour");
        QVERIFY(m_page->hasUnsavedDevices());
        QCOMPARE(m_page->prepareSaveDevList(), DeviceCount);
        m_page->slotSaveToPro(project);
        QTRY_COMPARE(storedNames().size(), DeviceCount);
        QVERIFY(!m_page->hasUnsavedDevices());
        QVERIFY(m_page->getDevMap().first().m_setProjectId.contains(ULONG(project)));

        // A refresh must not take the devices out of the project.
        m_page->slotRefreshBtnClicked();
        QVERIFY(allLoggedIn());
        QTest::qWait(200);
        QVERIFY(m_page->getDevMap().first().m_setProjectId.contains(ULONG(project)));
        m_page->switchProject(project);
        QCOMPARE(m_page->getDevMap().size(), DeviceCount);

        checkRows({0, 1, 2});
        confirm([this] { m_page->slotDeleteBtnClicked(); });
        QTRY_COMPARE(storedNames().size(), DeviceCount - 3);
        confirm([this] { m_page->slotClearBtnClicked(); });
        QTRY_COMPARE(storedNames().size(), 0);
        m_page->switchProject(CProjectBean::DefaultProject);
        QCOMPARE(m_page->getDevMap().size(), DeviceCount);
    }

    void addsDevicesByHand_data()
    {
        QTest::addColumn<bool>("offline");
        QTest::addColumn<int>("count");
        QTest::addColumn<QString>("message");
        // 10.64.0.58 to .62; only three of these addresses are in use.
        QTest::newRow("after a login") << false << 3 << "{3} succeeded and {2} failed.";
        QTest::newRow("offline") << true << 5 << "";
    }
    void addsDevicesByHand()
    {
        QFETCH(bool, offline);
        QFETCH(QString, message);
        hurry(10000);
        m_page->switchProject(addProject("Harbour"));
        QString said;
        const auto answer = [&](QWidget* dialog) {
            if (auto* text = dialog->findChild<QLabel*>("oMsgLabel")) {
                said = text->text();
                click(dialog, "Close");
                return;
            }
            dialog->findChild<QRadioButton*>("oIpSegRaBtn")->setChecked(true);
            dialog->findChild<IpWidget*>("oIPStartWgt")->setText("10.64.0.58");
            dialog->findChild<IpWidget*>("oIpEndWgt")->setText("10.64.0.62");
            dialog->findChild<QLineEdit*>("oUserEdt")->setText("admin");
            dialog->findChild<QLineEdit*>("oPwdEdt")->setText(SiteControl::device("10.64.0.58").password());
            dialog->findChild<QCheckBox*>("oAddIpOfflineCbx")->setChecked(offline);
            click(dialog, "OK");
        };
        answerDuring(
            [&] {
                m_page->slotManualBtnClicked();
                QTRY_VERIFY_WITH_TIMEOUT(said == message && !isCovered() && m_page->getDevMap().size() > 0,
                                         30000);
            },
            answer);
        QTEST(m_page->getDevMap().size(), "count");
        // Devices that are there have told who they are, in the database too.
        QTRY_COMPARE(storedNames().filter("Camera").size(), 3);
        QTEST(storedNames().size(), "count");
    }

    void readdressesABatch()
    {
        const qint64 project = addProject("Harbour");
        m_page->switchProject(project);
        m_page->slotSearchBtnClicked();
        QVERIFY(allLoggedIn());
        QTest::qWait(200);

        checkRows({0, 1, 2, 3, 4, 5, 6, 7, 8, 9});
        QSignalSpy results(m_page.get(), &CBasicMainWgt::sigModifyIPResult);
        bool sent = false;
        const auto answer = [&](QWidget* dialog) {
            if (!sent) {
                dialog->findChild<IpWidget*>("oIpStartWgt")->setText("10.64.5.1");
                sent = true;
                click(dialog, "OK");
            } else if (results.size() == 10) {
                click(dialog, "Cancel");
            }
        };
        answerDuring(
            [&] {
                m_page->slotMdfIPBtnClicked();
                QTRY_VERIFY_WITH_TIMEOUT(results.size() == 10 && !QApplication::activeModalWidget(), 30000);
            },
            answer);

        QMap<qint64, int> statuses;
        for (const QList<QVariant>& result : results)
            ++statuses[result.first().value<CBatchEditNetAddrBean>().m_enStatus];
        QCOMPARE(statuses, (QMap<qint64, int>{{OPERATE_STATUS_MODIFY_SUCCEED, 9},
                                              {OPERATE_STATUS_MODIFY_IP_CONFLICT, 1}}));
        const auto answersWhereListed = [](const CUIDeviceBean& dev) {
            const DeviceControl device = SiteControl::device(dev.m_strIp, dev.m_nPort);
            return device && device.serial() == dev.m_strSerialNum;
        };
        for (const CUIDeviceBean& dev : m_page->getDevMap())
            QTRY_VERIFY2(answersWhereListed(dev), qPrintable(dev.m_strIp));
        QVERIFY(!isCovered());

        // The same after a new start.
        m_page.reset();
        m_store->restart();
        std::list<CUIDeviceBean> devices;
        CDevManager::instance()->GetElementsByProject(int(project), devices);
        QCOMPARE(int(devices.size()), DeviceCount);
        for (const CUIDeviceBean& dev : devices)
            QTRY_VERIFY2(answersWhereListed(dev), qPrintable(dev.m_strIp));
    }

    void givesCamerasOnlyTheLastNumberThatWasTyped()
    {
        search();
        const DeviceControl second = SiteControl::device("10.64.0.2");
        SiteControl::device("10.64.0.1").drop();
        checkRows({0, 1});
        QSignalSpy results(m_page.get(), &CBasicMainWgt::sigModifyIPResult);
        int sent = 0;
        const auto answer = [&](QWidget* dialog) {
            if (results.size() < 2 * sent)
                return;
            if (sent < 2) {
                dialog->findChild<IpWidget*>("oIpStartWgt")->setPartText(sent == 0 ? "200" : "210", 3);
                ++sent;
                click(dialog, "OK");
            } else {
                click(dialog, "Cancel");
            }
        };
        answerDuring(
            [&] {
                m_page->slotMdfIPBtnClicked();
                QTRY_VERIFY_WITH_TIMEOUT(results.size() == 4 && !QApplication::activeModalWidget(), 30000);
            },
            answer);
        QTRY_COMPARE(second.address(), QString("10.64.0.211"));
        QCOMPARE(second.subnetMask(), QString("255.255.255.0"));
        QCOMPARE(second.gateway(), QString("10.64.0.1"));
    }

    void asksTheNextCameraForItsNetworkWhenTheFirstIsOff()
    {
        const qint64 project = addProject("Harbour");
        m_page->switchProject(project);
        m_page->slotSearchBtnClicked();
        QVERIFY(allLoggedIn());
        // The next day, nobody has logged in yet.
        m_page.reset();
        m_store->restart();
        openPage();
        m_page->switchProject(project);
        QTRY_COMPARE(m_page->getDevMap().size(), DeviceCount);

        SiteControl::device("10.64.0.1").drop();
        checkRows({0, 1, 2});
        QStringList shown;
        answerDuring(
            [&] {
                m_page->slotMdfIPBtnClicked();
                QTRY_VERIFY_WITH_TIMEOUT(!shown.isEmpty() && !QApplication::activeModalWidget(), 30000);
            },
            [&](QWidget* dialog) {
                for (const char* name : {"oIpStartWgt", "oSubnetWgt", "oGatewayWgt"})
                    shown << dialog->findChild<IpWidget*>(name)->text(false);
                const auto* rows = dialog->findChild<QTableView*>()->model();
                for (int row = 0; row < rows->rowCount(); ++row)
                    shown << rows->index(row, 1).data(CVTTableModel::CellTextRole).toString();
                click(dialog, "Cancel");
            });
        QCOMPARE(shown, (QStringList{"10.64.0.1", "255.255.255.0", "10.64.0.1", "10.64.0.1", "10.64.0.2",
                                     "10.64.0.3"}));
    }

    void storesResultsThatComeAfterAChangeOfTheProject()
    {
        const qint64 project = addProject("Harbour");
        m_page->switchProject(project);
        CUIDeviceBean dev;
        dev.m_lDevId = 1;
        dev.m_strDevName = "Gate";
        dev.m_strIp = "10.64.0.1";
        dev.m_nPort = 80;
        dev.m_strPassword = "old";
        dev.m_setProjectId = {ULONG(project)};
        m_page->slotUpdateDevList(dev);
        m_page->switchProject(addProject("Yard"));

        dev.m_enDevTask = DEV_TASK_PASSWORD;
        dev.m_enOperateStatus = OPERATE_STATUS_MODIFY_SUCCEED;
        dev.m_strPassword = "new";
        m_page->slotDevCfgFinished(dev, false);
        CBatchEditNetAddrBean row;
        row.m_lDevId = 1;
        row.m_enStatus = OPERATE_STATUS_MODIFY_SUCCEED;
        row.m_strNewIp = "10.64.5.1";
        row.m_nPort = 80;
        m_page->slotModifyIPResult(row);

        m_page->switchProject(project);
        const CUIDeviceBean now = m_page->getDevMap().value(1);
        QCOMPARE((QStringList{now.m_strDevName, now.m_strIp, now.m_strPassword}),
                 (QStringList{"Gate", "10.64.5.1", "new"}));
    }

    void changesThePasswordsOfABatch()
    {
        search();
        SiteControl::device("10.64.0.3").setPassword("other");
        checkRows({0, 1, 2, 3, 4});
        int dialogs = 0;
        const auto answer = [&](QWidget* dialog) {
            ++dialogs;
            const QString old = SiteControl::device("10.64.0.1").password();
            const QMap<QString, QString> input{{"oUserNameEdt", "admin"},
                                               {"oOldPswdEdt", old},
                                               {"oNewPswdEdt", "New#2024"},
                                               {"oCfmPswdEdt", "New#2024"}};
            for (auto edit = input.cbegin(); edit != input.cend(); ++edit)
                dialog->findChild<QLineEdit*>(edit.key())->setText(edit.value());
            click(dialog, "OK");
        };
        answerDuring(
            [&] {
                m_page->on_oPswdManageBtn_clicked();
                QTRY_VERIFY_WITH_TIMEOUT(dialogs == 1 && !isCovered(), 30000);
            },
            answer);
        QCOMPARE(dialogs, 1);
        for (int i = 1; i <= 5; ++i) {
            const DeviceControl device = SiteControl::device(QStringLiteral("10.64.0.%1").arg(i));
            QCOMPARE(device.password(), QString(i == 3 ? "other" : "New#2024"));
        }
        // The default project remembers them while another one is on show.
        m_page->switchProject(addProject("Harbour"));
        m_page->switchProject(CProjectBean::DefaultProject);
        for (const CUIDeviceBean& dev : m_page->getDevMap())
            QCOMPARE(dev.m_strPassword == "New#2024",
                     SiteControl::device(dev.m_strIp).password() == "New#2024");
    }

    void endsOperationsSideBySide()
    {
        search();
        QSignalSpy checks(m_page.get(), &CBasicMainWgt::sigCheckUpgrade);
        QSignalSpy capacity(m_page.get(), &CBasicMainWgt::sigloginResultCap);
        checkAll();
        confirm([this] { m_page->slotRestart(); });
        QVERIFY(isCovered());
        // Other pages ask for the same devices meanwhile.
        QList<CUIDeviceBean> devices = m_page->getDevMap().values();
        m_page->slotCapLogin(devices, 0);
        for (CUIDeviceBean& dev : devices)
            dev.m_enDevTask = DEV_TASK_CHECK_UPGRADE;
        m_page->slotCusUgdBatchLoginDev(devices);

        QTRY_VERIFY_WITH_TIMEOUT(!isCovered(), 60000);
        QTRY_COMPARE_WITH_TIMEOUT(checks.size(), DeviceCount, 60000);
        QTRY_COMPARE_WITH_TIMEOUT(capacity.size(), 1, 60000);
        QCOMPARE(SiteControl::calls("KAVRIX_Reboot"), DeviceCount);
        // The calculator keeps its logins until it has read the devices.
        auto kept = capacity.first().first().value<QList<CUIDeviceBean>>();
        QVERIFY(!kept.isEmpty());
        for (CUIDeviceBean& dev : kept)
            m_page->slotCapResult(dev);
    }

    void leavesNothingBehindInTheMiddle_data()
    {
        QTest::addColumn<QString>("operation");
        QTest::addColumn<QString>("end");
        for (const char* operation : {"search", "refresh", "edit", "restart", "address"}) {
            for (const char* end : {"stop", "switch", "close"})
                QTest::addRow("%s, %s", operation, end) << operation << end;
        }
    }
    void leavesNothingBehindInTheMiddle()
    {
        QFETCH(QString, operation);
        QFETCH(QString, end);
        if (operation != "search")
            search();
        // A single login has to last until it is interrupted.
        const double shortest = operation == "address" ? 20 : 0.5; // in the site's time
        SiteControl::inject(Fault("KAVRIX_Login_V30").takes(shortest, 2 * shortest));
        SiteControl::inject(Fault("KAVRIX_Reboot").takes(1, 4));
        const int logins = SiteControl::calls("KAVRIX_Login_V30");
        checkAll();
        if (operation == "search")
            m_page->switchProject(CProjectBean::DefaultProject);
        else if (operation == "refresh")
            m_page->slotRefreshBtnClicked();
        else if (operation == "edit")
            confirm([this] { m_page->slotEditBtnClicked(); });
        else if (operation == "restart")
            confirm([this] { m_page->slotRestart(); });
        else
            m_page->slotMdfIPBtnClicked();
        QTRY_VERIFY(operation == "address" ? SiteControl::runningCalls() > 0
                                           : SiteControl::calls("KAVRIX_Login_V30") > logins + 45);

        if (end == "stop")
            m_page->slotCancelTask();
        else if (end == "switch")
            m_page->switchProject(2);
        else
            m_page.reset();
        if (!m_page)
            return;
        if (end == "switch")
            QVERIFY(!isCovered());
        const auto closeDialogs = [] {
            if (QWidget* dialog = QApplication::activeModalWidget())
                dialog->close();
            return SiteControl::openSessions() == 0;
        };
        answerDuring([&] { QVERIFY(eventually([&] { return closeDialogs() && !isCovered(); })); },
                     [](QWidget* dialog) { dialog->close(); });
        m_page->switchProject(CProjectBean::DefaultProject);
        for (const CUIDeviceBean& dev : m_page->getDevMap()) {
            // A device ends its sessions while the restart has yet to be reported.
            QTRY_VERIFY2(m_page->getDevMap()[dev.m_lDevId].m_enOperateStatus != OPERATE_STATUS_RESTARTING,
                         qPrintable(dev.m_strIp));
            QVERIFY(!dev.m_lpUserID);
        }
    }

private:
    void openPage()
    {
        m_page = std::make_unique<CBasicMainWgt>();
        m_page->resize(1060, 662);
        m_page->show();
        hurry(1999);
        stFilterCondition everything;
        everything.m_bAllTypes = true;
        m_page->setFilterCondition(everything);
    }
    void search()
    {
        m_page->switchProject(CProjectBean::DefaultProject);
        QVERIFY(allLoggedIn());
        QTest::qWait(300); // until the search has noticed that it is over
    }
    static qint64 addProject(const QString& name)
    {
        CProjectBean project;
        project.m_strProName = name;
        CProManager::instance()->AddProElement(project);
        return project.m_lProId;
    }
    void checkRows(const QList<int>& rows) { static_cast<CVTTableModel*>(table()->model())->checkOnly(rows); }
    void checkAll() { static_cast<CVTTableModel*>(table()->model())->checkAll(); }
    /// Says yes to whatever is asked.
    template <typename Action>
    static void confirm(Action action)
    {
        answerDuring(action, [](QWidget* dialog) { click(dialog, "OK") || click(dialog, "Yes"); });
    }

    CBasicTableView* table() const { return m_page->findChild<CBasicTableView*>(); }
    bool isCovered() const { return m_page->findChild<WaitWidget*>()->isVisible(); }
    static QStringList storedNames()
    {
        std::list<CUIDeviceBean> devices;
        CDevManager::instance()->GetAllElements(devices);
        QStringList names;
        for (const CUIDeviceBean& dev : devices)
            names.append(dev.m_strDevName);
        return names;
    }
    /// Lets the page's timers up to this interval run quicker than for people.
    void hurry(int longest)
    {
        for (QTimer* timer : m_page->findChildren<QTimer*>()) {
            if (timer->interval() > 200 && timer->interval() <= longest)
                timer->setInterval(timer->interval() / 20);
        }
    }
    /// Answers have the time that they have in the program, however busy the machine is.
    bool allLoggedIn()
    {
        if (!QTest::qWaitFor([this] { return m_page->getDevMap().size() == DeviceCount; }, 30000))
            return false;
        hurry(10000);
        return QTest::qWaitFor(
            [this] {
                const auto devices = m_page->getDevMap();
                return std::all_of(devices.cbegin(), devices.cend(), [](const CUIDeviceBean& dev) {
                    return dev.m_enOperateStatus == OPERATE_STATUS_LOGIN_SUCCEED;
                });
            },
            30000);
    }

    std::unique_ptr<WarningGuard> m_guard;
    std::unique_ptr<OpenStore> m_store;
    std::unique_ptr<CBasicMainWgt> m_page;
};

QTEST_MAIN(PageTest)
#include "Page.moc"
