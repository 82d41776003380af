/*
 * Shows the settings of one channel page by page and runs the saves that the pages ask for.
 * setDevList() takes the first device and its channels; a page is read when it is shown and not
 * filled yet. A save or Copy To shows the wait overlay and goes into m_saves as a step that ends
 * in sigStartBatchCfg() if other devices are to follow. Results come back through
 * setBatchCfgResult() or hideWaitDlg(), and endSave() runs what waits in m_afterSave. The overlay
 * is also the mark of a save under way, which holds back closing and page changes.
 */
#include "CAdvCfgDlg.h"

#include "AdvCfgForm.h"
#include "CAudioPage.h"
#include "CChannelListDlg.h"
#include "CEncodingPage.h"
#include "CImagePage.h"
#include "CMotionPage.h"
#include "COsdPage.h"
#include "CServerPage.h"
#include "base/CVTLogThread.h"
#include "configure/CCopyPlan.h"
#include "configure/ChannelCopy.h"
#include "configure/ChannelList.h"
#include "device/LoginHelpers.h"
#include "widgets/CResultBanner.h"
#include "widgets/DialogPtr.h"
#include "widgets/DialogTitle.h"
#include "widgets/Messages.h"
#include "widgets/WaitWidget.h"

#include <QButtonGroup>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTimer>

/// A recorder's channel with this access value offers Copy To from the start, and its name can be changed.
static constexpr qint64 FullAccess = 2;

CAdvCfgDlg::CAdvCfgDlg(QWidget* parent)
    : DialogEx(parent), ui(std::make_unique<AdvCfgForm>(this)),
      m_settings(std::make_unique<CChannelSettings>())
{
    setResizable(false);
    titleBar()->raise();
    // Drops the connections that this signal already has to the dialog, so that the click ends in
    // onCloseDialog(), which lets a pending edit be saved first.
    disconnect(titleBar(), &DialogTitle::closeWdtSig, this, nullptr);
    connect(titleBar(), &DialogTitle::closeWdtSig, this, &CAdvCfgDlg::onCloseDialog);

    addPage(new CImagePage(this, *m_settings));
    addPage(new CEncodingPage(this, *m_settings));
    addPage(m_osdPage = new COsdPage(this, *m_settings));
    addPage(new CAudioPage(this, *m_settings));
    addPage(new CMotionPage(this, *m_settings));
    addPage(new CServerPage(this, *m_settings));
    // Only the two buttons are hidden. Both pages exist, and m_osdPage still receives import and
    // upload results.
    ui->setOffered(ADV_MENU_OSD, false);
    ui->setOffered(ADV_MENU_MOTION, false);

    connect(ui->pageButtons, &QButtonGroup::idClicked, this,
            [this](int id) { showPage(ADV_MENU_TYPE_E(id)); });
    connect(ui->oIDCmb, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &CAdvCfgDlg::onChannelCmbChanged);
    connect(ui->oGetParBtn, &QPushButton::clicked, this, &CAdvCfgDlg::on_oGetParBtn_clicked);
    connect(ui->oRedefaultBtn, &QPushButton::clicked, this, &CAdvCfgDlg::on_oRedefaultBtn_clicked);
    connect(ui->oSaveBtn, &QPushButton::clicked, this, &CAdvCfgDlg::on_oSaveBtn_clicked);
    connect(ui->oCopyBtn, &QPushButton::clicked, this, &CAdvCfgDlg::on_oCopyBtn_clicked);
}

CAdvCfgDlg::~CAdvCfgDlg()
{
    // The pages go before their widgets: a field that loses the focus now must not start a save.
    qDeleteAll(m_pages);
}

void CAdvCfgDlg::addPage(CChannelPage* page)
{
    m_pages.insert(page->type(), page);
    ui->addPage(page->type(), page->widget());
    connect(page, &CChannelPage::sigSave, this, &CAdvCfgDlg::save);
    connect(page, &CChannelPage::sigReload, this, &CAdvCfgDlg::reloadCurrentPage);
    // The first page added becomes current, so m_currentPage is set once the constructor is
    // through.
    if (!m_currentPage)
        m_currentPage = page;
}

