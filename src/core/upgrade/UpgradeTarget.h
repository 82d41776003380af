#pragma once

#include "model/DeviceIdentity.h"

// What a device record asks of an upgrade.

/// The bits of CUIDeviceBean::m_nUpgradeTarget.
enum UPGRADE_TARGET_E { UPGRADE_TARGET_DEVICE = 1, UPGRADE_TARGET_CHANNELS = 2 };

inline bool targetsItself(const CUIDeviceBean& dev)
{
    return dev.m_nUpgradeTarget & UPGRADE_TARGET_DEVICE;
}

inline bool targetsChannels(const CUIDeviceBean& dev)
{
    return dev.m_nUpgradeTarget & UPGRADE_TARGET_CHANNELS;
}

/// How many chosen channels the record really holds.
inline int chosenChannelCount(const CUIDeviceBean& dev)
{
    return int(qBound<qint64>(0, dev.m_lUpgChnNum, ChannelIds::Capacity));
}

/// Says what the next upgrade is for, and forgets the channels of the last one.
inline void setUpgradeTarget(CUIDeviceBean& dev, int target)
{
    dev.m_nUpgradeTarget = target;
    dev.m_lUpgChnNum = 0;
    dev.m_arrUpgChnId.clear();
    dev.m_lstUpgChnFile.clear();
    dev.m_lstChnDownloadUrl.clear();
    dev.m_lstChnUpgResult.clear();
    dev.m_lstChannel.clear();
}

/// Gives each chosen channel the result "Unupgraded".
inline void resetChannelResults(CUIDeviceBean& dev)
{
    dev.m_lstChnUpgResult = QVector<int>(chosenChannelCount(dev), OPERATE_STATUS_UNUPGRADED).toList();
}

/// The device is to get its packages, but no upgrade.
inline bool onlyDownloads(const CUIDeviceBean& dev)
{
    return dev.m_enDevTask == DEV_TASK_CHECK_DOWNLOAD || dev.m_enDevTask == DEV_TASK_SOLUTION_DOWNLOAD;
}

/// Tells devices apart, also two behind one address.
inline QString addressAndPort(const CUIDeviceBean& dev)
{
    return dev.m_strIp + '_' + QString::number(dev.m_nPort);
}

/// The serial number of the camera that was on the channel when the upgrade was ordered; empty if unknown.
/// Whoever chooses a channel adds its record to the recorder's m_lstChannel.
inline QString orderedChannelSerial(const CUIDeviceBean& recorder, int channel)
{
    for (const CUIDeviceBean& camera : recorder.m_lstChannel) {
        if (camera.m_lChannelId == channel)
            return camera.m_strSerialNum;
    }
    return {};
}
