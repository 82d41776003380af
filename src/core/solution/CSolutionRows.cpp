#include "CSolutionRows.h"

#include "CSolutionMatch.h"
#include "base/CListFile.h"
#include "base/Csv.h"
#include "device/LoginHelpers.h"
#include "upgrade/CUpgradeResults.h"
#include "upgrade/UpgradeFile.h"
#include "upgrade/UpgradeTarget.h"

#include <algorithm>

namespace
{

QString identityOf(const CUIDeviceBean& dev)
{
    return addressAndPort(dev) + ' ' + dev.m_strSerialNum;
}

void copyProgress(CUIDeviceBean& row, const CUIDeviceBean& result, qint64 status)
{
    row.m_enUpgradeStatus = status;
    row.m_lProgress = result.m_lProgress;
    row.m_lUpgChnNo = result.m_lUpgChnNo;
}

void copyStatusFields(CUIDeviceBean& row, const CUIDeviceBean& result)
{
    copyProgress(row, result, result.m_enUpgradeStatus);
    row.m_nLoginState = result.m_nLoginState;
    row.m_nLastUpgStatus = result.m_nLastUpgStatus;
    // The package of another page's work is not the solution's.
    if (result.m_enDevTask != DEV_TASK_SOLUTION_UPGRADE && result.m_enDevTask != DEV_TASK_SOLUTION_DOWNLOAD)
        return;
    row.m_bDownloaded &= row.m_strTargetVersion == result.m_strTargetVersion;
    row.m_lstChnUpgResult = result.m_lstChnUpgResult;
    row.m_nUpgradeTarget = result.m_nUpgradeTarget;
    row.m_bCheckFlag = result.m_bCheckFlag;
    row.m_strTargetVersion = result.m_strTargetVersion;
    row.m_strReleaseDate = result.m_strReleaseDate;
    row.m_strDownloadUrl = result.m_strDownloadUrl;
    row.m_strVersionDesc = result.m_strVersionDesc;
    row.m_strFileSize = result.m_strFileSize;
}

/// The row of a recorder with this status tells of the next job of its channels, although it has a status of
/// its own: a download of its package tells nothing more, and a failure of theirs may be made good.
bool givesWayToChannels(qint64 status)
{
    return status == OPERATE_STATUS_WAIT_DOWNLOAD || status == OPERATE_STATUS_DOWNLOADING ||
           status == OPERATE_STATUS_CHN_UPGRADE_FAILED || status == OPERATE_STATUS_CHN_UPGRADE_TIMEOUT;
}

/// A channel that has no result of its own yet shares the fate of its recorder's job.
qint64 channelStatus(const CUIDeviceBean& recorder, int position, qint64 shownStatus)
{
    const int own = recorder.m_lstChnUpgResult.value(position, OPERATE_STATUS_UNUPGRADED);
    const bool hasNone = own == OPERATE_STATUS_UNUPGRADED;
    const bool isFetched = own == OPERATE_STATUS_DOWNLOAD_SUCCEED || own == OPERATE_STATUS_DOWNLOAD_FAILED;
    // The packages of the others are still on their way.
    if (isFetched && recorder.m_enUpgradeStatus == OPERATE_STATUS_DOWNLOADING)
        return OPERATE_STATUS_WAIT_UPGRADE;
    if (!hasNone && own != OPERATE_STATUS_DOWNLOADING)
        return own;
    switch (recorder.m_enUpgradeStatus) {
    case OPERATE_STATUS_DOWNLOADING:
        return hasNone ? shownStatus : own;
    // The job was cancelled: at most the download that was under way has come to its end.
    case OPERATE_STATUS_IDLE:
    case OPERATE_STATUS_UNUPGRADED:
    case OPERATE_STATUS_DOWNLOAD_SUCCEED:
    case OPERATE_STATUS_DOWNLOAD_FAILED:
        return OPERATE_STATUS_IDLE;
    default:
        return OPERATE_STATUS_WAIT_UPGRADE;
    }
}

} // namespace

QList<CUIDeviceBean> CSolutionRows::getTableDevList() const
{
    QList<CUIDeviceBean> rows;
    appendRows({}, rows);
    return rows;
}

void CSolutionRows::appendRows(const QStringList& key, QList<CUIDeviceBean>& rows) const
{
    const QList<CUIDeviceBean> list = m_oDevChnMap.value(key);
    for (const CUIDeviceBean& dev : list) {
        rows.append(dev);
        appendRows(childKey(dev), rows);
    }
}

