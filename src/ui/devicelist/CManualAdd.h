#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"
#include "widgets/DialogEx.h"

#include <memory>

class QButtonGroup;

namespace Ui
{
class CManualAdd;
}

/// Adds devices without a search: one address, a block of addresses, or the rows of a file. Only checks and
/// collects; whoever opened it logs the devices in.
class CManualAdd : public DialogEx
{
    Q_OBJECT

public:
    enum Mode { OneAddress = 0, AddressRange = 1, ImportedFile = 2 };

    explicit CManualAdd(QWidget* parent = nullptr);
    ~CManualAdd() override;

    // For after exec() returned QDialog::Accepted
    QList<CUIDeviceBean> getDevList() const { return m_lstDevice; }
    int getAddMode() const { return m_nAddMode; }
    bool isAddOffline() const;
    void getDevCount(int& devices, int& failed) const;
    /// The rows of the imported file that were refused, and why.
    QList<stAddDevInfo> getImportDevList() const { return m_lstFailed; }
    /// Lists the refused addresses in a new file beside the imported one. The device list doesn't use this:
    /// it writes a fuller report of its own.
    bool exportFailureReport() const;

private slots:
    void slotBtnToggled(int id, bool checked);
    void slotOkBtn();
    void slotCancelBtn();
    void slotStartChanged(const QString& a, const QString& b, const QString& c, const QString& d);
    void slotFileBtnClicked();
    void slotExportBtnClicked();

private:
    QString takeInput();
    QString takeAddress();
    QString takeRange();
    QString takeFile(const QString& path);
    QString findError(const QString& ip) const;
    CUIDeviceBean makeDevice(const QString& ip) const;
    void forgetFile();
    void loadExportPath();
    void saveExportPath(const QString& file);

    std::unique_ptr<Ui::CManualAdd> ui;
    QButtonGroup* m_pModeGroup;
    QString m_strExportPath; ///< the folder where the file dialogs start
    QList<CUIDeviceBean> m_lstDevice;
    QList<stAddDevInfo> m_lstFailed;
    int m_nAddMode = OneAddress;
    bool m_bUpgradeTemplate = false;
};
