/*
 * Checks how a subject hands one item to its observers: the order, the result codes of attaching,
 * and changes of the list while an announcement is running, from the same thread and from another
 * one. The observers wrap lambdas, so a test records calls in its own local variables. The last
 * test follows an announced discovery answer into the log file.
 */
#include "model/CSubject.h"

#include "base/CVTLogThread.h"
#include "model/Records.h"
#include "support/ProgramFolder.h"

#include <QtTest>

#include <atomic>
#include <functional>
#include <thread>

namespace
{

class Observer : public IObserver<int>
{
public:
    explicit Observer(std::function<void(int&)> told) : m_told(std::move(told)) {}
    void update(int& item) override { m_told(item); }

private:
    std::function<void(int&)> m_told;
};

} // namespace

class SubjectTest : public QObject
{
    Q_OBJECT
private slots:
    void tellsInOrderOfAttaching()
    {
        CSubject<int> subject;
        QStringList told;
        // Counts the item up after noting it. The second observer then sees 2, which shows that
        // both get the same object by reference and in the order of attaching.
        Observer first([&](int& item) { told << QString("first %1").arg(item++); });
        Observer second([&](int& item) { told << QString("second %1").arg(item); });
        QCOMPARE(subject.attach(nullptr), 2);
        QCOMPARE(subject.attach(&first), 0);
        QCOMPARE(subject.attach(&second), 0);
        // Attaching twice is refused with 7, so the first observer is still told once per
        // announcement.
        QCOMPARE(subject.attach(&first), 7);
        int item = 1;
        subject.notify(item);
        QCOMPARE(told, QStringList({"first 1", "second 2"}));

        subject.detach(&first);
        subject.detach(&first);
        subject.notify(item);
        QCOMPARE(told.last(), QString("second 2"));
        QCOMPARE(told.size(), 3);
    }

    void observersMayChangeTheList()
    {
        CSubject<int> subject;
        int told = 0;
        Observer late([&](int&) { ++told; });
        Observer gone([&](int&) { told += 100; });
        Observer changer([&](int& item) {
            subject.detach(&gone);
            subject.attach(&late);
            // The item falls from 2 to 1 and triggers one nested announcement, where it reaches 0
            // and the recursion ends.
            if (--item > 0)
                subject.notify(item);
        });
        subject.attach(&changer);
        subject.attach(&gone);
        int item = 2;
        subject.notify(item);
        // The late observer hears exactly one of the two announcements; a single call to the
        // removed one would have added 100.
        QCOMPARE(told, 1);
    }

    void detachWaitsForTheAnnouncement()
    {
        for (int i = 0; i < 200; ++i) {
            CSubject<int> subject;
            std::atomic<bool> inside{false};
            std::atomic<bool> attached{true};
            std::atomic<bool> toldTooLate{false};
            Observer observer([&](int&) {
                inside = true;
                std::this_thread::yield();
                if (!attached)
                    toldTooLate = true;
            });
            subject.attach(&observer);
            std::thread announcer([&] {
                for (int item = 0; item < 20; ++item)
                    subject.notify(item);
            });
            while (!inside)
                std::this_thread::yield();
            subject.detach(&observer);
            // Cleared after detach returns, so a call that is still running or starts later sees
            // false and sets toldTooLate.
            attached = false;
            announcer.join();
            QVERIFY(!toldTooLate);
        }
    }

    void announcedDevicesAreLogged()
    {
        const ProgramFolder folder;
        folder.write("logconfig.ini", "[LogLevelConfig]\nLogLevel=1\n");
        CVTLogThread::instance()->init();
        stDiscoveryBean answer;
        answer.m_strDevIp = "10.0.0.1";
        // Looks like a placeholder on purpose: filling in the texts one after another would
        // replace it with the MAC.
        answer.m_strSerialNum = "%3";
        answer.m_strMac = "AABB";
        CSubject<stDiscoveryBean>().notify(answer);
        CVTLogThread::instance()->stop();
        QVERIFY(folder.read("log/client.log")
                    .contains("DEBUG:  Discovery device: IP: 10.0.0.1, Serial Code: %3, MAC: AABB. ("));
    }
};

QTEST_GUILESS_MAIN(SubjectTest)
#include "Subject.moc"
