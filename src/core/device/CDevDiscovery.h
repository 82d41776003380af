#pragma once

#include "KavrixSDK.h"
#include "model/CSubject.h"
#include "model/Records.h"

#include <QObject>

/// Prepares the device SDK and searches the network with it. Whoever is attached to m_oSubject is told of
/// every answer, one at a time, on a thread of the SDK.
class CDevDiscovery : public QObject
{
public:
    /// The service exists from before main() until the process ends.
    static CDevDiscovery* instance();
    ~CDevDiscovery() override;

    /// Called once at start, when the settings are loaded.
    void init();
    /// Returns at once, from any thread. "0.0.0.0" twice searches the whole local network.
    int startDiscovery(const QString& firstIp, const QString& lastIp);

    /// What the SDK calls; the user value is the service.
    static void discoveryCallBack(const KAVRIX_DISCOVERY_S* answer, void* service);

    CSubject<stDiscoveryBean> m_oSubject;

private:
    CDevDiscovery() = default;
    static CDevDiscovery* create();
    void end();

    static CDevDiscovery* s_instance;
    bool m_bReady = false;
};
