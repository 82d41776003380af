#pragma once

#include <QString>

// Addresses and masks as people type them.

/// "192.168.1.010 " as 192.168.1.10; what is no address stays as it is.
QString plainAddress(const QString& text);
/// True for a subnet mask in its plain form: ones, then zeros.
bool isMask(const QString& text);
/// False for the address of the network itself and for its broadcast address, which no device can have.
bool isHostAddress(const QString& address, const QString& mask);
/// True when a device can be given this address with this mask and gateway.
bool isUsableAddress(const QString& address, const QString& mask, const QString& gateway);
