#include "CFileCommands.h"

#include "CBasicImportDlg.h"
#include "CRowCommands.h"
#include "widgets/Messages.h"

CFileCommands::CFileCommands(QWidget* page, CBatchRunner& batches, CCfgCenterThread* engine,
                             CRowCommands& rowCommands, Devices checkedDevices)
    : m_page(page), m_rowCommands(rowCommands), m_checkedDevices(std::move(checkedDevices)),
      m_files(batches, engine)
{
}

CFileCommands::~CFileCommands()
{
    delete m_pImportDlg;
}

/// Empty when the devices can have a file of this kind.
QString CFileCommands::refusalOf(CSettingsFiles::Kind kind, const QList<CUIDeviceBean>& devices)
{
    const bool isOsd = kind == CSettingsFiles::OsdSettings;
    const bool isServer = !isOsd && kind != CSettingsFiles::DeviceNames;
    const QString notAlike = tr("Please select IPC or EC devices of the same model.");
    const CUIDeviceBean& first = devices.first();
    if (isOsd && !isFrontEnd(first.m_lDevType) && first.m_lDevType != DT_DISPLAY_ENCODER_301)
        return notAlike;
    for (const CUIDeviceBean& dev : devices) {
        const qint64 type = dev.m_lDevType;
        if (isServer && !isFrontEnd(type))
            return tr("This operation only applies to IPC.");
        if (!isFrontEnd(type) && !isRecorder(type) && type != DT_DISPLAY_ENCODER_301)
            return tr("This operation only applies to IPC,NVR or EC.");
        if (isOsd && dev.m_strModel != first.m_strModel)
            return notAlike;
    }
    return {};
}

void CFileCommands::openSettingsFileDlg(CSettingsFiles::Kind kind)
{
    const QList<CUIDeviceBean> devices = m_checkedDevices();
    if (!m_rowCommands.canStart(devices))
        return;
    const QString refusal = refusalOf(kind, devices);
    if (!refusal.isEmpty())
        return showWarning(m_page, refusal);

    m_nCfgType = kind;
    if (!m_pImportDlg)
        makeDialog();
    m_pImportDlg->setImportType(kind);
    m_pImportDlg->show();
    m_pImportDlg->activateWindow();
}

void CFileCommands::makeDialog()
{
    m_pImportDlg = new CBasicImportDlg(m_page);
    connect(m_pImportDlg, &CBasicImportDlg::sigUpdateDevList, this, &CFileCommands::slotGetDevList);
    connect(&m_files, &CSettingsFiles::sigExportEnd, m_pImportDlg, &CBasicImportDlg::slotExportEndDlg);
    connect(&m_files, &CSettingsFiles::sigSetDevList, m_pImportDlg, &CBasicImportDlg::slotSetDevList);
    connect(&m_files, &CSettingsFiles::sigImportResult, m_pImportDlg, &CBasicImportDlg::slotImportResult);
}

void CFileCommands::slotGetDevList(const QString& path, bool isExport)
{
    const int protocol = m_pImportDlg ? m_pImportDlg->getProtocolType() : 0;
    m_files.start({m_nCfgType, isExport, path, ServerFile::Protocol(protocol), m_withStatus},
                  m_checkedDevices());
}

void CFileCommands::stop()
{
    m_files.stop();
    if (!m_pImportDlg)
        return;
    // The dialog may be waiting for a file dialog of its own, so it is deleted only after that.
    m_files.disconnect(m_pImportDlg);
    m_pImportDlg->disconnect(this);
    m_pImportDlg->hide();
    std::exchange(m_pImportDlg, nullptr)->deleteLater();
}

#include "moc_CFileCommands.cpp"
