/*
 * Drives the running program through its own windows against a described site of twelve cameras,
 * and checks what becomes of projects as they are made, switched, renamed, deleted and reopened. A
 * test first waits until the devices are listed, then presses buttons while answerDuring hands the
 * dialogs that open to a handler. Results are read in three places that have to agree: the
 * widgets, the managers that query the stored projects and devices, and a second SQLite connection
 * to the program's file. That connection also holds the file at chosen moments, so that a deletion
 * has to wait or finishes while somebody else is at work.
 */
#include "CTitleFrame.h"
#include "base/Common.h"
#include "projects/CAddProject.h"
#include "projects/CProjectCardWgt.h"
#include "projects/CProjectDialog.h"
#include "projects/CProjectTableView.h"
#include "projects/ProjectComboBox.h"
#include "solution/CSolutionSettings.h"
#include "support/Installer.h"
#include "support/ModalAnswers.h"
#include "support/Quit.h"
#include "support/RunningProgram.h"
#include "support/SqliteFile.h"
#include "widgets/CVTTableModel.h"

#include <QCheckBox>
#include <QLineEdit>

static const char* const Site =
    R"({"generate": [{"count": 12, "from": "10.64.0.1", "type": 1, "model": "IPC-R4",
    "name": "Camera %n"}]})";
// Must equal "count" in Site: showsDevices waits for exactly this number, so a mismatch would make
// the first check of a test run into its timeout.
static constexpr int DeviceCount = 12;

/// An installer keeps the devices of several sites in projects.
class Projects : public QObject
{
    Q_OBJECT

private slots:
    // The steps build on each other and cannot be reordered: the rename needs the saved Riverside,
    // the restart needs the new name, and the last deletion needs Harbour to be there and empty.
    void keepsASiteFromTheFirstSearchToItsEnd()
    {
        RunningProgram program(Site);
        program.start();
        QVERIFY(showsDevices(program, DeviceCount));

        // Save what the search has found, into a project that is made on the way.
        QStringList titles;
        // One handler serves both dialogs. The project dialog has no name field and is sent on to
        // "Add Project"; the dialog that then opens has one, gets the name and is confirmed.
        answerDuring([&] { click(program.window(), "Save Device"); },
                     [&](QWidget* dialog) {
                         // The handler may meet the same dialog more than once, so a pair of title
                         // and class is noted the first time only. The comparison below then shows
                         // the order of the dialogs, whatever the number of calls.
                         if (!titles.contains(dialog->windowTitle() + dialog->metaObject()->className()))
                             titles.append(dialog->windowTitle() + dialog->metaObject()->className());
                         if (auto* name = dialog->findChild<QLineEdit*>("oProName")) {
                             name->setText("Riverside");
                             click(dialog, "OK");
                         } else {
                             click(dialog, "Add Project");
                         }
                     });
        QCOMPARE(titles, (QStringList{"Save Device (12 device(s) selected )CProjectDialog",
                                      "Save Device (12 device(s) selected )CAddProject"}));
        // The devices may be written after the dialogs have closed, hence the retry.
        QTRY_COMPARE(storedIn("Riverside"), DeviceCount);
        // Saving into a new project does not switch to it, unlike adding one with btnAddPro below.
        QCOMPARE(menu(program)->currentText(), QString("Default Project"));

        // Another, empty one is on show at once.
        answerDuring([&] { program.find<QPushButton>("btnAddPro")->click(); },
                     [](QWidget* dialog) {
                         dialog->findChild<QLineEdit*>("oProName")->setText("Harbour");
                         click(dialog, "OK");
                     });
        QCOMPARE(menu(program)->currentText(), QString("Harbour"));
        QVERIFY(showsDevices(program, 0));

        // Back to the first, and another name for it.
        inProjectList(program, "Riverside", &CProjectTableView::sigChange);
        QCOMPARE(menu(program)->currentText(), QString("Riverside"));
        QVERIFY(showsDevices(program, DeviceCount));
        // The edit opens a name dialog, which inProjectList answers with the old name plus "
        // Campus".
        inProjectList(program, "Riverside", &CProjectTableView::sigEdit);
        QCOMPARE(menu(program)->currentText(), QString("Riverside Campus"));
        // No retry here: by the time the list has closed, the project has to be stored under its
        // new name with its twelve devices still attached.
        QCOMPARE(storedIn("Riverside Campus"), DeviceCount);

        // All of it is there after a new start.
        program.restart();
        // The renamed project keeps its place before Harbour; the order is neither alphabetical
        // nor that of the last change.
        QCOMPARE(names(program), (QStringList{"Default Project", "Riverside Campus", "Harbour"}));
        // Index 1 is Riverside Campus, by the order just checked.
        menu(program)->setCurrentIndex(1);
        QVERIFY(showsDevices(program, DeviceCount));

        // The site is done: with its project go its devices, and the menu shows the next project.
        inProjectList(program, "Riverside Campus", &CProjectTableView::sigDelete);
        QTRY_COMPARE(names(program), (QStringList{"Default Project", "Harbour"}));
        QCOMPARE(menu(program)->currentText(), QString("Harbour"));
        // The project card has a combo box of its own, which must follow the one in the title bar.
        QCOMPARE(program.find<CProjectCardWgt>()->findChild<ProjectComboBox*>()->currentText(),
                 QString("Harbour"));
        QVERIFY(showsDevices(program, 0));
        std::list<CUIDeviceBean> stored;
        // Harbour is empty, so any device still found here would be left over from the deleted
        // project.
        CDevManager::instance()->QueryElement(stored);
        QCOMPARE(int(stored.size()), 0);
    }

