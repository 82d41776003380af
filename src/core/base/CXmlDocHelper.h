#pragma once

#include <QDomDocument>
#include <QMap>
#include <QString>

/// Small XML documents: a root that holds text elements. Serialise with toString(1).
class CXmlDocHelper : public QDomDocument
{
public:
    enum Result { Ok = 0, Unreadable = 1, NotFound = 8 };

    void newDocument(const QString& root);
    void addTextElement(const QString& name, const QString& text);

    int loadFile(const QString& path);
    int loadString(const QString& xml);

    int getString(const QString& name, QString& text) const;
    int getInt(const QString& name, int defaultValue, int& value) const;
    int getIntValue(const QString& name, int defaultValue) const;

private:
    void collect(const QDomNode& node);
    QMap<QString, QString> m_mapText;
};
