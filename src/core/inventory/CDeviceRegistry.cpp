#include "CDeviceRegistry.h"

#include "DeviceResults.h"
#include "base/CVTLogThread.h"
#include "device/LoginHelpers.h"
#include "model/DeviceAddress.h"
#include "store/DeviceRow.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace
{

/// Ids are counted from 1, so no file holds one from here on.
constexpr qint64 FirstEarlyId = 1 << 30;

void tidy(CUIDeviceBean& dev)
{
    dev.m_lpUserID = nullptr;
    dev.m_asker = nullptr;
    dev.m_lstChannel.clear();
}

/// The stored state of a device is that of an earlier run of the program.
void forgetState(CUIDeviceBean& dev)
{
    dev.m_enOperateStatus = OPERATE_STATUS_IDLE;
    dev.m_nLoginState = LOGIN_STATE_NEW;
}

} // namespace

qint64 CDeviceRegistry::projectId() const
{
    const QReadLocker lock(&m_oDevMapLock);
    return m_lCurProjectId;
}

CDeviceRegistry::DeviceMap CDeviceRegistry::devices() const
{
    const QReadLocker lock(&m_oDevMapLock);
    return m_listed.devices();
}

QList<CUIDeviceBean> CDeviceRegistry::list() const
{
    const QWriteLocker lock(&m_oDevMapLock);
    return m_listed.list();
}

int CDeviceRegistry::count() const
{
    const QReadLocker lock(&m_oDevMapLock);
    return m_listed.size();
}

std::optional<CUIDeviceBean> CDeviceRegistry::find(qint64 id) const
{
    const QReadLocker lock(&m_oDevMapLock);
    const CUIDeviceBean* dev = m_listed.find(lastingId(id));
    return dev ? std::make_optional(*dev) : std::nullopt;
}

std::optional<CUIDeviceBean> CDeviceRegistry::findInAnyProject(qint64 id) const
{
    const QReadLocker lock(&m_oDevMapLock);
    id = lastingId(id);
    for (const CDeviceIndex* devices : {&std::as_const(m_listed), &m_stored.index(), &defaultList()}) {
        if (const CUIDeviceBean* dev = devices->find(id))
            return *dev;
    }
    return std::nullopt;
}

int CDeviceRegistry::countAtAddress(const QString& ip, int port) const
{
    const QReadLocker lock(&m_oDevMapLock);
    return m_listed.countAtAddress(ip, port);
}

std::optional<qint64> CDeviceRegistry::idAtAddress(const QString& ip, int port) const
{
    const QReadLocker lock(&m_oDevMapLock);
    const CUIDeviceBean* dev = m_listed.findByAddress(ip, port);
    return dev ? std::make_optional(dev->m_lDevId) : std::nullopt;
}

void CDeviceRegistry::bringUpToDate(QList<CUIDeviceBean>& devices) const
{
    const QReadLocker lock(&m_oDevMapLock);
    for (int place = 0; place < devices.size(); ++place) {
        const CUIDeviceBean& dev = devices.at(place);
        const CUIDeviceBean* const listed = m_listed.find(lastingId(dev.m_lDevId));
        if (!listed)
            continue;
        const bool hasNewerLogin =
            dev.m_enDevTask != DEV_TASK_DHCP && !hasSameLogin(*listed, dev) && hasAcceptedLogin(*listed);
        if (!hasNewerLogin && isSameAddress(*listed, dev) && listed->m_strSerialNum == dev.m_strSerialNum)
            continue;
        CUIDeviceBean& outdated = devices[place]; // the list stays shared as long as no record is written to
        outdated.m_strIp = listed->m_strIp;
        outdated.m_nPort = listed->m_nPort;
        outdated.m_strSerialNum = listed->m_strSerialNum;
        outdated.m_strMac = listed->m_strMac;
        outdated.m_strDevKey = listed->m_strDevKey;
        if (hasNewerLogin)
            copyLogin(*listed, outdated);
    }
}

QList<CUIDeviceBean> CDeviceRegistry::select(const std::function<bool(const CUIDeviceBean&)>& passes) const
{
    const QWriteLocker lock(&m_oDevMapLock);
    QVector<const CUIDeviceBean*> passed;
    for (const CUIDeviceBean& dev : m_listed.devices()) {
        if (passes(dev))
            passed.append(&dev);
    }
    if (passed.size() == m_listed.size())
        return m_listed.list();
    QList<CUIDeviceBean> selected;
    selected.reserve(passed.size());
    for (const CUIDeviceBean* dev : qAsConst(passed))
        selected.append(*dev);
    return selected;
}

