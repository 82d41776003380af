#pragma once

#include "KavrixSDK.h"

#include <QList>
#include <QString>

// What the pages of the basic settings offer and check.

/// Whether a dotted address can be given to a device.
bool isValidHostAddress(const QString& address);
/// The positions of the cards that can be edited on a recorder.
QList<int> editableCards(const KAVRIX_NETWORK_CARDS_S& record);
/// Whether another service of such a device needs the port.
bool isReservedHttpPort(qint64 devType, uint port);

enum class NtpAddress { Ip, Domain, BadFirstField, BadIp, BadDomain };
/// A name that doesn't fit into its field is a bad one.
NtpAddress judgeNtpAddress(const QString& text);
constexpr int NtpIntervals[] = {300, 600, 900, 1800, 3600}; ///< seconds
/// The place of the shortest interval that is not below the device's, or of the longest; -1 below 30 s.
int ntpIntervalIndex(int seconds);

/// The record with SNMP switched off and passwords that nobody knows.
KAVRIX_SNMP_INFO_S snmpSwitchedOff(KAVRIX_SNMP_INFO_S record);
/// Whether this is the filler that earlier versions left in the passwords when they switched SNMP off.
bool isSnmpPlaceholder(const QString& password);
