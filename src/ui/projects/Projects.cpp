#include "Projects.h"

#include "base/Common.h"
#include "store/CDevManager.h"
#include "store/CProManager.h"
#include "widgets/CMsgDlg.h"

#include <QCoreApplication>
#include <QHash>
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
    std::list<CUIDeviceBean> devices;
    CDevManager::instance()->GetAllElements(devices);
    QHash<qint64, int> deviceCounts;
    for (const CUIDeviceBean& dev : devices) {
        for (ULONG projectId : dev.m_setProjectId)
            ++deviceCounts[qint64(projectId)];
    }

    std::list<CProjectBean> stored;
    CProManager::instance()->GetAllProElements(stored);
    QList<CProjectBean> projects;
    for (CProjectBean& project : stored) {
        project.m_lDevCount = deviceCounts.value(project.m_lProId);
        projects.append(project);
    }
    return projects;
}

bool confirmProjectSwitch(QWidget* parent)
{
    // The title bar keeps this value while it shows such a task.
    if (!QSettings(getConfigPath(), QSettings::IniFormat).value("TitleStatus/IsShow").toBool())
        return true;
    CMsgDlg question(
        Projects::tr("Message"),
        Projects::tr(
            "Switching the project will interrupt the ongoing upgrade or download task(s). Continue?"),
        CMsgDlg::Question, parent);
    question.setBtnText(Projects::tr("OK"), Projects::tr("Cancel"));
    return question.exec() == QDialog::Accepted;
}
