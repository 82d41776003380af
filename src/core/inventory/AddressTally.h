#pragma once

#include <QHash>

#include <bitset>

/// Counts the addresses of search ranges. One that lies in several ranges counts once.
class AddressTally
{
public:
    /// Adds a range of dotted addresses; an empty text means 0.0.0.0. Returns the number of all addresses so
    /// far.
    int countIpAddresses(const QString& first, const QString& last);

private:
    QHash<quint32, std::bitset<256>> m_hosts; ///< last octets by network of 256 addresses
    int m_nTotal = 0;
};
