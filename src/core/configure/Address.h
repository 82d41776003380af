#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"
#include "model/Records.h"

DeviceOperation writeNetworkCards(const void* networkCards);
DeviceOperation switchToDhcp();

/// Gives the device of the row its new address and writes the status into the row. Devices that cannot be
/// reached without a login, or all with the flag, change the record of their first network card instead.
void changeAddress(CBatchEditNetAddrBean& row, bool byNetworkCard);

/// After a login attempt: reads subnet mask and gateway. Both are empty when that fails.
bool readNetworkInfo(CUIDeviceBean& dev);
