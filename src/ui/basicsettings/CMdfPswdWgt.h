#pragma once

#include "model/CUIDeviceBean.h"

#include <QWidget>

#include <memory>

namespace Ui
{
class CMdfPswdWgt;
}

/// The fields of the password dialog and the checks of what was typed. A failed check tells the user why.
class CMdfPswdWgt : public QWidget
{
    Q_OBJECT

public:
    enum EmailResult { NoEmail = 0, SameEmail = 1, InvalidEmail = 2, NewEmail = 3 };

    explicit CMdfPswdWgt(QWidget* parent = nullptr);
    ~CMdfPswdWgt() override;

    /// Shows the e-mail address that the first device has.
    void setDevList(QList<CUIDeviceBean>& devices);
    /// The device whose login the input must repeat.
    void setDevice(const CUIDeviceBean& dev);

    bool checkUserInfo();
    bool checkPassword();
    int checkEmail();

    QString getUserName() const;
    QString getOldPassword() const;
    QString getNewPassword() const;
    QString getEmail() const;

private:
    std::unique_ptr<Ui::CMdfPswdWgt> ui;
    CUIDeviceBean m_oDev;
    QString m_strEmail; ///< as the device's address was shown
};
