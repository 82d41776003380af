#pragma once

#include "CBasicPage.h"
#include "KavrixSDK.h"

/// The page of a device's VRP service: its server, and the login that the device gives there.
class CVRPCfgWgt : public CBasicPage
{
    Q_OBJECT
public:
    explicit CVRPCfgWgt(QWidget* parent = nullptr);

    bool enterPage() override { return showVRPCfg(); }
    bool showVRPCfg();
    /// The device's record with the page's fields replaced.
    KAVRIX_VRP_CFG_S getVRPCfg() const;

private:
    void load(CDeviceReads& reads) override;
    void showLoginRows(bool shown);

    QRadioButton* m_on;
    QRadioButton* m_off;
    IpWidget* m_server;
    CVTLineEdit* m_port;
    QRadioButton* m_withLogin;
    QRadioButton* m_withoutLogin;
    CVTLineEdit* m_user;
    CVTLineEdit* m_password;
    KAVRIX_VRP_CFG_S m_record{};
    bool m_read = false;
};
