#pragma once

#include "model/CChannelBean.h"
#include "model/CUIDeviceBean.h"

#include <QList>

/// Where one Copy To goes, and how much of it has arrived: the chosen channels of every device of the batch,
/// except the channel that is copied from.
class CCopyPlan
{
public:
    /// The channels that can take the settings of the source: those that are configured in the same way.
    static QList<CChannelBean> candidates(const QList<CChannelBean>& channels, const CUIDeviceBean& source);

    /// The source's record names the channel that is copied from.
    CCopyPlan(const CUIDeviceBean& source, const QList<ULONG>& channels, int deviceCount);

    /// One copy of the device's record for each channel that it is to get.
    QList<CUIDeviceBean> targetsOf(const CUIDeviceBean& dev) const;
    void count(ULONG succeeded, ULONG failed);

    int total() const { return m_nCfgChnTotalNum; }
    int succeeded() const { return m_nCfgSucceedNum; }
    /// At the end, every channel that has not succeeded: its device may never have been reached.
    int failed() const { return m_nCfgChnTotalNum - m_nCfgSucceedNum; }

private:
    const CUIDeviceBean m_source;
    const QList<ULONG> m_channels;
    const int m_nCfgChnTotalNum;
    int m_nCfgSucceedNum = 0;
    int m_nCfgFailedNum = 0; ///< as far as they were reported
};
