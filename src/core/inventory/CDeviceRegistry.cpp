#include "CDeviceRegistry.h"

#include "base/CVTLogThread.h"

static void tidy(CUIDeviceBean& dev)
{
    dev.m_lpUserID = nullptr;
    dev.m_asker = nullptr;
    dev.m_lstChannel.clear();
}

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

int CDeviceRegistry::count() const
{
    const QReadLocker lock(&m_oDevMapLock);
    return m_listed.size();
}

std::optional<CUIDeviceBean> CDeviceRegistry::find(qint64 id) const
{
    const QReadLocker lock(&m_oDevMapLock);
    const CUIDeviceBean* dev = m_listed.find(id);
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
    QList<CUIDeviceBean> selected;
    const QReadLocker lock(&m_oDevMapLock);
    for (const CUIDeviceBean& dev : m_listed.devices()) {
        if (passes(dev))
            selected.append(dev);
    }
    return selected;
}

void CDeviceRegistry::showProject(qint64 id, std::list<CUIDeviceBean> devices)
{
    const QWriteLocker lock(&m_oDevMapLock);
    leaveProject();
    m_lCurProjectId = id;
    m_listed.reserve(int(devices.size()));
    for (CUIDeviceBean& dev : devices) {
        dev.m_enOperateStatus = OPERATE_STATUS_IDLE;
        dev.m_nLoginState = LOGIN_STATE_NEW;
        put(std::move(dev));
    }
}

void CDeviceRegistry::showDefaultProject(const std::list<CUIDeviceBean>& stored)
{
    const QWriteLocker lock(&m_oDevMapLock);
    leaveProject();
    m_lCurProjectId = CProjectBean::DefaultProject;
    for (CUIDeviceBean& dev : m_mapDefaultProjectDev)
        dev.m_setProjectId.clear();
    for (const CUIDeviceBean& now : stored) {
        const auto dev = m_mapDefaultProjectDev.find(now.m_lDevId);
        if (dev == m_mapDefaultProjectDev.end())
            continue;
        dev->m_strDevName = now.m_strDevName;
        dev->m_strUserName = now.m_strUserName;
        dev->m_strPassword = now.m_strPassword;
        dev->m_setProjectId = now.m_setProjectId;
        dev->m_enUpgradeStatus = now.m_enUpgradeStatus;
        if (dev->m_strIp != now.m_strIp) {
            dev->m_strIp = now.m_strIp;
            dev->m_strDevKey = dev->identityKey();
        }
    }
    m_listed.reserve(m_mapDefaultProjectDev.size());
    for (const CUIDeviceBean& dev : qAsConst(m_mapDefaultProjectDev))
        put(dev);
    m_mapDefaultProjectDev.clear();
}

CDeviceRegistry::DeviceMap CDeviceRegistry::defaultDevices() const
{
    const QReadLocker lock(&m_oDevMapLock);
    return m_lCurProjectId == CProjectBean::DefaultProject ? m_listed.devices() : m_mapDefaultProjectDev;
}

void CDeviceRegistry::forgetProjects(const QSet<ULONG>& gone)
{
    const QWriteLocker lock(&m_oDevMapLock);
    for (CUIDeviceBean& dev : m_mapDefaultProjectDev)
        dev.m_setProjectId.subtract(gone);
    for (CDeviceIndex* devices : {&m_listed, &m_stored}) {
        for (const qint64 id : devices->devices().keys())
            devices->projects(id)->subtract(gone);
    }
}

void CDeviceRegistry::addToProject(const QList<CUIDeviceBean>& devices, qint64 id)
{
    const QWriteLocker lock(&m_oDevMapLock);
    for (const CUIDeviceBean& dev : devices) {
        const auto kept = m_mapDefaultProjectDev.find(dev.m_lDevId);
        if (kept != m_mapDefaultProjectDev.end())
            kept->m_setProjectId.insert(ULONG(id));
        if (QSet<ULONG>* const projects = m_listed.projects(dev.m_lDevId))
            projects->insert(ULONG(id));
    }
}

void CDeviceRegistry::setStored(std::list<CUIDeviceBean> devices, qint64 highestId)
{
    const QWriteLocker lock(&m_oDevMapLock);
    m_stored.clear();
    m_stored.reserve(int(devices.size()));
    for (CUIDeviceBean& dev : devices)
        m_stored.put(std::move(dev));
    m_lMaxDevId = qMax(m_lMaxDevId, qMax(highestId, m_stored.highestId()));
}

CDeviceRegistry::Found CDeviceRegistry::merge(const stDiscoveryBean& answer,
                                              const CUISearchModeBean& settings)
{
    Found found;
    const QWriteLocker lock(&m_oDevMapLock);
    if (m_listed.size() >= MostDevices)
        return found;
    const bool newAddress = m_listed.countAtAddress(answer.m_strDevIp, answer.m_nDevPort) == 0;

    const CUIDeviceBean* listed = m_listed.findByKey(answer.m_strDevKey);
    bool isListed = listed;
    if (!isListed && (listed = m_listed.findByMac(answer.m_strMac))) {
        CUIDeviceBean dev = *listed;
        follow(dev, answer);
        m_listed.put(dev);
        isListed = found.listChanged = true;
    }

    const CUIDeviceBean* stored = m_stored.findByKey(answer.m_strDevKey);
    if (!stored && (stored = m_stored.findByMac(answer.m_strMac))) {
        LOG_INFO(QStringLiteral("Update:: Macth dev with mac[%1],update ip: old ip[%2] new ip[%3]")
                     .arg(stored->m_strMac, stored->m_strIp, answer.m_strDevIp));
        found.moved = *stored;
        follow(*found.moved, answer);
        m_stored.put(*found.moved);
        found.listChanged = true;
        // Known by its key now, so that it isn't taken for a new device.
        stored = m_stored.find(found.moved->m_lDevId);
    }
    if (isListed)
        return found;

    CUIDeviceBean dev = buildDevFromDiscovery(answer, settings);
    if (stored) {
        dev.m_lDevId = stored->m_lDevId;
        dev.m_setProjectId = stored->m_setProjectId;
        dev.m_strDevCode = stored->m_strDevCode;
        dev.m_enUpgradeStatus = stored->m_enUpgradeStatus;
        if (!stored->m_strUserName.isEmpty()) {
            dev.m_strUserName = stored->m_strUserName;
            dev.m_strPassword = stored->m_strPassword;
        }
    } else {
        dev.m_lDevId = ++m_lMaxDevId;
    }
    joinProject(dev);
    put(dev);
    found.listChanged = true;
    if (newAddress)
        found.login = dev;
    return found;
}

