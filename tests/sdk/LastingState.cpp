/*
 * Checks that changed settings survive a shutdown and a new start of the SDK, and that they stay
 * with the device they belong to. One temporary folder serves three runs: the first changes a
 * password, a record and a recording plan, the second finds them again, and the third starts with
 * a different site. Each run lies between KAVRIX_Init() and KAVRIX_Cleanup().
 */
#include "support/SdkLogin.h"

#include <QFile>
#include <QTemporaryDir>
#include <QtTest>

/// What the site of a program's folder remembers from one start to the next. Uses the SDK as the program
/// does.
class LastingStateTest : public QObject
{
    Q_OBJECT

private slots:
    void changesOutliveTheProgram()
    {
        QTemporaryDir folder;
        QDir(folder.path()).mkdir("simulation");
        QFile site(folder.filePath("simulation/site.json"));
        QVERIFY(site.open(QIODevice::WriteOnly));
        site.write(R"({"devices": [{"address": "10.1.1.1"}, {"address": "10.1.1.2"}]})");
        site.close();
        // The log path is the one hint the SDK gets about the folder: the site is found in
        // "simulation" next to "log". It has to be set before KAVRIX_Init().
        QCOMPARE(KAVRIX_SetLogPath(folder.filePath("log/").toLatin1()), 1);
        QVERIFY(QFile::exists(folder.filePath("log")));

        QCOMPARE(KAVRIX_Init(), 1);
        {
            const SdkLogin login("10.1.1.1");
            QVERIFY(login);
            // The new password comes before the old one in this structure.
            KAVRIX_MODIFY_PASSWORD_S passwords{"admin", "new", "870293", {}};
            QCOMPARE(KAVRIX_ModifyPassword(login, &passwords), 1);
            KAVRIX_VRP_CFG_S record{};
            record.serverPort = 5060;
            QCOMPARE(KAVRIX_SetDevConfig(login, 0, KAVRIX_SET_VRP_CFG, &record, sizeof record), 1);
        }
        QVERIFY(recordPlan("10.1.1.2", KAVRIX_HTTP_WRITE, R"({"Enable": 0})").contains("Succeed"));
        QCOMPARE(KAVRIX_Cleanup(), 1);

        const QString state = folder.filePath("simulation/state.json");
        QVERIFY(QFile::exists(state));
        QVERIFY(!(QFile::permissions(state) & (QFile::ReadGroup | QFile::ReadOther))); // it holds passwords

        QCOMPARE(KAVRIX_Init(), 1);
        // The default password must fail now, which proves that the new one was restored and not
        // merely accepted beside it.
        QVERIFY(!SdkLogin("10.1.1.1"));
        const SdkLogin login("10.1.1.1", 80, "new");
        QVERIFY(login);
        KAVRIX_VRP_CFG_S record{};
        QCOMPARE(KAVRIX_GetDevConfig(login, 0, KAVRIX_GET_VRP_CFG, &record, sizeof record, nullptr), 1);
        QCOMPARE(record.serverPort, 5060u);
        QVERIFY(recordPlan("10.1.1.2", KAVRIX_HTTP_READ, "{}").contains(R"("Enable":0)"));
        KAVRIX_Cleanup();

        // Another site counts its devices from the start again, but they are others.
        QVERIFY(site.open(QIODevice::WriteOnly));
        site.write(R"({"devices": [{"address": "10.1.1.3"}]})");
        site.close();
        KAVRIX_Init();
        QVERIFY(SdkLogin("10.1.1.3"));
        KAVRIX_Cleanup();
    }

private:
    static QByteArray recordPlan(const char* address, int method, const char* body)
    {
        const SdkLogin login(address);
        char* reply = nullptr;
        int32_t length = 0;
        KAVRIX_HttpSendWithWait(login, "/LAPI/V1.0/Channel/0/Plan/WeekPlanStatus/SDStorage", method, body,
                                &reply, &length);
        // Copies the text, so that the reply can be freed before returning.
        const QByteArray text(reply, length);
        KAVRIX_HttpSendDataFree(reply);
        return text;
    }
};

QTEST_GUILESS_MAIN(LastingStateTest)
#include "LastingState.moc"
