#pragma once

#include "model/CSubject.h"
#include "model/CUIDeviceBean.h"
#include "model/Records.h"

#include <mutex>

class CDeviceRegistry;

/// Takes the answers of a discovery into the device list, one by one on the thread that brings them, and
/// keeps what is left to do about them until the page asks for it.
class CDiscoveryMerge : public IObserver<stDiscoveryBean>
{
public:
    explicit CDiscoveryMerge(CDeviceRegistry& registry) : m_registry(registry) {}
    ~CDiscoveryMerge();

    enum Mode {
        AddDevices, ///< a search, which fills in as well
        FillIn,     ///< only tells what the devices are that were added by hand
    };
    /// Listens to every discovery from now on. Called again, it misses no answer in between.
    void start(Mode mode, const CUISearchModeBean& settings);
    /// Once this returns, no answer changes the list any more.
    void stop();

    struct Changes {
        bool listChanged = false;
        QList<CUIDeviceBean> toLogin;
    };
    /// Hands over what the answers have changed since the last call.
    Changes take();

    void update(stDiscoveryBean& answer) override;

private:
    CDeviceRegistry& m_registry;
    bool m_listens = false;

    std::mutex m_mutex; ///< guards what follows
    Mode m_mode = AddDevices;
    CUISearchModeBean m_settings;
    Changes m_changes;
};
