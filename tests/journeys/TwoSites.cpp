/*
 * Checks that projects for sites with the same camera addresses do not mix up their devices or
 * passwords. The helpers derive the serial numbers, hardware addresses and passwords of a site
 * from the project's name, so a device or password that ends up in the wrong project shows up as a
 * wrong line. travel() swaps the simulated site under the running program, logsIn() then refreshes
 * the list, and summary() turns listed or stored devices into lines that are compared with
 * camerasOf().
 */
#include "projects/CProjectTableView.h"
#include "support/Eventually.h"
#include "support/Installer.h"
#include "support/Mouse.h"
#include "support/Typing.h"

#include <QCheckBox>
#include <QRadioButton>

namespace
{

// Has to stay below 10: siteOf() leaves one digit for the number in the hardware address, and the
// lines of camerasOf() are in sorted order only while the numbers have one digit.
constexpr int CameraCount = 3;
// Has none of the cameras' addresses, so at the office they can only be added offline.
const QString Office = R"({"devices": [{"address": "10.99.0.1", "local": false}]})";

/// Cameras at the same addresses as those of any other site, with the password of the factory.
QString siteOf(const QString& project)
{
    QStringList cameras;
    // Five letters give ten hex digits, and the zero and the number complete the twelve: camera 1
    // of "Harbour" gets 486172626F01. Names of projects must therefore differ within their first
    // five letters.
    const QString maker = project.toUtf8().left(5).toHex().toUpper() + '0';
    for (int number = 1; number <= CameraCount; ++number)
        cameras << QStringLiteral(R"({"address": "10.64.0.%1", "serial": "%2%1", "mac": "%3%1"})")
                       .arg(QString::number(number), project, maker);
    return QStringLiteral(R"({"devices": [%1]})").arg(cameras.join(','));
}

QString passwordOf(const QString& project)
{
    return project + "#2024";
}

// Builds the expected lines in the form of summary(): address, serial number and password,
// separated by spaces.
QStringList camerasOf(const QString& project)
{
    QStringList cameras;
    for (int number = 1; number <= CameraCount; ++number)
        cameras << QStringLiteral("10.64.0.%1 %2%1 %3")
                       .arg(QString::number(number), project, passwordOf(project));
    return cameras;
}

QStringList summary(const QMap<qint64, CUIDeviceBean>& devices)
{
    QStringList lines;
    for (const CUIDeviceBean& dev : devices)
        lines << QStringList{dev.m_strIp, dev.m_strSerialNum, dev.m_strPassword}.join(' ');
    // The map is ordered by its keys, which need not follow the addresses, so the lines are sorted
    // before they are compared.
    lines.sort();
    return lines;
}

} // namespace

/// An installer prepares two sites at the office, which have the same addresses, and then visits them.
class TwoSites : public QObject
{
    Q_OBJECT

private slots:
    void keepTheirOwnDevicesAndPasswords_data()
    {
        QTest::addColumn<bool>("restarts");
        QTest::newRow("the program stays open") << false;
        QTest::newRow("a new start at each site") << true;
    }
    // The first loop prepares both projects at the office, the second visits each site and changes
    // its passwords, and the third goes back to see that the later visit has not altered the
    // earlier project.
    void keepTheirOwnDevicesAndPasswords()
    {
        QFETCH(bool, restarts);
        const QStringList projects{"Harbour", "Riverside"};
        RunningProgram program(Office);
        program.start();
        const Installer installer(program);
        for (const QString& project : projects) {
            addProject(program, project);
            addOffline(program);
            QTRY_COMPARE(installer.devices().size(), CameraCount);
        }

        for (const QString& project : projects) {
            travel(siteOf(project));
            if (restarts) {
                program.restart();
                QVERIFY(installer.seesDevices(CameraCount));
            }
            installer.openProject(project);
            QCOMPARE(installer.devices().size(), CameraCount);
            QVERIFY(logsIn(installer));
            installer.checkAll();
            // Only addresses, user and password were typed in at the office, so the serial numbers
            // expected here have to come from the cameras and be stored along with the new
            // password.
            QVERIFY(installer.changePassword(passwordOf(project), [&] {
                return summary(Installer::storedIn(project)) == camerasOf(project);
            }));
            for (int number = 1; number <= CameraCount; ++number)
                QCOMPARE(SiteControl::deviceWithSerial(project + QString::number(number)).password(),
                         passwordOf(project));
            // What the search has found is saved into the project of the site.
            if (restarts)
                QVERIFY(saveFoundDevices(program, project));
            QVERIFY(logsIn(installer));
        }

        for (const QString& project : projects) {
            QCOMPARE(summary(Installer::storedIn(project)), camerasOf(project));
            // Loading a site builds its cameras anew, so the password that was changed during the
            // first visit has to be set again.
            travel(siteOf(project), passwordOf(project));
            installer.openProject(project);
            QVERIFY(logsIn(installer));
            QCOMPARE(summary(installer.devices()), camerasOf(project));
        }
    }

