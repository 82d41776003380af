#pragma once

#include "CDeviceRecords.h"
#include "model/Records.h"

#include <QReadWriteLock>

#include <functional>
#include <list>
#include <optional>

/// Every device that the program knows: the list of the project on show, the default project's list while
/// another one is on show, and the stored devices. Any thread may ask and change; one lock guards all.
///
/// It alone hands out device ids, always above every id that it has ever seen. An id stands for one device,
/// in all three, and never for an address, because sites use the same ones. A device that is added by its
/// address has an id of its own. When it tells who it is, its other records take that id; the ids that they
/// had still lead to it.
///
/// Listed records hold neither a login handle, which belongs to whoever asked for the login, nor the channels
/// that came with it.
class CDeviceRegistry
{
public:
    using DeviceMap = CDeviceIndex::DeviceMap;
    static constexpr int MostDevices = 10000;

    /// The writer is given every change of the stored devices, in order, on the thread that makes it.
    explicit CDeviceRegistry(CStoredDevices::Writer writer = {}) : m_records(std::move(writer)) {}

    // The project on show
    qint64 projectId() const;
    DeviceMap devices() const;
    /// The same devices as a list, which is shared and seldom has to be copied.
    QList<CUIDeviceBean> list() const;
    int count() const;
    std::optional<CUIDeviceBean> find(qint64 id) const;
    /// The device as the project on show lists it, or else as another project knows it.
    std::optional<CUIDeviceBean> findInAnyProject(qint64 id) const;
    int countAtAddress(const QString& ip, int port) const;
    std::optional<qint64> idAtAddress(const QString& ip, int port) const;
    /// Gives records that were copied earlier the address, port, identity and login that their devices are
    /// listed with now. Their login stays when it was typed for the request, or when the listed one has not
    /// worked yet.
    void bringUpToDate(QList<CUIDeviceBean>& devices) const;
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

    // Projects
    /// Lists the stored devices of a saved project, not yet logged in, or brings the default project's list
    /// back, which is kept while another one is on show.
    void showProject(qint64 id);
    /// The default project's list, whatever is on show.
    DeviceMap defaultDevices() const;
    /// True when the default project lists a device that no saved project holds.
    bool hasUnsaved() const;
    /// Those of the default project's devices, as they are listed now, that a saved project doesn't hold yet,
    /// or holds under another id that knows their address only. One that is no longer listed stays as it is
    /// given.
    QList<CUIDeviceBean> missingFrom(qint64 projectId, QList<CUIDeviceBean> devices) const;
    /// Each of the devices takes the place of one that the project holds for its address and that has not
    /// told yet who it is.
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
    /// Takes the answer only if a device was added by hand at this address and has not told yet who it is.
    bool fillIn(const stDiscoveryBean& answer, const CUISearchModeBean& settings);
    /// Takes what a login has told of who answers. A login that asks just that, of a refresh or an edit,
    /// lists another device in place of the one that was expected; that of a search lists it beside this one.
    /// What the device has accepted becomes its login in all projects.
    /// Returns the id of the listed device that the login tells of; -1 for none.
    qint64 identify(const CUIDeviceBean& login);
    /// Leaves out devices at addresses that are listed and gives the others ids of their own.
    QList<CUIDeviceBean> admit(const QList<CUIDeviceBean>& devices);
    /// Lists an admitted device, under its known id when its record tells who it is. One that has not been
    /// logged in is listed as it is known. False when the list is full.
    bool add(const CUIDeviceBean& dev);
    /// Stores a listed device, whatever project is on show.
    void store(qint64 id);

    // Changes. Their functions must not ask the registry.
    using Change = CDeviceRecords::Change;
    /// Changes a device on show and in the default project's list, if it is there. Returns it as it is now.
    std::optional<CUIDeviceBean> change(qint64 id, const Change& change);
    /// Also changes the stored device, listed or not, with a task of this kind. True when its row has
    /// changed.
    bool changeAndStore(qint64 id, int kind, const Change& change);
    /// Lists a device with the login of this record, which the user has typed. It is stored at once, unless
    /// another project keeps the device too: then it may have been typed for whichever device answers here.
    void typeLogin(const CUIDeviceBean& typed);
    /// Takes devices out of the project on show.
    void remove(const QList<CUIDeviceBean>& devices);

private:
    bool fillIn(const CUIDeviceBean& row, CUIDeviceBean answer);
    void takeRefusal(qint64 id, const CUIDeviceBean& login);
    void takeRefusalBack(const CUIDeviceBean& answer);
    qint64 replace(qint64 id, const CUIDeviceBean& login);

    mutable QReadWriteLock m_oDevMapLock; ///< guards the records
    CDeviceRecords m_records;
};
