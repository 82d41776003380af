#pragma once

#include "CDbManager.h"
#include "model/Records.h"

#include <list>
#include <map>
#include <shared_mutex>
#include <vector>

/// The stored projects: the table tbl_project and a copy of it in memory, from which everybody reads.
/// It doesn't look at the devices of a project: see CDevManager::DeleteProjects.
class CProManager : public CDbManager
{
public:
    static CProManager* instance();
    /// Forgets the instance, which nobody may be using; the next instance() reads the table again.
    static void release();

    /// Fills in the new id and the times; DB_PROJECT_NAME_EXISTS when the name is taken.
    virtual int AddProElement(CProjectBean& project);
    virtual int DelProElement(qint64 projectId);
    /// Deletes what can be deleted and returns the first failure's code.
    virtual int DelProElements(const std::list<CProjectBean>& projects);
    /// Takes projects out of the copy in memory, whose rows have gone together with their devices.
    void Forget(const std::list<CProjectBean>& projects);
    /// Writes name and remarks and fills in the times.
    virtual int ModifyProElement(CProjectBean& project);

    /// Reads the projects from the file, not from the copy in memory. The list may be null.
    int QueryProElement(std::list<CProjectBean>* projects);
    /// Lists all projects, ascending by id.
    int GetAllProElements(std::list<CProjectBean>& projects) const;
    int GetProElement(qint64 projectId, CProjectBean& project) const;
    int IsProNameExist(const CProjectBean& project) const;

private:
    CProManager() = default;
    void load();

    static bool readTimes(CProjectBean& project);
    int remove(const std::vector<qint64>& ids, const char* name);

    std::map<qint64, CProjectBean> m_mapPro;
    mutable std::shared_mutex m_lockPro;
    bool m_bLoaded = false; ///< guarded by the lock of instance()
};
