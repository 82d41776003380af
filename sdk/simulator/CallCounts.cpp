#include "CallCounts.h"

void CallCounts::add(const char* function, int command, int channel)
{
    // Names are compared as pointers: two entries for one call would still add up.
    for (Entry& entry : m_entries) {
        if (entry.function == function && entry.command == command && entry.channel == channel) {
            ++entry.count;
            return;
        }
    }
    m_entries.push_back({function, command, channel, 1});
}

int CallCounts::total(const QByteArray& function, int command, int channel) const
{
    int total = 0;
    for (const Entry& entry : m_entries) {
        if (function == entry.function && (command == Any || command == entry.command) &&
            (channel == Any || channel == entry.channel))
            total += entry.count;
    }
    return total;
}
