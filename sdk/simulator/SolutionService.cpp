/*
 * Answers questions about solutions and their firmware tables with JSON or small files made up on
 * the spot from the site's settings. cases() flattens solutions and versions into one numbered
 * list, and findCase(), file() and packageAddress() all search it. details() hands out file links
 * that carry a case's number, and file() later turns that number back into the case. Nothing is
 * cached, so the numbers hold only as long as the order in the settings does.
 */
#include "SolutionService.h"

#include "Site.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

static const QString requestPath = "/private/devops/solution/";
static const QString addressPath = "/openapi/qrtm/version/downloadurl/get";
static const QString fileHost = "solution-files.example";

/// Every version of every solution, oldest first, each with its solution's type and name and an id.
static QList<QJsonObject> cases()
{
    QList<QJsonObject> all;
    for (const QJsonValue& solution : Site::instance().settings().value("solutions").toArray()) {
        for (const QJsonValue& version : solution["versions"].toArray()) {
            QJsonObject entry = version.toObject();
            entry.insert("type", solution["type"]);
            entry.insert("name", solution["name"]);
            // Numbers run on across solutions: with two versions in the first solution, the second
            // solution's first version gets "3".
            entry.insert("id", QString::number(all.size() + 1));
            all.append(entry);
        }
    }
    return all;
}

/// The last case that agrees with the question in both keys; empty when there is none.
static QJsonObject findCase(const QJsonObject& question, const QString& first, const QString& second)
{
    QJsonObject found;
    for (const QJsonObject& entry : cases()) {
        // No break here: versions stand oldest first, so a question by type and name, which fits
        // all versions of a solution, ends with the newest.
        if (entry[first] == question[first] && entry[second] == question[second])
            found = entry;
    }
    return found;
}

static HttpReply data(const QString& key, const QJsonValue& value)
{
    const QJsonObject root{{"code", 200}, {"data", QJsonObject{{key, value}}}};
    return {200, QJsonDocument(root).toJson(QJsonDocument::Compact)};
}

static HttpReply profileList()
{
    QJsonArray list;
    for (const QJsonValue& solution : Site::instance().settings().value("solutions").toArray()) {
        QJsonArray versions;
        for (const QJsonValue& version : solution["versions"].toArray())
            versions.append(version["version"]);
        // This id counts solutions, not versions, so it is not the number that file() expects in a
        // path.
        list.append(QJsonObject{{"id", QString::number(list.size() + 1)},
                                {"type", solution["type"]},
                                {"name", solution["name"]},
                                {"versionList", versions}});
    }
    return data("solutionList", list);
}

static HttpReply details(QJsonObject entry)
{
    if (entry.isEmpty())
        return {404, {}};
    const QString files = "https://" + fileHost + '/' + entry["id"].toString();
    // The models are left out of the answer; they are served as the table that fileUrl points to.
    entry.remove("models");
    entry.insert("publishTime", 1716163200);
    entry.insert("lastModifyTime", 1716163200);
    entry.insert("diffDescriptionFileUrl", files + "/changes.html");
    // A fileUrl given in the settings wins over the generated one.
    if (!entry.contains("fileUrl"))
        entry.insert("fileUrl", files + "/table.csv");
    return data("solution", entry);
}

/// A mark, then each byte with a mask that follows from its position.
static QByteArray scrambled(QByteArray text)
{
    for (int position = 0; position < text.size(); ++position)
        text[position] = char(text.at(position) ^ (0x5A + 7 * position));
    return "KXMT" + text;
}

static HttpReply file(const QString& path)
{
    // "/3/table.csv" gives 3 and so index 2. A part that is no number gives 0 and index -1, for
    // which value() returns an empty object, as it does beyond the end; both become a 404.
    const QJsonObject entry = cases().value(path.section('/', 1, 1).toInt() - 1);
    if (entry.isEmpty())
        return {404, {}};
    if (path.endsWith("/changes.html"))
        return {200, "<p>" + entry["description"].toString().toHtmlEscaped().toUtf8() + "</p>"};
    QString table = "No.,Model,Kind,Lowest Version,Highest Version\r\n";
    int number = 0;
    for (const QJsonValue& row : entry["models"].toArray()) {
        // All values go into one arg() call, so a percent sign within a model name is not taken
        // for a placeholder. A row holds model, lowest and highest version; the kind stays blank.
        table += QString("%1,%2,,%3,%4\r\n")
                     .arg(QString::number(++number), row[0].toString(), row[1].toString(), row[2].toString());
    }
    return {200, scrambled(table.toLatin1())};
}

/// The request names no model: the version has to tell it.
static HttpReply packageAddress(const QString& version, const QString& host)
{
    for (const QJsonObject& entry : cases()) {
        for (const QJsonValue& row : entry["models"].toArray()) {
            const QString model = row[0].toString().section('@', 0, 0);
            // Only the highest version of a row is compared, and the first match wins. A model
            // "A@B" with version "V2" leads to "A_V2.zip". Without a match the path is empty, but
            // the reply is still a success.
            if (row[2].toString() == version)
                return data("path", QString("https://%1/firmware/%2_%3.zip").arg(host, model, version));
        }
    }
    return data("path", "");
}

bool isSolutionRequest(const HttpRequest& request)
{
    const QString path = request.url.path();
    return request.url.host() == fileHost || path.startsWith(requestPath) || path == addressPath;
}

// Checks run from the general to the special. Files are served before the body is looked at, since
// they need neither POST nor JSON. The package address comes before the brand check, so that
// request needs no brand.
HttpReply answerSolutionService(const HttpRequest& request)
{
    const QString path = request.url.path();
    if (request.url.scheme() != "https")
        return {403, {}};
    if (request.url.host() == fileHost)
        return file(path);

    const QJsonDocument body = QJsonDocument::fromJson(request.body);
    const QJsonObject question = body.object();
    if (request.method != "POST" || !body.isObject())
        return {400, {}};
    if (path == addressPath)
        return packageAddress(question["externalVersion"].toString(), request.url.host());
    if (question["brand"] != "kestrane" && question["brand"] != "none")
        return {400, {}};
    if (path == requestPath + "profile/list")
        return profileList();
    if (path == requestPath + "detail/get")
        return details(findCase(question, "name", "version"));
    if (path == requestPath + "latest/get")
        return details(findCase(question, "type", "name"));
    return {404, {}};
}
