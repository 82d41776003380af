/*
 * Turns each question into a JSON POST, picks the needed part out of the reply and hands it to the
 * caller's callback as an optional. The four queries go through post(), which gives the reply's
 * "data" object to a small parser, while a table goes through CFileDownload and finishDownload().
 * Both ways begin with drop() and share m_reply and m_download, so starting a query also cancels a
 * table download, and the other way round.
 */
#include "CSolutionService.h"

#include "base/CCustomizedProduct.h"
#include "base/CFileDownload.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "base/InputLimits.h"
#include "device/CReplyTimeout.h"
#include "upgrade/CloudMessage.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>

#include <cstdio>

namespace
{

constexpr int RequestLimit = 5000;
constexpr int TableLimit = 30000;
const QString SolutionUrl = QStringLiteral("https://solutions.example/private/devops/solution/");

// Shared by all instances and applied when a limit is started: at 10, the 30000 ms for a table
// become 3000. Limits that are already running keep their length.
double timeScale = 1;

QString brand()
{
    return CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized ? "none" : "kestrane";
}

stSolutionProfile parseSolutionProfile(const QJsonObject& element)
{
    // A missing or mistyped field becomes empty text or an empty list, so one poor entry does not
    // fail the whole list.
    stSolutionProfile profile{
        element["id"].toString(), element["type"].toString(), element["name"].toString(), {}};
    const QJsonArray versions = element["versionList"].toArray();
    for (const QJsonValue& version : versions)
        profile.versionList.append(version.toString());
    return profile;
}

std::optional<QList<stSolutionProfile>> parseSolutionProfileList(const QJsonObject& data)
{
    // Without the array there is no answer at all, which callers can tell from an empty array:
    // that one gives an empty list.
    if (!data["solutionList"].isArray())
        return {};
    LOG_INFO("CSoultionUgdForm::slotNetworkFinished deal solution profile list");
    QList<stSolutionProfile> profiles;
    const QJsonArray elements = data["solutionList"].toArray();
    for (const QJsonValue& element : elements)
        profiles.append(parseSolutionProfile(element.toObject()));
    return profiles;
}

/// Nothing unless the reply has a version of the solution that was asked for.
std::optional<CUgdCaseDetailInfo> parseCaseDetail(const QJsonObject& data, const CUgdCaseDetailInfo& asked)
{
    const QJsonObject solution = data["solution"].toObject();
    CUgdCaseDetailInfo info;
    info.id = solution["id"].toString();
    info.type = solution["type"].toString();
    info.name = solution["name"].toString();
    info.description = solution["description"].toString();
    info.version = solution["version"].toString();
    info.publishTime = solution["publishTime"].toInt();
    info.lastModifyTime = solution["lastModifyTime"].toInt();
    info.diffDescriptionFileUrl = solution["diffDescriptionFileUrl"].toString();
    info.fileUrl = solution["fileUrl"].toString();
    // An absent "solution" leaves the texts empty and fails isComplete(). The version is not
    // compared here, because getLatestSolution() cannot know it beforehand.
    if (!info.isComplete() || info.title() != asked.title())
        return {};
    return info;
}

bool makeFolder(const QString& folder)
{
    // mkdir() creates a single level and fails when the parent is missing, so nested folders have
    // to be made from the top down.
    if (QFileInfo(folder).isDir() || QDir().mkdir(folder))
        return true;
    LOG_ERROR(QStringLiteral("downloadCsvFile make dir failed: %1").arg(folder));
    return false;
}

} // namespace

CSolutionService::CSolutionService() : m_pNetManager(new QNetworkAccessManager(this))
{
}

CSolutionService::~CSolutionService()
{
    // Removes an unfinished table file and cuts the reply's connection while the members still
    // exist.
    drop();
}

void CSolutionService::setTimeScale(double scale)
{
    // Has to be above zero, since the limits are divided by it.
    timeScale = scale;
}

void CSolutionService::querySolutionProfileList(const Answer<QList<stSolutionProfile>>& answer)
{
    post("querySolutionProfileList request url is %1 ,request data is %2", SolutionUrl + "profile/list",
         {{"brand", brand()}}, [answer](const QJsonObject& data) { answer(parseSolutionProfileList(data)); });
}

void CSolutionService::getSolutionDetail(const CUgdCaseDetailInfo& info,
                                         const Answer<CUgdCaseDetailInfo>& answer)
{
    post("getSolutionDetail request url is %1,request data is %2", SolutionUrl + "detail/get",
         {{"brand", brand()}, {"name", info.name}, {"version", info.version}},
         [info, answer](const QJsonObject& data) {
             const std::optional<CUgdCaseDetailInfo> details = parseCaseDetail(data, info);
             // parseCaseDetail() has checked type and name, so this adds the version: a reply
             // about another version of the same solution counts as no answer.
             if (!details || !details->isSameCase(info))
                 return answer({});
             LOG_INFO("CSoultionUgdForm::slotNetworkFinished deal solution details");
             answer(details);
         });
}

void CSolutionService::getLatestSolution(const CUgdCaseDetailInfo& info,
                                         const Answer<CUgdCaseDetailInfo>& answer)
{
    post("getLatestSolution request url is %1, request data is %2", SolutionUrl + "latest/get",
         {{"brand", brand()}, {"type", info.type}, {"name", info.name}},
         [info, answer](const QJsonObject& data) {
             // The version may differ from the one in info, as finding a newer one is the purpose
             // of the question.
             const std::optional<CUgdCaseDetailInfo> latest = parseCaseDetail(data, info);
             if (latest)
                 LOG_INFO("CSoultionUgdForm::slotNetworkFinished deal solution latest");
             answer(latest);
         });
}