// The stored devices

void CDeviceRegistry::awaitStored()
{
    const QWriteLocker lock(&m_oDevMapLock);
    m_nextEarlyId = qMax(m_nextEarlyId, FirstEarlyId);
}

QList<CUIDeviceBean> CDeviceRegistry::setStored(std::list<CUIDeviceBean> devices, qint64 highestId)
{
    const QWriteLocker lock(&m_oDevMapLock);
    m_stored.load(std::move(devices));
    m_lMaxDevId = qMax(m_lMaxDevId, qMax(highestId, m_stored.index().highestId()));
    if (std::exchange(m_nextEarlyId, 0) == 0)
        return {};

    // Without the file there was only the default project.
    QList<CUIDeviceBean> otherLogin;
    const DeviceMap early = std::exchange(m_listed, {}).devices();
    for (const CUIDeviceBean& found : early) {
        const CUIDeviceBean* stored = m_stored.index().findSame(found);
        CUIDeviceBean dev = found;
        if (stored && !m_listed.find(stored->m_lDevId)) {
            dev.m_lDevId = stored->m_lDevId;
            inherit(dev, *stored);
            const bool isNewer = m_earlyLogins.contains(found.m_lDevId) || stored->m_strUserName.isEmpty();
            copyLogin(isNewer ? found : *stored, dev);
            m_stored.change(dev.m_lDevId, stSqlTask::ModifyDevices, [&](CUIDeviceBean& row) {
                moveDevice(row, dev.m_strIp, dev.m_nPort);
                copyLogin(dev, row);
            });
        } else {
            dev.m_lDevId = newId();
        }
        passOn(found.m_lDevId, dev.m_lDevId);
        put(dev);
        if (dev.m_strUserName != found.m_strUserName || dev.m_strPassword != found.m_strPassword)
            otherLogin.append(dev);
    }
    return otherLogin;
}

bool CDeviceRegistry::hasEarlyLogins() const
{
    const QReadLocker lock(&m_oDevMapLock);
    return m_nextEarlyId != 0 && !m_earlyLogins.isEmpty();
}

QSet<qint64> CDeviceRegistry::storedIdsOf(qint64 projectId) const
{
    QSet<qint64> ids;
    const QReadLocker lock(&m_oDevMapLock);
    for (const CUIDeviceBean& dev : m_stored.index().devices()) {
        if (dev.m_setProjectId.contains(ULONG(projectId)))
            ids.insert(dev.m_lDevId);
    }
    return ids;
}

// Projects

void CDeviceRegistry::showProject(qint64 id)
{
    const QWriteLocker lock(&m_oDevMapLock);
    m_listed.dropList();
    if (m_lCurProjectId == CProjectBean::DefaultProject)
        m_mapDefaultProjectDev = std::move(m_listed);
    m_lCurProjectId = id;
    if (id == CProjectBean::DefaultProject) {
        m_listed = std::exchange(m_mapDefaultProjectDev, {});
        return;
    }
    m_listed = m_stored.index().ofProject(ULONG(id), forgetState);
}

CDeviceRegistry::DeviceMap CDeviceRegistry::defaultDevices() const
{
    const QReadLocker lock(&m_oDevMapLock);
    return defaultList().devices();
}

bool CDeviceRegistry::hasUnsaved() const
{
    const QReadLocker lock(&m_oDevMapLock);
    const DeviceMap& devices = defaultList().devices();
    return std::any_of(devices.cbegin(), devices.cend(),
                       [](const CUIDeviceBean& dev) { return dev.m_setProjectId.isEmpty(); });
}

