/*
 * Keeps the faults in force and picks those that a call meets. Every criterion that is set has to
 * match; one with an address or port never matches a call without a device. Callers get copies, so
 * counting down here doesn't touch them.
 */
#include "Faults.h"

#include "Device.h"

static bool meets(const Fault& fault, const Device* device, const Request& request)
{
    if (!fault.function.isEmpty() && fault.function != request.function)
        return false;
    if (fault.address && (!device || device->address != fault.address))
        return false;
    if (fault.port && (!device || device->port != fault.port))
        return false;
    return (fault.wantedCommand == Fault::Any || fault.wantedCommand == request.command) &&
           (fault.wantedChannel == Fault::Any || fault.wantedChannel == request.channel) &&
           (fault.wantedPath.isEmpty() || request.path.contains(fault.wantedPath));
}

int Faults::add(const Fault& fault)
{
    m_faults.emplace(++m_lastId, fault);
    return m_lastId;
}

std::vector<Fault> Faults::meet(const Device* device, const Request& request)
{
    std::vector<Fault> met;
    for (auto entry = m_faults.begin(); entry != m_faults.end();) {
        Fault& fault = entry->second;
        // Only a matching call uses up a pass: after after(2), two go by and the third is met.
        if (!meets(fault, device, request) || (fault.passing > 0 && fault.passing--)) {
            ++entry;
            continue;
        }
        met.push_back(fault);
        // next(2) counts 2, 1, 0 and is then erased; -1 never counts down.
        entry = fault.remaining > 0 && --fault.remaining == 0 ? m_faults.erase(entry) : std::next(entry);
    }
    return met;
}