void CAdvCfgDlg::setTitle(const QString& title)
{
    setWindowTitle(title);
    DialogEx::setTitle(title);
}

void CAdvCfgDlg::done(int result)
{
    // The order matters: a close refused during a save must not set m_closed, or later attempts
    // would be ignored too. Once closed, a second call returns here until setDevList() resets the
    // flag.
    if (isSaving() || std::exchange(m_closed, true))
        return;
    for (CChannelPage* page : qAsConst(m_pages))
        page->unload();
    DialogEx::done(result);
    emit sigCloseWindow();
}

void CAdvCfgDlg::onCloseDialog()
{
    if (isSaving())
        return;
    // The close button takes no focus, but a page that saves every change must not lose what is being typed.
    const QPointer<CAdvCfgDlg> alive(this);
    // Taking the focus away can start a save. onceSaved() then puts off the closing, and a failed
    // save leaves the dialog open.
    if (QWidget* field = focusWidget())
        field->clearFocus();
    if (alive)
        onceSaved([this] { reject(); });
}

// The device and its channels

void CAdvCfgDlg::SetCfgDevTotalNum(const QList<CUIDeviceBean>& devices)
{
    m_batch = devices;
}

bool CAdvCfgDlg::setDevList(const QList<CUIDeviceBean>& devices)
{
    if (devices.isEmpty())
        return false;
    m_device = devices.first();
    // SetCfgDevTotalNum() has to come before this call if saves are to reach more than this one
    // device.
    if (m_batch.isEmpty())
        m_batch = {m_device};
    getDevTypeAndChnNum(m_device);
    m_device.m_lChannelId = 1;
    m_channels = listChannels(m_device);
    m_nChnMode = channelMode();
    m_closed = false;

    const bool isDisplay = m_nChnMode == DisplayWithOneChannel || m_nChnMode == DisplayWithSeveralChannels;
    const bool needsChannel = isDisplay || m_nChnMode == Recorder;
    // The combo is filled for every kind of device, but an empty channel list ends the opening
    // only for recorders and display controllers.
    if (!iniChannelCmb() && needsChannel) {
        if (isDisplay)
            LOG_ERROR(QStringLiteral("iniChannelCmb failed"));
        if (!m_device.m_lpUserID)
            showWarning(this, tr("Device offline!"));
        return false;
    }
    ui->setOffered(ADV_MENU_AUDIO, m_nChnMode != Recorder);
    ui->setOffered(ADV_MENU_SERVER, !needsChannel);
    for (CChannelPage* page : qAsConst(m_pages))
        page->setDevice(m_device, m_batch);
    // A device in mode OneChannel skips this and keeps channel number 1, set above.
    if (m_nChnMode != OneChannel && !m_channels.isEmpty())
        takeChannel(m_channels.first());

    m_pageChosen = false;
    // QMap sorts by key, so this is the page with the lowest ADV_MENU_TYPE_E value, in whatever
    // order the constructor added them.
    m_currentPage = m_pages.first();
    ui->showPage(m_currentPage->type());
    reloadCurrentPage();
    return true;
}

CAdvCfgDlg::ChannelMode CAdvCfgDlg::channelMode() const
{
    // The device type goes before the channel count: a recorder with one channel is still
    // Recorder, and a DT_DISPLAY_ENCODER_301 with four is DisplayWithSeveralChannels.
    if (isRecorder(m_device.m_lDevType))
        return Recorder;
    if (m_device.m_lDevType == DT_DISPLAY_ENCODER_301)
        return m_device.m_lChannelNum > 1 ? DisplayWithSeveralChannels : DisplayWithOneChannel;
    return m_device.m_lChannelNum == 1 ? OneChannel : SeveralChannels;
}

bool CAdvCfgDlg::iniChannelCmb()
{
    // Clearing and filling would otherwise call onChannelCmbChanged(), which marks a choice by the
    // user and reads a page before setDevList() has prepared it.
    const QSignalBlocker noChange(ui->oIDCmb);
    ui->oIDCmb->clear();
    for (const CChannelBean& channel : qAsConst(m_channels))
        ui->oIDCmb->addItem(channel.m_strDisplayName);
    // value(0) gives a default bean for an empty list, which leaves the name field empty or at
    // that bean's name.
    ui->oNameEdt->setText(m_channels.value(0).m_strChnName);
    return !m_channels.isEmpty();
}

