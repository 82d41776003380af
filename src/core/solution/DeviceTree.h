#pragma once

#include "model/CUIDeviceBean.h"

#include <QMap>

/// Devices and channels by their m_lstParentKey: the top level stands under the empty key.
using DeviceTree = QMap<QStringList, QList<CUIDeviceBean>>;

/// The key under which the channels of a recorder, or the devices of a platform, stand.
QStringList childKey(const CUIDeviceBean& dev);
/// The recorders and platforms above the rows, each once and before what stands below it.
QList<CUIDeviceBean> getParentDevList(const DeviceTree& tree, const QList<CUIDeviceBean>& rows);

inline bool isPlatform(const CUIDeviceBean& dev)
{
    return dev.m_lDevType == DT_RPX_861;
}
inline bool isChannelRow(const CUIDeviceBean& dev)
{
    return dev.m_lChannelId != -1;
}
/// Copies of the recorders and platforms among the devices, ready to be asked what stands below them.
QList<CUIDeviceBean> ownersToAsk(const QList<CUIDeviceBean>& devices);
/// True when the tree tells of all these owners, and has no others at its top.
bool isAnswerFor(const QList<CUIDeviceBean>& owners, const DeviceTree& answer);

/// Failures that "Retry Download" and "Retry Upgrade" are for.
bool isDownloadFailure(const CUIDeviceBean& dev);
bool isUpgradeFailure(const CUIDeviceBean& dev);
/// The status that a device's own row takes from its job. A job for channels alone fails as a channel
/// upgrade, because a retry of that row would flash the recorder.
qint64 rowStatusOf(const CUIDeviceBean& job);
