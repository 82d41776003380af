#pragma once

#include "CBasicPage.h"

/// The page of a device's name. It shows the name that the list knows and asks the device nothing.
class CNameCfgWgt : public CBasicPage
{
    Q_OBJECT
public:
    explicit CNameCfgWgt(QWidget* parent = nullptr);

    bool enterPage() override { return true; }
    /// As typed.
    QString getDevName() const;
    void resetDevName();

private:
    void load(CDeviceReads&) override { resetDevName(); }

    CVTLineEdit* m_name;
};
