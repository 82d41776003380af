#pragma once

#include "configure/DeviceOperation.h"

// The record comes back with the password that holds from now on. The work returns whether it has changed,
// whatever became of the recovery address.

DeviceOperation changePassword(const QString& newPassword);
/// Changes the password and the e-mail address to which a forgotten one is sent.
DeviceOperation changePassword(const QString& newPassword, const QString& recoveryEmail);
