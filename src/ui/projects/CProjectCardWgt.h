#pragma once

#include "model/Records.h"

#include <QWidget>

class ProjectComboBox;
class QTimer;

/// Pops out beside the "Project Management" icon of the collapsed menu: the project section of the
/// expanded one.
class CProjectCardWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CProjectCardWgt(QWidget* parent = nullptr);

    /// Shows these projects, as the menu does, so that indexes mean the same in both.
    void updateProjectList(const QList<CProjectBean>& projects);
    void setCurrentProject(int index);
    /// Starts or stops the timer that hides the card when the mouse is not over it.
    void setTimerActive(bool active);

signals:
    void sigAddProject(bool saveDevices);
    void sigShowProject();
    void sigSelectProject(int index);

public slots:
    void slotTimeout();
    void slotAddBtnClicked();
    void slotShowBtnClicked();
    void slotComboBoxClicked();
    void slotChangeProject(int index);

protected:
    void showEvent(QShowEvent* event) override;
    void enterEvent(QEvent* event) override;
    void leaveEvent(QEvent* event) override;

private:
    ProjectComboBox* m_projects;
    QTimer* m_hideTimer;
    /// Set after a click that opens a list or dialog: the card stays open although the mouse leaves it.
    bool m_keepOpen = false;
};
