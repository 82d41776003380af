#pragma once

#include "KavrixSDK.h"

#include <QWidget>

class CEmbedBtn;
class QComboBox;
class QLineEdit;

/// "Display Style": how all texts of an on-screen display look.
class COsdStyleGroup : public QWidget
{
    Q_OBJECT

public:
    explicit COsdStyleGroup(QWidget* parent = nullptr);

    /// Reports no change. Effect and margin are left out when the device has none.
    void setStyleCfg(const KAVRIX_OSD_CAP_S& capability, const KAVRIX_OSD_CONTENT_STYLE_S& style,
                     bool withEffects);
    /// Writes all but the alignments. A selector without a current item writes 0.
    void getStyleCfg(KAVRIX_OSD_CONTENT_STYLE_S& style) const;

signals:
    void sigStyleChanged();

public slots:
    void onColorBtnClicked();

private:
    void showColor(uint32_t color);

    QComboBox* const m_effect;
    QComboBox* const m_fontSize;
    QLineEdit* const m_colorEdit;
    CEmbedBtn* const m_swatch;
    QComboBox* const m_margin;
    QComboBox* const m_dateFormat;
    QComboBox* const m_timeFormat;
    uint32_t m_color = 0;
};
