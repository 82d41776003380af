#include "FirmwareVersion.h"

std::optional<FirmwareVersion> readFirmwareVersion(const QString& text)
{
    int dots[3];
    int count = 0;
    for (int position = 0; position < text.size(); ++position) {
        if (text[position] != '.')
            continue;
        if (count == 3)
            return {};
        dots[count++] = position;
    }
    if (count < 3)
        return {};
    const auto numberBetween = [&text](int dot, int next) {
        return text.midRef(dot + 1, next - dot - 1).toInt();
    };
    return FirmwareVersion{text.leftRef(dots[0]),
                           {numberBetween(dots[0], dots[1]), numberBetween(dots[1], dots[2])}};
}

bool hasReached(const QString& version, const QString& target)
{
    const std::optional<FirmwareVersion> present = readFirmwareVersion(version);
    const std::optional<FirmwareVersion> wanted = readFirmwareVersion(target);
    if (!present || !wanted)
        return !target.isEmpty() && version == target;
    return present->family == wanted->family && present->numbers >= wanted->numbers;
}

bool isNewer(const QString& version, const QString& other)
{
    return hasReached(version, other) && !hasReached(other, version);
}
