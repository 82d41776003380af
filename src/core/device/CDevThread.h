#pragma once

#include "model/CUIDeviceBean.h"

#include <QObject>

/// Logs devices out, which may take a while: a page moves it to a thread of its own and reaches it by queued
/// signal. To end that thread, queue the quit behind the logouts, or those that still wait are lost.
class CDevThread : public QObject
{
    Q_OBJECT
public:
    CDevThread() = default;

public slots:
    /// Logs the device out and returns 0. A device that is being upgraded stays logged in; the result then
    /// has all bits set.
    ULONG devLogoutSlot(CUIDeviceBean& dev);
};
