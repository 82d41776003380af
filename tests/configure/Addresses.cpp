#include "SiteControl.h"
#include "support/EngineRun.h"
#include "support/FullDisk.h"
#include "support/WarningGuard.h"

#include <QFile>
#include <QFileInfo>
#include <QTemporaryDir>
#include <QtTest>

#include <csignal>
#include <memory>

using Engine = CCfgCenterThread;

static CBatchEditNetAddrBean rowOf(const CUIDeviceBean& dev, const QString& newAddress)
{
    CBatchEditNetAddrBean row;
    row.m_lDevType = dev.m_lDevType;
    row.m_strOldIp = dev.m_strIp;
    row.m_nPort = dev.m_nPort;
    row.m_strNewIp = newAddress;
    row.m_strSubnetMask = QStringLiteral("255.255.0.0");
    row.m_strGateway = QStringLiteral("192.168.61.254");
    row.m_strUserName = dev.m_strUserName;
    row.m_strPassword = dev.m_strPassword;
    row.m_strSerialNum = dev.m_strSerialNum;
    row.m_strMac = dev.m_strMac;
    return row;
}

class AddressesTest : public QObject
{
    Q_OBJECT
private slots:
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup() { m_guard.reset(); }

    void changesAddressesInABatch_data()
    {
        QTest::addColumn<QString>("device");
        QTest::addColumn<QString>("newAddress");
        QTest::addColumn<bool>("byNetworkCard");
        QTest::addColumn<int>("status");
        QTest::newRow("camera") << "192.168.61.11"
                                << "192.168.61.111" << false << int(OPERATE_STATUS_MODIFY_SUCCEED);
        QTest::newRow("address in use") << "192.168.61.11"
                                        << "192.168.61.12" << false << int(OPERATE_STATUS_MODIFY_IP_CONFLICT);
        QTest::newRow("display controller")
            << "192.168.61.51"
            << "192.168.61.151" << false << int(OPERATE_STATUS_MODIFY_SUCCEED);
        QTest::newRow("display controller, address in use")
            << "192.168.61.51"
            << "192.168.61.12" << false << int(OPERATE_STATUS_MODIFY_FAILED);
        QTest::newRow("camera by its network card, address in use")
            << "192.168.61.11"
            << "192.168.61.12" << true << int(OPERATE_STATUS_MODIFY_FAILED);
    }
    void changesAddressesInABatch()
    {
        QFETCH(QString, device);
        QFETCH(QString, newAddress);
        QFETCH(bool, byNetworkCard);
        QFETCH(int, status);
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn(device);
        CBatchEditNetAddrBean row = rowOf(dev, newAddress);
        // The page has closed it since.
        row.m_lpUserID = dev.m_lpUserID;
        KAVRIX_Logout(dev.m_lpUserID);

        QList<CBatchEditNetAddrBean> rows{row};
        run.call([&](Engine& engine) { engine.onReadyBasicModifyIP(rows, byNetworkCard); });
        QTRY_COMPARE(run.rows.size(), 1);
        QCOMPARE(run.rows.first().m_enStatus, qint64(status));
        if (status == OPERATE_STATUS_MODIFY_SUCCEED) {
            const DeviceControl moved = SiteControl::deviceWithSerial(dev.m_strSerialNum);
            QTRY_COMPARE(moved.address(), newAddress);
            QCOMPARE(moved.subnetMask(), row.m_strSubnetMask);
            QCOMPARE(moved.gateway(), row.m_strGateway);
        }
        QVERIFY(run.leavesNothingOpen());
    }

    void acceptsLongNonAsciiLogins()
    {
        EngineRun run;
        DeviceControl device = SiteControl::device(QStringLiteral("192.168.61.11"));
        device.setPassword(QStringLiteral("Größe und Länge über alles 大门"));
        QList<CBatchEditNetAddrBean> rows{
            rowOf(EngineRun::record(QStringLiteral("192.168.61.11")), QStringLiteral("192.168.61.111"))};
        run.call([&](Engine& engine) { engine.onReadyBasicModifyIP(rows, false); });
        QTRY_COMPARE(run.rows.size(), 1);
        QCOMPARE(run.rows.first().m_enStatus, qint64(OPERATE_STATUS_MODIFY_SUCCEED));
    }