CSolutionRows::Counts CSolutionRows::counts() const
{
    Counts counts;
    for (const QList<CUIDeviceBean>& list : m_oDevChnMap) {
        counts.total += list.size();
        for (const CUIDeviceBean& dev : list) {
            counts.upgrading += isUpgradeRunning(dev.m_enUpgradeStatus);
            counts.downloading += dev.m_enUpgradeStatus == OPERATE_STATUS_DOWNLOADING;
        }
    }
    return counts;
}

bool CSolutionRows::upgradesChannelsOf(const CUIDeviceBean& recorder) const
{
    const QList<CUIDeviceBean> below = m_oDevChnMap.value(childKey(recorder));
    return std::any_of(below.cbegin(), below.cend(), [](const CUIDeviceBean& row) {
        return isChannelRow(row) && row.m_enDevTask == DEV_TASK_SOLUTION_UPGRADE &&
               (isDevUpgrading(row) || row.m_enUpgradeStatus == OPERATE_STATUS_UPLOAD_SUCCEED);
    });
}

// Finding, adding and moving rows

CSolutionRows::Place CSolutionRows::placeOf(const CUIDeviceBean& dev) const
{
    const Place place = m_placeById.value(dev.m_lDevId);
    // A late result from another project may carry an id that has since been given to another device.
    if (place.position >= 0 && isSameDevice(m_oDevChnMap.constFind(place.key)->at(place.position), dev))
        return place;
    return m_placeByIdentity.value(identityOf(dev));
}

const CUIDeviceBean* CSolutionRows::find(const CUIDeviceBean& dev) const
{
    const Place place = placeOf(dev);
    return place.position < 0 ? nullptr : &m_oDevChnMap.constFind(place.key)->at(place.position);
}

CUIDeviceBean* CSolutionRows::rowOf(const CUIDeviceBean& dev)
{
    const Place place = placeOf(dev);
    return place.position < 0 ? nullptr : &m_oDevChnMap[place.key][place.position];
}

void CSolutionRows::clear()
{
    m_oDevChnMap.clear();
    reindex();
}

void CSolutionRows::updateDevChnMap(const CUIDeviceBean& dev)
{
    const Place place = placeOf(dev);
    if (place.position < 0)
        return append(dev);

    QList<CUIDeviceBean>& list = m_oDevChnMap[place.key];
    const CUIDeviceBean old = std::exchange(list[place.position], dev);
    list[place.position].m_bExpanded = old.m_bExpanded;
    m_placeById.remove(old.m_lDevId);
    m_placeByIdentity.remove(identityOf(old));
    index(place.key, place.position);
    if (childKey(old) == childKey(dev))
        return;
    if (place.key != dev.m_lstParentKey) {
        const CUIDeviceBean moved = list.takeAt(place.position);
        m_oDevChnMap[dev.m_lstParentKey].append(moved);
    }
    moveChildren(childKey(old), childKey(dev));
    reindex();
}

void CSolutionRows::addParent(const CUIDeviceBean& dev)
{
    const CUIDeviceBean* const row = find(dev);
    CUIDeviceBean parent = row ? *row : dev;
    parent.m_lstParentKey = dev.m_lstParentKey;
    parent.m_strIp = dev.m_strIp;
    parent.m_nPort = dev.m_nPort;
    updateDevChnMap(parent);
}

void CSolutionRows::takeAddress(const CUIDeviceBean& dev)
{
    if (CUIDeviceBean* const row = rowOf(dev)) {
        row->m_strDownloadUrl = dev.m_strDownloadUrl;
        row->m_bCheckFlag = dev.m_bCheckFlag;
    }
}

void CSolutionRows::addChosenChannels(const CUIDeviceBean& recorder)
{
    const CUIDeviceBean* const row = find(recorder);
    const QStringList key = childKey(row ? *row : recorder);
    const QList<CUIDeviceBean*> rows = chosenChannelRows(recorder);
    for (int position = 0; position < chosenChannelCount(recorder); ++position) {
        if (rows.value(position))
            continue;
        CUIDeviceBean channel;
        channel.m_lChannelId = recorder.m_arrUpgChnId[position];
        channel.m_strIp = recorder.m_strIp + "_Channel" + QString::number(channel.m_lChannelId);
        channel.m_nPort = recorder.m_nPort;
        const CUIDeviceBean ordered = orderedChannel(recorder, int(channel.m_lChannelId));
        channel.m_strSerialNum = ordered.m_strSerialNum;
        channel.m_strTargetVersion = ordered.m_strTargetVersion;
        channel.m_lstParentKey = key;
        channel.m_enDevTask = DEV_TASK_SOLUTION_UPGRADE;
        channel.m_enUpgradeStatus = OPERATE_STATUS_WAIT_UPGRADE;
        append(channel);
    }
}

