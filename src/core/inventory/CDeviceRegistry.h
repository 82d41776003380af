#pragma once

#include "CDeviceIndex.h"
#include "model/Records.h"

#include <QReadWriteLock>

#include <functional>
#include <list>
#include <optional>

/// Every device that the program knows: the list of the project on show, the default project's list while
/// another one is on show, and a copy of what is stored. Any thread may ask and change; one lock guards all.
///
/// It alone hands out device ids, always above every id that it has ever seen. Listed records hold neither a
/// login handle, which belongs to whoever asked for the login, nor the channels that came with it.
class CDeviceRegistry
{
public:
    using DeviceMap = CDeviceIndex::DeviceMap;
    static constexpr int MostDevices = 10000;

    // The project on show
    qint64 projectId() const;
    DeviceMap devices() const;
    int count() const;
    std::optional<CUIDeviceBean> find(qint64 id) const;
    int countAtAddress(const QString& ip, int port) const;
    std::optional<qint64> idAtAddress(const QString& ip, int port) const;
    /// The listed devices that pass a test, ascending by id. The test must not ask the registry.
    QList<CUIDeviceBean> select(const std::function<bool(const CUIDeviceBean&)>& passes) const;

    // Projects
    /// Puts the devices of a saved project in place of the list, not yet logged in. The default project's
    /// list is kept for its return.
    void showProject(qint64 id, std::list<CUIDeviceBean> devices);
    /// Brings the default project's list back, with what has changed in the stored devices meanwhile.
    void showDefaultProject(const std::list<CUIDeviceBean>& stored);
    /// The default project's list, whatever is on show.
    DeviceMap defaultDevices() const;
    void addToProject(const QList<CUIDeviceBean>& devices, qint64 id);
    /// Takes every device out of projects that were deleted.
    void forgetProjects(const QSet<ULONG>& gone);

    // Finding and adding
    /// What searches and additions recognise: the stored devices as they are now, and their highest id.
    void setStored(std::list<CUIDeviceBean> devices, qint64 highestId);
    struct Found {
        bool listChanged = false;
        std::optional<CUIDeviceBean> login; ///< new, at an address where no listed device is
        std::optional<CUIDeviceBean> moved; ///< stored, now at another address
    };
    /// Takes the answer of a device: known, moved or new. New ones get the login of the search settings,
    /// unless they are stored with one.
    Found merge(const stDiscoveryBean& answer, const CUISearchModeBean& settings);
    /// Takes the answer only if a device was added by hand at this address and no answer has told yet what it
    /// is.
    std::optional<CUIDeviceBean> fillIn(const stDiscoveryBean& answer, const CUISearchModeBean& settings);
    /// Leaves out devices at addresses that are listed and gives the others their ids and projects.
    QList<CUIDeviceBean> admit(const QList<CUIDeviceBean>& devices);
    /// Lists the device, with what is stored of it where the record knows nothing. False when the list is
    /// full.
    bool add(const CUIDeviceBean& dev);

    // Changes
    /// Changes a device on show and in the default project's list, if it is there. The function must not ask
    /// the registry. Returns the device as it is now.
    std::optional<CUIDeviceBean> change(qint64 id, const std::function<void(CUIDeviceBean& dev)>& change);
    void remove(const QList<CUIDeviceBean>& devices);

private:
    void leaveProject();
    void put(CUIDeviceBean dev);
    void follow(CUIDeviceBean& dev, const stDiscoveryBean& answer) const;
    void joinProject(CUIDeviceBean& dev) const;
    void complete(CUIDeviceBean& dev) const;

    mutable QReadWriteLock m_oDevMapLock; ///< guards all below
    CDeviceIndex m_listed;
    DeviceMap m_mapDefaultProjectDev; ///< while another project is on show
    CDeviceIndex m_stored;
    qint64 m_lMaxDevId = 0;
    qint64 m_lCurProjectId = -1;
};

/// The record of a device that has answered a search.
CUIDeviceBean buildDevFromDiscovery(const stDiscoveryBean& answer, const CUISearchModeBean& settings);
