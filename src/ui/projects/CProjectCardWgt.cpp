#include "CProjectCardWgt.h"

#include "ProjectComboBox.h"
#include "widgets/PlaceKeeper.h"

#include <QIcon>
#include <QLabel>
#include <QPushButton>
#include <QTimer>
#include <QVBoxLayout>

namespace
{
QPushButton* makeButton(const QString& name, const QString& toolTip, QWidget* parent)
{
    auto* button = new QPushButton(parent);
    button->setObjectName(name);
    button->setToolTip(toolTip);
    button->setFixedSize(24, 24);
    button->setFocusPolicy(Qt::NoFocus);
    return button;
}
} // namespace

CProjectCardWgt::CProjectCardWgt(QWidget* parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint), m_projects(new ProjectComboBox(this)),
      m_hideTimer(new QTimer(this))
{
    setObjectName("CProjectCardWgt");
    setAttribute(Qt::WA_StyledBackground);
    setAttribute(Qt::WA_ShowWithoutActivating);

    auto* icon = new QLabel(this);
    icon->setPixmap(QIcon(":/images/menu_project.png").pixmap(32, 32));
    icon->setFixedSize(24, 32); // the drawing stands at the left of its picture
    auto* title = new QLabel(tr("Project Management"), this);
    QPushButton* showButton = makeButton("btnShowPro", tr("Project List"), this);
    QPushButton* addButton = makeButton("btnAddPro", tr("Add Project"), this);

    auto* caption = new QHBoxLayout;
    caption->setSpacing(4);
    caption->addWidget(icon);
    caption->addWidget(title, 1);
    auto* row = new QHBoxLayout;
    row->setContentsMargins(8, 2, 8, 2);
    row->setSpacing(8);
    row->addLayout(caption, 1);
    row->addWidget(showButton);
    row->addWidget(addButton);

    m_projects->setObjectName("ProjectCardCombo");
    m_projects->setFixedHeight(30);
    auto* select = new QVBoxLayout;
    select->setContentsMargins(8, 8, 8, 8);
    select->addWidget(m_projects);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(row);
    layout->addLayout(select);
    layout->addStretch();
    ensurePolished();
    setFixedSize(qMax(226, row->sizeHint().width()), 100);

    m_hideTimer->setInterval(100);
    connect(m_hideTimer, &QTimer::timeout, this, &CProjectCardWgt::slotTimeout);
    connect(addButton, &QPushButton::clicked, this, &CProjectCardWgt::slotAddBtnClicked);
    connect(showButton, &QPushButton::clicked, this, &CProjectCardWgt::slotShowBtnClicked);
    connect(m_projects, &QComboBox::editTextChanged, this, &CProjectCardWgt::slotComboBoxClicked);
    connect(m_projects, &CustomBaseComboBox::sigComboBoxClicked, this, &CProjectCardWgt::slotComboBoxClicked);
    connect(m_projects, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &CProjectCardWgt::slotChangeProject);
}

void CProjectCardWgt::updateProjectList(const QList<CProjectBean>& projects)
{
    m_projects->setProjects(projects);
}

void CProjectCardWgt::setCurrentProject(int index)
{
    m_projects->selectSilently(index);
}

void CProjectCardWgt::setTimerActive(bool active)
{
    if (active)
        m_hideTimer->start();
    else
        m_hideTimer->stop();
}

void CProjectCardWgt::slotTimeout()
{
    m_hideTimer->stop();
    if (!isVisible())
        return;
    m_keepOpen = false;
    hide();
}

void CProjectCardWgt::slotAddBtnClicked()
{
    m_keepOpen = true;
    emit sigAddProject(false);
}

void CProjectCardWgt::slotShowBtnClicked()
{
    m_keepOpen = true;
    emit sigShowProject();
}

void CProjectCardWgt::slotComboBoxClicked()
{
    m_keepOpen = true;
}

void CProjectCardWgt::slotChangeProject(int index)
{
    // The list has closed, often away from the card: nothing keeps that open any more.
    m_keepOpen = false;
    if (!rect().contains(mapFromGlobal(QCursor::pos())))
        m_hideTimer->start();
    emit sigSelectProject(index);
}

void CProjectCardWgt::showEvent(QShowEvent*)
{
    // The list of projects opens where the card believes itself to be.
    setAttribute(Qt::WA_Moved, false);
    new PlaceKeeper(this);
}

void CProjectCardWgt::enterEvent(QEvent*)
{
    m_hideTimer->stop();
}

void CProjectCardWgt::leaveEvent(QEvent*)
{
    if (m_keepOpen)
        m_keepOpen = false;
    else
        m_hideTimer->start();
}

#include "moc_CProjectCardWgt.cpp"
