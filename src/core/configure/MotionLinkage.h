#pragma once

#include "KavrixSDK.h"
#include "model/CUIDeviceBean.h"

#include <QList>

/// What a motion alarm of a recorder's channel triggers. Cameras are named by their channel ids, alarm
/// outputs by source x 100 + output.
namespace MotionLinkage
{

constexpr int OutputsPerSource = 100;

// What a logged-in recorder offers, as far as the record has room. Failures are logged and give an empty
// list.

QList<int> listCameras(const CUIDeviceBean& dev);
QList<int> listAlarmOutputs(const CUIDeviceBean& dev);

QList<int> linkedCameras(const KAVRIX_MOTION_LINKAGE_S& record);
QList<int> linkedOutputs(const KAVRIX_MOTION_LINKAGE_S& record);

// Both link the chosen ones among the offered. What is linked but was not offered stays linked, after them.

void linkCameras(KAVRIX_MOTION_LINKAGE_S& record, const QList<int>& offered, const QList<int>& chosen);
void linkOutputs(KAVRIX_MOTION_LINKAGE_S& record, const QList<int>& offered, const QList<int>& chosen);

} // namespace MotionLinkage
