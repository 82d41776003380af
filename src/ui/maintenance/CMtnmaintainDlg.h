#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"
#include "widgets/DialogEx.h"

#include <memory>

class CPasswordDlg;

namespace Ui
{
class CMtnmaintainDlg;
}

/// Lets the user choose what to do for the maintenance of devices: export their diagnosis information, import
/// or export their configuration. Does none of it: the opener reads the choice after exec() has returned
/// QDialog::Accepted.
class CMtnmaintainDlg : public DialogEx
{
    Q_OBJECT

public:
    /// The given paths are the defaults; paths that the user has chosen before take their place.
    CMtnmaintainDlg(QWidget* parent, const QString& exportCfgPath, const QString& importCfgPath,
                    const QString& diagnosisPath);
    ~CMtnmaintainDlg() override;

    /// The device whose type decides what is possible.
    void setDevInfo(const CUIDeviceBean& dev);
    stMtnParam getMtnInfo() const;

private slots:
    void on_oExportDiagInfoBtn_clicked();
    void on_oImportCfgBtn_clicked();
    void on_oExportCfgBtn_clicked();

private:
    // The buttons inside the three path edits.
    void on_m_pFileBtn1_clicked();
    void on_m_pFileBtn2_clicked();
    void on_m_pFileBtn3_clicked();

    void loadPathCfg();
    void saveDiagnosisPath();
    void saveImportPath();
    void saveExportPath();
    bool allowsConfig(const QString& path, const QString& hint);
    bool askPassword(const QString& title);

    std::unique_ptr<Ui::CMtnmaintainDlg> ui;
    CPasswordDlg* m_pPasswordDlg;
    QString m_strExportCfgPath;
    QString m_strImportCfgPath; ///< a file until the next one is chosen, then its folder
    QString m_strDiagnosisPath;
    CUIDeviceBean m_oDevInfo;
    stMtnParam m_stMtnParam;
};
