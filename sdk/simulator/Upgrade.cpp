/*
 * Derives an upgrade's state from its moments alone, and reads the header that decides whether
 * firmware fits a model.
 */
#include "Upgrade.h"

#include <QList>

#include <algorithm>

/// How far the time between two moments has passed, short of 100 until it has.
static int percent(double now, double from, double to)
{
    // Halfway from 10 to 16, at 13, this gives 50. An end that is still Never gives 0.
    return now >= to ? 100 : std::clamp(int((now - from) / (to - from) * 100), 0, 99);
}

stUpgradeStatus Upgrade::status(double now, int channel) const
{
    stUpgradeStatus status{};
    status.channel = channel;
    // The moments rise from ready to done, so the latest stage is tested first. Before ready the
    // status stays zeroed.
    if (now >= done) {
        status.dwStatus = result;
        status.percent = result == KAVRIX_UPGRADE_DONE ? 100 : 0;
    } else if (now >= writing) {
        status.dwStatus = KAVRIX_UPGRADE_WRITING;
        status.percent = percent(now, writing, written);
    } else if (now >= ready) {
        status.dwStatus = KAVRIX_UPGRADE_READY;
        status.percent = now >= transfer ? percent(now, transfer, writing) : 0;
    }
    return status;
}

static QByteArray valueOf(const QByteArray& line, const QByteArray& name)
{
    // The leading space keeps "model" from matching the end of a longer name; the 2 skips it and
    // the equals sign.
    const int at = line.indexOf(" " + name + "=");
    return at < 0 ? QByteArray() : line.mid(at + name.size() + 2).split(' ').first();
}

FirmwareHeader::FirmwareHeader(const QByteArray& firstLine)
{
    // Without trimming, the line break would become part of the last value.
    const QByteArray line = firstLine.trimmed();
    if (line.startsWith("KXFW ")) {
        model = valueOf(line, "model");
        version = valueOf(line, "version");
    }
}

int FirmwareHeader::resultOn(const QByteArray& deviceModel) const
{
    if (model.isEmpty() || version.isEmpty())
        return KAVRIX_UPGRADE_FAILED;
    // Only the part of the device's model before an "@" is compared.
    return model == "*" || model == deviceModel.split('@').first() ? KAVRIX_UPGRADE_DONE
                                                                   : KAVRIX_UPGRADE_WRONG_MODEL;
}
