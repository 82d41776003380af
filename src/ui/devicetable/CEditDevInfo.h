#pragma once

#include "model/Records.h"
#include "widgets/DialogEx.h"

#include <memory>

namespace Ui
{
class CEditDevInfo;
}

/// Asks for the user name and password of devices, and for an address and port if wanted.
class CEditDevInfo : public DialogEx
{
    Q_OBJECT

public:
    explicit CEditDevInfo(bool showIpInput, QWidget* parent = nullptr);
    ~CEditDevInfo() override;

    void setIpInputVisible(bool visible);
    void setUserInfo(const QString& userName, const QString& password);
    /// Gives the entries after exec() has returned QDialog::Accepted. With the address rows hidden, the
    /// address is empty and the port 80.
    void getDevInfo(stLoginInfo& info) const;

private slots:
    void slotOkBtn();
    void slotCancelBtn();

private:
    std::unique_ptr<Ui::CEditDevInfo> ui;
    bool m_bShowIpInput;
};
