#pragma once

/// New firmware on its way into a device.
struct Upgrade {
};
