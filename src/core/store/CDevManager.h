#pragma once

#include "CDbManager.h"
#include "model/CUIDeviceBean.h"

#include <atomic>
#include <list>
#include <map>
#include <shared_mutex>

class CDeviceTransaction;
struct CProjectBean;
struct DeviceChange;

/// The stored devices: the table tbl_device and a copy of it in memory, from which everybody reads.
///
/// The copy follows the table only once a change is safely on disk. Lists are stored as one transaction:
/// what can be stored is stored, and the result is the first failure's code.
/// Which projects a device is in changes only through SaveToProject, DelElements and DeleteProjects,
/// and grows through AddElement(s); the others keep it, whatever the given record says.
class CDevManager : public CDbManager
{
public:
    static CDevManager* instance();
    /// Forgets the instance, which nobody may be using; the next instance() reads the table again.
    static void release();

    /// Stores a new device. For a stored one, what the record leaves empty stays as it was.
    virtual long AddElement(const CUIDeviceBean& dev);
    virtual long AddElements(const std::list<CUIDeviceBean>& devices);
    virtual long DelElement(const CUIDeviceBean& dev);
    /// Takes devices out of a project; those left without any are deleted.
    virtual long DelElements(qint64 projectId, const std::list<CUIDeviceBean>& devices);
    virtual long ModifyElement(const CUIDeviceBean& dev);
    virtual long ModifyElements(const std::list<CUIDeviceBean>& devices);
    /// Stores only the user name and password of each device.
    virtual long ModifyUserInfos(const std::list<CUIDeviceBean>& devices);
    /// Stores only the address and port of each device.
    virtual long ModifyDevIp(const std::list<CUIDeviceBean>& devices);
    virtual long ClearElements();

    /// Puts devices into a project, as they are given. Those that are in it already stay as they were.
    long SaveToProject(qint64 projectId, const std::list<CUIDeviceBean>& devices);
    /// Deletes projects with everything that belongs to them. CProManager goes on knowing them until it is
    /// told.
    long DeleteProjects(const std::list<CProjectBean>& projects);
    /// Deletes every device together with these projects.
    long ClearDevice(const std::list<CProjectBean>& projects = {});

    /// Reads the devices from the file, not from the copy in memory.
    long QueryElement(std::list<CUIDeviceBean>& devices);
    /// These two append copies, ascending by id, with "%20" in name and model shown as a blank.
    long GetAllElements(std::list<CUIDeviceBean>& devices) const;
    long GetElementsByProject(int projectId, std::list<CUIDeviceBean>& devices) const;
    /// How many devices each project has, by project id. Projects without any are left out.
    std::map<qint64, int> GetDeviceCounts() const;
    /// The highest id in the table.
    qint64 GetMaxDevId();
    /// DB_DEVICE_EXISTS when a device of this id is stored.
    long CheckExist(const CUIDeviceBean& dev) const;
    /// False until the table could be read.
    bool IsLoaded() const { return m_bLoaded; }
    /// Counts the committed lists of changes. When a failed change has raised it, the file works and has only
    /// refused some rows.
    quint64 GetCommitCount() const { return m_commits; }

private:
    CDevManager() = default;
    void load();

    template <typename Place>
    long readTable(Place place);
    long add(const std::list<CUIDeviceBean>& devices, const char* updateName);
    long modify(const std::list<CUIDeviceBean>& devices, const DeviceChange& change, const char* name);
    long finish(CDeviceTransaction& transaction);
    long clear(const char* name, const std::list<CProjectBean>& projects);

    std::map<qint64, CUIDeviceBean> m_mapDevice;
    mutable std::shared_mutex m_lockDevice;
    std::atomic<bool> m_bLoaded{false};
    std::atomic<quint64> m_commits{0};
};
