#pragma once

#include "CBasicPage.h"
#include "KavrixSDK.h"

/// The page of a device's HTTP and HTTPS ports.
class CPotrCfgWgt : public CBasicPage
{
    Q_OBJECT
public:
    explicit CPotrCfgWgt(QWidget* parent = nullptr);

    bool enterPage() override { return showPortCfg(); }
    bool showPortCfg();
    /// The device's record with both ports replaced. False after telling the user what is wrong.
    bool getPortCfg(KAVRIX_DEVICE_PORT_S& out);

private:
    void load(CDeviceReads& reads) override;

    CVTLineEdit* m_https;
    CVTLineEdit* m_http;
    KAVRIX_DEVICE_PORT_S m_record{};
    bool m_read = false;
};
