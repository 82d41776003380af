#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

#include <QVector>

class QLabel;

/// Shows what is known of a device. It keeps the login that it was given with the device and ends it.
class CDevDetailsDlg : public DialogEx
{
    Q_OBJECT

public:
    explicit CDevDetailsDlg(QWidget* parent = nullptr);
    ~CDevDetailsDlg() override;

    /// Asks a device that is logged in for its subnet mask and gateway.
    void setDevInfo(CUIDeviceBean& dev);

private:
    CUIDeviceBean m_oDevInfo;
    QVector<QLabel*> m_values;
};
