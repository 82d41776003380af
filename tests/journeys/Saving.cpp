/*
 * Checks which devices a save puts into a project, how the program words success or refusal, and
 * when leaving it raises the question about unsaved devices. The tests start the program on a
 * described site and often exchange that site with travel while it runs, so that the list changes
 * under a selection or an open dialog. Saving goes through saveInto, which works the dialogs and
 * can leave the first one open until a condition holds. The outcome is read from the stored
 * devices, the toast, or the question asked at the end.
 */
#include "CTitleFrame.h"
#include "projects/CProjectTableView.h"
#include "support/Eventually.h"
#include "support/Installer.h"
#include "support/Mouse.h"
#include "support/Quit.h"
#include "support/Toast.h"
#include "support/Typing.h"
#include "widgets/CommonPageWdt.h"

#include <QCheckBox>

namespace
{

/// A site where no search finds anything, as at the office.
const char* const Nothing = R"({"devices": [{"address": "10.99.0.1", "local": false}]})";

/// Cameras at these last numbers of their addresses, which are also those of their serial numbers.
QString site(const QList<int>& numbers, const QString& serial = "S")
{
    QStringList cameras;
    for (const int number : numbers)
        cameras << QStringLiteral(R"({"address": "10.64.0.%1", "serial": "%2%1", "mac": "%3%1"})")
                       .arg(QString::number(number), serial,
                            (serial.toUtf8().toHex() + "0000000000").left(11));
    return QStringLiteral(R"({"devices": [%1]})").arg(cameras.join(','));
}

} // namespace

/// What an installer saves into projects, and what the program says of the rest.
class Saving : public QObject
{
    Q_OBJECT

private slots:
    void savesWhatTheDialogCounts_data()
    {
        QTest::addColumn<QString>("siteNow");
        QTest::addColumn<QString>("button"); // pressed before the dialog opens
        QTest::addColumn<bool>("checksOne");
        QTest::addColumn<QStringList>("saved");
        // The dialog opens on five cameras, 4 to 8. The sixth, 9, answers late and joins the list
        // while the dialog is open, so it must be neither counted nor saved.
        QTest::newRow("a search finds more")
            << site({4, 5, 6, 7, 8, 9}) << "Search" << false << QStringList{"S4", "S5", "S6", "S7", "S8"};
        // S5 is checked, and T5 takes over its address while the dialog is open. What gets saved
        // is the device that was chosen, not the one that answers now.
        QTest::newRow("another device answers at the checked row")
            << site({5, 6, 7, 8}, "T") << "Refresh" << true << QStringList("S5");
    }
    void savesWhatTheDialogCounts()
    {
        QFETCH(QString, siteNow);
        QFETCH(QString, button);
        QFETCH(bool, checksOne);
        QFETCH(QStringList, saved);
        RunningProgram program(site({5, 6, 7, 8}));
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(4));
        travel(siteNow);
        // The two delays keep the search or refresh going until the dialog is open; otherwise the
        // list could have settled before and there would be no change to wait for.
        SiteControl::inject(Fault("KAVRIX_Login_V30").takes(60));
        SiteControl::inject(Fault("KAVRIX_Discovery").of("10.64.0.9").takes(20));
        if (checksOne)
            clickRow(program, 0);
        QVERIFY(starts(installer, button));
        // The search row waits here for its fifth camera. In the refresh row the condition holds
        // at once, with four devices listed and one expected.
        QTRY_VERIFY(installer.devices().size() >= saved.size());

