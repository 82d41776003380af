#pragma once

#include "model/LoginTrust.h"
#include "model/Records.h"

// What a record that comes back from a device changes in the list. Such a record is a copy from the time of
// the request, so everything that its operation didn't set may be out of date.

/// The record of a device that has answered a search.
CUIDeviceBean buildDevFromDiscovery(const stDiscoveryBean& answer, const CUISearchModeBean& settings);
/// What a device that is found again has from earlier times. Its login is the one that wins.
void inherit(CUIDeviceBean& dev, const CUIDeviceBean& known);
/// Copies what the login has found out, successful or not.
void applyLogin(const CUIDeviceBean& login, CUIDeviceBean& dev);
/// Copies what the operation has set, apart from its status. The request is the record that the operation was
/// given; null when it isn't known.
void applyResult(const CUIDeviceBean& result, const CUIDeviceBean* request, CUIDeviceBean& dev);
/// The status that a listed device shows after this result.
qint64 statusAfter(const CUIDeviceBean& result, const CUIDeviceBean& listed);

bool hasSameLogin(const CUIDeviceBean& dev, const CUIDeviceBean& other);
void copyLogin(const CUIDeviceBean& from, CUIDeviceBean& to);
void moveDevice(CUIDeviceBean& dev, const QString& ip, int port);
