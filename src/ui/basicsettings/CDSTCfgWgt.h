#pragma once

#include "CBasicPage.h"
#include "KavrixSDK.h"

#include <optional>

/// The page of a device's daylight-saving rule.
class CDSTCfgWgt : public CBasicPage
{
    Q_OBJECT
public:
    explicit CDSTCfgWgt(QWidget* parent = nullptr);

    bool enterPage() override;
    /// The rule on show, in a record of zeros. A box without a choice gives 0.
    KAVRIX_DST_CFG_S getPageCfg() const;
    /// The rule that the device has now; nothing when it doesn't tell.
    std::optional<KAVRIX_DST_CFG_S> readDevDstCfg();

private:
    /// The boxes of one change of clocks.
    struct Change {
        QComboBox* month;
        QComboBox* week;
        QComboBox* weekday;
        QComboBox* hour;
    };

    void load(CDeviceReads& reads) override;
    Change addChange(const QString& label, const QByteArray& name);
    std::optional<KAVRIX_DST_CFG_S> readDstCfg(CDeviceReads& reads);
    void showDstCfg(const KAVRIX_DST_CFG_S& rule);

    QRadioButton* m_on;
    QRadioButton* m_off;
    Change m_start;
    Change m_end;
    QComboBox* m_bias;
    bool m_read = false; ///< the controls hold a rule of the device
};
