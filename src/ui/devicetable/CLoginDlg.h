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
    /// Fills in the product's default user name and password.
    void setDefaultUserInfo();
    /// Fills in what was last used for a device of this kind.
    void setSavedUserInfo(const CUIDeviceBean& dev);
    /// Gives the entries after exec() has returned QDialog::Accepted. With the address rows hidden, the
    /// address is empty and the port 0.
    void getLoginInfo(stLoginInfo& info) const;

    /// What is wrong with a login that somebody typed; empty when nothing is.
    static QString findError(const stLoginInfo& login, bool withAddress);

private slots:
    void on_oOkBtn_clicked();
    void on_oCancelBtn_clicked();

private:
    std::unique_ptr<Ui::CLoginDlg> ui;
    bool m_bShowIpInput = false;
};
