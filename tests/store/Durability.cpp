/*
 * Checks that devices reported as stored survive a killed process, a power cut and a full disk,
 * that no batch is stored in part, and that several threads can use the store at once. storeBatch
 * writes batches whose versions overlap, and lastBatch tells from the rows which batch was the
 * last and whether it is whole. The program has two roles: with --write-batches it is the writer
 * that killedProcess starts and kills, otherwise it runs the tests. A FragileDisk has to exist
 * before the store opens its database, or the store would use the real disk.
 */
#include "FragileDisk.h"
#include "base/Common.h"
#include "store/CDevManager.h"
#include "store/CProManager.h"
#include "store/DbResult.h"
#include "support/OpenStore.h"
#include "support/SqliteFile.h"

#include <QProcess>
#include <QRandomGenerator>
#include <QTest>

#include <sys/resource.h>

#include <atomic>
#include <csignal>
#include <cstdio>
#include <thread>

using Devices = std::list<CUIDeviceBean>;

namespace
{

constexpr int Batches = 200;

// The version carries the number of the batch that wrote the device last.
CUIDeviceBean device(qint64 id, int version)
{
    CUIDeviceBean dev;
    dev.m_lDevId = id;
    dev.m_strDevName = QString("Device %1").arg(id);
    dev.m_strVersion = QString::number(version);
    return dev;
}

/// Batch n adds device n and gives all before it version n, so that a torn batch shows.
long storeBatch(int number)
{
    Devices devices;
    // Batch 5 writes devices 1 to 5, batch 30 writes 10 to 30. All but the last exist already, so
    // AddElements has to update as well as insert.
    for (int id = std::max(1, number - 20); id <= number; ++id)
        devices.push_back(device(id, number));
    return CDevManager::instance()->AddElements(devices);
}

/// The last batch that is there as a whole; -1 when the rows are of several.
int lastBatch(const Devices& devices)
{
    // Each batch adds one device, so their count is the number of the last batch; an empty list
    // gives 0.
    const int last = int(devices.size());
    for (const CUIDeviceBean& dev : devices) {
        // Devices in the last batch's range bear its number, older ones that of the last batch
        // that reached them. With 30 devices, device 10 must have version 30 and device 9 version
        // 29.
        if (dev.m_strVersion.toInt() != (dev.m_lDevId >= last - 20 ? last : dev.m_lDevId + 20))
            return -1;
    }
    return last;
}

// A failed query also gives -1, which matches no number the tests expect.
int lastStoredBatch()
{
    Devices devices;
    return CDevManager::instance()->QueryElement(devices) == DB_OK ? lastBatch(devices) : -1;
}

/// Runs as a process of its own, to be killed.
int writeBatches(const char* folder)
{
    setAppDir(folder);
    CDbManager::initDatabase();
    // Goes on after the last batch that an earlier, killed writer stored.
    for (int number = lastStoredBatch() + 1; number <= Batches; ++number) {
        if (storeBatch(number) != DB_OK)
            return 1;
        // The number goes out after the batch is stored, and at once: left in the buffer, it would
        // be lost with the process.
        std::printf("%d\n", number);
        std::fflush(stdout);
    }
    return 0;
}

} // namespace

class TestDurability : public QObject
{
    Q_OBJECT

private slots:
    void killedProcess()
    {
        OpenStore store;
        // The writer process is to have the file for itself.
        store.close();
        int reported = 0;
        for (int round = 0; reported < Batches; ++round) {
            QProcess writer;
            writer.start(QCoreApplication::applicationFilePath(), {"--write-batches", store.folder.path()});
            // Every other time it may be killed while it still prepares the tables; in the end it may finish.
            if (round % 2 == 0)
                QVERIFY(writer.waitForReadyRead());
            // Even rounds kill up to 5 ms after the first report, odd ones up to 39 ms after the
            // start. From round 16 on the writer runs to its end, so the loop comes to one too.
            if (round < 16 &&
                !writer.waitForFinished(QRandomGenerator::global()->bounded(round % 2 == 0 ? 6 : 40)))
                writer.kill();
            writer.waitForFinished();
            const QList<QByteArray> lines = writer.readAllStandardOutput().split('\n');
            // The output ends with a line break, so the last part is empty and the one before it
            // is the last whole number: "7", "8", "" gives 8. Without output the value is 0 and
            // the earlier number stays.
            reported = std::max(reported, lines.value(lines.size() - 2).toInt());

            // Checked before the store opens the file, since a start could repair it and hide the
            // damage.
            QCOMPARE(SqliteFile(store.databasePath()).run("PRAGMA integrity_check"), QStringList("ok"));
            QCOMPARE(store.restart(), int(DB_OK));
            const int stored = lastStoredBatch();
            // The last batch may have been stored just before it could be reported.
            QVERIFY2(stored == reported || stored == reported + 1,
                     qPrintable(QString("%1 reported, %2 stored").arg(reported).arg(stored)));
            // A batch stored but not reported counts from here on. Otherwise two such rounds in a
            // row would look like an error.
            reported = stored;
            store.close();
        }
    }

