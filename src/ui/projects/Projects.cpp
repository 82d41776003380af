#include "Projects.h"

#include "base/Common.h"
#include "store/CDevManager.h"
#include "store/CProManager.h"
#include "widgets/Messages.h"

#include <QCoreApplication>
#include <QSettings>

namespace
{
class Projects
{
    Q_DECLARE_TR_FUNCTIONS(Projects)
};
} // namespace

QString shownProjectName(const CProjectBean& project)
{
    if (project.m_lProId == CProjectBean::DefaultProject)
        return Projects::tr("Default Project");
    // This one can be renamed.
    if (project.m_lProId == CProjectBean::HistoricalProject && project.m_strProName == "Historical Project")
        return Projects::tr("Historical Project");
    return project.m_strProName;
}

QList<CProjectBean> storedProjects()
{
    const std::map<qint64, int> deviceCounts = CDevManager::instance()->GetDeviceCounts();
    std::list<CProjectBean> stored;
    CProManager::instance()->GetAllProElements(stored);
    // Without its file the store is empty, but found devices still have their project.
    if (stored.empty())
        stored.emplace_back().m_lProId = CProjectBean::DefaultProject;
    QList<CProjectBean> projects;
    for (CProjectBean& project : stored) {
        const auto count = deviceCounts.find(project.m_lProId);
        project.m_lDevCount = count == deviceCounts.end() ? 0 : count->second;
        projects.append(project);
    }
    return projects;
}

bool confirmProjectSwitch(QWidget* parent)
{
    // The title bar keeps this value while it shows such a task.
    if (!QSettings(getConfigPath(), QSettings::IniFormat).value("TitleStatus/IsShow").toBool())
        return true;
    return confirm(
        parent,
        Projects::tr(
            "Switching the project will interrupt the ongoing upgrade or download task(s). Continue?"));
}