        QString title;
        // Taken before the dialog opens. The condition below keeps the dialog waiting until the
        // list differs from this, so the save is confirmed after the change.
        const QStringList before = serials(installer.devices());
        saveInto(program, "Harbour", [&](QWidget* dialog) {
            title = dialog->windowTitle();
            return serials(installer.devices()) != before;
        });
        QCOMPARE(title, QStringLiteral("Save Device (%1 device(s) selected )").arg(saved.size()));
        QTRY_COMPARE(serials(Installer::storedIn("Harbour")), saved);
    }

    void countsNoCheckedRowThatHasLeftThePage()
    {
        // The first camera is known from before, and is off at first.
        RunningProgram program(site({1, 5, 6, 7, 8}));
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(5));
        // Puts camera 1 into a project while it can be reached, so that the program knows it when
        // it comes back later.
        QVERIFY(installer.save("Yard"));
        travel(site({5, 6, 7, 8}));
        program.restart();
        QVERIFY(installer.seesDevices(4));
        // With four rows to a page, cameras 5 to 8 fill the first one. When camera 1 returns, the
        // page holds 1, 5, 6 and 7, and camera 8, one of the two checked, moves to the second.
        for (CommonPageWdt* pages : program.window()->findChildren<CommonPageWdt*>())
            pages->setPageSizeList({4});
        // Rows count from 0, so these are cameras 7 and 8; the Control key adds the second to the
        // first.
        clickRow(program, 2);
        clickRow(program, 3, Qt::ControlModifier);
        QCOMPARE(program.find<QLabel>("oSelectCntLbl")->text(), "2");

        travel(site({1, 5, 6, 7, 8}));
        QVERIFY(starts(installer, "Search"));
        QVERIFY(installer.seesDevices(5));
        // Only camera 7 is still both checked and on the page. The label, the dialog's title and
        // the saved devices must all agree on that.
        QTRY_COMPARE(program.find<QLabel>("oSelectCntLbl")->text(), "1");
        QString title;
        saveInto(program, "Harbour", [&](QWidget* dialog) {
            title = dialog->windowTitle();
            return true;
        });
        QCOMPARE(title, "Save Device (1 device(s) selected )");
        QTRY_COMPARE(serials(Installer::storedIn("Harbour")), QStringList("S7"));
    }

    /// The question is about devices that no project holds, and about no others.
    void asksAtTheEndForWhatIsNotSaved()
    {
        const QString plain = "Do you want to quit?";
        const QString save = "There are still device(s) in the default project that haven't been saved to a "
                             "custom project. Save before exiting?";
        RunningProgram program(site({1, 2, 3}));
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(3));
        installer.checkAll();
        // The change is done when the status column reports success for all three cameras; waiting
        // for fewer would let the saves below start too early.
        QVERIFY(installer.changePassword("Harbour#2024", [&] {
            return installer.column(CBasicTableModel::StatusColumn)
                       .values()
                       .count("Modification succeeded") == 3;
        }));
        clickRow(program, 0);
        saveInto(program, "Harbour");
        QTRY_COMPARE(Installer::storedIn("Harbour").size(), 1);
        // One of three cameras is saved, so two are still without a project. Both ways out of the
        // program have to ask about them.
        QCOMPARE(askedAtTheEnd(program), save);
        QCOMPARE(askedAtTheEnd(program, true), save);

        // Rows 1 and 2 are the remaining cameras. The stored count of three shows that this save
        // adds to the project instead of replacing its content.
        clickRow(program, 1);
        clickRow(program, 2, Qt::ControlModifier);
        saveInto(program, "Harbour");
        QTRY_COMPARE(Installer::storedIn("Harbour").size(), 3);
        QCOMPARE(askedAtTheEnd(program), plain);

        program.restart();
        QVERIFY(installer.seesDevices(3));
        // After a new start the cameras are found again, and must be recognised as those that
        // Harbour holds.
        QCOMPARE(askedAtTheEnd(program), plain);
    }

    /// It was prepared at the office, and the program stayed open.
    void aProjectLearnsWhoADeviceIsThatWasAddedByItsAddress()
    {
        RunningProgram program(Nothing);
        program.start();
        const Installer installer(program);
        addOffline(installer, "870293");
        QTRY_COMPARE(installer.devices().size(), 1);
        saveInto(program, "Harbour");
        QTRY_COMPARE(Installer::storedIn("Harbour").size(), 1);

        // The device that was entered by hand now answers at its address, and a search can tell
        // its serial number.
        travel(site({1}));
        QVERIFY(starts(installer, "Search"));
        QTRY_COMPARE(installer.device("10.64.0.1").m_strSerialNum, "S1");
        QVERIFY(starts(installer, "Refresh"));
        saveInto(program, "Harbour");
        // Exactly one serial number: the second save has to complete the entry made by address,
        // not put another one beside it.
        QTRY_COMPARE(serials(Installer::storedIn("Harbour")), QStringList("S1"));
        const CUIDeviceBean listed = installer.device("10.64.0.1");
        const CUIDeviceBean stored = Installer::storedIn("Harbour").first();
        // Without this, two empty names would pass the comparison that follows.
        QVERIFY(!listed.m_strDevName.isEmpty());
        QCOMPARE(stored.m_strDevName, listed.m_strDevName);
        QCOMPARE(stored.m_strModel, listed.m_strModel);
        QCOMPARE(stored.m_lDevType, listed.m_lDevType);
    }

    /// The installer has learnt another password since the project was prepared.
    void aProjectGetsTheLatestLoginOfADeviceThatIsKnownByItsAddress()
    {
        RunningProgram program(Nothing);
        const Installer installer(program);
        // The three rounds are a first save, one with a changed password and one that repeats the
        // last. Each has to report success and leave a single entry, and the project outlives the
        // end of the program between them.
        for (const char* const password : {"870293", "Harbour#2024", "Harbour#2024"}) {
            program.start();
            addOffline(installer, password);
            QTRY_COMPARE(installer.devices().size(), 1);
            QCOMPARE(saidAfterSavingInto(program, "Harbour"), "Saved successfully.");
            const QList<CUIDeviceBean> stored = Installer::storedIn("Harbour").values();
            QCOMPARE(stored.size(), 1);
            QCOMPARE(stored.first().m_strPassword, password);
            QCOMPARE(askedAtTheEnd(program), "Do you want to quit?");
            program.end();
        }
    }

    /// The project's camera may be another one than the installer means, and its login works.
    void doesNotClaimToHaveSavedAnAddressWhereTheProjectHasACamera()
    {
        RunningProgram program(site({1}));
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(1));
        saveInto(program, "Harbour");
        QTRY_COMPARE(Installer::storedIn("Harbour").size(), 1);
        const CUIDeviceBean camera = Installer::storedIn("Harbour").first();
        // Nothing is found any more, so after the restart the address can be listed only by adding
        // it by hand.
        travel(Nothing);
        program.restart();
        addOffline(installer, "Yard#2024");
        QTRY_COMPARE(installer.devices().size(), 1);
        QCOMPARE(saidAfterSavingInto(program, "Harbour"), "Unable to save!");
        // Compares the whole entry, so the refused save must not have touched the camera's login
        // either.
        QCOMPARE(Installer::storedIn("Harbour").values(), QList<CUIDeviceBean>{camera});
        QVERIFY(askedAtTheEnd(program).contains("haven't been saved"));
        // Yard has no camera at that address, so it takes the device. That must not make Harbour
        // accept it, and saving into Yard again meets its own entry, which is no conflict.
        QCOMPARE(saidAfterSavingInto(program, "Yard"), "Saved successfully.");
        QCOMPARE(saidAfterSavingInto(program, "Harbour"), "Unable to save!");
        QCOMPARE(saidAfterSavingInto(program, "Yard"), "Saved successfully.");
    }

