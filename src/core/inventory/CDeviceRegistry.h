#pragma once

#include "CStoredDevices.h"
#include "model/Records.h"

#include <QReadWriteLock>

#include <functional>
#include <list>
#include <optional>

/// Every device that the program knows: the list of the project on show, the default project's list while
/// another one is on show, and the stored devices. Any thread may ask and change; one lock guards all.
///
/// It alone hands out device ids, always above every id that it has ever seen, and a device has the same id
/// in all three. Listed records hold neither a login handle, which belongs to whoever asked for the login,
/// nor the channels that came with it.
class CDeviceRegistry
{
public:
    using DeviceMap = CDeviceIndex::DeviceMap;
    static constexpr int MostDevices = 10000;

    /// The writer is given every change of the stored devices, in order, on the thread that makes it.
    explicit CDeviceRegistry(CStoredDevices::Writer writer = {}) : m_stored(std::move(writer)) {}

    // The project on show
    qint64 projectId() const;
    DeviceMap devices() const;
    /// The same devices as a list, which is shared and seldom has to be copied.
    QList<CUIDeviceBean> list() const;
    int count() const;
    std::optional<CUIDeviceBean> find(qint64 id) const;
    int countAtAddress(const QString& ip, int port) const;
    std::optional<qint64> idAtAddress(const QString& ip, int port) const;
    /// The listed devices that pass a test, ascending by id. The test must not ask the registry.
    QList<CUIDeviceBean> select(const std::function<bool(const CUIDeviceBean&)>& passes) const;

    // The stored devices
    /// The file can't be read yet. Until setStored(), devices get ids that no stored device can have.
    void awaitStored();
    /// Takes what the file holds. Devices that were found before get their lasting ids; the old ones still
    /// lead to them. Returns those of them that are stored with another login than the one that was tried.
    QList<CUIDeviceBean> setStored(std::list<CUIDeviceBean> devices, qint64 highestId);
    /// True while the file can't be read and a login was changed, which a stored device may need.
    bool hasEarlyLogins() const;
    QSet<qint64> storedIdsOf(qint64 projectId) const;
    /// True when the device is stored in another project, too, and this record is of a different device.
    bool isStrangerTo(const CUIDeviceBean& dev) const;

    // Projects
    /// Lists the stored devices of a saved project, not yet logged in, or brings the default project's list
    /// back, which is kept while another one is on show.
    void showProject(qint64 id);
    /// The default project's list, whatever is on show.
    DeviceMap defaultDevices() const;
    void addToProject(const QList<CUIDeviceBean>& devices, qint64 id);
    /// Takes every device out of the projects. When these are all the saved ones, no device stays stored.
    void deleteProjects(const QList<CProjectBean>& projects, bool areAll);

    // Finding and adding. In a saved project, what is listed is stored.
    struct Found {
        bool listChanged = false;
        std::optional<CUIDeviceBean> login; ///< new, at an address where no listed device is
    };
    /// Takes the answer of a device: known, moved or new. New ones get the login of the search settings,
    /// unless they are known with one.
    Found merge(const stDiscoveryBean& answer, const CUISearchModeBean& settings);
    /// Takes the answer only if a device was added by hand at this address and no answer has told yet what it
    /// is. The device gets another id when it is not the one that was known at the address.
    std::optional<CUIDeviceBean> fillIn(const stDiscoveryBean& answer, const CUISearchModeBean& settings);
    /// Leaves out devices at addresses that are listed and gives the others the ids that go with their
    /// addresses.
    QList<CUIDeviceBean> admit(const QList<CUIDeviceBean>& devices);
    /// Lists an admitted device. One that has been logged in gets the id that goes with its identity and
    /// keeps its login; any other takes what is known under its id. False when the list is full.
    bool add(const CUIDeviceBean& dev);
    /// Stores a listed device, whatever project is on show.
    void store(qint64 id);

    // Changes. Their functions must not ask the registry.
    using Change = std::function<void(CUIDeviceBean& dev)>;
    /// Changes a device on show and in the default project's list, if it is there. Returns it as it is now.
    std::optional<CUIDeviceBean> change(qint64 id, const Change& change);
    /// Also changes the stored device, listed or not, with a task of this kind. True when its row has
    /// changed.
    bool changeAndStore(qint64 id, int kind, const Change& change);
    /// Gives a listed device the login of this record, which the user has typed. A device that another
    /// project keeps too is stored with it only by settleLogin(): that project may mean another site's
    /// device at the same address, and its password would be lost.
    void typeLogin(const CUIDeviceBean& typed);
    /// Takes the outcome of a login. One that typeLogin() has held back is stored when the device has
    /// accepted it, and when a device that the default project has found gives the edit no answer.
    void settleLogin(const CUIDeviceBean& dev);
    /// Takes devices out of the project on show.
    void remove(const QList<CUIDeviceBean>& devices);

private:
    qint64 lastingId(qint64 id) const { return m_lastingIds.value(id, id); }
    qint64 newId();
    const CUIDeviceBean* findKnown(qint64 id) const;
    const CUIDeviceBean* findStoredElsewhere(qint64 id) const;
    qint64 idOfIdentified(const CUIDeviceBean& dev);
    std::optional<CUIDeviceBean> identify(const stDiscoveryBean& answer, const CUISearchModeBean& settings);
    bool follow(const stDiscoveryBean& answer);
    std::optional<CUIDeviceBean> changeLists(qint64 id, const Change& change);
    void put(CUIDeviceBean& dev);
    void drop(const QList<CUIDeviceBean>& devices);
    void copyProjects(qint64 id);

    mutable QReadWriteLock m_oDevMapLock; ///< guards all below
    mutable CDeviceIndex m_listed;        ///< list() changes what it keeps
    CDeviceIndex m_mapDefaultProjectDev;  ///< while another project is on show
    CStoredDevices m_stored;
    qint64 m_lMaxDevId = 0;
    qint64 m_lCurProjectId = -1;
    /// Devices added by hand under the id of a known one, as they were typed, until an answer identifies them
    QHash<qint64, CUIDeviceBean> m_typed;
    QSet<qint64> m_heldLogins; ///< devices whose typed login is listed but not stored

    // A start without the file
    qint64 m_nextEarlyId = 0;           ///< 0 when the file has been read
    QSet<qint64> m_earlyLogins;         ///< devices whose login was changed meanwhile
    QHash<qint64, qint64> m_lastingIds; ///< by early id
};

/// The record of a device that has answered a search.
CUIDeviceBean buildDevFromDiscovery(const stDiscoveryBean& answer, const CUISearchModeBean& settings);
