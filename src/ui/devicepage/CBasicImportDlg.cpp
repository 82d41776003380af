#include "CBasicImportDlg.h"

#include "base/CCustomizedProduct.h"
#include "base/Common.h"
#include "ui_CBasicImportDlg.h"
#include "widgets/CImportBtn.h"
#include "widgets/Messages.h"
#include "widgets/TextRoom.h"
#include "widgets/TipInfo.h"
#include "widgets/WaitWidget.h"
#include "widgets/WidgetHelpers.h"

#include <QFileDialog>
#include <QTextStream>

namespace
{

const QString ExportPathKey = QStringLiteral("DevInfoExportPath");

struct FileKind {
    const char* prefix;
    const char* exportCaption;
    const char* importCaption;
};

FileKind fileKind(ULONG type)
{
    static const FileKind kinds[] = {
        {"", "", ""},
        {"DeviceName_info_", QT_TRANSLATE_NOOP("CBasicImportDlg", "Export Device Name Config"),
         QT_TRANSLATE_NOOP("CBasicImportDlg", "Import Device Name ")},
        {"OSD_info_", QT_TRANSLATE_NOOP("CBasicImportDlg", "Export OSD Config"),
         QT_TRANSLATE_NOOP("CBasicImportDlg", "Import Device OSD")},
        {"Server_info_", QT_TRANSLATE_NOOP("CBasicImportDlg", "Export Server Config"),
         QT_TRANSLATE_NOOP("CBasicImportDlg", "Import Server Config")},
        {"Server_info_", QT_TRANSLATE_NOOP("CBasicImportDlg", "Export Server Config"),
         QT_TRANSLATE_NOOP("CBasicImportDlg", "Import Server Config")},
        {"ModifyIP_info_", QT_TRANSLATE_NOOP("CBasicImportDlg", "Export Device IP"),
         QT_TRANSLATE_NOOP("CBasicImportDlg", "Import Device IP")},
    };
    return kinds[type <= CBasicImportDlg::IpChanges ? type : 0];
}

int fieldCount(const QString& line)
{
    return line.count(',') + 1;
}

} // namespace

CBasicImportDlg::CBasicImportDlg(QWidget* parent)
    : DialogEx(parent), ui(std::make_unique<Ui::CBasicImportDlg>()),
      m_pWaitWidget(new WaitWidget(false, false, true, false))
{
    ui->setupUi(this);
    setModal(true);
    setResizable(false);
    ui->oTypeLbl->setContentsMargins(0, 0, 8, 0); // its longest text is wider than the column
    m_pWaitWidget->setParentWidget(this);
    m_pImportBtn = new CImportBtn(ui->lineEdit);
    m_pImportBtn->setObjectName("BasicBtn");
    m_pImportBtn->setFocusPolicy(Qt::StrongFocus); // the only way to a file
    setTabOrder(ui->oExportTmpBtn, m_pImportBtn);
    setTabOrder(m_pImportBtn, ui->oOkBtn);

    connect(ui->oCancelBtn, &QPushButton::clicked, this, &CBasicImportDlg::slotCancelBtn);
    connect(ui->oOkBtn, &QPushButton::clicked, this, &CBasicImportDlg::slotOkBtn);
    connect(ui->oExportTmpBtn, &QPushButton::clicked, this, &CBasicImportDlg::slotExportTmpBtn);
    connect(m_pImportBtn, &QPushButton::clicked, this, &CBasicImportDlg::slotImportPathBtn);
}

CBasicImportDlg::~CBasicImportDlg() = default;

void CBasicImportDlg::setImportType(ULONG type)
{
    m_nImportType = type;
    m_strImportFile.clear();
    m_nSuccessNum = 0;
    m_nFailNum = 0;
    ui->oTypeCmb->clear();
    ui->lineEdit->clear();

    switch (type) {
    case DeviceNames:
        setWindowTitle(tr("Device Name"));
        break;
    case OsdSettings:
        setWindowTitle(QStringLiteral("OSD"));
        break;
    case IntelligentServer:
        setWindowTitle(tr("Intelligent Server"));
        ui->oTypeLbl->setText(tr("Platform Communication Type"));
        ui->oTypeCmb->addItem(CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized ? "KR-V2" : "KRT",
                              0);
        ui->oTypeCmb->addItem(QStringLiteral("GA/T1400"), 1);
        break;
    case ManagementServer:
        setWindowTitle(tr("Management Server"));
        ui->oTypeLbl->setText(tr("Protocol"));
        ui->oTypeCmb->addItem(QStringLiteral("GB/T28181"), 2);
        ui->oTypeCmb->addItem(QStringLiteral("ORMIX"), 3);
        break;
    case IpChanges:
        setWindowTitle(tr("Modify IP"));
        break;
    default:
        break;
    }
    const bool hasProtocol = ui->oTypeCmb->count() > 0;
    ui->frame->setVisible(hasProtocol);
    ui->oTypeLbl->setVisible(hasProtocol);
    widenLabels({ui->oTypeLbl});
    // The dialog is used again and again, and would keep the focus where it was left.
    if (hasProtocol)
        ui->oTypeCmb->setFocus();
    else
        ui->oExportTmpBtn->setFocus();
}

int CBasicImportDlg::getProtocolType() const
{
    return ui->oTypeCmb->currentData().toInt();
}

void CBasicImportDlg::slotCancelBtn()
{
    close();
}

