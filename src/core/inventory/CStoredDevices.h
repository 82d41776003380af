#pragma once

#include "CDeviceIndex.h"
#include "CSqlTaskQueue.h"

#include <functional>
#include <list>

/// The stored devices as they will be when the database queue has written everything. Each change shows here
/// at once and goes to the queue as a task, so nobody has to wait for the file in order to read.
class CStoredDevices
{
public:
    using Writer = std::function<void(const stSqlTask& task)>;
    explicit CStoredDevices(Writer writer) : m_writer(std::move(writer)) {}

    const CDeviceIndex& index() const { return m_index; }
    /// Takes what the file holds.
    void load(std::list<CUIDeviceBean> devices);

    /// Changes a stored device with a task of this kind. False when its row stays as it is, or it has none.
    bool change(qint64 id, int kind, const std::function<void(CUIDeviceBean& dev)>& change);
    /// Stores the device with the projects that it names and those that it is in already.
    void add(const CUIDeviceBean& dev);
    /// Which other projects the devices are in is not taken from their records.
    void addToProject(QList<CUIDeviceBean> devices, qint64 projectId);
    /// Devices that are left without a project are deleted.
    void removeFromProject(const QList<CUIDeviceBean>& devices, qint64 projectId);
    /// When these are all the saved projects, no device is left.
    void deleteProjects(const QList<CProjectBean>& projects, bool areAll);

private:
    /// A login counts for more while a project keeps it.
    void put(CUIDeviceBean& dev);
    void write(int kind, const QList<CUIDeviceBean>& devices, qint64 projectId = -1) const;

    const Writer m_writer;
    CDeviceIndex m_index;
};
