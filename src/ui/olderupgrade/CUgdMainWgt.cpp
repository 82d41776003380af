#include "CUgdMainWgt.h"

#include "COfflineUgdDlgTableModel.h"
#include "CUgdOfflineDlg.h"
#include "CUgdTabWgt.h"
#include "CUgdWgtTableModel.h"
#include "base/CCustomizedProduct.h"
#include "upgradecentre/CUgdOnlineDlg.h"
#include "widgets/CHoverImgBtn.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CTextTabs.h"
#include "widgets/Fields.h"
#include "widgets/Messages.h"

#include <QBoxLayout>
#include <QLabel>
#include <QStackedWidget>

#include <algorithm>

namespace
{

enum Group { NoGroup, Cameras, Recorders, Displays };

Group groupOf(const CUIDeviceBean& dev)
{
    const qint64 type = dev.m_lDevType;
    return isCamera(type)           ? Cameras
           : isRecorder(type)       ? Recorders
           : isDisplayControl(type) ? Displays
                                    : NoGroup;
}

/// The first device decides the group. Devices outside the three groups go with any.
bool mixesGroups(const QList<CUIDeviceBean>& devices)
{
    const Group group = groupOf(devices.first());
    return group != NoGroup &&
           std::any_of(devices.cbegin(), devices.cend(), [group](const CUIDeviceBean& dev) {
               return groupOf(dev) != NoGroup && groupOf(dev) != group;
           });
}

/// Empty for a device that is ready for an upgrade.
QString whyBusy(const CUIDeviceBean& dev)
{
    switch (dev.m_enOperateStatus) {
    case OPERATE_STATUS_UPGRADE_PREPARING:
    case OPERATE_STATUS_UPLOADING:
    case OPERATE_STATUS_UPGRADING:
    case OPERATE_STATUS_CHN_UPGRADING:
    case OPERATE_STATUS_DOWNLOADING:
        return CUgdMainWgt::tr("Please do not select devices that are upgrading.");
    case OPERATE_STATUS_UPGRADE_SUCCEED:
    case OPERATE_STATUS_UPGRADE_FAILED:
    case OPERATE_STATUS_UPGRADE_TIMEOUT:
    case OPERATE_STATUS_VERSION_MISMATCH:
        return CUgdMainWgt::tr("Device upgrade completed. Please click Refresh first.");
    default:
        return {};
    }
}

/// The devices under the empty key, and the channels of each recorder with ids that no device has.
CUgdOnlineDlg::ChannelMap channelMapOf(const QList<CUIDeviceBean>& devices)
{
    qint64 lastId = 0;
    for (const CUIDeviceBean& dev : devices)
        lastId = std::max(lastId, dev.m_lDevId);
    CUgdOnlineDlg::ChannelMap map{{QStringList(), devices}};
    for (const CUIDeviceBean& dev : devices) {
        for (CUIDeviceBean channel : CUgdOfflineDlg::channelsOf(dev)) {
            channel.m_lDevId = ++lastId;
            map[channel.m_lstParentKey].append(channel);
        }
    }
    return map;
}

} // namespace

void registerOlderUpgradeModels()
{
    CTableModelFactory* factory = CTableModelFactory::getInstance();
    factory->registerModel<CUgdWgtTableModel, CUIDeviceBean>(TABLE_UPGRADE_TAB);
    factory->registerModel<COfflineUgdDlgTableModel, CUIDeviceBean>(TABLE_OFFLINE_UPGRADE);
}

CUgdMainWgt::CUgdMainWgt(QWidget* parent)
    : QWidget(parent), m_oColumnCfg(CUgdTabWgt::defaultColumns()), m_nSortColumn(CUgdWgtTableModel::IpColumn)
{
}

void CUgdMainWgt::setVisible(bool visible)
{
    if (visible)
        buildFormOnce();
    QWidget::setVisible(visible);
}

