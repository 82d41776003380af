#pragma once

#include "model/Records.h"

#include <QList>
#include <QObject>

class CBasicMainWgt;
class CMenuFrame;
class CProjectDialog;
class CUpgradeCenterForm;
class QWidget;

/// Carries out what menu, title bar, device list and dialogs want done with projects: the one place that
/// changes the project store and keeps the menu in step with it.
class ProjectCommands : public QObject
{
    Q_OBJECT

public:
    ProjectCommands(QWidget* window, CMenuFrame* menu, CBasicMainWgt* deviceList,
                    CUpgradeCenterForm* upgradeCentre);

signals:
    /// A project was added to take the devices that are being saved.
    void sigSaveToProList(qint64 projectId);

public slots:
    /// Saving devices keeps the menu's project and hands the new one to the open picker.
    void slotAddProjectDlg(bool saveDevices);
    void slotShowProjectDlg();
    /// Lets the user choose a project for the devices of the list.
    void slotSaveProject();
    void slotSelectProject(qint64 projectId);
    void slotSwitchProject(qint64 projectId);
    void slotDeleteProject(const QList<CProjectBean>& projects);
    void slotDeleteProFinished(QList<CProjectBean>& projects);
    void slotUpdateProject(CProjectBean project);
    /// Menu and device list learn what could not be read at the start.
    void slotStoresOpened();

private:
    void runProjectDialog(bool asPicker);
    void refreshMenu(bool keepSelection);
    /// The stored projects without those that are being deleted: nothing may be saved into them any more.
    QList<CProjectBean> offeredProjects() const;
    void showFailure(const QString& text);

    QWidget* m_window;
    CMenuFrame* m_menu;
    CBasicMainWgt* m_deviceList;
    CUpgradeCenterForm* m_upgradeCentre;
    CProjectDialog* m_projectDialog = nullptr; ///< while it is open
    QSet<qint64> m_leaving;                    ///< projects whose deletion isn't written yet
    int m_saveCount = 0;                       ///< how many devices the last picker offered to save
};
