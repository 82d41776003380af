#include "configure/CCopyPlan.h"

#include "base/CVTLogThread.h"

/// A recorder can't copy settings to channels with this access value.
static constexpr qint64 AccessWithoutCopy = 1;

QList<CChannelBean> CCopyPlan::candidates(const QList<CChannelBean>& channels, const CUIDeviceBean& source)
{
    QList<CChannelBean> alike;
    for (const CChannelBean& channel : channels) {
        if (channel.m_lChnAccessType != AccessWithoutCopy && channel.m_bLapi == source.m_bLapi)
            alike.append(channel);
    }
    return alike;
}

CCopyPlan::CCopyPlan(const CUIDeviceBean& source, const QList<ULONG>& channels, int deviceCount)
    : m_source(source), m_channels(channels),
      m_nCfgChnTotalNum(channels.size() * deviceCount - channels.count(ULONG(source.m_lChannelId)))
{
}

QList<CUIDeviceBean> CCopyPlan::targetsOf(const CUIDeviceBean& dev) const
{
    QList<CUIDeviceBean> targets;
    for (const ULONG channel : m_channels) {
        if (dev.m_lDevId == m_source.m_lDevId && qint64(channel) == m_source.m_lChannelId)
            continue;
        targets.append(dev);
        targets.last().m_lChannelId = qint64(channel);
        targets.last().m_bLapi = m_source.m_bLapi;
    }
    return targets;
}

void CCopyPlan::count(ULONG succeeded, ULONG failed)
{
    m_nCfgSucceedNum += int(succeeded);
    m_nCfgFailedNum += int(failed);
    LOG_INFO(QStringLiteral("Copy Parameters Result, CfgChnTotalNum:%1, CfgSucceedNum:%2, CfgFailedNum:%3")
                 .arg(m_nCfgChnTotalNum)
                 .arg(m_nCfgSucceedNum)
                 .arg(m_nCfgFailedNum));
}
