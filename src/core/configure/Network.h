#pragma once

#include "KavrixSDK.h"
#include "configure/DeviceOperation.h"

enum NETWORK_SERVICE_E { NETWORK_SERVICE_DNS = 0, NETWORK_SERVICE_PORTS = 1, NETWORK_SERVICE_VRP = 2 };

/// Copies the record that belongs to the kind; any other kind fails without a call.
DeviceOperation writeNetworkService(ULONG kind, const void* record);
DeviceOperation writeSnmp(const KAVRIX_SNMP_INFO_S& info);
/// The mode is 0 for standard and 1 for compatible authentication.
DeviceOperation writeOnvifAuthentication(int mode);