QList<CUIDeviceBean> CDeviceRegistry::missingFrom(qint64 projectId, QList<CUIDeviceBean> devices) const
{
    const QReadLocker lock(&m_oDevMapLock);
    for (int place = 0; place < devices.size(); ++place) {
        const CUIDeviceBean& dev = devices.at(place);
        const CUIDeviceBean* const listed = defaultList().find(lastingId(dev.m_lDevId));
        if (listed && (listed->m_lDevId != dev.m_lDevId || !isSameRow(*listed, dev) ||
                       listed->m_bLoginRefused != dev.m_bLoginRefused))
            devices[place] = *listed; // the list stays shared as long as no record is written to
    }
    const CDeviceIndex members = m_stored.index().ofProject(ULONG(projectId), [](CUIDeviceBean&) {});
    if (members.size() == 0)
        return devices;
    QList<CUIDeviceBean> missing;
    std::copy_if(devices.cbegin(), devices.cend(), std::back_inserter(missing),
                 [&](const CUIDeviceBean& dev) {
                     if (members.find(dev.m_lDevId))
                         return false;
                     return isIdentified(dev) ? !members.findSame(dev)
                                              : members.countAtAddress(dev.m_strIp, dev.m_nPort) == 0 ||
                                                    members.findUnidentified(dev.m_strIp, dev.m_nPort);
                 });
    return missing;
}

void CDeviceRegistry::addToProject(const QList<CUIDeviceBean>& devices, qint64 id)
{
    const QWriteLocker lock(&m_oDevMapLock);
    const CDeviceIndex members = m_stored.index().ofProject(ULONG(id), [](CUIDeviceBean&) {});
    QList<CUIDeviceBean> saved = devices;
    QList<CUIDeviceBean> replaced;
    for (int place = 0; place < devices.size(); ++place) {
        const CUIDeviceBean& dev = devices.at(place);
        const CUIDeviceBean* const stored = m_stored.index().find(dev.m_lDevId);
        const CUIDeviceBean* const row = members.findUnidentified(dev.m_strIp, dev.m_nPort);
        if (stored && !isIdentified(dev))
            saved[place].m_lDevId = newId(); // another site's device may answer at this address
        else if (stored && !hasSameLogin(dev, *stored))
            copyLogin(*stored, saved[place]); // the listed login was typed and has not worked yet
        if (!row || row->m_lDevId == dev.m_lDevId)
            continue;
        if (!isIdentified(dev))
            saved[place] = completed(saved[place], *row); // with the login that was typed last
        else if (!stored)
            inherit(saved[place], *row);
        replaced.append(*row);
        passOn(row->m_lDevId, saved[place].m_lDevId);
    }
    m_stored.addToProject(saved, id);
    if (!replaced.isEmpty())
        m_stored.removeFromProject(replaced, id);
    if (id == m_lCurProjectId) {
        for (const CUIDeviceBean& row : qAsConst(replaced))
            m_listed.remove(row.m_lDevId);
        for (const CUIDeviceBean& dev : qAsConst(saved)) {
            if (!m_listed.find(dev.m_lDevId))
                m_listed.put(dev);
        }
    }
    for (const CUIDeviceBean& dev : qAsConst(saved))
        copyProjects(dev.m_lDevId);
}

void CDeviceRegistry::deleteProjects(const QList<CProjectBean>& projects, bool areAll)
{
    const QWriteLocker lock(&m_oDevMapLock);
    const QList<qint64> ids = m_stored.index().devices().keys();
    m_stored.deleteProjects(projects, areAll);
    for (const qint64 id : ids)
        copyProjects(id);
}

// Finding and adding

CDeviceRegistry::Found CDeviceRegistry::merge(const stDiscoveryBean& answer,
                                              const CUISearchModeBean& settings)
{
    CUIDeviceBean dev = buildDevFromDiscovery(answer, settings);
    const QWriteLocker lock(&m_oDevMapLock);
    if (const CUIDeviceBean* row = m_listed.findUnidentified(dev.m_strIp, dev.m_nPort))
        return {fillIn(*row, dev), {}};
    if (m_listed.size() >= MostDevices)
        return {};
    const bool newAddress = m_listed.countAtAddress(dev.m_strIp, dev.m_nPort) == 0;
    const bool moved = follow(dev);
    if (m_listed.findSame(dev))
        return {moved, {}};

    if (const CUIDeviceBean* known = findKnown(dev)) {
        dev.m_lDevId = known->m_lDevId;
        inherit(dev, *known);
    } else {
        dev.m_lDevId = newId();
    }
    if (m_listed.size() == 0)
        m_listed.reserve(MostDevices);
    put(dev);
    return {true, newAddress ? std::make_optional(std::move(dev)) : std::nullopt};
}

