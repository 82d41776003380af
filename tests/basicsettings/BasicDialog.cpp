/*
 * Works the basic settings dialog as a user would, by clicks and keys, and compares what a
 * simulated device holds with what the dialog shows. open() logs in, builds a new CBasicCfgDlg and
 * connects its signals to the engine, whose result goes back to the dialog and appears in the
 * banner. Tests then use fill() for the fields, press() for a button and save() for a button whose
 * result they await. SiteControl supplies the device records, the faults and the counts of calls.
 * init() loads the site anew, and cleanup() removes the dialog before it ends the session.
 */
#include "basicsettings/CBasicCfgDlg.h"
#include "basicsettings/CBasicStorageTableModel.h"
#include "basicsettings/CStorageDetailsDlg.h"
#include "configure/CCfgCenterThread.h"
#include "device/LoginHelpers.h"
#include "support/Devices.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/Typing.h"
#include "support/WarningGuard.h"
#include "widgets/CResultBanner.h"
#include "widgets/CommonPageWdt.h"
#include "widgets/DialogTitle.h"
#include "widgets/IpWidget.h"
#include "widgets/WaitWidget.h"

#include <QAbstractItemModelTester>
#include <QDateTimeEdit>
#include <QPushButton>
#include <QStackedWidget>
#include <QtEndian>

namespace
{
const char* const Camera = "10.64.0.1";
const char* const Recorder = "10.65.0.1";
const char* const Site = R"({"generate": [{"count": 3, "from": "10.64.0.1", "type": 1},
                                          {"count": 1, "from": "10.65.0.1", "type": 101}]})";
const QString Disconnection =
    "Modifying network settings may cause network disconnection. Do you want to continue?";
const QString FirstField =
    "The first field of the IP address must be within the range of 1-223 and cannot be 127.";

using Entries = QMap<QString, QString>;
using Ranges = QList<QPair<int, int>>; ///< first byte and length
} // namespace

