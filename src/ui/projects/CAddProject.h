#pragma once

#include "model/Records.h"
#include "widgets/DialogEx.h"

#include <memory>

namespace Ui
{
class CAddProject;
}

/// Asks for the name and remarks of a project. It refuses a name that is taken but stores nothing.
class CAddProject : public DialogEx
{
    Q_OBJECT

public:
    enum Mode { Add = 0, Edit = 1 };

    explicit CAddProject(QWidget* parent = nullptr);
    ~CAddProject() override;

    void setEditMode(int mode) { m_mode = mode; }
    void setProjectBean(const CProjectBean& project);
    CProjectBean getProjectBean() const { return m_project; }

public slots:
    void slotCancelBtn();
    void slotOkBtn();
    /// Keeps the remarks within their length by dropping what was just put in.
    void slotTextChanged();

private:
    std::unique_ptr<Ui::CAddProject> ui;
    CProjectBean m_project;
    int m_mode = Add;
};
