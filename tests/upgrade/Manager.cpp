/*
 * Checks that the manager starts queued upgrades in order, ten at a time at most, and passes a
 * place on when one ends, fails or times out.
 */
#include "support/WarningGuard.h"
#include "upgrade/CUpgradeManager.h"

#include <QtTest>

class ManagerTest : public QObject
{
    Q_OBJECT

    WarningGuard m_guard;
    QStringList m_started;
    QStringList m_timedOut;

    void queue(CUpgradeManager& manager, int count)
    {
        m_started.clear();
        for (int number = 0; number < count; ++number)
            manager.OnDevUpgrade(QString::number(number), {});
    }
    void watch(CUpgradeManager& manager)
    {
        connect(&manager, &CUpgradeManager::start_upgrade, this,
                [this](const QString& key) { m_started << key; });
    }

public slots:
    // Nothing here connects this slot: the manager, given this object as its owner, reaches it
    // itself, so the name must stay as it is.
    void OnUpradeTimeout(const QString& key) { m_timedOut << key; }

private slots:
    void admitsTenInOrder()
    {
        QObject ownerWithoutSlot;
        CUpgradeManager manager(&ownerWithoutSlot);
        watch(manager);
        queue(manager, 13);
        const auto check = [&] {
            manager.OnCheckListTimeout();
            return std::exchange(m_started, {}).join(' ');
        };
        QCOMPARE(check(), "0 1 2 3 4 5 6 7 8 9");
        // A result of 0 keeps the place, since the upgrade is still under way, and an unknown key
        // frees none. An error such as 5, or the finish, does.
        manager.OnUpgradeSDKRet("0", 0);
        manager.OnUpgradeFinish("unknown", 0);
        QCOMPARE(check(), "");
        manager.OnUpgradeSDKRet("1", 5);
        QCOMPARE(check(), "10");
        manager.OnUpgradeFinish("0", 0);
        QCOMPARE(check(), "11");

        manager.OnRefreshDev();
        manager.OnUpgradeSDKRet("2", 5); // late, and must not make an eleventh place
        queue(manager, 13);
        QCOMPARE(check(), "0 1 2 3 4 5 6 7 8 9");
    }

    void anUpgradeThatNeverEndsLosesItsPlace()
    {
        CUpgradeManager manager(this, 10, 50);
        watch(manager);
        queue(manager, 11);
        QTRY_COMPARE(m_started.size(), 10);
        // The time-out of 50 begins with this result, so the other nine keep their places.
        manager.OnUpgradeSDKRet("3", 0);
        QTRY_COMPARE(m_timedOut, QStringList{"3"});
        QTRY_COMPARE(m_started.size(), 11);
    }
};

QTEST_GUILESS_MAIN(ManagerTest)
#include "Manager.moc"
