/*
 * Presses the buttons of the maintenance dialog for different device types, paths and answers, and
 * compares the choice it hands back through getMtnInfo(). Clicks that open further windows run
 * inside helpers that answer these windows meanwhile. Buttons and path fields share one numbering,
 * 0 for diagnosis, 1 for import and 2 for export, which the data tables use too. Other tests cover
 * the paths kept from one dialog to the next, the file filter and the password prompt.
 */
#include "base/Common.h"
#include "maintenance/CMtnmaintainDlg.h"
#include "maintenance/CPasswordDlg.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"

#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QtTest>

/// What the maintenance dialog returns for which device, path and answers.
class MaintenanceChoice : public QObject
{
    Q_OBJECT

private slots:
    // QTest calls this before each test function and each data row, so a row starts with a fresh
    // program folder.
    void init()
    {
        m_folder = std::make_unique<ProgramFolder>();
        m_guard = std::make_unique<WarningGuard>();
    }

    void cleanup()
    {
        // The guard was made last and goes first, while the folder still exists.
        m_guard.reset();
        m_folder.reset();
    }

    void choosesAnOperation_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<int>("button"); // Export diagnosis, Import, Export
        QTest::addColumn<QString>("path");
        QTest::addColumn<QStringList>("dialogs");
        QTest::addColumn<bool>("encrypted");
        const QString restart = "Message: This operation will cause the device to restart. Continue?";
        QTest::newRow("camera, diagnosis") << 1 << 0 << "/a" << QStringList() << false;
        QTest::newRow("indoor station, diagnosis") << 6 << 0 << "/a" << QStringList() << false;
        // A camera's export asks for a password, while a recorder's goes ahead without a question
        // and stays unencrypted.
        QTest::newRow("camera, export") << 1 << 2 << "/a" << QStringList{"Encrypt File"} << true;
        QTest::newRow("recorder, export") << 101 << 2 << "/a" << QStringList() << false;
        // Names ending in .tgz or .xml count as plain. A name without an extension, such as /a/b,
        // counts as encrypted, which puts the password prompt before the restart question.
        QTest::newRow("plain file") << 1 << 1 << "/a/b.tgz" << QStringList{restart} << false;
        QTest::newRow("plain file of a recorder") << 101 << 1 << "/a/b.xml" << QStringList{restart} << false;
        QTest::newRow("encrypted file") << 101 << 1 << "/a/b" << QStringList{"Decrypt File", restart} << true;
    }
    void choosesAnOperation()
    {
        QFETCH(int, type);
        QFETCH(int, button);
        QFETCH(QString, path);
        QFETCH(bool, encrypted);
        CMtnmaintainDlg dialog(nullptr, path, path, path);
        dialog.setDevInfo(device(type));
        // The import field need not show the path given to the constructor, as
        // remembersEachPathAtOnce() finds, so it is filled by hand.
        edit(dialog, 1)->setText(path);
        QStringList shown;
        answerDuring([&] { buttons(dialog)[button]->click(); },
                     [&](QWidget* window) {
                         if (auto* box = qobject_cast<CMsgDlg*>(window)) {
                             shown << message(box);
                         } else {
                             // A window that is no message box is taken for the password prompt.
                             // Both kinds have a button named oOkBtn, so the click below serves
                             // them alike.
                             shown << window->windowTitle();
                             window->findChild<QLineEdit*>("oPswdEdt")->setText("Key-1");
                         }
                         window->findChild<QPushButton*>("oOkBtn")->click();
                     });
        // Checks which windows came and in what order; a missing or an extra question fails here.
        QTEST(shown, "dialogs");
        QCOMPARE(dialog.result(), int(QDialog::Accepted));
        const stMtnParam choice = dialog.getMtnInfo();
        // The operations count from 1: button 1, the import, gives type 2.
        QCOMPARE(choice.m_nMtnType, button + 1);
        QCOMPARE(choice.m_strPath, path);
        QCOMPARE(choice.m_bEncrypted, encrypted);
        QCOMPARE(choice.m_strPassword, encrypted ? "Key-1" : "");
    }

    void refuses_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<int>("button");
        QTest::addColumn<QString>("path");
        QTest::addColumn<QString>("message");
        // Each row has one obstacle. The indoor station does have a path, the rows without a path
        // use a supported camera, and the last row has both, so the refused restart alone stops
        // it.
        QTest::newRow("indoor station, import") << 6 << 1 << "/a.tgz"
                                                << "Message: Unsupported device type.";
        QTest::newRow("indoor station, export") << 6 << 2 << "/a"
                                                << "Message: Unsupported device type.";
        QTest::newRow("no diagnosis folder") << 1 << 0 << ""
                                             << "Message: Please select a path first.";
        QTest::newRow("no file") << 1 << 1 << ""
                                 << "Message: Please select the configuration file.";
        QTest::newRow("no export folder") << 1 << 2 << ""
                                          << "Message: Please select a path first.";
        QTest::newRow("restart refused")
            << 1 << 1 << "/a.tgz"
            << "Message: This operation will cause the device to restart. Continue?";
    }
    void refuses()
    {
        QFETCH(int, type);
        QFETCH(int, button);
        QFETCH(QString, path);
        QFETCH(QString, message);
        CMtnmaintainDlg dialog(nullptr, path, path, path);
        dialog.setDevInfo(device(type));
        edit(dialog, 1)->setText(path);
        // Shown first, because the check that the dialog stayed open would otherwise fail from the
        // start.
        dialog.show();
        QCOMPARE(messagesDuring([&] { buttons(dialog)[button]->click(); }), QStringList(message));
        QVERIFY(dialog.isVisible());
        QCOMPARE(dialog.getMtnInfo().m_nMtnType, int(stMtnParam::None));
    }

    void startsNothingByMistake()
    {
        // For a camera with all paths given, the diagnosis export needs no further answer, so if
        // Return pressed its button the dialog would close and the test would fail.
        CMtnmaintainDlg dialog(nullptr, "/a", "/a", "/a");
        dialog.setDevInfo(device(1));
        dialog.show();
        // A QDialog can pass Return on to a default button, even if another widget or none has the
        // focus.
        QTest::keyClick(dialog.focusWidget() ? dialog.focusWidget() : &dialog, Qt::Key_Return);
        QVERIFY(dialog.isVisible());
    }

    void remembersEachPathAtOnce()
    {
        const QString folder = m_folder->path();
        m_folder->write("exports/gate.tgz", {});
        {
            // No operation is started in this block. The paths have to be kept by the browsing
            // alone and outlive the dialog, which is destroyed at the closing brace.
            CMtnmaintainDlg dialog(nullptr, "/export", "/import", "/diagnosis");
            dialog.setDevInfo(device(1));
            QCOMPARE(edit(dialog, 0)->text(), "/diagnosis");
            QCOMPARE(edit(dialog, 1)->text(), QString());
            QCOMPARE(edit(dialog, 2)->text(), "/export");
            browse(dialog, 0, folder + "exports");
            browse(dialog, 1, folder + "exports/gate.tgz");
            browse(dialog, 2, folder + "res");
            // Choosing nothing must not wipe the folder picked just before; the next dialog still
            // expects res.
            browse(dialog, 2, {});
        }
        CMtnmaintainDlg next(nullptr, "/export", "/import", "/diagnosis");
        QCOMPARE(edit(next, 0)->text(), folder + "exports");
        QCOMPARE(edit(next, 1)->text(), folder + "exports/gate.tgz");
        QCOMPARE(edit(next, 2)->text(), folder + "res");

        // Once the file is gone, the remembered path falls back to its folder: exports/gate.tgz
        // becomes exports/.
        QFile::remove(folder + "exports/gate.tgz");
        CMtnmaintainDlg last(nullptr, "/export", "/import", "/diagnosis");
        QCOMPARE(edit(last, 1)->text(), folder + "exports/");
    }

    void showsTheBackupsOfCamerasAtFirst()
    {
        // Written in sorted order, since the names found are sorted before the comparison. They
        // cover a name with .tgz, one without an extension and one with digits added; notes.txt
        // must be filtered out.
        const QStringList backups{"IPC-P1_10.0.0.1_config.tgz", "IPC-R4_10.0.0.2_config",
                                  "IPC-R4_10.0.0.2_config_20241231235959"};
        for (const QString& name : backups + QStringList("notes.txt"))
            m_folder->write("exports/" + name, {});
        CMtnmaintainDlg dialog(nullptr, {}, m_folder->path() + "exports/", {});
        dialog.setDevInfo(device(DT_IPC_1));
        QStringList shown;
        bool looked = false;
        answerDuring([&] { edit(dialog, 1)->findChild<QPushButton*>()->click(); },
                     [&](QWidget* window) {
                         // The handler may be called more than once, and a second look would add
                         // the names again.
                         if (std::exchange(looked, true))
                             return;
                         auto* files = window->findChild<QListView*>("listView");
                         const auto count = [&] { return files->model()->rowCount(files->rootIndex()); };
                         // The file model loads a folder in the background, so rows can arrive
                         // after the window opens. The result of the wait is dropped, because the
                         // comparison at the end fails with the names themselves.
                         static_cast<void>(QTest::qWaitFor([&] { return count() == backups.size(); }, 2000));
                         for (int row = 0; row < count(); ++row)
                             shown << files->model()->index(row, 0, files->rootIndex()).data().toString();
                         window->close();
                     });
        shown.sort();
        QCOMPARE(shown, backups);
    }

    void passwordPromptWantsAPassword()
    {
        CPasswordDlg prompt;
        auto* password = prompt.findChild<QLineEdit*>("oPswdEdt");
        auto* tip = prompt.findChild<QLabel*>("labErrorTip");
        prompt.show();
        QTest::keyClick(&prompt, Qt::Key_Return);
        // The tip can count as visible only while the prompt itself is shown, hence the show()
        // before it.
        QVERIFY(prompt.isVisible() && tip->isVisible());
        password->setText("Key-1");
        QTest::keyClick(&prompt, Qt::Key_Return);
        QCOMPARE(prompt.result(), int(QDialog::Accepted));

        prompt.show();
        // Showing the prompt again keeps the accepted password but hides the tip. Escape then has
        // to clear the password, so that a cancelled prompt returns none.
        QCOMPARE(prompt.getPassword(), "Key-1");
        QVERIFY(!tip->isVisible());
        QTest::keyClick(&prompt, Qt::Key_Escape);
        QCOMPARE(prompt.result(), int(QDialog::Rejected));
        QCOMPARE(prompt.getPassword(), QString());
    }

