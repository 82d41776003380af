#pragma once

#include "model/CUIDeviceBean.h"

#include <QObject>

/// Logs devices out, which may take a while: a page moves it to a thread of its own and reaches it by queued
/// signal. Logouts that still wait are lost when that thread is told to quit; let the worker's own queue
/// tell it.
class CDevThread : public QObject
{
    Q_OBJECT
public:
    CDevThread() = default;

public slots:
    /// All bits set when the device is being upgraded and stays logged in, otherwise 0.
    ULONG devLogoutSlot(CUIDeviceBean& dev);
};
