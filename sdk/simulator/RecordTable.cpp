/*
 * Keeps raw record bytes in an ordered map by command and channel, and turns the map into JSON and
 * back. Each entry becomes a text key and a compressed Base64 value, and fromJson undoes exactly
 * these steps.
 */
#include "RecordTable.h"

#include <algorithm>

QByteArray RecordTable::value(int command, int channel) const
{
    const auto found = m_records.find({command, channel});
    return found == m_records.end() ? QByteArray() : found->second;
}

void RecordTable::set(int command, int channel, const QByteArray& record)
{
    m_records[{command, channel}] = record;
}

void RecordTable::remove(int command, int channel)
{
    m_records.erase({command, channel});
}

void RecordTable::copy(const RecordTable& other, std::initializer_list<int> commands)
{
    for (int command : commands) {
        // Removed first, so that a record missing in the other table disappears here too.
        remove(command, 0);
        if (!other.value(command, 0).isEmpty())
            set(command, 0, other.value(command, 0));
    }
}

void RecordTable::clear(std::initializer_list<int> kept)
{
    for (auto record = m_records.begin(); record != m_records.end();) {
        const bool keep = std::find(kept.begin(), kept.end(), record->first.first) != kept.end();
        // Erasing invalidates the iterator, so the loop goes on from the one that erase returns.
        record = keep ? std::next(record) : m_records.erase(record);
    }
}

// Most records are zeros with a few values between them: packed, a site's state stays readable in size.
QJsonObject RecordTable::toJson() const
{
    QJsonObject json;
    for (const auto& [key, record] : m_records) {
        // Command 120 on channel 2 gets the key "120/2", which fromJson splits at the slash.
        json.insert(QStringLiteral("%1/%2").arg(key.first).arg(key.second),
                    QString::fromLatin1(qCompress(record).toBase64()));
    }
    return json;
}

void RecordTable::fromJson(const QJsonObject& json)
{
    // The loaded state replaces the present one and is not merged into it.
    m_records.clear();
    for (auto entry = json.begin(); entry != json.end(); ++entry) {
        const QString key = entry.key();
        const QByteArray record = qUncompress(QByteArray::fromBase64(entry.value().toString().toLatin1()));
        m_records[{key.section('/', 0, 0).toInt(), key.section('/', 1, 1).toInt()}] = record;
    }
}