bool CDeviceRegistry::fillIn(const stDiscoveryBean& answer, const CUISearchModeBean& settings)
{
    const QWriteLocker lock(&m_oDevMapLock);
    const CUIDeviceBean* row = m_listed.findUnidentified(answer.m_strDevIp, answer.m_nDevPort);
    return row && fillIn(*row, buildDevFromDiscovery(answer, settings));
}

qint64 CDeviceRegistry::identify(const CUIDeviceBean& login)
{
    const QWriteLocker lock(&m_oDevMapLock);
    const qint64 id = lastingId(login.m_lDevId);
    const CUIDeviceBean* listed = m_listed.find(id);
    // Where the device no longer is, a failure says nothing of it.
    if (!login.m_lpUserID) {
        if (listed && !isSameAddress(*listed, login))
            return -1;
        if (login.m_bLoginRefused)
            markLogin(id, login);
        return id;
    }
    if (!isIdentified(login))
        return id;
    if (!listed || areDifferentDevices(*listed, login)) {
        const bool asksWhoAnswers =
            login.m_enDevTask == DEV_TASK_REFRESH || login.m_enDevTask == DEV_TASK_EDIT;
        return asksWhoAnswers ? replace(id, login) : id;
    }
    if (listed->m_bLoginRefused) {
        markLogin(id, login);
        listed = m_listed.find(id);
    }
    const bool tellsMore = (listed->m_strSerialNum.isEmpty() && !login.m_strSerialNum.isEmpty()) ||
                           (listed->m_strMac.isEmpty() && !login.m_strMac.isEmpty());
    if (!tellsMore)
        return id;
    CUIDeviceBean dev = *listed;
    if (dev.m_strSerialNum.isEmpty())
        dev.m_strSerialNum = login.m_strSerialNum;
    if (dev.m_strMac.isEmpty())
        dev.m_strMac = login.m_strMac;
    dev.m_strDevKey = dev.identityKey();
    // An operation can bring its own login, and the listed one may be wrong.
    dev.m_nLoginState = hasSameLogin(dev, login) ? LOGIN_STATE_ONLINE : LOGIN_STATE_NEW;
    takeIdentity(*listed, dev);
    return lastingId(id);
}

QList<CUIDeviceBean> CDeviceRegistry::admit(const QList<CUIDeviceBean>& devices)
{
    QList<CUIDeviceBean> admitted;
    const QWriteLocker lock(&m_oDevMapLock);
    for (CUIDeviceBean dev : devices) {
        if (m_listed.countAtAddress(dev.m_strIp, dev.m_nPort) > 0)
            continue;
        dev.m_lDevId = newId();
        admitted.append(dev);
    }
    return admitted;
}

bool CDeviceRegistry::add(const CUIDeviceBean& given)
{
    const QWriteLocker lock(&m_oDevMapLock);
    CUIDeviceBean dev = given;
    // Admitted before the file was read
    if (dev.m_lDevId >= FirstEarlyId && m_nextEarlyId == 0)
        dev.m_lDevId = newId();
    const bool isLoggedIn = dev.m_nLoginState == LOGIN_STATE_ONLINE;
    const CUIDeviceBean* const listed = m_listed.findSame(dev);
    if (listed && !isLoggedIn)
        return true;
    if (const CUIDeviceBean* known = listed ? listed : findKnown(dev)) {
        dev.m_lDevId = known->m_lDevId;
        dev = completed(dev, *known);
        // A file may tell an old address and an old password.
        if (!isLoggedIn) {
            const CUIDeviceBean given = dev;
            dev = *known;
            forgetState(dev);
            if (dev.m_bLoginRefused)
                copyLogin(given, dev);
        }
    }
    if (m_listed.size() >= MostDevices && !m_listed.find(dev.m_lDevId))
        return false;
    put(dev);
    return true;
}

void CDeviceRegistry::store(qint64 id)
{
    const QWriteLocker lock(&m_oDevMapLock);
    if (const CUIDeviceBean* dev = m_listed.find(id); dev && m_nextEarlyId == 0)
        m_stored.add(*dev);
}

// Changes

std::optional<CUIDeviceBean> CDeviceRegistry::change(qint64 id, const Change& change)
{
    const QWriteLocker lock(&m_oDevMapLock);
    return changeLists(lastingId(id), change);
}

bool CDeviceRegistry::changeAndStore(qint64 id, int kind, const Change& change)
{
    const QWriteLocker lock(&m_oDevMapLock);
    return changeListsAndStore(lastingId(id), kind, change);
}

