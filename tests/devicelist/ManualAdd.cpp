#include "devicelist/CManualAdd.h"

#include "base/Common.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "support/Widgets.h"
#include "widgets/IpWidget.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QtTest>

#include <memory>

class ManualAddTest : public QObject
{
    Q_OBJECT
private:
    std::unique_ptr<ProgramFolder> m_folder;
    std::unique_ptr<CManualAdd> m_dialog;

    /// Empty when the dialog was accepted.
    QStringList pressOk() const
    {
        return messagesDuring([this] { child<QPushButton>(m_dialog.get(), "oSaveBtn")->click(); });
    }
    void fill(const char* port, const char* userName) const
    {
        child<QLineEdit>(m_dialog.get(), "oPortEdt")->setText(port);
        child<QLineEdit>(m_dialog.get(), "oUserEdt")->setText(userName);
        child<QLineEdit>(m_dialog.get(), "oPwdEdt")->setText("secret");
    }

private slots:
    void init()
    {
        m_folder = std::make_unique<ProgramFolder>();
        m_dialog = std::make_unique<CManualAdd>();
        m_dialog->show();
        QVERIFY(QTest::qWaitForWindowActive(m_dialog.get()));
    }
    void cleanup()
    {
        m_dialog.reset();
        m_folder.reset();
    }

    void addsOneDevice_data()
    {
        QTest::addColumn<QString>("ip");
        QTest::addColumn<QByteArray>("port");
        QTest::addColumn<QByteArray>("userName");
        QTest::addColumn<QString>("message");
        const QString address = "Please enter valid IP addresses.";
        QTest::newRow("good") << "10.0.0.7" << QByteArray("8081") << QByteArray("admin") << "";
        QTest::newRow("no address") << "" << QByteArray() << QByteArray() << address;
        QTest::newRow("network address") << "10.0.0.0" << QByteArray("80") << QByteArray("admin") << address;
        QTest::newRow("loopback") << "127.0.0.1" << QByteArray("80") << QByteArray("admin") << address;
        QTest::newRow("multicast") << "224.0.0.1" << QByteArray("80") << QByteArray("admin") << address;
        QTest::newRow("no port") << "10.0.0.7" << QByteArray() << QByteArray() << "The port cannot be empty.";
        QTest::newRow("no user") << "10.0.0.7" << QByteArray("81") << QByteArray()
                                 << "The username cannot be empty.";
        QTest::newRow("port 81") << "10.0.0.7" << QByteArray("81") << QByteArray("admin")
                                 << "The port 81 is disabled.";
    }

    void addsOneDevice()
    {
        QFETCH(QString, ip);
        QFETCH(QByteArray, port);
        QFETCH(QByteArray, userName);
        QFETCH(QString, message);
        child<IpWidget>(m_dialog.get(), "oIpWgt")->setText(ip);
        fill(port, userName);
        const QStringList messages = pressOk();
        if (!message.isEmpty()) {
            QCOMPARE(messages, QStringList("Message: " + message));
            QVERIFY(m_dialog->isVisible());
            QVERIFY(m_dialog->getDevList().isEmpty());
            return;
        }
        QCOMPARE(messages, QStringList());
        QCOMPARE(m_dialog->result(), int(QDialog::Accepted));
        QCOMPARE(m_dialog->getDevList().size(), 1);
        const CUIDeviceBean dev = m_dialog->getDevList()[0];
        QCOMPARE(dev.m_strIp, ip);
        QCOMPARE(dev.m_nPort, 8081);
        QCOMPARE(dev.m_strUserName, QString("admin"));
        QCOMPARE(dev.m_strPassword, QString("secret"));
        QCOMPARE(dev.m_enOperateStatus, qint64(OPERATE_STATUS_IDLE));
        QCOMPARE(dev.m_nLoginState, int(LOGIN_STATE_NEW));
        QCOMPARE(dev.m_enDevTask, int(DEV_TASK_MANUAL_ADD));
        QVERIFY(!m_dialog->isAddOffline());
    }

    void addsABlockOfDevices_data()
    {
        QTest::addColumn<QString>("start");
        QTest::addColumn<QString>("end");
        QTest::addColumn<int>("count");
        QTest::addColumn<QString>("message");
        QTest::newRow("one") << "10.0.0.7"
                             << "10.0.0.7" << 1 << "";
        QTest::newRow("three networks") << "192.168.1.250"
                                        << "192.168.3.2" << 263 << "";
        QTest::newRow("as many as can be") << "10.0.0.1"
                                           << "10.0.39.16" << 9961 << "";
        QTest::newRow("too many") << "10.0.0.1"
                                  << "10.0.39.17" << 0
                                  << "The number of devices to be searched cannot exceed 10000.";
        QTest::newRow("no end") << "10.0.0.1"
                                << "" << 0 << "Please enter valid IP addresses.";
        QTest::newRow("backwards") << "10.0.0.9"
                                   << "10.0.0.8" << 0
                                   << "The end IP address must be greater than the start IP address.";
        QTest::newRow("two networks")
            << "10.1.0.1"
            << "10.2.0.1" << 0 << "The first two segments of the IP address should be the same.";
    }