void CUgdMainWgt::buildFormOnce()
{
    if (m_tabs)
        return;
    setMinimumSize(880, 500);

    auto* loginBtn = named<CHoverImgBtn>("oLoginBtn");
    loginBtn->setText(tr("Login"));
    loginBtn->setToolTip(loginBtn->text());
    loginBtn->setMinimumSize(100, 30);
    loginBtn->setIconSize({24, 24});
    loginBtn->setImages(":/images/login_active.png", ":/images/login_inactive.png");
    loginBtn->showNormalImage();
    m_selectCount = named<QLabel>("oSelectCntLbl");
    m_selectCount->setNum(0);
    auto* head = new QHBoxLayout;
    head->addWidget(loginBtn);
    const auto addCaption = [head](const QString& text) {
        auto* label = new QLabel(text);
        label->setProperty("caption", true);
        head->addWidget(label);
    };
    addCaption(tr("Selected:"));
    head->addWidget(m_selectCount);
    addCaption(tr("device(s)"));
    head->addStretch();

    auto* tabBar = named<CTextTabs>("oUgdTypeTwgt");
    m_tabs = new QStackedWidget;
    tabBar->addTab(tr("Local Upgrade"));
    addTab(new CUgdOfflineWgt);
    if (CCustomizedProduct::instance()->m_oProductInfo.m_nOnlineUpgrade != 0) {
        tabBar->addTab(tr("Online Upgrade"));
        addTab(new CUgdOnlineWgt);
    }

    QPushButton* upgradeBtn = makeButton("oUgdBtn", tr("Upgrade"));
    upgradeBtn->setToolTip(upgradeBtn->text());
    upgradeBtn->setMinimumSize(120, 30);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(10, 10, 10, 30);
    layout->setSpacing(10);
    layout->addLayout(head);
    layout->addWidget(tabBar);
    layout->addWidget(m_tabs, 1);
    layout->addWidget(upgradeBtn, 0, Qt::AlignRight);

    connect(loginBtn, &QPushButton::clicked, this, &CUgdMainWgt::on_oLoginBtn_clicked);
    connect(upgradeBtn, &QPushButton::clicked, this, &CUgdMainWgt::on_oUgdBtn_clicked);
    connect(tabBar, &QTabBar::currentChanged, this, &CUgdMainWgt::slotWidgetChanged);

    m_pOfflineDlg = new CUgdOfflineDlg(this);
    connect(m_pOfflineDlg, &CUgdOfflineDlg::sigOfflineUpgrade, this, &CUgdMainWgt::sigUpgradeInfo);
    m_pOnlineDlg = new CUgdOnlineDlg(this);
    connect(m_pOnlineDlg, &CUgdOnlineDlg::sigRemoteUpgrade, this, &CUgdMainWgt::sigUpgradeInfo);
    connect(m_pOnlineDlg, &CUgdOnlineDlg::sigDlgResult, this, &CUgdMainWgt::onsigDlgResult);
}

// Tabs

void CUgdMainWgt::addTab(CUgdTabWgt* tab)
{
    m_tabs->addWidget(tab);
    connect(tab, &CUgdTabWgt::sigSortChanged, this, &CUgdMainWgt::slotSortColumnChanged);
    connect(tab, &CUgdTabWgt::sigChangeSelect, this, &CUgdMainWgt::slotChangeSelectCnt);
}

CUgdTabWgt* CUgdMainWgt::currentTab()
{
    buildFormOnce();
    return static_cast<CUgdTabWgt*>(m_tabs->currentWidget());
}

void CUgdMainWgt::setDevList(const QList<CUIDeviceBean>& devices)
{
    m_lstDev = devices;
    currentTab()->setDevList(m_lstDev);
}

void CUgdMainWgt::addDevice(const CUIDeviceBean& dev)
{
    currentTab()->addDevice(dev);
}

void CUgdMainWgt::setColumns(const CUICustomMadeBean& columns)
{
    m_oColumnCfg = columns;
    currentTab()->setColumns(m_oColumnCfg);
}

void CUgdMainWgt::setSortColumn(int column, int order)
{
    currentTab()->setSortColumn(column, order);
}

