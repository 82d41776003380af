#pragma once

#include "CUpgradeLogin.h"

/// Brings firmware onto the chosen channels of a recorder, and onto the recorder itself if that was ordered
/// too. Channels that get the same file get it together; the recorder comes last, because it restarts.
class CRecorderUpgrade
{
public:
    /// True when a recorder is upgraded in this way, alone or with channels.
    static bool isNeededFor(const CUIDeviceBean& order);
    /// False for an order that names nothing to upgrade.
    static bool hasWork(const CUIDeviceBean& order) { return !groups(order).isEmpty(); }

    /// `version` is what the recorder has told after the login.
    CRecorderUpgrade(CUpgradeLogin& login, const QString& version, int timeOutSeconds);
    /// Blocks for the whole upgrade.
    void run();

private:
    /// Channels that get the same file. Channel 0 is the recorder itself.
    struct Group {
        QString path;
        QList<int> channels;
    };

    static QList<Group> groups(const CUIDeviceBean& order);
    int reasonToLeaveOut(int channel) const;
    void leaveOut(Group& group);
    void carryOn(int status);
    bool send(const Group& group);
    void follow(int channel);
    bool takeChannelState(int channel, const stUpgradeStatus& state);
    bool takeRecorderState(const stUpgradeStatus& state);
    void setChannelResult(int channel, int status);
    void reportGroup(const Group& group, int status);
    void reportChannel(int channel, int status, int result);

    CUpgradeLogin& m_login;
    CUIDeviceBean& m_dev;
    const QString m_version;
    const int m_timeOutSeconds;
};
