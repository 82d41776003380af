#include "CKVMCfgDlg.h"

#include "CKVMCfgTabelModel.h"
#include "configure/DisplayControl.h"
#include "devicetable/CBasicTableView.h"
#include "devicetable/ColumnWidths.h"
#include "widgets/CHoverImgBtn.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/Messages.h"
#include "widgets/WaitWidget.h"

#include <QBoxLayout>
#include <QHeaderView>

using Model = CKVMCfgTabelModel;

CKVMCfgDlg::CKVMCfgDlg(QWidget* parent)
    : DialogEx(parent), m_tableView(new CBasicTableView),
      m_pTableModel(
          CTableModelFactory::getInstance()->createTableModel(TABLE_DISPLAY_CONTROL, m_tableView, &m_lstRow)),
      m_pWaitWidget(new WaitWidget(false, false, false, false))
{
    setWindowTitle(tr("Display and Control Config"));
    resize(1080, 461);
    setResizable(false);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(11, 43, 11, 11);
    layout->setSpacing(8);
    layout->addLayout(makeButtons());
    layout->addWidget(m_tableView);
    initTable();
    m_pWaitWidget->setParentWidget(this);
    connect(this, &CKVMCfgDlg::sigXWUpProgress, this, &CKVMCfgDlg::onHideWaitDlg);
}

CKVMCfgDlg::~CKVMCfgDlg()
{
    // The table must not outlive its rows.
    delete m_tableView;
}

QLayout* CKVMCfgDlg::makeButtons()
{
    auto* row = new QHBoxLayout;
    const auto add = [&](const QString& text, const QString& image, const QString& hoverImage,
                         void (CKVMCfgDlg::*slot)()) {
        auto* button = new CHoverImgBtn(this);
        button->setObjectName("BasicBtn");
        button->setText(text);
        button->setToolTip(text);
        button->setAutoDefault(false);
        button->setMinimumWidth(140);
        button->setFixedHeight(30);
        button->setIconSize(QSize(24, 24));
        button->setIcon(QIcon(image));
        button->setImages(hoverImage, image);
        connect(button, &QPushButton::clicked, this, slot);
        row->addWidget(button);
    };
    add(tr("Enable Management"), ":/image/images/open_manager_inactive.png",
        ":/image/images/open_manager_active.png", &CKVMCfgDlg::slotEnableManageBtnClicked);
    add(tr("Disable Management"), ":/image/images/close_manager_inactive.png",
        ":/image/images/close_manager_active.png", &CKVMCfgDlg::slotDisableManageBtnClicked);
    add(tr("Splicing Mode"), ":/image/images/splice_model_inactive.png",
        ":/image/images/splice_model_active.png", &CKVMCfgDlg::slotSplicBtnClicked);
    add(tr("KVM Mode"), ":/image/images/seat_model_inactive.png", ":/image/images/seat_model_active.png",
        &CKVMCfgDlg::slotKVMBtnClicked);
    add(tr("Refresh"), ":/images/renovate.png", ":/images/renovate_active.png",
        &CKVMCfgDlg::slotRefreshBtnClicked);
    row->addStretch();
    return row;
}

void CKVMCfgDlg::initTable()
{
    m_pTableModel->setParent(m_tableView);
    m_tableView->setObjectName("tableView");
    m_tableView->setTableType(TABLE_DISPLAY_CONTROL);
    m_tableView->setModel(m_pTableModel);
    m_tableView->setItemDelegate(new CVTNoFocusDelegate(m_tableView, &m_lstRow, TABLE_CAPACITY, m_tableView));
    m_tableView->verticalHeader()->setDefaultSectionSize(48);
    m_tableView->ensurePolished(); // for the font
    const ColumnWidths::Column name{220, 80, true, ColumnWidths::Content, false};
    const ColumnWidths::Column whole{180, 50, true, ColumnWidths::WholeContent, false};
    const ColumnWidths::Column status{250, 250};
    (new ColumnWidths(m_tableView))->setColumns({{30, 30}, name, whole, name, whole, whole, whole, status});
    m_tableView->setSortingEnabled(true);
    m_tableView->setSortIndicator(Model::IpColumn);
    connect(m_tableView->horizontalHeader(), &QHeaderView::sectionPressed, this,
            &CKVMCfgDlg::onEncTableViewHeaderClicked);
}

void CKVMCfgDlg::setDevList(const QList<stKVMCfgRow>& rows)
{
    m_lstRow = rows;
    m_pTableModel->rowsChanged();
    m_pTableModel->sort(Model::IpColumn);
}

void CKVMCfgDlg::updateRow(const CUIDeviceBean& dev)
{
    for (stKVMCfgRow& row : m_lstRow) {
        if (row.m_lDevId != dev.m_lDevId)
            continue;
        row.m_bManageEnable = dev.m_bMngSvcEnabled;
        row.m_bKVMMode = dev.m_bKvmEnabled;
        row.m_lNetPortSpeed = dev.m_lNetPortSpeed;
        row.m_enOperateStatus = dev.m_enOperateStatus;
        m_pTableModel->rowsChanged();
        return;
    }
}

void CKVMCfgDlg::onEncTableViewHeaderClicked(int section)
{
    if (section == Model::CheckColumn)
        m_pTableModel->checkAll();
}

// Actions

void CKVMCfgDlg::slotEnableManageBtnClicked()
{
    startAction(DISPLAY_ENABLE_MANAGEMENT);
}

void CKVMCfgDlg::slotDisableManageBtnClicked()
{
    startAction(DISPLAY_DISABLE_MANAGEMENT);
}

void CKVMCfgDlg::slotSplicBtnClicked()
{
    startAction(DISPLAY_SPLICING_MODE);
}

void CKVMCfgDlg::slotKVMBtnClicked()
{
    startAction(DISPLAY_KVM_MODE);
}

void CKVMCfgDlg::slotRefreshBtnClicked()
{
    startAction(DISPLAY_REFRESH);
}

void CKVMCfgDlg::startAction(int action)
{
    QList<CUIDeviceBean> devices = collectCheckedDevs();
    if (devices.isEmpty())
        return showWarning(this, tr("Please select a display control device."));
    const QString question = action == DISPLAY_REFRESH
                                 ? tr("This operation will refresh the device. Continue?")
                                 : tr("This operation will cause the device to restart. Continue?");
    if (!confirm(this, question, YesNo))
        return;
    showWaitWidget();
    for (CUIDeviceBean& dev : devices) {
        dev.m_nXWCfgAction = action;
        dev.m_enDevTask = DEV_TASK_DISPLAY_CONTROL;
    }
    emit sigSetAduCfgInfo(devices);
}

QList<CUIDeviceBean> CKVMCfgDlg::collectCheckedDevs() const
{
    QList<CUIDeviceBean> devices;
    for (const stKVMCfgRow& row : m_lstRow) {
        if (m_pTableModel->isChecked(row.m_lDevId))
            devices.append(row.device());
    }
    return devices;
}

void CKVMCfgDlg::showWaitWidget()
{
    m_pWaitWidget->show();
    m_pWaitWidget->raise();
}

void CKVMCfgDlg::onHideWaitDlg(int percent)
{
    if (percent == 100)
        m_pWaitWidget->hide();
}

#include "moc_CKVMCfgDlg.cpp"
