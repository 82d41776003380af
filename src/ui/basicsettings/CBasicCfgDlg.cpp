/*
 * Shows the settings of a device on ten pages beside a menu and saves the page on show. A save
 * first goes through collect(), which checks the page and fills its part of Records. A new name is
 * then written here directly; everything else goes through handOver() and send(), which emit
 * signals with pointers into Records, while the wait widget blocks closing until a result comes
 * in. saveBeanCfgByInfo() sends the same records to a further device. Menu ids, stack indexes and
 * the places in Pages::all must keep the same order.
 */
#include "CBasicCfgDlg.h"

#include "CDNSCfgWgt.h"
#include "CDSTCfgWgt.h"
#include "CNameCfgWgt.h"
#include "CNetworkCfgWgt.h"
#include "CONVIFCfgWgt.h"
#include "CPotrCfgWgt.h"
#include "CSNMPCfgWgt.h"
#include "CStorageCfgWgt.h"
#include "CTimeCfgWgt.h"
#include "CVRPCfgWgt.h"
#include "base/CCustomizedProduct.h"
#include "configure/CDeviceReads.h"
#include "configure/Network.h"
#include "configure/RequestKinds.h"
#include "configure/Time.h"
#include "device/CDeviceLocks.h"
#include "widgets/CResultBanner.h"
#include "widgets/DialogTitle.h"
#include "widgets/FormGrid.h"
#include "widgets/Messages.h"
#include "widgets/TextRoom.h"
#include "widgets/WaitWidget.h"

#include <QButtonGroup>
#include <QGridLayout>
#include <QPointer>
#include <QPushButton>
#include <QStackedWidget>

#include <array>

static constexpr int LongestName = 63; ///< bytes of UTF-8

/// The dialog's stack owns them.
struct CBasicCfgDlg::Pages {
    CNameCfgWgt* name = new CNameCfgWgt;
    CTimeCfgWgt* time = new CTimeCfgWgt;
    CDSTCfgWgt* dst = new CDSTCfgWgt;
    CNetworkCfgWgt* network = new CNetworkCfgWgt;
    CDNSCfgWgt* dns = new CDNSCfgWgt;
    CPotrCfgWgt* port = new CPotrCfgWgt;
    CVRPCfgWgt* vrp = new CVRPCfgWgt;
    CSNMPCfgWgt* snmp = new CSNMPCfgWgt;
    CONVIFCfgWgt* onvif = new CONVIFCfgWgt;
    CStorageCfgWgt* storage = new CStorageCfgWgt;
    /// By BASIC_MENU_E.
    const std::array<CBasicPage*, 10> all{name, time, dst, network, dns, port, vrp, snmp, onvif, storage};
};

/// What each page has saved last.
struct CBasicCfgDlg::Records {
    // The signals of send() carry pointers to these fields, so the records live as long as the
    // dialog and not just during a call.
    QString name;
    DeviceTimes times{};
    KAVRIX_DST_CFG_S dst{};
    KAVRIX_NETWORK_CARDS_S cards{};
    KAVRIX_DNS_CFG_S dns{};
    KAVRIX_DEVICE_PORT_S ports{};
    KAVRIX_VRP_CFG_S vrp{};
    KAVRIX_SNMP_INFO_S snmp{};
    // Stays -1 until the ONVIF page is first collected.
    int onvifMode = -1;
    StoragePolicy storage{};
};

static QString disconnectionQuestion()
{
    return CBasicCfgDlg::tr(
        "Modifying network settings may cause network disconnection. Do you want to continue?");
}

CBasicCfgDlg::CBasicCfgDlg(QWidget* parent)
    : DialogEx(parent), m_pages(std::make_unique<Pages>()), m_records(std::make_unique<Records>()),
      m_menu(new QButtonGroup(this)), m_stack(new QStackedWidget), m_banner(new CResultBanner),
      m_saveBtn(new QPushButton(tr("Save"))), m_wait(new WaitWidget(false, false, true, false))
{
    setResizable(false);
    m_stack->setObjectName("oBasicCfgSwgt");
    m_stack->setMinimumHeight(366);

    auto* layout = new QGridLayout(this);
    layout->setContentsMargins(0, 30, 0, 0);
    layout->setSpacing(0);
    // The menu spans both rows, so the button bar lies under the pages only.
    layout->addWidget(buildMenu(), 0, 0, 2, 1);
    layout->addWidget(m_stack, 0, 1);
    // The stack is placed before it is filled, because each new parent styles all fields again.
    for (CBasicPage* page : m_pages->all)
        m_stack->addWidget(page);
    layout->addWidget(buildButtonBar(), 1, 1);
    m_saveBtn->setDefault(true);
    m_wait->setParentWidget(this);
    selectPage(BASIC_MENU_NAME);

    // The title bar closes the dialog the same way as Escape and the Close button do.
    disconnect(titleBar(), &DialogTitle::closeWdtSig, this, nullptr);
    connect(titleBar(), &DialogTitle::closeWdtSig, this, &CBasicCfgDlg::reject);
    connect(m_menu, &QButtonGroup::idClicked, this, &CBasicCfgDlg::slotMenuClicked);
    connect(m_pages->storage, &CStorageCfgWgt::sigFormatBtnClicked, this, &CBasicCfgDlg::slotStorageFormat);
}

