#pragma once

#include "CBasicPage.h"
#include "KavrixSDK.h"

/// The page of a device's two DNS servers.
class CDNSCfgWgt : public CBasicPage
{
    Q_OBJECT
public:
    explicit CDNSCfgWgt(QWidget* parent = nullptr);

    bool enterPage() override { return showDNSCfg(); }
    bool showDNSCfg();
    /// The device's record with both servers replaced. False after telling the user what is wrong.
    bool getDNSCfg(KAVRIX_DNS_CFG_S& out);

private:
    void load(CDeviceReads& reads) override;

    IpWidget* m_preferred;
    IpWidget* m_alternate;
    KAVRIX_DNS_CFG_S m_record{};
    bool m_read = false;
};