    /// Nothing can be saved into a project, or found for it, while its deletion waits for the file.
    void offersNoProjectWhoseDeletionWaits()
    {
        RunningProgram program(Site);
        program.start();
        QVERIFY(showsDevices(program, DeviceCount));
        const Installer installer(program);
        QVERIFY(installer.save("Riverside"));
        QVERIFY(installer.save("Harbour"));
        installer.openProject("Riverside");
        SqliteFile other(program.folder.path() + "vttv3.db");
        // BEGIN alone takes no lock in SQLite; the SELECT takes a shared one that lasts until
        // COMMIT. While it is held, the program cannot complete its deletion in the file.
        other.run("BEGIN; SELECT * FROM tbl_device");

        inProjectList(program, "Riverside", &CProjectTableView::sigDelete);
        // Without a retry: the menu has to drop the project at once, although the file still holds
        // it.
        QCOMPARE(names(program), (QStringList{"Default Project", "Harbour"}));
        QCOMPARE(menu(program)->currentText(), QString("Harbour"));
        QStringList offered;
        answerDuring([&] { program.find<QPushButton>("btnShowPro")->click(); },
                     [&](QWidget* dialog) {
                         const auto* rows = dialog->findChild<CProjectTableView*>()->model();
                         // Column 1 of the list holds the project's name. The expected result also
                         // shows that the default project is not offered here.
                         for (int row = 0; row < rows->rowCount(); ++row)
                             offered << rows->index(row, 1).data(CVTTableModel::CellTextRole).toString();
                         dialog->close();
                     });
        QCOMPARE(offered, QStringList("Harbour"));
        // The program's own connection may see the deletion before it is committed.
        QCOMPARE(other.run("SELECT fl_pro_name FROM tbl_project WHERE fl_pro_id>1"),
                 QStringList({"Riverside", "Harbour"}));

        other.run("COMMIT");
        // -1 means that no project of that name is stored, while 0 would mean that it is still
        // there without devices. The write has to wait its turn after the COMMIT, hence the long
        // timeout.
        QTRY_COMPARE_WITH_TIMEOUT(storedIn("Riverside"), -1, 30000);
        QCOMPARE(storedIn("Harbour"), DeviceCount);
    }

