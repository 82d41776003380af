#include "CCustomUgdForm.h"

#include "CCustomUgdRows.h"
#include "CDeviceUpgrade.h"
#include "CUgdOnlineDlg.h"
#include "ExportUgdReoprt.h"
#include "KavrixSDK.h"
#include "base/CVTLogThread.h"
#include "device/LoginHelpers.h"
#include "upgrade/UpgradeTarget.h"
#include "upgradetables/CCustomUgdTableView.h"
#include "upgradetables/ToolButton.h"
#include "widgets/CWrapLayout.h"
#include "widgets/DialogPtr.h"
#include "widgets/Messages.h"
#include "widgets/SearchEditBox.h"
#include "widgets/WaitWidget.h"
#include "widgets/WidgetHelpers.h"

#include <QBoxLayout>
#include <QLabel>
#include <QMenu>
#include <QPushButton>
#include <QSizeGrip>

#include <algorithm>

namespace
{

bool canBeUpgraded(const CUIDeviceBean& dev)
{
    return dev.m_lDevType != DT_ENCODER_501 && dev.m_lDevType != DT_RPX_861;
}

} // namespace

CCustomUgdForm::CCustomUgdForm(QWidget* parent)
    : QWidget(parent), m_counts(new QLabel), m_pWaitWidget(new WaitWidget(false, true, false, false)),
      m_pOnlineDlg(new CUgdOnlineDlg(this))
{
    setObjectName("CCustomUgdForm");
    setAttribute(Qt::WA_StyledBackground);
    auto* view = new CCustomUgdTableView;
    view->setObjectName("tableView");
    m_rows = new CCustomUgdRows(view);
    m_counts->setObjectName("labDevNum");
    m_counts->setProperty("caption", true);

    auto* grip = new QSizeGrip(this);
    grip->setFixedSize(10, 10);
    auto* content = new QVBoxLayout;
    content->setContentsMargins(10, 10, 10, 0);
    content->setSpacing(8);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(content, 1);
    layout->addWidget(grip, 0, Qt::AlignRight);
    content->addLayout(makeToolbar());
    content->addWidget(m_counts);
    content->addWidget(view, 1);
    showCounts();

    m_pWaitWidget->setParentWidget(this);
    // The overlay handles events while it shows a percentage, so it must not do that inside the sender.
    connect(this, &CCustomUgdForm::sigWaitingProgress, m_pWaitWidget, &WaitWidget::slotProgress,
            Qt::QueuedConnection);
}

QLayout* CCustomUgdForm::makeToolbar()
{
    QPushButton* check = makeToolButton(tr("Check for Updates"), "CheckDwdBtn", "upgradecheck_inactive",
                                        "upgradecheck_active");
    auto* menu = new QMenu(this);
    menu->setWindowFlag(Qt::NoDropShadowWindowHint);
    menu->setToolTipsVisible(true);
    menu->addAction(tr("Check for Updates"), this, &CCustomUgdForm::slotUpgradeDetection);
    menu->addAction(tr("Check and Download"), this, &CCustomUgdForm::slotCheckDownload);
    connect(menu, &QMenu::aboutToShow, menu, [menu, check] { menu->setMinimumWidth(check->width()); });
    check->setMenu(menu);

    QPushButton* devices = makeToolButton(tr("Device Upgrade"), "oOkBtn", "dev_upgrade", "dev_upgrade");
    QPushButton* channels =
        makeToolButton(tr("Channel Upgrade"), "BasicBtn", "chn_upgrade_inactive", "chn_upgrade_active");
    QPushButton* report =
        makeToolButton(tr("Export Upgrade Report"), "BasicBtn", "export_new_inactive", "export_new_active");
    auto* search = new SearchEditBox;
    search->setObjectName("oSearchEdt");
    search->setFixedSize(200, 30);
    connect(devices, &QPushButton::clicked, this, &CCustomUgdForm::slotDeviceUpgrade);
    connect(channels, &QPushButton::clicked, this, &CCustomUgdForm::slotDevChannelUpgrade);
    connect(report, &QPushButton::clicked, this, &CCustomUgdForm::slotExportUgdReport);
    connect(search, &QLineEdit::textChanged, m_rows, &CCustomUgdRows::slotEditChange);

    auto* row = new QHBoxLayout;
    row->setSpacing(8);
    for (QPushButton* button : {check, devices, channels, report})
        row->addWidget(button);
    row->addStretch();
    row->addWidget(search);
    CWrapLayout::wrap(row);
    return row;
}

// Devices

