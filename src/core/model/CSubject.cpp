#include "CSubject.h"

#include "CUIDeviceBean.h"
#include "Records.h"
#include "base/CVTLogThread.h"

namespace
{

QString lineFor(const QString& ip, const QString& serialNum, const QString& mac)
{
    return QStringLiteral("Discovery device: IP: %1, Serial Code: %2, MAC: %3.").arg(ip, serialNum, mac);
}

} // namespace

void logAnnouncement(const CUIDeviceBean& dev)
{
    LOG_DEBUG(lineFor(dev.m_strIp, dev.m_strSerialNum, dev.m_strMac));
}

void logAnnouncement(const stDiscoveryBean& answer)
{
    LOG_DEBUG(lineFor(answer.m_strDevIp, answer.m_strSerialNum, answer.m_strMac));
}
