#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

#include <memory>

class CImportBtn;
class WaitWidget;

namespace Ui
{
class CBasicImportDlg;
}

/// Where the user exports settings of devices into a file and imports them again. The page that owns the
/// dialog does the work: it gets the file and the direction, and reports back while the dialog waits under an
/// overlay.
class CBasicImportDlg : public DialogEx
{
    Q_OBJECT

public:
    enum ImportType {
        DeviceNames = 1,
        OsdSettings = 2,
        IntelligentServer = 3,
        ManagementServer = 4,
        IpChanges = 5
    };

    explicit CBasicImportDlg(QWidget* parent = nullptr);
    ~CBasicImportDlg() override;

    /// Makes the dialog ready for a kind of file.
    void setImportType(ULONG type);
    /// 0 KRT, 1 GA/T1400, 2 GB/T28181, 3 ORMIX; 0 also for files without a protocol.
    int getProtocolType() const;

signals:
    void sigUpdateDevList(QString path, bool isExport);

public slots:
    /// The export has ended: a text for the toast and its kind.
    void slotExportEndDlg(QString text, ULONG kind);
    /// Takes the overlay away after an export whose end the owner has reported itself.
    void slotExportEnd();
    /// The devices that take part in an import.
    void slotSetDevList(QList<CUIDeviceBean>& devices);
    /// So many devices or channels have ended like this. The last result closes the dialog.
    void slotImportResult(OPERATE_STATUS_E status, qint32 count);

private slots:
    void slotCancelBtn();
    void slotOkBtn();
    void slotExportTmpBtn();
    void slotImportPathBtn();

private:
    bool countsChannels() const;
    bool isUsable(const QString& firstLine, const QString& secondLine) const;
    void showWaitWidget();
    void loadExportPath();
    void saveExportPath(const QString& file);

    std::unique_ptr<Ui::CBasicImportDlg> ui;
    WaitWidget* m_pWaitWidget;
    CImportBtn* m_pImportBtn;
    QString m_strFileDir; ///< ends in "/"
    QString m_strImportFile;
    ULONG m_nImportType = 0;
    int m_nExpectedNum = 0; ///< results that end an import
    int m_nSuccessNum = 0;
    int m_nFailNum = 0;
    int m_nChannelNum = 1; ///< results that a device counts for, at least, when it fails as a whole
    bool m_bExport = true; ///< the last action was an export: import results are ignored
};