void CAdvCfgDlg::takeChannel(const CChannelBean& channel)
{
    // Saves copy m_device, so from here on they go to this channel.
    m_device.m_lChannelId = channel.m_lChannelId;
    m_device.m_bLapi = channel.m_bLapi;
    m_lChnAccessType = channel.m_lChnAccessType;
    ui->oNameEdt->setText(channel.m_strChnName);
    for (CChannelPage* page : qAsConst(m_pages)) {
        // What the pages hold belongs to the previous channel. They are only emptied here;
        // loadCurrentPage() reads the one on show.
        page->unload();
        page->setChannel(channel);
    }
}

void CAdvCfgDlg::onChannelCmbChanged()
{
    if (ui->oIDCmb->currentIndex() < 0)
        return;
    // Waiting steps belong to the previous channel. One that calls keepChannelName(), which goes
    // by the combo's current index, would rename the wrong entry.
    m_afterSave.clear();
    m_pageChosen = true;
    takeChannel(m_channels.at(ui->oIDCmb->currentIndex()));
    loadCurrentPage();
}

QString CAdvCfgDlg::channelName() const
{
    return ui->oNameEdt->text();
}

void CAdvCfgDlg::keepChannelName(const QString& name)
{
    if (ui->oIDCmb->currentIndex() >= 0)
        m_channels[ui->oIDCmb->currentIndex()].m_strChnName = name;
}

// Pages

void CAdvCfgDlg::showPage(ADV_MENU_TYPE_E type)
{
    if (!m_pages.contains(type))
        return;
    // The click may have ended the typing in a field. The result belongs to that field's page.
    ui->showPage(m_currentPage->type());
    // The menu is back on the old page by now. It stays there if the save fails, because
    // onceSaved() then drops this step.
    onceSaved([this, type] {
        // endSave() sets this when a page without a Save button had a change refused. Unloading
        // makes the page read the device's values when it is shown next.
        if (std::exchange(m_refused, false))
            m_currentPage->unload();
        m_pageChosen = true;
        m_currentPage = m_pages.value(type);
        ui->showPage(type);
        loadCurrentPage();
    });
}

void CAdvCfgDlg::loadCurrentPage()
{
    updateChannelFrame();
    // A filled page is not read again, so going back to it costs no request. unload() is what
    // forces a new read.
    if (!m_currentPage->isFilled()) {
        const QPointer<CAdvCfgDlg> alive(this);
        const QList<ReadNotice> notices = m_currentPage->load(m_device);
        if (!alive)
            return;
        tell(notices);
    }
    m_currentPage->onShown();
    updateButtons();
}

void CAdvCfgDlg::reloadCurrentPage()
{
    // The other pages are emptied as well and get read when they are shown.
    for (CChannelPage* page : qAsConst(m_pages))
        page->unload();
    loadCurrentPage();
}

void CAdvCfgDlg::readAgain(CChannelPage* page)
{
    page->unload();
    if (page == m_currentPage)
        loadCurrentPage();
}

// Waits for a save under way, whether or not it succeeds, as reading earlier could bring back the
// old values. The page is fixed at the click, because another may be on show by then.
void CAdvCfgDlg::on_oGetParBtn_clicked()
{
    // The click may have ended the typing in a field, which is being saved now.
    if (isSaving())
        m_afterSave.append([this, page = m_currentPage](bool) { readAgain(page); });
    else
        readAgain(m_currentPage);
}

void CAdvCfgDlg::updateChannelFrame()
{
    ui->oChannelFrame->setVisible(m_currentPage->has(CChannelPage::PerChannel) && m_nChnMode != OneChannel &&
                                  m_nChnMode != DisplayWithOneChannel);
    ui->oNameFrame->setVisible(m_currentPage->has(CChannelPage::ChannelName) && m_nChnMode == Recorder &&
                               m_lChnAccessType == FullAccess);
}