void CDeviceRegistry::typeLogin(const CUIDeviceBean& typed)
{
    const QWriteLocker lock(&m_oDevMapLock);
    const qint64 id = lastingId(typed.m_lDevId);
    const CUIDeviceBean* listed = m_listed.find(id);
    if (listed && !otherProjectsOf(id).isEmpty()) {
        CUIDeviceBean dev = *listed;
        copyLogin(typed, dev);
        m_listed.put(dev);
        return;
    }
    changeListsAndStore(id, stSqlTask::ModifyLogins, [&](CUIDeviceBean& dev) { copyLogin(typed, dev); });
}

void CDeviceRegistry::keepLogin(const CUIDeviceBean& dev)
{
    const QWriteLocker lock(&m_oDevMapLock);
    const qint64 id = lastingId(dev.m_lDevId);
    const CUIDeviceBean* listed = m_listed.find(id);
    const CUIDeviceBean* stored = m_stored.index().find(id);
    if (!listed || !stored || !hasSameLogin(*listed, dev) || hasSameLogin(*stored, dev))
        return;
    changeListsAndStore(id, stSqlTask::ModifyLogins, [&](CUIDeviceBean& known) { copyLogin(dev, known); });
}

void CDeviceRegistry::remove(const QList<CUIDeviceBean>& devices)
{
    const QWriteLocker lock(&m_oDevMapLock);
    drop(devices);
}

// What follows runs under the lock.

qint64 CDeviceRegistry::newId()
{
    return m_nextEarlyId != 0 ? m_nextEarlyId++ : ++m_lMaxDevId;
}

/// A listed id means what is listed under it, also when the default project's record has another id by now.
qint64 CDeviceRegistry::lastingId(qint64 id) const
{
    for (auto next = m_lastingIds.constFind(id); next != m_lastingIds.cend() && !m_listed.find(id);
         next = m_lastingIds.constFind(id))
        id = *next;
    return id;
}

/// What still comes for the former id is taken for the device with this one, which leads no further.
void CDeviceRegistry::passOn(qint64 formerId, qint64 id)
{
    m_lastingIds.insert(formerId, id);
    m_lastingIds.remove(id);
    if (m_earlyLogins.remove(formerId))
        m_earlyLogins.insert(id);
}

const CDeviceIndex& CDeviceRegistry::defaultList() const
{
    return m_lCurProjectId == CProjectBean::DefaultProject ? m_listed : m_mapDefaultProjectDev;
}

/// The same device where it is stored, or else in the default project's kept list.
const CUIDeviceBean* CDeviceRegistry::findKnown(const CUIDeviceBean& dev) const
{
    const CUIDeviceBean* stored = m_stored.index().findSame(dev);
    return stored ? stored : m_mapDefaultProjectDev.findSame(dev);
}

/// The projects that keep the device, without the one on show.
QSet<ULONG> CDeviceRegistry::otherProjectsOf(qint64 id) const
{
    const CUIDeviceBean* stored = m_stored.index().find(id);
    return stored ? stored->m_setProjectId - QSet<ULONG>{ULONG(m_lCurProjectId)} : QSet<ULONG>();
}

/// Takes an answer from the address of a listed device that has not told yet who it is. False when the answer
/// doesn't tell it either.
bool CDeviceRegistry::fillIn(const CUIDeviceBean& row, CUIDeviceBean answer)
{
    if (!isIdentified(answer))
        return false;
    inherit(answer, row);
    takeIdentity(row, answer);
    return true;
}

