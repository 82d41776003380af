#pragma once

#include "model/CUIDeviceBean.h"

#include <QObject>
#include <QUrl>

#include <functional>

/// Opens a device's own web page. Lives on a thread of its own, as handing an address to the desktop can take
/// a while.
class CRemoteCfgThread : public QObject
{
    Q_OBJECT
public:
    /// The opener shows an address in the user's browser.
    explicit CRemoteCfgThread(std::function<void(const QUrl&)> opener);

signals:
    void sigOpenFinish();

public slots:
    void devRecoteCfgSlot(CUIDeviceBean& dev);

private:
    const std::function<void(const QUrl&)> m_opener;
};