void CAdvCfgDlg::updateButtons()
{
    const CChannelPage& page = *m_currentPage;
    ui->oNameEdt->setEnabled(page.isFilled());
    ui->oCopyBtn->setVisible(page.has(CChannelPage::PerChannel) && page.isFilled() && offersCopy());
    ui->oGetParBtn->setVisible(page.has(CChannelPage::DefaultsButtons) && page.isRead());
    ui->oRedefaultBtn->setVisible(page.has(CChannelPage::DefaultsButtons) && page.isRead());
    ui->oSaveBtn->setVisible(page.has(CChannelPage::SaveButton) && page.isFilled());
}

bool CAdvCfgDlg::offersCopy() const
{
    // A choice of page or channel sets m_pageChosen. A recorder's channel without FullAccess
    // offers Copy To only from then on.
    switch (m_nChnMode) {
    case Recorder:
        return m_pageChosen || m_lChnAccessType == FullAccess;
    case SeveralChannels:
        return true;
    case DisplayWithSeveralChannels:
        return !m_pageChosen;
    default:
        return false;
    }
}

// Saves

void CAdvCfgDlg::on_oSaveBtn_clicked()
{
    if (m_currentPage->isFilled())
        m_currentPage->save();
}

void CAdvCfgDlg::on_oRedefaultBtn_clicked()
{
    if (m_currentPage->isRead())
        m_currentPage->restoreDefault();
}

void CAdvCfgDlg::save(const ChannelSave& change)
{
    slotshowWaitDlg();
    if (change.after)
        m_afterSave.append(change.after);
    // A copy taken now, so the step keeps the channel that was on show when the save was asked
    // for.
    CUIDeviceBean own = m_device;
    // Without a replay the save concerns this device alone, so no batch is announced.
    if (!change.replay) {
        m_saves.add([change, own]() mutable { change.send(own); });
        return;
    }

    // Replays on the same channel number: a change to channel 3 here goes to channel 3 of each
    // other device.
    const auto replay = [change, own](CUIDeviceBean& dev) {
        dev.m_lChannelId = own.m_lChannelId;
        dev.m_bLapi = own.m_bLapi;
        change.replay(dev);
    };
    m_saves.add([this, change, own, replay]() mutable {
        change.send(own);
        m_copyMode = false;
        // Set right before the signal, so that getAdvMenuInfo() gives the owner the save that the
        // signal announces.
        m_lastSave = {change.type, replay};
        emit sigStartBatchCfg();
    });
}

bool CAdvCfgDlg::isSaving() const
{
    // isHidden() rather than !isVisible(): while slotFullScreen() has the whole dialog hidden, an
    // overlay that was shown still counts as a save under way.
    return !ui->overlay->isHidden();
}

void CAdvCfgDlg::onceSaved(const std::function<void()>& step)
{
    if (!isSaving()) {
        step();
        return;
    }
    // endSave() runs this while the overlay is still up, when done() would refuse to close. The
    // timer takes the step afterwards from the event loop, and drops it if the dialog is gone.
    // After a failure the step is not taken.
    m_afterSave.append([this, step](bool succeeded) {
        if (succeeded)
            QTimer::singleShot(0, this, step);
    });
}

void CAdvCfgDlg::saveBeanCfgByInfo(const stAdvMenuInfo& info, const CUIDeviceBean& dev)
{
    LOG_INFO(QStringLiteral("saveBeanCfgByInfo, ip:%1, enAdvMenuType:%2, m_lEncodeType:%3")
                 .arg(dev.m_strIp, QString::number(info.enAdvMenuType), QString::number(m_copyMode)));
    // The replay changes the channel in the record it is given, so it works on a copy.
    CUIDeviceBean target = dev;
    if (info.replay)
        info.replay(target);
}

// Copy To

void CAdvCfgDlg::on_oCopyBtn_clicked()
{
    onceSaved([this] { chooseCopy(); });
}

