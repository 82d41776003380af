#pragma once

#include "KavrixSDK.h"
#include "model/CUIDeviceBean.h"
#include "widgets/CMsgDlg.h"

#include <QPointer>

#include <functional>
#include <memory>

class CWaitDlg;

namespace Ui
{
class CCloudServeDlg;
}

/// How a device is registered with the maker's cloud. Every change is written at once.
/// The dialog works over the login of its opener, who ends it afterwards.
class CCloudServeDlg : public DialogEx
{
    Q_OBJECT

public:
    explicit CCloudServeDlg(QWidget* parent = nullptr);
    ~CCloudServeDlg() override;

    /// False when there is nothing to show; the user knows why.
    bool getCloudCfg(CUIDeviceBean& dev);
    void updateCloudUI();
    /// To be called once, after the dialog was filled: filling it must not write to the device.
    void initConnect();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private slots:
    void onRadioButtonSlot(bool on);
    void onConvenientRadioButtonSlot(bool on);
    void onPushButtonSlot();
    void onRefreshButtonSlot();
    void onRefreshStatueSlot();
    void showWaitDlg();
    void hideWaitDlg();

private:
    /// Makes a call that changes the device. False also when the device is being upgraded.
    bool change(const std::function<int()>& call) const;
    void tell(CMsgDlg::Kind kind, const QString& text);
    void logFailure(const char* pattern) const;

    std::unique_ptr<Ui::CCloudServeDlg> ui;
    CUIDeviceBean m_oDev;
    KAVRIX_CLOUD_INFO_S m_stCloud{};
    int32_t m_nAddWithoutSignup = 0;
    bool m_bSupportsAddWithoutSignup = true;
    QPointer<CWaitDlg> m_pWaitDlg;
};