void CSolutionRows::append(const CUIDeviceBean& dev)
{
    QList<CUIDeviceBean>& list = m_oDevChnMap[dev.m_lstParentKey];
    list.append(dev);
    if (dev.m_lDevId == -1)
        list.last().m_lDevId = m_nextOwnId--;
    index(dev.m_lstParentKey, list.size() - 1);
}

void CSolutionRows::index(const QStringList& key, int position)
{
    const CUIDeviceBean& dev = m_oDevChnMap.constFind(key)->at(position);
    if (dev.m_lDevId != -1)
        m_placeById.insert(dev.m_lDevId, {key, position});
    m_placeByIdentity.insert(identityOf(dev), {key, position});
}

void CSolutionRows::reindex()
{
    m_placeById.clear();
    m_placeByIdentity.clear();
    for (auto list = m_oDevChnMap.cbegin(); list != m_oDevChnMap.cend(); ++list) {
        for (int position = 0; position < list->size(); ++position)
            index(list.key(), position);
    }
}

void CSolutionRows::moveChildren(const QStringList& from, const QStringList& to)
{
    for (CUIDeviceBean child : m_oDevChnMap.take(from)) {
        const QStringList oldKey = childKey(child);
        child.m_lstParentKey = to;
        // A channel is named after its recorder's address.
        if (isChannelRow(child))
            child.m_strIp = to.last().section('_', 0, 0) + '_' + child.m_strIp.section('_', 1);
        m_oDevChnMap[to].append(child);
        moveChildren(oldKey, childKey(child));
    }
}

void CSolutionRows::takeListed(const QList<CUIDeviceBean>& devices)
{
    for (const CUIDeviceBean& listed : devices) {
        const CUIDeviceBean* const row = m_placeById.contains(listed.m_lDevId) ? find(listed) : nullptr;
        if (!row || isChannelRow(*row) || isDevUpgrading(*row))
            continue;
        CUIDeviceBean dev = *row;
        dev.m_strDevName = listed.m_strDevName;
        dev.m_strVersion = listed.m_strVersion;
        dev.m_strIp = listed.m_strIp;
        dev.m_nPort = listed.m_nPort;
        dev.m_strUserName = listed.m_strUserName;
        dev.m_strPassword = listed.m_strPassword;
        updateDevChnMap(dev);
    }
}

bool CSolutionRows::takeCameraVersions(const QList<CUIDeviceBean>& recorders)
{
    bool anyChanged = false;
    for (const CUIDeviceBean& recorder : recorders) {
        const CUIDeviceBean* const row = find(recorder);
        const auto list = row ? m_oDevChnMap.find(childKey(*row)) : m_oDevChnMap.end();
        if (list == m_oDevChnMap.end())
            continue;
        for (CUIDeviceBean& channel : *list) {
            for (const CUIDeviceBean& camera : recorder.m_lstChannel) {
                // Another camera may have been connected to the channel.
                if (camera.m_lChannelId != channel.m_lChannelId ||
                    serialsDiffer(camera.m_strSerialNum, channel.m_strSerialNum))
                    continue;
                anyChanged |= channel.m_strVersion != camera.m_strVersion;
                channel.m_strVersion = camera.m_strVersion;
            }
        }
    }
    return anyChanged;
}

// Progress

/// One entry for each chosen channel of the record; null for a channel without a row.
QList<CUIDeviceBean*> CSolutionRows::chosenChannelRows(const CUIDeviceBean& recorder)
{
    const CUIDeviceBean* const row = find(recorder);
    const auto list = m_oDevChnMap.find(childKey(row ? *row : recorder));
    if (!targetsChannels(recorder) || list == m_oDevChnMap.end())
        return {};
    QHash<qint64, CUIDeviceBean*> byChannel;
    for (CUIDeviceBean& channel : *list)
        byChannel.insert(channel.m_lChannelId, &channel);
    QList<CUIDeviceBean*> rows;
    for (int position = 0; position < chosenChannelCount(recorder); ++position)
        rows.append(byChannel.value(recorder.m_arrUpgChnId[position]));
    return rows;
}

