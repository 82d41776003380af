#include "support/Installer.h"

/// The program starts for the first time, beside a site with devices of every kind.
class FirstStart : public QObject
{
    Q_OBJECT

private slots:
    void findsTheSiteAndLearnsAPassword()
    {
        RunningProgram program;
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(25));
        for (const CUIDeviceBean& dev : installer.devices())
            QCOMPARE(dev.m_strDevName, SiteControl::device(dev.m_strIp, dev.m_nPort).name());
        QMap<QString, QString> statuses = installer.column(CBasicTableModel::StatusColumn);
        QCOMPARE(statuses.take(CashDesk), QString("Login failed (incorrect username or password)"));
        QCOMPARE(statuses.take("192.168.61.19"), QString("Login failed (request timed out)"));
        QCOMPARE(statuses.values(),
                 QStringList(QVector<QString>(statuses.size(), "Login succeeded").toList()));

        installer.check(CashDesk);
        QVERIFY(installer.operate(
            "Edit",
            [](QWidget* dialog) {
                Installer::fill(dialog, {{"oPwdEdt", "Site#2024"}});
                click(dialog, "OK");
            },
            [&] { return installer.device(CashDesk).m_nLoginState == LOGIN_STATE_ONLINE; }));

        // It goes into the project with the device, though not for everybody to read.
        installer.checkNone();
        QVERIFY(installer.save("Riverside"));
        const qint64 id = installer.device(CashDesk).m_lDevId;
        QCOMPARE(Installer::storedIn("Riverside").value(id).m_strPassword, QString("Site#2024"));
        QVERIFY(!program.folder.read("vttv3.db").contains("Site#2024"));

        program.restart();
        installer.openProject("Riverside");
        QCOMPARE(installer.device(CashDesk).m_nLoginState, int(LOGIN_STATE_NEW));
        installer.press("Refresh");
        QVERIFY(installer.seesDevices(25));
        QCOMPARE(installer.column(CBasicTableModel::StatusColumn).value(CashDesk),
                 QString("Login succeeded"));
    }

private:
    static constexpr const char* CashDesk = "192.168.61.18";
};

QTEST_MAIN(FirstStart)
#include "FirstStart.moc"
