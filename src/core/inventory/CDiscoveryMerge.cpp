#include "CDiscoveryMerge.h"

#include "CDeviceRegistry.h"
#include "device/CDevDiscovery.h"

#include <utility>

CDiscoveryMerge::~CDiscoveryMerge()
{
    stop();
}

void CDiscoveryMerge::start(Mode mode, const CUISearchModeBean& settings)
{
    stop();
    m_mode = mode;
    m_settings = settings;
    CDevDiscovery::instance()->m_oSubject.attach(this);
}

void CDiscoveryMerge::stop()
{
    CDevDiscovery::instance()->m_oSubject.detach(this);
}

CDiscoveryMerge::Changes CDiscoveryMerge::take()
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return std::exchange(m_changes, {});
}

void CDiscoveryMerge::update(stDiscoveryBean& answer)
{
    if (m_mode == FillIn) {
        const std::optional<CUIDeviceBean> dev = m_registry.fillIn(answer, m_settings);
        const std::lock_guard<std::mutex> lock(m_mutex);
        if (dev)
            m_changes.filledIn.append(*dev);
        return;
    }
    const CDeviceRegistry::Found found = m_registry.merge(answer, m_settings);
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_changes.listChanged |= found.listChanged;
    if (found.login)
        m_changes.toLogin.append(*found.login);
    if (found.moved)
        m_changes.moved.append(*found.moved);
}
