/*
 * Drives the program through one working day with six simulated cameras and checks the outcome in
 * the devices, the window, the exported reports and the files on disk. One Day object carries the
 * state between steps: the running program, the serial numbers read at the first search and the
 * chosen time zone row. The steps run in a fixed order and stop at the first failure, because
 * later ones rely on the addresses, password, project and firmware that earlier ones leave behind.
 */
#include "support/CentreUser.h"
#include "support/SdkLogin.h"
#include "support/SolutionUser.h"
#include "support/SqliteFile.h"
#include "support/Typing.h"
#include "support/UpgradeSettings.h"

namespace
{

const char Site[] = R"({"generate": [{"count": 5, "from": "10.64.0.1", "type": 1, "model": "IPC-R4"}],
    "devices": [{"address": "10.64.0.6", "model": "IPC-R4", "version": "X.5.3.D9"}],
    "solutions": [{"type": "Campus", "name": "Small", "versions": [
        {"version": "V1", "models": [["IPC-R4", "X.5.2.D1", "X.5.4.D2"]]}]}]})";
constexpr int CameraCount = 6;
/// The last camera is new enough for the solution.
constexpr int OutdatedCount = 5;
const QString Project = "Riverside";
const QByteArray Password = "Site#2024";
const QString Zone = "(UTC+05:45)Kathmandu";

QString newAddress(int number)
{
    return QStringLiteral("10.64.5.%1").arg(number);
}

QString finalVersion(int number)
{
    return number <= OutdatedCount ? "X.5.4.D2" : "X.5.3.D9";
}

/// One line for each of the first so many cameras.
template <class Line>
QStringList linesOf(Line line, int count = CameraCount)
{
    QStringList lines;
    for (int number = 1; number <= count; ++number)
        lines << line(number);
    return lines;
}

/// The steps of the day. Each builds on those before it.
class Day
{
public:
    // Has to run first: camera() looks devices up by the serials gathered here, which still
    // identify them once their addresses have changed.
    void findSite()
    {
        hurryUpgrades(CameraCount);
        m_program.start();
        QVERIFY(m_list.seesDevices(CameraCount));
        for (int number = 1; number <= CameraCount; ++number)
            m_serials << SiteControl::device(QStringLiteral("10.64.0.%1").arg(number)).serial();
    }

    void setPasswordsAndAddresses()
    {
        m_list.checkAll();
        // The condition is read from the cameras themselves and holds once all six report the new
        // password.
        QVERIFY(m_list.changePassword(Password, [this] {
            return linesOf([this](int number) { return camera(number).password(); }).count(Password) ==
                   CameraCount;
        }));
        QVERIFY(m_list.changeAddresses(newAddress(1)));
        // Retries for up to a minute, so the cameras may take their new addresses one after
        // another.
        QTRY_COMPARE_WITH_TIMEOUT(linesOf([this](int number) { return camera(number).address(); }),
                                  linesOf(newAddress), 60000);
    }

    void saveProject()
    {
        m_list.checkAll();
        QVERIFY(m_list.save(Project));
        m_list.openProject(Project);
        QVERIFY(m_list.refresh());
    }

    void setTime()
    {
        QVERIFY(m_centre.openForAll());
        QWidget* const dialog = m_centre.dialog();
        chooseEntry(dialog, "oTimeZoneCmb", Zone);
        // The row of the zone in the list is kept, because checkDevices() expects the cameras to
        // report that same number.
        m_zone = child<QComboBox>(dialog, "oTimeZoneCmb")->findText(Zone);
        click(dialog, "On");
        typeInto(dialog, "oAddressEdt", "10.64.5.200");
        click(dialog, "Save");
        QCOMPARE(m_centre.awaitBanner(), "Saved!");
        QVERIFY(m_centre.closeDialog());
    }

    void setEncoding()
    {
        QWidget* const dialog = m_centre.openAdvancedForAll();
        QVERIFY(dialog);
        click(dialog, "Encoding");
        chooseEntry(dialog, "oMainResolutionCmb", "1280*720(720P)");
        typeInto(dialog, "oMainBitEdt", "999");
        click(dialog, "Save");
        QCOMPARE(m_centre.awaitBanner(dialog), "Saved!");
        QVERIFY(m_centre.closeDialog(dialog));
    }

    void upgradeBySolution()
    {
        QVERIFY(m_solution.choosesEverything());
        QVERIFY(m_solution.runs("Download and Upgrade"));
        QCOMPARE(m_solution.count(OPERATE_STATUS_UPGRADE_SUCCEED), OutdatedCount);
    }

    /// The report names the version that a camera had when the device list last asked it.
    void exportReport()
    {
        const auto line = [](int number) {
            return newAddress(number) + ",80,IPC-R4,X.5.1.D1,Upgrade succeeded";
        };
        QCOMPARE(m_solution.exportsReport("report"), linesOf(line, OutdatedCount));
    }

