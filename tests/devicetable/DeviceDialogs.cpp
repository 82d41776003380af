#include "base/Scramble.h"
#include "devicetable/CDevDetailsDlg.h"
#include "devicetable/CExportDlg.h"
#include "devicetable/CLoginDlg.h"
#include "support/EngineRun.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/IpWidget.h"

#include "SiteControl.h"

#include <QPushButton>
#include <QtTest>

/// The dialogs that ask for a login and show a device.
class DeviceDialogs : public QObject
{
    Q_OBJECT

private slots:
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup() { m_guard.reset(); }

    void loginIsChecked_data()
    {
        QTest::addColumn<bool>("withAddress");
        QTest::addColumn<QString>("address");
        QTest::addColumn<QString>("port");
        QTest::addColumn<QString>("user");
        QTest::addColumn<QString>("message");
        QTest::newRow("user and empty password") << false << ""
                                                 << ""
                                                 << "admin"
                                                 << "";
        QTest::newRow("no user") << false << ""
                                 << ""
                                 << ""
                                 << "The username cannot be empty.";
        QTest::newRow("address and port") << true << "192.168.1.20"
                                          << "80"
                                          << "admin"
                                          << "";
        QTest::newRow("untouched address") << true << "0.0.0.0"
                                           << "80"
                                           << "admin"
                                           << "Please enter valid IP addresses.";
        QTest::newRow("address of a network") << true << "192.168.1.0"
                                              << "80"
                                              << "admin"
                                              << "Please enter valid IP addresses.";
        QTest::newRow("no port") << true << "192.168.1.20"
                                 << ""
                                 << "admin"
                                 << "The port cannot be empty.";
        QTest::newRow("port 81") << true << "192.168.1.20"
                                 << "81"
                                 << "admin"
                                 << "The port 81 is disabled.";
    }
    void loginIsChecked()
    {
        QFETCH(bool, withAddress);
        QFETCH(QString, address);
        QFETCH(QString, port);
        QFETCH(QString, user);
        QFETCH(QString, message);
        CLoginDlg dialog(0);
        dialog.setIpInputVisible(withAddress);
        if (withAddress) {
            dialog.findChild<IpWidget*>()->setText(address);
            dialog.findChild<CVTLineEdit*>("oPortEdt")->setText(port);
        }
        dialog.findChild<CVTLineEdit*>("oUserEdt")->setText(user);
        const QStringList messages =
            messagesDuring([&] { dialog.findChild<QPushButton*>("oOkBtn")->click(); });
        QCOMPARE(messages.join('|'), message.isEmpty() ? message : "Message: " + message);
        QCOMPARE(dialog.result() == QDialog::Accepted, message.isEmpty());

        stLoginInfo info;
        dialog.getLoginInfo(info);
        QCOMPARE(info.m_strIp, withAddress && address != "0.0.0.0" ? address : QString());
        QCOMPARE(info.m_unPort, port.toUInt());
    }

    void loginRemembersEachKindOfDevice()
    {
        const ProgramFolder folder;
        const auto scrambled = [](const char* text) { return base64EncodeByTable(text, coderTable()); };
        folder.write("res/config.ini", "[IPCUserInfo]\nUser=" + scrambled("camera") +
                                           "\nPassword=" + scrambled("c-secret") +
                                           "\n[NVRUserInfo]\nUser=" + scrambled("recorder") + "\n");
        CUIDeviceBean dev;
        stLoginInfo info;
        CLoginDlg dialog(1);
        dev.m_lDevType = DT_IPC_1;
        dialog.setSavedUserInfo(dev);
        dialog.getLoginInfo(info);
        QCOMPARE(info.m_strUserName + ' ' + info.m_strPassword, QString("camera c-secret"));
        dev.m_lDevType = DT_NVR_102;
        dialog.setSavedUserInfo(dev);
        dialog.getLoginInfo(info);
        QCOMPARE(info.m_strUserName + ' ' + info.m_strPassword, QString("recorder "));
    }

    void detailsComeFromTheDeviceAndEndItsLogin()
    {
        SiteControl::load(R"({"devices": [{"address": "10.0.0.2", "type": 1, "gateway": "10.0.0.254"}]})");
        CUIDeviceBean dev = EngineRun::loggedIn("10.0.0.2");
        QVERIFY(dev.m_lpUserID);
        dev.m_strMac = "0011223344AA";
        dev.m_strDevName = "<b>Gate</b>";
        dev.m_strGateway = "1.1.1.1";
        {
            CDevDetailsDlg dialog;
            dialog.setDevInfo(dev);
            const auto text = [&](const char* name) { return dialog.findChild<QLabel*>(name)->text(); };
            QCOMPARE(text("oMACLbl"), QString("00:11:22:33:44:AA"));
            QCOMPARE(text("oGatewayLbl"), QString("10.0.0.254"));
            QCOMPARE(dialog.findChild<QLabel*>("oNameLbl")->textFormat(), Qt::PlainText);
            QCOMPARE(SiteControl::openSessions(), 1);
        }
        QCOMPARE(SiteControl::openSessions(), 0);
    }

    void detailsOfAnUnreachableDeviceAreWhatIsKnown()
    {
        CUIDeviceBean dev;
        dev.m_strSubnetMask = "255.255.0.0";
        dev.m_nPort = 8000;
        CDevDetailsDlg dialog;
        dialog.setDevInfo(dev);
        QCOMPARE(dialog.findChild<QLabel*>("oMaskLbl")->text(), QString("255.255.0.0"));
        QCOMPARE(dialog.findChild<QLabel*>("oPortLbl")->text(), QString("8000"));
    }

private:
    std::unique_ptr<WarningGuard> m_guard;

    void emptyExportDialogOpensAndCloses()
    {
        CExportDlg dialog;
        dialog.show();
        QCOMPARE(dialog.windowTitle(), "Export");
        QCOMPARE(dialog.size(), QSize(638, 361));
        QTest::keyClick(&dialog, Qt::Key_Escape);
        QVERIFY(!dialog.isVisible());
    }
};

QTEST_MAIN(DeviceDialogs)
#include "DeviceDialogs.moc"