void CCustomUgdForm::setDevList(const QList<CUIDeviceBean>& devices)
{
    const QList<CUIDeviceBean> before = m_rows->devices();
    // Copying ten thousand records takes a noticeable time, so the list is shared where it can be.
    QList<CUIDeviceBean> listed;
    if (std::all_of(devices.cbegin(), devices.cend(), canBeUpgraded))
        listed = devices;
    else
        std::copy_if(devices.cbegin(), devices.cend(), std::back_inserter(listed), canBeUpgraded);
    m_rows->setDevices(listed);
    showCounts();

    CUpgParamCfg param;
    emit sigGetUpParam(param);
    if (!param.m_bAutoCheck)
        return;
    QSet<QString> known;
    for (const CUIDeviceBean& dev : before)
        known.insert(dev.m_strDevKey);
    QList<CUIDeviceBean> toCheck;
    for (const CUIDeviceBean& dev : qAsConst(listed)) {
        if (known.contains(dev.m_strDevKey) || isDevUpgrading(dev))
            continue;
        toCheck.append(dev);
        toCheck.last().m_enDevTask = DEV_TASK_CHECK_UPGRADE;
    }
    if (!toCheck.isEmpty())
        emit sigBatchLoginDev(toCheck, true);
}

void CCustomUgdForm::updateDevStatus(const QList<CUIDeviceBean>& results)
{
    m_rows->takeResults(results);
    showCounts();
}

void CCustomUgdForm::showCounts()
{
    m_counts->setText(tr("Total: %1; Upgrading: %2; Downloading: %3.")
                          .arg(m_rows->devices().size())
                          .arg(m_rows->upgradingCount())
                          .arg(m_rows->downloadingCount()));
    m_counts->setToolTip(m_counts->text());
}

void CCustomUgdForm::dropSelection()
{
    m_rows->clearChecked();
    m_pOnlineDlg->onCloseDialog();
    if (auto* dialog = findChild<CDeviceUpgrade*>())
        dialog->reject();
}

void CCustomUgdForm::loginDev(CUIDeviceBean& dev, bool fetchInfo)
{
    dev.m_lpUserID = loginDevice(dev);
    dev.m_enUpgradeStatus = dev.m_lpUserID ? OPERATE_STATUS_LOGIN_SUCCEED : OPERATE_STATUS_LOGIN_FAILED;
    dev.m_nLoginState = dev.m_lpUserID ? LOGIN_STATE_ONLINE : LOGIN_STATE_FAILED;
    if (!dev.m_lpUserID) {
        LOG_ERROR(QStringLiteral("%1 KAVRIX_Login failed,ErrorCode:%2")
                      .arg(dev.m_strIp, QString::number(KAVRIX_GetLastError())));
        return;
    }
    if (fetchInfo) {
        getDevTypeAndChnNum(dev);
        getDevBasicInfo(dev);
    }
    m_rows->replaceDev(dev);
}

void CCustomUgdForm::logoutDev(CUIDeviceBean& dev)
{
    if (logoutDevice(dev))
        m_rows->replaceDev(dev);
}

// The selection

QList<CUIDeviceBean> CCustomUgdForm::getSelectedDevs()
{
    const QList<CUIDeviceBean> devices = m_rows->checkedDevices();
    if (devices.isEmpty())
        showWarning(this, tr("Please select devices."));
    return devices;
}

bool CCustomUgdForm::checkSelectedDevs(QList<CUIDeviceBean>& devices)
{
    devices = getSelectedDevs();
    if (devices.isEmpty())
        return false;
    if (!std::all_of(devices.cbegin(), devices.cend(), canBeUpgraded)) {
        showMessage(this, CMsgDlg::Error, tr("Unsupported device type."));
        return false;
    }
    return std::none_of(devices.cbegin(), devices.cend(),
                        [this](const CUIDeviceBean& dev) { return isDevBusy(dev); });
}

bool CCustomUgdForm::isDevBusy(const CUIDeviceBean& dev)
{
    if (!isDevUpgrading(dev) && dev.m_enDevTask != DEV_TASK_CHECK_DOWNLOAD)
        return false;
    showMessage(this, CMsgDlg::Note, tr("Please do not operate the device that is upgrading."));
    return true;
}

// Checking and downloading

void CCustomUgdForm::slotUpgradeDetection()
{
    check(DEV_TASK_CHECK_UPGRADE);
}

void CCustomUgdForm::slotCheckDownload()
{
    check(DEV_TASK_CHECK_DOWNLOAD);
}

void CCustomUgdForm::check(int task)
{
    QList<CUIDeviceBean> devices;
    if (!checkSelectedDevs(devices))
        return;
    for (CUIDeviceBean& dev : devices) {
        dev.m_enDevTask = task;
        if (task == DEV_TASK_CHECK_DOWNLOAD)
            setUpgradeTarget(dev, UPGRADE_TARGET_DEVICE);
    }
    emit sigWaitingProgress(1);
    m_pWaitWidget->show();
    m_pWaitWidget->raise();
    emit sigBatchLoginDev(devices, false);
}

void CCustomUgdForm::slotCheckFinished()
{
    m_pWaitWidget->hide();
}