// ---- Files

void CBasicImportDlg::slotExportTmpBtn()
{
    m_bExport = true;
    loadExportPath();
    const FileKind kind = fileKind(m_nImportType);
    const QString path =
        askForCsvFile(this, tr(kind.exportCaption), tr("csv Files(*.csv)"), m_strFileDir, kind.prefix);
    if (path.isEmpty())
        return;
    saveExportPath(path);
    showWaitWidget();
    emit sigUpdateDevList(path, true);
}

void CBasicImportDlg::slotImportPathBtn()
{
    m_bExport = false;
    loadExportPath();
    const FileKind kind = fileKind(m_nImportType);
    const QString path = QFileDialog::getOpenFileName(this, tr(kind.importCaption),
                                                      m_strFileDir + kind.prefix, tr("csv Files(*.csv)"));
    if (path.isEmpty())
        return;
    m_strImportFile = path;
    saveExportPath(path);
    ui->lineEdit->setText(path);
}

void CBasicImportDlg::slotOkBtn()
{
    m_bExport = false;
    if (m_strImportFile.isEmpty()) {
        showWarning(this, tr("Please select import file."));
        return;
    }
    QFile file(m_strImportFile);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text)) {
        showWarning(this, tr("Failed to open the file."));
        return;
    }
    QTextStream stream(&file);
    const QString firstLine = stream.readLine();
    const QString secondLine = stream.readLine();
    file.close();
    if (!isUsable(firstLine, secondLine)) {
        showWarning(this, tr("The imported file is invalid. Please export the config and try again."));
        return;
    }
    showWaitWidget();
    emit sigUpdateDevList(m_strImportFile, false);
}

bool CBasicImportDlg::isUsable(const QString& firstLine, const QString& secondLine) const
{
    switch (m_nImportType) {
    case DeviceNames:
        return fieldCount(firstLine) >= 4;
    case OsdSettings:
        return fieldCount(firstLine) >= 66;
    case IntelligentServer:
        if (firstLine.contains("KRT") || firstLine.contains("KR-V2"))
            return fieldCount(secondLine) >= 6;
        return firstLine.contains("GA/T1400") && fieldCount(secondLine) >= 10;
    case ManagementServer:
        if (firstLine.contains("GB/T28181"))
            return fieldCount(secondLine) >= 11;
        return firstLine.contains("ORMIX") && fieldCount(secondLine) >= 5;
    case IpChanges:
        return fieldCount(firstLine) >= 10;
    default:
        return true;
    }
}

void CBasicImportDlg::loadExportPath()
{
    const QString saved = getConfigValue(ExportPathKey).toString();
    m_strFileDir = saved.isEmpty() ? getAppDir() : saved;
}

/// The next file dialog starts where this file is.
void CBasicImportDlg::saveExportPath(const QString& file)
{
    m_strFileDir = file.left(file.lastIndexOf('/') + 1);
    setConfigValue(ExportPathKey, m_strFileDir);
}

// ---- What the owner reports

void CBasicImportDlg::slotExportEndDlg(QString text, ULONG kind)
{
    slotExportEnd();
    TipInfo::getInstance()->showTip(int(kind), text);
}

void CBasicImportDlg::slotExportEnd()
{
    m_pWaitWidget->hide();
}

bool CBasicImportDlg::countsChannels() const
{
    return m_nImportType >= OsdSettings && m_nImportType <= ManagementServer;
}

void CBasicImportDlg::slotSetDevList(QList<CUIDeviceBean>& devices)
{
    m_nChannelNum = 0;
    m_nExpectedNum = 0;
    for (const CUIDeviceBean& dev : qAsConst(devices)) {
        const int channels = countsChannels() ? int(qMax<qint64>(dev.m_lChannelNum, 1)) : 1;
        m_nExpectedNum += channels;
        m_nChannelNum = m_nChannelNum ? qMin(m_nChannelNum, channels) : channels;
    }
}

void CBasicImportDlg::slotImportResult(OPERATE_STATUS_E status, qint32 count)
{
    if (m_bExport)
        return;
    const auto success =
        m_nImportType == IpChanges ? OPERATE_STATUS_MODIFY_SUCCEED : OPERATE_STATUS_IMPORT_SUCCEED;
    if (status == success)
        ++m_nSuccessNum;
    else if (!countsChannels())
        ++m_nFailNum;
    else if (status == OPERATE_STATUS_IMPORT_FAILED)
        m_nFailNum += count;
    else
        m_nFailNum += qMax(count, m_nChannelNum);
    if (m_nSuccessNum + m_nFailNum < m_nExpectedNum)
        return;

    const QString summary = countsChannels() ? tr("Completed. %1 channel(s) succeeded, %2 channel(s) failed.")
                                             : tr("Completed. %1 device(s) succeeded, %2 device(s) failed.");
    // The list may just have said that it can't store the changes.
    TipInfo::getInstance()->addTip(m_nFailNum > 0 ? TipInfo::Error : TipInfo::Success,
                                   summary.arg(QString::number(m_nSuccessNum), QString::number(m_nFailNum)));
    m_pWaitWidget->hide();
    close();
    m_nSuccessNum = 0;
    m_nFailNum = 0;
}

void CBasicImportDlg::showWaitWidget()
{
    m_pWaitWidget->show();
    m_pWaitWidget->raise();
}

#include "moc_CBasicImportDlg.cpp"
