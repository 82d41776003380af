#pragma once

#include "CBasicPage.h"

/// The page of how a device authenticates ONVIF clients.
class CONVIFCfgWgt : public CBasicPage
{
    Q_OBJECT
public:
    explicit CONVIFCfgWgt(QWidget* parent = nullptr);

    bool enterPage() override { return showOnvifCfg(); }
    bool showOnvifCfg();
    /// 0 for standard and 1 for compatible authentication.
    int getOnvifCfg() const;

private:
    void load(CDeviceReads& reads) override;
    void slotButtonToggled(bool compatible);

    QRadioButton* m_standard;
    QRadioButton* m_compatible;
    bool m_read = false;
};
