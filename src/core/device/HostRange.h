#pragma once

#include <QVector>

/// The part of an address range that lies in one network of 256 addresses.
struct HostRun {
    quint32 network; ///< its address with a last octet of 0
    int first;       ///< last octets
    int last;
};

/// The addresses that a range stands for, in order. Where it goes on to the next network, it leaves out the
/// last octet 0, which no device has. Host byte order; nothing for a range that ends before it begins.
QVector<HostRun> hostRuns(quint32 first, quint32 last);
