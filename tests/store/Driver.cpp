/*
 * Runs the SQLite connection, its statements and record sets through their interfaces on a real
 * database file. For each test, init makes a temporary folder, opens data.db in it and creates
 * table t. Changes go through run, which uses the connection under test, while ids reads the file
 * through a second one and so sees just what is committed. Tests that overwrite the database file
 * close the connection first and open a new one afterwards.
 */
#include "store/CSqlite3DriverManager.h"
#include "store/DbResult.h"
#include "store/IConnection.h"
#include "store/IRecordSet.h"
#include "store/IStatement.h"
#include "support/Files.h"
#include "support/SqliteFile.h"

#include <QDir>
#include <QFileInfo>
#include <QTemporaryDir>
#include <QTest>

#include <memory>

namespace
{

// On Unix, Qt reports the rights of a file's owner a second time as those of the current user.
// Both pairs are needed because the permissions are compared for equality.
const auto OwnerOnly = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser;

} // namespace

class TestDriver : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        m_path = m_folder->filePath("data.db");
        // The driver manager is a temporary that is gone after this line, so the connection has to
        // work without it.
        m_connection.reset(CSqlite3DriverManager().OpenConnection(m_path));
        QCOMPARE(run("CREATE TABLE t(id INTEGER PRIMARY KEY, name TEXT, size DOUBLE)"), long(DB_OK));
    }

    void cleanup()
    {
        // The connection has to let go of the file before the folder is deleted with it.
        m_connection.reset();
        m_folder.reset();
    }

    void typedValuesComeBack()
    {
        // Parameters count from 1 and columns from 0: what BindDouble stores at 3 comes back from
        // GetDouble(2).
        const std::unique_ptr<IStatement> insert(
            m_connection->OpenStatement("INSERT INTO t VALUES($1, $2, $3)"));
        // The number needs more than 32 bits, so a cut on the way in or out would show.
        insert->BindInt64(1, 5000000000);
        insert->BindText(2, "Tür");
        insert->BindDouble(3, 1.5);
        QCOMPARE(insert->ExecuteUpdate(), long(DB_OK));
        QCOMPARE(insert->LastInsertId(), 5000000000);
        // The same statement serves again; what isn't bound anew stays.
        insert->BindInt64(1, 5000000001);
        QCOMPARE(insert->ExecuteUpdate(), long(DB_OK));
        QCOMPARE(run("UPDATE t SET name=NULL WHERE id=5000000001"), long(DB_OK));

        const std::unique_ptr<IStatement> select(m_connection->OpenStatement("SELECT * FROM t ORDER BY id"));
        const std::unique_ptr<IRecordSet> rows(select->ExecuteQuery());
        // A new record set stands before its first row; Next has to be called once before values
        // can be read.
        QVERIFY(!rows->IsFirstRow());
        QVERIFY(rows->Next());
        QVERIFY(rows->IsFirstRow());
        QVERIFY(!rows->IsLastRow());
        QCOMPARE(rows->GetInt64("id"), 5000000000);
        QCOMPARE(rows->GetString("name"), "Tür");
        QCOMPARE(rows->GetDouble(2), 1.5);
        // Column names are matched with their case, although SQL ignores it. An unknown name gives
        // an empty or zero value and no error.
        QCOMPARE(rows->GetString("NAME"), "");
        QCOMPARE(rows->GetInt("missing"), 0);
        QVERIFY(rows->Next());
        QVERIFY(!rows->IsFirstRow());
        // The NULL that the UPDATE stored reads as an empty text.
        QCOMPARE(rows->GetString(1), "");
        QVERIFY(!rows->Next());
        // Asking again after the end must not start over, as sqlite3_step does with a finished
        // query.
        QVERIFY(!rows->Next());
        QCOMPARE(rows->Result(), long(DB_OK));
        QCOMPARE(m_connection->LastErrorState(), long(DB_OK));
    }

    void whatFailsSaysSo_data()
    {
        QTest::addColumn<QString>("sql");
        QTest::newRow("not SQL") << "INSRET INTO t VALUES(1)";
        // The first 1 goes in and the second fails on the key, so the statement breaks off after a
        // change.
        QTest::newRow("key taken") << "INSERT INTO t(id) SELECT 1 UNION ALL SELECT 1";
        // SQLite would run this without complaint; ExecuteUpdate has to refuse statements that
        // return rows.
        QTest::newRow("a query") << "SELECT 1";
    }

    void whatFailsSaysSo()
    {
        QFETCH(QString, sql);
        QCOMPARE(run(sql.toStdString()), long(DB_STATEMENT_FAILED));
        // This succeeds only if the failed statement left no row 1 behind and the connection still
        // works.
        QCOMPARE(run("INSERT INTO t(id) VALUES(1)"), long(DB_OK));
    }

    void transactionsAreStoredWholeOrNotAtAll()
    {
        QCOMPARE(m_connection->Commit(), long(DB_NO_TRANSACTION));
        QCOMPARE(m_connection->Rollback(), long(DB_NO_TRANSACTION));

        m_connection->SetAutoCommit(false);
        run("INSERT INTO t(id) VALUES(1)");
        // The row is inserted but not committed, so a second reader must not see it yet.
        QCOMPARE(ids(), QStringList());
        QCOMPARE(m_connection->Commit(), long(DB_OK));
        run("INSERT INTO t(id) VALUES(2)");
        QCOMPARE(m_connection->Rollback(), long(DB_OK));
        run("INSERT INTO t(id) VALUES(3)");
        // Switching back commits the open transaction, which is how row 3 gets stored. Row 2 was
        // rolled back and row 4 is stored at once, which leaves 1, 3 and 4.
        m_connection->SetAutoCommit(true);
        run("INSERT INTO t(id) VALUES(4)");
        QCOMPARE(ids(), QStringList({"1", "3", "4"}));
    }

    void aFailedCommitIsAFailure()
    {
        // SQLite ignores this setting inside a transaction, so it has to come before automatic
        // commits are switched off.
        run("PRAGMA foreign_keys=ON");
        // A deferred reference is checked at the commit: inserting 7, which t doesn't have,
        // succeeds, and Commit is what fails.
        run("CREATE TABLE part(whole INTEGER REFERENCES t(id) DEFERRABLE INITIALLY DEFERRED)");
        m_connection->SetAutoCommit(false);
        run("INSERT INTO t(id) VALUES(1)");
        QCOMPARE(run("INSERT INTO part VALUES(7)"), long(DB_OK));
        QCOMPARE(m_connection->Commit(), long(DB_SQL_FAILED));
        // Ending the transaction must not leave it open: later changes would never be stored.
        m_connection->SetAutoCommit(true);
        QVERIFY(!m_connection->InTransaction());
        QCOMPARE(run("INSERT INTO t(id) VALUES(2)"), long(DB_OK));
        // Row 1 belonged to the failed transaction and is gone with it.
        QCOMPARE(ids(), QStringList("2"));
    }

    void aBrokenOffReadIsNoEnd()
    {
        // 2000 rows of over 100 bytes fill many pages, so a good part can be read before the
        // damage in the middle is reached.
        run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<2000) "
            "INSERT INTO t SELECT i, hex(randomblob(50)), 0 FROM n");
        // The file is changed behind SQLite's back, so no connection may hold pages of it in
        // memory.
        m_connection.reset();
        QByteArray content = readFile(m_path);
        content.replace(content.size() / 2, 4096, QByteArray(4096, 'x'));
        writeFile(m_path, content);
        m_connection.reset(CSqlite3DriverManager().OpenConnection(m_path));

        const std::unique_ptr<IStatement> select(m_connection->OpenStatement("SELECT * FROM t"));
        const std::unique_ptr<IRecordSet> rows(select->ExecuteQuery());
        int count = 0;
        while (rows->Next())
            ++count;
        QVERIFY(count > 0 && count < 2000);
        // Next returns false at an error just as at the end. A caller that needs all rows must ask
        // Result afterwards.
        QCOMPARE(rows->Result(), long(DB_STATEMENT_FAILED));
        QCOMPARE(m_connection->LastErrorState(), long(DB_DAMAGED));
        QCOMPARE(m_connection->IntegrityCheck(), long(DB_CHECK_FAILED));
    }

    void withoutDatabaseEverythingFails()
    {
        // The folder doesn't exist, so the database can't be created. The caller still gets a
        // connection and statements, whose calls fail, but a query returns null.
        const std::unique_ptr<IConnection> closed(
            CSqlite3DriverManager().OpenConnection(m_folder->filePath("no/such/folder.db")));
        const std::unique_ptr<IStatement> statement(closed->OpenStatement("SELECT 1"));
        QCOMPARE(statement->ExecuteUpdate(), long(DB_STATEMENT_FAILED));
        QVERIFY(!statement->ExecuteQuery());
        QCOMPARE(closed->LastErrorState(), long(DB_NO_DATABASE));
        QCOMPARE(closed->IntegrityCheck(), long(DB_NO_DATABASE));
        QCOMPARE(closed->Backup(), long(DB_NO_DATABASE));
        // SetAutoCommit returns nothing, so the transaction that couldn't begin shows at Commit.
        closed->SetAutoCommit(false);
        QCOMPARE(closed->Commit(), long(DB_SQL_FAILED));
    }

    void aBackupReplacesADamagedFile()
    {
        run("INSERT INTO t(id) VALUES(1)");
        QCOMPARE(m_connection->Backup(), long(DB_OK));
        // This row is newer than the backup and therefore lost by Restore.
        run("INSERT INTO t(id) VALUES(2)");

        m_connection.reset();
        const QByteArray damaged(5000, 'x');
        writeFile(m_path, damaged);
        m_connection.reset(CSqlite3DriverManager().OpenConnection(m_path));
        QCOMPARE(m_connection->IntegrityCheck(), long(DB_CHECK_FAILED));
        QCOMPARE(m_connection->LastErrorState(), long(DB_DAMAGED));
        QCOMPARE(m_connection->Restore(), long(DB_OK));

        // The connection goes on with the restored file without being opened again.
        QCOMPARE(ids(), QStringList("1"));
        QCOMPARE(run("INSERT INTO t(id) VALUES(3)"), long(DB_OK));
        const QStringList kept = QDir(m_folder->path()).entryList({"data.db.damaged-*"});
        QCOMPARE(kept.size(), 1);
        QCOMPARE(readFile(m_folder->filePath(kept.first())), damaged);
        // The damaged file that was set aside is left out; the others, such as the database and
        // its backup, must be closed to other users.
        for (const QFileInfo& file : QDir(m_folder->path()).entryInfoList(QDir::Files)) {
            if (!file.fileName().contains("damaged"))
                QCOMPARE(file.permissions(), OwnerOnly);
        }
    }

    void onlyASoundBackupIsRestored_data()
    {
        QTest::addColumn<bool>("exists");
        QTest::addColumn<QByteArray>("content");
        QTest::newRow("none") << false << QByteArray();
        // SQLite takes a file of no bytes for a sound database without tables, so an integrity
        // check alone would let it replace the data.
        QTest::newRow("empty") << true << QByteArray();
        QTest::newRow("damaged") << true << QByteArray(5000, 'x');
    }

    void onlyASoundBackupIsRestored()
    {
        QFETCH(bool, exists);
        QFETCH(QByteArray, content);
        run("INSERT INTO t(id) VALUES(1)");
        if (exists)
            writeFile(m_path + ".backup", content);
        QVERIFY(m_connection->Restore() != DB_OK);
        QCOMPARE(ids(), QStringList("1"));
        QCOMPARE(run("INSERT INTO t(id) VALUES(2)"), long(DB_OK));
        // A refused backup must leave neither a database set aside nor a half-made copy.
        QCOMPARE(QDir(m_folder->path()).entryList({"*damaged*", "*.new*"}), QStringList());
    }

    void aFailedBackupKeepsTheLastOne()
    {
        run("INSERT INTO t(id) VALUES(1)");
        QCOMPARE(m_connection->Backup(), long(DB_OK));
        run("INSERT INTO t(id) VALUES(2)");
        // A folder stands where the copy is to be written.
        QVERIFY(QDir().mkpath(m_path + ".backup.new/x"));
        QVERIFY(m_connection->Backup() != DB_OK);
        // The earlier backup still holds row 1 alone, so it isn't touched before the new copy is
        // complete.
        QCOMPARE(SqliteFile(m_path + ".backup").run("SELECT id FROM t"), QStringList("1"));
    }

private:
    // The statement is destroyed before run returns, so it can't keep the file locked for what
    // follows.
    long run(const std::string& sql)
    {
        return std::unique_ptr<IStatement>(m_connection->OpenStatement(sql))->ExecuteUpdate();
    }

    /// What another program reads.
    QStringList ids() const { return SqliteFile(m_path).run("SELECT id FROM t ORDER BY id"); }

    std::unique_ptr<QTemporaryDir> m_folder;
    QString m_path;
    // Declared last and so destroyed first: the connection closes before the folder goes, even
    // without cleanup.
    std::unique_ptr<IConnection> m_connection;
};

QTEST_GUILESS_MAIN(TestDriver)
#include "Driver.moc"