// Defined here, where Pages and Records are complete types, as std::unique_ptr needs them to be
// for deleting.
CBasicCfgDlg::~CBasicCfgDlg() = default;

QWidget* CBasicCfgDlg::buildMenu()
{
    auto* menu = new QFrame;
    menu->setObjectName("oBasicCfgMenu");
    menu->setFixedWidth(142);
    auto* layout = new QVBoxLayout(menu);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    for (const QString& title : {tr("Device Name"), tr("Time"), tr("DST"), tr("Network"), tr("DNS"),
                                 tr("Port"), tr("VRP"), tr("SNMP"), tr("ONVIF"), tr("Storage")}) {
        auto* button = new QPushButton(title);
        button->setObjectName("oCfgBtn");
        button->setToolTip(title);
        button->setCheckable(true);
        button->setFixedHeight(36);
        // The id is the number of buttons placed so far: Device Name gets 0, Time 1 and Storage 9.
        // These ids serve as stack indexes too, so a new title must stand at the same place here,
        // in Pages::all and in BASIC_MENU_E.
        m_menu->addButton(button, layout->count());
        layout->addWidget(button);
    }
    layout->addStretch();
    widenForPageButtons(menu);
    return menu;
}

QWidget* CBasicCfgDlg::buildButtonBar()
{
    auto* bar = new QFrame;
    bar->setObjectName("oBottomFrm");
    bar->setFixedHeight(FormGrid::ButtonBarHeight);
    auto* layout = new QHBoxLayout(bar);
    layout->setContentsMargins(FormGrid::SideMargin, 0, FormGrid::SideMargin, 0);
    layout->setSpacing(FormGrid::RowGap);
    // The banner takes the free width, which keeps the buttons at the right even while it is
    // empty. Banner and Save button were made without a parent and get the bar as theirs here.
    layout->addWidget(m_banner, 1);

    auto* closeBtn = new QPushButton(tr("Close"));
    closeBtn->setObjectName("BasicBtn");
    m_saveBtn->setObjectName("oSaveBtn");
    m_saveBtn->setToolTip(m_saveBtn->text());
    for (QPushButton* button : {m_saveBtn, closeBtn}) {
        button->setMinimumWidth(FormGrid::LeastButtonWidth);
        button->setFixedHeight(FormGrid::FieldHeight);
        layout->addWidget(button);
    }
    connect(m_saveBtn, &QPushButton::clicked, this, &CBasicCfgDlg::on_oSaveBtn_clicked);
    connect(closeBtn, &QPushButton::clicked, this, &CBasicCfgDlg::reject);
    return bar;
}

// Opening and closing

void CBasicCfgDlg::setDevList(const QList<CUIDeviceBean>& devices)
{
    // The list must not be empty. Only its first device is shown; the devices for a common save
    // come through setBatchDevList().
    m_dev = devices.first();
    // A flag left from formatting would make send() format the next device instead of saving its
    // policy.
    m_pages->storage->setFormatFlag(false);
    CDeviceReads reads(m_dev);
    for (const int page : {BASIC_MENU_NAME, BASIC_MENU_TIME, BASIC_MENU_DST, BASIC_MENU_NETWORK,
                           BASIC_MENU_DNS, BASIC_MENU_PORT, BASIC_MENU_VRP, BASIC_MENU_STORAGE})
        m_pages->all[page]->setDevList(reads);
    const bool frontEnd = isFrontEnd(m_dev.m_lDevType);
    // Other devices have these two pages hidden and unread, so the pages may still hold what an
    // earlier front-end device gave them.
    for (const int page : {BASIC_MENU_SNMP, BASIC_MENU_ONVIF}) {
        m_menu->button(page)->setVisible(frontEnd);
        if (frontEnd)
            m_pages->all[page]->setDevList(reads);
    }
    m_menu->button(BASIC_MENU_VRP)->setVisible(!CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized);
    // Ends on the name page with Save enabled, so setBatchMode() has to be called after this and
    // not before.
    selectPage(BASIC_MENU_NAME);
    m_saveBtn->setEnabled(true);
}

