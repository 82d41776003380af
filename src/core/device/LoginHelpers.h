#pragma once

#include "model/CUIDeviceBean.h"

// Log one device in and out and read what it says of itself, on the caller's thread and record.

/// The login handle, null on failure. The caller keeps it in the record.
void* loginDevice(const CUIDeviceBean& dev);
/// Ends the login and clears the handle; keeps both while the device is being upgraded.
bool logoutDevice(CUIDeviceBean& dev);
/// The device's last upgrade still runs over its login.
bool keepsLogin(const CUIDeviceBean& dev);
/// What the record of a platform that was logged into has for a handle. The SDK doesn't know it.
inline void* platformLogin()
{
    return reinterpret_cast<void*>(0xffff);
}

void getDevTypeAndChnNum(CUIDeviceBean& dev);
/// Recorders: the records of their online channels.
void fillNvrChnList(CUIDeviceBean& dev);
int getDevBasicInfo(CUIDeviceBean& dev);
int getDevNetworkInfo(CUIDeviceBean& dev);

/// An upgrade or download of the device waits or runs.
bool isDevUpgrading(const CUIDeviceBean& dev);