/// The listed device has told who it is. All other records of it become one with this one.
void CDeviceRegistry::takeIdentity(CUIDeviceBean row, CUIDeviceBean dev)
{
    dev.m_lDevId = row.m_lDevId;
    leaveToOthers(row);
    for (const CUIDeviceBean* same :
         {m_listed.findSame(dev), m_mapDefaultProjectDev.findSame(dev), m_stored.index().findSame(dev)}) {
        // Whoever follows an upgrade knows the device by its id, and keeps others from disturbing it.
        if (same && isDevUpgrading(*same)) {
            dev.m_lDevId = same->m_lDevId;
            inherit(dev, *same);
        }
    }
    const auto take = [&](const CUIDeviceBean& same) {
        inherit(dev, same);
        passOn(same.m_lDevId, dev.m_lDevId);
    };
    if (const CUIDeviceBean* same = m_listed.findSame(dev)) {
        take(*same);
        m_listed.remove(same->m_lDevId);
    }
    if (const CUIDeviceBean* same = m_mapDefaultProjectDev.findSame(dev)) {
        CUIDeviceBean found = *same;
        if (!hasAcceptedLogin(found))
            copyLogin(dev, found); // a search has only tried the usual one
        take(found);
        m_mapDefaultProjectDev.remove(found.m_lDevId);
        found.m_lDevId = dev.m_lDevId;
        m_mapDefaultProjectDev.put(found);
    }
    if (const CUIDeviceBean* same = m_stored.index().findSame(dev)) {
        const CUIDeviceBean stored = *same;
        take(stored);
        dev.m_setProjectId = stored.m_setProjectId;
        m_stored.add(dev);
        for (const ULONG project : stored.m_setProjectId)
            m_stored.removeFromProject({stored}, qint64(project));
    }
    put(dev);
    if (dev.m_lDevId != row.m_lDevId)
        drop({row});
    passOn(row.m_lDevId, dev.m_lDevId);
}

/// Projects may share the record of a device that has never told who it is, only because they use the same
/// address. The other projects keep theirs.
void CDeviceRegistry::leaveToOthers(const CUIDeviceBean& row)
{
    const QSet<ULONG> others = otherProjectsOf(row.m_lDevId);
    if (others.isEmpty() || isIdentified(row))
        return;
    // What the default project has prepared for a single project is meant there too.
    if (m_lCurProjectId == CProjectBean::DefaultProject && others.size() == 1 &&
        m_stored.index().countUnidentified(row.m_strIp, row.m_nPort) == 1)
        return;
    CUIDeviceBean theirs = *m_stored.index().find(row.m_lDevId);
    theirs.m_lDevId = newId();
    theirs.m_setProjectId = others;
    m_stored.add(theirs);
    for (const ULONG project : others)
        m_stored.removeFromProject({row}, qint64(project));
}

/// Remembers wherever the device is known with this login whether it has refused it.
void CDeviceRegistry::markLogin(qint64 id, const CUIDeviceBean& login)
{
    const Change mark = [&login](CUIDeviceBean& dev) {
        if (hasSameLogin(dev, login))
            dev.m_bLoginRefused = login.m_bLoginRefused;
    };
    changeLists(id, mark);
    m_stored.change(id, stSqlTask::ModifyLogins, mark);
}

/// Not the device with this id has accepted the login, but another one at its address. Returns the id of that
/// one, or -1 when the expected device is no longer listed.
qint64 CDeviceRegistry::replace(qint64 id, const CUIDeviceBean& login)
{
    const CUIDeviceBean* const listed = m_listed.find(id);
    const std::optional<CUIDeviceBean> expected = listed ? std::make_optional(*listed) : std::nullopt;
    // The expected one may have been found at its new address meanwhile.
    const bool isMissing = expected && isSameAddress(*expected, login);

    if (const CUIDeviceBean* same = m_listed.findSame(login)) {
        CUIDeviceBean moved = *same;
        if (!isSameAddress(moved, login)) {
            moveDevice(moved, login.m_strIp, login.m_nPort);
            copyLogin(login, moved);
            moved.m_nLoginState = LOGIN_STATE_ONLINE;
            put(moved);
        }
        if (isMissing)
            changeLists(id, [](CUIDeviceBean& dev) {
                dev.m_enOperateStatus = OPERATE_STATUS_LOGIN_FAILED;
                dev.m_nLoginState = LOGIN_STATE_FAILED;
            });
        return moved.m_lDevId;
    }
    if (!expected)
        return -1;

    CUIDeviceBean dev = login;
    dev.m_strDevCode.clear();
    dev.m_enUpgradeStatus = OPERATE_STATUS_NONE;
    const CUIDeviceBean* known = findKnown(dev);
    dev.m_lDevId = known ? known->m_lDevId : newId();
    if (known)
        inherit(dev, *known);
    put(dev);
    if (isMissing)
        drop({*expected});
    return dev.m_lDevId;
}

