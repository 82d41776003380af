#include "CDisplayCommands.h"

#include "CKVMCfgDlg.h"
#include "configure/DisplayControl.h"
#include "devicepage/CPageOverlay.h"
#include "devicepage/CRowCommands.h"
#include "widgets/Messages.h"

CDisplayCommands::CDisplayCommands(QWidget* page, const CBatchRunner& runner, CCfgCenterThread* engine,
                                   CPageOverlay& overlay, CRowCommands& rowCommands)
    : m_page(page), m_overlay(overlay), m_rowCommands(rowCommands), m_batch(runner, engine)
{
    connect(&m_batch, &CDisplayBatch::sigFinished, this, &CDisplayCommands::slotAduMdfCfg);
}

CDisplayCommands::~CDisplayCommands()
{
    delete m_pKVMCfgDlg;
}

void CDisplayCommands::open(const QList<CUIDeviceBean>& listedDevices)
{
    QList<CUIDeviceBean> devices;
    for (const CUIDeviceBean& listed : listedDevices) {
        if (!isDisplayControl(listed.m_lDevType))
            continue;
        if (m_rowCommands.checkDevUpgrading(listed))
            return;
        CUIDeviceBean dev = listed;
        dev.m_nXWCfgAction = DISPLAY_REFRESH;
        dev.m_bSupportKvm = dev.m_bSupportMngSvc = dev.m_bMngSvcEnabled = dev.m_bKvmEnabled = false;
        devices.append(dev);
    }
    if (devices.isEmpty())
        return showWarning(m_page, tr("Please add a display control device."));
    m_overlay.show(false, false);
    m_batch.start(devices);
}

void CDisplayCommands::slotAduMdfCfg(const QList<CUIDeviceBean>& answers)
{
    if (m_pKVMCfgDlg)
        return emit m_pKVMCfgDlg->sigXWUpProgress(100);

    m_pKVMCfgDlg = new CKVMCfgDlg(m_page);
    connect(m_pKVMCfgDlg, &CKVMCfgDlg::sigSetAduCfgInfo, &m_batch, &CDisplayBatch::start);
    connect(&m_batch, &CDisplayBatch::sigAnswer, m_pKVMCfgDlg, &CKVMCfgDlg::updateRow);
    connect(m_pKVMCfgDlg, &QDialog::finished, this, &CDisplayCommands::stop);
    QList<stKVMCfgRow> rows;
    for (const CUIDeviceBean& dev : answers)
        rows.append(stKVMCfgRow::of(dev));
    m_pKVMCfgDlg->setDevList(rows);
    m_overlay.hide();
    m_pKVMCfgDlg->setModal(true);
    m_pKVMCfgDlg->show();
}

void CDisplayCommands::stop()
{
    m_batch.stop();
    if (CKVMCfgDlg* dialog = std::exchange(m_pKVMCfgDlg, nullptr)) {
        dialog->disconnect(&m_batch);
        dialog->hide();
        dialog->deleteLater();
    }
}

#include "moc_CDisplayCommands.cpp"
