#pragma once

#include "configure/DeviceOperation.h"

// The record comes back with the password that holds from now on. The work returns whether it has changed,
// whatever became of the recovery address.

DeviceOperation changePassword(const QString& newPassword);
/// Also writes where a forgotten password can be sent.
DeviceOperation changePassword(const QString& newPassword, const QString& recoveryEmail);
