#pragma once

#include <QByteArray>
#include <QList>
#include <QMap>
#include <QString>

class TiXmlElement;

/// A flat XML file of keys and texts, such as the search address ranges.
class CProperties
{
public:
    enum Result { Ok = 0, NotFound = 8 };

    CProperties() = default;
    virtual ~CProperties() = default;

    bool load(const QString& path);
    bool parseElement(const TiXmlElement* element);
    /// Check this first for a key that may be missing, because getValue() logs an error for it.
    bool contains(const QByteArray& key) const { return m_mapProperty.contains(key); }
    int setValue(const QByteArray& key, const QByteArray& value);
    void clear();
    /// Replaces the file as a whole; false when it could not be written.
    bool save();
    int getValue(const QByteArray& key, QByteArray& value, bool lastPartOnly = false) const;
    int getValue(const QByteArray& key, const QByteArray& defaultValue, QByteArray& value,
                 bool lastPartOnly = false) const;

private:
    QString m_strPath;
    QMap<QByteArray, QByteArray> m_mapProperty;
    QList<QByteArray> m_lstElement;
};