    void aReplacedCameraIsSentNothingBeforeARefresh()
    {
        const QString project = "Harbour";
        RunningProgram program(siteOf(project));
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(CameraCount));
        QVERIFY(installer.save(project));
        installer.openProject(project);
        // Only the serial number of the second camera changes; its address stays the same, so the
        // row in the list looks as before.
        travel(siteOf(project).replace("Harbour2", "Spare2"));

        // No refresh may come before this, since the test is about a list that still knows the old
        // camera.
        installer.checkAll();
        const auto shown = [&] { return installer.column(CBasicTableModel::StatusColumn).values(); };
        // The failure in the middle belongs to the replaced camera, and the success after it shows
        // that the others are still served.
        const QStringList results{"Modification succeeded", "Operation failed", "Modification succeeded"};
        QVERIFY(installer.changePassword(passwordOf(project), [&] { return shown() == results; }));
        QCOMPARE(SiteControl::deviceWithSerial("Spare2").password(), "870293");
        QCOMPARE(SiteControl::deviceWithSerial("Harbour3").password(), passwordOf(project));

        QVERIFY(logsIn(installer));
        QCOMPARE(installer.device("10.64.0.2").m_strSerialNum, "Spare2");
        // The row is a new one, and not checked.
        QTRY_COMPARE(program.find<QLabel>("oSelectCntLbl")->text(), "2");
        installer.check("10.64.0.2");
        QVERIFY(installer.changePassword(passwordOf(project), [&] {
            return SiteControl::deviceWithSerial("Spare2").password() != "870293";
        }));
        // The replacement touches only the serial number, as the password has a # after the
        // project's name. The new camera is thus expected with the password of the site.
        QTRY_COMPARE(summary(Installer::storedIn(project)),
                     QStringList(camerasOf(project)).replaceInStrings("Harbour2", "Spare2"));
    }

    void theNextSiteStartsWithAnEmptyList_data()
    {
        QTest::addColumn<QString>("project"); ///< for the next site; none to empty the list
        QTest::newRow("the list is cleared") << QString();
        QTest::newRow("a project is added") << "Riverside";
    }
    // Empties the list in one of two ways, then searches at a site with the same addresses.
    // Nothing known about the first site's cameras may be applied to the new ones.
    void theNextSiteStartsWithAnEmptyList()
    {
        QFETCH(QString, project);
        RunningProgram program(siteOf("Harbour"));
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(CameraCount));
        installer.checkAll();
        QVERIFY(installer.changePassword(
            passwordOf("Harbour"), [&] { return summary(installer.devices()) == camerasOf("Harbour"); }));
        QVERIFY(installer.save("Harbour"));
        if (project.isEmpty()) {
            installer.checkAll();
            installer.press("Delete");
        } else {
            addProject(program, project); // and opens it
        }
        QTRY_VERIFY(installer.devices().isEmpty());

        travel(siteOf("Riverside"));
        // The search has to run without any message to the user.
        QCOMPARE(messagesDuring([&] { installer.press("Search"); }), QStringList());
        QVERIFY(installer.seesDevices(CameraCount));
        QVERIFY(logsIn(installer));
        // The new cameras still have the factory password. It is exchanged in the lines before
        // comparing, so a password left over from the first site would not match.
        QCOMPARE(summary(installer.devices()).replaceInStrings("870293", passwordOf("Riverside")),
                 camerasOf("Riverside"));
        QCOMPARE(summary(Installer::storedIn("Harbour")), camerasOf("Harbour"));
    }