    /// Every moment of three batches, with several guesses of what the disk made of the last writes.
    void powerCut()
    {
        // Made before the store and destroyed after it, so that the database is opened and closed
        // on this disk.
        FragileDisk disk;
        OpenStore store;
        int number = 0;
        int moment = 0;
        // Cuts one operation later each time, until all three batches get through with power left.
        for (bool cut = true; cut; ++moment) {
            for (unsigned seed = 0; seed < 8; ++seed) {
                disk.cutAfter(moment);
                int reported = number;
                for (int i = 1; i <= 3; ++i) {
                    if (storeBatch(number + i) == DB_OK)
                        reported = number + i;
                }
                // Has to be asked before recover, which switches the power on again.
                cut = !disk.hasPower();
                store.close();
                // Replaces the files' content, so the store must have closed them.
                disk.recover(seed);
                QCOMPARE(store.restart(), int(DB_OK));
                number = lastStoredBatch();
                QVERIFY2(number == reported || number == reported + 1,
                         qPrintable(QString("%1 reported, %2 stored").arg(reported).arg(number)));
            }
        }
        // Makes sure that the loop really went through many different moments.
        QVERIFY(moment > 20);
    }

    void fullDisk_data()
    {
        QTest::addColumn<bool>("limitFiles");
        QTest::newRow("no space left") << false;
        QTest::newRow("file size limit") << true;
    }

    void fullDisk()
    {
        QFETCH(bool, limitFiles);
        std::unique_ptr<FragileDisk> disk;
        if (!limitFiles)
            disk = std::make_unique<FragileDisk>();
        OpenStore store;
        QCOMPARE(storeBatch(1), long(DB_OK));

        rlimit old = {};
        getrlimit(RLIMIT_FSIZE, &old);
        // Writing beyond the limit raises this signal, which would end the process; ignored, it
        // leaves the write to fail with an error.
        std::signal(SIGXFSZ, SIG_IGN);
        if (limitFiles) {
            // Only the soft limit is lowered, so the old one can be set again later.
            const rlimit limit{rlim_t(QFileInfo(store.databasePath()).size() + 50000), old.rlim_max};
            setrlimit(RLIMIT_FSIZE, &limit);
        } else {
            disk->setCapacity(disk->size() + 50000);
        }
        Devices many;
        for (int id = 2; id < 20000; ++id)
            many.push_back(device(id, 1));
        const long result = CDevManager::instance()->AddElements(many);
        Devices inMemory;
        CDevManager::instance()->GetAllElements(inMemory);
        // The limits go before the checks, because a failed check leaves the function at once.
        setrlimit(RLIMIT_FSIZE, &old);
        if (disk)
            disk->setCapacity(INT_MAX);

        QVERIFY(result != DB_OK);
        // The list in memory must not show devices that the file has refused.
        QCOMPARE(lastBatch(inMemory), 1);
        QCOMPARE(lastStoredBatch(), 1);
        QCOMPARE(storeBatch(2), long(DB_OK));
        store.restart();
        QCOMPARE(lastStoredBatch(), 2);
    }

    /// One thread stores lists, one single devices, one reads. Every seventh device is refused.
    void threads()
    {
        OpenStore store;
        // Each list of 50 contains refused devices. The others of the same list are still expected
        // to be stored.
        SqliteFile(store.databasePath())
            .run("CREATE TRIGGER no BEFORE INSERT ON tbl_device WHEN NEW.fl_dev_uuid%7=0 "
                 "BEGIN SELECT RAISE(ABORT, 'no'); END");
        QSet<qint64> expected;
        std::atomic<bool> done{false};
        std::thread reader([&done] {
            while (!done) {
                Devices devices;
                CDevManager::instance()->GetAllElements(devices);
                CDevManager::instance()->GetMaxDevId();
            }
        });
        std::thread lists([] {
            for (int id = 10001; id < 12000; id += 50) {
                Devices devices;
                for (int i = 0; i < 50; ++i)
                    devices.push_back(device(id + i, 1));
                CDevManager::instance()->AddElements(devices);
            }
        });
        int wrong = 0;
        for (int id = 1; id <= 100; ++id) {
            const bool stored = CDevManager::instance()->AddElement(device(id, 1)) == DB_OK;
            // Counts devices whose result is wrong either way: stored although a multiple of 7, or
            // refused although not. The check waits until the threads are joined, since leaving
            // with a running std::thread ends the program.
            wrong += stored == (id % 7 == 0);
        }
        lists.join();
        done = true;
        reader.join();
        QCOMPARE(wrong, 0);

        for (int id = 1; id <= 12000; ++id) {
            if (id % 7 != 0 && (id <= 100 || id > 10000))
                expected.insert(id);
        }
        // The first pass compares the list in memory, the second what a new start reads from the
        // file.
        for (int start = 0; start < 2; ++start) {
            Devices devices;
            CDevManager::instance()->GetAllElements(devices);
            QSet<qint64> stored;
            for (const CUIDeviceBean& dev : devices)
                stored.insert(dev.m_lDevId);
            QCOMPARE(stored, expected);
            store.restart();
        }
    }
};

int main(int argc, char** argv)
{
    QCoreApplication application(argc, argv);
    // The writer's role is decided before QTest sees the arguments.
    if (argc == 3 && qstrcmp(argv[1], "--write-batches") == 0)
        return writeBatches(argv[2]);
    // A killed process leaves what it wrote to the system: there is no need to wait for a busy disk.
    if (QFileInfo("/dev/shm").isWritable())
        qputenv("TMPDIR", "/dev/shm");
    TestDurability test;
    return QTest::qExec(&test, argc, argv);
}

#include "Durability.moc"
