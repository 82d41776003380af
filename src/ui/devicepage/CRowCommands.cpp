#include "CRowCommands.h"

#include "CPageOverlay.h"
#include "basicsettings/CCloudServeDlg.h"
#include "batch/CPageWorkers.h"
#include "configure/CRemoteCfgThread.h"
#include "device/LoginHelpers.h"
#include "devicetable/CDevDetailsDlg.h"
#include "widgets/DialogPtr.h"
#include "widgets/Messages.h"

#include <QApplication>
#include <QTimer>

CRowCommands::CRowCommands(QWidget* page, CBatchRunner& batches, CPageWorkers& workers, CPageOverlay& overlay)
    : m_page(page), m_batches(batches), m_overlay(overlay)
{
    connect(this, &CRowCommands::sigRemoteCfg, workers.remoteCfg(), &CRemoteCfgThread::devRecoteCfgSlot);
    connect(workers.remoteCfg(), &CRemoteCfgThread::sigOpenFinish, this, &CRowCommands::OnRemoteCfgFinish);
}

bool CRowCommands::checkDevUpgrading(const CUIDeviceBean& dev)
{
    if (!isDevUpgrading(dev))
        return false;
    m_overlay.hide();
    showMessage(m_page, CMsgDlg::Note, tr("Please do not operate the device that is upgrading."));
    return true;
}

bool CRowCommands::canStart(const QList<CUIDeviceBean>& devices, TypeTest supports)
{
    if (devices.isEmpty()) {
        showWarning(m_page, tr("Please select devices."));
        return false;
    }
    for (const CUIDeviceBean& dev : devices) {
        if (checkDevUpgrading(dev))
            return false;
    }
    for (const CUIDeviceBean& dev : devices) {
        if (!supports(dev.m_lDevType)) {
            showMessage(m_page, CMsgDlg::Error, tr("Unsupported device type."));
            return false;
        }
    }
    return true;
}

BatchPtr CRowCommands::runOne(CUIDeviceBean dev, int task,
                              const std::function<void(CUIDeviceBean& dev)>& openDialog, Cover cover)
{
    auto batch = std::make_shared<DeviceBatch>();
    batch->onLogin = [this, openDialog, cover](DeviceBatch&, const CUIDeviceBean& loggedIn) {
        if (cover == UnderOverlay)
            m_overlay.hide();
        QTimer::singleShot(0, this,
                           [openDialog, dev = CUIDeviceBean(loggedIn)]() mutable { openDialog(dev); });
    };
    if (cover == UnderOverlay)
        m_overlay.showFor(batch, false);
    dev.m_enDevTask = task;
    m_batches.start(batch, {dev});
    return batch;
}

void CRowCommands::showDetails(const CUIDeviceBean& dev)
{
    runOne(dev, DEV_TASK_DETAILS, [this](CUIDeviceBean& loggedIn) {
        // The dialog logs the device out.
        m_batches.finish(loggedIn, CBatchRunner::KeepLogin);
        const DialogPtr dialog(new CDevDetailsDlg(m_page));
        dialog->setDevInfo(loggedIn);
        dialog->exec();
    });
}

void CRowCommands::showCloudService(const CUIDeviceBean& dev)
{
    runOne(dev, DEV_TASK_CLOUD_SERVICE, [this](CUIDeviceBean& loggedIn) {
        const DialogPtr dialog(new CCloudServeDlg(m_page));
        dialog->setWindowTitle(tr("Cloud Service (%1) ").arg(loggedIn.m_strIp));
        CUIDeviceBean copy = loggedIn;
        if (dialog->getCloudCfg(copy)) {
            dialog->updateCloudUI();
            dialog->initConnect();
            dialog->exec();
        }
        if (dialog)
            m_batches.finish(loggedIn);
    });
}

void CRowCommands::openWebPage(CUIDeviceBean dev)
{
    QApplication::setOverrideCursor(Qt::BusyCursor);
    emit sigRemoteCfg(dev);
}

void CRowCommands::OnRemoteCfgFinish()
{
    QApplication::restoreOverrideCursor();
}

#include "moc_CRowCommands.cpp"
