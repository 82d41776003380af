#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

#include <memory>

class CMdfPswdWgt;

namespace Ui
{
class CBasicPswdDlg;
}

/// Asks for a new password and the e-mail address for its recovery. Changes nothing by itself: the opener
/// reads the input after exec() has returned QDialog::Accepted.
class CBasicPswdDlg : public DialogEx
{
    Q_OBJECT

public:
    explicit CBasicPswdDlg(QWidget* parent = nullptr);
    ~CBasicPswdDlg() override;

    /// The input is checked against the first device, which must be logged in.
    void setDevList(QList<CUIDeviceBean>& devices);

    QString getUserName() const;
    QString getOldPassword() const;
    QString getNewPassword() const;
    QString getEmail() const;
    /// CMdfPswdWgt::EmailResult
    int checkEmail();

private slots:
    void slotOkBtn();
    void slotCancelBtn();

private:
    std::unique_ptr<Ui::CBasicPswdDlg> ui;
    CMdfPswdWgt* m_pMdfPswdWgt;
};
