/*
 * Checks the queue that writes changes of devices and projects to the database apart from its
 * caller. The tests add tasks, wait for the queue's signals or for the stored rows, and read the
 * result through CDevManager. They cover the order of tasks, rows that the database refuses, a
 * disk that takes nothing for a while, and the end of the queue. The store is opened before the
 * queue is created and so outlives it, which lets the queue finish its work while it is destroyed.
 */
#include "inventory/CSqlTaskQueue.h"
#include "store/CDevManager.h"
#include "support/FullDisk.h"
#include "support/OpenStore.h"
#include "support/SqliteFile.h"

#include <QtTest>

// Device n gets the address 10.0.0.n and belongs to project 5 alone, so taking it out of project 5
// leaves it in no project.
static stSqlTask taskOf(int kind, const QList<qint64>& ids, qint64 projectId = -1, const QString& name = {})
{
    stSqlTask task;
    task.m_nKind = kind;
    task.m_lProjectId = projectId;
    for (qint64 id : ids) {
        CUIDeviceBean dev;
        dev.m_lDevId = id;
        dev.m_strIp = QStringLiteral("10.0.0.%1").arg(id);
        dev.m_strDevName = name;
        dev.m_setProjectId = {5};
        task.m_lstDev.append(dev);
    }
    return task;
}

// Gives the stored devices as "id:name", parted by spaces, in the order in which the manager
// returns them.
static QString storedNames()
{
    std::list<CUIDeviceBean> devices;
    CDevManager::instance()->GetAllElements(devices);
    QStringList names;
    for (const CUIDeviceBean& dev : devices)
        names.append(QStringLiteral("%1:%2").arg(QString::number(dev.m_lDevId), dev.m_strDevName));
    return names.join(' ');
}

class SqlTasksTest : public QObject
{
    Q_OBJECT
private slots:
    void carriesOutEachOnceInOrder()
    {
        const OpenStore store;
        CSqlTaskQueue queue;
        QList<int> finished;
        connect(&queue, &CSqlTaskQueue::sigFinished, this, [&](const stSqlTask& task) {
            QVERIFY(task.m_bSucceeded);
            finished.append(task.m_nKind);
        });

        queue.add(taskOf(stSqlTask::AddDevices, {1, 2, 3}, -1, "first"));
        queue.add(taskOf(stSqlTask::ModifyDevices, {2, 3}, -1, "second"));
        // Neither a change without devices nor the unknown kind 9 reports that it has finished. Of
        // these six tasks, four are therefore signalled.
        queue.add(taskOf(stSqlTask::ModifyDevices, {}));
        queue.add(taskOf(9, {1}));
        queue.add(taskOf(stSqlTask::DeleteFromProject, {1}, 5));
        queue.add(taskOf(stSqlTask::ModifyFoundDevices, {3}, -1, "third"));
        QTRY_COMPARE(finished, (QList<int>{0, 1, 2, 4}));
        // Device 1 is gone from the store, as project 5 was its only one. Device 3 has the later
        // of its two new names, which proves the order.
        QCOMPARE(storedNames(), QStringLiteral("2:second 3:third"));

        stSqlTask projects = taskOf(stSqlTask::DeleteProjects, {});
        CProjectBean project;
        project.m_lProId = 5;
        projects.m_lstProject = {project};
        queue.add(projects);
        queue.add(taskOf(stSqlTask::AddDevices, {4}));
        // Clearing needs no devices in the task and is carried out, unlike the empty change above.
        // With the four tasks before, that makes seven.
        queue.add(taskOf(stSqlTask::ClearDevices, {}));
        QTRY_COMPARE(finished.size(), 7);
        QCOMPARE(storedNames(), QString());
    }

    void aRefusedRowHoldsNothingUp()
    {
        const OpenStore store;
        // The trigger refuses device 2 and no other, so the first task succeeds for one of its two
        // rows.
        SqliteFile(store.databasePath())
            .run("CREATE TRIGGER no BEFORE INSERT ON tbl_device WHEN NEW.fl_dev_uuid=2 "
                 "BEGIN SELECT RAISE(ABORT, 'no'); END");
        CSqlTaskQueue queue;
        QSignalSpy told(&queue, &CSqlTaskQueue::sigUnableToSave);
        queue.add(taskOf(stSqlTask::AddDevices, {1, 2}));
        queue.add(taskOf(stSqlTask::ModifyDevices, {1}, -1, "later"));
        // Device 1 is stored although its neighbour was refused, and the next task runs. The
        // refusal is reported once.
        QTRY_COMPARE(storedNames(), QStringLiteral("1:later"));
        QTRY_COMPARE(told.size(), 1);
    }

    void keepsAChangeThatTheDiskDoesNotTake_data()
    {
        QTest::addColumn<bool>("isFull");
        QTest::newRow("full disk") << true;
        QTest::newRow("no new file in the folder") << false;
    }
    void keepsAChangeThatTheDiskDoesNotTake()
    {
        QFETCH(bool, isFull);
        const OpenStore store;
        CSqlTaskQueue queue;
        QSignalSpy told(&queue, &CSqlTaskQueue::sigUnableToSave);
        queue.add(taskOf(stSqlTask::AddDevices, {1}, -1, "first"));
        // The first name has to be stored before the obstacle is set up, so that the second change
        // alone runs into it.
        QTRY_COMPARE(storedNames(), QStringLiteral("1:first"));

        // Permissions don't stop root, but SQLite can't create its journal over a link that leads nowhere.
        const QString journal = store.databasePath() + "-journal";
        auto disk = isFull ? std::make_unique<FullDisk>() : nullptr;
        QVERIFY(isFull || QFile::link(store.databasePath() + ".missing/journal", journal));
        queue.add(taskOf(stSqlTask::ModifyDevices, {1}, -1, "second"));
        // The answer is kept until the disk is free again, so that a failed check doesn't leave
        // the test with a full disk.
        const bool wasTold = told.wait(30000);
        disk.reset();
        QVERIFY(wasTold);
        QVERIFY(queue.isFailing());
        QVERIFY(isFull || QFile::remove(journal));
        // Nothing is added to the queue after the obstacle has gone: it has to try the kept change
        // again by itself.
        QTRY_COMPARE_WITH_TIMEOUT(storedNames(), QStringLiteral("1:second"), 30000);
    }

    void runsDryBeforeItGoes()
    {
        const OpenStore store;
        {
            CSqlTaskQueue queue;
            for (int i = 1; i <= 100; ++i)
                queue.add(taskOf(stSqlTask::AddDevices, {i}));
            // As the last of 101 tasks this takes device 100 out again, so 99 devices are left if
            // the destructor has carried out all of them in order.
            queue.add(taskOf(stSqlTask::DeleteFromProject, {100}, 5));
        }
        std::list<CUIDeviceBean> devices;
        CDevManager::instance()->GetAllElements(devices);
        QCOMPARE(int(devices.size()), 99);
    }
};

QTEST_GUILESS_MAIN(SqlTasksTest)
#include "SqlTasks.moc"
