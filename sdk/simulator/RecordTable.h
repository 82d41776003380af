#pragma once

#include <QByteArray>
#include <QJsonObject>

#include <map>
#include <utility>

/// What has been written into a device, as bytes: by command (the reading one) and channel.
/// Records that were never written are not in here; configuration reads take the profile's then.
class RecordTable
{
public:
    /// Null when nothing was written.
    QByteArray value(int command, int channel) const;
    void set(int command, int channel, const QByteArray& record);
    void remove(int command, int channel);
    /// Takes over what another table holds of these commands for the whole device, be it nothing.
    void copy(const RecordTable& other, std::initializer_list<int> commands);
    /// Forgets everything but the records of these commands.
    void clear(std::initializer_list<int> kept = {});

    QJsonObject toJson() const;
    void fromJson(const QJsonObject& json);

private:
    std::map<std::pair<int, int>, QByteArray> m_records;
};