std::optional<CUIDeviceBean> CDeviceRegistry::fillIn(const stDiscoveryBean& answer,
                                                     const CUISearchModeBean& settings)
{
    const QWriteLocker lock(&m_oDevMapLock);
    const CUIDeviceBean* added = m_listed.findUnidentified(answer.m_strDevIp, answer.m_nDevPort);
    if (!added)
        return std::nullopt;
    CUIDeviceBean dev = buildDevFromDiscovery(answer, settings);
    dev.m_lDevId = added->m_lDevId;
    dev.m_setProjectId = added->m_setProjectId;
    put(dev);
    return dev;
}

QList<CUIDeviceBean> CDeviceRegistry::admit(const QList<CUIDeviceBean>& devices)
{
    QList<CUIDeviceBean> admitted;
    const QWriteLocker lock(&m_oDevMapLock);
    for (CUIDeviceBean dev : devices) {
        if (m_listed.countAtAddress(dev.m_strIp, dev.m_nPort) > 0)
            continue;
        if (const CUIDeviceBean* stored = m_stored.findByAddress(dev.m_strIp, dev.m_nPort)) {
            dev.m_lDevId = stored->m_lDevId;
            dev.m_setProjectId = stored->m_setProjectId;
        } else {
            dev.m_lDevId = ++m_lMaxDevId;
        }
        joinProject(dev);
        admitted.append(dev);
    }
    return admitted;
}

bool CDeviceRegistry::add(const CUIDeviceBean& dev)
{
    const QWriteLocker lock(&m_oDevMapLock);
    if (m_listed.size() >= MostDevices && !m_listed.find(dev.m_lDevId))
        return false;
    CUIDeviceBean listed = dev;
    complete(listed);
    put(std::move(listed));
    return true;
}

std::optional<CUIDeviceBean> CDeviceRegistry::change(qint64 id,
                                                     const std::function<void(CUIDeviceBean&)>& change)
{
    std::optional<CUIDeviceBean> changed;
    const QWriteLocker lock(&m_oDevMapLock);
    const auto kept = m_mapDefaultProjectDev.find(id);
    if (kept != m_mapDefaultProjectDev.end()) {
        change(*kept);
        tidy(*kept);
        changed = *kept;
    }
    if (const CUIDeviceBean* listed = m_listed.find(id)) {
        changed = *listed;
        change(*changed);
        put(*changed);
    }
    return changed;
}

void CDeviceRegistry::remove(const QList<CUIDeviceBean>& devices)
{
    const QWriteLocker lock(&m_oDevMapLock);
    for (const CUIDeviceBean& dev : devices)
        m_listed.remove(dev.m_lDevId);
}

void CDeviceRegistry::leaveProject()
{
    if (m_lCurProjectId == CProjectBean::DefaultProject)
        m_mapDefaultProjectDev = m_listed.devices();
    m_listed.clear();
}

void CDeviceRegistry::put(CUIDeviceBean dev)
{
    tidy(dev);
    m_lMaxDevId = qMax(m_lMaxDevId, dev.m_lDevId);
    m_listed.put(std::move(dev));
}

/// The device has moved to where the answer came from.
void CDeviceRegistry::follow(CUIDeviceBean& dev, const stDiscoveryBean& answer) const
{
    dev.m_strIp = answer.m_strDevIp;
    dev.m_nPort = answer.m_nDevPort;
    dev.m_strDevKey = answer.m_strDevKey;
}

/// Devices of the default project belong to none until they are saved.
void CDeviceRegistry::joinProject(CUIDeviceBean& dev) const
{
    if (m_lCurProjectId > CProjectBean::DefaultProject)
        dev.m_setProjectId.insert(ULONG(m_lCurProjectId));
}

/// A device that another project holds may be typed in again with little more than its address. Stored from
/// the list later, it must not lose the rest. Its key stays open: an answer has yet to tell that it is the
/// same.
void CDeviceRegistry::complete(CUIDeviceBean& dev) const
{
    const CUIDeviceBean* stored = m_stored.find(dev.m_lDevId);
    if (!stored)
        return;
    for (const auto text :
         {&CUIDeviceBean::m_strDevName, &CUIDeviceBean::m_strDevCode, &CUIDeviceBean::m_strSerialNum,
          &CUIDeviceBean::m_strModel, &CUIDeviceBean::m_strVersion, &CUIDeviceBean::m_strMac}) {
        if ((dev.*text).isEmpty())
            dev.*text = stored->*text;
    }
    if (dev.m_lDevType == DT_UNKNOWN)
        dev.m_lDevType = stored->m_lDevType;
}
