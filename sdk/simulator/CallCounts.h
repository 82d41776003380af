#pragma once

#include <QByteArray>

#include <vector>

/// How often each call was made, by function, command and channel.
class CallCounts
{
public:
    enum { Any = -1000 };

    void add(const char* function, int command, int channel);
    int total(const QByteArray& function, int command = Any, int channel = Any) const;

private:
    struct Entry {
        const char* function;
        int command;
        int channel;
        int count;
    };
    std::vector<Entry> m_entries;
};
