#pragma once

#include <QJsonObject>

#include <memory>
#include <vector>

struct Device;

/// The site that is there when nobody describes another one.
QJsonObject defaultSite();

/// The devices of a site file. MAC addresses follow from the addresses, serial numbers from the order, unless
/// the file gives them.
std::vector<std::shared_ptr<Device>> makeDevices(const QJsonObject& site);
