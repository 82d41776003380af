#pragma once

#include "Configuration.h"

// Where a record is more than bytes that come back as they were written.

/// The record as the device reports it now: its address, ports and time come from the device, not from what
/// was once written. What the caller had in the buffer can be part of the question. Returns a KAVRIX_ERROR_E.
int completeRecord(Device& device, int channel, int command, const QByteArray& question, QByteArray& record);

/// Does what the write means before the record is kept. May refuse, change what is kept, or leave it empty
/// when there is nothing of its own to keep.
int obeyRecord(Device& device, int channel, int command, QByteArray& record);

/// An address given by hand ends DHCP.
void endDhcp(Device& device);

/// The device takes its time from the network.
bool followsNtp(Device& device);
