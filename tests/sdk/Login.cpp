/*
 * Tests the life of a login: checking of credentials, handles, errors per thread, and what happens
 * to calls that are still running when their login or the whole SDK ends. Most tests go through
 * the static login() and compare its handle or KAVRIX_GetLastError(). The two tests about
 * interrupted calls share timeToEnd(), which blocks a second thread in the SDK and ends it from
 * outside, and shortest(), which repeats that. Handles are often left open, because init() loads
 * the site again and starts with no sessions.
 */
#include "KavrixSDK.h"
#include "SiteControl.h"

#include <QElapsedTimer>
#include <QtTest>

#include <algorithm>
#include <set>
#include <thread>

class LoginTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { QVERIFY(SiteControl::load()); }

    void credentialsAreChecked_data();
    void credentialsAreChecked();
    void nobodyAtTheAddressTimesOut();
    void handlesAreNeverGivenOutTwice();
    void aClosedHandleGivesItsError();
    void errorsBelongToTheirThread();
    void logoutEndsARunningCall();
    void cleanupEndsLoginsAndCalls();
    void aNewPasswordCountsForTheNextLogin();
    void aNewNameShowsInTheIdentity();
};

static void* login(const char* address, int port = 80, const char* user = "admin",
                   const char* password = "870293")
{
    // Both structures start zeroed, and qstrncpy() cuts texts that are too long and always
    // terminates them. The result is null when the login fails.
    KAVRIX_LOGIN_S record{};
    KAVRIX_LOGIN_RESULT_S result{};
    qstrncpy(record.address, address, sizeof record.address);
    record.port = port;
    qstrncpy(record.userName, user, sizeof record.userName);
    qstrncpy(record.password, password, sizeof record.password);
    return KAVRIX_Login_V30(&record, &result);
}

void LoginTest::credentialsAreChecked_data()
{
    QTest::addColumn<QByteArray>("user");
    QTest::addColumn<QByteArray>("password");
    QTest::addColumn<int>("error");
    // This device has a password of its own, so the one that login() uses by default is wrong
    // here. The row "other case" differs from the right one in the user name alone.
    QTest::newRow("right") << QByteArray("admin") << QByteArray("Site#2024") << 0;
    QTest::newRow("factory password") << QByteArray("admin") << QByteArray("870293") << 1;
    QTest::newRow("other case") << QByteArray("Admin") << QByteArray("Site#2024") << 1;
    QTest::newRow("empty") << QByteArray() << QByteArray() << 1;
}

void LoginTest::credentialsAreChecked()
{
    QFETCH(QByteArray, user);
    QFETCH(QByteArray, password);
    QFETCH(int, error);

    void* const handle = login("192.168.61.18", 80, user, password);
    QCOMPARE(handle != nullptr, error == 0);
    if (error)
        QCOMPARE(KAVRIX_GetLastError(), error);
    // A refused login must not leave a session behind on the device.
    QCOMPARE(SiteControl::device("192.168.61.18").openSessions(), error ? 0 : 1);
}

void LoginTest::nobodyAtTheAddressTimesOut()
{
    SiteControl::setTimeScale(100);
    QVERIFY(!login("192.168.61.250"));
    QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_TIMEOUT));
    // A device that exists but is asked on the wrong port looks the same as an empty address.
    QVERIFY(!login("192.168.61.11", 81));
    QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_TIMEOUT));
}

void LoginTest::handlesAreNeverGivenOutTwice()
{
    SiteControl::setTimeScale(100);
    std::set<void*> handles;
    for (int i = 0; i < 50; ++i) {
        void* const handle = login("192.168.61.11");
        // Small numbers are no handles; aClosedHandleGivesItsError() uses 0xffff as an invalid
        // one.
        QVERIFY(quintptr(handle) > 0xffff);
        // Closed handles stay in the set, so a value that comes back after its logout is noticed
        // as well.
        QVERIFY(handles.insert(handle).second);
        QCOMPARE(KAVRIX_Logout(handle), 1);
    }
}

void LoginTest::aClosedHandleGivesItsError()
{
    KAVRIX_DEVICE_INFO_S info{};
    void* const handle = login("192.168.61.11");
    QCOMPARE(KAVRIX_GetDeviceInfo(handle, &info), 1);
    QCOMPARE(info.type, 1);
    QCOMPARE(KAVRIX_Logout(handle), 1);

    // A closed handle, a null one and one that never existed are told apart neither by the error
    // nor by the result. A second logout also returns 0.
    for (void* closed : {handle, static_cast<void*>(nullptr), reinterpret_cast<void*>(0xffff)}) {
        QCOMPARE(KAVRIX_GetDeviceInfo(closed, &info), 0);
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_HANDLE));
        QCOMPARE(KAVRIX_Logout(closed), 0);
    }
}

void LoginTest::errorsBelongToTheirThread()
{
    QVERIFY(!login("192.168.61.11", 80, "admin", "wrong"));
    void* const handle = login("192.168.61.11");
    QVERIFY(handle);
    QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_CREDENTIALS)); // a success leaves it

    // Starts at -1, so that the 0 can only come from the new thread, which has had no error yet.
    int other = -1;
    std::thread([&other] { other = KAVRIX_GetLastError(); }).join();
    QCOMPARE(other, 0);
}

