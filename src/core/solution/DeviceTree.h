#pragma once

#include "upgrade/UpgradeTarget.h"

#include <QMap>

/// Devices and channels by their m_lstParentKey: the top level stands under the empty key.
using DeviceTree = QMap<QStringList, QList<CUIDeviceBean>>;

/// The recorders and platforms above the rows, each once and before what stands below it.
QList<CUIDeviceBean> getParentDevList(const DeviceTree& tree, const QList<CUIDeviceBean>& rows);

inline bool isPlatform(const CUIDeviceBean& dev)
{
    return dev.m_lDevType == DT_RPX_861;
}
/// Copies of the recorders and platforms among the devices, ready to be asked what stands below them.
QList<CUIDeviceBean> ownersToAsk(const QList<CUIDeviceBean>& devices);
/// True when the tree tells of all these owners, and has no others at its top.
bool isAnswerFor(const QList<CUIDeviceBean>& owners, const DeviceTree& answer);
