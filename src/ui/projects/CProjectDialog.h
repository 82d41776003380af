#pragma once

#include "model/Records.h"
#include "widgets/DialogEx.h"

#include <QMap>
#include <QModelIndex>

#include <memory>

class CProjectTableModel;

namespace Ui
{
class CProjectDialog;
}

/// Every project but the default one, to manage them or, as a picker, to choose one for devices.
/// The dialog changes nothing by itself: its owner carries out what the signals ask for.
class CProjectDialog : public DialogEx
{
    Q_OBJECT

public:
    explicit CProjectDialog(QWidget* parent = nullptr);
    ~CProjectDialog() override;

    /// Shows the projects, which bring their stored names and device counts.
    void setProjectList(const QList<CProjectBean>& projects);
    /// Turns the dialog into one that only lets the user pick a project.
    void setSelectMode();
    /// Shows the projects with the text in their name or remarks.
    void setKeyword(const QString& keyword);

signals:
    void sigAddProject(bool selectMode);
    void sigDeleteProject(const QList<CProjectBean>& projects);
    /// The user has picked the project that the devices go into.
    void sigSaveToProList(qlonglong projectId);
    /// The user has edited a project. The receiver stores it before the signal returns.
    void sigUpdateProject(const CProjectBean& project);
    void sigSelectProject(qlonglong projectId);

public slots:
    /// Picks a project that was just added.
    void slotSaveToProject(qlonglong projectId);

private slots:
    void slotBtnAddClicked();
    void slotBtnDeleteClicked();
    void slotBtnOKClicked();
    void slotBtnCancelClicked();
    void slotBtnEditClicked(const QModelIndex& index);
    void slotBtnChangeClicked(int row);
    void onMouseEnterEncView(const QModelIndex& index);
    void onEncTableViewHeaderClicked(int column);

private:
    void initTable();
    void refreshList();
    bool matchKeyword(const CProjectBean& project) const;

    std::unique_ptr<Ui::CProjectDialog> ui;
    QList<CProjectBean> m_lstShowProject;
    QMap<qint64, CProjectBean> m_mapProject;
    std::unique_ptr<CProjectTableModel> m_pModel;
    QString m_strKeyword;
    bool m_bSelectMode = false;
};
