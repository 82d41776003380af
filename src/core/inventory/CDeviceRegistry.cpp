#include "CDeviceRegistry.h"

#include "DeviceResults.h"
#include "base/CVTLogThread.h"
#include "store/DeviceRow.h"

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

bool contradict(const QString& one, const QString& other)
{
    return !one.isEmpty() && !other.isEmpty() && one.compare(other, Qt::CaseInsensitive) != 0;
}

bool areDifferentDevices(const CUIDeviceBean& one, const CUIDeviceBean& other)
{
    return contradict(one.m_strSerialNum, other.m_strSerialNum) || contradict(one.m_strMac, other.m_strMac);
}

const CUIDeviceBean* findSame(const CDeviceIndex& devices, const CUIDeviceBean& dev)
{
    return devices.findSame(dev.m_strDevKey, dev.m_strMac, dev.m_strSerialNum);
}

const CUIDeviceBean* findSame(const CDeviceIndex& devices, const stDiscoveryBean& answer)
{
    return devices.findSame(answer.m_strDevKey, answer.m_strMac, answer.m_strSerialNum);
}

/// What a device that is found again has from earlier times.
void inherit(CUIDeviceBean& dev, const CUIDeviceBean& known)
{
    dev.m_lDevId = known.m_lDevId;
    dev.m_strDevCode = known.m_strDevCode;
    dev.m_enUpgradeStatus = known.m_enUpgradeStatus;
    if (!known.m_strUserName.isEmpty())
        copyLogin(known, dev);
}

} // namespace

CUIDeviceBean buildDevFromDiscovery(const stDiscoveryBean& answer, const CUISearchModeBean& settings)
{
    CUIDeviceBean dev;
    dev.m_strIp = answer.m_strDevIp;
    dev.m_nPort = answer.m_nDevPort;
    dev.m_strSerialNum = answer.m_strSerialNum;
    dev.m_strMac = answer.m_strMac;
    dev.m_strVersion = answer.m_strVersion;
    dev.m_strDevName = answer.m_strDevName;
    dev.m_strDevKey = answer.m_strDevKey;
    dev.m_lDevType = qint64(answer.m_ulDevType);
    dev.m_strDevModule = dev.m_strModel = answer.m_strDevModel;
    if (answer.m_strDevModel.contains('@'))
        dev.m_strModelExt = answer.m_strDevModel.section('@', 1, 1);
    dev.m_strUserName = settings.m_strUserName;
    dev.m_strPassword = settings.m_strPassword;
    dev.m_strSubnetMask.clear();
    dev.m_strGateway.clear();
    dev.m_enOperateStatus = OPERATE_STATUS_IDLE;
    dev.m_nLoginState = LOGIN_STATE_NEW;
    dev.m_enDevTask = DEV_TASK_SEARCH;
    return dev;
}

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
        const CUIDeviceBean* stored = findSame(m_stored.index(), found);
        CUIDeviceBean dev = found;
        if (stored && !m_listed.find(stored->m_lDevId)) {
            inherit(dev, *stored);
            if (m_earlyLogins.contains(found.m_lDevId))
                copyLogin(found, dev);
            m_stored.change(dev.m_lDevId, stSqlTask::ModifyDevices, [&](CUIDeviceBean& row) {
                moveDevice(row, dev.m_strIp, dev.m_nPort);
                copyLogin(dev, row);
            });
        } else {
            dev.m_lDevId = newId();
        }
        m_lastingIds.insert(found.m_lDevId, dev.m_lDevId);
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

bool CDeviceRegistry::isStrangerTo(const CUIDeviceBean& dev) const
{
    const QReadLocker lock(&m_oDevMapLock);
    const CUIDeviceBean* stored = findStoredElsewhere(dev.m_lDevId);
    return stored && areDifferentDevices(*stored, dev);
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
    m_listed = m_stored.index().ofProject(ULONG(id), [](CUIDeviceBean& dev) {
        dev.m_enOperateStatus = OPERATE_STATUS_IDLE;
        dev.m_nLoginState = LOGIN_STATE_NEW;
    });
}