    /// The deletion waits for the file until the program ends, and nobody hears how it went.
    void deletesAProjectAtTheEndAsAWhole_data()
    {
        QTest::addColumn<bool>("isOnlyOne");
        QTest::newRow("the only one") << true;
        QTest::newRow("one of two") << false;
    }
    // The file is released just before the program ends, with no wait between, so the deletion has
    // to be completed by the ending program. Project, devices and settings must all go together,
    // and another project must lose nothing.
    void deletesAProjectAtTheEndAsAWhole()
    {
        QFETCH(bool, isOnlyOne);
        RunningProgram program(Site);
        program.start();
        QVERIFY(showsDevices(program, DeviceCount));
        const Installer installer(program);
        QVERIFY(installer.save("Riverside"));
        // The short circuit saves Harbour only in the row with two projects.
        QVERIFY(isOnlyOne || installer.save("Harbour"));
        // A setting kept under the project's name, changed here so that the last line can tell
        // whether it went with the project.
        QVERIFY(CSolutionSettings("Riverside").setSmartMode(true));
        SqliteFile other(program.folder.path() + "vttv3.db");
        other.run("BEGIN; SELECT * FROM tbl_device");
        inProjectList(program, "Riverside", &CProjectTableView::sigDelete);
        other.run("COMMIT");
        program.end();

        QCOMPARE(other.run("SELECT fl_pro_name FROM tbl_project WHERE fl_pro_id>1"),
                 isOnlyOne ? QStringList() : QStringList("Harbour"));
        // Harbour saved the same twelve devices, so exactly twelve rows must remain when it
        // exists.
        QCOMPARE(other.run("SELECT COUNT(*) FROM tbl_device"),
                 QStringList(QString::number(isOnlyOne ? 0 : DeviceCount)));

        // Another one of that name begins anew.
        program.start();
        QVERIFY(showsDevices(program, DeviceCount));
        QVERIFY(installer.save("Riverside"));
        // The settings are looked up by name, so a leftover would show up in the new project.
        QVERIFY(!CSolutionSettings("Riverside").isSmartMode());
    }

    void aDeletedProjectStaysAwayWhenAnotherProgramHoldsTheFileNext()
    {
        RunningProgram program(Site);
        program.start();
        QVERIFY(showsDevices(program, DeviceCount));
        const Installer installer(program);
        QVERIFY(installer.save("Riverside"));
        QVERIFY(installer.save("Harbour"));
        SqliteFile other(program.folder.path() + "vttv3.db");
        other.run("BEGIN; SELECT * FROM tbl_device");
        inProjectList(program, "Riverside", &CProjectTableView::sigDelete);
        bool finished = false;
        // Connected before the file is released, so that the signal cannot be missed.
        connect(installer.page(), &CBasicMainWgt::sigDeleteProFinished, this, [&] { finished = true; });
        other.run("COMMIT");
        // The program hears of its own success only after the other one has begun.
        while (other.run("SELECT fl_pro_name FROM tbl_project WHERE fl_pro_id>1") != QStringList("Harbour"))
            QThread::msleep(1);
        // The loop above sleeps without running an event loop, so the page has not yet handled its
        // success when this transaction takes the file.
        QCOMPARE(other.run("BEGIN EXCLUSIVE"), QStringList());

        // Waiting inside messagesDuring catches any message the page might show when it finishes
        // while the file is held; there must be none.
        QCOMPARE(messagesDuring([&] { QTRY_VERIFY_WITH_TIMEOUT(finished, 30000); }), QStringList());
        QCOMPARE(names(program), (QStringList{"Default Project", "Harbour"}));
        other.run("COMMIT");
    }

