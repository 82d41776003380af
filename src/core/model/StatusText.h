#pragma once

#include "CUIDeviceBean.h"

#include <QString>

// The one table of status texts. Device tables, filters, exports and upgrade tables all read it;
// the translation contexts are those of the tables that show the texts.

/// The status as the device list, its filter and its exports show it.
QString operateStatusText(const CUIDeviceBean& dev);
/// The text of the status column in the upgrade tables, with the progress.
QString upgradeStatusText(const CUIDeviceBean& dev);
/// The same for the custom upgrade page, which has words of its own.
QString customUpgradeStatusText(const CUIDeviceBean& dev);
/// Line above an upgrade's progress bar.
QString upgradeProgressText(const CUIDeviceBean& dev);
/// Second line under a failed upgrade; empty when there is no more to say.
QString upgradeFailReasonText(const CUIDeviceBean& dev);
