#include "CMtnmaintainDlg.h"

#include "CPasswordDlg.h"
#include "base/Common.h"
#include "ui_CMtnmaintainDlg.h"
#include "widgets/CImportBtn.h"
#include "widgets/Messages.h"

#include <QFileDialog>

namespace
{

const QString DiagnosisKey = QStringLiteral("DiagnosisInfoStoragePath");
const QString ImportKey = QStringLiteral("ImportConfigPath");
const QString ExportKey = QStringLiteral("ExportConfigPath");

/// With its "/"; empty for a bare file name.
QString folderOf(const QString& path)
{
    return path.left(path.lastIndexOf('/') + 1);
}

bool isPlainConfig(const QString& path)
{
    return path.contains(QLatin1String(".tgz")) || path.contains(QLatin1String(".xml"));
}

} // namespace

CMtnmaintainDlg::CMtnmaintainDlg(QWidget* parent, const QString& exportCfgPath, const QString& importCfgPath,
                                 const QString& diagnosisPath)
    : DialogEx(parent), ui(std::make_unique<Ui::CMtnmaintainDlg>()), m_pPasswordDlg(new CPasswordDlg(this))
{
    ui->setupUi(this);
    setResizable(false);
    loadPathCfg();
    if (m_strDiagnosisPath.isEmpty())
        m_strDiagnosisPath = diagnosisPath;
    if (m_strExportCfgPath.isEmpty())
        m_strExportCfgPath = exportCfgPath;
    if (m_strImportCfgPath.isEmpty())
        m_strImportCfgPath = importCfgPath;
    ui->oExportPathEdit->setText(m_strDiagnosisPath);
    ui->oExportCfgEdit->setText(m_strExportCfgPath);

    for (QLabel* label : {ui->label_2, ui->allCfgFileLabel_2, ui->allCfgFileLabel_3})
        label->setToolTip(label->text());
    for (QPushButton* button : {ui->oExportDiagInfoBtn, ui->oImportCfgBtn, ui->oExportCfgBtn}) {
        button->setToolTip(button->text());
        button->setObjectName("BasicBtn");
        button->setAutoDefault(false); // Enter pressed too early must not start anything
    }

    QPushButton* last = nullptr;
    const auto addBrowseBtn = [&](QLineEdit* edit, QPushButton* next, void (CMtnmaintainDlg::*choose)()) {
        auto* button = new CImportBtn(edit);
        button->setObjectName("BasicBtn");
        button->setFocusPolicy(Qt::StrongFocus); // the only way to another path
        button->setAutoDefault(false);
        setTabOrder(last, button);
        setTabOrder(button, next);
        last = next;
        connect(button, &QPushButton::clicked, this, choose);
    };
    addBrowseBtn(ui->oExportPathEdit, ui->oExportDiagInfoBtn, &CMtnmaintainDlg::on_m_pFileBtn1_clicked);
    addBrowseBtn(ui->oImportCfgEdit, ui->oImportCfgBtn, &CMtnmaintainDlg::on_m_pFileBtn2_clicked);
    addBrowseBtn(ui->oExportCfgEdit, ui->oExportCfgBtn, &CMtnmaintainDlg::on_m_pFileBtn3_clicked);
}

CMtnmaintainDlg::~CMtnmaintainDlg() = default;

void CMtnmaintainDlg::setDevInfo(const CUIDeviceBean& dev)
{
    m_oDevInfo = dev;
}

stMtnParam CMtnmaintainDlg::getMtnInfo() const
{
    return m_stMtnParam;
}

// ---- Paths

void CMtnmaintainDlg::loadPathCfg()
{
    m_strDiagnosisPath = getConfigValue(DiagnosisKey).toString();
    m_strExportCfgPath = getConfigValue(ExportKey).toString();
    m_strImportCfgPath = getConfigValue(ImportKey).toString();
    if (!QFileInfo::exists(m_strImportCfgPath))
        m_strImportCfgPath = folderOf(m_strImportCfgPath);
    ui->oImportCfgEdit->setText(m_strImportCfgPath);
}

void CMtnmaintainDlg::saveDiagnosisPath()
{
    setConfigValue(DiagnosisKey, m_strDiagnosisPath);
}

void CMtnmaintainDlg::saveImportPath()
{
    setConfigValue(ImportKey, m_strImportCfgPath);
}

