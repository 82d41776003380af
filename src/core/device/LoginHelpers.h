#pragma once

#include "model/CUIDeviceBean.h"

// Log one device in and out and read what it says of itself, on the caller's thread and record.

/// The login handle, null on failure. The caller keeps it in the record.
void* loginDevice(const CUIDeviceBean& dev);
/// Ends the login and clears the handle; keeps both while the device is being upgraded.
bool logoutDevice(CUIDeviceBean& dev);
/// True while the device's last upgrade still runs over its login.
bool keepsLogin(const CUIDeviceBean& dev);
/// The stand-in for a login handle in the record of a logged-in platform. It is never given to the SDK.
inline void* platformLogin()
{
    return reinterpret_cast<void*>(0xffff);
}

void getDevTypeAndChnNum(CUIDeviceBean& dev);
/// Asks a logged-in recorder for its online channels, at most m_lChannelNum. False when it gives no list.
bool readOnlineChannels(const CUIDeviceBean& dev, QList<CUIDeviceBean>& channels);
/// Gives the record of a recorder the records of its online channels.
void fillNvrChnList(CUIDeviceBean& dev);
int getDevBasicInfo(CUIDeviceBean& dev);
/// Right after getDevBasicInfo() has failed: whether the device may be the one that the record means all the
/// same. A record with a serial number needs a device that confirms it; only one that doesn't know the
/// question passes without.
bool passesUnasked(const CUIDeviceBean& dev);
/// Whether the device behind the record's login is the one that the record means. What is meant for one
/// device must not reach another that has its address by now. A record without a serial number means
/// whichever device answers, and is told who that is. `told` gets what the device says of itself.
bool isListedDevice(CUIDeviceBean& dev, CUIDeviceBean* told = nullptr);
int getDevNetworkInfo(CUIDeviceBean& dev);

/// True while an upgrade or download of the device waits or runs.
bool isDevUpgrading(const CUIDeviceBean& dev);
