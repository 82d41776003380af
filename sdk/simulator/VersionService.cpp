#include "VersionService.h"

#include "Site.h"

#include <QDomDocument>
#include <QHash>
#include <QJsonObject>
#include <QRegularExpression>
#include <QVersionNumber>

#include <initializer_list>
#include <utility>

using Items = std::initializer_list<std::pair<const char*, QString>>;

static QJsonValue packageSetting(const char* name)
{
    return Site::instance().settings().value("packages").toObject().value(QLatin1String(name));
}

static qint64 packageSize()
{
    return qint64(packageSetting("size").toDouble(300000));
}

/// Versions are compared by the numbers in them, from the left.
static QVersionNumber numbersOf(const QString& version)
{
    QVector<int> numbers;
    for (const QString& digits : version.split(QRegularExpression("\\D+"), Qt::SkipEmptyParts))
        numbers.append(digits.toInt());
    return QVersionNumber(numbers);
}

static QByteArray message(const Items& items)
{
    QDomDocument document;
    document.appendChild(document.createProcessingInstruction("xml", R"(version="1.0" encoding="UTF-8")"));
    QDomElement root = document.createElement("root");
    document.appendChild(root);
    for (const auto& [name, text] : items) {
        QDomElement item = document.createElement(name);
        item.appendChild(document.createTextNode(text));
        root.appendChild(item);
    }
    return document.toString(1).toLatin1();
}

static QByteArray answerUpdate(const QDomElement& question, const QString& host)
{
    const auto item = [&question](const char* name) { return question.firstChildElement(name).text(); };
    const QString model = item("dt").section('@', 0, 0);
    const QString latest =
        Site::instance().settings().value("latestVersions").toObject().value(model).toString();
    if (latest.isEmpty() || numbersOf(latest) <= numbersOf(item("ev")))
        return message({{"t", "Update"}, {"sn", item("sn")}, {"uf", "false"}});
    return message({{"t", "Update"},
                    {"sn", item("sn")},
                    {"uf", "true"},
                    {"ev", latest},
                    {"date", "2024-05-20"},
                    {"url", QString("http://%1/firmware/%2_%3.zip").arg(host, model, latest)},
                    {"vd", "Fixes known issues."},
                    {"size", QString::number(packageSize())}});
}

/// Test firmware: a line that says for whom it is, then bytes without a meaning.
static HttpReply package(const QString& name)
{
    const int split = name.lastIndexOf('_');
    if (split < 0 || !name.endsWith(".zip"))
        return {404, {}};
    const QString model = name.left(split);
    const QString version = name.mid(split + 1).chopped(4);
    const QByteArray header = QString("KXFW model=%1 version=%2\n").arg(model, version).toUtf8();
    HttpReply reply{200, header};
    reply.filling = qMax<qint64>(0, packageSize() - header.size());
    reply.takes = packageSetting("takes").toDouble();
    return reply;
}

HttpReply answerVersionService(const HttpRequest& request)
{
    const QString path = request.url.path();
    const QString host = request.url.host();
    if (path.startsWith("/firmware/"))
        return package(path.section('/', -1));
    if (path != "/u" || request.method != "POST")
        return {404, {}};

    QDomDocument question;
    question.setContent(request.body);
    const QDomElement root = question.documentElement();
    const QString kind = root.firstChildElement("t").text();
    if (kind == "Query") {
        return {200, message({{"t", kind}, {"ua", host}, {"sn", root.firstChildElement("sn").text()}})};
    }
    if (kind == "Update")
        return {200, answerUpdate(root, host)};
    return {400, {}};
}
