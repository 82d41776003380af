#include "Capabilities.h"

QByteArray capabilityRecord(const Device&, int, int)
{
    return {};
}

QByteArray defaultRecord(const Device&, int, int)
{
    return {};
}
