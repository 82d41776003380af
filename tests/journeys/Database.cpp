#include "CTitleFrame.h"
#include "support/Devices.h"
#include "support/Installer.h"
#include "support/SqliteFile.h"

static constexpr int Cameras = 6;

/// The installer meets a database that is held, damaged or empty.
class Database : public QObject
{
    Q_OBJECT

private slots:
    void catchesUpWithAFileThatWasHeldAtTheStart()
    {
        RunningProgram program(cameraSite(Cameras));
        const Installer installer(program);
        program.start();
        QVERIFY(installer.seesDevices(Cameras));
        QVERIFY(installer.save("Harbour"));
        program.end();
        // Those are the devices of another site, but for one.
        SqliteFile other(path(program));
        other.run("UPDATE tbl_device SET fl_dev_name='Far', fl_dev_serialnum='far'||fl_dev_uuid, "
                  "fl_dev_mac='far'||fl_dev_uuid WHERE fl_dev_ip!='10.64.0.2'");
        other.run("BEGIN EXCLUSIVE");

        const QStringList said = start(program);
        QCOMPARE(said.size(), 1);
        QVERIFY2(said.first().contains("Another program holds"), qPrintable(said.first()));
        QVERIFY(installer.seesDevices(Cameras));
        other.run("COMMIT");
        QTRY_VERIFY_WITH_TIMEOUT(program.find<ProjectComboBox>("comboProject")->findText("Harbour") > 0,
                                 30000);

        QVERIFY(installer.save("Yard"));
        QCOMPARE(other.run("SELECT count(*) FROM tbl_device"), QStringList(QString::number(2 * Cameras - 1)));
        QCOMPARE(other.run("SELECT count(*) FROM tbl_device WHERE fl_dev_name='Far' AND fl_dev_pjtid='2'"),
                 QStringList(QString::number(Cameras - 1)));
    }

    void asksBeforeItForgetsAPasswordThatAHeldFileNeverTook()
    {
        RunningProgram program(cameraSite(Cameras));
        const Installer installer(program);
        program.start();
        QVERIFY(installer.seesDevices(Cameras));
        QVERIFY(installer.save("Harbour"));
        program.end();
        SqliteFile other(path(program));
        other.run("BEGIN EXCLUSIVE");
        start(program);
        QVERIFY(installer.seesDevices(Cameras));
        QVERIFY(!installer.page()->hasUnsavedChanges());

        installer.check("10.64.0.1");
        const auto isChanged = [&] { return installer.device("10.64.0.1").m_strPassword == "Harbour-2026"; };
        QVERIFY(installer.changePassword("Harbour-2026", isChanged));
        QVERIFY(installer.page()->hasUnsavedChanges());
        QCOMPARE(messagesDuring([&] { program.find<CTitleFrame>()->closeWndSlot(); }),
                 QStringList("Message: Some changes could not be saved yet and will be lost. Continue?"));

        // Who stays until the other program lets go loses nothing.
        other.run("COMMIT");
        QTRY_VERIFY_WITH_TIMEOUT(!installer.page()->hasUnsavedChanges(), 30000);
        installer.openProject("Harbour");
        QCOMPARE(installer.device("10.64.0.1").m_strPassword, QString("Harbour-2026"));
    }

    void saysWhatBecameOfADamagedFile_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<bool>("hasBackup");
        QTest::newRow("overwritten") << QByteArray(9000, 'x') << true;
        QTest::newRow("empty") << QByteArray() << true;
        QTest::newRow("without a backup") << QByteArray(9000, 'x') << false;
    }
    void saysWhatBecameOfADamagedFile()
    {
        QFETCH(QByteArray, content);
        QFETCH(bool, hasBackup);
        RunningProgram program(cameraSite(Cameras));
        const Installer installer(program);
        program.start();
        QVERIFY(installer.seesDevices(Cameras));
        QVERIFY(installer.save("Harbour"));
        program.end();
        program.folder.write("vttv3.db", content);
        if (!hasBackup)
            QVERIFY(QFile::remove(path(program) + ".backup"));

        const QStringList said = start(program);
        const QStringList aside = QDir(program.folder.path()).entryList({"vttv3.db.damaged-*"});
        QCOMPARE(said.size(), 1);
        QVERIFY2(said.first().contains(aside.value(0, "no file")), qPrintable(said.first()));
        QCOMPARE(said.first().contains("restored"), hasBackup);
        QCOMPARE(Installer::storedIn("Harbour").size(), hasBackup ? Cameras : 0);
        QVERIFY(installer.seesDevices(Cameras));
        QVERIFY(installer.save("Yard"));
    }

    void warnsOfChangesThatAHeldFileHasNotTaken()
    {
        RunningProgram program(cameraSite(Cameras));
        const Installer installer(program);
        program.start();
        QVERIFY(installer.seesDevices(Cameras));
        QVERIFY(installer.save("Harbour"));
        installer.openProject("Harbour");
        SqliteFile other(path(program));
        other.run("BEGIN; SELECT * FROM tbl_device");
        installer.check("10.64.0.1");
        installer.press("Delete");
        // Also who leaves at once, while the file may still let go, is asked.
        QCOMPARE(messagesDuring([&] { program.find<CTitleFrame>()->closeWndSlot(); }),
                 QStringList("Message: Some changes could not be saved yet and will be lost. Continue?"));

        other.run("COMMIT");
        QTRY_VERIFY_WITH_TIMEOUT(!installer.page()->hasUnsavedChanges(), 30000);
        // The file is free a moment before it has taken the change.
        QTRY_COMPARE_WITH_TIMEOUT(Installer::storedIn("Harbour").size(), Cameras - 1, 30000);
    }

    void thePickerCountsWhatItSaves()
    {
        RunningProgram program(cameraSite(Cameras));
        const Installer installer(program);
        program.start();
        QVERIFY(installer.seesDevices(Cameras));
        installer.check("10.64.0.1");
        QVERIFY(installer.save("Harbour"));
        installer.openProject("Harbour");
        QCOMPARE(installer.devices().size(), 1);
        QCOMPARE(installer.page()->prepareSaveDevList(), Cameras);
    }

private:
    static QString path(const RunningProgram& program) { return program.folder.path() + "vttv3.db"; }
    static QStringList start(RunningProgram& program)
    {
        QStringList said;
        answerDuring(
            [&] {
                program.start();
                QTRY_VERIFY_WITH_TIMEOUT(!said.isEmpty(), 30000);
            },
            [&](QWidget* box) {
                said.append(box->findChild<QLabel*>("oMsgLabel")->text());
                box->close();
                program.window()->activateWindow();
            });
        return said;
    }
};

QTEST_MAIN(Database)
#include "Database.moc"
