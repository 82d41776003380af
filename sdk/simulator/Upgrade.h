#pragma once

#include "KavrixSDK.h"

#include <QByteArray>

/// New firmware on its way into a device, or into the camera behind a recorder's channel.
/// All moments are seconds of the site's time.
struct Upgrade {
    static constexpr double Never = 1e18;

    double ready = Never; ///< for the transfer
    double transfer = Never;
    double writing = Never;
    double written = Never;
    double done = Never;
    int result = KAVRIX_UPGRADE_DONE;

    /// Firmware is being received or written.
    bool isRunning(double now) const { return now >= transfer && now < done; }
    stUpgradeStatus status(double now, int channel) const;
};

/// What the first line of a firmware file says: "KXFW model=IPC-R4 version=X.5.4.D2".
struct FirmwareHeader {
    QByteArray model; ///< "*" for every model; empty when the file is no firmware
    QByteArray version;

    explicit FirmwareHeader(const QByteArray& firstLine);
    /// KAVRIX_UPGRADE_STATE_E that installing it on a model ends in.
    int resultOn(const QByteArray& deviceModel) const;
};
