#include "CAddProject.h"

#include "store/CProManager.h"
#include "store/DbResult.h"
#include "ui_CAddProject.h"
#include "widgets/Messages.h"

#include <QTextCursor>

static constexpr int MaxRemarks = 256;

CAddProject::CAddProject(QWidget* parent) : DialogEx(parent), ui(std::make_unique<Ui::CAddProject>())
{
    ui->setupUi(this);
    setResizable(false);
    ui->oProName->setInputType(CVTLineEdit::Name, 64, 1);

    connect(ui->BasicBtn, &QPushButton::clicked, this, &CAddProject::slotCancelBtn);
    connect(ui->oSaveBtn, &QPushButton::clicked, this, &CAddProject::slotOkBtn);
    connect(ui->oRemarksEdit, &QTextEdit::textChanged, this, &CAddProject::slotTextChanged);
}

CAddProject::~CAddProject() = default;

void CAddProject::setProjectBean(const CProjectBean& project)
{
    m_project = project;
    ui->oProName->setText(project.m_strProName);
    ui->oRemarksEdit->setPlainText(project.m_strRemarks);
}

void CAddProject::slotCancelBtn()
{
    close();
}

void CAddProject::slotOkBtn()
{
    const QString name = ui->oProName->text();
    if (name.isEmpty()) {
        showWarning(this, tr("The project name cannot be empty."));
        return;
    }
    CProjectBean project = m_project;
    project.m_strProName = name;
    project.m_strRemarks = ui->oRemarksEdit->toPlainText();
    const bool keepsName = m_mode == Edit && name == m_project.m_strProName;
    if (!keepsName && CProManager::instance()->IsProNameExist(project) == DB_PROJECT_NAME_EXISTS) {
        showMessage(this, CMsgDlg::Error, tr("The name already exists."));
        return;
    }
    m_project = project;
    accept();
}

void CAddProject::slotTextChanged()
{
    const QString text = ui->oRemarksEdit->toPlainText();
    const int excess = text.size() - MaxRemarks;
    if (excess <= 0)
        return;

    QTextCursor cursor = ui->oRemarksEdit->textCursor();
    const int end = cursor.position();
    int start = end - excess;
    if (start >= 0) {
        // No half of a character stays behind.
        if (start > 0 && text.at(start).isLowSurrogate())
            --start;
        cursor.setPosition(start);
        cursor.setPosition(end, QTextCursor::KeepAnchor);
    } else {
        cursor.setPosition(text.at(MaxRemarks).isLowSurrogate() ? MaxRemarks - 1 : MaxRemarks);
        cursor.movePosition(QTextCursor::End, QTextCursor::KeepAnchor);
    }
    cursor.removeSelectedText();
    ui->oRemarksEdit->setTextCursor(cursor);
}

#include "moc_CAddProject.cpp"
