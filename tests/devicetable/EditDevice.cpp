#include "devicetable/CEditDevInfo.h"

#include "support/ModalAnswers.h"
#include "widgets/IpWidget.h"

#include <QLineEdit>
#include <QPushButton>
#include <QtTest>

class EditDeviceTest : public QObject
{
    Q_OBJECT
private slots:
    void checksItsInput_data()
    {
        QTest::addColumn<bool>("withAddress");
        QTest::addColumn<QString>("ip");
        QTest::addColumn<QString>("port");
        QTest::addColumn<QString>("userName");
        QTest::addColumn<QString>("message");
        QTest::newRow("login only") << false << ""
                                    << "80"
                                    << "admin"
                                    << "";
        QTest::newRow("login without user") << false << ""
                                            << "80"
                                            << ""
                                            << "The username cannot be empty.";
        QTest::newRow("all") << true << "10.0.0.7"
                             << "8081"
                             << "admin"
                             << "";
        QTest::newRow("zeros") << true << "0.0.0.0"
                               << ""
                               << ""
                               << "Please enter valid IP addresses.";
        QTest::newRow("no port") << true << "10.0.0.7"
                                 << ""
                                 << ""
                                 << "The port cannot be empty.";
        QTest::newRow("no user") << true << "10.0.0.7"
                                 << "81"
                                 << ""
                                 << "The username cannot be empty.";
        QTest::newRow("port 81") << true << "10.0.0.7"
                                 << "81"
                                 << "admin"
                                 << "The port 81 is disabled.";
    }

    void checksItsInput()
    {
        QFETCH(bool, withAddress);
        QFETCH(QString, ip);
        QFETCH(QString, port);
        QFETCH(QString, userName);
        QFETCH(QString, message);
        CEditDevInfo dialog(withAddress);
        dialog.setUserInfo(userName, "");
        dialog.findChild<IpWidget*>("oIpWgt")->setText(ip);
        dialog.findChild<QLineEdit*>("oPortEdt")->setText(port);
        dialog.show();
        QCOMPARE(dialog.findChild<QLineEdit*>("oPortEdt")->isVisible(), withAddress);
        const QStringList messages =
            messagesDuring([&] { dialog.findChild<QPushButton*>("oSaveBtn")->click(); });
        QCOMPARE(messages, message.isEmpty() ? QStringList() : QStringList("Message: " + message));
        QCOMPARE(dialog.isVisible(), !message.isEmpty());
        QCOMPARE(dialog.result(), int(message.isEmpty() ? QDialog::Accepted : QDialog::Rejected));

        stLoginInfo info;
        dialog.getDevInfo(info);
        QCOMPARE(info.m_strIp, ip == "0.0.0.0" ? QString() : ip);
        QCOMPARE(info.m_unPort, port.toUInt());
        QCOMPARE(info.m_strUserName, userName);
    }
};

QTEST_MAIN(EditDeviceTest)
#include "EditDevice.moc"
