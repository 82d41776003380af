#pragma once

#include "Fault.h"

#include <map>
#include <vector>

struct Device;

/// What is being asked of a device: faults and counters select by it.
struct Request {
    const char* function;
    int command = 0;
    int channel = -1;
    QByteArray path = {};
    /// Where the caller wants the answer: a fault may change what stands there in the end.
    void* answer = nullptr;
    int size = 0;
};

/// The faults in force.
class Faults
{
public:
    int add(const Fault& fault);
    void remove(int id) { m_faults.erase(id); }
    void clear() { m_faults.clear(); }

    /// All that this call meets, counted down. The device may be null: nobody at the address.
    std::vector<Fault> meet(const Device* device, const Request& request);

private:
    std::map<int, Fault> m_faults;
    int m_lastId = 0;
};
