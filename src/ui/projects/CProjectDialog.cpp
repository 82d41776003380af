#include "CProjectDialog.h"

#include "CAddProject.h"
#include "CProjectTableModel.h"
#include "Projects.h"
#include "ui_CProjectDialog.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/Messages.h"
#include "widgets/TextRoom.h"

#include <QHeaderView>

CProjectDialog::CProjectDialog(QWidget* parent) : DialogEx(parent), ui(std::make_unique<Ui::CProjectDialog>())
{
    ui->setupUi(this);
    setResizable(false);
    ui->oBottomFrm->hide();

    const auto setLook = [](CHoverImgBtn* button, const QString& image, const QString& hoverImage) {
        button->setObjectName("BasicBtn");
        button->setIcon(QIcon(image));
        button->setIconSize({24, 24});
        button->setToolTip(button->text());
        button->setImages(hoverImage, image);
    };
    setLook(ui->btnAdd, ":/images/autosearch_add_normal.png", ":/images/autosearch_add_active.png");
    setLook(ui->btnDelete, ":/images/delete_inactive.png", ":/images/delete_active.png");
    initTable();

    connect(ui->btnAdd, &QPushButton::clicked, this, &CProjectDialog::slotBtnAddClicked);
    connect(ui->btnDelete, &QPushButton::clicked, this, &CProjectDialog::slotBtnDeleteClicked);
    connect(ui->oOkBtn, &QPushButton::clicked, this, &CProjectDialog::slotBtnOKClicked);
    connect(ui->oCancelBtn, &QPushButton::clicked, this, &CProjectDialog::slotBtnCancelClicked);
    connect(ui->oSearchEdit, &SearchEditBox::sigTextChanged, this, &CProjectDialog::setKeyword);
}

CProjectDialog::~CProjectDialog() = default;

void CProjectDialog::initTable()
{
    CProjectTableView* table = ui->oProTableView;
    m_pModel = std::make_unique<CProjectTableModel>(table, &m_lstShowProject);
    table->setOperationBtnCount(3);
    table->setModel(m_pModel.get());
    table->setItemDelegate(new CVTNoFocusDelegate(table, &m_lstShowProject, TABLE_PROJECT, this));

    static constexpr int widths[] = {30, 135, 100, 140, 140, 120, 110};
    for (int column = 0; column < CProjectTableModel::ColumnCount; ++column)
        table->setColumnWidth(column, widths[column]);
    table->horizontalHeader()->setStretchLastSection(false);
    table->horizontalHeader()->setSectionResizeMode(CProjectTableModel::NameColumn, QHeaderView::Stretch);
    table->setSortIndicator(CProjectTableModel::CreateTimeColumn);
    widenForHeadings(table);
    table->verticalHeader()->setDefaultSectionSize(48);
    table->setContextMenuPolicy(Qt::CustomContextMenu);

    connect(table, &QAbstractItemView::entered, this, &CProjectDialog::onMouseEnterEncView);
    connect(table->horizontalHeader(), &QHeaderView::sectionPressed, this,
            &CProjectDialog::onEncTableViewHeaderClicked);
    connect(table, &CProjectTableView::sigEdit, this, &CProjectDialog::slotBtnEditClicked);
    connect(table, &CProjectTableView::sigDelete, this, &CProjectDialog::slotBtnDeleteClicked);
    connect(table, &CProjectTableView::sigChange, this, &CProjectDialog::slotBtnChangeClicked);
}

void CProjectDialog::setProjectList(const QList<CProjectBean>& projects)
{
    m_mapProject.clear();
    for (const CProjectBean& project : projects) {
        if (project.m_lProId != CProjectBean::DefaultProject)
            m_mapProject.insert(project.m_lProId, project);
    }
    refreshList();
}

void CProjectDialog::setSelectMode()
{
    m_bSelectMode = true;
    ui->btnDelete->hide();
    ui->oProTableView->hideColumn(CProjectTableModel::CheckColumn);
    ui->oProTableView->hideColumn(CProjectTableModel::OperationColumn);
    ui->oBottomFrm->show();
}

void CProjectDialog::setKeyword(const QString& keyword)
{
    if (keyword.isEmpty() && m_strKeyword.isEmpty())
        return;
    m_strKeyword = keyword;
    refreshList();
}

bool CProjectDialog::matchKeyword(const CProjectBean& project) const
{
    return m_strKeyword.isEmpty() || shownProjectName(project).contains(m_strKeyword, Qt::CaseInsensitive) ||
           project.m_strRemarks.contains(m_strKeyword, Qt::CaseInsensitive);
}

void CProjectDialog::refreshList()
{
    m_lstShowProject.clear();
    for (const CProjectBean& project : qAsConst(m_mapProject)) {
        if (matchKeyword(project))
            m_lstShowProject.append(project);
    }
    if (m_bSelectMode)
        m_pModel->uncheckMissing();
    m_pModel->refresh();
}

void CProjectDialog::slotSaveToProject(qlonglong projectId)
{
    emit sigSaveToProList(projectId);
    close();
}

void CProjectDialog::slotBtnAddClicked()
{
    emit sigAddProject(m_bSelectMode);
}

void CProjectDialog::slotBtnDeleteClicked()
{
    QList<CProjectBean> deleted;
    for (const CProjectBean& project : qAsConst(m_lstShowProject)) {
        if (m_pModel->isChecked(project.m_lProId))
            deleted.append(project);
    }
    if (deleted.isEmpty()) {
        showWarning(this, tr("Please select projects."));
        return;
    }
    if (!confirm(this, tr("Deleting the project will interrupt all upgrade tasks. Continue?")))
        return;

    for (const CProjectBean& project : qAsConst(deleted))
        m_mapProject.remove(project.m_lProId);
    emit sigDeleteProject(deleted);
    m_pModel->clearChecked();
    refreshList();
}

void CProjectDialog::slotBtnOKClicked()
{
    const QList<qint64> checked = m_pModel->checkedIds();
    if (checked.size() != 1) {
        showWarning(this, tr("Please select one project."));
        return;
    }
    emit sigSaveToProList(checked.first());
    accept();
}

void CProjectDialog::slotBtnCancelClicked()
{
    close();
}

void CProjectDialog::slotBtnEditClicked(const QModelIndex& index)
{
    const CProjectBean stored = m_lstShowProject.at(index.row());
    CProjectBean project = stored;
    project.m_strProName = shownProjectName(stored);

    CAddProject dialog(this);
    dialog.setWindowTitle(tr("Edit Project"));
    dialog.setProjectBean(project);
    dialog.setEditMode(CAddProject::Edit);
    if (dialog.exec() != QDialog::Accepted)
        return;

    CProjectBean edited = dialog.getProjectBean();
    if (edited.m_strProName == project.m_strProName)
        edited.m_strProName = stored.m_strProName; // not its translation
    emit sigUpdateProject(edited);
}

void CProjectDialog::slotBtnChangeClicked(int row)
{
    const qint64 projectId = m_lstShowProject.at(row).m_lProId;
    if (!confirmProjectSwitch(this))
        return;
    close();
    emit sigSelectProject(projectId);
}

void CProjectDialog::onMouseEnterEncView(const QModelIndex& index)
{
    m_pModel->setHoverRow(index.row());
}

void CProjectDialog::onEncTableViewHeaderClicked(int column)
{
    if (column == CProjectTableModel::CheckColumn)
        m_pModel->checkAll();
}

#include "moc_CProjectDialog.cpp"