    void offersToSaveNewDevicesAtTheEnd()
    {
        RunningProgram program(Site);
        program.start();
        QVERIFY(showsDevices(program, DeviceCount));

        // "Save" leads to the projects, and the program goes on.
        QStringList dialogs;
        QVERIFY(!quits([&] {
            answerDuring([&] { program.find<CTitleFrame>()->closeWndSlot(); },
                         [&](QWidget* dialog) {
                             dialogs.append(dialog->metaObject()->className());
                             // The check box marks the question at the exit. The other dialog is
                             // the list of projects, which is closed without saving.
                             if (dialog->findChild<QCheckBox*>("cbxNoTipState"))
                                 click(dialog, "Save");
                             else
                                 dialog->close();
                         });
        }));
        QCOMPARE(dialogs, (QStringList{"CExitDlg", "CProjectDialog"}));
        QVERIFY(quits([&] {
            answerDuring([&] { program.find<CTitleFrame>()->closeWndSlot(); },
                         [](QWidget* dialog) { click(dialog, "Do Not Save"); });
        }));
    }

private:
    static ProjectComboBox* menu(const RunningProgram& program)
    {
        return program.find<ProjectComboBox>("comboProject");
    }
    static QStringList names(const RunningProgram& program)
    {
        QStringList names;
        for (int i = 0; i < menu(program)->count(); ++i)
            names.append(menu(program)->itemText(i));
        return names;
    }
    /// In the list and in the title bar, with nothing under way any more.
    static bool showsDevices(const RunningProgram& program, int count)
    {
        // Both numbers have to be right in the same look. A label that is no number reads as 0.
        return QTest::qWaitFor(
            [&] {
                const auto devices = program.find<CBasicMainWgt>()->getDevMap();
                return devices.size() == count && program.find<QLabel>("oCntLbl")->text().toInt() == count;
            },
            30000);
    }
    // Gives the number of devices in the first stored project of that name, or -1 when there is
    // none.
    static int storedIn(const QString& project)
    {
        std::list<CProjectBean> projects;
        CProManager::instance()->QueryProElement(&projects);
        for (const CProjectBean& stored : projects) {
            std::list<CUIDeviceBean> devices;
            if (stored.m_strProName == project) {
                CDevManager::instance()->GetElementsByProject(int(stored.m_lProId), devices);
                return int(devices.size());
            }
        }
        return -1;
    }

    static void press(CProjectTableView* table, int row, void (CProjectTableView::*button)(int))
    {
        emit(table->*button)(row);
    }
    static void press(CProjectTableView* table, int row,
                      void (CProjectTableView::*button)(const QModelIndex&))
    {
        emit(table->*button)(table->model()->index(row, 0));
    }
    // This kind of signal carries no row, so the row is checked first for the receiver to find.
    // The overload is picked by the signature of the signal that is passed in.
    static void press(CProjectTableView* table, int row, void (CProjectTableView::*button)())
    {
        static_cast<CVTTableModel*>(table->model())->checkOnly({row});
        emit(table->*button)();
    }
    /// Opens the project list, presses a button of the project, says yes to what is asked and closes the
    /// list.
    template <class Button>
    static void inProjectList(const RunningProgram& program, const QString& project, Button button)
    {
        // The handler sees the list at least twice: first to press the button, then to close it.
        // Dialogs without the table, a question or the name field, are confirmed in between.
        bool pressed = false;
        answerDuring([&] { program.find<QPushButton>("btnShowPro")->click(); },
                     [&](QWidget* dialog) {
                         auto* table = dialog->findChild<CProjectTableView*>();
                         if (!table) {
                             if (auto* name = dialog->findChild<QLineEdit*>("oProName"))
                                 name->setText(project + " Campus");
                             click(dialog, "OK");
                         } else if (pressed) {
                             dialog->close();
                         } else {
                             // Set before the press, because the press may open a further dialog
                             // and bring the handler back before it returns.
                             pressed = true;
                             // The row count is read anew on each pass, as a press may change the
                             // table. If no row has the name, nothing is pressed and the list is
                             // closed at the next call.
                             for (int row = 0; row < table->model()->rowCount(); ++row) {
                                 if (table->model()->index(row, 1).data(CVTTableModel::CellTextRole) ==
                                     project)
                                     press(table, row, button);
                             }
                         }
                     });
    }
};

// Q_OBJECT stands in a source file here, so the generated .moc has to be included after the class.
QTEST_MAIN(Projects)
#include "Projects.moc"