void CMtnmaintainDlg::saveExportPath()
{
    setConfigValue(ExportKey, m_strExportCfgPath);
}

void CMtnmaintainDlg::on_m_pFileBtn1_clicked()
{
    const QString folder =
        QFileDialog::getExistingDirectory(this, tr("Export Diagnosis Info"), m_strDiagnosisPath);
    if (folder.isEmpty())
        return;
    m_strDiagnosisPath = folder;
    saveDiagnosisPath();
    ui->oExportPathEdit->setText(folder);
}

void CMtnmaintainDlg::on_m_pFileBtn2_clicked()
{
    const bool isFrontEndDev = isFrontEnd(m_oDevInfo.m_lDevType);
    if (m_strImportCfgPath.contains(QLatin1String(isFrontEndDev ? ".tgz" : ".xml")))
        m_strImportCfgPath = folderOf(m_strImportCfgPath);
    const QString path = QFileDialog::getOpenFileName(
        this, tr("Select Configuration File"), m_strImportCfgPath,
        isFrontEndDev ? tr("Configuration Files (*.tgz *_config*);; All Files (*.*)")
                      : tr("xml Files(*.xml)"));
    if (path.isEmpty())
        return;
    m_strImportCfgPath = path;
    saveImportPath();
    m_strImportCfgPath = folderOf(path);
    ui->oImportCfgEdit->setText(path);
}

void CMtnmaintainDlg::on_m_pFileBtn3_clicked()
{
    const QString folder =
        QFileDialog::getExistingDirectory(this, tr("Export Device Config"), m_strExportCfgPath);
    if (folder.isEmpty())
        return;
    m_strExportCfgPath = folder;
    saveExportPath();
    ui->oExportCfgEdit->setText(folder);
}

// ---- Choices

void CMtnmaintainDlg::on_oExportDiagInfoBtn_clicked()
{
    const QString path = ui->oExportPathEdit->text();
    if (path.isEmpty()) {
        showWarning(this, tr("Please select a path first."));
        return;
    }
    m_stMtnParam.m_strPath = path;
    m_stMtnParam.m_nMtnType = stMtnParam::ExportDiagnosis;
    m_stMtnParam.m_bEncrypted = false;
    accept();
}

void CMtnmaintainDlg::on_oImportCfgBtn_clicked()
{
    const QString path = ui->oImportCfgEdit->text();
    if (!allowsConfig(path, tr("Please select the configuration file.")))
        return;
    const bool encrypted = !isPlainConfig(path);
    if (encrypted && !askPassword(tr("Decrypt File")))
        return;
    m_stMtnParam.m_strPath = path;
    if (!confirm(this, tr("This operation will cause the device to restart. Continue?")))
        return;
    m_stMtnParam.m_nMtnType = stMtnParam::ImportConfig;
    m_stMtnParam.m_bEncrypted = encrypted;
    accept();
}

void CMtnmaintainDlg::on_oExportCfgBtn_clicked()
{
    const QString path = ui->oExportCfgEdit->text();
    if (!allowsConfig(path, tr("Please select a path first.")))
        return;
    const bool encrypted = isFrontEnd(m_oDevInfo.m_lDevType);
    if (encrypted && !askPassword(tr("Encrypt File")))
        return;
    m_stMtnParam.m_strPath = path;
    m_stMtnParam.m_nMtnType = stMtnParam::ExportConfig;
    m_stMtnParam.m_bEncrypted = encrypted;
    accept();
}

/// Whether the device has configuration files and a path is there; tells the user when not.
bool CMtnmaintainDlg::allowsConfig(const QString& path, const QString& hint)
{
    if (m_oDevInfo.m_lDevType == DT_INDOOR_STATION_6)
        showMessage(this, CMsgDlg::Error, tr("Unsupported device type."));
    else if (path.isEmpty())
        showWarning(this, hint);
    else
        return true;
    return false;
}

bool CMtnmaintainDlg::askPassword(const QString& title)
{
    m_pPasswordDlg->setWindowTitle(title);
    if (m_pPasswordDlg->exec() != QDialog::Accepted)
        return false;
    m_stMtnParam.m_strPassword = m_pPasswordDlg->getPassword();
    return true;
}

#include "moc_CMtnmaintainDlg.cpp"