private:
    static CUIDeviceBean device(int type)
    {
        CUIDeviceBean dev;
        dev.m_lDevType = type;
        return dev;
    }

    static QLineEdit* edit(CMtnmaintainDlg& dialog, int index)
    {
        // The diagnosis folder is in oExportPathEdit and the export folder in oExportCfgEdit. The
        // order has to match that of buttons().
        static const char* const names[] = {"oExportPathEdit", "oImportCfgEdit", "oExportCfgEdit"};
        return dialog.findChild<QLineEdit*>(names[index]);
    }

    /// The buttons that start an operation, top down.
    static QList<QPushButton*> buttons(CMtnmaintainDlg& dialog)
    {
        QList<QPushButton*> found;
        for (auto* button : dialog.findChildren<QPushButton*>("BasicBtn")) {
            // The browse buttons are children of their line edits. Skipping them leaves the
            // indexes 0 to 2 to the operations.
            if (!qobject_cast<QLineEdit*>(button->parent()))
                found << button;
        }
        return found;
    }

    static void browse(CMtnmaintainDlg& dialog, int index, const QString& path)
    {
        chooseFile(path, [&] { edit(dialog, index)->findChild<QPushButton*>()->click(); });
    }

    static QString message(CMsgDlg* box)
    {
        return box->windowTitle() + ": " + box->findChild<QLabel*>("oMsgLabel")->text();
    }

    std::unique_ptr<ProgramFolder> m_folder;
    std::unique_ptr<WarningGuard> m_guard;
};

QTEST_MAIN(MaintenanceChoice)
#include "MaintenanceChoice.moc"
