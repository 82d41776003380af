#include "CProperties.h"

#include "CVTLogThread.h"
#include "InputLimits.h"

#include <QFile>
#include <QSaveFile>

#include <tinyxml.h>

bool CProperties::load(const QString& path)
{
    m_strPath = path;
    m_mapProperty.clear();
    m_lstElement.clear();

    TiXmlDocument document;
    QFile file(path);
    const QByteArray xml = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    if (isXmlWithinLimits(xml))
        document.Parse(xml.constData(), nullptr, TIXML_ENCODING_UTF8);
    if (document.Error() || document.NoChildren()) {
        LOG_ERROR(QStringLiteral("Load xml file [%1] failed").arg(path));
        return false;
    }
    return parseElement(document.RootElement());
}

bool CProperties::parseElement(const TiXmlElement* element)
{
    if (!element) {
        LOG_ERROR("Param is null");
        return false;
    }
    for (const TiXmlNode* node = element->FirstChild(); node; node = node->NextSibling()) {
        if (node->ToText()) {
            const QByteArray key = m_lstElement.join('/');
            // The first text of a key counts.
            if (!m_mapProperty.contains(key))
                m_mapProperty.insert(key, node->Value());
        } else if (node->ToElement()) {
            m_lstElement.append(node->Value());
            parseElement(node->ToElement());
            m_lstElement.removeLast();
        }
    }
    return true;
}

int CProperties::setValue(const QByteArray& key, const QByteArray& value)
{
    m_mapProperty.insert(key, value);
    return Ok;
}

void CProperties::clear()
{
    m_mapProperty.clear();
}

bool CProperties::save()
{
    TiXmlDocument document;
    document.LinkEndChild(new TiXmlDeclaration("1.0", "utf-8", ""));
    auto* root = new TiXmlElement("root");
    document.LinkEndChild(root);
    for (auto property = m_mapProperty.cbegin(); property != m_mapProperty.cend(); ++property) {
        if (property.key().isEmpty() || property.key().contains('/')) {
            LOG_ERROR(QStringLiteral("Save xml file [%1] failed: it would not be flat").arg(m_strPath));
            return false;
        }
        auto* element = new TiXmlElement(property.key().constData());
        element->LinkEndChild(new TiXmlText(property.value().constData()));
        root->LinkEndChild(element);
    }
    TiXmlPrinter printer;
    document.Accept(&printer);

    QSaveFile file(m_strPath);
    const bool saved = file.open(QIODevice::WriteOnly) &&
                       file.write(printer.CStr(), qint64(printer.Size())) == qint64(printer.Size()) &&
                       file.commit();
    if (!saved)
        LOG_ERROR(QStringLiteral("Save xml file [%1] failed: %2").arg(m_strPath, file.errorString()));
    return saved;
}

int CProperties::getValue(const QByteArray& key, QByteArray& value, bool lastPartOnly) const
{
    for (auto property = m_mapProperty.cbegin(); property != m_mapProperty.cend(); ++property) {
        const QByteArray& stored = property.key();
        if ((lastPartOnly ? stored.mid(stored.lastIndexOf('/') + 1) : stored) == key) {
            value = property.value();
            return Ok;
        }
    }
    LOG_ERROR(QStringLiteral("Value of property [%1] not found").arg(QString::fromUtf8(key)));
    return NotFound;
}

int CProperties::getValue(const QByteArray& key, const QByteArray& defaultValue, QByteArray& value,
                          bool lastPartOnly) const
{
    const int result = getValue(key, value, lastPartOnly);
    if (result != Ok)
        value = defaultValue;
    return result;
}