    void restart()
    {
        m_program.restart();
        m_list.openProject(Project);
        QVERIFY(m_list.refresh());
    }

    void checkDevices()
    {
        for (int number = 1; number <= CameraCount; ++number) {
            const DeviceControl device = camera(number);
            QCOMPARE(device.version(), finalVersion(number));
            // A second upgrade of an outdated camera would show as 2 here, and one sent to the
            // sixth camera as 1.
            QCOMPARE(device.calls("KAVRIX_UpgradeDevice"), number <= OutdatedCount ? 1 : 0);

            // Logging in with the new address and password tests both without going through the
            // program's window.
            const SdkLogin login(qPrintable(newAddress(number)), 80, Password);
            ORMIX_MW_SYSTEM_TIME_INFO time{};
            QVERIFY(KAVRIX_GetSystemTimeCfg(login, &time));
            QCOMPARE(int(time.timeZone), m_zone);
            QCOMPARE(QString(device.record<KAVRIX_NTP_CFG_S>(KAVRIX_GET_NTP_CFG).ipAddress), "10.64.5.200");

            const auto main = device.record<KAVRIX_STREAM_CFG_EX_S>(KAVRIX_GET_STREAMCFG_EX, 1).streams[0];
            QCOMPARE(QSize(int(main.width), int(main.height)), QSize(1280, 720));
            QCOMPARE(int(main.bitRate), 999);
        }
    }

    void checkWindow()
    {
        QCOMPARE(m_list.column(CBasicTableModel::IpColumn).keys(), linesOf(newAddress));
        QTRY_COMPARE_WITH_TIMEOUT(m_list.column(CBasicTableModel::VersionColumn).values(),
                                  linesOf(finalVersion), 60000);
        QVERIFY(m_solution.opensPage());
        QCOMPARE(child<QLabel>(m_solution.page(), "oSolutionVerLbl")->text(), "Campus-Small (V1)");
        const auto line = [](int number) {
            return newAddress(number) + ",80,IPC-R4,X.5.4.D2,Upgrade succeeded";
        };
        QCOMPARE(m_solution.exportsReport("next day"), linesOf(line, OutdatedCount));
    }

    void checkDatabase()
    {
        // The program ends first, so the database and the settings are read as it leaves them
        // behind.
        m_program.end();
        SqliteFile database(m_program.folder.path() + "vttv3.db");
        QVERIFY(database.run("SELECT fl_pro_name FROM tbl_project").contains(Project));
        // Camera 6 gives its address, its serial, X.5.3.D9 and 0, joined by bars. The last part is
        // the result of the SQL comparison, which is 1 after a successful upgrade.
        const auto row = [this](int number) {
            return QStringList{newAddress(number), m_serials[number - 1], finalVersion(number),
                               number <= OutdatedCount ? "1" : "0"}
                .join('|');
        };
        const QString query = "SELECT fl_dev_ip, fl_dev_serialnum, fl_dev_version, fl_dev_status = %1 "
                              "FROM tbl_device ORDER BY fl_dev_ip";
        QCOMPARE(database.run(qPrintable(query.arg(OPERATE_STATUS_UPGRADE_SUCCEED))), linesOf(row));
        for (const char* file : {"vttv3.db", "res/config.ini"}) {
            const QByteArray content = m_program.folder.read(file);
            // An empty file holds no password either, so emptiness has to fail as well.
            QVERIFY2(!content.isEmpty() && !content.contains(Password), file);
        }
    }

private:
    DeviceControl camera(int number) const { return SiteControl::deviceWithSerial(m_serials[number - 1]); }

    // Declared before the helpers that are built from it, and therefore destroyed after them.
    RunningProgram m_program{Site};
    const Installer m_list{m_program};
    const CentreUser m_centre{m_program};
    SolutionUser m_solution{m_program};
    QStringList m_serials; ///< in the order of the addresses
    int m_zone = -1;
};

} // namespace

/// An installer takes a new site from its first search to its firmware, and finds it all again after a
/// restart.
class WholeDay : public QObject
{
    Q_OBJECT

private slots:
    void leavesASiteReadyForUse()
    {
        Day day;
        for (const auto step : {&Day::findSite, &Day::setPasswordsAndAddresses, &Day::saveProject,
                                &Day::setTime, &Day::setEncoding, &Day::upgradeBySolution, &Day::exportReport,
                                &Day::restart, &Day::checkDevices, &Day::checkWindow, &Day::checkDatabase}) {
            (day.*step)();
            // QVERIFY and QCOMPARE return just from the step they stand in, so the loop has to ask
            // for a failure before it goes on.
            if (QTest::currentTestFailed())
                return;
        }
    }
};

QTEST_MAIN(WholeDay)
#include "WholeDay.moc"