/// The dialog and an engine against one simulated device.
class BasicDialog : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { registerStorageModel(); }

    void init()
    {
        // Tests compare the number of calls with fixed values and change records at will, so each
        // has to start from a freshly loaded site.
        QVERIFY(SiteControl::load(Site));
        SiteControl::setTimeScale(100);
        m_guard = std::make_unique<WarningGuard>();
    }

    void cleanup()
    {
        // The dialog goes first, while its session is still valid. Tasks in the background may
        // hold sessions of their own, so the count is awaited, and the guard stays until they have
        // ended.
        m_dialog.reset();
        logoutDevice(m_dev);
        QTRY_COMPARE_WITH_TIMEOUT(SiteControl::openSessions(), 0, 30000);
        m_guard.reset();
    }

    void sendsBackEveryByteItDoesNotOwn_data()
    {
        QTest::addColumn<QString>("title");
        QTest::addColumn<int>("command");
        QTest::addColumn<Entries>("entries");
        // The bytes that the page may change, as the first byte and a length. A difference outside
        // them fails the test.
        QTest::addColumn<Ranges>("own");
        QTest::newRow("network") << "Network" << int(KAVRIX_GET_NETWORK_CARDS) << Entries()
                                 << Ranges{{716, 8}, {920, 24}, {984, 24}, {1048, 24}};
        // The two addresses take bytes 8 to 15 and 268 to 275; the rest of the record has to come
        // back untouched.
        QTest::newRow("DNS") << "DNS" << int(KAVRIX_GET_DNS_CFG)
                             << Entries{{"oPrefDnsWgt", "9.9.9.9"}, {"oAlterDnsWgt", "1.1.1.1"}}
                             << Ranges{{8, 8}, {268, 8}};
        QTest::newRow("ports") << "Port" << int(KAVRIX_GET_DEVICE_PORT) << Entries{{"oHttpsPortEdt", "8443"}}
                               << Ranges{{0, 8}};
        QTest::newRow("VRP") << "VRP" << int(KAVRIX_GET_VRP_CFG) << Entries{{"oServerPortEdt", "5060"}}
                             << Ranges{{0, 4}, {8, 4}, {20, 320}, {344, 8}, {408, 4}};
        QTest::newRow("storage") << "Storage" << int(KAVRIX_GET_CHL_STORAGE_STRATEGY) << Entries()
                                 << Ranges{{0, 8}, {20, 4}};
    }
    /// The pattern has no zero, so no text of the record ends inside its field.
    void sendsBackEveryByteItDoesNotOwn()
    {
        QFETCH(QString, title);
        QFETCH(int, command);
        QFETCH(Entries, entries);
        QFETCH(Ranges, own);
        QByteArray before = camera().record(command);
        for (int i = 0; i < before.size(); ++i)
            before[i] = char('A' + i % 23);
        camera().setRecord(command, -1, before);
        // Read back, so that the comparison starts from what the device really holds.
        before = camera().record(command);

        open(Camera, title);
        fill(entries);
        // The row for storage has no entries, so the change that its save needs is made here.
        if (title == "Storage")
            chooseEntry(page(), "comboBox_Strategy", "Alarm Recording Only");
        QCOMPARE(save(), "Saved!");

        QByteArray after = camera().record(command);
        // If the save had changed nothing, the comparison below would prove nothing.
        QVERIFY(after != before);
        // Puts the old bytes back into the page's own ranges. What still differs then lies outside
        // them.
        for (const auto& [first, length] : own)
            after.replace(first, length, before.mid(first, length));
        QCOMPARE(after, before);
    }

    /// The time record has calls of its own and no command.
    void sendsBackTheRestOfTheTimeRecord()
    {
        // Opened without a page, just to get a session for the direct calls. The second open()
        // must come after the record is set, because a new dialog reads the record from the
        // device.
        open(Camera);
        ORMIX_MW_SYSTEM_TIME_INFO time{};
        QVERIFY(KAVRIX_GetSystemTimeCfg(m_dev.m_lpUserID, &time));
        std::memset(time.reserved, 'A', sizeof time.reserved);
        QVERIFY(KAVRIX_SetSystemTimeCfg(m_dev.m_lpUserID, &time));

        open(Camera, "Time");
        // With NTP off the save sends the time record itself, and that is the one that carries the
        // reserved bytes.
        click(page(), "Off");
        QCOMPARE(save(), "Saved!");
        QVERIFY(KAVRIX_GetSystemTimeCfg(m_dev.m_lpUserID, &time));
        QCOMPARE(QByteArray(reinterpret_cast<const char*>(time.reserved), sizeof time.reserved),
                 QByteArray(260, 'A'));
    }

    void refusesWrongEntries_data()
    {
        QTest::addColumn<QString>("title");
        QTest::addColumn<Entries>("entries");
        QTest::addColumn<QString>("warning");
        const auto row = [](const char* name, const char* title, const Entries& entries,
                            const QString& text) { QTest::newRow(name) << title << entries << text; };
        const auto passwords = [](const char* a, const char* a2, const char* e, const char* e2) {
            return Entries{{"oAuPassWdEdt", a},
                           {"oAuPassWdConfirmEdt", a2},
                           {"oEncryPassWdEdt", e},
                           {"oEncryConPasswdEdt", e2}};
        };
        row("name", "Device Name", {{"oDevNamEdt", QString(64, 'n')}}, "The device name is too long.");
        // Four numbers count as an IP address and are checked field by field, whereas "1.2.3"
        // below is taken for a name and gets the other warning.
        row("NTP first field", "Time", {{"oAddressEdt", "127.0.0.1"}}, FirstField);
        row("NTP address", "Time", {{"oAddressEdt", "1.2.3.256"}}, "The server address must be a valid IP.");
        row("NTP name", "Time", {{"oAddressEdt", "1.2.3"}},
            "The server address must be a valid domain name.");
        row("months", "DST", {{"oStartMonCmb", "May"}, {"oEndMonCmb", "May"}},
            "The DST start and end months cannot be the same.");
        row("address", "Network", {{"oIpAddrWgt", "10.0.0.255"}}, "Please enter valid IP addresses.");
        row("broadcast address", "Network", {{"oIpAddrWgt", "10.0.0.127"}, {"oSubnetWgt", "255.255.255.128"}},
            "Please enter valid IP addresses.");
        row("mask", "Network", {{"oSubnetWgt", "0.0.0.0"}}, "The subnet mask cannot be empty.");
        // 225 is 11100001 in binary, so a one follows zeros, which no mask may have.
        row("mask with a gap", "Network", {{"oSubnetWgt", "255.255.225.0"}},
            "Please enter valid subnet mask.");
        // fill() goes by the order of the names, so the gateway is emptied while it is on show,
        // and DHCP hides it afterwards. It is checked all the same.
        row("hidden gateway", "Network", {{"oGatewayWgt", ""}, {"oIpTypeCmb", "DHCP"}},
            "The gateway cannot be empty.");
        row("DNS", "DNS", {{"oAlterDnsWgt", ""}}, FirstField);
        row("port", "Port", {{"oHttpPortEdt", "7001"}}, "Unsupported port.");
        // Both pairs differ here, and the authentication passwords are reported first. In the next
        // row they are equal, though empty, so the second pair gets its turn.
        row("first mismatch", "SNMP", passwords("a", "b", "c", "d"),
            "Note: The entered authentication passwords do not match. Please try again.");
        row("second mismatch", "SNMP", passwords("", "", "c", "d"),
            "Note: The entered encryption passwords do not match. Please try again.");
        row("empty", "SNMP", passwords("a", "a", "", ""), "The content cannot be empty.");
        // The first password has 8 characters and passes; the second has 7.
        row("short", "SNMP", passwords("12345678", "12345678", "1234567", "1234567"),
            "The valid password should have 8~32 characters, Please try again.");
    }
    void refusesWrongEntries()
    {
        QFETCH(QString, title);
        QFETCH(Entries, entries);
        QFETCH(QString, warning);
        open(Camera, title);
        // Fields of some pages can be used only when the page is switched on. The result is
        // ignored, since other pages have no such button.
        click(page(), "On");
        fill(entries);
        QStringList expected{warning};
        // The port page asks its question before it checks the entries, so the warning comes
        // second.
        if (title == "Port")
            expected.prepend(Disconnection);
        QCOMPARE(press("Save"), expected);
        // m_saved is set by the signal that starts a save, so a refused entry must not even get
        // that far.
        QVERIFY(!m_saved);
        QCOMPARE(SiteControl::calls("KAVRIX_ModifyDeviceName"), 0);
    }

    void showsWhatWasSaved_data()
    {
        QTest::addColumn<QString>("title");
        QTest::addColumn<QStringList>("buttons");
        QTest::addColumn<Entries>("entries");
        QTest::newRow("NTP") << "Time" << QStringList{"On"}
                             << Entries{{"oAddressEdt", "time.example.org"},
                                        {"oPortEdt", "1123"},
                                        {"oIntervalCmb", "30m"},
                                        {"oTimeZoneCmb", "(UTC+05:45)Kathmandu"}};
        QTest::newRow("DST") << "DST" << QStringList{"On"}
                             << Entries{{"oStartMonCmb", "Oct"}, {"oStartWekNumCmb", "Last"},
                                        {"oStartDayCmb", "Sat"}, {"oStartHourCmb", "23"},
                                        {"oEndMonCmb", "Feb"},   {"oEndWekNumCmb", "Third"},
                                        {"oEndDayCmb", "Mon"},   {"oEndHourCmb", "00"},
                                        {"oBiasCmb", "90 min"}};
        // The type comes first in the order of the names, before oPswdEdt and oUseEdt, so the
        // fields for PPPoE can be filled in after it is chosen.
        QTest::newRow("PPPoE") << "Network" << QStringList()
                               << Entries{{"oIpTypeCmb", "PPPoE"},
                                          {"oUseEdt", "site.7"},
                                          {"oPswdEdt", "s3 cret"},
                                          {"oOprModeCmb", "100M Full-Duplex"}};
        QTest::newRow("DNS") << "DNS" << QStringList()
                             << Entries{{"oPrefDnsWgt", "9.8.7.6"}, {"oAlterDnsWgt", "10.1.2.3"}};
        QTest::newRow("VRP") << "VRP" << QStringList{"On", "Yes"}
                             << Entries{{"oServerAddrWgt", "10.9.9.9"},
                                        {"oServerPortEdt", "1701"},
                                        {"oUseEdt", "gate"},
                                        {"oPswdEdt", "secret"}};
        // Capital letters sort before small ones, so the version is chosen before the community is
        // typed.
        QTest::newRow("SNMPv2") << "SNMP" << QStringList{"On"}
                                << Entries{{"SNMPTypeCmb", "SNMPv2"}, {"oReadCmityEdt", "site@7"}};
        QTest::newRow("ONVIF") << "ONVIF" << QStringList{"Compatible"} << Entries();
        QTest::newRow("storage") << "Storage" << QStringList()
                                 << Entries{{"comboBox_Strategy", "Scheduled Recording & Alarm Recording"},
                                            {"comboBox_Stream", "Sub Stream"}};
    }
    /// A new dialog reads it from the device, and asks no question while it does.
    void showsWhatWasSaved()
    {
        QFETCH(QString, title);
        QFETCH(QStringList, buttons);
        QFETCH(Entries, entries);
        open(Camera, title);
        // Some of these choices, such as "Compatible" or SNMPv2, ask whether the user is sure. The
        // answer has to be yes, or the page would take the choice back.
        agreeDuring([&] {
            for (const QString& text : buttons)
                QVERIFY(click(page(), text));
            fill(entries);
        });
        QCOMPARE(save(), "Saved!");

        // Setting the fields from the record must not look like a choice of the user, which would
        // raise the same questions again.
        QCOMPARE(messagesDuring([&] { open(Camera, title); }), QStringList());
        for (const QString& name : entries.keys()) {
            QCOMPARE(shown(name), entries[name]);
            QVERIFY(child<QWidget>(page(), name)->isVisible());
        }
        // Buttons have no entry with a value to compare. Those whose text was clicked before must
        // be checked in the new dialog.
        for (const QAbstractButton* button : page()->findChildren<QAbstractButton*>())
            QVERIFY(button->isChecked() || !buttons.contains(button->text()));
    }

    void renames()
    {
        open(Camera, "Device Name");
        // The character takes three bytes in UTF-8, so 21 of them make 63. One more letter gives
        // 64 bytes, which is too long: the limit counts bytes and not characters.
        const QString longest(21, QChar(0x95e8));
        child<QLineEdit>(page())->setText(longest);
        QCOMPARE(save(), "Saved!");
        child<QLineEdit>(page())->setText(longest + 'x');
        QCOMPARE(press("Save"), QStringList{"The device name is too long."});
        // press() doesn't clear the banner as save() does, so the dialog itself must have taken
        // away the "Saved!" from before.
        QCOMPARE(child<CResultBanner>(m_dialog.get())->text(), "");
        SiteControl::inject(Fault("KAVRIX_ModifyDeviceName").failsWith(KAVRIX_ERROR_REFUSED));
        typeInto(page(), "oDevNamEdt", "Yard");
        QCOMPARE(save(), "Unable to save!");
        // The refused name must not have reached the device.
        QCOMPARE(camera().name(), longest);
    }

    void keepsTheClockInSummer_data()
    {
        QTest::addColumn<Entries>("entries");
        // When the device refuses to tell its summer time rule: not at all, for one read, or from
        // the save on.
        QTest::addColumn<QString>("hidesItsRule");
        const Entries anotherZone{{"oTimeZoneCmb", "(UTC+05:45)Kathmandu"}};
        QTest::newRow("saved as it was read") << Entries() << "";
        QTest::newRow("in another zone") << anotherZone << "";
        QTest::newRow("the rule can't be read again") << Entries() << "from the save on";
        QTest::newRow("the rule is read by the save only") << anotherZone << "once";
    }
    /// The rule is saved in the same dialog, after the time page has read the clock.
    void keepsTheClockInSummer()
    {
        QFETCH(Entries, entries);
        QFETCH(QString, hidesItsRule);
        open(Camera, "DST");
        const QDate today = QDateTime::currentDateTimeUtc().date();
        click(page(), "On");
        // A span from two months ago to two months ahead has today in summer time, whatever the
        // date of the run. The names of the months come from the C locale, as the list shows them
        // in English.
        fill({{"oStartMonCmb", QLocale::c().toString(today.addMonths(-2), "MMM")},
              {"oEndMonCmb", QLocale::c().toString(today.addMonths(2), "MMM")},
              {"oBiasCmb", "60 min"}});
        QCOMPARE(save(), "Saved!");
        const auto secondsAhead = [] {
            // How far the device's UTC clock is ahead of this computer. A change of zone or a save
            // may not move it.
            return camera().record<KAVRIX_DEV_UTC_TIME_S>(KAVRIX_GET_DEV_UTC_TIME).seconds -
                   QDateTime::currentSecsSinceEpoch();
        };
        const qint64 before = secondsAhead();
        const Fault silence = Fault().command(KAVRIX_GET_DST_CFG).failsWith(KAVRIX_ERROR_REFUSED);
        // The one refusal is used up when the time page opens, so the save is the first to read
        // the rule.
        if (hidesItsRule == "once")
            SiteControl::inject(Fault(silence).next(1));
        press("Time");
        click(page(), "Off");
        fill(entries);
        // Now the page has read the rule, and the save has to do with what is known from then.
        if (hidesItsRule == "from the save on")
            SiteControl::inject(silence);
        QCOMPARE(save(), "Saved!");
        QCOMPARE(SiteControl::calls("KAVRIX_SetSystemTimeCfg"), 1);
        // The summer offset is 3600 seconds, so a tolerance of 600 leaves room for a slow run but
        // not for an hour that is added twice or forgotten.
        QVERIFY(qAbs(secondsAhead() - before) < 600);
        QCOMPARE(press("DST"), QStringList());
    }

    void doesNotSetTheClockBackByALateSave()
    {
        const auto deviceClock = [this] {
            ORMIX_MW_SYSTEM_TIME_INFO time{};
            KAVRIX_GetSystemTimeCfg(m_dev.m_lpUserID, &time);
            return QDateTime({time.year, time.month, time.day}, {time.hour, time.minute, time.second},
                             Qt::UTC);
        };
        open(Camera, "Time");
        click(page(), "Off");
        auto* edit = child<QDateTimeEdit>(page());
        const QDateTime shown = edit->dateTime();
        QElapsedTimer opened;
        opened.start();
        // Real time passes here while the page shows the time it has read.
        QTRY_VERIFY(opened.hasExpired(3000));
        QCOMPARE(save(), "Saved!");
        // The save must add the time that has passed. If the shown value were sent as it stands,
        // the device's clock would fall back by three seconds.
        QVERIFY(shown.secsTo(deviceClock()) >= 3);

        // What the user enters is sent as it stands, however long the page has been open.
        edit->setCurrentSection(QDateTimeEdit::YearSection);
        // The down key takes one from the year, which makes the value an entry of the user.
        QTest::keyClick(edit, Qt::Key_Down);
        QCOMPARE(edit->date().year(), shown.date().year() - 1);
        QElapsedTimer saving;
        saving.start();
        QCOMPARE(save(), "Saved!");
        const qint64 ahead = edit->dateTime().secsTo(deviceClock());
        // The device's clock runs on from the entered value. It may be ahead by as long as the
        // save took, and by one second more because the parts of a second are cut off.
        QVERIFY(ahead >= 0 && ahead <= saving.elapsed() / 1000 + 1);
    }

    void takesTheSystemTimeAsItIsShown()
    {
        open(Camera, "Time");
        click(page(), "Off");
        auto* edit = child<QDateTimeEdit>(page());
        // The second text has a month and a day of one digit. They must stay as typed and not push
        // the digits that follow into another field.
        for (const char* typed : {"2026-12-27 02:05:09", "2031-1-3 23:50:00"}) {
            edit->setSelectedSection(QDateTimeEdit::YearSection);
            QTest::keyClicks(edit, typed);
            QCOMPARE(edit->text(), typed);
        }
    }

    void followsTheComputersClock()
    {
        // Puts the device more than a year behind, so that the computer's date can't be mistaken
        // for the device's.
        camera().shiftClock(-400 * 86400);
        open(Camera, "Time");
        click(page(), "Off");
        press("Sync with Computer Time");
        auto* time = child<QDateTimeEdit>(page());
        const QDateTime first = time->dateTime();
        // One day of tolerance covers a zone in which the date is already, or still, another.
        QVERIFY(qAbs(first.date().daysTo(QDate::currentDate())) <= 1);
        QTRY_VERIFY(time->dateTime() > first);
        press("DNS");
        press("Time");
        // The sync goes on after a change of page. Meanwhile the time can't be edited, and NTP,
        // which would set the clock as well, can't be switched on.
        QVERIFY(!time->isEnabled() && !child<QWidget>(page(), "oOnRadioBtn")->isEnabled());
        press("Cancel Sync");
        QVERIFY(time->isEnabled() && child<QWidget>(page(), "oOnRadioBtn")->isEnabled());
    }

    void knowsTheStandardZoneOfTheComputer()
    {
        const QByteArray usual = qgetenv("TZ");
        // Runs on each way out, including a failed check, which returns early. A null value means
        // that TZ was not set at all, which is not the same as empty.
        const auto restore = qScopeGuard([&] { usual.isNull() ? qunsetenv("TZ") : qputenv("TZ", usual); });
        open(Camera, "Time");
        click(page(), "Off");
        // The expected names carry the offset of winter time, so the result must not depend on the
        // season of the run. In summer the clocks of Dublin stand at +01:00, and those of Adelaide
        // at +10:30.
        for (const auto& [city, zone] : {std::pair("Europe/Dublin", "(UTC+00:00)London, Dublin, Lisbon"),
                                         {"Europe/Madrid", "(UTC+01:00)Berlin, Rome, Paris, Madrid, Warsaw"},
                                         {"Australia/Adelaide", "(UTC+09:30)Adelaide, Darwin"}}) {
            qputenv("TZ", city);
            press("Sync with Computer Time");
            QCOMPARE(shown("oTimeZoneCmb"), zone);
            press("Cancel Sync");
        }
    }

    void savesTheTimeAloneWhenNtpIsUnreadable()
    {
        // Just the read of the NTP mode fails; the time itself can still be read and saved.
        SiteControl::inject(Fault("KAVRIX_GetDevConfig").command(KAVRIX_GET_NTP_MODE).failsWith(4));
        open(Camera);
        QCOMPARE(press("Time"), QStringList{"Failed to get NTP configurations."});
        QCOMPARE(save(), "Saved!");
        QCOMPARE(SiteControl::calls("KAVRIX_SetSystemTimeCfg"), 1);
        // The NTP settings were not read, so sending them would overwrite the device's own with
        // values that nobody has seen.
        QCOMPARE(SiteControl::calls("KAVRIX_SetDevConfig"), 0);
    }

    void sendsThePortThatItShows_data()
    {
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("field");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<int>("command");
        // Where the port starts in the record, in bytes. It is read there directly, past the
        // dialog's own reading of the record.
        QTest::addColumn<int>("offset");
        QTest::addColumn<int>("port");
        const auto row = [](const char* name, const char* title, const char* field, const char* typed,
                            int command, int offset, int port) {
            QTest::newRow(name) << title << field << typed << command << offset << port;
        };
        // A number above the range becomes 65535, and an empty field or a zero becomes 1. The
        // field has to show the same number that is sent.
        row("VRP, too high", "VRP", "oServerPortEdt", "99999", KAVRIX_GET_VRP_CFG, 408, 65535);
        row("VRP, empty", "VRP", "oServerPortEdt", "", KAVRIX_GET_VRP_CFG, 408, 1);
        row("HTTPS, empty", "Port", "oHttpsPortEdt", "", KAVRIX_GET_DEVICE_PORT, 4, 1);
        row("NTP, too high", "Time", "oPortEdt", "99999", KAVRIX_GET_NTP_CFG, 152, 65535);
        row("NTP, empty", "Time", "oPortEdt", "", KAVRIX_GET_NTP_CFG, 152, 1);
        row("NTP, zero", "Time", "oPortEdt", "0", KAVRIX_GET_NTP_CFG, 152, 1);
    }
    void sendsThePortThatItShows()
    {
        QFETCH(QString, title);
        QFETCH(QString, field);
        QFETCH(QString, typed);
        QFETCH(int, command);
        QFETCH(int, offset);
        QFETCH(int, port);
        open(Camera, title);
        click(page(), "On");
        // NTP can't be saved without a server, which would hide the result for the port.
        if (title == "Time")
            fill({{"oAddressEdt", "time.example.org"}});
        fill({{field, typed}});
        // The return key saves while the cursor is still in the field, so the number must be put
        // right without the field losing the focus first. The port page also asks its question,
        // which is agreed to.
        agreeDuring([&] { QTest::keyClick(child<QWidget>(page(), field), Qt::Key_Return); });
        QTRY_COMPARE(banner(), "Saved!");
        QCOMPARE(shown(field), QString::number(port));
        QCOMPARE(qFromLittleEndian<qint32>(camera().record(command).constData() + offset), port);
    }

    /// Switched off, the device forgets the port. Time servers listen at 123.
    void switchesNtpOnAgainWithAPort()
    {
        open(Camera, "Time");
        click(page(), "Off");
        QCOMPARE(save(), "Saved!");
        // A new dialog reads the settings after they were switched off, and so without a port.
        open(Camera, "Time");
        click(page(), "On");
        fill({{"oAddressEdt", "time.example.org"}});
        // Noted before the save, to show that the user has seen the port that is sent.
        const QString port = shown("oPortEdt");
        QCOMPARE(save(), "Saved!");
        const auto ntp = camera().record<KAVRIX_NTP_CFG_S>(KAVRIX_GET_NTP_CFG);
        QCOMPARE(port, "123");
        QCOMPARE(ntp.port, 123);
    }

    /// What was read when the page was opened first must not be sent when a later read fails.
    void sendsNoNtpServerThatItCouldNotRead()
    {
        open(Camera, "Time");
        click(page(), "On");
        fill({{"oAddressEdt", "time.example.org"}, {"oPortEdt", "123"}});
        QCOMPARE(save(), "Saved!");
        // Leaving the page and coming back makes it read again, and this second read is the one
        // that fails below.
        press("DST");
        QCOMPARE(save(), "Saved!");
        SiteControl::inject(Fault().command(KAVRIX_GET_NTP_CFG).failsWith(KAVRIX_ERROR_REFUSED));
        QCOMPARE(press("Time"), QStringList{"Failed to get NTP configurations."});
        // The first save has sent NTP settings already, so the count is compared with its value
        // from before, not with zero.
        const int sent = SiteControl::calls("KAVRIX_SetDevConfig", KAVRIX_SET_NTP_CFG);
        QCOMPARE(save(), "Saved!");
        QCOMPARE(SiteControl::calls("KAVRIX_SetDevConfig", KAVRIX_SET_NTP_CFG), sent);
    }

    void savesNoStoragePolicyThatItHasNotRead_data()
    {
        QTest::addColumn<QByteArray>("call");
        QTest::addColumn<int>("command");
        // How many calls the fault lasts; with -1 it is not used up and stays until
        // removeFaults().
        QTest::addColumn<int>("times");
        QTest::addColumn<QString>("policy");
        QTest::addColumn<QString>("result");
        const QString scheduled = "Scheduled Recording & Alarm Recording";
        // One lost answer for the time must not keep the storage page from its own read: the
        // policy shows and can be saved. In the other two rows a part of the policy itself is
        // missing, so the choice stays empty and nothing is sent.
        QTest::newRow("another page's read has timed out")
            << QByteArray("KAVRIX_GetSystemTimeCfg") << int(Fault::Any) << 1 << scheduled << "Saved!";
        QTest::newRow("no record") << QByteArray("KAVRIX_GetDevConfig")
                                   << int(KAVRIX_GET_CHL_STORAGE_STRATEGY) << -1 << QString()
                                   << "Unable to save!";
        QTest::newRow("no plan") << QByteArray("KAVRIX_HttpSendWithWait") << int(Fault::Any) << -1
                                 << QString() << "Unable to save!";
    }
    void savesNoStoragePolicyThatItHasNotRead()
    {
        QFETCH(QByteArray, call);
        QFETCH(int, command);
        QFETCH(int, times);
        open(Camera, "Storage");
        fill({{"comboBox_Strategy", "Scheduled Recording & Alarm Recording"}});
        QCOMPARE(save(), "Saved!");

        SiteControl::inject(Fault(call.constData()).command(command).next(times).timesOut());
        open(Camera, "Storage");
        QTEST(shown("comboBox_Strategy"), "policy");
        QTEST(save(), "result");
        // With the fault gone, a new dialog must find the strategy from the start, whatever the
        // save in between has tried.
        SiteControl::removeFaults();
        open(Camera, "Storage");
        QCOMPARE(shown("comboBox_Strategy"), "Scheduled Recording & Alarm Recording");
    }

    void asksASilentDeviceOnce()
    {
        SiteControl::inject(Fault("KAVRIX_GetSystemTimeCfg").timesOut());
        // The time is read first when the dialog opens. Once this call times out, the others must
        // not be tried, or the user would wait for each of them in turn.
        open(Camera);
        for (const char* call : {"KAVRIX_GetDevConfig", "KAVRIX_GetDeviceCapability", "KAVRIX_GetSNMPInfo",
                                 "KAVRIX_GetAuthModeInfo", "KAVRIX_HttpSendWithWait"})
            QCOMPARE(SiteControl::calls(call), 0);
        m_dialog->setBatchMode(true);
        // The change to batch mode and back must not enable a button that the failed read has
        // locked.
        QVERIFY(!saveButton()->isEnabled());
        m_dialog->setBatchMode(false);

        const Entries failures{{"Time", "time configurations"},       {"DST", "DST configurations"},
                               {"Network", "network configurations"}, {"DNS", "DNS configurations"},
                               {"Port", "port configurations"},       {"VRP", "VRP configurations"},
                               {"SNMP", "SNMP configuration"},        {"ONVIF", "onvif configurations"}};
        for (const QString& title : failures.keys()) {
            // Each page names its own settings when it is opened, although the device was asked
            // just once.
            QCOMPARE(press(title), QStringList{"Failed to get " + failures[title] + '.'});
            QVERIFY(!saveButton()->isEnabled() && !page()->isEnabled());
            // The device name needs none of the missing records, so this page stays usable and the
            // lock must be lifted again.
            press("Device Name");
            QVERIFY(saveButton()->isEnabled());
        }
    }

    void followsADeviceThroughDhcp_data()
    {
        QTest::addColumn<QString>("known");
        QTest::addColumn<QString>("followed");
        QTest::newRow("at its own address") << Camera << "10.64.0.77";
        // The address known here is the router's. It has to stay, since the device's own new
        // address can't be reached from outside.
        QTest::newRow("behind a router") << "203.0.113.7"
                                         << "203.0.113.7";
    }
    void followsADeviceThroughDhcp()
    {
        QFETCH(QString, known);
        DeviceControl device = camera();
        device.setTrait("dhcpAddress", "10.64.0.50");
        open(Camera);
        m_dev.m_strIp = known;
        m_dialog->setDevList({m_dev});
        CUIDeviceBean result;
        // Keeps the entry that the engine hands back, with the address under which it now knows
        // the device. The dialog is the context, so the connection ends before result could be
        // used too late.
        connect(&m_engine, &CCfgCenterThread::sigFinishedResult, m_dialog.get(),
                [&result](CUIDeviceBean& dev) { result = dev; });
        press("Network");
        fill({{"oIpTypeCmb", "DHCP"}});
        QCOMPARE(save(), "Saved!");
        // The device has moved to its DHCP address, so the next save works only if the program has
        // followed it there.
        QTRY_COMPARE(device.address(), "10.64.0.50");
        // Two calls on purpose: in one, oIpAddrWgt would sort before oIpTypeCmb, and the address
        // would be entered while DHCP is still chosen.
        fill({{"oIpTypeCmb", "Static IP Address"}});
        fill({{"oIpAddrWgt", "10.64.0.77"}});
        QCOMPARE(save(), "Saved!");
        QTEST(result.m_strIp, "followed");
        QTRY_COMPARE(device.address(), "10.64.0.77");
    }

    void savesNothingWhileItCannotFollowDhcp()
    {
        open(Camera, "Network");
        fill({{"oIpTypeCmb", "DHCP"}});
        QCOMPARE(save(), "Saved!");
        press("Storage");
        // Made after the first save, so it counts just the result of the failed format.
        QSignalSpy results(m_dialog.get(), &CBasicCfgDlg::sigBasicMdf);
        // Two reads time out. The format uses up the first and the next save the second, so the
        // save after that goes through.
        SiteControl::inject(Fault().command(KAVRIX_GET_NETWORK_CARDS).next(2).timesOut());
        QCOMPARE(save("Format"), "Failed to format!");
        // With the device's address unknown, the format must be given up before its call is made.
        QCOMPARE(SiteControl::calls("KAVRIX_FormatContainers"), 0);
        // The device's row must not go on showing the success of the save before.
        QCOMPARE(results.size(), 1);
        QCOMPARE(results[0][0].value<CUIDeviceBean>().m_enOperateStatus, int(OPERATE_STATUS_OPERATE_FAILED));
        press("Network");
        fill({{"oIpTypeCmb", "Static IP Address"}});
        QCOMPARE(save(), "Unable to save!");
        QCOMPARE(save(), "Saved!");
    }

    void editsTheChosenCardOfARecorder()
    {
        DeviceControl recorder = SiteControl::device(Recorder);
        const auto cards = [&] { return recorder.record<KAVRIX_NETWORK_CARDS_S>(KAVRIX_GET_NETWORK_CARDS); };
        open(Recorder, "Network");
        QVERIFY(!menuButton("SNMP")->isVisible() && !menuButton("ONVIF")->isVisible());
        // What the user has declined to send, or the recorder to take, must not go along with the next save.
        typeInto(page(), "oIpAddrWgt", "10.65.0.99");
        // Declines the question, so the new address stays on the page but isn't sent.
        QCOMPARE(messagesDuring([&] { saveButton()->click(); }).size(), 1);
        // Now the user agrees, and the recorder refuses this one write.
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").next(1).failsWith(10));
        QCOMPARE(save(), "Unable to save!");
        // The card is chosen in a call of its own. In one call the gateway and the address would
        // sort before oNetCardCbo and land on the card shown before.
        fill({{"oNetCardCbo", "NIC2"}});
        fill({{"oIpAddrWgt", "172.016.0.2"}, {"oGatewayWgt", "172.16.0.1"}});
        QCOMPARE(save(), "Saved!");
        // The record holds the cards together, so an address left over for the first card would be
        // sent along with the second.
        QVERIFY(!SiteControl::writtenRecords().last().record.contains("10.65.0.99"));
        QCOMPARE(cards().cards[1].ipAddress, "172.16.0.2");

        auto onlySecond = cards();
        // With this selector the first card is no longer offered, so the page has to show the
        // second entry of the record and not simply the one at index 0.
        onlySecond.cards[0].cardSelector = 7;
        recorder.setRecord(KAVRIX_GET_NETWORK_CARDS, -1, onlySecond);
        open(Recorder, "Network");
        QCOMPARE(shown("oNetCardCbo"), "NIC2");
        QCOMPARE(shown("oIpAddrWgt"), "172.16.0.2");
    }

    void clearsTheVrpLoginWithoutAuthentication()
    {
        open(Camera, "VRP");
        click(page(), "Yes");
        fill({{"oUseEdt", "gate"}, {"oPswdEdt", "secret"}});
        click(page(), "No");
        QCOMPARE(save(), "Saved!");
        // Bytes 20 to 339 hold the login. "No" must overwrite them with zeros, not just leave the
        // fields out of use.
        QCOMPARE(camera().record(KAVRIX_GET_VRP_CFG).mid(20, 320), QByteArray(320, 0));
    }

    void leavesNoKnownSnmpPassword()
    {
        open(Camera);
        KAVRIX_SNMP_INFO_S snmp{};
        QVERIFY(KAVRIX_GetSNMPInfo(m_dev.m_lpUserID, &snmp));
        // Sets a password that the test knows, so that it can tell whether switching off has
        // replaced it.
        qstrcpy(snmp.authenticationPassword, "60417385");
        qstrcpy(snmp.encryptionPassword, "60417385");
        // A byte that the page doesn't own; it must survive both saves.
        snmp.reserved[9] = 7;
        QVERIFY(KAVRIX_SetSNMPInfo(m_dev.m_lpUserID, &snmp));

        open(Camera, "SNMP");
        click(page(), "On");
        // Passwords are not shown again, so switching on needs new ones.
        QCOMPARE(press("Save"), QStringList{"The content cannot be empty."});
        click(page(), "Off");
        QSet<QString> passwords{"60417385"};
        for (int i = 0; i < 2; ++i) {
            QCOMPARE(save(), "Saved!");
            QVERIFY(KAVRIX_GetSNMPInfo(m_dev.m_lpUserID, &snmp));
            passwords << snmp.authenticationPassword << snmp.encryptionPassword;
        }
        // The set drops equal texts. Five are left when the known password and the two from each
        // of two saves all differ: 1 + 2 * 2. Each must have eight digits, the least that the
        // device's rule for passwords allows.
        QCOMPARE(passwords.values().filter(QRegularExpression("^\\d{8}$")).size(), 5);
        QCOMPARE(snmp.reserved[9], 7);
    }

    void switchesSnmpOffWithTheCommunityThatWasSaved()
    {
        open(Camera, "SNMP");
        click(page(), "On");
        agreeDuring([&] { fill({{"SNMPTypeCmb", "SNMPv2"}}); });
        fill({{"oReadCmityEdt", "site@7"}});
        QCOMPARE(save(), "Saved!");
        click(page(), "Off");
        QCOMPARE(save(), "Saved!");
        KAVRIX_SNMP_INFO_S snmp{};
        QVERIFY(KAVRIX_GetSNMPInfo(m_dev.m_lpUserID, &snmp));
        QCOMPARE(snmp.enabled, 0);
        // Switching off sends the whole record. The community has to be the saved one, not an
        // empty or new text.
        QCOMPARE(snmp.readCommunity, "site@7");
    }

    void takesBackARiskyChoiceThatIsDeclined()
    {
        open(Camera, "ONVIF");
        // messagesDuring() doesn't agree to the question, so the choice has to go back to the
        // standard one.
        QCOMPARE(messagesDuring([&] { click(page(), "Compatible"); }).size(), 1);
        QVERIFY(child<QAbstractButton>(page(), "oStandardRtn")->isChecked());
        press("SNMP");
        click(page(), "On");
        QCOMPARE(messagesDuring([&] { fill({{"SNMPTypeCmb", "SNMPv2"}}); }).size(), 1);
        QCOMPARE(shown("SNMPTypeCmb"), "SNMPv3");
    }

    void formatsOnlyWhenAsked()
    {
        open(Camera, "Storage");
        // The question was declined, so no request may go out.
        QCOMPARE(messagesDuring([&] { click(page(), "Format"); }).size(), 1);
        QVERIFY(!m_saved);
        QCOMPARE(save("Format"), "Formatted successfully!");
        // This result comes while another page is on show.
        press("Format");
        // The page is changed while the format still runs. Its result belongs to the storage page
        // and must not disturb the next save there.
        press("DNS");
        QTRY_VERIFY(!banner().isEmpty());
        press("Storage");
        QCOMPARE(save(), "Saved!");
        // One format through save("Format") and one through press("Format"). The plain save after
        // them must not format a third time.
        QCOMPARE(SiteControl::calls("KAVRIX_FormatContainers"), 2);
    }

    void listsTheStorageOfAllDevices()
    {
        KAVRIX_STORAGE_INFO_S info{};
        info.status = 3;
        // One less than the 1024 MB of a full GB, so the list shows 0. The total of 1862 * 1024 MB
        // shows as 1862.
        info.remainMB = 1023;
        info.totalMB = 1862 * 1024;
        camera().setRecord(KAVRIX_GET_STORAGE_INFO, -1, info);
        // The second camera refuses the login, as the batch holds another password for it. The
        // third lets the program in but refuses the read, so the two rows show different texts.
        SiteControl::device("10.64.0.2").setPassword("other");
        SiteControl::inject(Fault("KAVRIX_GetDevConfig").of("10.64.0.3").failsWith(KAVRIX_ERROR_REFUSED));
        open(Camera);
        QList<CUIDeviceBean> batch = siteCameras(3);
        batch[1].m_strPassword = "wrong";
        m_dialog->setBatchDevList(batch);
        press("Storage");
        QTRY_VERIFY_WITH_TIMEOUT(!child<WaitWidget>(page())->isVisible(), 30000);

        QAbstractItemModel* model = child<QTableView>(page())->model();
        const QAbstractItemModelTester tester(model);
        QStringList cells;
        // Three cells for each row, from column 1 on: i = 4 is row 1, column 2.
        for (int i = 0; i < model->rowCount() * 3; ++i)
            cells << model->index(i / 3, 1 + i % 3).data(CVTTableModel::CellTextRole).toString();
        QCOMPARE(cells.join('|'), "Noraml|0|1862|-|-|-|No exists|-|-");
        // The dialog's own session is left. Those opened to read the list must be closed again.
        QCOMPARE(SiteControl::openSessions(), 1);
    }

    void pagesAndSearchesTheStorageList()
    {
        QList<CUIDeviceBean> rows;
        for (int i = 0; i < 250; ++i) {
            rows.append(CUIDeviceBean());
            // 130 names begin with a capital and 120 don't, so the search shows whether it tells
            // them apart.
            rows.last().m_strDevName = (i < 130 ? "Cam" : "cam") + QString::number(i);
        }
        CStorageDetailsDlg details;
        details.setStorageModel();
        details.setStorageList(rows);
        const auto* model = static_cast<CVTTableModel*>(child<QTableView>(&details)->model());
        auto* pages = child<CommonPageWdt>(&details);
        pages->slotBtnNextClicked();
        details.show();
        // Scrolled down on the second page. The third has to begin at its top again, and holds 250
        // - 2 * 100 = 50 rows.
        child<QTableView>(&details)->scrollToBottom();
        pages->slotBtnNextClicked();
        QCOMPARE(model->rowCount(), 50);
        QCOMPARE(child<QTableView>(&details)->rowAt(0), 0);
        typeInto(&details, "oSearchEdit", "cam");
        // The search counts its hits over the whole list, 250 - 130 = 120, and goes back to the
        // first page with 100 of them.
        QCOMPARE(pages->getTotalCount(), 120);
        QCOMPARE(model->rowCount(), 100);
        QCOMPARE(model->device(0)->m_strDevName, "cam130");
    }

    void goesWhileTheStorageTaskHangs()
    {
        open(Camera);
        m_dialog->setBatchDevList(siteCameras(3));
        // Back to the normal pace, so that the login lasts long enough to be caught while it runs.
        SiteControl::setTimeScale(1);
        SiteControl::inject(Fault("KAVRIX_Login_V30").takes(2));
        click(m_dialog.get(), "Storage");
        // A second click while the list is being read must not start another task.
        click(m_dialog.get(), "Storage");
        QTRY_COMPARE(SiteControl::runningCalls(), 1);
        m_dialog.reset();
        QVERIFY(QThreadPool::globalInstance()->waitForDone(30000));
        // One login by open() and one by the task. With the dialog gone, the task must not go on
        // to the other two cameras.
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), 2);
    }

    void closesOnceAndNotDuringASave()
    {
        const std::function<void()> ways[] = {
            [this] { QTest::keyClick(m_dialog.get(), Qt::Key_Escape); },
            [this] { click(m_dialog.get(), "Close"); },
            [this] { click(m_dialog->titleBar(), "CustomCloseBtn"); },
            [this] { m_dialog->close(); },
        };
        for (const auto& close : ways) {
            open(Camera);
            QSignalSpy closed(m_dialog.get(), &DialogEx::sigCloseWindow);
            // Stands for a running save. Closing is refused meanwhile, and no signal may come.
            m_dialog->showWaitDlg();
            close();
            QVERIFY(m_dialog->isVisible() && closed.isEmpty());
            m_dialog->hideWaitDlg();
            close();
            QVERIFY(!m_dialog->isVisible());
            // One signal per closing, whichever way leads there.
            QCOMPARE(closed.size(), 1);
        }
    }

