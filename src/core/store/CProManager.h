#pragma once

#include "CDbManager.h"
#include "model/Records.h"

#include <list>

/// The stored projects: the table tbl_project and a copy of it in memory, from which everybody reads.
/// It doesn't look at the devices of a project: see CDevManager::DeleteProjects.
class CProManager : public CDbManager
{
public:
    static CProManager* instance();
    /// Forgets the instance; the next instance() reads the table again.
    static void release();
    ~CProManager() override;

    /// Fills in the new id and the times; DB_PROJECT_NAME_EXISTS when the name is taken.
    virtual int AddProElement(CProjectBean& project);
    virtual int DelProElement(qint64 projectId);
    virtual int DelProElements(const std::list<CProjectBean>& projects);
    /// Writes name and remarks and fills in the time of the change.
    virtual int ModifyProElement(CProjectBean& project);

    /// Reads the table itself; the list may be null.
    int QueryProElement(std::list<CProjectBean>* projects);
    /// Ascending by id.
    int GetAllProElements(std::list<CProjectBean>& projects) const;
    int GetProElement(qint64 projectId, CProjectBean& project) const;
    int IsProNameExist(const CProjectBean& project) const;

private:
    CProManager();
};
