/*
 * Takes simulated devices through restarts, resets, new addresses and ports, a dropout and a
 * formatting, and checks which logins and settings survive. SdkLogin and the SDK calls go the way
 * a program goes, while DeviceControl looks at the device itself and needs no login. Several
 * changes take effect only after a while, so the tests raise the time scale and poll with the QTRY
 * macros. Where a state in between is to be seen, the scale is raised only after that state has
 * been checked.
 */
#include "SiteControl.h"
#include "support/SdkLogin.h"

#include <QElapsedTimer>
#include <QTemporaryDir>
#include <QtTest>

#include <thread>

/// Devices that restart, are reset, move to other addresses and outlive the program.
class DeviceLifeTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { QVERIFY(SiteControl::load()); }

    // Two sessions are open when the device restarts. While it is away a new login times out, but
    // the session that exists already reports that it is lost, and it stays lost once the device
    // answers again.
    void aRestartLosesTheSessions()
    {
        SdkLogin login;
        SdkLogin other;
        QCOMPARE(KAVRIX_ModifyDeviceName(login, "Kept"), 1);
        QCOMPARE(KAVRIX_Reboot(login), 1);

        QVERIFY(!SdkLogin());
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_TIMEOUT));
        KAVRIX_DEVICE_INFO_S info{};
        QCOMPARE(KAVRIX_GetDeviceInfo(other, &info), 0);
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_SESSION_LOST));

        // Not raised sooner, or the device could be back before the checks above have seen it
        // away.
        SiteControl::setTimeScale(100);
        QTRY_VERIFY(SdkLogin());
        QCOMPARE(KAVRIX_GetDeviceInfo(other, &info), 0);
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_SESSION_LOST));
        QCOMPARE(SiteControl::device("192.168.61.11").name(), QString("Kept"));
        // A lost session still has to be logged out, and that succeeds; the count of open sessions
        // must be zero afterwards.
        QCOMPARE(other.logout(), 1);
        QCOMPARE(login.logout(), 1);
        QCOMPARE(SiteControl::openSessions(), 0);
    }

    void aResetGoesSoFar_data()
    {
        QTest::addColumn<int>("mode");
        QTest::addColumn<QString>("address");
        QTest::addColumn<int>("port");
        QTest::addColumn<QString>("password");
        QTest::newRow("settings") << 0 << "192.168.61.99" << 88 << "Site#2024";
        QTest::newRow("factory") << 1 << "192.168.61.18" << 80 << "870293";
    }

    // Mode 0 keeps address, port and password and puts back other settings such as the motion
    // grid. Mode 1 returns the address, port and password to factory values as well.
    void aResetGoesSoFar()
    {
        QFETCH(int, mode);
        SiteControl::setTimeScale(100);
        const DeviceControl device = SiteControl::device("192.168.61.18");
        const QByteArray usualGrid = device.record(KAVRIX_GET_MOTION_GRID);
        const SdkLogin login("192.168.61.18", 80, "Site#2024");
        // Port, grid and address are all moved away from their first values before the reset,
        // since otherwise a value that was kept would look like one that was restored.
        KAVRIX_DEVICE_PORT_S ports{88, 443, {}};
        QCOMPARE(KAVRIX_SetDevConfig(login, 0, KAVRIX_SET_DEVICE_PORT, &ports, sizeof ports), 1);
        KAVRIX_MOTION_GRID_S grid{};
        QCOMPARE(KAVRIX_SetDevConfig(login, 1, KAVRIX_SET_MOTION_GRID, &grid, sizeof grid), 1);
        QCOMPARE(modifyAddress(device, "192.168.61.99", "Site#2024"), 1);
        QTRY_COMPARE(device.address(), QString("192.168.61.99"));

        // The login was made at the old address and port and must still serve after the move.
        QCOMPARE(KAVRIX_RestoreConfig_V30(login, mode), 1);
        QTEST(device.address(), "address");
        QTEST(device.port(), "port");
        QTEST(device.password(), "password");
        QVERIFY(device.record(KAVRIX_GET_MOTION_GRID) == usualGrid);
        // Counts over the whole test: the port change, the new address and the reset together come
        // to two starts.
        QCOMPARE(device.starts(), 2);
    }

    void aNewAddressHoldsAlone()
    {
        const SdkLogin login;
        const DeviceControl device = SiteControl::device("192.168.61.11");
        QCOMPARE(modifyAddress(device, "192.168.61.99", "wrong"), 0);
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_CREDENTIALS));
        QCOMPARE(modifyAddress(device, "192.168.61.12"), 0);
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_ADDRESS_IN_USE));
        QCOMPARE(modifyAddress(device, "192.168.61.99"), 1);
        // Promised already, although the device is still on its way.
        QCOMPARE(modifyAddress(SiteControl::device("192.168.61.12"), "192.168.61.99"), 0);
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_ADDRESS_IN_USE));

        // Raised only after the second device was refused, because that check needs the first one
        // to be still on its way.
        SiteControl::setTimeScale(100);
        QTRY_VERIFY(SdkLogin("192.168.61.99"));
        QVERIFY(!SdkLogin("192.168.61.11"));
        KAVRIX_NETWORK_INFO_S network{};
        // The old login follows the device to its new address. The gateway read here is the one
        // modifyAddress() sent along.
        QCOMPARE(KAVRIX_GetDevConfig(login, 0, KAVRIX_GET_NETWORK_INFO, &network, sizeof network, nullptr),
                 1);
        QCOMPARE(QByteArray(network.gateway), QByteArray("192.168.61.254"));
    }

    // These devices refuse the change by serial number that modifyAddress() asks for. Their
    // address is part of the network card record, which is read, altered and written back as a
    // whole.
    void displayControllersMoveWithTheirCard()
    {
        const DeviceControl device = SiteControl::device("192.168.61.51");
        SiteControl::setTimeScale(100);
        QCOMPARE(modifyAddress(device, "192.168.61.99"), 0);

        const SdkLogin login("192.168.61.51");
        auto cards = device.record<KAVRIX_NETWORK_CARDS_S>(KAVRIX_GET_NETWORK_CARDS);
        QCOMPARE(QByteArray(cards.cards[0].ipAddress), QByteArray("192.168.61.51"));
        qstrncpy(cards.cards[0].ipAddress, "192.168.61.52", 16);
        QCOMPARE(KAVRIX_SetDevConfig(login, 0, KAVRIX_SET_NETWORK_CARDS, &cards, sizeof cards), 0);
        qstrncpy(cards.cards[0].ipAddress, "192.168.61.99", 16);
        QCOMPARE(KAVRIX_SetDevConfig(login, 0, KAVRIX_SET_NETWORK_CARDS, &cards, sizeof cards), 1);
        QTRY_COMPARE(device.address(), QString("192.168.61.99"));
    }

    void aNewPortHoldsForLogins()
    {
        SiteControl::setTimeScale(100);
        const SdkLogin login;
        KAVRIX_DEVICE_PORT_S ports{8000, 443, {}};
        QCOMPARE(KAVRIX_SetDevConfig(login, -1, KAVRIX_SET_DEVICE_PORT, &ports, sizeof ports), 1);
        QVERIFY(SdkLogin("192.168.61.11", 8000));
        QVERIFY(!SdkLogin("192.168.61.11", 80));
        // The neighbour behind the same address has the port already.
        const SdkLogin neighbour("192.168.61.20", 8081);
        ports.httpPort = 80;
        QCOMPARE(KAVRIX_SetDevConfig(neighbour, -1, KAVRIX_SET_DEVICE_PORT, &ports, sizeof ports), 0);
    }

    void aDroppedDeviceComesBack()
    {
        SiteControl::setTimeScale(100);
        const SdkLogin login;
        // next(1) limits the fault to one call, so the polling below reaches the device itself and
        // succeeds as soon as it is back. Unlike after a restart, the session survives.
        SiteControl::inject(Fault("KAVRIX_GetDeviceInfo").of("192.168.61.11").next(1).dropsDevice(60));
        KAVRIX_DEVICE_INFO_S info{};
        QCOMPARE(KAVRIX_GetDeviceInfo(login, &info), 0);
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_TIMEOUT));
        QTRY_COMPARE(KAVRIX_GetDeviceInfo(login, &info), 1); // with the same login
    }

    void aCardIsFormatted()
    {
        const SdkLogin login;
        const DeviceControl device = SiteControl::device("192.168.61.11");
        KAVRIX_CONTAINER_INFO_S container{1, 7, {}};
        const KAVRIX_FORMAT_CONTAINER_INFO_S request{1, 0, &container, {}};
        QCOMPARE(KAVRIX_FormatContainers(login, &request), 1);
        // Status 2 is seen while the formatting runs and 3 when it is done. The scale is raised in
        // between so that the first can be caught.
        QCOMPARE(device.record<KAVRIX_STORAGE_INFO_S>(KAVRIX_GET_STORAGE_INFO).status, 2);
        SiteControl::setTimeScale(100);
        QTRY_COMPARE(device.record<KAVRIX_STORAGE_INFO_S>(KAVRIX_GET_STORAGE_INFO).status, 3);
        const auto storage = device.record<KAVRIX_STORAGE_INFO_S>(KAVRIX_GET_STORAGE_INFO);
        QCOMPARE(storage.remainMB, storage.totalMB);
        QCOMPARE(KAVRIX_FormatContainers(SdkLogin("192.168.61.15"), &request), 0); // no card
    }

private:
    // Needs no login: the record names the device by its serial number and carries user and
    // password itself. It starts zeroed, and qstrncpy() cuts text that is too long and still
    // terminates it. The result is the SDK's own, 1 or 0, so the caller can ask
    // KAVRIX_GetLastError() next.
    static int modifyAddress(const DeviceControl& device, const char* address,
                             const char* password = "870293")
    {
        KAVRIX_MODIFY_ADDRESS_S record{};
        qstrncpy(record.userName, "admin", sizeof record.userName);
        qstrncpy(record.password, password, sizeof record.password);
        qstrncpy(record.address, address, sizeof record.address);
        qstrncpy(record.gateway, "192.168.61.254", sizeof record.gateway);
        qstrncpy(record.subnetMask, "255.255.0.0", sizeof record.subnetMask);
        qstrncpy(record.serial, device.serial().toUtf8(), sizeof record.serial);
        return KAVRIX_ModifyDeviceAddr(&record);
    }
};

QTEST_GUILESS_MAIN(DeviceLifeTest)
#include "DeviceLife.moc"