void CAdvCfgDlg::chooseCopy()
{
    if (!m_currentPage->isFilled())
        return;
    const QList<CChannelBean> candidates = CCopyPlan::candidates(m_channels, m_device);
    const QList<ULONG> offered = m_currentPage->copyGroups();
    const DialogPtr choice(new CChannelListDlg(this));
    choice->setWindowTitle(tr("Channels (%1)").arg(m_device.m_strIp));
    choice->setMenuType(m_currentPage->type(), offered.contains(COPY_SUB_STREAM));
    choice->enableOnly(offered);
    LOG_INFO(QStringLiteral("copy to setChannelList Num:%1").arg(candidates.size()));
    choice->setChannelList(candidates);
    // With a single device the channel on show would be copied onto itself. With several devices
    // the same channel is a useful target on the others, so it stays available.
    if (m_batch.size() == 1)
        choice->disableChannel(int(m_device.m_lChannelId));
    // exec() runs an event loop in which the page can be emptied or the dialog destroyed. The box
    // is a child of the dialog, so it is tested before m_currentPage is touched.
    if (choice->exec() != QDialog::Accepted || !choice || !m_currentPage->isFilled())
        return;

    QList<ULONG> channels;
    QList<ULONG> groups;
    choice->getCheckedList(channels, groups);
    startCopy(channels, groups);
}

void CAdvCfgDlg::startCopy(const QList<ULONG>& channels, const QList<ULONG>& groups)
{
    const auto plan = std::make_shared<CCopyPlan>(m_device, channels, m_batch.size() + m_skippedDevices);
    LOG_INFO(QStringLiteral("copy to CfgChnTotalNum:%1").arg(plan->total()));
    emit sigCfgChnTotalNum(plan->total());
    // Nothing is sent for an empty plan, so no result would come to take the overlay away again.
    if (plan->total() == 0)
        return;

    slotshowWaitDlg();
    // The page's records are collected now and kept by the step, so later edits do not change what
    // is copied.
    const auto copy = [this, plan, records = m_currentPage->collectCopy(groups)](CUIDeviceBean& dev) {
        QList<CUIDeviceBean> targets = plan->targetsOf(dev);
        if (targets.isEmpty())
            return;
        CChannelSettings::ImageCapabilities capabilities;
        tell(CChannelSettings::readCopyTargetCaps(targets, capabilities).notices);
        QMap<ULONG, void*> capabilityOf;
        // Bound by reference, so that the addresses point into capabilities and not at loop
        // copies. They are gone when this function returns, so a receiver must use them before the
        // emit returns.
        for (auto& [channel, capability] : capabilities)
            capabilityOf.insert(channel, &capability);
        QMap<ULONG, void*> recordOf;
        for (auto group = records.groups.begin(); group != records.groups.end(); ++group)
            recordOf.insert(group.key(), group->get());
        if (records.motionMode)
            emit sigMotionMode(records.motionMode.get());
        emit sigChnCopyCfg(targets, recordOf, capabilityOf);
    };
    // Unlike save(), this sends nothing itself: the own device gets the copy through
    // saveBeanCfgByInfo() too.
    m_saves.add([this, plan, copy, type = m_currentPage->type()] {
        m_copy = plan;
        m_copyMode = true;
        m_lastSave = {type, copy};
        emit sigStartBatchCfg();
    });
}

void CAdvCfgDlg::slotCopyParametersResult(ULONG succeeded, ULONG failed)
{
    // m_copy is set from the start of a Copy To until setBatchCfgResult(); counts that come at
    // other times are ignored.
    if (m_copy)
        m_copy->count(succeeded, failed);
}

// Results

void CAdvCfgDlg::setBatchCfgResult(bool allSucceeded)
{
    // Taken out before endFirst(), so the finished plan is at hand for the summary and a later
    // plain save is not reported as a copy.
    const std::shared_ptr<CCopyPlan> copy = std::exchange(m_copy, nullptr);
    const std::optional<bool> succeeded = m_saves.endFirst(allSucceeded);
    // Without a value no result is shown, and the overlay stays.
    if (!succeeded.has_value())
        return;
    if (!copy) {
        hideWaitDlg(*succeeded);
        return;
    }
    endSave(*succeeded,
            tr("Completed. %1 channel(s) succeeded, %2 channel(s) failed.")
                .arg(copy->succeeded())
                .arg(copy->failed()),
            ResultSummary);
}

