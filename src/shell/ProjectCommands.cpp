#include "ProjectCommands.h"

#include "CMenuFrame.h"
#include "base/Common.h"
#include "devicelist/CBasicMainWgt.h"
#include "projects/CAddProject.h"
#include "projects/CProjectDialog.h"
#include "projects/Projects.h"
#include "solution/CSolutionSettings.h"
#include "store/CProManager.h"
#include "store/DbResult.h"
#include "upgradecentre/CUpgradeCenterForm.h"
#include "widgets/Messages.h"

#include <algorithm>

ProjectCommands::ProjectCommands(QWidget* window, CMenuFrame* menu, CBasicMainWgt* deviceList,
                                 CUpgradeCenterForm* upgradeCentre)
    : QObject(window), m_window(window), m_menu(menu), m_deviceList(deviceList),
      m_upgradeCentre(upgradeCentre)
{
}

void ProjectCommands::refreshMenu(bool keepSelection)
{
    m_menu->updateProjectList(offeredProjects(), keepSelection);
    if (m_projectDialog)
        m_projectDialog->setProjectList(offeredProjects());
}

QList<CProjectBean> ProjectCommands::offeredProjects() const
{
    QList<CProjectBean> projects = storedProjects();
    const auto isLeaving = [this](const CProjectBean& project) {
        return m_leaving.contains(project.m_lProId);
    };
    projects.erase(std::remove_if(projects.begin(), projects.end(), isLeaving), projects.end());
    return projects;
}

void ProjectCommands::showFailure(const QString& text)
{
    showMessage(m_window, CMsgDlg::Error, text);
}

void ProjectCommands::slotAddProjectDlg(bool saveDevices)
{
    CAddProject dialog(m_window);
    dialog.setWindowTitle(saveDevices ? tr("Save Device (%1 device(s) selected )").arg(m_saveCount)
                                      : tr("Add Project"));
    if (dialog.exec() != QDialog::Accepted)
        return;

    CProjectBean project = dialog.getProjectBean();
    // No device may be saved into a file whose ids are unknown.
    if (CDbManager::IsOutOfReach() || CProManager::instance()->AddProElement(project) != DB_OK) {
        showFailure(tr("Failed to add the project."));
        return;
    }
    // One of this name may have been deleted just before the program ended.
    CSolutionSettings(project.m_strProName).remove();
    refreshMenu(saveDevices);
    if (saveDevices)
        emit sigSaveToProList(project.m_lProId);
}

void ProjectCommands::slotShowProjectDlg()
{
    runProjectDialog(false);
}

void ProjectCommands::slotSaveProject()
{
    runProjectDialog(true);
}

void ProjectCommands::runProjectDialog(bool asPicker)
{
    if (m_projectDialog)
        return;
    CProjectDialog dialog(m_window);
    m_projectDialog = &dialog;
    dialog.setWindowTitle(tr("Project List"));
    if (asPicker) {
        m_saveCount = m_deviceList->prepareSaveDevList();
        dialog.setWindowTitle(tr("Save Device (%1 device(s) selected )").arg(m_saveCount));
        dialog.setSelectMode();
    }
    dialog.setProjectList(offeredProjects());

    connect(&dialog, &CProjectDialog::sigAddProject, this, &ProjectCommands::slotAddProjectDlg);
    connect(&dialog, &CProjectDialog::sigDeleteProject, this, &ProjectCommands::slotDeleteProject);
    connect(&dialog, &CProjectDialog::sigUpdateProject, this, &ProjectCommands::slotUpdateProject);
    connect(&dialog, &CProjectDialog::sigSelectProject, this, &ProjectCommands::slotSwitchProject);
    connect(&dialog, &CProjectDialog::sigSaveToProList, m_deviceList, &CBasicMainWgt::slotSaveToPro);
    connect(this, &ProjectCommands::sigSaveToProList, &dialog, &CProjectDialog::slotSaveToProject);
    dialog.exec();
    m_projectDialog = nullptr;
}

void ProjectCommands::slotSelectProject(qint64 projectId)
{
    if (m_deviceList->getCurProjectId() == projectId)
        return;
    m_deviceList->switchProject(projectId);
    m_upgradeCentre->setCurrentProject(projectId, m_menu->currentProjectName());
    m_upgradeCentre->setDevInfoList(m_deviceList->listedDevices());
    m_upgradeCentre->refreshSolutionInfo(CUpgradeCenterForm::Solution);
}

void ProjectCommands::slotSwitchProject(qint64 projectId)
{
    m_menu->setCurrentProject(projectId);
    slotSelectProject(projectId);
}

void ProjectCommands::slotDeleteProject(const QList<CProjectBean>& projects)
{
    if (!projects.isEmpty())
        m_upgradeCentre->cancelAllTasks(); // as the user has agreed
    for (const CProjectBean& project : projects)
        m_leaving.insert(project.m_lProId);
    m_deviceList->deleteProjects(projects);
    refreshMenu(false);
}

void ProjectCommands::slotDeleteProFinished(QList<CProjectBean>& projects)
{
    for (const CProjectBean& project : qAsConst(projects))
        CSolutionSettings(shownProjectName(project)).remove();

    const int result = CProManager::instance()->DelProElements({projects.cbegin(), projects.cend()});
    for (const CProjectBean& project : qAsConst(projects))
        m_leaving.remove(project.m_lProId);
    // A project that could not be deleted comes back, unselected.
    refreshMenu(true);
    if (result != DB_OK)
        showFailure(tr("Failed to delete the project."));
}

void ProjectCommands::slotUpdateProject(CProjectBean project)
{
    CProjectBean before;
    CProManager::instance()->GetProElement(project.m_lProId, before);
    const int result = CProManager::instance()->ModifyProElement(project);
    const QString name = shownProjectName(project);
    if (result == DB_OK && name != shownProjectName(before)) {
        CSolutionSettings(shownProjectName(before)).moveTo(name);
        if (project.m_lProId == m_deviceList->getCurProjectId())
            m_upgradeCentre->renameProject(name);
    }
    refreshMenu(false);
    if (result != DB_OK)
        showFailure(tr("Failed to save the project."));
}

void ProjectCommands::slotStoresOpened()
{
    m_deviceList->readStoredDevices();
    refreshMenu(true);
}

#include "moc_ProjectCommands.cpp"
