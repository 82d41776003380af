#pragma once

#include "model/DeviceAddress.h"
#include "model/DeviceIdentity.h"

// What a device record asks of an upgrade.

inline bool targetsItself(const CUIDeviceBean& dev)
{
    return dev.m_nUpgradeTarget & UPGRADE_TARGET_DEVICE;
}

inline bool targetsChannels(const CUIDeviceBean& dev)
{
    return dev.m_nUpgradeTarget & UPGRADE_TARGET_CHANNELS;
}

inline bool isChannelRow(const CUIDeviceBean& dev)
{
    return dev.m_lChannelId != -1;
}

/// How many chosen channels the record really holds.
inline int chosenChannelCount(const CUIDeviceBean& dev)
{
    return int(qBound<qint64>(0, dev.m_lUpgChnNum, ChannelIds::Capacity));
}

/// Says what the next upgrade is for, and forgets the channels of the last one with what they came to.
inline void setUpgradeTarget(CUIDeviceBean& dev, int target)
{
    if (dev.m_nUpgradeTarget == UPGRADE_TARGET_CHANNELS)
        dev.m_nLastUpgStatus = OPERATE_STATUS_UNUPGRADED;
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

/// Failures that "Retry Download" and "Retry Upgrade" are for.
inline bool isDownloadFailure(const CUIDeviceBean& dev)
{
    return dev.m_enUpgradeStatus == OPERATE_STATUS_DOWNLOAD_FAILED ||
           dev.m_enUpgradeStatus == OPERATE_STATUS_DOWNLOAD_FAILED_EX;
}
inline bool isUpgradeFailure(const CUIDeviceBean& dev)
{
    switch (dev.m_enUpgradeStatus) {
    case OPERATE_STATUS_UPGRADE_FAILED:
    case OPERATE_STATUS_UPGRADE_PREPARE_FAILED:
    case OPERATE_STATUS_UPLOAD_FAILED:
    case OPERATE_STATUS_UPGRADE_FAILED_EX:
    case OPERATE_STATUS_UPGRADE_LOGIN_FAILED:
        return true;
    default:
        return false;
    }
}

/// However the last upgrade of the device or its channels has failed. Not each failure can be retried with
/// one of those buttons.
inline bool hasUpgradeFailed(const CUIDeviceBean& dev)
{
    switch (dev.m_enUpgradeStatus) {
    case OPERATE_STATUS_UPGRADE_TIMEOUT:
    case OPERATE_STATUS_VERSION_MISMATCH:
    case OPERATE_STATUS_CHN_UPGRADE_FAILED:
    case OPERATE_STATUS_CHN_UPGRADE_TIMEOUT:
    case OPERATE_STATUS_UPGRADE_PATH_EMPTY:
        return true;
    default:
        return isUpgradeFailure(dev);
    }
}

/// The camera that was on the channel when the upgrade was ordered; an empty record if unknown. Whoever
/// chooses a channel adds its record to the recorder's m_lstChannel.
inline CUIDeviceBean orderedChannel(const CUIDeviceBean& recorder, int channel)
{
    for (const CUIDeviceBean& camera : recorder.m_lstChannel) {
        if (camera.m_lChannelId == channel)
            return camera;
    }
    return {};
}