private:
    // The address is fixed to that of camera 1 in site(), which lets a test have the real camera
    // appear there later. The check box adds the device without its having to answer.
    static void addOffline(const Installer& installer, const QString& password)
    {
        answerDuring([&] { installer.press("Add"); },
                     [&](QWidget* dialog) {
                         typeInto(dialog, "oIpWgt", "10.64.0.1");
                         typeInto(dialog, "oUserEdt", "admin");
                         typeInto(dialog, "oPwdEdt", password);
                         child<QCheckBox>(dialog, "oAddIpOfflineCbx")->click();
                         click(dialog, "OK");
                     });
    }
    // Exchanges the site under the running program, which is not told of it; a search, a refresh
    // or a restart has to find out.
    static void travel(const QString& site)
    {
        SiteControl::load(site);
        SiteControl::setTimeScale(20);
    }
    /// An earlier search or refresh may not have ended yet.
    static bool starts(const Installer& installer, const QString& button)
    {
        // A press that brings up a message did not start anything, so it is repeated until one
        // passes without a message.
        return eventually([&] { return messagesDuring([&] { installer.press(button); }).isEmpty(); });
    }
    static QStringList serials(const QMap<qint64, CUIDeviceBean>& devices)
    {
        QStringList serials;
        for (const CUIDeviceBean& dev : devices)
            serials << dev.m_strSerialNum;
        // The map is ordered by its keys, which the tests do not know; sorting makes the lists
        // comparable.
        serials.sort();
        return serials;
    }
    static void clickRow(const RunningProgram& program, int row, Qt::KeyboardModifiers modifiers = {})
    {
        auto* table = child<QTableView>(program.find<CBasicMainWgt>(), "oTableView");
        const QModelIndex address = table->model()->index(row, CBasicTableModel::IpColumn);
        QTest::mouseClick(table->viewport(), Qt::LeftButton, modifiers, table->visualRect(address).center());
    }
    /// Saves into the project of that name, which is made when there is none, as soon as the condition holds.
    template <class Condition>
    static void saveInto(const RunningProgram& program, const QString& project, Condition mayGoOn)
    {
        // Decided before the dialog opens, from the names in the title bar's menu, and kept for
        // all calls of the handler.
        const bool isNew = program.find<ProjectComboBox>("comboProject")->findText(project) < 0;
        answerDuring([&] { click(program.find<CBasicMainWgt>(), "Save Device"); },
                     [&](QWidget* dialog) {
                         auto* table = dialog->findChild<CProjectTableView*>();
                         // Returning without a click leaves the dialog open, and the condition is
                         // tried again when the handler is next called. It applies to the project
                         // list alone, not to the name dialog.
                         if (table && !mayGoOn(dialog))
                             return;
                         if (table && isNew) {
                             click(dialog, "Add Project");
                             return;
                         }
                         if (!table)
                             typeInto(dialog, "oProName", project);
                         // Reached with a table only for a project that exists already: its row is
                         // chosen by name. For a new project there is no table here, and the name
                         // typed above takes its place.
                         for (int row = 0; table && row < table->model()->rowCount(); ++row) {
                             const QModelIndex name = table->model()->index(row, 1);
                             if (name.data(CVTTableModel::CellTextRole) == project)
                                 clickOn(table->viewport(), table->visualRect(name).center());
                         }
                         click(dialog, "OK");
                     });
    }
    static void saveInto(const RunningProgram& program, const QString& project)
    {
        saveInto(program, project, [](QWidget*) { return true; });
    }
    static QString saidAfterSavingInto(const RunningProgram& program, const QString& project)
    {
        // Takes away a toast left by an earlier step, so that the text returned belongs to this
        // save. It stays empty if none appears in time.
        takeToast();
        saveInto(program, project);
        QString said;
        eventually([&] { return !(said = takeToast()).isEmpty(); });
        return said;
    }
    /// The first thing that the cross in the title bar asks, or the desktop's way out. The program goes on.
    static QString askedAtTheEnd(const RunningProgram& program, bool byDesktop = false)
    {
        QStringList asked;
        const auto leave = [&] {
            if (byDesktop)
                program.window()->close();
            else
                clickOn(child<QPushButton>(program.find<CTitleFrame>(), "CustomCloseBtn"), {5, 5});
        };
        const bool quit = quits([&] {
            answerDuring(leave, [&](QWidget* dialog) {
                // Noting the text and closing the dialog without choosing a button makes the
                // program stay, so a test can ask several times.
                asked << dialog->findChild<QLabel*>("oMsgLabel")->text();
                dialog->close();
            });
        });
        // A program that quits gives a sentence that matches no expected question, so the
        // comparison fails with a readable text.
        return quit ? "It ends at once." : asked.value(0);
    }
};

QTEST_MAIN(Saving)
#include "Saving.moc"