    void addsABlockOfDevices()
    {
        QFETCH(QString, start);
        QFETCH(QString, end);
        QFETCH(int, count);
        QFETCH(QString, message);
        child<QRadioButton>(m_dialog.get(), "oIpSegRaBtn")->click();
        child<IpWidget>(m_dialog.get(), "oIPStartWgt")->setText(start);
        child<IpWidget>(m_dialog.get(), "oIpEndWgt")->setText(end);
        fill("80", "admin");
        child<QCheckBox>(m_dialog.get(), "oAddIpOfflineCbx")->click();
        QCOMPARE(pressOk(), message.isEmpty() ? QStringList() : QStringList("Message: " + message));
        const QList<CUIDeviceBean> devices = m_dialog->getDevList();
        QCOMPARE(devices.size(), count);
        QVERIFY(m_dialog->isAddOffline());
        QCOMPARE(m_dialog->getAddMode(), 1);
        if (count > 0) {
            QCOMPARE(devices.first().m_strIp, start);
            QCOMPARE(devices.last().m_strIp, end);
        }
        if (count == 263) {
            QCOMPARE(devices[5].m_strIp, QString("192.168.1.255"));
            QCOMPARE(devices[6].m_strIp, QString("192.168.2.1"));
        }
    }

    void canBeFilledInWithTheKeyboard()
    {
        const WarningGuard guard;
        child<QRadioButton>(m_dialog.get(), "oIpSegRaBtn")->click();
        const auto type = [](const char* text) {
            for (; *text; ++text)
                QTest::keyClick(QApplication::focusWidget(), *text);
        };
        type("172.16.5.20");
        QCOMPARE(child<IpWidget>(m_dialog.get(), "oIpEndWgt")->text(false), QString("172.16.5.0"));
        type("\t\t\t\t"); // through the first three boxes of the end
        type("21\t\tadmin\tsecret\r");
        QCOMPARE(m_dialog->result(), int(QDialog::Accepted));
        QCOMPARE(m_dialog->getDevList().size(), 2);
        QCOMPARE(m_dialog->getDevList()[1].m_strIp, QString("172.16.5.21"));
        QCOMPARE(m_dialog->getDevList()[1].m_strPassword, QString("secret"));

        m_dialog->show();
        QTest::keyClick(m_dialog.get(), Qt::Key_Escape);
        QCOMPARE(m_dialog->result(), int(QDialog::Rejected));
    }

    void exportsATemplateAndImportsIt()
    {
        child<QRadioButton>(m_dialog.get(), "oExcelRaBtn")->click();
        QCOMPARE(pressOk(), QStringList("Message: Please select the import file."));

        QDir().mkdir(m_folder->path() + "lists");
        chooseFile(m_folder->path() + "lists/mine",
                   [this] { child<QPushButton>(m_dialog.get(), "oExpBtn")->click(); });
        QVERIFY(m_folder->read("lists/mine.csv").contains("192.168.2.1,80,admin"));
        QCOMPARE(getConfigValue("SearchExportPath").toString(), m_folder->path() + "lists/");

        QPushButton* browse = child<QLineEdit>(m_dialog.get(), "oImportEdt")->findChild<QPushButton*>();
        chooseFile(m_folder->path() + "lists/mine.csv", [=] { browse->click(); });
        QCOMPARE(child<QLineEdit>(m_dialog.get(), "oImportEdt")->text(), m_folder->path() + "lists/mine.csv");
        QCOMPARE(pressOk(), QStringList());
        QCOMPARE(m_dialog->result(), int(QDialog::Accepted));
        QCOMPARE(m_dialog->getDevList().size(), 1);
        QVERIFY(!m_dialog->isAddOffline());
    }

