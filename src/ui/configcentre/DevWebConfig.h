#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

class WaitWidget;

/// The frame for a device's web configuration. It waits ten seconds for a page to report that it has loaded,
/// and otherwise closes with "Not supported". No page shows it: web pages open in the desktop's browser.
class DevWebConfig : public DialogEx
{
    Q_OBJECT

public:
    explicit DevWebConfig(const CUIDeviceBean& device, QWidget* parent = nullptr);

    const CUIDeviceBean& device() const { return m_device; }

public slots:
    void slotWebLoginFinished();
    void slotCheckTimerOut();
    /// Any message of the web page ends the wait.
    void slotToCSMessage(int kind, const QString& text);
    /// Number 0 carries the window title.
    void slotSetUUID(int number, const QString& text);

private:
    void endWait();

    CUIDeviceBean m_device;
    WaitWidget* m_pWaitWidget;
    QTimer* m_pCheckTimer;
    bool m_bLoginFinished = false;
};
