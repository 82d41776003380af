#include "CDevProducer.h"

#include "KavrixSDK.h"
#include "LoginHelpers.h"
#include "base/CVTLogThread.h"

#include <algorithm>
#include <utility>

namespace
{

/// Whether what goes on after the login needs to know what the device says of itself.
bool needsDeviceInfo(int task)
{
    switch (task) {
    case DEV_TASK_ONLINE_UPGRADE:
    case DEV_TASK_MAINTENANCE:
    case DEV_TASK_CHECK_UPGRADE:
    case DEV_TASK_REFRESH:
    case DEV_TASK_SEARCH:
    case DEV_TASK_MANUAL_ADD:
    case DEV_TASK_UPGRADE_INFO:
    case DEV_TASK_CHECK_DOWNLOAD:
    case DEV_TASK_CHANNEL_LIST:
    case DEV_TASK_EDIT:
        return true;
    default:
        return false;
    }
}

} // namespace

CDevProducer::CDevProducer(std::function<void(CUIDeviceBean&)> announce, std::function<void()> idle)
    : m_announce(std::move(announce)), m_idle(std::move(idle))
{
    m_pool.setMaxThreadCount(MaxLogins);
    m_pool.setExpiryTimeout(-1);
}

CDevProducer::~CDevProducer()
{
    end();
}

void CDevProducer::produce(const QList<CUIDeviceBean>& devices, const void* owner)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    if (m_bEnded)
        return;
    for (const CUIDeviceBean& dev : devices) {
        if (m_nInFlight == MaxLogins) {
            m_waiting.push_back({dev, owner});
            continue;
        }
        ++m_nInFlight;
        m_bFinishDue = true;
        m_pool.start([this, dev] { work(dev); });
    }
}

QList<CUIDeviceBean> CDevProducer::takeBack(const void* owner)
{
    QList<CUIDeviceBean> taken;
    const std::lock_guard<std::mutex> lock(m_mutex);
    const auto others = std::stable_partition(m_waiting.begin(), m_waiting.end(),
                                              [owner](const Login& login) { return login.owner != owner; });
    for (auto login = others; login != m_waiting.end(); ++login)
        taken.append(login->dev);
    m_waiting.erase(others, m_waiting.end());
    return taken;
}

bool CDevProducer::takeFinished()
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return m_nInFlight == 0 && std::exchange(m_bFinishDue, false);
}

void CDevProducer::end()
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_bEnded = true;
        m_waiting.clear();
    }
    m_pool.waitForDone();
}

/// Keeps its thread for as long as devices wait, so that the oldest starts as soon as one has ended.
void CDevProducer::work(CUIDeviceBean dev)
{
    for (;;) {
        loginOne(dev);
        m_announce(dev);

        std::unique_lock<std::mutex> lock(m_mutex);
        if (m_waiting.empty()) {
            const bool idle = --m_nInFlight == 0;
            lock.unlock();
            if (idle)
                m_idle();
            return;
        }
        dev = std::move(m_waiting.front().dev);
        m_waiting.pop_front();
    }
}

void CDevProducer::loginOne(CUIDeviceBean& dev)
{
    logoutDevice(dev);
    dev.m_lpUserID = loginDevice(dev);
    if (!dev.m_lpUserID) {
        const int error = KAVRIX_GetLastError();
        LOG_ERROR(
            QStringLiteral("%1 KAVRIX_Login failed,ErrorCode:%2").arg(dev.m_strIp, QString::number(error)));
        dev.m_nLoginState = LOGIN_STATE_FAILED;
        dev.m_enOperateStatus =
            error == KAVRIX_ERROR_TIMEOUT ? OPERATE_STATUS_LOGIN_TIMEOUT : OPERATE_STATUS_LOGIN_FAILED;
        return;
    }
    dev.m_enOperateStatus = OPERATE_STATUS_LOGIN_SUCCEED;
    dev.m_nLoginState = LOGIN_STATE_ONLINE;
    if (needsDeviceInfo(dev.m_enDevTask)) {
        getDevTypeAndChnNum(dev);
        getDevBasicInfo(dev);
        getDevNetworkInfo(dev);
        fillNvrChnList(dev);
    }
}
