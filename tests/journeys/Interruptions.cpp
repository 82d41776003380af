#include "CMenuFrame.h"
#include "CTitleFrame.h"
#include "support/Eventually.h"
#include "support/Installer.h"
#include "support/Mouse.h"
#include "support/Quit.h"
#include "upgradecentre/CUpgradeCenterForm.h"
#include "widgets/IpWidget.h"

#include <QRadioButton>
#include <QTemporaryDir>

/// Operations on a project's devices that end before their time.
class Interruptions : public QObject
{
    Q_OBJECT

private slots:
    void leaveNothingBehind_data()
    {
        QTest::addColumn<QString>("operation");
        QTest::addColumn<QByteArray>("call"); // what it is in the middle of
        QTest::addColumn<QString>("ending");
        const QMap<QString, QByteArray> operations{
            {"Search", "KAVRIX_Login_V30"},
            {"Add", "KAVRIX_Login_V30"},
            {"Refresh", "KAVRIX_Login_V30"},
            {"Edit", "KAVRIX_Login_V30"},
            {"Restart", "KAVRIX_Reboot"},
            {"Restore Defaults", "KAVRIX_RestoreConfig_V30"},
            {"Maintenance", "KAVRIX_GetConfigFile_V30"},
            {"Change Password", "KAVRIX_ModifyPassword"},
            {"Modify Network Parameters", "KAVRIX_ModifyDeviceAddr"},
        };
        for (auto operation = operations.cbegin(); operation != operations.cend(); ++operation) {
            for (const char* ending : {"stop", "other project", "end of the program"})
                QTest::addRow("%s, %s", qPrintable(operation.key()), ending)
                    << operation.key() << operation.value() << ending;
        }
    }
    void leaveNothingBehind()
    {
        QFETCH(QString, operation);
        QFETCH(QByteArray, call);
        QFETCH(QString, ending);
        RunningProgram program(Site);
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(DeviceCount));
        QVERIFY(installer.save("Riverside"));
        installer.openProject("Riverside");
        const bool findsDevices = operation == "Search" || operation == "Add";
        if (findsDevices) {
            installer.checkAll();
            installer.press("Delete");
        }
        // Some devices are quick, others still at it when it happens.
        SiteControl::inject(Fault(call).next(20).takes(0.5, 2));
        installer.checkAll();
        const int before = SiteControl::calls(call);
        const auto isUnderWay = [&] { return SiteControl::calls(call) > before + 3; };
        answerDuring(
            [&] {
                installer.press(operation);
                QTRY_VERIFY_WITH_TIMEOUT(isUnderWay() && !QApplication::activeModalWidget(), 30000);
            },
            [&](QWidget* dialog) { answer(dialog, isUnderWay()); });

