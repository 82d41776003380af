/*
 * Finds a device's channel by number and spells out its MAC address.
 */
#include "Device.h"

const Channel* Device::channel(int id) const
{
    for (const Channel& channel : channels) {
        if (channel.id == id)
            return &channel;
    }
    return nullptr;
}

QByteArray Device::macWithColons() const
{
    QByteArray text = mac;
    // From the back, insertions don't shift the places still to come.
    for (int at = text.size() - 2; at > 0; at -= 2)
        text.insert(at, ':');
    return text;
}