void CAdvCfgDlg::hideWaitDlg(bool allSucceeded, int succeeded, int failed)
{
    if (!m_saves.endFirst(allSucceeded).has_value())
        return;
    endSave(allSucceeded, tr("%1 device(s) succeeded, %2 device(s) failed.").arg(succeeded).arg(failed),
            allSucceeded ? ResultSucceeded : ResultFailed);
}

// Ends a save with its waiting steps and a result, whereas the overload without parameters only
// hides the overlay.
void CAdvCfgDlg::hideWaitDlg(bool succeeded)
{
    endSave(succeeded, succeeded ? tr("Saved!") : tr("Unable to save!"),
            succeeded ? ResultSucceeded : ResultFailed);
}

void CAdvCfgDlg::slotCaptureChangedResult(bool succeeded)
{
    setBatchCfgResult(succeeded);
}

void CAdvCfgDlg::endSave(bool succeeded, const QString& text, ResultKind kind)
{
    // An earlier refusal is kept until showPage() takes it. Pages with a Save button are left out:
    // their unsaved entries can be sent again.
    m_refused |= !succeeded && !m_currentPage->has(CChannelPage::SaveButton);
    const QPointer<CAdvCfgDlg> alive(this);
    // The list is emptied before the steps run, so a step that appends another does not disturb
    // this loop.
    for (const auto& after : std::exchange(m_afterSave, {})) {
        after(succeeded);
        if (!alive)
            return;
    }
    hideWaitDlg();
    onCfgResult(text, kind);
}

void CAdvCfgDlg::slotExportEndDlg(const QString& text, ULONG kind)
{
    hideWaitDlg();
    onCfgResult(text, kind);
}

void CAdvCfgDlg::slotImportEndDlg(const QString& text, ULONG kind)
{
    slotExportEndDlg(text, kind);
}

void CAdvCfgDlg::slotImportEndDlg(const QString& text, ULONG kind, const KAVRIX_OSD_CONTENT_STYLE_S& style,
                                  const KAVRIX_OSD_CONTENT_S& content)
{
    m_osdPage->showImported(style, content);
    slotImportEndDlg(text, kind);
}

void CAdvCfgDlg::OSDResult(ULONG, bool succeeded)
{
    if (m_osdPage->endUpload())
        setBatchCfgResult(succeeded);
}

void CAdvCfgDlg::onCfgResult(const QString& text, ULONG kind)
{
    ui->banner->showResult(text, kind != ResultFailed);
}

void CAdvCfgDlg::slotshowWaitDlg()
{
    ui->overlay->show();
    ui->overlay->raise();
}

void CAdvCfgDlg::hideWaitDlg()
{
    ui->overlay->hide();
}

/// The boxes open from the event loop, one after the other. Reads also run in the middle of the owner's work
/// on a batch, which must not wait for the user.
void CAdvCfgDlg::tell(const QList<ReadNotice>& notices)
{
    // Tested before appending: a list with entries means that showNextNotice() is already running
    // or due, and a second timer would open boxes side by side.
    if (m_notices.isEmpty() && !notices.isEmpty())
        QTimer::singleShot(0, this, &CAdvCfgDlg::showNextNotice);
    for (const ReadNotice& notice : notices) {
        if (!m_notices.contains(notice))
            m_notices.append(notice);
    }
}

void CAdvCfgDlg::showNextNotice()
{
    const QPointer<CAdvCfgDlg> alive(this);
    while (!m_notices.isEmpty() && !m_closed) {
        // A copy, since tell() may append while the box is open. The entry leaves the list only
        // after the box has closed, which keeps tell() from starting a second round.
        const ReadNotice notice = m_notices.first();
        if (notice.kind == ReadNotice::Error)
            showMessage(this, CMsgDlg::Error, notice.text, tr("Error"));
        else
            showMessage(this, notice.kind == ReadNotice::Note ? CMsgDlg::Note : CMsgDlg::Warning,
                        notice.text);
        if (!alive)
            return;
        m_notices.removeFirst();
    }
    // Closing the dialog drops the remaining notices. The list has to end empty, or tell() would
    // not start the timer again.
    m_notices.clear();
}

#include "moc_CAdvCfgDlg.cpp"