void CBasicCfgDlg::setBatchDevList(const QList<CUIDeviceBean>& devices)
{
    m_batch = devices;
    for (const CUIDeviceBean& dev : devices) {
        // Only address and port are taken over; the rest of m_dev, such as its name, stays.
        // Without a device of the same id in the list, m_dev doesn't change.
        if (dev.m_lDevId == m_dev.m_lDevId) {
            m_dev.m_strIp = dev.m_strIp;
            m_dev.m_nPort = dev.m_nPort;
        }
    }
}

void CBasicCfgDlg::setBatchMode(bool isBatch)
{
    // Name and network addresses belong to a single device, so a batch can't reach these pages and
    // starts with Time instead.
    m_menu->button(BASIC_MENU_NAME)->setVisible(!isBatch);
    m_menu->button(BASIC_MENU_NETWORK)->setVisible(!isBatch);
    selectPage(isBatch ? BASIC_MENU_TIME : BASIC_MENU_NAME);
    // setBatchState() is asked only for a batch. A single device can be saved at once.
    m_saveBtn->setEnabled(!isBatch || m_pages->time->setBatchState());
}

void CBasicCfgDlg::selectPage(int page)
{
    // Checking a button in code emits no idClicked, so slotMenuClicked() doesn't run and the
    // page's enterPage() isn't called. Whoever calls this must set the state of the Save button
    // too.
    m_menu->button(page)->setChecked(true);
    m_menu->button(page)->setFocus();
    m_stack->setCurrentIndex(page);
}

void CBasicCfgDlg::slotMenuClicked(int page)
{
    m_stack->setCurrentIndex(page);
    m_banner->clear(); // the last result was that of another page
    if (page == BASIC_MENU_STORAGE) {
        // Has to come before storageDevices(), which copies m_dev into the batch.
        m_pages->network->followDhcp(m_dev);
        m_pages->storage->showWaitWidget();
        m_pages->storage->startStorageInfoTask(storageDevices());
    }
    // The page may show a message, and the dialog may go meanwhile.
    const QPointer<QPushButton> saveBtn(m_saveBtn);
    const bool canSave = m_pages->all[page]->enterPage();
    // When the button is gone, so is the dialog, and no member may be touched after enterPage().
    if (saveBtn)
        saveBtn->setEnabled(canSave);
}

/// The batch, with the name that the dialog's own device has by now.
QList<CUIDeviceBean> CBasicCfgDlg::storageDevices() const
{
    QList<CUIDeviceBean> devices = m_batch;
    for (CUIDeviceBean& dev : devices) {
        if (dev.m_lDevId == m_dev.m_lDevId)
            dev = m_dev;
    }
    return devices;
}

void CBasicCfgDlg::reject()
{
    // Escape, the title bar and the Close button all end here, so none of them can close the
    // dialog during a save.
    if (m_wait->isVisible())
        return;
    DialogEx::reject();
    emit sigCloseWindow();
}

void CBasicCfgDlg::slotCloseDlg()
{
    // The wait widget must be hidden first, or reject() would return without closing.
    hideWaitDlg(false);
    QList<CUIDeviceBean> devices{m_dev};
    emit sigRemoveDev(devices);
    reject();
}

// Saving

void CBasicCfgDlg::on_oSaveBtn_clicked()
{
    const int page = m_stack->currentIndex();
    // Remembered for the time of the result, because setBatchCfgResult() has to know what was
    // sent, not which page is on show.
    m_menuInfo.enBasicMenuType = page;
    m_banner->clear(); // the last save's "Saved!" must not stand beside a refusal of this one
    if (!collect(page))
        return;
    // Renaming is finished when the call returns, so it needs neither the wait widget nor
    // sigStartBatchCfg.
    if (page == BASIC_MENU_NAME)
        rename(m_dev);
    else
        handOver();
}

void CBasicCfgDlg::slotStorageFormat()
{
    // collect() is left out on purpose: it would clear the format flag, and send() would then save
    // the policy instead of formatting.
    m_menuInfo.enBasicMenuType = BASIC_MENU_STORAGE;
    handOver();
}

