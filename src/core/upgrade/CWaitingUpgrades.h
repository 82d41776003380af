#pragma once

#include "model/CUIDeviceBean.h"

#include <QHash>

class CUpgradeResults;

/// Upgrades that have been ordered and have not begun. The engine reports nothing about them, so they are
/// given the status "waiting" here: every page then leaves their address and password alone.
class CWaitingUpgrades
{
public:
    enum Reason { ForCheck, ForPackage, ForTurn };

    explicit CWaitingUpgrades(CUpgradeResults& results) : m_results(results) {}

    bool contains(const CUIDeviceBean& dev) const;
    void add(const CUIDeviceBean& dev, Reason reason);
    /// Passes any device's result on. One that waits goes on waiting until its job begins or can't come.
    void takeResult(const CUIDeviceBean& result);

    /// Their upgrades won't come: the devices get back the last state that they had.
    void releaseAll();
    void release(Reason reason);

private:
    struct Entry {
        CUIDeviceBean before;
        Reason reason = ForTurn;
        bool isMarked = false; ///< false while the device is busy with something that has a status of its own
    };

    void mark(Entry& entry, CUIDeviceBean dev);

    CUpgradeResults& m_results;
    QHash<QString, Entry> m_entries; ///< by address and port
};