    void aNewRequestReplacesRowsThatStillWait()
    {
        EngineRun run;
        SiteControl::inject(Fault("KAVRIX_ModifyDeviceAddr").takes(4));
        QList<CBatchEditNetAddrBean> first;
        for (int host : {11, 12, 13})
            first.append(rowOf(EngineRun::record(QStringLiteral("192.168.61.%1").arg(host)),
                               QStringLiteral("192.168.61.%1").arg(host + 100)));
        QList<CBatchEditNetAddrBean> second{first.at(1)};
        second.first().m_strNewIp = QStringLiteral("192.168.61.212");
        run.call([&](Engine& engine) {
            engine.onReadyBasicModifyIP(first, false);
            engine.onReadyBasicModifyIP(second, false);
        });
        QTRY_COMPARE(run.rows.size(), 3);
        QMap<QString, qint64> status;
        for (const CBatchEditNetAddrBean& row : qAsConst(run.rows))
            status.insert(row.m_strNewIp, row.m_enStatus);
        const QMap<QString, qint64> expected{
            {QStringLiteral("192.168.61.111"), OPERATE_STATUS_MODIFY_SUCCEED},
            {QStringLiteral("192.168.61.113"), OPERATE_STATUS_MODIFY_FAILED},
            {QStringLiteral("192.168.61.212"), OPERATE_STATUS_MODIFY_SUCCEED}};
        QCOMPARE(status, expected);
        QVERIFY(run.leavesNothingOpen());
    }

    void writesNetworkCards()
    {
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        const DeviceControl device = SiteControl::device(QStringLiteral("192.168.61.11"));
        auto cards = device.record<KAVRIX_NETWORK_CARDS_S>(KAVRIX_GET_NETWORK_CARDS);
        qstrcpy(cards.cards[0].ipAddress, "192.168.61.111");
        auto result = run.carryOut([&](Engine& engine) { engine.onModifyDevIP(&cards, dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_MODIFY_SUCCEED));
        QVERIFY(result.flag);
        QTRY_COMPARE(device.address(), QStringLiteral("192.168.61.111"));
        QCOMPARE(result.dev.m_strIp, device.address());

        dev.m_lpUserID = nullptr;
        result = run.carryOut([&](Engine& engine) { engine.onModifyDevIP(&cards, dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_MODIFY_FAILED));
        QCOMPARE(result.dev.m_nLoginState, int(LOGIN_STATE_FAILED));
        QVERIFY(run.leavesNothingOpen());
    }

    void switchesToDhcp_data()
    {
        QTest::addColumn<int>("refusedCommand");
        QTest::addColumn<int>("status");
        QTest::newRow("accepted") << 0 << int(OPERATE_STATUS_MODIFY_SUCCEED);
        QTest::newRow("not read") << int(KAVRIX_GET_NETWORK_CARDS) << int(OPERATE_STATUS_MODIFY_FAILED);
        QTest::newRow("not written") << int(KAVRIX_SET_NETWORK_CARDS) << int(OPERATE_STATUS_MODIFY_FAILED);
    }
    void switchesToDhcp()
    {
        QFETCH(int, refusedCommand);
        QFETCH(int, status);
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        if (refusedCommand)
            SiteControl::inject(Fault().command(refusedCommand).failsWith(10));
        const auto result = run.carryOut([&](Engine& engine) { engine.slotModifyDHCP(dev); });
        QCOMPARE(run.running.value(0).m_enOperateStatus, qint64(OPERATE_STATUS_MODIFYING));
        QCOMPARE(result.dev.m_enOperateStatus, qint64(status));
        QCOMPARE(result.flag, status == OPERATE_STATUS_MODIFY_SUCCEED);
        SiteControl::removeFaults();
        const auto cards = SiteControl::device(QStringLiteral("192.168.61.11"))
                               .record<KAVRIX_NETWORK_CARDS_S>(KAVRIX_GET_NETWORK_CARDS);
        QCOMPARE(cards.cards[0].addressMode == KAVRIX_ADDRESS_DHCP, result.flag);
        QCOMPARE(SiteControl::openSessions(), 0);
    }

    void readsTheNetworkOfTheFirstDevice()
    {
        EngineRun run;
        QList<CUIDeviceBean> answer;
        connect(run.engine(), &Engine::sigGetCfgInfoFinish, &run,
                [&](QList<CUIDeviceBean>& devs) { answer = devs; });
        QList<CUIDeviceBean> devs{EngineRun::record(QStringLiteral("192.168.61.11")),
                                  EngineRun::record(QStringLiteral("192.168.61.12"))};
        auto result = run.carryOut([&](Engine& engine) { engine.slotGetCfgInfo(devs); });
        QVERIFY(result.flag);
        QTRY_COMPARE(answer.size(), 2);
        QCOMPARE(answer.first().m_strSubnetMask, QStringLiteral("255.255.255.0"));
        QCOMPARE(answer.first().m_strGateway, QStringLiteral("192.168.61.1"));
        QVERIFY(answer.first().m_lpUserID);
        QVERIFY(answer.last() == devs.last());
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), 1);

        answer.clear();
        devs.first().m_strPassword = QStringLiteral("wrong");
        result = run.carryOut([&](Engine& engine) { engine.slotGetCfgInfo(devs); });
        QVERIFY(!result.flag);
        QTRY_COMPARE(answer.size(), 2);
        QCOMPARE(answer.first().m_nLoginState, int(LOGIN_STATE_FAILED));
        QVERIFY(answer.first().m_strGateway.isEmpty());
        QVERIFY(run.leavesNothingOpen());
    }

