#pragma once

#include <QString>

#include <optional>
#include <utility>

/// What counts of a firmware version such as "X.5.2.D1908". Its last field doesn't.
struct FirmwareVersion {
    QStringRef family;
    std::pair<int, int> numbers;
};

/// Refers to the text. Nothing unless the text has exactly four fields.
std::optional<FirmwareVersion> readFirmwareVersion(const QString& text);
/// True when the version is the target, or can be compared with it and is not below it.
bool hasReached(const QString& version, const QString& target);
/// True when the versions can be compared and the first one is higher.
bool isNewer(const QString& version, const QString& other);