// Returns false when the page's input is refused or the user declines, and then nothing is sent. A
// record may already hold the refused values, but the next save of that page fills it again.
bool CBasicCfgDlg::collect(int page)
{
    Records& records = *m_records;
    switch (page) {
    case BASIC_MENU_NAME:
        records.name = m_pages->name->getDevName();
        // Bytes count, not characters: 21 characters of three bytes each make 63 and pass, while
        // 22 make 66 and are refused.
        if (records.name.toUtf8().size() <= LongestName)
            return true;
        showWarning(this, tr("The device name is too long."));
        return false;
    case BASIC_MENU_TIME:
        return collectTime();
    case BASIC_MENU_DST:
        records.dst = m_pages->dst->getPageCfg();
        // Only the months are compared, so a rule that begins and ends in different weeks of the
        // same month is refused as well.
        if (records.dst.startMonth != records.dst.endMonth)
            return true;
        showWarning(this, tr("The DST start and end months cannot be the same."));
        return false;
    case BASIC_MENU_NETWORK:
        return collectNetwork();
    case BASIC_MENU_DNS:
        return m_pages->dns->getDNSCfg(records.dns);
    case BASIC_MENU_PORT:
        // Here the question comes before the page is read, and a "no" leaves the ports unread.
        // collectNetwork() does it the other way round.
        return confirm(this, disconnectionQuestion()) && m_pages->port->getPortCfg(records.ports);
    case BASIC_MENU_VRP:
        records.vrp = m_pages->vrp->getVRPCfg();
        return true;
    case BASIC_MENU_SNMP:
        return m_pages->snmp->getSNMPCfg(records.snmp);
    case BASIC_MENU_ONVIF:
        records.onvifMode = m_pages->onvif->getOnvifCfg();
        return true;
    case BASIC_MENU_STORAGE:
        // Makes send() save the policy even if the flag is still set from formatting.
        m_pages->storage->setFormatFlag(false);
        records.storage = m_pages->storage->getStorageCfg();
        return true;
    }
    return false;
}

bool CBasicCfgDlg::collectTime()
{
    CTimeCfgWgt* const page = m_pages->time;
    // Cleared so that the servers of an earlier save aren't sent again when the page has no NTP
    // settings ready.
    m_records->times.ntp = {};
    if (page->isNtpCfgReady() && !page->getNtpCfg(m_records->times.ntp))
        return false;
    // The rule has to be set before getTimeCfg() is called. If none can be read, the page keeps
    // the one it has.
    if (const auto rule = m_pages->dst->readDevDstCfg())
        page->setDstCfg(*rule);
    m_records->times.time = page->getTimeCfg();
    return true;
}

bool CBasicCfgDlg::collectNetwork()
{
    CNetworkCfgWgt* const page = m_pages->network;
    // The input is checked first, so the user is asked only about settings that could be sent.
    // After a "no", the addresses aren't normalised.
    if (!page->getPageCfg(m_records->cards) || !confirm(this, disconnectionQuestion(), YesNo))
        return false;
    if (!page->isDhcpMode())
        page->normaliseAddresses();
    return true;
}

void CBasicCfgDlg::handOver()
{
    m_banner->clear();
    showWaitDlg();
    // Another device may answer at the old address by now.
    if (!m_pages->network->followDhcp(m_dev)) {
        // The failure is settled on a copy, which sigBasicMdf then reports. Neither this device
        // nor the batch is sent anything.
        CUIDeviceBean result = m_dev;
        hideWaitDlg(settle(result, false));
        emit sigBasicMdf(result, false);
        return;
    }
    // The dialog's own device goes first, then the batch is started. The wait widget stays up
    // until a later call, such as setBatchCfgResult(), hides it.
    send(m_menuInfo.enBasicMenuType, m_dev);
    emit sigStartBatchCfg();
}

void CBasicCfgDlg::saveBeanCfgByInfo(const stBasicMenuInfo& menu, CUIDeviceBean& dev)
{
    // No two devices may get the same address.
    if (menu.enBasicMenuType != BASIC_MENU_NETWORK)
        send(menu.enBasicMenuType, dev);
}