/// Gives the device that has answered its present address, wherever it is known. True when the list shows it.
bool CDeviceRegistry::follow(const CUIDeviceBean& answer)
{
    const CUIDeviceBean* stored = m_stored.index().findSame(answer);
    if (stored && !isSameAddress(*stored, answer)) {
        LOG_INFO(QStringLiteral("Update:: Macth dev with mac[%1],update ip: old ip[%2] new ip[%3]")
                     .arg(stored->m_strMac, stored->m_strIp, answer.m_strIp));
        m_stored.change(stored->m_lDevId, stSqlTask::ModifyAddresses,
                        [&](CUIDeviceBean& dev) { moveDevice(dev, answer.m_strIp, answer.m_nPort); });
    }
    const auto followIn = [&](CDeviceIndex& devices) {
        const CUIDeviceBean* known = devices.findSame(answer);
        if (!known || known->m_strDevKey == answer.m_strDevKey)
            return false;
        CUIDeviceBean dev = *known;
        moveDevice(dev, answer.m_strIp, answer.m_nPort);
        dev.m_strDevKey = answer.m_strDevKey;
        devices.put(dev);
        return true;
    };
    followIn(m_mapDefaultProjectDev);
    return followIn(m_listed);
}

std::optional<CUIDeviceBean> CDeviceRegistry::changeLists(qint64 id, const Change& change)
{
    std::optional<CUIDeviceBean> changed;
    for (CDeviceIndex* devices : {&m_mapDefaultProjectDev, &m_listed}) {
        if (const CUIDeviceBean* dev = devices->find(id)) {
            changed = *dev;
            change(*changed);
            tidy(*changed);
            devices->put(*changed);
        }
    }
    return changed;
}

bool CDeviceRegistry::changeListsAndStore(qint64 id, int kind, const Change& change)
{
    changeLists(id, [&](CUIDeviceBean& dev) {
        const auto before = qMakePair(dev.m_strUserName, dev.m_strPassword);
        change(dev);
        if (m_nextEarlyId != 0 && before != qMakePair(dev.m_strUserName, dev.m_strPassword))
            m_earlyLogins.insert(dev.m_lDevId);
    });
    return m_stored.change(id, kind, change);
}

/// Makes the device one of the project on show, and the record what is listed. Devices of the default project
/// belong to none until they are saved.
void CDeviceRegistry::put(CUIDeviceBean& dev)
{
    tidy(dev);
    if (dev.m_lDevId < FirstEarlyId)
        m_lMaxDevId = qMax(m_lMaxDevId, dev.m_lDevId);
    // The other records of the device take its identity, address and login from this one.
    const Change update = [&dev](CUIDeviceBean& known) {
        known.m_strSerialNum = dev.m_strSerialNum;
        known.m_strMac = dev.m_strMac;
        moveDevice(known, dev.m_strIp, dev.m_nPort);
        copyLogin(dev, known);
    };
    const CUIDeviceBean* stored = m_stored.index().find(dev.m_lDevId);
    dev.m_setProjectId = stored ? stored->m_setProjectId : QSet<ULONG>();
    if (m_lCurProjectId > CProjectBean::DefaultProject) {
        dev.m_setProjectId.insert(ULONG(m_lCurProjectId));
        m_stored.add(dev);
        changeLists(dev.m_lDevId, update);
        copyProjects(dev.m_lDevId);
    } else if (dev.m_nLoginState == LOGIN_STATE_ONLINE) {
        m_stored.change(dev.m_lDevId, stSqlTask::ModifyDevices, update);
    } else {
        // The stored record may know no more of the device than its address.
        m_stored.change(dev.m_lDevId, stSqlTask::ModifyDevices,
                        [&dev](CUIDeviceBean& known) { known = completed(known, dev); });
    }
    m_listed.put(dev);
}

void CDeviceRegistry::drop(const QList<CUIDeviceBean>& devices)
{
    if (m_lCurProjectId > CProjectBean::DefaultProject)
        m_stored.removeFromProject(devices, m_lCurProjectId);
    for (const CUIDeviceBean& dev : devices) {
        m_listed.remove(dev.m_lDevId);
        copyProjects(dev.m_lDevId);
    }
}

/// Both lists learn which projects the device is stored in.
void CDeviceRegistry::copyProjects(qint64 id)
{
    const CUIDeviceBean* stored = m_stored.index().find(id);
    for (CDeviceIndex* devices : {&m_mapDefaultProjectDev, &m_listed}) {
        if (QSet<ULONG>* const projects = devices->projects(id))
            *projects = stored ? stored->m_setProjectId : QSet<ULONG>();
    }
}
