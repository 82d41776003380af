#pragma once

#include <QByteArray>

struct Device;

// The configuration records of a device, as its callers and its LAPI see them: what was written last, else
// what the profile comes with, else zeros. Values that the device itself knows better are put in on the way.

/// A pair of commands for one record.
struct RecordKind {
    enum Scope { WholeDevice, PerChannel };
    enum Devices { All, FrontEnds, Recorders };

    int read;  ///< 0 for a record that can only be written
    int write; ///< 0 for one that can only be read
    int size;
    Scope scope;
    Devices devices = All;
};

/// Null for a command that no device knows.
const RecordKind* recordKind(int command);

/// Records that have calls of their own are kept among the others, under numbers that no command has.
enum OwnRecord {
    SystemTimeRecord = 10001,
    SnmpRecord,
    AuthModeRecord,
    CloudRecord,
    LocationRecord,
    RelatedDevicesRecord,
    OsdPictureRecord,
    RecordPlanRecord, ///< LAPI: the week plan of the SD card
    IntercomProtocolRecord,
    ManageServiceRecord,
    KvmRecord,
    HttpAuthRecord,
    RtspAuthRecord,
};

/// The channel that a caller means: -1 is the only one of a device. -1 when there is no such channel.
int resolveChannel(const Device& device, int channel);

/// Both take the reading or the writing command and return a KAVRIX_ERROR_E. For KAVRIX_GET_SPECIFIC_SCENE
/// the record says on the way in which template is meant.
int readRecord(Device& device, int channel, int command, QByteArray& record);
int writeRecord(Device& device, int channel, int command, const QByteArray& record);