    void writesTheAddressFile()
    {
        EngineRun run;
        QTemporaryDir folder;
        const QString path = folder.filePath(QStringLiteral("ModifyIP_info.csv"));
        QList<CUIDeviceBean> devs;
        for (int host : {11, 15, 18, 12})
            devs.append(EngineRun::record(QStringLiteral("192.168.61.%1").arg(host)));
        devs[0].m_lDevType = DT_IPC_1;
        devs[0].m_strMac = QStringLiteral("0200C0A83D0B");
        devs[1].m_strMac = QStringLiteral("02:00:c0:a8:3d:0f"); // reports no gateway
        devs[2].m_strPassword = QStringLiteral("Site,2024");    // wrong, but somebody's
        devs[3].m_strIp = QStringLiteral("gate.local"); // not reached and nothing to derive a mask from
        run.call([&](Engine& engine) { engine.slotExportMdfIpConfig(path, devs); });
        QTRY_COMPARE(run.exportEnds.size(), 1);

        QFile file(path);
        QVERIFY(file.open(QIODevice::ReadOnly));
        const QByteArray expected =
            "\xEF\xBB\xBFIP(old),Serial No.,MAC,Device Type,Port,IP(new),Subnet "
            "Mask,Gateway,Username,Password\n"
            "192.168.61.11," +
            devs.at(0).m_strSerialNum.toUtf8() +
            ",02:00:C0:A8:3D:0B,1,80,192.168.61.11,255.255.255.0,192.168.61.1,admin,870293\n"
            "192.168.61.15," +
            devs.at(1).m_strSerialNum.toUtf8() +
            ",02:00:c0:a8:3d:0f,0,80,192.168.61.15,255.255.255.0,192.168.61.1,admin,870293\n"
            "192.168.61.18," +
            devs.at(2).m_strSerialNum.toUtf8() +
            ",,0,80,192.168.61.18,255.255.255.0,192.168.61.1,admin,\"Site,2024\"\n";
        QCOMPARE(file.readAll(), expected);
        QCOMPARE(file.permissions() & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
        QCOMPARE(run.exportEnds.first().first,
                 QStringLiteral("Completed. 3 device(s) succeeded, 1 device(s) failed."));
        QCOMPARE(run.exportEnds.first().second, ULONG(EXPORT_END_ERROR));
        QList<qint64> status;
        for (const EngineRun::Result& result : qAsConst(run.results))
            status.append(result.dev.m_enOperateStatus);
        QCOMPARE(status, (QList<qint64>{OPERATE_STATUS_EXPORT_SUCCEED, OPERATE_STATUS_EXPORT_SUCCEED,
                                        OPERATE_STATUS_EXPORT_SUCCEED, OPERATE_STATUS_EXPORT_FAILED}));
        QVERIFY(run.leavesNothingOpen());
    }

    void saysWhenAFileIsNotWhole_data()
    {
        QTest::addColumn<bool>("folderExists");
        QTest::newRow("no such folder") << false;
        QTest::newRow("disk full") << true;
    }
    void saysWhenAFileIsNotWhole()
    {
        QFETCH(bool, folderExists);
        EngineRun run;
        QTemporaryDir folder;
        const QString path =
            folder.filePath(folderExists ? QStringLiteral("list.csv") : QStringLiteral("no/list.csv"));
        QList<CUIDeviceBean> devs{EngineRun::record(QStringLiteral("192.168.61.11"))};
        {
            const FullDisk disk;
            run.call([&](Engine& engine) { engine.slotExportMdfIpConfig(path, devs); });
            QTRY_COMPARE(run.exportEnds.size(), 1);
        }
        QCOMPARE(run.exportEnds.first().first, QStringLiteral("Unable to export."));
        QCOMPARE(run.exportEnds.first().second, ULONG(2));
        QVERIFY(!QFileInfo::exists(path));
    }

    void movesNoOtherDeviceThanTheListedOne()
    {
        EngineRun run;
        CUIDeviceBean dev = EngineRun::record(QStringLiteral("192.168.61.51"));
        dev.m_lDevType = DT_DISPLAY_201;
        dev.m_strSerialNum = QStringLiteral("Elsewhere");
        QList<CBatchEditNetAddrBean> rows{rowOf(dev, QStringLiteral("192.168.61.151"))};
        run.call([&](Engine& engine) { engine.onReadyBasicModifyIP(rows, false); });
        QTRY_COMPARE(run.rows.size(), 1);
        QCOMPARE(run.rows.first().m_enStatus, qint64(OPERATE_STATUS_MODIFY_FAILED));
        QCOMPARE(SiteControl::calls("KAVRIX_SetDevConfig"), 0);
        QVERIFY(run.leavesNothingOpen());
    }

    void takesADisplayControllerOffDhcp()
    {
        EngineRun run;
        DeviceControl wall = SiteControl::device("192.168.61.51");
        auto cards = wall.record<KAVRIX_NETWORK_CARDS_S>(KAVRIX_GET_NETWORK_CARDS);
        cards.cards[0].addressMode = KAVRIX_ADDRESS_DHCP;
        wall.setRecord(KAVRIX_GET_NETWORK_CARDS, -1, cards);
        SiteControl::inject(Fault("KAVRIX_ModifyDeviceAddr").failsWith(10));
        CBatchEditNetAddrBean row;
        row.m_lDevType = DT_DISPLAY_201;
        row.m_strOldIp = wall.address();
        row.m_nPort = 80;
        row.m_strUserName = wall.userName();
        row.m_strPassword = wall.password();
        row.m_strNewIp = "192.168.61.151";
        row.m_strSubnetMask = "255.255.255.0";
        row.m_strGateway = "192.168.61.1";
        QList<CBatchEditNetAddrBean> rows{row};
        run.call([&](CCfgCenterThread& engine) { engine.onReadyBasicModifyIP(rows, false); });
        QTRY_COMPARE(run.rows.size(), 1);
        QCOMPARE(run.rows[0].m_enStatus, qint64(OPERATE_STATUS_MODIFY_SUCCEED));
        QTRY_COMPARE(wall.address(), "192.168.61.151");
    }

private:
    std::unique_ptr<WarningGuard> m_guard;
};

QTEST_GUILESS_MAIN(AddressesTest)
#include "Addresses.moc"