        if (ending == "stop")
            installer.page()->slotCancelTask();
        else if (ending == "other project")
            installer.openProject("Default Project");
        else
            program.end();
        // Addresses that were ordered go on changing one by one, and no call runs between two of them.
        if (operation == "Modify Network Parameters" && program.window())
            QTRY_COMPARE_WITH_TIMEOUT(SiteControl::calls(call) - before, DeviceCount, 30000);
        QVERIFY(
            eventually([] { return SiteControl::runningCalls() == 0 && SiteControl::openSessions() == 0; }));
        // What is stored is what the devices say, and so is the list. A new start comes after that: its
        // search would still find devices at the addresses that they are about to leave.
        QTRY_COMPARE_WITH_TIMEOUT(strangers(Installer::storedIn("Riverside")), QStringList(), 30000);
        if (!program.window())
            program.start();
        QTRY_VERIFY_WITH_TIMEOUT(installer.isFree(), 30000);
        installer.openProject("Riverside");
        QTRY_COMPARE_WITH_TIMEOUT(strangers(installer.devices()), QStringList(), 30000);
        QCOMPARE(installer.devices().keys(), Installer::storedIn("Riverside").keys());
        QVERIFY(findsDevices || installer.devices().size() == DeviceCount);
    }

    void areAskedForWhereOnlySomeDevicesWouldBeChanged_data()
    {
        QTest::addColumn<QString>("operation");
        QTest::addColumn<QByteArray>("call");
        QTest::newRow("passwords") << "Change Password" << QByteArray("KAVRIX_ModifyPassword");
        QTest::newRow("addresses") << "Modify Network Parameters" << QByteArray("KAVRIX_ModifyDeviceAddr");
    }
    void areAskedForWhereOnlySomeDevicesWouldBeChanged()
    {
        QFETCH(QString, operation);
        QFETCH(QByteArray, call);
        RunningProgram program(Site);
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(DeviceCount));
        QVERIFY(installer.save("Riverside"));
        SiteControl::inject(Fault(call).next(6).takes(10, 20));
        installer.checkAll();
        const auto isUnderWay = [&] { return SiteControl::calls(call) > 3; };
        answerDuring(
            [&] {
                installer.press(operation);
                QTRY_VERIFY_WITH_TIMEOUT(isUnderWay() && !QApplication::activeModalWidget(), 30000);
            },
            [&](QWidget* dialog) { answer(dialog, isUnderWay()); });
        const auto askedAtTheEnd = [&] {
            return messagesDuring([&] {
                clickOn(child<QPushButton>(program.find<CTitleFrame>(), "CustomCloseBtn"), {5, 5});
            });
        };
        QCOMPARE(askedAtTheEnd(),
                 QStringList("Message: An operation on devices is currently in progress. It may reach "
                             "only some of them if you close the program now. Continue?"));
        QTRY_VERIFY_WITH_TIMEOUT(!installer.page()->isOperating(), 30000);
        QTRY_COMPARE(strangers(installer.devices()), QStringList());
        QCOMPARE(askedAtTheEnd(), QStringList("Message: Do you want to quit?"));
    }

    /// The system ends the program, which the user can't do under a dialog.
    void endADialogAtWork()
    {
        RunningProgram program(Site);
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(DeviceCount));
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").takes(2, 4));
        installer.checkAll();
        const auto isUnderWay = [] { return SiteControl::calls("KAVRIX_SetDevConfig") > 3; };
        const auto answerOrEnd = [&](QWidget* dialog) {
            auto* automatic = dialog->findChild<QRadioButton*>("oDHCPBtn");
            if (isUnderWay())
                QCoreApplication::quit();
            else if (automatic && !automatic->isChecked())
                automatic->click();
            else
                click(dialog, "OK") || click(dialog, "Yes");
        };
        QVERIFY(quits([&] { installer.operate("Modify Network Parameters", answerOrEnd, isUnderWay); }));
    }

    /// A box that loses the keyboard takes the name that was typed into it.
    void endWithAProjectNameTyped()
    {
        RunningProgram program(Site);
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(DeviceCount));
        QVERIFY(installer.save("Riverside"));
        installer.openProject("Default Project");
        auto* box = program.find<ProjectComboBox>("comboProject");
        auto* openMenu = program.find<QPushButton>("btnLaunch");
        if (openMenu->isVisible())
            openMenu->click();
        QVERIFY(QTest::qWaitFor(
            [&] { return box->isVisible() && program.find<QPushButton>("btnShrink")->isVisible(); }, 10000));
        QApplication::setActiveWindow(program.window());
        box->setFocus();
        QVERIFY(box->hasFocus());
        QTest::keyClick(box, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClicks(box, "Riverside");
        if (QWidget* suggestions = QApplication::activePopupWidget())
            QTest::keyClick(suggestions, Qt::Key_Escape);
        QCOMPARE(box->currentText(), "Riverside");

        const QSignalSpy switches(program.find<CMenuFrame>(), &CMenuFrame::sigSelectProject);
        program.end();
        QCOMPARE(switches.size(), 0);
    }

    void areNoneWhereOperationsRunSideBySide()
    {
        RunningProgram program(Site);
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(DeviceCount));
        installer.save("Riverside");
        installer.openProject("Riverside");

        // The list is refreshed, its devices restart, and the upgrade centre asks for the same ones.
        auto* upgrades = program.find<CUpgradeCenterForm>();
        QSignalSpy checks(upgrades, &CUpgradeCenterForm::sigCheckUpgrade);
        QList<CUIDeviceBean> devices = installer.devices().values();
        for (CUIDeviceBean& dev : devices)
            dev.m_enDevTask = DEV_TASK_CHECK_UPGRADE;
        installer.press("Refresh");
        emit upgrades->sigBatchLoginDev(devices, false);
        installer.checkAll();
        QVERIFY(installer.operate(
            "Restart", [](QWidget* question) { click(question, "Yes"); },
            [] { return SiteControl::calls("KAVRIX_Reboot") == DeviceCount; }));
        QTRY_COMPARE_WITH_TIMEOUT(checks.size(), DeviceCount, 30000);
        // While one is under way, another refresh is refused.
        QVERIFY(QTest::qWaitFor([&] { return messagesDuring([&] { installer.press("Refresh"); }).isEmpty(); },
                                30000));
    }

private:
    static constexpr int DeviceCount = 45; // more than are worked on at a time
    static constexpr const char* Site = R"({"generate": [{"count": 45, "from": "10.64.0.1", "model": "IPC-R4",
        "name": "Camera %n"}]})";

    void answer(QWidget* dialog, bool isUnderWay) const
    {
        if (auto* address = dialog->findChild<IpWidget*>("oIpStartWgt")) {
            if (!isUnderWay && !address->text(false).startsWith("10.64.5."))
                address->setText("10.64.5.1");
            else if (!isUnderWay)
                return;
            click(dialog, isUnderWay ? "Cancel" : "OK");
            return;
        }
        if (Installer::maintain(dialog, "oExportCfgEdit", m_folder.path()))
            return;
        if (auto* range = dialog->findChild<QRadioButton*>("oIpSegRaBtn")) {
            range->setChecked(true);
            dialog->findChild<IpWidget*>("oIPStartWgt")->setText("10.64.0.1");
            dialog->findChild<IpWidget*>("oIpEndWgt")->setText("10.64.0.45");
            Installer::fill(dialog, {{"oUserEdt", "admin"}, {"oPwdEdt", "870293"}});
        }
        if (dialog->findChild<QLineEdit*>("oNewPswdEdt"))
            Installer::fill(dialog, {{"oUserNameEdt", "admin"},
                                     {"oOldPswdEdt", "870293"},
                                     {"oNewPswdEdt", "Site#2024"},
                                     {"oCfmPswdEdt", "Site#2024"}});
        else if (dialog->findChild<QLineEdit*>("oPswdEdt"))
            Installer::fill(dialog, {{"oPswdEdt", "key"}});
        click(dialog, "Yes") || click(dialog, "OK");
    }
    /// Devices that aren't as they are recorded.
    static QStringList strangers(const QMap<qint64, CUIDeviceBean>& devices)
    {
        QStringList found;
        for (const CUIDeviceBean& dev : devices) {
            const DeviceControl device = SiteControl::device(dev.m_strIp, dev.m_nPort);
            if (!device || device.serial() != dev.m_strSerialNum || device.password() != dev.m_strPassword ||
                device.name() != dev.m_strDevName)
                found.append(dev.m_strDevName + " at " + dev.m_strIp);
        }
        return found;
    }

    const QTemporaryDir m_folder;
};

QTEST_MAIN(Interruptions)
#include "Interruptions.moc"
