#pragma once

#include <QJsonObject>

struct Device;

// What a device keeps, as JSON. A configuration file holds the settings alone; the site's state also holds
// how the device is reached.

/// Names the device in the site's state. Serial numbers alone come again in the next site file.
QString keyOf(const Device& device);

QJsonObject settingsOf(const Device& device);
void applySettings(Device& device, const QJsonObject& settings);

QJsonObject identityOf(const Device& device);
void applyIdentity(Device& device, const QJsonObject& identity);
