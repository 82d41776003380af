/*
 * Parses the address once, so that matching compares numbers.
 */
#include "Fault.h"

#include "Address.h"

Fault& Fault::of(const char* deviceAddress, int devicePort)
{
    address = addressNumber(deviceAddress);
    port = devicePort;
    return *this;
}
