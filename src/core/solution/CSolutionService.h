#pragma once

#include "MatchingTable.h"

#include <QObject>

#include <functional>
#include <memory>

class CFileDownload;
class QJsonObject;
class QNetworkAccessManager;
class QNetworkReply;

/// Asks the maker's solution service and version server over HTTPS, and fetches matching tables.
///
/// One request is open at a time: a new one drops the one before. A request that isn't dropped is answered
/// once, by its own reply or its time limit. An error, a bad certificate, silence and a reply that is of no
/// use all give an empty answer.
class CSolutionService : public QObject
{
    Q_OBJECT

public:
    template <class Value>
    using Answer = std::function<void(const std::optional<Value>&)>;

    CSolutionService();
    ~CSolutionService() override;

    /// Lets the time limits of all requests pass so many times faster, to keep up with a simulated site.
    static void setTimeScale(double scale);

    void querySolutionProfileList(const Answer<QList<stSolutionProfile>>& answer);
    /// Asks for the case with this name and version.
    void getSolutionDetail(const CUgdCaseDetailInfo& info, const Answer<CUgdCaseDetailInfo>& answer);
    /// Asks for the latest case of the solution with this type and name.
    void getLatestSolution(const CUgdCaseDetailInfo& info, const Answer<CUgdCaseDetailInfo>& answer);
    /// Asks where the package of a firmware version is.
    void queryDevDownloadUrl(const QString& version, const Answer<QString>& answer);
    /// Fetches the table of a case. It replaces the stored one only when it is whole and can be read.
    void downloadCsvFile(const CUgdCaseDetailInfo& info, const Answer<MatchingTable>& answer);

    /// The open request gets no answer.
    void drop();
    bool isBusy() const { return m_reply || m_download; }

private:
    /// The answer gets the reply's "data".
    void post(const char* logPattern, const QString& url, const QJsonObject& body,
              const std::function<void(const QJsonObject&)>& answer);
    void finishDownload(bool whole, const QString& path, const Answer<MatchingTable>& answer);

    QNetworkAccessManager* m_pNetManager;
    QNetworkReply* m_reply = nullptr;
    std::unique_ptr<CFileDownload> m_download;
};
