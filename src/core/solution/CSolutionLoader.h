#pragma once

#include "CSolutionMatch.h"
#include "CSolutionService.h"
#include "CSolutionSettings.h"

/// Gets a project its solution: the list to choose from, the chosen case with its matching table, and the
/// latest version. It gives the table to the match, and falls back on what is stored when the service fails.
///
/// Each of the three flows replaces the one that runs, and ends with one signal unless it is replaced.
class CSolutionLoader : public QObject
{
    Q_OBJECT

public:
    enum TableResult { TableLoaded, DownloadFailed, NoStoredTable };
    enum LatestResult {
        NoAnswer,
        AlreadyLatest,
        TableFailed, ///< the project keeps its version
        NotStored,
        StoredWithoutTable, ///< the service names no table, so the old one stays in use
        Stored,
    };

    explicit CSolutionLoader(CSolutionMatch& match) : m_match(match) {}

    /// Ends what runs and forgets the case and its table.
    void setProject(const QString& name);
    void renameProject(const QString& name) { m_settings = CSolutionSettings(name); }
    const CSolutionSettings& settings() const { return m_settings; }
    /// The case that the devices are matched against. The user may not have saved it yet.
    const CUgdCaseDetailInfo& currentCase() const { return m_oCaseDetailInfo; }
    bool isBusy() const { return m_service.isBusy(); }
    /// Gives the match the mode that is stored.
    void applyMode();

    void loadProfiles();
    /// Of the case only type, name and version have to be known.
    void slotGetCaseDetails(const CUgdCaseDetailInfo& choice);
    void slotCheckLatestCase();

signals:
    void sigStarted();
    /// Without the service, the list holds the project's stored case alone.
    void sigProfilesLoaded(const QList<stSolutionProfile>& profiles);
    /// There is neither the service nor a stored case.
    void sigProfilesFailed();
    /// After a failed download the stored table is in use, if there is one. Otherwise nothing matches.
    void sigCaseLoaded(CSolutionLoader::TableResult result);
    void sigLatestLoaded(CSolutionLoader::LatestResult result);

private:
    void offerStoredCase();
    void takeDetails(const std::optional<CUgdCaseDetailInfo>& details);
    bool loadStoredTable();
    void takeLatest(const CUgdCaseDetailInfo& latest);
    bool adopt(const CUgdCaseDetailInfo& latest);

    CSolutionMatch& m_match;
    CSolutionSettings m_settings;
    CUgdCaseDetailInfo m_oCaseDetailInfo;
    CSolutionService m_service;
};