void CSolutionService::queryDevDownloadUrl(const QString& version, const Answer<QString>& answer)
{
    // An empty version sends an empty object, without the "externalVersion" key.
    post("queryDevDownloadUrl request url is %1,request data is %2",
         "https://" + cloudHost() + "/openapi/qrtm/version/downloadurl/get",
         version.isEmpty() ? QJsonObject() : QJsonObject{{"externalVersion", version}},
         [answer](const QJsonObject& data) {
             if (!data["path"].isString())
                 return answer({});
             LOG_INFO("CSoultionUgdForm::slotNetworkFinished deal download url");
             answer(data["path"].toString());
         });
}

void CSolutionService::post(const char* logPattern, const QString& url, const QJsonObject& body,
                            const std::function<void(const QJsonObject&)>& answer)
{
    // Has to come before m_reply is assigned below, or the earlier reply would stay connected and
    // could still call its own callback.
    drop();
    const QByteArray text = QJsonDocument(body).toJson(QJsonDocument::Compact);
    // Qt's own TLS settings are the ones wanted: secure protocols only, and the certificate is verified.
    QNetworkRequest request = httpRequest(QUrl(url));
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/json");
    request.setHeader(QNetworkRequest::ContentLengthHeader, text.size());
    m_reply = m_pNetManager->post(request, text);
    new CReplyTimeout(m_reply, int(RequestLimit / timeScale));
    // The arg() with two strings fills both places in one pass, so a "%2" inside the url is not
    // mistaken for a placeholder.
    LOG_INFO(QString(logPattern).arg(url, QString::fromUtf8(text)));

    connect(m_reply, &QNetworkReply::finished, this, [this, url, answer] {
        // Cleared before the callback runs, so that isBusy() is false by then and a request
        // started by the callback does not abort this finished reply.
        QNetworkReply* const reply = std::exchange(m_reply, nullptr);
        reply->disconnect(this);
        // The reply is still emitting its signal here, so it must not be deleted directly.
        reply->deleteLater();
        if (reply->error() != QNetworkReply::NoError) {
            LOG_ERROR(QStringLiteral("slotNetworkFinished failed, Request url: %1, ErrorCode:%2.")
                          .arg(url, QString::number(reply->error())));
            // The parsers find none of their keys in an empty object, so each query turns a
            // network error into an empty answer without a path of its own.
            return answer({});
        }
        const QByteArray content = reply->readAll();
        LOG_INFO(
            QStringLiteral(
                "CSoultionUgdForm::slotNetworkFinished parse reauest url is: %1.\n Replay data is: \n%2\n")
                .arg(QUrl(url).path(), maskSecrets(QString::fromUtf8(content))));
        // Text that is no JSON, a top level that is no object and a missing "data" all end as an
        // empty object, just like a network error.
        answer(QJsonDocument::fromJson(content).object().value("data").toObject());
    });
}

void CSolutionService::downloadCsvFile(const CUgdCaseDetailInfo& info, const Answer<MatchingTable>& answer)
{
    drop();
    LOG_INFO(QStringLiteral("downloadCsvFile file url is %1").arg(info.fileUrl));
    const QString path = caseCsvPath(info);
    // Failures up to the start of the download call the callback before this method returns.
    if (path.isEmpty()) {
        LOG_ERROR(QStringLiteral("downloadCsvFile make dir failed: %1/%2").arg(info.title(), info.version));
        return answer({});
    }
    const QString folder = QFileInfo(path).path();
    // For "base/T-N/1.csv" this makes "base" first and then "base/T-N".
    if (!makeFolder(QFileInfo(folder).path()) || !makeFolder(folder))
        return answer({});

    // A whole answer may still be no table, so it gets its name only after it has been read.
    m_download = std::make_unique<CFileDownload>(QUrl(info.fileUrl), path + ".new");
    connect(m_download.get(), &CFileDownload::sigFinished, this,
            [this, path, answer](bool whole) { finishDownload(whole, path, answer); });
    // The download is the timer's context, so the timer dies with it. A finished or dropped
    // download therefore cannot be answered a second time by its limit.
    QTimer::singleShot(int(TableLimit / timeScale), m_download.get(),
                       [this, path, answer] { finishDownload(false, path, answer); });
    m_download->start();
}

void CSolutionService::finishDownload(bool whole, const QString& path, const Answer<MatchingTable>& answer)
{
    std::optional<MatchingTable> table;
    if (whole) {
        LOG_INFO("downloadCsvFile ReplyFinished");
        // Reads the ".new" file, so a table that cannot be read never touches the stored one.
        table = loadCaseCsvFile(m_download->path());
    } else {
        LOG_INFO(QStringLiteral("downloadCsvFile::slotDownloadReplyError happeded with error code:%1")
                     .arg(m_download->networkError()));
    }
    // QFile::rename() would refuse to replace an existing file. If the renaming fails, the table
    // is withheld too, so the caller never uses one that was not stored.
    if (table && std::rename(QFile::encodeName(m_download->path()), QFile::encodeName(path)) != 0) {
        LOG_INFO(QStringLiteral("downloadCsvFile open file failed: %1").arg(path));
        table.reset();
    }
    // After a successful rename there is no ".new" file left to remove. After a failure this
    // deletes it.
    drop();
    answer(table);
}

void CSolutionService::drop()
{
    if (QNetworkReply* const reply = std::exchange(m_reply, nullptr)) {
        // abort() emits finished() at once. Still connected, the handler in post() would answer a
        // request that was dropped.
        reply->disconnect(this);
        reply->abort();
        reply->deleteLater();
    }
    if (m_download) {
        // The path has to be copied before the download object that knows it is destroyed. The
        // file is removed only after that.
        const QString unpublished = m_download->path();
        m_download.reset();
        QFile::remove(unpublished);
    }
}

#include "moc_CSolutionService.cpp"