CDeviceRegistry::DeviceMap CDeviceRegistry::defaultDevices() const
{
    const QReadLocker lock(&m_oDevMapLock);
    return (m_lCurProjectId == CProjectBean::DefaultProject ? m_listed : m_mapDefaultProjectDev).devices();
}

void CDeviceRegistry::addToProject(const QList<CUIDeviceBean>& devices, qint64 id)
{
    const QWriteLocker lock(&m_oDevMapLock);
    for (const CUIDeviceBean& dev : devices) {
        if (id == m_lCurProjectId && !m_listed.find(dev.m_lDevId))
            m_listed.put(dev);
    }
    // Saving must not store a login that is held back from another project's device.
    QList<CUIDeviceBean> saved = devices;
    for (int place = 0; place < devices.size(); ++place) {
        const qint64 devId = devices[place].m_lDevId;
        if (const CUIDeviceBean* stored = m_heldLogins.contains(devId) ? findStoredElsewhere(devId) : nullptr)
            copyLogin(*stored, saved[place]);
    }
    m_stored.addToProject(std::move(saved), id);
    for (const CUIDeviceBean& dev : devices)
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
    const QWriteLocker lock(&m_oDevMapLock);
    const bool newAddress = m_listed.countAtAddress(answer.m_strDevIp, answer.m_nDevPort) == 0;
    if (!newAddress && identify(answer, settings))
        return {true, {}};
    if (m_listed.size() >= MostDevices)
        return {};
    const bool moved = follow(answer);
    if (findSame(m_listed, answer))
        return {moved, {}};

    CUIDeviceBean dev = buildDevFromDiscovery(answer, settings);
    const CUIDeviceBean* known = findSame(m_stored.index(), answer);
    if (known || (known = findSame(m_mapDefaultProjectDev, answer)))
        inherit(dev, *known);
    else
        dev.m_lDevId = newId();
    if (m_listed.size() == 0)
        m_listed.reserve(MostDevices);
    put(dev);
    return {true, newAddress ? std::make_optional(std::move(dev)) : std::nullopt};
}

std::optional<CUIDeviceBean> CDeviceRegistry::fillIn(const stDiscoveryBean& answer,
                                                     const CUISearchModeBean& settings)
{
    const QWriteLocker lock(&m_oDevMapLock);
    return identify(answer, settings);
}

QList<CUIDeviceBean> CDeviceRegistry::admit(const QList<CUIDeviceBean>& devices)
{
    QList<CUIDeviceBean> admitted;
    const QWriteLocker lock(&m_oDevMapLock);
    for (CUIDeviceBean dev : devices) {
        if (m_listed.countAtAddress(dev.m_strIp, dev.m_nPort) > 0)
            continue;
        const CUIDeviceBean* known = m_stored.index().findByAddress(dev.m_strIp, dev.m_nPort);
        if (!known)
            known = m_mapDefaultProjectDev.findByAddress(dev.m_strIp, dev.m_nPort);
        dev.m_lDevId = known && !m_listed.find(known->m_lDevId) ? known->m_lDevId : newId();
        admitted.append(dev);
    }
    return admitted;
}

bool CDeviceRegistry::add(const CUIDeviceBean& given)
{
    const QWriteLocker lock(&m_oDevMapLock);
    if (m_listed.size() >= MostDevices && !m_listed.find(given.m_lDevId))
        return false;
    CUIDeviceBean dev = given;
    // Admitted before the file was read
    if (dev.m_lDevId >= FirstEarlyId && m_nextEarlyId == 0)
        dev.m_lDevId = newId();
    const bool isIdentified = dev.m_nLoginState == LOGIN_STATE_ONLINE;
    if (isIdentified)
        dev.m_lDevId = idOfIdentified(dev);
    if (const CUIDeviceBean* known = findKnown(dev.m_lDevId)) {
        dev = completed(dev, *known);
        if (!isIdentified) {
            inherit(dev, *known);
            // An answer has yet to tell that it is the same device.
            dev.m_strDevKey = given.m_strDevKey;
            m_typed.insert(dev.m_lDevId, given);
        }
    }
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
    changeLists(lastingId(id), [&](CUIDeviceBean& dev) {
        const auto before = qMakePair(dev.m_strUserName, dev.m_strPassword);
        change(dev);
        if (m_nextEarlyId != 0 && before != qMakePair(dev.m_strUserName, dev.m_strPassword))
            m_earlyLogins.insert(id);
    });
    return m_stored.change(lastingId(id), kind, change);
}