void CUgdMainWgt::clearSelection()
{
    if (!m_tabs)
        return;
    for (CUgdTabWgt* tab : findChildren<CUgdTabWgt*>())
        tab->clearChecked();
    m_pOfflineDlg->clearChecked();
    m_pOnlineDlg->clearChecked();
}

void CUgdMainWgt::slotWidgetChanged(int index)
{
    m_tabs->setCurrentIndex(index);
    currentTab()->setSortColumn(m_nSortColumn, m_nSortOrder);
    currentTab()->setColumns(m_oColumnCfg);
    currentTab()->setDevList(m_lstDev);
}

void CUgdMainWgt::slotSortColumnChanged(int column, Qt::SortOrder order)
{
    m_nSortColumn = column;
    m_nSortOrder = order;
    emit sigSortChanged(column, order);
}

void CUgdMainWgt::slotChangeSelectCnt()
{
    QList<CUIDeviceBean> checked;
    currentTab()->getSelected(checked);
    m_selectCount->setNum(checked.size());
}

// Logging in and upgrading

void CUgdMainWgt::on_oLoginBtn_clicked()
{
    currentTab()->getSelected(m_lstSelectDev);
    emit sigLoginUgd(m_lstSelectDev, LoginTask);
}

void CUgdMainWgt::on_oUgdBtn_clicked()
{
    currentTab()->getSelected(m_lstSelectDev);
    if (!mayUpgrade())
        return;
    const Task task = m_tabs->currentIndex() == 0 ? OfflineTask : OnlineTask;
    if (std::all_of(m_lstSelectDev.cbegin(), m_lstSelectDev.cend(),
                    [](const CUIDeviceBean& dev) { return dev.m_lpUserID; }))
        onsigDevUgdSelectedDevListslot(m_lstSelectDev, task);
    else
        emit sigLoginUgd(m_lstSelectDev, task);
}

bool CUgdMainWgt::mayUpgrade()
{
    if (m_lstSelectDev.isEmpty()) {
        showWarning(this, tr("Please select devices."));
        return false;
    }
    if (mixesGroups(m_lstSelectDev)) {
        showWarning(this, tr("Please select devices of the same type: IPC,NVR or Display."));
        return false;
    }
    for (const CUIDeviceBean& dev : qAsConst(m_lstSelectDev)) {
        const QString reason = whyBusy(dev);
        if (!reason.isEmpty()) {
            showMessage(this, CMsgDlg::Note, reason);
            return false;
        }
    }
    return true;
}

void CUgdMainWgt::onsigDevUgdSelectedDevListslot(const QList<CUIDeviceBean>& devices, ULONG task)
{
    buildFormOnce();
    // A late answer must not replace the devices that the user is about to confirm.
    if (m_pOfflineDlg->isVisible() || m_pOnlineDlg->isVisible())
        return;
    m_lstSelectDev = devices;
    if (task == OfflineTask)
        openOfflineDlg();
    else
        openOnlineDlg();
}

void CUgdMainWgt::openOfflineDlg()
{
    m_pOfflineDlg->loadFilePath();
    m_pOfflineDlg->setWindowTitle(
        m_lstSelectDev.size() == 1 ? tr("Offline Upgrade (%1)").arg(m_lstSelectDev.first().m_strIp)
                                   : tr("Offline Upgrade (%1 devices selected)").arg(m_lstSelectDev.size()));
    m_pOfflineDlg->setDevList(m_lstSelectDev);
    m_pOfflineDlg->exec();
}

void CUgdMainWgt::openOnlineDlg()
{
    m_pOnlineDlg->setWindowTitle(m_lstSelectDev.size() == 1
                                     ? tr("Online Upgrade (%1)").arg(m_lstSelectDev.first().m_strIp)
                                     : tr("Online Upgrade (%1 devices selected)").arg(m_lstSelectDev.size()));
    m_pOnlineDlg->setDevList(m_lstSelectDev);
    m_pOnlineDlg->setChannelMap(channelMapOf(m_lstSelectDev));
    m_pOnlineDlg->exec();
}

#include "moc_CUgdMainWgt.cpp"
