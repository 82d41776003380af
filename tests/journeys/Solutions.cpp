#include "base/Common.h"
#include "solution/CSolutionMainView.h"
#include "solution/CSoultionUgdForm.h"
#include "support/Installer.h"
#include "upgrade/CMaintainThread.h"
#include "upgradecentre/CUpgradeCenterForm.h"
#include "upgradetables/CSolutionDevTableModel.h"
#include "upgradetables/CSolutionDevTableView.h"
#include "upgradetables/CUgdDownload.h"

#include <QComboBox>
#include <QHeaderView>

namespace
{

const char SmallSite[] = R"({"generate": [{"count": 4, "from": "10.64.0.1", "type": 1, "model": "IPC-R4"}],
    "solutions": [{"type": "Campus", "name": "Small", "versions": [
        {"version": "V1", "models": [["IPC-R4", "X.5.2.D1", "X.5.4.D2"]]}]}]})";
const QString Target = "X.5.4.D2";

/// The program beside a site, and somebody at its solution page who agrees to everything.
struct Visitor {
    Visitor(const QString& site, int devices, int threadCount) : program(site)
    {
        SiteControl::setTimeScale(100);
        CMaintainThread::setTimeScale(100);
        setConfigValue("ThreadCount", threadCount);
        setConfigValue("UpgradeTimeOut", 100000);
        program.start();
        if (!installer.seesDevices(devices))
            qFatal("The site was not found");
    }

    template <class Action, class Condition>
    bool does(Action action, Condition isDone)
    {
        bool done = false;
        const auto isFree = [this] {
            const QList<WaitWidget*> overlays = page()->findChildren<WaitWidget*>();
            return std::none_of(overlays.cbegin(), overlays.cend(), std::mem_fn(&QWidget::isVisible));
        };
        answerDuring(
            [&] {
                action();
                done = QTest::qWaitFor([&] { return isFree() && isDone(); }, 90000);
            },
            [this](QWidget* dialog) {
                if (!qobject_cast<CMsgDlg*>(dialog))
                    return;
                said << child<QLabel>(dialog, "oMsgLabel")->text();
                if (!click(dialog, "OK"))
                    dialog->close();
            });
        return done;
    }
    template <class Action>
    bool does(Action action)
    {
        return does(action, [] { return true; });
    }
    bool opensPage()
    {
        return does([this] { program.window()->onShowUgdMainWgt(CUpgradeCenterForm::Solution); });
    }
    /// Takes the first solution in the wizard, and checks every device and channel.
    bool choosesEverything()
    {
        if (!opensPage() ||
            !does([this] { QTest::keyClick(child<QComboBox>(page(), "oChoseCaseCbx"), Qt::Key_Down); }) ||
            !does([this] { click(page(), "Next"); }))
            return false;
        table()->setAllExpanded(true);
        checkAll();
        return true;
    }
    void checkAll() const
    {
        QTest::mouseClick(table()->horizontalHeader()->viewport(), Qt::LeftButton, {}, {10, 15});
    }
    /// Presses the button and waits until the work has begun and ended.
    bool runs(const QString& button, QWidget* in = nullptr)
    {
        return does([&] { click(in ? in : page(), button); }, [this] { return isLocked(); }) && seesTheEnd();
    }
    bool seesTheEnd()
    {
        return does([] {}, [this] { return !isLocked(); });
    }

    QWidget* page() const { return program.find<CSoultionUgdForm>(); }
    CSolutionDevTableView* table() const { return child<CSolutionDevTableView>(page()); }
    bool isLocked() const { return !child<QWidget>(page(), "oSolutionVerFrm")->isEnabled(); }
    QList<CUIDeviceBean> rows() const
    {
        QList<CUIDeviceBean> all;
        for (CUIDeviceBean row; table()->getRowDev(all.size(), row);)
            all << row;
        return all;
    }
    int count(int status) const
    {
        const QList<CUIDeviceBean> all = rows();
        return int(std::count_if(all.cbegin(), all.cend(), [status](const CUIDeviceBean& row) {
            return row.m_enUpgradeStatus == status;
        }));
    }
    static int upgradedCameras()
    {
        int count = 0;
        for (int number = 1; number <= 4; ++number)
            count += SiteControl::device(QStringLiteral("10.64.0.%1").arg(number)).version() == Target;
        return count;
    }

    RunningProgram program;
    const Installer installer{program};
    QStringList said;
};

} // namespace

