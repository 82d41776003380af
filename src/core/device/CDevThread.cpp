#include "CDevThread.h"

#include "KavrixSDK.h"
#include "LoginHelpers.h"
#include "base/CVTLogThread.h"
#include "base/CWorkScheduler.h"

namespace
{

constexpr int MostLogins = 61;
constexpr int ConnectSeconds = 10;
constexpr int ConnectTries = 3;

/// The SDK has one exception callback, which belongs to the worker that logged in last.
std::mutex listenerMutex;
CDevThread* listener = nullptr;

void takeLogin(CUIDeviceBean& dev, void* handle)
{
    dev.m_lpUserID = handle;
    dev.m_enOperateStatus = handle ? OPERATE_STATUS_LOGIN_SUCCEED : OPERATE_STATUS_LOGIN_FAILED;
    dev.m_nLoginState = handle ? LOGIN_STATE_ONLINE : LOGIN_STATE_FAILED;
}

void logFailure(const char* pattern, const CUIDeviceBean& dev)
{
    LOG_ERROR(QString(pattern).arg(dev.m_strIp, QString::number(KAVRIX_GetLastError())));
}

} // namespace

CDevThread::CDevThread() : m_logins(std::make_unique<CWorkScheduler>(MostLogins))
{
}

CDevThread::~CDevThread()
{
    m_logins->stop();
    const std::lock_guard<std::mutex> lock(listenerMutex);
    if (listener == this) {
        KAVRIX_SetExceptionCallBack(nullptr, nullptr);
        listener = nullptr;
    }
}

void CDevThread::exceptionCallBack(void* login, qint32 type, void* exception, void* worker)
{
    const auto hex = [](void* value) { return QString::number(quintptr(value), 16); };
    LOG_INFO(
        QStringLiteral("_KavrixExceptionMessCallback[lpUserID:%1 dwType:%2 lpExpHandle:%3 lpUserData:%4]")
            .arg(hex(login), QString::number(type), hex(exception), hex(worker)));
    if (worker)
        emit static_cast<CDevThread*>(worker)->sigException(ULONG(login), type);
}

void CDevThread::ondevLoginThread(const QList<CUIDeviceBean>& devices, ulong task)
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_task = task;
        m_open += devices.size();
    }
    for (const CUIDeviceBean& given : devices) {
        const auto dev = std::make_shared<CUIDeviceBean>(given);
        takeLogin(*dev, nullptr); // a device that never gets its turn has failed
        CWorkScheduler::Entry entry;
        entry.work = [this, dev] { logIn(*dev); };
        entry.report = [this, dev](const CWorkScheduler::Ending&) { report(*dev); };
        m_logins->add(std::move(entry));
    }
}

ULONG CDevThread::devLoginSlot(CUIDeviceBean& dev)
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        ++m_open;
    }
    logIn(dev);
    report(dev);
    return 0;
}

void CDevThread::logIn(CUIDeviceBean& dev)
{
    takeLogin(dev, loginDevice(dev));
    if (!dev.m_lpUserID)
        logFailure("%1 KAVRIX_Login failed,ErrorCode:%2", dev);

    const std::lock_guard<std::mutex> lock(listenerMutex);
    if (KAVRIX_SetExceptionCallBack(&CDevThread::exceptionCallBack, this))
        listener = this;
    else
        logFailure("Dev(addr:%1) KAVRIX_SetExceptionCallBack falied,ErrorCode:%2", dev);
    KAVRIX_SetConnectTime(ConnectSeconds, ConnectTries);
}

void CDevThread::report(CUIDeviceBean& dev)
{
    std::unique_lock<std::mutex> lock(m_mutex);
    m_results.append(dev);
    const ulong task = m_task;
    QList<CUIDeviceBean> batch;
    if (--m_open == 0)
        batch.swap(m_results);
    lock.unlock();

    if (!batch.isEmpty())
        emit sigAllResult(batch, task);
    if (task != DEV_TASK_CAPACITY)
        emit sigResult(dev);
}

ULONG CDevThread::devLogoutSlot(CUIDeviceBean& dev)
{
    if (keepsLogin(dev))
        return ~ULONG(0);
    if (dev.m_lpUserID && !logoutDevice(dev))
        logFailure("%1 KAVRIX_Logout failed,ErrorCode:%2", dev);
    return 0;
}

#include "moc_CDevThread.cpp"
