#include "CSolutionLoader.h"

#include "base/CVTLogThread.h"

void CSolutionLoader::setProject(const QString& name)
{
    m_service.drop();
    m_settings = CSolutionSettings(name);
    m_oCaseDetailInfo.clear();
    m_match.setTable({});
    applyMode();
}

void CSolutionLoader::applyMode()
{
    m_match.setMode(m_settings.isSmartMode() ? UpgradeMode::Smart : UpgradeMode::Full);
}

void CSolutionLoader::loadProfiles()
{
    m_service.querySolutionProfileList([this](const std::optional<QList<stSolutionProfile>>& profiles) {
        if (profiles)
            emit sigProfilesLoaded(*profiles);
        else if (m_settings.hasCase())
            offerStoredCase();
        else
            emit sigProfilesFailed();
    });
    emit sigStarted();
}

void CSolutionLoader::offerStoredCase()
{
    const CUgdCaseDetailInfo stored = m_settings.storedCase();
    if (stored.name.isEmpty()) {
        LOG_ERROR(
            QStringLiteral("updateSolutionInfo:Get local SolutionCase config failed,CaseName[%1] CaseVersion")
                .arg(m_settings.caseName()));
    }
    LOG_INFO(
        QStringLiteral(
            "updateSolutionInfo:Get local SolutionCase config,solution case name[%1],version[%2],type[%3]")
            .arg(stored.name, stored.version, stored.type));
    emit sigProfilesLoaded({stSolutionProfile{{}, stored.type, stored.name, {stored.version}}});
}

void CSolutionLoader::slotGetCaseDetails(const CUgdCaseDetailInfo& choice)
{
    if (!choice.isComplete()) {
        LOG_ERROR(
            QStringLiteral(
                "slotGetCaseDetails:Get error return:the solution case name[%1] or version[%2] is empty")
                .arg(choice.name, choice.version));
        return;
    }
    // Nothing of the previous case may stay under the new name, also when this flow is replaced half-way.
    if (!choice.isSameCase(m_oCaseDetailInfo)) {
        m_oCaseDetailInfo = choice;
        m_match.setTable({});
    }
    m_service.getSolutionDetail(choice, [this](const auto& details) { takeDetails(details); });
    emit sigStarted();
}

void CSolutionLoader::takeDetails(const std::optional<CUgdCaseDetailInfo>& details)
{
    const CUgdCaseDetailInfo stored = m_settings.storedCase();
    if (details)
        m_oCaseDetailInfo = *details;
    if (stored.isSameCase(m_oCaseDetailInfo)) {
        if (details)
            m_settings.storeCase(*details);
        else
            m_oCaseDetailInfo.description = stored.description;
    }
    LOG_INFO(QStringLiteral("slotGetCaseDetails:The current solution case name[%1],type[%2] version[%3]")
                 .arg(m_oCaseDetailInfo.name, m_oCaseDetailInfo.type, m_oCaseDetailInfo.version));
    applyMode();

    if (!details || details->fileUrl.isEmpty()) {
        emit sigCaseLoaded(loadStoredTable() ? TableLoaded : NoStoredTable);
        return;
    }
    m_service.downloadCsvFile(*details, [this](const std::optional<MatchingTable>& table) {
        if (table)
            m_match.setTable(*table);
        else
            loadStoredTable();
        emit sigCaseLoaded(table ? TableLoaded : DownloadFailed);
    });
}

bool CSolutionLoader::loadStoredTable()
{
    const QString path = caseCsvPath(m_oCaseDetailInfo);
    LOG_INFO(QStringLiteral("slotGetCaseDetails:get solution config file from local cache,file path:[%1]")
                 .arg(path));
    const std::optional<MatchingTable> table = loadCaseCsvFile(path);
    m_match.setTable(table.value_or(MatchingTable()));
    return table.has_value();
}

void CSolutionLoader::slotCheckLatestCase()
{
    m_service.getLatestSolution(m_oCaseDetailInfo, [this](const std::optional<CUgdCaseDetailInfo>& latest) {
        if (latest)
            takeLatest(*latest);
        else
            emit sigLatestLoaded(NoAnswer);
    });
    emit sigStarted();
}

void CSolutionLoader::takeLatest(const CUgdCaseDetailInfo& latest)
{
    if (latest.isSameCase(m_oCaseDetailInfo)) {
        m_oCaseDetailInfo = latest;
        emit sigLatestLoaded(AlreadyLatest);
    } else if (latest.fileUrl.isEmpty()) {
        LOG_ERROR("slotCheckLatestCase:The solution case file url is empty.");
        emit sigLatestLoaded(adopt(latest) ? StoredWithoutTable : NotStored);
    } else {
        m_service.downloadCsvFile(latest, [this, latest](const std::optional<MatchingTable>& table) {
            const LatestResult result = !table ? TableFailed : adopt(latest) ? Stored : NotStored;
            if (result == Stored)
                m_match.setTable(*table, true);
            emit sigLatestLoaded(result);
        });
    }
}

bool CSolutionLoader::adopt(const CUgdCaseDetailInfo& latest)
{
    if (!m_settings.storeCase(latest))
        return false;
    m_oCaseDetailInfo = latest;
    return true;
}

#include "moc_CSolutionLoader.cpp"
