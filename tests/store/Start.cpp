/*
 * Checks what CDbManager::initDatabase makes of the file it finds: a new, older, newer, locked,
 * damaged or read-only one. init creates a store and closes it, so that a test can prepare the
 * file before restart or start opens it again. sql prepares and reads the file through its own
 * connection, and the managers show what was loaded from it. start also returns the DatabaseState,
 * which tells whether the file can be used and how it was repaired. Tests that overwrite bytes of
 * the file close the store first, and those that need a backup make one by a restart or by
 * BackupAtExit.
 */
#include "model/Records.h"
#include "store/CDevManager.h"
#include "store/CProManager.h"
#include "store/DbResult.h"
#include "support/OpenStore.h"
#include "support/SqliteFile.h"

#include <QDir>
#include <QRandomGenerator>
#include <QTest>

#include <unistd.h>

namespace
{

/// tbl_device as the first versions made it.
const char OldTable[] =
    "CREATE TABLE tbl_device(fl_dev_uuid BIGINT PRIMARY KEY,fl_dev_type INTEGER,fl_dev_name VARCHAR(64) NOT "
    "NULL,"
    "fl_dev_ip VARCHAR(64) NOT NULL,fl_dev_port INTEGER,fl_dev_code VARCHAR(64),fl_dev_pid BIGINT,"
    "fl_dev_loginuser VARCHAR(64),fl_dev_loginpswd VARCHAR(64),fl_dev_model VARCHAR(64),"
    "fl_dev_serialnum VARCHAR(64),fl_dev_version VARCHAR(64),fl_dev_mac VARCHAR(64));";
// The numbers 7, 3 and 9 are neither in order nor without gaps, so that new numbering shows. Two
// devices share an address and differ in the port.
const char OldRows[] =
    "INSERT INTO tbl_device VALUES(7,1,'a','10.0.0.5',80,'c',NULL,'admin','','Cam','S7','1.0','m7');"
    "INSERT INTO tbl_device VALUES(3,101,'b','10.0.0.6',80,'c',NULL,'admin','','Rec','S3','1.1','m3');"
    "INSERT INTO tbl_device VALUES(9,1,'c','10.0.0.5',81,'c',NULL,'root','','Cam','S9','1.2','m9');";
const char VersionTable[] =
    "CREATE TABLE tbl_version(fl_db_version VARCHAR(64),fl_compat_version VARCHAR(64));";
const char ProjectTable[] =
    "CREATE TABLE tbl_project(fl_pro_id INTEGER PRIMARY KEY,fl_pro_name VARCHAR(64) NOT NULL,"
    "fl_pro_createtime TIMESTAMP,fl_pro_modifytime TIMESTAMP,fl_pro_remarks VARCHAR(256));";

// The devices are numbered anew in the order in which they were inserted: 7 becomes 1, 3 becomes 2
// and 9 becomes 3. The last two columns are new: the project, here 2 for the historical one, and
// the status. NULL and empty texts both show as nothing between the bars.
const QStringList Migrated{"1|1|a|10.0.0.5|80|c||admin||Cam|S7|1.0|m7|2|2",
                           "2|101|b|10.0.0.6|80|c||admin||Rec|S3|1.1|m3|2|2",
                           "3|1|c|10.0.0.5|81|c||root||Cam|S9|1.2|m9|2|2"};

} // namespace

