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
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_mode = mode;
        m_settings = settings;
    }
    if (!std::exchange(m_listens, true))
        CDevDiscovery::instance()->m_oSubject.attach(this);
}

void CDiscoveryMerge::stop()
{
    CDevDiscovery::instance()->m_oSubject.detach(this);
    m_listens = false;
}

CDiscoveryMerge::Changes CDiscoveryMerge::take()
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return std::exchange(m_changes, {});
}

void CDiscoveryMerge::update(stDiscoveryBean& answer)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    if (m_mode == FillIn) {
        m_changes.listChanged |= m_registry.fillIn(answer, m_settings);
        return;
    }
    const CDeviceRegistry::Found found = m_registry.merge(answer, m_settings);
    m_changes.listChanged |= found.listChanged;
    if (found.login)
        m_changes.toLogin.append(*found.login);
}
