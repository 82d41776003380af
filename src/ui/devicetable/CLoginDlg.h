#pragma once

#include "model/Records.h"
#include "widgets/DialogEx.h"

#include <memory>

namespace Ui
{
class CLoginDlg;
}
class CUIDeviceBean;

/// Asks for the user name and password to log devices in with, and for an address and port if wanted.
class CLoginDlg : public DialogEx
{
    Q_OBJECT

public:
    /// Any mode but 0 shows a hint below the rows.
    explicit CLoginDlg(int mode, QWidget* parent = nullptr);
    ~CLoginDlg() override;

    void setIpInputVisible(bool visible);
    /// Fills in what the product starts with.
    void setDefaultUserInfo();
    /// Fills in what was last used for a device of this kind.
    void setSavedUserInfo(const CUIDeviceBean& dev);
    /// For after exec() returned QDialog::Accepted. Without the address rows: no address, port 0.
    void getLoginInfo(stLoginInfo& info) const;

private slots:
    void on_oOkBtn_clicked();
    void on_oCancelBtn_clicked();

private:
    /// What is wrong with the input; empty when nothing is.
    QString findError() const;

    std::unique_ptr<Ui::CLoginDlg> ui;
    bool m_bShowIpInput = false;
};
