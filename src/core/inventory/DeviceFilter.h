#pragma once

#include "model/CUIDeviceBean.h"
#include "model/Records.h"

// What the filter bar leaves in the device list.

bool matchFilter(const CUIDeviceBean& dev, const stFilterCondition& condition);
/// Whether the words for the device's status contain the keyword. They are those of the table, except that
/// uploads and upgrades have their percentage.
bool statusTextContains(const CUIDeviceBean& dev, const QString& keyword);
