#include "WatchedEngine.h"
#include "upgrade/CVersionCheck.h"
#include "upgrade/CloudMessage.h"

static const char site[] = R"({"latestVersions": {"A": "X.6.0.D1", "B": "X.6.0.D2", "C": "X.5.0.D1"}})";

class VersionCheckTest : public QObject
{
    Q_OBJECT

private slots:
    void cleanupTestCase() { KAVRIX_Cleanup(); }

    void requestHasItsItemsInOrder()
    {
        CUIDeviceBean dev = device("A&ö");
        dev.m_strSerialNum = "S1";
        dev.m_strVersion = " X.5 \t";
        dev.m_strUbootVersion = "u ";
        dev.m_strHardwareVersion = "h ";
        const QByteArray head = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<root>\n <t>Update</t>\n"
                                " <sn>S1</sn>\n <dt>A&amp;\xF6</dt>\n";
        const QByteArray tail = " <ev> X.5</ev>\n <uv>u</uv>\n <hv>h</hv>\n</root>\n";
        QCOMPARE(cloudUpdateCheck(dev), head + tail);
        dev.m_strProtoName = "S1JQ";
        QCOMPARE(cloudUpdateCheck(dev), head + " <ct>S1JQ</ct>\n" + tail);
    }

    void channelsWithoutSerialNumberKeepTheirOwnAnswers()
    {
        WatchedEngine run(site);
        run->queryUpgradeSvc();
        SiteControl::inject(Fault("HTTP").takes(0, 10));
        for (int i = 0; i < 30; ++i) {
            CUIDeviceBean dev = device(QChar('A' + i % 3));
            dev.m_enUpgradeStatus = OPERATE_STATUS_CLOUD_EXCEPTION; // from an earlier check
            run->checkUpdate(dev);
        }
        WAIT_FOR(run.checks.size() == 30);
        for (const CUIDeviceBean& dev : run.checks) {
            QVERIFY(dev.m_enUpgradeStatus != OPERATE_STATUS_CLOUD_EXCEPTION);
            QCOMPARE(dev.m_bCheckFlag, dev.m_strModel != "C");
            if (dev.m_bCheckFlag)
                QVERIFY(dev.m_strDownloadUrl.endsWith(dev.m_strModel + '_' + dev.m_strNewVersion + ".zip"));
            else
                QCOMPARE(dev.m_strVersionDesc, "Already the latest");
        }
    }

    void readsTheAnswer_data()
    {
        QTest::addColumn<QByteArray>("items");
        QTest::addColumn<QString>("outcome");
        const QByteArray own = "<t>Update</t><sn>S1</sn><ev>new</ev>";
        QTest::newRow("no flag") << own << "new";
        QTest::newRow("False") << own + "<uf>False</uf>"
                               << "new";
        QTest::newRow("false") << own + "<uf>false</uf>"
                               << "latest";
        QTest::newRow("for another device") << QByteArray("<t>Update</t><sn>S2</sn><ev>new</ev>") << "63";
        QTest::newRow("another kind") << QByteArray("<t>update</t><sn>S1</sn>") << "63";
        QTest::newRow("no XML") << QByteArray("<<") << "63";
    }
    void readsTheAnswer()
    {
        QFETCH(QByteArray, items);
        QFETCH(QString, outcome);
        WatchedEngine run(site);
        SiteControl::inject(Fault("HTTP").replies("<root>" + items + "</root>"));
        CVersionCheck check(outcome == "63" ? 300 : 60000);
        check.queryServer();
        CUIDeviceBean dev = device("A");
        dev.m_strSerialNum = "S1";
        QStringList outcomes;
        check.check(dev, [&](const CUIDeviceBean& answer) {
            outcomes << (answer.m_enUpgradeStatus == 63 ? "63"
                         : answer.m_bCheckFlag          ? answer.m_strNewVersion
                                                        : "latest");
        });
        WAIT_FOR(!outcomes.isEmpty());
        QCOMPARE(outcomes, QStringList(outcome));
    }

    void lateAnswersAreDroppedAndTheNextCheckWorks()
    {
        WatchedEngine run(site);
        CVersionCheck check(1500);
        SiteControl::inject(Fault("HTTP").takes(1e6));
        check.queryServer();
        QList<qint64> statuses;
        const auto note = [&](const CUIDeviceBean& answer) { statuses << answer.m_enUpgradeStatus; };
        for (int i = 0; i < 10; ++i)
            check.check(device("A"), note);
        WAIT_FOR(statuses.size() == 10);
        QCOMPARE(statuses.count(63), 10);

        SiteControl::removeFaults();
        SiteControl::setTimeScale(1e9);
        WAIT_FOR(SiteControl::runningCalls() == 0);
        check.check(device("A"), note);
        WAIT_FOR(statuses.size() > 10);
        QCOMPARE(statuses.mid(10), QList<qint64>{OPERATE_STATUS_NONE});
    }

    void followsTheServerThatTheCloudNames()
    {
        const auto answer = [](const QString& serial) {
            return "<root><t>Query</t><ua>other.example</ua><sn>" + serial.toLatin1() + "</sn></root>";
        };
        QCOMPARE(CCloudAnswer(answer("somebody else")).server(), "");

        WatchedEngine run(site);
        SiteControl::inject(Fault("HTTP").next(1).replies(answer(cloudClientSerial())));
        run->queryUpgradeSvc();
        WAIT_FOR(SiteControl::calls("HTTP") == 1);
        // The stand-in offers packages on the host that it was asked on.
        WAIT_FOR((run->checkUpdate(device("A")),
                  !run.checks.isEmpty() &&
                      run.checks.last().m_strDownloadUrl.startsWith("http://other.example/")));
    }

private:
    static CUIDeviceBean device(const QString& model)
    {
        CUIDeviceBean dev;
        dev.m_strModel = model;
        dev.m_strVersion = "X.5.1.D1";
        return dev;
    }
};

QTEST_GUILESS_MAIN(VersionCheckTest)
#include "VersionCheck.moc"