private:
    // Without a password the cameras keep the one the site gives them. The site is loaded first
    // because the loop looks up its devices.
    static void travel(const QString& site, const QString& password = {})
    {
        SiteControl::load(site);
        SiteControl::setTimeScale(20);
        for (int number = 1; number <= CameraCount && !password.isEmpty(); ++number)
            SiteControl::device(QStringLiteral("10.64.0.%1").arg(number)).setPassword(password);
    }
    // Presses Refresh until that brings no message, then waits for every listed device to be
    // logged in. This also holds for an empty list, so the tests check the devices themselves.
    static bool logsIn(const Installer& installer)
    {
        const auto isLoggedIn = [](const CUIDeviceBean& dev) {
            return dev.m_enOperateStatus == OPERATE_STATUS_LOGIN_SUCCEED;
        };
        // An earlier refresh may not have ended yet.
        return eventually([&] { return messagesDuring([&] { installer.press("Refresh"); }).isEmpty(); }) &&
               eventually([&] {
                   const auto devices = installer.devices();
                   return std::all_of(devices.cbegin(), devices.cend(), isLoggedIn);
               });
    }
    static void addProject(const RunningProgram& program, const QString& name)
    {
        answerDuring(
            [&] {
                clickOn(program.find<QPushButton>("btnAddPro"), {5, 5});
            },
            [&](QWidget* dialog) {
                typeInto(dialog, "oProName", name);
                click(dialog, "OK");
            });
    }
    static void addOffline(const RunningProgram& program)
    {
        answerDuring([&] { click(program.find<CBasicMainWgt>(), "Add"); },
                     [](QWidget* dialog) {
                         child<QRadioButton>(dialog, "oIpSegRaBtn")->click();
                         typeInto(dialog, "oIPStartWgt", "10.64.0.1");
                         typeInto(dialog, "oIpEndWgt", QStringLiteral("10.64.0.%1").arg(CameraCount));
                         typeInto(dialog, "oUserEdt", "admin");
                         typeInto(dialog, "oPwdEdt", "870293");
                         // None of these addresses answers at the office, so the devices have to
                         // be accepted without being reached.
                         child<QCheckBox>(dialog, "oAddIpOfflineCbx")->click();
                         click(dialog, "OK");
                     });
    }
    /// Saves the default project's devices into the project on show.
    static bool saveFoundDevices(const RunningProgram& program, const QString& project)
    {
        const Installer installer(program);
        // Becomes true only when the dialog has come up and been answered; what was stored is
        // compared by the test later.
        bool saved = false;
        installer.openProject("Default Project");
        answerDuring([&] { installer.press("Save Device"); },
                     [&](QWidget* dialog) {
                         auto* table = dialog->findChild<CProjectTableView*>();
                         for (int row = 0; row < table->model()->rowCount(); ++row) {
                             // The row is found by the text of its second column and clicked in
                             // the viewport, whose coordinates visualRect() uses.
                             const QModelIndex name = table->model()->index(row, 1);
                             if (name.data(CVTTableModel::CellTextRole) == project)
                                 clickOn(table->viewport(), table->visualRect(name).center());
                         }
                         saved = true;
                         click(dialog, "OK");
                     });
        // Goes back to the project of the site, because the caller continues with its devices.
        installer.openProject(project);
        return saved;
    }
};

QTEST_MAIN(TwoSites)
#include "TwoSites.moc"