/// An installer brings a site to the versions of a solution.
class Solutions : public QObject
{
    Q_OBJECT

private slots:
    void upgradesTheBuiltInSite()
    {
        Visitor visitor({}, 25, 20);
        QVERIFY(visitor.choosesEverything());
        QVERIFY(visitor.runs("Download and Upgrade"));

        QStringList failures;
        int channels = 0;
        for (const CUIDeviceBean& row : visitor.rows()) {
            if (isUpgradeFailure(row)) {
                failures << row.m_strDevName + ": " + CSolutionDevTableModel::getFailReasonText(row).left(12);
            } else if (!isPlatform(row)) {
                const DeviceControl device = SiteControl::device(row.m_strIp.section('_', 0, 0));
                QCOMPARE(isChannelRow(row) ? device.channelVersion(int(row.m_lChannelId)) : device.version(),
                         row.m_strTargetVersion);
                QCOMPARE(row.m_enUpgradeStatus, OPERATE_STATUS_UPGRADE_SUCCEED);
                channels += isChannelRow(row);
            }
        }
        failures.sort();
        QCOMPARE(failures.join(", "),
                 QString("Archive: Update Error, Cash desk: Login failed, Roof: Login failed"));
        QCOMPARE(channels, 16);
        // Smart mode leaves alone what has the lowest version.
        QCOMPARE(SiteControl::device("192.168.61.13").version(), QString("X.5.3.D9"));
        QCOMPARE(SiteControl::device("192.168.61.32").channelVersion(4), QString("X.5.3.D9"));

        SiteControl::device("192.168.61.21").setTrait("upgradeEnds", 8);
        QTest::keyClicks(child<QLineEdit>(visitor.page(), "oSearchEdt"), "archive");
        visitor.checkAll();
        QVERIFY(visitor.runs("Retry Upgrade"));
        QCOMPARE(SiteControl::device("192.168.61.21").version(), Target);
    }

    void downloadsFirstAndKeepsTheSolutionWithoutTheService()
    {
        Visitor visitor(SmallSite, 4, 10);
        QVERIFY(visitor.installer.save("Site"));
        visitor.installer.openProject("Site");
        QVERIFY(visitor.choosesEverything());
        QVERIFY(visitor.runs("Download Upgrade"));
        QCOMPARE(Visitor::upgradedCameras(), 0);
        QCOMPARE(QDir(visitor.program.folder.path() + "UpgradeBag/Campus-Small").entryList(QDir::Files),
                 (QStringList{"IPC-R4_X.5.4.D2.zip", "UpgradeFile.csv", "V1.csv"}));

        SiteControl::inject(Fault("HTTP").failsWith(503));
        QVERIFY(visitor.runs("Upgrade", child<CUgdDownload>(visitor.page())));
        QCOMPARE(Visitor::upgradedCameras(), 4);
        QTRY_COMPARE(Installer::storedIn("Site").last().m_enUpgradeStatus, OPERATE_STATUS_UPGRADE_SUCCEED);

        visitor.program.restart();
        visitor.installer.openProject("Site");
        visitor.said.clear();
        QVERIFY(visitor.opensPage());
        QVERIFY(child<CSolutionMainView>(visitor.page())->isVisible());
        QCOMPARE(child<QLabel>(visitor.page(), "oSolutionVerLbl")->text(), QString("Campus-Small (V1)"));
        QCOMPARE(visitor.count(OPERATE_STATUS_UPGRADE_SUCCEED), 4);
        QCOMPARE(visitor.said, QStringList());
    }

    void flashesNoWaitingDeviceAfterAnInterruption_data()
    {
        QTest::addColumn<bool>("switchesProject");
        QTest::newRow("cancel") << false;
        QTest::newRow("project switch") << true;
    }
    void flashesNoWaitingDeviceAfterAnInterruption()
    {
        QFETCH(bool, switchesProject);
        Visitor visitor(SmallSite, 4, 1);
        QVERIFY(visitor.installer.save("Site"));
        visitor.installer.openProject("Site");
        QVERIFY(visitor.choosesEverything());
        // The first upgrade doesn't get on until the test lets it.
        const int held = SiteControl::inject(Fault("KAVRIX_GetUpgradeStatus").after(1).failsWith(1));
        SiteControl::setTimeScale(5);
        CMaintainThread::setTimeScale(5);
        QVERIFY(visitor.does([&] { click(visitor.page(), "Download and Upgrade"); },
                             [] { return SiteControl::calls("KAVRIX_UpgradeDevice") == 1; }));

        QVERIFY(visitor.does([&] {
            if (switchesProject)
                visitor.installer.openProject("Default Project");
            else
                visitor.program.find<CUpgradeCenterForm>()->slotCancelUgdTask();
        }));
        SiteControl::removeFault(held);
        SiteControl::setTimeScale(100);
        CMaintainThread::setTimeScale(100);
        QVERIFY(visitor.does([&] { visitor.installer.openProject("Site"); }));
        QVERIFY(visitor.seesTheEnd());
        bool isUpgrading = true;
        QTRY_VERIFY_WITH_TIMEOUT(
            (visitor.program.find<CUpgradeCenterForm>()->slotGetUpgradeStatus(isUpgrading), !isUpgrading),
            60000);
        QCOMPARE(SiteControl::calls("KAVRIX_UpgradeDevice"), 1);
        QTRY_COMPARE(visitor.count(OPERATE_STATUS_UPGRADE_SUCCEED), 1);
        QCOMPARE(visitor.count(OPERATE_STATUS_WAIT_UPGRADE) + visitor.count(OPERATE_STATUS_DOWNLOADING), 0);
        QCOMPARE(Visitor::upgradedCameras(), 1);
    }

    void isMissingInTheCustomisedEdition()
    {
        const RunningProgram program;
        registerTypes();
        const QScopedValueRollback<int> edition(CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized,
                                                1);
        QVERIFY(!CUpgradeCenterForm().getUgdWidget(CUpgradeCenterForm::Solution));
    }
};

QTEST_MAIN(Solutions)
#include "Solutions.moc"
