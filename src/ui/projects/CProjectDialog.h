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

    /// With their device counts and the names of the store.
    void setProjectList(const QList<CProjectBean>& projects);
    /// Makes it a picker.
    void setSelectMode();
    /// Shows the projects with the text in their name or remarks.
    void setKeyword(const QString& keyword);

signals:
    void sigAddProject(bool selectMode);
    void sigDeleteProject(const QList<CProjectBean>& projects);
    /// Picker: the devices go into this project.
    void sigSaveToProList(qlonglong projectId);
    /// The owner stores the project before it returns.
    void sigUpdateProject(const CProjectBean& project);
    void sigSelectProject(qlonglong projectId);

public slots:
    /// Picker: chooses a project that was just added.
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
