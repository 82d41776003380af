/*
 * Upgrades firmware through the SDK, both on single devices and on channels behind a recorder, and
 * checks the final state and the reported version. A single device takes two steps:
 * KAVRIX_UpgradeDevice prepares it, and KAVRIX_UploadDeviceFirmware is accepted once the status
 * reads ready. KAVRIX_UpgradeDeviceChl starts a whole list of channels with one call. The work
 * goes on after these calls return, so the tests poll status() or the version.
 */
#include "SiteControl.h"
#include "support/SdkLogin.h"

#include <QTemporaryDir>
#include <QtTest>

/// New firmware for devices and for the cameras behind a recorder.
class UpgradeTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        QVERIFY(SiteControl::load());
        // Time on the devices runs 50 times faster: a wait of 600 ms here is 30 seconds there.
        SiteControl::setTimeScale(50);
    }

    void endsAsTheFirmwareDeserves_data()
    {
        QTest::addColumn<QByteArray>("address");
        QTest::addColumn<QByteArray>("firmware");
        QTest::addColumn<int>("state");
        // The header line names the model that the firmware fits and the version it brings. The
        // rows end it with a line break, with nothing, or with further bytes.
        const QByteArray good = "KXFW model=IPC-R4 version=X.5.4.D2\n";
        QTest::newRow("right model") << QByteArray("192.168.61.11") << good << 8;
        QTest::newRow("every model") << QByteArray("192.168.61.15")
                                     << QByteArray("KXFW model=* version=X.5.4.D2") << 8;
        QTest::newRow("model with an addition")
            << QByteArray("192.168.61.16") << QByteArray("KXFW model=IPC-Q4 version=X.5.4.D2\nbytes") << 8;
        QTest::newRow("other model") << QByteArray("192.168.61.15") << good << 10;
        QTest::newRow("no firmware") << QByteArray("192.168.61.11") << QByteArray("PK\x03\x04") << 5;
        // The firmware fits other rows, so the failure has to come from the device.
        QTest::newRow("device that always fails") << QByteArray("192.168.61.21") << good << 5;
    }

    void endsAsTheFirmwareDeserves()
    {
        QFETCH(QByteArray, address);
        QFETCH(QByteArray, firmware);
        QFETCH(int, state);
        const DeviceControl device = SiteControl::device(address);
        // Read before the upgrade, because each end state other than 8 must leave this version in
        // place.
        const QString version = device.version();
        const SdkLogin login(address);
        KAVRIX_UPGRADE_S upgrade{};
        QCOMPARE(KAVRIX_UploadDeviceFirmware(login, file(firmware), &upgrade), 0); // not prepared yet
        KAVRIX_UpgradeDevice(login, 3, &upgrade);
        QTRY_COMPARE(status(login), int(KAVRIX_UPGRADE_READY));
        QCOMPARE(KAVRIX_UploadDeviceFirmware(login, file(firmware), &upgrade), 1);
        QTRY_COMPARE(status(login), state); // on the same login, although the device restarts
        QCOMPARE(device.version(), state == 8 ? QString("X.5.4.D2") : version);
    }

    void whoComesSecondIsRefused()
    {
        // Keeps the upgrade from ending, so that the first login is still writing when the second
        // one tries. Both calls of the second must fail without disturbing the first.
        SiteControl::device("192.168.61.11").setTrait("upgradeEnds", 0);
        const SdkLogin first("192.168.61.11");
        const SdkLogin second("192.168.61.11");
        const QByteArray firmware = file("KXFW model=* version=X.5.4.D2\n");
        KAVRIX_UPGRADE_S upgrade{};
        KAVRIX_UpgradeDevice(first, 3, &upgrade);
        QTRY_COMPARE(status(first), int(KAVRIX_UPGRADE_READY));
        QCOMPARE(KAVRIX_UploadDeviceFirmware(first, firmware, &upgrade), 1);
        QCOMPARE(KAVRIX_UpgradeDevice(second, 3, &upgrade), 0);
        QCOMPARE(KAVRIX_UploadDeviceFirmware(second, firmware, &upgrade), 0);
        QCOMPARE(status(first), int(KAVRIX_UPGRADE_WRITING));
    }

    void channelsFollowOneAnother()
    {
        const SdkLogin login("192.168.61.32");
        KAVRIX_UPGRADE_CHANNELS_S request{};
        request.kind = 3;
        request.channelCount = 2;
        request.channels[0] = 1;
        request.channels[1] = 9; // of another model
        QByteArray path = file("KXFW model=IPC-R4 version=X.5.4.D2\n");
        // This path has backslashes and the one in the second request has slashes; both must lead
        // to the file.
        qstrncpy(request.path, path.replace('/', '\\'), sizeof request.path);
        char result[512] = {};
        QCOMPARE(KAVRIX_UpgradeDeviceChl(login, &request, result), 1);
        QTRY_COMPARE(status(login, 1), int(KAVRIX_UPGRADE_DONE));
        // Each channel has a state of its own: the model that doesn't fit on channel 9 must not
        // stop channel 1.
        QTRY_COMPARE(status(login, 9), int(KAVRIX_UPGRADE_WRONG_MODEL));
        KAVRIX_CHANNEL_BASIC_INFO_S info{};
        QCOMPARE(KAVRIX_GetDevChlBasicInfo(login, 1, &info), 1);
        QCOMPARE(QByteArray(info.version), QByteArray("X.5.4.D2"));
        QCOMPARE(SiteControl::channelUpgrades().first().channels[1], 9);

        // Without channels the request is for the recorder itself, whose state status() reads as
        // channel 0. The file is overwritten here, which is possible because both channels have
        // reached their end above.
        request.channelCount = 0;
        qstrncpy(request.path, file("KXFW model=REC-16 version=X.5.4.D2\n"), sizeof request.path);
        QCOMPARE(KAVRIX_UpgradeDeviceChl(login, &request, result), 1);
        QTRY_COMPARE(SiteControl::device("192.168.61.32").version(), QString("X.5.4.D2"));
        QCOMPARE(status(login), int(KAVRIX_UPGRADE_DONE));
    }

    void aRecorderIsBackAfterItsRestartAlsoWhenNobodyWatchesIt()
    {
        KAVRIX_UPGRADE_CHANNELS_S request{};
        request.kind = 3;
        qstrncpy(request.path, file("KXFW model=REC-8 version=X.5.4.D5\n"), sizeof request.path);
        char result[512] = {};
        // The login is a temporary that ends with this statement, so it doesn't last through the
        // restart.
        QCOMPARE(KAVRIX_UpgradeDeviceChl(SdkLogin("192.168.61.31"), &request, result), 1);
        QTest::qWait(600); // half a minute there
        QVERIFY(SdkLogin("192.168.61.31"));
        QCOMPARE(SiteControl::device("192.168.61.31").version(), QString("X.5.4.D5"));
    }

private:
    // Writes to one fixed name, so each call replaces the content of the one before. The file is
    // closed on return, which puts the content on disk before a caller hands on the path.
    QByteArray file(const QByteArray& content)
    {
        QFile file(m_folder.filePath("firmware.bin"));
        if (!file.open(QIODevice::WriteOnly) || file.write(content) < 0)
            qFatal("No room for test files");
        return file.fileName().toUtf8();
    }
    // A failed query gives -1, which matches no expected state, so the QTRY checks keep polling
    // while a device can't answer.
    static int status(void* login, int channel = 0)
    {
        stUpgradeStatus status{};
        return KAVRIX_GetUpgradeStatus(login, channel, &status) ? status.dwStatus : -1;
    }

    QTemporaryDir m_folder;
};

QTEST_GUILESS_MAIN(UpgradeTest)
#include "Upgrade.moc"
