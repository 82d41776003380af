#include "InputLimits.h"

#include <QNetworkReply>
#include <QXmlStreamReader>

namespace
{

constexpr int MostXmlBytes = 4 << 20;
constexpr int MostXmlLevels = 100;
constexpr qint64 MostReplyBytes = 16 << 20;

template <class Text>
bool isWithinLimits(const Text& xml)
{
    if (xml.size() > MostXmlBytes)
        return false;
    QXmlStreamReader reader(xml);
    reader.setNamespaceProcessing(false);
    for (int level = 0; !reader.atEnd();) {
        reader.readNext();
        level += int(reader.isStartElement()) - int(reader.isEndElement());
        // Entities of the document's own could unfold to any size.
        if (level > MostXmlLevels || !reader.entityDeclarations().isEmpty())
            return false;
    }
    return !reader.hasError();
}

} // namespace

bool isXmlWithinLimits(const QString& xml)
{
    return isWithinLimits(xml);
}

bool isXmlWithinLimits(const QByteArray& xml)
{
    return isWithinLimits(xml);
}

void limitReplySize(QNetworkReply* reply)
{
    const auto check = [reply] {
        if (reply->isRunning() && reply->bytesAvailable() > MostReplyBytes)
            reply->abort();
    };
    QObject::connect(reply, &QNetworkReply::readyRead, reply, check, Qt::QueuedConnection);
}