class TestStart : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_store = std::make_unique<OpenStore>();
        // Leaves a finished, closed file behind, which tests can change or replace.
        m_store->close();
    }

    void cleanup() { m_store.reset(); }

    void newFile()
    {
        QCOMPARE(sql("SELECT fl_pro_id, fl_pro_name FROM tbl_project"), QStringList("1|Default Project"));
        QCOMPARE(sql("SELECT fl_db_version FROM tbl_version"), QStringList("3.2.0"));
        QCOMPARE(sql("SELECT fl_dev_pjtid, fl_dev_status FROM tbl_device"), QStringList());
        // Columns count from 0 and the old table has 13, so cid 13 and above are those added
        // since.
        QCOMPARE(sql("SELECT name FROM pragma_table_info('tbl_device') WHERE cid>12"),
                 QStringList({"fl_dev_pjtid", "fl_dev_status"}));
        // The file holds login names and passwords, so other users must not be able to read it.
        QCOMPARE(QFileInfo(m_store->databasePath()).permissions() & (QFile::ReadGroup | QFile::ReadOther),
                 QFile::Permissions());
    }

    /// Every way in which a file from before can lack projects ends in the same tables.
    void oldFile_data()
    {
        QTest::addColumn<QByteArray>("more");
        QTest::addColumn<QStringList>("projects");
        // Default projects take numbers 1 and 2; the second one receives the old devices.
        const QStringList two{"1|Default Project", "2|Historical Project"};
        QTest::newRow("first version") << QByteArray() << two;
        QTest::newRow("older version row")
            << QByteArray(VersionTable) + "INSERT INTO tbl_version VALUES('3.1.9',NULL)" << two;
        // What is left where the step failed: the version is written, nothing could be stored since.
        QTest::newRow("marked as migrated")
            << QByteArray(VersionTable) + ProjectTable + "INSERT INTO tbl_version VALUES('3.2.0',NULL)"
            << two;
        // North and South get numbers 1 and 2 when they are inserted here. The start has to move
        // them to 3 and 4 to make room for the two default projects.
        QTest::newRow("marked, and projects added")
            << QByteArray(VersionTable) + ProjectTable +
                   "INSERT INTO tbl_version VALUES('3.2.0',NULL);"
                   "INSERT INTO tbl_project(fl_pro_name) VALUES('North'),('South')"
            << two + QStringList{"3|North", "4|South"};
    }

    void oldFile()
    {
        QFETCH(QByteArray, more);
        QFETCH(QStringList, projects);
        replaceFile(QByteArray(OldTable) + OldRows + more);
        // A second start changes nothing.
        for (int start = 0; start < 2; ++start) {
            // The first pass converts the file, the second finds it converted. Numbering the
            // devices or adding the projects twice would show here.
            QCOMPARE(m_store->restart(), int(DB_OK));
            QCOMPARE(sql("SELECT * FROM tbl_device ORDER BY rowid"), Migrated);
            QCOMPARE(sql("SELECT fl_pro_id, fl_pro_name FROM tbl_project"), projects);
            QCOMPARE(sql("SELECT fl_db_version FROM tbl_version"), QStringList("3.2.0"));
        }

        CUIDeviceBean dev;
        // The highest number is 3 after the new numbering, so the next is 4 and not 10.
        dev.m_lDevId = CDevManager::instance()->GetMaxDevId() + 1;
        QCOMPARE(dev.m_lDevId, 4);
        QCOMPARE(CDevManager::instance()->AddElement(dev), long(DB_OK));
    }

    void fileWithProjectsButNoStatus()
    {
        // The devices already have their project column, but the status column and the version
        // table are missing. The device must keep number 7 and its project, and no default project
        // may be added beside the existing one.
        replaceFile(QByteArray(OldTable) +
                    "ALTER TABLE tbl_device ADD COLUMN fl_dev_pjtid VARCHAR(512) NOT NULL DEFAULT('');" +
                    OldRowsWithProject + ProjectTable +
                    "INSERT INTO tbl_project(fl_pro_name) VALUES('Mine')");
        QCOMPARE(m_store->restart(), int(DB_OK));
        QCOMPARE(sql("SELECT fl_dev_uuid, fl_dev_pjtid, fl_dev_status FROM tbl_device"),
                 QStringList("7|1|2"));
        QCOMPARE(sql("SELECT fl_pro_name FROM tbl_project"), QStringList("Mine"));
        QCOMPARE(sql("SELECT fl_db_version FROM tbl_version"), QStringList("3.2.0"));
    }

    void newerFileIsUsedAsItIs()
    {
        m_store->restart();
        m_store->close();
        // As a number 3.10.1 comes after 3.2.0, as text before it. The start writes its own
        // version and leaves the table it doesn't know.
        sql("UPDATE tbl_version SET fl_db_version='3.10.1'; CREATE TABLE later(x)");
        QCOMPARE(m_store->restart(), int(DB_OK));
        QCOMPARE(sql("SELECT fl_db_version FROM tbl_version"), QStringList("3.2.0"));
        QCOMPARE(sql("SELECT count(*) FROM later"), QStringList("0"));
    }

    void lockedFileIsLeftAlone()
    {
        storeDevice(1);
        m_store->restart(); // leaves a backup behind
        // Device 2 isn't in the backup, so restoring it by mistake would lose the device and show
        // below.
        storeDevice(2);
        m_store->close();
        // Compared at the end: a locked file must not be set aside or replaced as if it were
        // damaged.
        const QStringList files = QDir(m_store->folder.path()).entryList(QDir::Files);
        {
            SqliteFile other(m_store->databasePath());
            // An exclusive lock keeps out readers as well as writers.
            other.run("BEGIN EXCLUSIVE");
            QCOMPARE(start().condition, DatabaseState::Held);
            QVERIFY(CDbManager::IsHeld());
        }
        // The stores don't try on their own, which would mean a wait at every access.
        QVERIFY(!CDevManager::instance()->IsLoaded());
        // IsHeld follows the lock: true while the other connection had it, false now, without a
        // new start in between.
        QVERIFY(!CDbManager::IsHeld());
        // It takes this call to load the stores once the lock is gone.
        QCOMPARE(CDbManager::initDatabase(), int(DB_OK));
        QVERIFY(CDevManager::instance()->IsLoaded());
        QCOMPARE(CDevManager::instance()->GetMaxDevId(), 2);
        CProjectBean project;
        project.m_strProName = "Default Project";
        QCOMPARE(CProManager::instance()->IsProNameExist(project), int(DB_PROJECT_NAME_EXISTS));
        QCOMPARE(QDir(m_store->folder.path()).entryList(QDir::Files), files);
        QCOMPARE(sql("SELECT fl_dev_uuid FROM tbl_device"), QStringList({"1", "2"}));
        QCOMPARE(m_store->restart(), int(DB_OK));
    }

    void damagedFileIsRestored()
    {
        storeDevice(1);
        // The restart leaves a backup that holds device 1.
        m_store->restart();
        m_store->close();
        QFile file(m_store->databasePath());
        QVERIFY(file.open(QIODevice::ReadWrite));
        // Overwrites the start of the file, its header included, and keeps the rest, because
        // ReadWrite doesn't truncate.
        file.write(QByteArray(3000, 'x'));
        file.close();

        QCOMPARE(m_store->restart(), int(DB_OK));
        QCOMPARE(sql("SELECT fl_dev_uuid FROM tbl_device"), QStringList("1"));
        QCOMPARE(QDir(m_store->folder.path()).entryList({"vttv3.db.damaged-*"}).size(), 1);
        // The restored database must also take changes.
        storeDevice(2);
    }

    /// Rows that are missing from the index could be read, but never changed.
    void damagedIndexIsBuiltAnew()
    {
        storeDevice(1);
        storeDevice(2);
        m_store->close();
        // Points the device table's index at the root page of another table's empty index and then
        // removes that table's entries. The rows of tbl_device stay as they are, but the index
        // knows none of them.
        sql("CREATE TABLE empty(a BIGINT PRIMARY KEY); PRAGMA writable_schema=ON;"
            "UPDATE sqlite_master SET rootpage=(SELECT rootpage FROM sqlite_master WHERE name="
            "'sqlite_autoindex_empty_1') WHERE name='sqlite_autoindex_tbl_device_1';"
            "DELETE FROM sqlite_master WHERE tbl_name='empty'");
        // Makes sure that the damage was really done, or the rest would prove nothing.
        QVERIFY(sql("PRAGMA integrity_check") != QStringList("ok"));

        QCOMPARE(m_store->restart(), int(DB_OK));
        QCOMPARE(sql("PRAGMA integrity_check"), QStringList("ok"));
        // The condition lets SQLite search by the index, so the rows show only if it was filled
        // again.
        QCOMPARE(sql("SELECT fl_dev_uuid FROM tbl_device WHERE fl_dev_uuid>0"), QStringList({"1", "2"}));
    }

    /// One changed byte anywhere in the file's structure, its table definitions or the heads of its rows.
    void noDamageLosesWhatTheBackupHolds()
    {
        constexpr size_t Count = 60;
        std::list<CUIDeviceBean> devices(Count);
        qint64 id = 0;
        for (CUIDeviceBean& dev : devices)
            dev.m_lDevId = ++id;
        QCOMPARE(CDevManager::instance()->SaveToProject(2, devices), long(DB_OK));
        // Makes the backup while the store is open; the sound copy is read after closing.
        CDbManager::BackupAtExit();
        m_store->close();
        const QByteArray sound = m_store->folder.read("vttv3.db");

        // A fixed seed tries the same places in each run, and a failure names its place.
        QRandomGenerator random(7);
        for (int round = 0; round < 300;) {
            QByteArray damaged = sound;
            const int place = random.bounded(sound.size());
            // Zeros further inside a page are mostly unused space, where a change would test
            // nothing. Near the start of a page they may belong to its structure and are tried.
            // Skipped places don't count as rounds.
            if (damaged.at(place) == 0 && place % 4096 > 100)
                continue;
            ++round;
            // The mask is 1 to 255, so the byte does change.
            damaged[place] = char(damaged.at(place) ^ random.bounded(1, 256));
            m_store->close();
            m_store->folder.write("vttv3.db", damaged);
            // Written anew each time, since the start before may have replaced the backup.
            m_store->folder.write("vttv3.db.backup", sound);
            QVERIFY2(start().condition == DatabaseState::Usable, QByteArray::number(place));
            devices.clear();
            CDevManager::instance()->GetAllElements(devices);
            // There may be more than 60: if the changed byte lies in a device's number, the device
            // can stand beside its original from the backup.
            QVERIFY2(devices.size() >= Count, QByteArray::number(place));
        }
    }

    void rowsThatCanStillBeReadAreKept_data()
    {
        QTest::addColumn<bool>("hasBackup");
        QTest::newRow("newer than the backup") << true;
        QTest::newRow("without a backup") << false;
    }
    void rowsThatCanStillBeReadAreKept()
    {
        QFETCH(bool, hasBackup);
        storeDevice(1);
        if (hasBackup)
            CDbManager::BackupAtExit();
        storeDevice(2);
        m_store->close();
        QByteArray content = m_store->folder.read("vttv3.db");
        // SQLite counts pages from 1, so page 3 starts at byte 8192. Eight bytes at the start of
        // the page make just tbl_version unreadable; the devices lie on other pages.
        const int page = sql("SELECT rootpage FROM sqlite_master WHERE name='tbl_version'").first().toInt();
        m_store->folder.write("vttv3.db", content.replace((page - 1) * 4096, 8, "xxxxxxxx"));

        const DatabaseState state = start();
        // With a backup the file is restored from it, without one a new file is begun. In both
        // cases the readable rows of the damaged file are carried over.
        QCOMPARE(state.repair, hasBackup ? DatabaseState::Restored : DatabaseState::BegunAnew);
        QVERIFY(QFile::exists(state.damagedPath));
        // Device 2 was stored after the backup, so it can only come from the damaged file.
        QCOMPARE(sql("SELECT fl_dev_uuid FROM tbl_device"), QStringList({"1", "2"}));
        storeDevice(3);
    }

    /// The page that holds the projects is broken, and those with the devices are not.
    void devicesKeepAProjectWhoseRowIsLost_data()
    {
        // Takes over the column and both rows of the other test and adds a third case.
        rowsThatCanStillBeReadAreKept_data();
        QTest::newRow("an earlier version has mended the file") << true;
    }
    void devicesKeepAProjectWhoseRowIsLost()
    {
        QFETCH(bool, hasBackup);
        storeDevice(1);
        if (hasBackup)
            CDbManager::BackupAtExit();
        // Added after the backup, so the backup doesn't know this project either.
        CProjectBean harbour;
        harbour.m_strProName = "Harbour";
        QCOMPARE(CProManager::instance()->AddProElement(harbour), int(DB_OK));
        CUIDeviceBean gate;
        gate.m_lDevId = 2;
        QCOMPARE(CDevManager::instance()->SaveToProject(harbour.m_lProId, {gate}), long(DB_OK));
        m_store->close();
        QByteArray content = m_store->folder.read("vttv3.db");
        const int page = sql("SELECT rootpage FROM sqlite_master WHERE name='tbl_project'").first().toInt();
        const bool isMended = QByteArray(QTest::currentDataTag()).contains("earlier");
        // In this case the row is simply deleted and the file stays sound, so just the device
        // still points to the project.
        if (isMended)
            sql("DELETE FROM tbl_project WHERE fl_pro_id>1");
        else
            m_store->folder.write("vttv3.db", content.replace((page - 1) * 4096, 8, "xxxxxxxx"));

        // Repair is expected to be None in the mended case and something else in the other two.
        QCOMPARE(start().repair == DatabaseState::None, isMended);
        // The join finds device 2 only if its project has a row again. Device 1 was stored without
        // a project and doesn't appear.
        QCOMPARE(sql("SELECT fl_dev_uuid FROM tbl_device JOIN tbl_project ON fl_dev_pjtid=fl_pro_id"),
                 QStringList("2"));
        CProjectBean yard;
        yard.m_strProName = "Yard";
        QCOMPARE(CProManager::instance()->AddProElement(yard), int(DB_OK));
        // If the new project got the lost one's number, it would take over that project's device
        // and the count would be 1.
        QCOMPARE(CDevManager::instance()->GetDeviceCounts()[yard.m_lProId], 0);
    }

    /// What was changed since the backup, in rows that lie beside the damage.
    void oneBrokenRowLeavesTheOthersTheirChanges()
    {
        constexpr int Count = 120;
        std::list<CUIDeviceBean> devices(Count);
        qint64 id = 0;
        for (CUIDeviceBean& dev : devices) {
            dev.m_lDevId = ++id;
            // Device 1 has no serial number in the backup and gets one later. It must still count
            // as the same device and keep its changes.
            dev.m_strSerialNum = id == 1 ? QString() : QStringLiteral("S%1").arg(id);
            dev.m_strIp = QStringLiteral("10.0.1.%1").arg(id);
            dev.m_nPort = 80;
            dev.m_strUserName = "admin";
            dev.m_strPassword = "old";
        }
        QCOMPARE(CDevManager::instance()->SaveToProject(1, devices), long(DB_OK));
        CDbManager::BackupAtExit();
        // After the backup each device gets a new password and address, so each value tells which
        // file it came from.
        for (CUIDeviceBean& dev : devices) {
            dev.m_strPassword = "new";
            dev.m_strIp.replace("10.0.1", "10.0.2");
            dev.m_strSerialNum = QStringLiteral("S%1").arg(dev.m_lDevId);
        }
        QCOMPARE(CDevManager::instance()->ModifyElements(devices), long(DB_OK));
        m_store->close();
        // Device 3 is also in project 2, which exists only in the newer file. Device 4 gets a bare
        // password and names project 9, which doesn't exist. Device 5 has its address cut off,
        // device 6 another serial number, and device 7 a control character as password.
        sql("INSERT INTO tbl_project(fl_pro_id, fl_pro_name) VALUES(2, 'Today');"
            "UPDATE tbl_device SET fl_dev_pjtid='1,2' WHERE fl_dev_uuid=3;"
            "UPDATE tbl_device SET fl_dev_loginpswd='x', fl_dev_pjtid='1,9' WHERE fl_dev_uuid=4;"
            "UPDATE tbl_device SET fl_dev_ip='10.0.2.' WHERE fl_dev_uuid=5;"
            "UPDATE tbl_device SET fl_dev_serialnum='other' WHERE fl_dev_uuid=6;"
            "UPDATE tbl_device SET fl_dev_loginpswd=char(7) WHERE fl_dev_uuid=7");
        QByteArray content = m_store->folder.read("vttv3.db");
        // Finds a page that holds device rows and rounds down to its start: byte 9000 lies on the
        // page that begins at 8192.
        const int page = content.lastIndexOf("10.0.2.100") / 4096 * 4096;
        // On a leaf page, an eight-byte header is followed by the rows' positions, two bytes each
        // with the high byte first: 0x0F and 0x20 mean 3872. The first entry leads to the row with
        // the lowest rowid on the page.
        const int row = page + (uchar(content[page + 8]) << 8) + uchar(content[page + 9]);
        // The row's length and its rowid come first and take one byte each below 128, so this is
        // the third byte.
        content[row + 2] = char(0xff); // how many bytes of the row tell its columns' types
        m_store->folder.write("vttv3.db", content);

        QCOMPARE(start().repair, DatabaseState::Restored);
        // No device may be missing, not even the one whose row is broken.
        QCOMPARE(sql("SELECT COUNT(*) FROM tbl_device"), QStringList(QString::number(Count)));
        std::list<CUIDeviceBean> stored;
        CDevManager::instance()->GetAllElements(stored);
        QStringList behind;
        for (const CUIDeviceBean& dev : stored) {
            const bool moved = dev.m_strIp.startsWith("10.0.2.");
            // Collects each device that doesn't have the new address, the new password and project
            // 1 alone. Which device is broken depends on how the rows fall on the pages, so it
            // gets no number here.
            if (!moved || dev.m_strPassword != "new" || dev.m_setProjectId != QSet<ULONG>{1})
                behind << QStringLiteral("%1 %2 %3 in %4")
                              .arg(dev.m_lDevId < 8 ? QString::number(dev.m_lDevId) : "broken",
                                   dev.m_strIp.left(6), dev.m_strPassword,
                                   QString::number(dev.m_setProjectId.size()));
        }
        // Device 3 keeps its changes, including project 2. Devices 4 and 7 take the old password
        // from the backup, and 4 loses the unknown project. Device 5 takes just the old address.
        // Device 6 and the broken one come from the backup as a whole.
        QCOMPARE(behind, QStringList({"3 10.0.2 new in 2", "4 10.0.2 old in 1", "5 10.0.1 new in 1",
                                      "6 10.0.1 old in 1", "7 10.0.2 old in 1", "broken 10.0.1 old in 1"}));
    }

    void aFileThatIsEmptiedDuringTheWorkReplacesNoBackup()
    {
        storeDevice(1);
        m_store->restart();
        CUIDeviceBean dev;
        dev.m_lDevId = 1;
        CDevManager* const devices = CDevManager::instance();
        // The file loses its content while the store has it open, and the list in memory still
        // holds the device.
        QVERIFY(QFile::resize(m_store->databasePath(), 0));
        QVERIFY(devices->ModifyElement(dev) != DB_OK);
        // The database has no content now, so this call must keep the earlier backup instead of
        // replacing it.
        CDbManager::BackupAtExit();
        // The start can restore device 1 only if that backup survived.
        QCOMPARE(start().repair, DatabaseState::Restored);
        QCOMPARE(sql("SELECT fl_dev_uuid FROM tbl_device"), QStringList("1"));
    }

    void readOnlyFolderIsRead()
    {
        storeDevice(1);
        m_store->close();
        const QString folder = m_store->folder.path();
        const QFile::Permissions readable = QFile::ReadOwner | QFile::ExeOwner | QFile::ReadGroup |
                                            QFile::ExeGroup | QFile::ReadOther | QFile::ExeOther;
        QFile::setPermissions(m_store->databasePath(), readable | QFile::WriteOwner);
        // Another user has to pass through the folder above as well to reach the file.
        QFile::setPermissions(folder + "..", readable | QFile::WriteOwner);
        QFile::setPermissions(folder, readable);
        // Nothing is read-only for the administrator.
        const bool isRoot = ::geteuid() == 0;
        // Gives up the administrator's rights but keeps 0 as the saved user id, without which the
        // way back below would be refused.
        QVERIFY(!isRoot || ::setresuid(65534, 65534, 0) == 0);
        const DatabaseState state = start();
        // Read while the rights are still reduced; the checks wait until they are back, because a
        // failed check would leave the function without restoring them.
        const qint64 highestId =
            CDevManager::instance()->IsLoaded() ? CDevManager::instance()->GetMaxDevId() : 0;
        QVERIFY(!isRoot || ::setresuid(0, 0, 0) == 0);
        QFile::setPermissions(folder, readable | QFile::WriteOwner);
        QCOMPARE(state.condition, DatabaseState::Unwritable);
        // The file can't be written, but its devices are loaded all the same.
        QCOMPARE(highestId, 1);
    }

    void onlyACleanExitBacksUpAnEmptyList()
    {
        storeDevice(1);
        m_store->restart();
        QCOMPARE(CDevManager::instance()->ClearDevice(), long(DB_OK));
        // The restart finds an empty list and must not replace a backup that still holds a device.
        m_store->restart();
        QCOMPARE(SqliteFile(m_store->databasePath() + ".backup").run("SELECT fl_dev_uuid FROM tbl_device"),
                 QStringList("1"));
        // At a clean exit the empty list is taken as intended and goes into the backup.
        CDbManager::BackupAtExit();
        QCOMPARE(SqliteFile(m_store->databasePath() + ".backup").run("SELECT fl_dev_uuid FROM tbl_device"),
                 QStringList());
    }

    void rowsGoByIdAndByTime()
    {
        m_store->restart();
        // Fills in rows 1 to 120, each with a time that many seconds after the start of 1970.
        sql("CREATE TABLE event(id INTEGER PRIMARY KEY, time TIMESTAMP);"
            "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<120) "
            "INSERT INTO event SELECT i, DATETIME(i, 'unixepoch') FROM n");
        std::list<int> ids;
        for (int id = 10; id < 70; ++id)
            ids.push_back(id);
        QCOMPARE(CDbManager::DeleteFromTableByIds("event", "id", ids), int(DB_OK));
        // An empty list is a success and deletes nothing, not everything.
        QCOMPARE(CDbManager::DeleteFromTableByIds("event", "id", {}), int(DB_OK));
        QCOMPARE(CDbManager::DeleteFromTable("event", "id", 120), int(DB_OK));
        // Deletes the times before second 5, which are rows 1 to 4, and keeps row 5.
        QCOMPARE(CDbManager::DeleteBelow("event", "time", 5), int(DB_OK));
        // Of 120 rows, 60 went by the list, one as the highest and four by time, which leaves 55
        // from 5 to 119.
        QCOMPARE(sql("SELECT MIN(id), MAX(id), COUNT(*) FROM event"), QStringList("5|119|55"));
        QCOMPARE(CDbManager::GetMaxRowId("event"), 119);
        int count = 0;
        // The last argument is an SQL condition; rows 5 to 9 meet it.
        QCOMPARE(CDbManager::GetTableCount("event", &count, "id<10"), int(DB_OK));
        QCOMPARE(count, 5);
        QCOMPARE(CDbManager::GetTableCount("missing", &count), int(DB_SQL_FAILED));
    }

