#include "CXmlDocHelper.h"

#include "InputLimits.h"

#include <QFile>

void CXmlDocHelper::newDocument(const QString& root)
{
    clear();
    appendChild(createProcessingInstruction("xml", R"(version="1.0" encoding="UTF-8")"));
    appendChild(createElement(root));
}

void CXmlDocHelper::addTextElement(const QString& name, const QString& text)
{
    QDomElement element = createElement(name);
    element.appendChild(createTextNode(text));
    firstChildElement().appendChild(element);
}

int CXmlDocHelper::loadFile(const QString& path)
{
    clear();
    m_mapText.clear();
    QFile file(path);
    const QByteArray xml = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    if (!isXmlWithinLimits(xml) || !setContent(xml))
        return Unreadable;
    collect(documentElement());
    return Ok;
}

int CXmlDocHelper::loadString(const QString& xml)
{
    clear();
    m_mapText.clear();
    if (!isXmlWithinLimits(xml) || !setContent(xml))
        return Unreadable;
    collect(documentElement());
    return Ok;
}

void CXmlDocHelper::collect(const QDomNode& parent)
{
    for (QDomNode node = parent.firstChild(); !node.isNull(); node = node.nextSibling()) {
        if (node.isElement())
            collect(node);
        else if (node.nodeType() == QDomNode::TextNode)
            m_mapText.insert(parent.nodeName(), node.nodeValue());
    }
}

int CXmlDocHelper::getString(const QString& name, QString& text) const
{
    text = m_mapText.value(name);
    return m_mapText.contains(name) ? Ok : NotFound;
}

int CXmlDocHelper::getInt(const QString& name, int defaultValue, int& value) const
{
    value = getIntValue(name, defaultValue);
    return m_mapText.contains(name) ? Ok : NotFound;
}

int CXmlDocHelper::getIntValue(const QString& name, int defaultValue) const
{
    const auto text = m_mapText.constFind(name);
    return text == m_mapText.cend() ? defaultValue : text->toInt();
}
