#include "HostRange.h"

QVector<HostRun> hostRuns(quint32 first, quint32 last)
{
    QVector<HostRun> runs;
    if (last < first)
        return runs;
    for (quint64 network = first & ~0xFFu; network <= last; network += 0x100) {
        const int begin = network == (first & ~0xFFu) ? int(first & 0xFF) : 1;
        const int end = network == (last & ~0xFFu) ? int(last & 0xFF) : 255;
        runs.append({quint32(network), begin, end});
    }
    return runs;
}
