#include "CDevLoginMgr.h"

#include "CDevProducer.h"
#include "base/CVTLogThread.h"

CDevLoginMgr::CDevLoginMgr()
    : m_producer(std::make_unique<CDevProducer>(
          [this](CUIDeviceBean& dev) { m_oSubject.notify(dev); },
          [this] { QMetaObject::invokeMethod(this, &CDevLoginMgr::handleFinished, Qt::QueuedConnection); }))
{
}

CDevLoginMgr::~CDevLoginMgr() = default;

CDevLoginMgr* CDevLoginMgr::instance()
{
    static auto* const manager = new CDevLoginMgr;
    return manager;
}

/// Made while the program is loaded: sigTaskFinished() comes on the thread that makes the manager.
[[maybe_unused]] static const auto* const madeEarly = CDevLoginMgr::instance();

void CDevLoginMgr::startLogin(const QList<CUIDeviceBean>& devices, const void* owner, Urgency urgency)
{
    m_producer->produce(devices, owner, urgency == Background);
}

void CDevLoginMgr::startLogin(const CUIDeviceBean& dev, const void* owner)
{
    m_producer->produce({dev}, owner, false);
}

QList<CUIDeviceBean> CDevLoginMgr::stopTask(const void* owner)
{
    const QList<CUIDeviceBean> taken = m_producer->takeBack(owner);
    LOG_INFO("CStopTask::requestcalcelTask finished");
    return taken;
}

void CDevLoginMgr::endLogins()
{
    m_producer->end();
}

void CDevLoginMgr::handleFinished()
{
    // More may have been started since the notice was sent. Then another one follows.
    if (!m_producer->takeFinished())
        return;
    LOG_INFO("allTaskfinished");
    emit sigTaskFinished();
}

#include "moc_CDevLoginMgr.cpp"