/// Ends what blocks a thread and says how long the thread took to return; -1 when it returned success.
template <class Call, class End>
static qint64 timeToEnd(const char* function, Call call, End end)
{
    // Has to be counted before the thread starts. Otherwise the call could already be included,
    // and the loop below would wait for another one forever.
    const int before = SiteControl::calls(function);
    int result = 1;
    std::thread caller([&] { result = call(); });
    // Waits until the call has entered the SDK, so that end() meets a running call and the time
    // covers nothing but the return.
    while (SiteControl::calls(function) == before)
        std::this_thread::yield();
    QElapsedTimer timer;
    timer.start();
    end();
    caller.join();
    return result == 0 ? timer.elapsed() : -1;
}

/// The best of a few tries, as other programs may take the processor meanwhile.
template <class Try>
static qint64 shortest(Try attempt)
{
    qint64 best = attempt();
    // Stops at the first try under 100 ms. A -1 stops it too and is kept, so an unexpected success
    // isn't hidden by further tries: 140 and then 60 gives 60, 140 and then -1 gives -1.
    for (int i = 0; i < 10 && best >= 100; ++i)
        best = std::min(best, attempt());
    return best;
}

void LoginTest::logoutEndsARunningCall()
{
    // Not limited to a number of calls, so that it blocks every try of shortest().
    SiteControl::inject(Fault("KAVRIX_GetDeviceInfo").timesOut());
    const qint64 time = shortest([] {
        void* const handle = login("192.168.61.11");
        KAVRIX_DEVICE_INFO_S info{};
        return timeToEnd(
            "KAVRIX_GetDeviceInfo", [&] { return KAVRIX_GetDeviceInfo(handle, &info); },
            [&] { KAVRIX_Logout(handle); });
    });
    QVERIFY2(time >= 0 && time < 100, qPrintable(QString::number(time)));
    QCOMPARE(SiteControl::openSessions(), 0);
}

void LoginTest::cleanupEndsLoginsAndCalls()
{
    const qint64 time = shortest([] {
        // The try before ended with KAVRIX_Cleanup(), so each one needs a new start.
        KAVRIX_Init();
        return timeToEnd(
            "KAVRIX_Login_V30", [] { return login("192.168.61.19") != nullptr; }, [] { KAVRIX_Cleanup(); });
    });
    QVERIFY2(time >= 0 && time < 100, qPrintable(QString::number(time)));
    // After the cleanup even a good login fails until KAVRIX_Init() is called, which also leaves
    // the SDK ready for the tests that follow.
    QVERIFY(!login("192.168.61.11"));
    KAVRIX_Init();
    QVERIFY(login("192.168.61.11"));
}

void LoginTest::aNewPasswordCountsForTheNextLogin()
{
    void* const handle = login("192.168.61.11");
    KAVRIX_MODIFY_PASSWORD_S passwords{};
    qstrncpy(passwords.userName, "admin", sizeof passwords.userName);
    qstrncpy(passwords.oldPassword, "wrong", sizeof passwords.oldPassword);
    qstrncpy(passwords.newPassword, "Gräfin", sizeof passwords.newPassword);
    // The old password is checked although the session is already logged in, and gives the same
    // error as a bad login.
    QCOMPARE(KAVRIX_ModifyPassword(handle, &passwords), 0);
    QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_CREDENTIALS));

    qstrncpy(passwords.oldPassword, "870293", sizeof passwords.oldPassword);
    QCOMPARE(KAVRIX_ModifyPassword(handle, &passwords), 1);
    QVERIFY(!login("192.168.61.11"));
    QVERIFY(login("192.168.61.11", 80, "admin", "Gräfin"));
    // Passwords are compared as bytes: ä is C3 A4 in UTF-8 and E4 in Latin-1. The literal is split
    // because the f after \xe4 would be read as another hex digit.
    QVERIFY(!login("192.168.61.11", 80, "admin",
                   "Gr\xe4"
                   "fin")); // the same text in Latin-1
    KAVRIX_DEVICE_INFO_S info{};
    QCOMPARE(KAVRIX_GetDeviceInfo(handle, &info), 1); // the session lives on
}

void LoginTest::aNewNameShowsInTheIdentity()
{
    void* const handle = login("192.168.61.11");
    QCOMPARE(KAVRIX_ModifyDeviceName(handle, "北 Gate"), 1);
    KAVRIX_DEVICE_IDENTITY_S identity{};
    QCOMPARE(KAVRIX_GetDevConfig(handle, 0, KAVRIX_GET_DEVICE_IDENTITY, &identity, sizeof identity, nullptr),
             1);
    QCOMPARE(QString(identity.name), QString("北 Gate"));
    QCOMPARE(QString(identity.mac), QString("02:00:C0:A8:3D:0B"));
    // A name that is too long is refused, not cut.
    QCOMPARE(KAVRIX_ModifyDeviceName(handle, QByteArray(64, 'a')), 0);
}

QTEST_GUILESS_MAIN(LoginTest)
#include "Login.moc"