void CCustomUgdForm::askOpenDownPath(const QString& listPath)
{
    m_strDwnListPath = listPath;
    emit sigCheckDwdFinish(listPath);
    const DialogPtr box(new CMsgDlg(tr("Message"),
                                    tr("The upgrade package has been downloaded. Check it now?"),
                                    CMsgDlg::Question, frontWindow(this)));
    box->setBtnText(tr("Check"), tr("Cancel"));
    connect(box.get(), &CMsgDlg::sigDlgRet, this, &CCustomUgdForm::slotOpenDownPath);
    box->exec();
}

void CCustomUgdForm::showDownloadFailure()
{
    emit sigCheckDwdFinish({});
    showWarning(frontWindow(this), tr("Download failed"));
}

void CCustomUgdForm::slotOpenDownPath(qlonglong result)
{
    if (result == CMsgDlg::Ok)
        revealFile(m_strDwnListPath);
}

// Upgrading

void CCustomUgdForm::slotDeviceUpgrade()
{
    QList<CUIDeviceBean> devices;
    if (!checkSelectedDevs(devices))
        return;
    for (CUIDeviceBean& dev : devices)
        setUpgradeTarget(dev, UPGRADE_TARGET_DEVICE);
    openUpgradeDlg(devices, UpgradeFile::DeviceTemplate);
}

void CCustomUgdForm::slotDevChannelUpgrade()
{
    QList<CUIDeviceBean> devices;
    if (!checkSelectedDevs(devices))
        return;
    QList<CUIDeviceBean> recorders;
    for (CUIDeviceBean& dev : devices) {
        dev.m_enDevTask = DEV_TASK_CHANNEL_LIST;
        if (dev.m_lDevType == DT_NVR_101 || dev.m_lDevType == DT_NVR_102)
            recorders.append(dev);
    }
    if (recorders.isEmpty()) {
        showWarning(this, tr("Please select an NVR."));
        return;
    }
    m_pOnlineDlg->setDevList(recorders);
    emit sigUpdateDevChnList(recorders);
    const QPointer<CUgdOnlineDlg> dialog = m_pOnlineDlg;
    if (dialog->exec() == QDialog::Accepted && dialog)
        openUpgradeDlg(dialog->getSelected(), UpgradeFile::ChannelTemplate);
}

void CCustomUgdForm::setChannelMap(const QMap<QStringList, QList<CUIDeviceBean>>& channels)
{
    m_pOnlineDlg->setChannelMap(channels);
}

bool CCustomUgdForm::isChannelDlgVisible() const
{
    return m_pOnlineDlg->isVisible();
}

void CCustomUgdForm::openUpgradeDlg(const QList<CUIDeviceBean>& devices, int templateMode)
{
    QList<CUIDeviceBean> chosen;
    {
        const DialogPtr dialog(new CDeviceUpgrade(devices, this));
        CDeviceUpgrade* const form = dialog.get();
        form->setTemplateMode(templateMode);
        connect(form, &CDeviceUpgrade::sigMaxUpNumChanged, this, &CCustomUgdForm::sigUpParamChanged);
        connect(form, &CDeviceUpgrade::sigLoginDev, this, &CCustomUgdForm::slotLoginUgdDev);
        connect(form, &CDeviceUpgrade::sigCheckDownload, this, &CCustomUgdForm::slotCheckDownload);
        connect(this, &CCustomUgdForm::sigGetUgdCheckInfoFinish, form, &CDeviceUpgrade::slotLoginFinish);
        connect(this, &CCustomUgdForm::sigCheckDwdFinish, form, &CDeviceUpgrade::slotCheckDwnFinish);
        if (form->exec() != QDialog::Accepted || !dialog)
            return;
        chosen = form->getUpgradeDevList();
    }
    // A scheduled task may have started on these devices while the dialog was open. A download is no
    // obstacle: the dialog's own Check and Download may still run.
    for (const CUIDeviceBean& dev : qAsConst(chosen)) {
        const CUIDeviceBean now = m_rows->device(dev.m_lDevId);
        if (now.m_enUpgradeStatus != OPERATE_STATUS_DOWNLOADING && isDevBusy(now))
            return;
    }
    if (!chosen.isEmpty())
        emit sigDeviceUpgrade(chosen);
}

void CCustomUgdForm::slotLoginUgdDev(QList<CUIDeviceBean>& devices)
{
    emit sigBatchLoginDev(devices, false);
}

void CCustomUgdForm::slotExportUgdReport()
{
    const QList<CUIDeviceBean> devices = getSelectedDevs();
    if (devices.isEmpty())
        return;
    const DialogPtr dialog(new ExportUgdReoprt(this));
    dialog->setDevList(devices);
    dialog->exec();
}

#include "moc_CCustomUgdForm.cpp"
