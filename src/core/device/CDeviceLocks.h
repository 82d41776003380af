#pragma once

#include "model/CUIDeviceBean.h"

#include <QHash>
#include <QStringList>

#include <mutex>
#include <utility>

/// Keeps the changes of a device and its upgrade apart. No change begins while the device waits for its
/// upgrade or is in it, and an upgrade waits until a change that has begun is over. Any thread may ask.
///
/// Devices are known by id and by serial number, because one device can be listed twice. An upgrade that was
/// ordered without a serial number is known by its address instead.
class CDeviceLocks
{
    struct Access {
        std::pair<QString, int> address; ///< with its port
        std::pair<QString, QString> login;
    };

public:
    static CDeviceLocks& instance();

    /// One change of a device. It lasts as long as this object, which must go before the record does.
    class Change
    {
    public:
        explicit Change(const CUIDeviceBean& dev);
        ~Change();
        Q_DISABLE_COPY(Change)

        /// False when the device is being upgraded: then nothing may be sent to it.
        explicit operator bool() const { return m_allowed; }

    private:
        const CUIDeviceBean& m_dev;
        const Access m_before;
        const QStringList m_names;
        const bool m_allowed;
    };

    /// Lets no change of the device begin until the same holder releases it. A device can have several
    /// holders.
    void hold(const QString& holder, const CUIDeviceBean& dev);
    void release(const QString& holder);

    /// Whether a change still goes on that began before the device was held.
    bool isChanging(const QString& holder) const;
    /// Gives the record what changes have made of its address, port and login since the device was held. Data
    /// that no change has found there is newer, and stays.
    void followChange(CUIDeviceBean& dev) const;

private:
    using Counts = QHash<QString, int>;

    CDeviceLocks() = default;
    static Access accessOf(const CUIDeviceBean& dev);
    static QStringList namesOf(const CUIDeviceBean& dev, bool isChange);
    static bool containsAny(const Counts& counts, const QStringList& names);
    static void count(Counts& counts, const QStringList& names, int step);
    bool begin(const QStringList& names);
    void end(const QStringList& names, const Access& before, const Access& after);

    mutable std::mutex m_mutex; ///< guards all below
    QHash<QString, QStringList> m_holders;
    Counts m_held;
    Counts m_changing;
    QHash<QString, QList<std::pair<Access, Access>>>
        m_changed; ///< of held devices, before and after each change
};
