#include "InputLimits.h"

#include <QNetworkReply>
#include <QXmlStreamReader>

#include <algorithm>

namespace
{

constexpr int MostXmlBytes = 4 << 20;
constexpr int MostXmlLevels = 100;
constexpr int MostQuotationMarks = 1000;
constexpr qint64 MostReplyBytes = 16 << 20;

/// Qt's parser compares every attribute of a tag, or of a DOCTYPE's declarations, with all others, and the
/// entities that a document declares could unfold to any size.
template <class Text>
bool hasCheapTags(const Text& xml)
{
    static const QLatin1String doctype("<!DOCTYPE");
    const auto end = xml.cend();
    for (auto tag = std::find(xml.cbegin(), end, '<'); tag != end;) {
        const auto next = std::find(tag + 1, end, '<');
        const bool declares = std::search(tag, next, doctype.begin(), doctype.end()) != next &&
                              std::find(tag, next, '[') != next;
        if (declares || std::count(tag, next, '"') + std::count(tag, next, '\'') > MostQuotationMarks)
            return false;
        tag = next;
    }
    return true;
}

template <class Text>
bool isWithinLimits(const Text& xml)
{
    if (xml.size() > MostXmlBytes || !hasCheapTags(xml))
        return false;
    QXmlStreamReader reader(xml);
    reader.setNamespaceProcessing(false);
    for (int level = 0; !reader.atEnd();) {
        reader.readNext();
        level += int(reader.isStartElement()) - int(reader.isEndElement());
        if (level > MostXmlLevels)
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

QNetworkRequest httpRequest(const QUrl& url)
{
    QNetworkRequest request(url);
    request.setRawHeader("Accept-Encoding", "identity");
    return request;
}

void limitReplySize(QNetworkReply* reply)
{
    const auto check = [reply] {
        if (reply->isRunning() && reply->bytesAvailable() > MostReplyBytes)
            reply->abort();
    };
    QObject::connect(reply, &QNetworkReply::readyRead, reply, check, Qt::QueuedConnection);
}