void CSolutionRows::updateDevStatus(const QList<CUIDeviceBean>& results)
{
    for (CUIDeviceBean result : results) {
        takeResult(result);
        // The row of a restored task has an id of its own, and its device may be listed elsewhere by now.
        const Place place = m_placeByIdentity.value(identityOf(result));
        const qint64 rowId =
            place.position < 0 ? -1 : m_oDevChnMap.constFind(place.key)->at(place.position).m_lDevId;
        if (rowId < -1 && rowId != result.m_lDevId) {
            result.m_lDevId = rowId;
            takeResult(result);
        }
    }
}

void CSolutionRows::takeResult(const CUIDeviceBean& result)
{
    if (result.m_enDevTask == DEV_TASK_SOLUTION_UPGRADE && result.m_lUpgChnNum != 0)
        mergeChnResults(result);
    else if (CUIDeviceBean* const row = rowOf(result))
        copyStatusFields(*row, result);
}

void CSolutionRows::mergeChnResults(const CUIDeviceBean& result)
{
    CUIDeviceBean* const recorder = rowOf(result);
    const QList<CUIDeviceBean*> channels = chosenChannelRows(result);
    // After a visit to another project the channels have no rows. The recorder's row tells of them then.
    const bool lacksRows = channels.isEmpty() || channels.contains(nullptr);
    if (recorder && givesWayToChannels(recorder->m_enUpgradeStatus))
        recorder->m_nUpgradeTarget = result.m_nUpgradeTarget;
    if (recorder &&
        (targetsItself(result) || lacksRows || recorder->m_nUpgradeTarget == UPGRADE_TARGET_CHANNELS))
        copyProgress(*recorder, result, result.m_enUpgradeStatus);
    for (int position = 0; position < channels.size(); ++position) {
        if (CUIDeviceBean* const row = channels[position])
            copyProgress(*row, result, channelStatus(result, position, row->m_enUpgradeStatus));
    }
}

void CSolutionRows::release(const QList<CUIDeviceBean>& records, int waitingStatus)
{
    for (const CUIDeviceBean& record : records) {
        QList<CUIDeviceBean*> rows = chosenChannelRows(record);
        if (record.m_nUpgradeTarget != UPGRADE_TARGET_CHANNELS)
            rows.append(rowOf(record));
        for (CUIDeviceBean* const row : qAsConst(rows)) {
            if (row && row->m_enUpgradeStatus == waitingStatus)
                row->m_enUpgradeStatus = OPERATE_STATUS_IDLE;
        }
    }
}

void CSolutionRows::reevaluate(const CSolutionMatch& match, bool onlyFailures)
{
    for (QList<CUIDeviceBean>& list : m_oDevChnMap) {
        for (CUIDeviceBean& dev : list) {
            if (!onlyFailures || isUpgradeFailure(dev) || isDownloadFailure(dev))
                match.renewRange(dev);
        }
    }
}

void CSolutionRows::carryOver(DeviceTree& offered) const
{
    for (QList<CUIDeviceBean>& list : offered) {
        for (CUIDeviceBean& dev : list) {
            const CUIDeviceBean* const row = find(dev);
            if (!row)
                continue;
            copyProgress(dev, *row, row->m_enUpgradeStatus);
            if (row->m_strTargetVersion == dev.m_strTargetVersion) {
                dev.m_strDownloadUrl = row->m_strDownloadUrl;
                dev.m_bDownloaded = row->m_bDownloaded;
                dev.m_bCheckFlag = row->m_bCheckFlag;
            }
        }
    }
}

bool CSolutionRows::writeExportFile(const QString& path) const
{
    const QList<TEMPLATE_COLUMN_E> columns{TEMPLATE_COLUMN_IP, TEMPLATE_COLUMN_PORT, TEMPLATE_COLUMN_MODEL,
                                           TEMPLATE_COLUMN_VERSION, TEMPLATE_COLUMN_RESULT};
    QList<QStringList> lines{UpgradeFile::titles(columns)};
    for (CUIDeviceBean& dev : getTableDevList()) {
        dev.m_strModel = asPlainCell(dev.m_strModel);
        dev.m_strVersion = asPlainCell(dev.m_strVersion);
        // The result of a running upgrade is the text of this status, which would otherwise tell of the last
        // login.
        dev.m_enOperateStatus = dev.m_enUpgradeStatus;
        lines.append(UpgradeFile::getTemplateRow(dev, columns));
    }
    return CListFile::write(path, lines, false);
}