private:
    // Has one value more than OldRows, for the project column that the test adds to the old table.
    static constexpr const char* OldRowsWithProject =
        "INSERT INTO tbl_device VALUES(7,1,'a','10.0.0.5',80,'c',NULL,'admin','','Cam','S7','1.0','m7','1');";

    QStringList sql(const QByteArray& text) { return SqliteFile(m_store->databasePath()).run(text); }

    DatabaseState start()
    {
        // Closed first, so that initDatabase really opens the file again.
        m_store->close();
        DatabaseState state;
        CDbManager::initDatabase(&state);
        return state;
    }

    void replaceFile(const QByteArray& content)
    {
        // The file from init has the current tables, so the old ones can be created only once it
        // is gone. The store must be closed by then.
        QVERIFY(QFile::remove(m_store->databasePath()));
        QCOMPARE(sql(content), QStringList());
    }

    static void storeDevice(qint64 id)
    {
        CUIDeviceBean dev;
        dev.m_lDevId = id;
        // A failed check returns from this helper only; the test that called it goes on, though
        // marked as failed.
        QCOMPARE(CDevManager::instance()->AddElement(dev), long(DB_OK));
    }

    std::unique_ptr<OpenStore> m_store;
};

int main(int argc, char** argv)
{
    // Declared first, so it exists before the tests and outlives them.
    QCoreApplication application(argc, argv);
    // Hundreds of starts need not wait for a busy disk.
    if (QFileInfo("/dev/shm").isWritable())
        qputenv("TMPDIR", "/dev/shm");
    TestStart test;
    return QTest::qExec(&test, argc, argv);
}

#include "Start.moc"