// Relies on collect() having filled the record of this page before; nothing is checked here any
// more.
void CBasicCfgDlg::send(int page, CUIDeviceBean& dev)
{
    Records& records = *m_records;
    switch (page) {
    case BASIC_MENU_NAME:
        rename(dev);
        break;
    case BASIC_MENU_TIME:
        emit sigSetTimeCfg(TIME_CLOCK, &records.times, dev);
        break;
    case BASIC_MENU_DST:
        // Another rule moves the clock; the time on show would set it back by that much.
        m_pages->time->setOutdated();
        emit sigSetTimeCfg(TIME_DAYLIGHT_SAVING, &records.dst, dev);
        break;
    case BASIC_MENU_NETWORK:
        emit sigSetIPCfg(&records.cards, dev);
        break;
    case BASIC_MENU_DNS:
        emit sigSetNetCfg(NETWORK_SERVICE_DNS, &records.dns, dev);
        break;
    case BASIC_MENU_PORT:
        emit sigSetNetCfg(NETWORK_SERVICE_PORTS, &records.ports, dev);
        break;
    case BASIC_MENU_VRP:
        emit sigSetNetCfg(NETWORK_SERVICE_VRP, &records.vrp, dev);
        break;
    case BASIC_MENU_SNMP:
        emit sigSetSNMPCfg(&records.snmp, dev);
        break;
    case BASIC_MENU_ONVIF:
        emit sigSetOnvifCfg(records.onvifMode, dev);
        break;
    case BASIC_MENU_STORAGE:
        // The flag alone decides between formatting and saving, so it must not change before every
        // device has been sent its request.
        if (m_pages->storage->getFormatFlag())
            emit sigSDStorageFormat(dev);
        else
            emit sigSetStorageCfg(&records.storage, dev);
        break;
    }
}

static bool writeName(const CUIDeviceBean& dev, const QString& name)
{
    // The lock is held until the function returns, and so during the whole call to the device. If
    // it can't be had, nothing is written and the renaming counts as failed.
    const CDeviceLocks::Change change(dev);
    return change && checked(dev, KAVRIX_ModifyDeviceName(dev.m_lpUserID, name.toUtf8()),
                             "%1 KAVRIX_ModifyDeviceName failed,ErrorCode:%2");
}

void CBasicCfgDlg::rename(CUIDeviceBean& dev)
{
    const QString name = m_records->name;
    // settle() gets the device itself and runs before the copy is made, so both carry what it
    // changes.
    const bool renamed = settle(dev, writeName(dev, name));
    // The dialog's own record keeps its task: its later saves are no renames.
    CUIDeviceBean result = dev;
    if (renamed) {
        // After a failure, both keep the old name, and the signal below still goes out with false.
        result.m_strDevName = dev.m_strDevName = name;
        result.m_enDevTask = DEV_TASK_RENAME;
    }
    showSaveResult(renamed);
    emit sigBasicMdf(result, renamed);
}

// The end of a save

void CBasicCfgDlg::showWaitDlg()
{
    m_wait->show();
    m_wait->raise();
}

void CBasicCfgDlg::hideWaitDlg()
{
    m_wait->hide();
}

void CBasicCfgDlg::setBatchCfgResult(bool succeeded)
{
    // The network page learns of a failure too, and gets the cards that were sent, whatever its
    // fields show by now.
    if (m_menuInfo.enBasicMenuType == BASIC_MENU_NETWORK)
        m_pages->network->keepSent(m_records->cards, succeeded);
    hideWaitDlg(succeeded);
}

void CBasicCfgDlg::hideWaitDlg(bool succeeded)
{
    hideWaitDlg();
    // The result is worded as one of formatting only while the flag is set and the Storage page is
    // on show; otherwise it reads as that of a save.
    if (!m_pages->storage->getFormatFlag() || m_stack->currentWidget() != m_pages->storage) {
        showSaveResult(succeeded);
        return;
    }
    m_banner->showResult(succeeded ? tr("Formatted successfully!") : tr("Failed to format!"), succeeded);
    // Cleared only after the message has been chosen by it, so that the next result speaks of
    // saving again.
    m_pages->storage->setFormatFlag(false);
}

void CBasicCfgDlg::slotDstCfgFinished(bool succeeded)
{
    // send() has marked the time before the rule went out. A time read between then and now could
    // still follow the old rule, so it is marked again.
    if (succeeded)
        m_pages->time->setOutdated();
    hideWaitDlg(succeeded);
}

void CBasicCfgDlg::showSaveResult(bool succeeded)
{
    m_banner->showResult(succeeded ? tr("Saved!") : tr("Unable to save!"), succeeded);
}

#include "moc_CBasicCfgDlg.cpp"