    void importsFiles_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<QString>("message");
        QTest::addColumn<int>("devices");
        QTest::addColumn<int>("refused");
        QTest::addColumn<bool>("offline");
        QTest::newRow("device cache")
            << QByteArray("1\nIP,,,\n10.0.0.1,80,a,b\n10.0.0.0,80,a,b\n") << "" << 1 << 1 << false;
        QTest::newRow("upgrade template")
            << QByteArray("2\nIP,,,\n10.0.0.1,80,M,V\n10.0.0.1_Channel1,80,M,V\n") << "" << 1 << 1 << true;
        QTest::newRow("import template")
            << QByteArray("3\nIP,,,\n10.0.0.1,80,a,b\n10.0.0.2,81,a,b\n") << "" << 1 << 1 << false;
        QTest::newRow("other file") << QByteArray("hello") << "Message: The imported file is invalid." << 0
                                    << 0 << false;
        QTest::newRow("short header")
            << QByteArray("2\nIP\n10.0.0.1,80,a,b\n")
            << "Message: The imported file is invalid. Please download the template and try again." << 0 << 0
            << false;
    }

    void importsFiles()
    {
        QFETCH(QByteArray, content);
        QFETCH(QString, message);
        m_folder->write("first.csv", "2\nIP,,,\n10.0.0.9,80,M,V\n");
        m_folder->write("list.csv", content);
        child<QRadioButton>(m_dialog.get(), "oExcelRaBtn")->click();
        QPushButton* browse = child<QLineEdit>(m_dialog.get(), "oImportEdt")->findChild<QPushButton*>();
        chooseFile(m_folder->path() + "first.csv", [=] { browse->click(); });
        QVERIFY(m_dialog->isAddOffline());

        const QStringList messages = chooseFile(m_folder->path() + "list.csv", [=] { browse->click(); });
        QCOMPARE(messages.join('\n'), message);
        int devices = -1;
        int refused = -1;
        m_dialog->getDevCount(devices, refused);
        QTEST(devices, "devices");
        QTEST(refused, "refused");
        QCOMPARE(m_dialog->getImportDevList().size(), refused);
        QTEST(m_dialog->isAddOffline(), "offline");

        // Without a file the devices of the last one stay, and OK goes by what the field says.
        chooseFile("", [=] { browse->click(); });
        QCOMPARE(m_dialog->getDevList().size(), devices);
        QCOMPARE(pressOk().isEmpty(), message.isEmpty());
    }

    void takesAFileAsItIsWhenOkIsPressed()
    {
        const QByteArray header = "3\nIP,,,\n";
        m_folder->write("list.csv", header + "10.0.0.1,80,admin,old\n");
        child<QRadioButton>(m_dialog.get(), "oExcelRaBtn")->click();
        QPushButton* browse = child<QLineEdit>(m_dialog.get(), "oImportEdt")->findChild<QPushButton*>();
        chooseFile(m_folder->path() + "list.csv", [=] { browse->click(); });
        m_folder->write("list.csv", "Notes\n");
        QCOMPARE(pressOk(), QStringList("Message: The imported file is invalid."));
        chooseFile(m_folder->path() + "list.csv", [=] { browse->click(); });
        m_folder->write("list.csv", header + "10.0.0.1,80,admin,new\n");
        chooseFile(m_folder->path() + "list.csv", [=] { browse->click(); });
        m_folder->write("list.csv", header + "10.0.0.1,80,admin,newest\n");
        QCOMPARE(pressOk(), QStringList());
        QCOMPARE(m_dialog->getDevList().value(0).m_strPassword, "newest");
    }

    void reportsRefusedAddresses()
    {
        m_folder->write("list.csv", "1\nIP,,,\n10.0.0.1,80,a,b\n10.0.0.0,80,a,b\n");
        child<QRadioButton>(m_dialog.get(), "oExcelRaBtn")->click();
        QPushButton* browse = child<QLineEdit>(m_dialog.get(), "oImportEdt")->findChild<QPushButton*>();
        chooseFile(m_folder->path() + "list.csv", [=] { browse->click(); });
        QVERIFY(m_dialog->exportFailureReport());
        const QString report = QDir(m_folder->path()).entryList({"importFailure_*.csv"}).value(0);
        QCOMPARE(m_folder->read(report), "\xEF\xBB\xBFIP,Failure information\n10.0.0.0,Invalid IP Address\n");
    }

    void aRefusedBlockDropsTheImportedDevices()
    {
        m_folder->write("list.csv", "3\nIP,,,\n10.0.0.1,80,a,b\n");
        child<QRadioButton>(m_dialog.get(), "oExcelRaBtn")->click();
        QPushButton* browse = child<QLineEdit>(m_dialog.get(), "oImportEdt")->findChild<QPushButton*>();
        chooseFile(m_folder->path() + "list.csv", [=] { browse->click(); });
        child<QRadioButton>(m_dialog.get(), "oIpSegRaBtn")->click();
        child<IpWidget>(m_dialog.get(), "oIPStartWgt")->setText("10.0.0.9");
        child<IpWidget>(m_dialog.get(), "oIpEndWgt")->setText("10.0.0.8");
        QCOMPARE(pressOk().size(), 1);
        child<QRadioButton>(m_dialog.get(), "oExcelRaBtn")->click();
        QCOMPARE(pressOk(), QStringList("Message: Please select the import file."));
    }
};

QTEST_MAIN(ManualAddTest)
#include "ManualAdd.moc"
