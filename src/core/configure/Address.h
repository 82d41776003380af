#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"
#include "model/Records.h"

DeviceOperation writeNetworkCards(const void* networkCards);
DeviceOperation switchToDhcp();

/// Gives the device of the row its new address and writes the status into the row. With `byNetworkCard`, and
/// for devices that can't be reached without a login, it logs in and changes the record of the first network
/// card.
void changeAddress(CBatchEditNetAddrBean& row, bool byNetworkCard);

/// Reads subnet mask and gateway over the record's login. Both are empty when there is no login or the read
/// fails.
bool readNetworkInfo(CUIDeviceBean& dev);