private:
    static DeviceControl camera() { return SiteControl::device(Camera); }

    void open(const QString& address, const QString& title = {})
    {
        // Ends the session of an open() before, so that a test can call it again without leaving
        // sessions behind for cleanup().
        logoutDevice(m_dev);
        m_dev = siteDevice(address);
        m_dev.m_lpUserID = loginDevice(m_dev);
        m_dev.m_lDevType = address == Recorder ? DT_NVR_101 : DT_IPC_1;
        m_saved = false;
        m_dialog = std::make_unique<CBasicCfgDlg>();

        using Dialog = CBasicCfgDlg;
        using Engine = CCfgCenterThread;
        Dialog* const dialog = m_dialog.get();
        // The dialog sends requests by signals and the engine carries them out. A request without
        // its connection here would get no answer, and save() would wait until its time is over.
        connect(dialog, &Dialog::sigSetTimeCfg, &m_engine, &Engine::onReadyModifyTime);
        connect(dialog, &Dialog::sigSetNetCfg, &m_engine, &Engine::onReadyModifyNet);
        connect(dialog, &Dialog::sigSetIPCfg, &m_engine, &Engine::onModifyDevIP);
        connect(dialog, &Dialog::sigSetSNMPCfg, &m_engine, &Engine::onReadyModifySNMP);
        connect(dialog, &Dialog::sigSetOnvifCfg, &m_engine, &Engine::onReadyModifyOnvif);
        connect(dialog, &Dialog::sigSDStorageFormat, &m_engine, &Engine::onReadySDStorageFormat);
        connect(dialog, &Dialog::sigSetStorageCfg, &m_engine, &Engine::onReadyModifyStorage);
        connect(dialog, &Dialog::sigStartBatchCfg, this, [this] { m_saved = true; });
        // The signal passes a reference, and a queued connection between threads needs the type
        // under just this name.
        qRegisterMetaType<CUIDeviceBean>("CUIDeviceBean&");
        // With the dialog as context the connection ends when the dialog is destroyed, so a late
        // result can't reach the captured pointer.
        connect(&m_engine, &Engine::sigFinishedResult, dialog,
                [dialog](CUIDeviceBean&, bool succeeded) { dialog->setBatchCfgResult(succeeded); });

        dialog->setDevList({m_dev});
        dialog->show();
        // Clicked directly and not through press(), so that message boxes are left to the test
        // that calls open().
        if (!title.isEmpty())
            menuButton(title)->click();
    }

    QWidget* page() const { return child<QStackedWidget>(m_dialog.get())->currentWidget(); }
    QString banner() const { return child<CResultBanner>(m_dialog.get())->text(); }
    QPushButton* saveButton() const { return child<QPushButton>(m_dialog.get(), "oSaveBtn"); }
    QPushButton* menuButton(const QString& title) const
    {
        // The buttons share one object name and differ in their text. The title must be one of the
        // menu, as the iterator is used without a check. Hidden buttons are found too.
        const auto buttons = m_dialog->findChildren<QPushButton*>("oCfgBtn");
        return *std::find_if(buttons.begin(), buttons.end(),
                             [&](auto* button) { return button->text() == title; });
    }

    void fill(const Entries& entries) const
    {
        // Goes through the names in sorted order, capitals first, not in the order written in the
        // test. Where one field depends on another, use two calls. Names that belong to a combo
        // box are chosen from its list, others are typed.
        for (const QString& name : entries.keys())
            (page()->findChild<QComboBox*>(name) ? chooseEntry : typeInto)(page(), name, entries[name]);
    }
    QString shown(const QString& name) const
    {
        // Tried in this order: an address widget, a combo box, and then a line edit, which has to
        // exist.
        if (const auto* address = page()->findChild<IpWidget*>(name))
            return address->ipAddress();
        const auto* combo = page()->findChild<QComboBox*>(name);
        return combo ? combo->currentText() : child<QLineEdit>(page(), name)->text();
    }

    /// Agrees to every question. Returns what the message boxes said.
    template <class Action>
    static QStringList agreeDuring(Action action)
    {
        QStringList messages;
        // The text is read before the click, since the box is gone afterwards.
        answerDuring(action, [&messages](QWidget* box) {
            messages << child<QLabel>(box, "oMsgLabel")->text();
            click(box, "oOkBtn");
        });
        return messages;
    }
    QStringList press(const QString& text) const
    {
        // A failed QVERIFY leaves just the lambda. The test is marked as failed but goes on after
        // press().
        return agreeDuring([&] { QVERIFY(click(m_dialog.get(), text)); });
    }
    /// Returns the banner that follows.
    QString save(const QString& button = "Save") const
    {
        // Cleared first, or the result of an earlier save would be taken for the new one.
        child<CResultBanner>(m_dialog.get())->clear();
        const QStringList messages = press(button);
        // Without a banner in 20 seconds the texts of the message boxes come back, joined by '|',
        // so that a failed comparison tells what the dialog has said instead.
        return QTest::qWaitFor([this] { return !banner().isEmpty(); }, 20000) ? banner() : messages.join('|');
    }

    // Declared first and so destroyed last: the folder must outlast the engine and the dialog.
    const ProgramFolder m_folder;
    std::unique_ptr<WarningGuard> m_guard;
    CCfgCenterThread m_engine;
    CUIDeviceBean m_dev;
    // Declared after the engine, so that the dialog goes before the object it is connected to.
    std::unique_ptr<CBasicCfgDlg> m_dialog;
    bool m_saved = false;
};

QTEST_MAIN(BasicDialog)
#include "BasicDialog.moc"
