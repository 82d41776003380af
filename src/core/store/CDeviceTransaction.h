#pragma once

#include "CDbTransaction.h"
#include "DeviceRow.h"

#include <map>
#include <memory>
#include <shared_mutex>

class IStatement;

/// One transaction of changes to stored devices. The devices in memory follow when it is committed, all at
/// once; until then only find() sees the changes.
class CDeviceTransaction
{
public:
    using Devices = std::map<qint64, CUIDeviceBean>; ///< by id
    /// Whoever changes the map holds the transaction lock, so a transaction reads it without taking the
    /// map's.
    CDeviceTransaction(Devices& stored, std::shared_mutex& lock);
    ~CDeviceTransaction();

    long Opened() const { return m_oTransaction.Opened(); }
    /// The device as it is stored by now; null when it isn't.
    const CUIDeviceBean* find(qint64 id) const;

    // False when the row could not be changed; the transaction goes on.
    bool write(const DeviceChange& change, const CUIDeviceBean& dev);
    bool remove(const CUIDeviceBean& dev);
    bool removeProject(qint64 id);

    /// Stores what could be changed, or nothing when the file could not be written. Returns the first
    /// failure.
    long finish();
    bool isCommitted() const { return m_committed; }

private:
    bool execute(const DeviceChange& change, const CUIDeviceBean& dev, bool hitsRow);
    bool note(long result);

    Devices& m_mapStored;
    std::shared_mutex& m_lockStored;
    CDbTransaction m_oTransaction;
    std::map<const DeviceChange*, std::unique_ptr<IStatement>> m_mapStatement;
    Devices m_mapChanged;
    QSet<qint64> m_removedIds; ///< a device that was written again since is in m_mapChanged, too
    CellTexts m_cells;
    long m_lResult = 0;
    bool m_obstructed = false; ///< a change has failed because of the file or its disk, not of its row
    bool m_committed = false;
};
