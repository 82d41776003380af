#include "AddressTally.h"

#include "base/Common.h"
#include "device/HostRange.h"

static quint32 numberOf(const QString& address)
{
    return address.isEmpty() ? 0 : ipQStrToUint(address);
}

int AddressTally::countIpAddresses(const QString& first, const QString& last)
{
    for (const HostRun& run : hostRuns(numberOf(first), numberOf(last))) {
        std::bitset<256>& hosts = m_hosts[run.network];
        m_nTotal -= int(hosts.count());
        for (int host = run.first; host <= run.last; ++host)
            hosts.set(size_t(host));
        m_nTotal += int(hosts.count());
    }
    return m_nTotal;
}