void CDeviceRegistry::typeLogin(const CUIDeviceBean& typed)
{
    QWriteLocker lock(&m_oDevMapLock);
    const qint64 id = lastingId(typed.m_lDevId);
    if (m_typed.contains(id))
        copyLogin(typed, m_typed[id]);
    if (!findStoredElsewhere(id)) {
        lock.unlock();
        changeAndStore(id, stSqlTask::ModifyLogins, [&](CUIDeviceBean& dev) { copyLogin(typed, dev); });
    } else if (const CUIDeviceBean* listed = m_listed.find(id)) {
        CUIDeviceBean dev = *listed;
        copyLogin(typed, dev);
        m_listed.put(dev);
        m_heldLogins.insert(id);
    }
}

void CDeviceRegistry::settleLogin(const CUIDeviceBean& dev)
{
    QWriteLocker lock(&m_oDevMapLock);
    const qint64 id = lastingId(dev.m_lDevId);
    const CUIDeviceBean* listed = m_heldLogins.contains(id) ? m_listed.find(id) : nullptr;
    // A login that began before the user typed says nothing of the typed one.
    if (!listed || listed->m_strUserName != dev.m_strUserName || listed->m_strPassword != dev.m_strPassword)
        return;
    // A device that was only added at the stored one's address lacks its key. A saved project's list can't
    // tell the two apart, because it is read from the stored devices.
    const CUIDeviceBean* stored = m_stored.index().find(id);
    const bool wasFound = m_lCurProjectId == CProjectBean::DefaultProject && stored &&
                          stored->m_strDevKey == listed->m_strDevKey;
    const bool isUnanswered =
        dev.m_enDevTask == DEV_TASK_EDIT && dev.m_enOperateStatus == OPERATE_STATUS_LOGIN_TIMEOUT;
    if (!dev.m_lpUserID && !(wasFound && isUnanswered))
        return;
    m_heldLogins.remove(id);
    lock.unlock();
    changeAndStore(id, stSqlTask::ModifyLogins, [&](CUIDeviceBean& known) { copyLogin(dev, known); });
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

/// The stored device with this id, or else the one in the default project's kept list.
const CUIDeviceBean* CDeviceRegistry::findKnown(qint64 id) const
{
    const CUIDeviceBean* stored = m_stored.index().find(id);
    return stored ? stored : m_mapDefaultProjectDev.find(id);
}

/// The stored device with this id, unless the project on show is the only one that keeps it.
const CUIDeviceBean* CDeviceRegistry::findStoredElsewhere(qint64 id) const
{
    const CUIDeviceBean* stored = m_stored.index().find(id);
    if (!stored)
        return nullptr;
    const QSet<ULONG>& projects = stored->m_setProjectId;
    return projects.size() > int(projects.contains(ULONG(m_lCurProjectId))) ? stored : nullptr;
}

/// The id of a device that was given one for its address and has now told who it is.
qint64 CDeviceRegistry::idOfIdentified(const CUIDeviceBean& dev)
{
    for (const CDeviceIndex* devices :
         {&qAsConst(m_listed), &m_stored.index(), &qAsConst(m_mapDefaultProjectDev)}) {
        if (const CUIDeviceBean* same = findSame(*devices, dev))
            return same->m_lDevId;
    }
    const CUIDeviceBean* known = findKnown(dev.m_lDevId);
    return known && areDifferentDevices(*known, dev) ? newId() : dev.m_lDevId;
}

std::optional<CUIDeviceBean> CDeviceRegistry::identify(const stDiscoveryBean& answer,
                                                       const CUISearchModeBean& settings)
{
    const CUIDeviceBean* unidentified = m_listed.findUnidentified(answer.m_strDevIp, answer.m_nDevPort);
    if (!unidentified || unidentified->m_strDevKey == answer.m_strDevKey)
        return std::nullopt;
    const CUIDeviceBean added = *unidentified;
    const CUIDeviceBean typed = m_typed.contains(added.m_lDevId) ? m_typed.take(added.m_lDevId) : added;

    CUIDeviceBean dev = buildDevFromDiscovery(answer, settings);
    dev.m_lDevId = added.m_lDevId;
    dev.m_lDevId = idOfIdentified(dev);
    if (dev.m_lDevId == added.m_lDevId) {
        inherit(dev, added);
        put(dev);
        return dev;
    }
    drop({added});
    follow(answer);
    if (const CUIDeviceBean* listed = m_listed.find(dev.m_lDevId))
        return *listed;
    if (const CUIDeviceBean* known = findKnown(dev.m_lDevId))
        inherit(dev, *known);
    else if (!typed.m_strUserName.isEmpty())
        copyLogin(typed, dev);
    put(dev);
    return dev;
}

/// Gives the device that has answered its present address, wherever it is known. True when the list shows it.
bool CDeviceRegistry::follow(const stDiscoveryBean& answer)
{
    const CUIDeviceBean* stored = findSame(m_stored.index(), answer);
    if (stored && (stored->m_strIp != answer.m_strDevIp || stored->m_nPort != answer.m_nDevPort)) {
        LOG_INFO(QStringLiteral("Update:: Macth dev with mac[%1],update ip: old ip[%2] new ip[%3]")
                     .arg(stored->m_strMac, stored->m_strIp, answer.m_strDevIp));
        m_stored.change(stored->m_lDevId, stSqlTask::ModifyAddresses,
                        [&](CUIDeviceBean& dev) { moveDevice(dev, answer.m_strDevIp, answer.m_nDevPort); });
    }
    const auto followIn = [&](CDeviceIndex& devices) {
        const CUIDeviceBean* known = findSame(devices, answer);
        if (!known || known->m_strDevKey == answer.m_strDevKey)
            return false;
        CUIDeviceBean dev = *known;
        moveDevice(dev, answer.m_strDevIp, answer.m_nDevPort);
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

/// Makes the device one of the project on show, and the record what is listed. Devices of the default project
/// belong to none until they are saved.
void CDeviceRegistry::put(CUIDeviceBean& dev)
{
    tidy(dev);
    if (dev.m_lDevId < FirstEarlyId)
        m_lMaxDevId = qMax(m_lMaxDevId, dev.m_lDevId);
    // A login that the device has just accepted, and the address at which it did, hold everywhere.
    const Change update = [&dev](CUIDeviceBean& known) {
        moveDevice(known, dev.m_strIp, dev.m_nPort);
        copyLogin(dev, known);
    };
    if (const CUIDeviceBean* stored = m_stored.index().find(dev.m_lDevId))
        dev.m_setProjectId = stored->m_setProjectId;
    if (m_lCurProjectId > CProjectBean::DefaultProject) {
        dev.m_setProjectId.insert(ULONG(m_lCurProjectId));
        m_stored.add(dev);
        changeLists(dev.m_lDevId, update);
        copyProjects(dev.m_lDevId);
    } else if (dev.m_nLoginState == LOGIN_STATE_ONLINE) {
        m_stored.change(dev.m_lDevId, stSqlTask::ModifyDevices, update);
    }
    m_listed.put(dev);
}

void CDeviceRegistry::drop(const QList<CUIDeviceBean>& devices)
{
    if (m_lCurProjectId > CProjectBean::DefaultProject)
        m_stored.removeFromProject(devices, m_lCurProjectId);
    for (const CUIDeviceBean& dev : devices) {
        m_listed.remove(dev.m_lDevId);
        m_typed.remove(dev.m_lDevId);
        m_heldLogins.remove(dev.m_lDevId);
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
