/*
 * Checks how projects are added, renamed, deleted and read back through the one CProManager. Each
 * test starts with a fresh OpenStore, whose file already holds the default project as number 1.
 * names shows what the manager returns, while sql reads or changes the file through a connection
 * of its own. After a change from outside, restart makes the manager read the file again.
 */
#include "store/CProManager.h"
#include "store/DbResult.h"
#include "support/OpenStore.h"
#include "support/SqliteFile.h"

#include <QTest>

#include <ctime>

class TestProjectStore : public QObject
{
    Q_OBJECT

private slots:
    void init() { m_store = std::make_unique<OpenStore>(); }
    void cleanup()
    {
        // The store closes first. Then the time zone is reset, so that a test that changed it
        // doesn't affect the next; tzset makes the C library notice.
        m_store.reset();
        qunsetenv("TZ");
        tzset();
    }

    void outlivesTheProgram()
    {
        CProjectBean north = project("North 北");
        north.m_strRemarks = "two gates";
        // The record is passed by reference and comes back with its number and times filled in.
        QCOMPARE(projects().AddProElement(north), int(DB_OK));
        QCOMPARE(north.m_lProId, 2);
        QCOMPARE(north.m_strCreateTime, north.m_strModifyTime);
        m_store->restart();
        QCOMPARE(names(), QStringList({"1 Default Project", "2 North 北"}));
        CProjectBean read;
        QCOMPARE(projects().GetProElement(2, read), int(DB_OK));
        QCOMPARE(read.m_strRemarks, north.m_strRemarks);
        QCOMPARE(read.m_strCreateTime, north.m_strCreateTime);
    }

    void aNameIsTakenOnce()
    {
        CProjectBean north = project("North");
        projects().AddProElement(north);
        CProjectBean again = project("North");
        QCOMPARE(projects().AddProElement(again), int(DB_PROJECT_NAME_EXISTS));
        // Names are compared with their case, so this is a different project.
        CProjectBean other = project("north");
        QCOMPARE(projects().AddProElement(other), int(DB_OK));
        QCOMPARE(sql("SELECT fl_pro_name FROM tbl_project"),
                 QStringList({"Default Project", "North", "north"}));
    }

    void timesAreStoredInUtcAndShownInLocalTime()
    {
        // An hour that doesn't exist in this zone's own time.
        qputenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3");
        tzset();
        // On this day the clocks go from 02:00 to 03:00, so 02:30 exists in UTC but not as local
        // time. Summer time is two hours ahead of UTC, which gives 04:30. Code that read the text
        // as local time first would get another result.
        sql("UPDATE tbl_project SET fl_pro_createtime='2024-03-31 02:30:00', fl_pro_modifytime=NULL");
        m_store->restart();
        CProjectBean read;
        projects().GetProElement(1, read);
        QCOMPARE(read.m_strCreateTime, QString("2024-03-31 04:30:00"));
        QCOMPARE(read.m_strModifyTime, QString());

        // The caller's record need not know when the project was made.
        CProjectBean renamed = project("Renamed");
        renamed.m_lProId = 1;
        QCOMPARE(projects().ModifyProElement(renamed), int(DB_OK));
        QCOMPARE(renamed.m_strCreateTime, read.m_strCreateTime);
        // Comparing as text works because year, month and day come first, with fixed widths.
        QVERIFY(renamed.m_strModifyTime > read.m_strCreateTime);
        // Changing a project that doesn't exist is no error, but must not add one either.
        renamed.m_lProId = 77;
        QCOMPARE(projects().ModifyProElement(renamed), int(DB_OK));
        QCOMPARE(names(), QStringList("1 Renamed"));
    }

    void deletesWhatIsThere()
    {
        CProjectBean a = project("A");
        CProjectBean b = project("B");
        projects().AddProElement(a);
        projects().AddProElement(b);
        CProjectBean missing = project("C");
        missing.m_lProId = 77;
        // The unknown project stands in the middle, so stopping there would leave B behind.
        QCOMPARE(projects().DelProElements({a, missing, b}), int(DB_OK));
        QCOMPARE(names(), QStringList("1 Default Project"));
        QCOMPARE(projects().DelProElement(1), int(DB_OK));
        QCOMPARE(names(), QStringList());
    }

    /// A backup, or a list that was opened before, may still hold devices of the deleted project.
    void noProjectGetsTheNumberOfAnother()
    {
        CProjectBean north = project("North");
        projects().AddProElement(north);
        projects().DelProElement(north.m_lProId);
        // Without the restart, the manager could simply remember the last number in memory.
        m_store->restart();
        CProjectBean south = project("South");
        QCOMPARE(projects().AddProElement(south), int(DB_OK));
        // A plain INTEGER PRIMARY KEY would give number 2 again once its row is deleted.
        QVERIFY(south.m_lProId > north.m_lProId);
    }

    void whatFailsChangesNothing()
    {
        CProjectBean north = project("North");
        projects().AddProElement(north);
        // Triggers make the database itself refuse each kind of change, after the manager has
        // begun its work.
        for (const char* action : {"INSERT", "UPDATE", "DELETE"})
            sql(QString("CREATE TRIGGER no_%1 BEFORE %1 ON tbl_project BEGIN SELECT RAISE(ABORT, 'no'); END")
                    .arg(action));
        CProjectBean south = project("South");
        QCOMPARE(projects().AddProElement(south), int(DB_STATEMENT_FAILED));
        CProjectBean renamed = north;
        renamed.m_strProName = "West";
        QCOMPARE(projects().ModifyProElement(renamed), int(DB_STATEMENT_FAILED));
        QCOMPARE(projects().DelProElements({north}), int(DB_STATEMENT_FAILED));
        // names asks the manager, so this also shows that it didn't keep a refused change in
        // memory.
        QCOMPARE(names(), QStringList({"1 Default Project", "2 North"}));
    }

private:
    static CProManager& projects() { return *CProManager::instance(); }

    static CProjectBean project(const QString& name)
    {
        CProjectBean project;
        project.m_strProName = name;
        return project;
    }

    static QStringList names()
    {
        std::list<CProjectBean> read;
        projects().GetAllProElements(read);
        QStringList names;
        for (const CProjectBean& project : read)
            names.append(QString("%1 %2").arg(project.m_lProId).arg(project.m_strProName));
        return names;
    }

    // Works on the open store's file through a second connection, so it sees committed changes
    // only.
    QStringList sql(const QString& text) { return SqliteFile(m_store->databasePath()).run(text.toUtf8()); }

    std::unique_ptr<OpenStore> m_store;
};

QTEST_GUILESS_MAIN(TestProjectStore)
#include "ProjectStore.moc"
