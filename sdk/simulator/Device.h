#pragma once

#include "CallCounts.h"
#include "DeviceClock.h"
#include "RecordTable.h"
#include "Upgrade.h"

#include <QByteArray>
#include <QJsonObject>

#include <map>
#include <memory>
#include <vector>

/// A camera behind a recorder, an encoder input, or a camera's own lens.
struct Channel {
    enum Status { Offline = 0, Online = 1, Unused = 2 };

    int id = 1;
    int status = Online;
    bool lapi = false; ///< configured by LAPI requests
    int access = 0;
    QByteArray name;
    QByteArray model;
    QByteArray serial;
    QByteArray version;
    QJsonValue upgradeEnds; ///< in place of its recorder's trait
};

/// One simulated device: an identity, a clock and the records written into it. Texts are UTF-8.
/// Devices are read and changed with the site locked.
struct Device : std::enable_shared_from_this<Device> {
    // What it is
    int type = 1;
    QByteArray model;
    QByteArray version;
    QByteArray serial;
    QByteArray mac; ///< 12 hex digits
    QByteArray protocolName;
    QByteArray profile; ///< picks capabilities and the records it comes with: "rich", "poor", "recorder", ...
    QJsonObject traits; ///< whatever else the site file says of it; the names stand in DefaultSite.cpp
    std::vector<Channel> channels;

    // How it is reached
    QByteArray name;
    quint32 address = 0;
    quint32 subnetMask = 0xFFFFFF00;
    quint32 gateway = 0;
    int port = 80;
    static constexpr char FactoryUserName[] = "admin";
    static constexpr char FactoryPassword[] = "870293";
    QByteArray userName = FactoryUserName;
    QByteArray password = FactoryPassword;
    quint32 nextAddress = 0; ///< while it changes its address
    bool local = true;       ///< answers an automatic search; otherwise only one for its addresses

    struct {
        quint32 address = 0;
        quint32 subnetMask = 0;
        quint32 gateway = 0;
        int port = 80;
        QByteArray name;
        int timeZone = 0;
    } factory; ///< what restoring leads back to

    // What it keeps
    RecordTable records;
    DeviceClock clock;

    // How it fares
    enum Presence { Present, Restarting, Gone };
    Presence presence = Present;
    int absences = 0;                ///< how often it has left so far
    int starts = 1;                  ///< sessions of an earlier start are lost
    std::map<int, Upgrade> upgrades; ///< by channel, 0 the device itself
    int packs = 0;                   ///< diagnosis packs asked for; the last one can be had
    int packQueries = 0;

    // What tests ask for
    int openSessions = 0;
    int imports = 0;
    CallCounts calls;

    const Channel* channel(int id) const;
    bool isFrontEnd() const { return type >= 1 && type <= 6; }
    bool isRecorder() const { return type >= 101 && type <= 103; }
    bool isDisplayControl() const { return type == 201 || type == 202 || type == 301; }
    QByteArray macWithColons() const;
};
