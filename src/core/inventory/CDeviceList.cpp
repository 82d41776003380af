#include "CDeviceList.h"

#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "device/CDevDiscovery.h"
#include "device/CRPXDevLogin.h"
#include "store/CDevManager.h"
#include "store/CProManager.h"

#include <algorithm>

namespace
{

/// Changes that come closer together than this are stored as one.
constexpr int StoreDelay = 100;

std::list<CUIDeviceBean> storedDevices()
{
    std::list<CUIDeviceBean> devices;
    CDevManager::instance()->GetAllElements(devices);
    return devices;
}

std::list<CUIDeviceBean> storedDevicesOf(qint64 projectId)
{
    std::list<CUIDeviceBean> devices;
    CDevManager::instance()->GetElementsByProject(int(projectId), devices);
    return devices;
}

/// The upgrade of the device, or its download, has ended in this state.
bool isFinalUpgradeStatus(qint64 status)
{
    switch (status) {
    case OPERATE_STATUS_UPGRADE_SUCCEED:
    case OPERATE_STATUS_UPGRADE_FAILED:
    case OPERATE_STATUS_UPGRADE_PREPARE_FAILED:
    case OPERATE_STATUS_UPLOAD_FAILED:
    case OPERATE_STATUS_DOWNLOAD_SUCCEED:
    case OPERATE_STATUS_DOWNLOAD_FAILED:
    case OPERATE_STATUS_DOWNLOAD_ENDED:
    case OPERATE_STATUS_UPGRADE_FAILED_EX:
    case OPERATE_STATUS_DOWNLOAD_FAILED_EX:
    case OPERATE_STATUS_UPGRADE_LOGIN_FAILED:
        return true;
    default:
        return false;
    }
}

/// The listed device with what its login tells. Where it is, how to log in and what it belongs to may have
/// changed since the login was asked for.
CUIDeviceBean afterLogin(const CUIDeviceBean& listed, CUIDeviceBean dev)
{
    dev.m_setProjectId = listed.m_setProjectId;
    dev.m_strUserName = listed.m_strUserName;
    dev.m_strPassword = listed.m_strPassword;
    dev.m_enUpgradeStatus = listed.m_enUpgradeStatus;
    if (dev.m_strIp != listed.m_strIp || dev.m_nPort != listed.m_nPort) {
        dev.m_strIp = listed.m_strIp;
        dev.m_nPort = listed.m_nPort;
        dev.m_strDevKey = listed.m_strDevKey;
    }
    return dev;
}

} // namespace

CDeviceList::CDeviceList(CRPXDevLogin* platforms) : m_discovery(m_registry), m_pRpxDevLogin(platforms)
{
    m_storeTimer.setSingleShot(true);
    connect(&m_storeTimer, &QTimer::timeout, this, &CDeviceList::storeChanges);
}

CDeviceList::~CDeviceList()
{
    m_discovery.stop();
    storeChanges();
}

// Stored devices

void CDeviceList::addSqlTask(int kind, const QList<CUIDeviceBean>& devices)
{
    storeChanges(); // they are older and must not undo what comes now
    stSqlTask task;
    task.m_nKind = kind;
    task.m_lstDev = devices;
    task.m_lProjectId = m_registry.projectId();
    m_sqlTasks.add(task);
}

void CDeviceList::storeSoon(const CUIDeviceBean& dev)
{
    m_lstChanged.append(dev);
    if (!m_storeTimer.isActive())
        m_storeTimer.start(StoreDelay);
}

void CDeviceList::storeChanges()
{
    m_storeTimer.stop();
    if (m_lstChanged.isEmpty())
        return;
    addSqlTask(stSqlTask::ModifyDevices, std::exchange(m_lstChanged, {}));
}

void CDeviceList::readStoredDevices()
{
    storeChanges();
    m_sqlTasks.waitForDone();
    m_registry.setStored(storedDevices(), CDevManager::instance()->GetMaxDevId());
}

// Search and refresh

void CDeviceList::startSearch(const CUISearchModeBean& settings)
{
    m_bSearching = true;
    m_bLoginEventsDrained = false;
    m_searchLogins = makeLoginBatch();
    readStoredDevices();
    m_discovery.start(CDiscoveryMerge::AddDevices, settings);
    for (const auto& range : settings.m_lstIpRange)
        CDevDiscovery::instance()->startDiscovery(range.first, range.second);
}

void CDeviceList::startRefresh(const QList<CUIDeviceBean>& devices)
{
    m_bRefreshing = true;
    m_bLoginEventsDrained = false;
    m_refreshLogins = makeLoginBatch();
    m_batches.start(m_refreshLogins, devices);
}

void CDeviceList::identify(const CUISearchModeBean& settings)
{
    m_discovery.start(CDiscoveryMerge::FillIn, settings);
}

void CDeviceList::mergeFound()
{
    const CDiscoveryMerge::Changes changes = m_discovery.take();
    if (!changes.moved.isEmpty())
        addSqlTask(stSqlTask::ModifyAddresses, changes.moved);
    if (isSavedProject() && !changes.toLogin.isEmpty())
        addSqlTask(stSqlTask::AddDevices, changes.toLogin);
    if (isSavedProject() && !changes.filledIn.isEmpty())
        addSqlTask(stSqlTask::ModifyFoundDevices, changes.filledIn);
    if (changes.listChanged || !changes.filledIn.isEmpty())
        announceChange();
    if (!changes.toLogin.isEmpty())
        m_batches.start(m_searchLogins, changes.toLogin);
}

BatchPtr CDeviceList::makeLoginBatch()
{
    auto batch = std::make_shared<DeviceBatch>();
    batch->inBackground = true;
    batch->onLogin = [this](DeviceBatch&, CUIDeviceBean& dev) {
        if (dev.m_enDevTask == DEV_TASK_REFRESH) {
            LOG_INFO(QStringLiteral("dealLoginEvent devid:%1, devip:%2")
                         .arg(QString::number(dev.m_lDevId), dev.m_strIp));
            dev.m_vecRelatedDev.clear();
        }
        takeDetails(dev);
        takeLogin(dev);
        m_batches.finish(dev);
        m_bLoginEventsDrained = false;
    };
    return batch;
}

void CDeviceList::handleLogins()
{
    if (!m_batches.hasLogins()) {
        m_bLoginEventsDrained = true;
        return;
    }
    if (m_batches.handleLogins() == 0)
        return;
    emit sigUpdateDevCount(m_registry.count());
    emit sigRowsChanged();
}

bool CDeviceList::endSearch()
{
    // Devices that take long to answer a login belong to the search, too.
    if (!m_bSearching || !m_bLoginEventsDrained || m_searchLogins->devicesLeft() > 0)
        return false;
    m_discovery.stop();
    mergeFound();
    m_bSearching = false;
    emit sigUpdateDevCount(m_registry.count());
    saveCache();
    return true;
}

bool CDeviceList::endRefresh()
{
    if (!m_bRefreshing || !m_bLoginEventsDrained || m_refreshLogins->devicesLeft() > 0)
        return false;
    m_bRefreshing = false;
    saveCache();
    return true;
}

void CDeviceList::stop()
{
    m_discovery.stop();
    m_discovery.take();
    m_batches.abandonAll();
    m_bSearching = m_bRefreshing = m_bLoginEventsDrained = false;
}

void CDeviceList::saveCache()
{
    m_cache.save({m_registry.devices().values(), m_mapNvrChannel, m_pRpxDevLogin->getDevMap()});
}

// Projects

void CDeviceList::showProject(qint64 id)
{
    stop();
    storeChanges();
    m_sqlTasks.waitForDone();
    if (id != CProjectBean::DefaultProject)
        m_registry.showProject(id, storedDevicesOf(id));
    else if (m_registry.defaultDevices().isEmpty())
        m_registry.showDefaultProject({});
    else
        m_registry.showDefaultProject(storedDevices());
}

CDeviceList::SaveResult CDeviceList::saveToProject(qint64 id, const QList<CUIDeviceBean>& candidates)
{
    m_sqlTasks.waitForDone();
    QSet<qint64> members;
    for (const CUIDeviceBean& dev : storedDevicesOf(id))
        members.insert(dev.m_lDevId);
    if (members.size() >= CDeviceRegistry::MostDevices)
        return ProjectFull;

    stSqlTask task;
    task.m_nKind = stSqlTask::SaveToProject;
    task.m_lProjectId = id;
    task.m_lstDev = candidates;
    if (!members.isEmpty()) {
        const auto isMember = [&](const CUIDeviceBean& dev) { return members.contains(dev.m_lDevId); };
        task.m_lstDev.erase(std::remove_if(task.m_lstDev.begin(), task.m_lstDev.end(), isMember),
                            task.m_lstDev.end());
    }
    const int room = CDeviceRegistry::MostDevices - members.size();
    const SaveResult result = task.m_lstDev.size() > room ? LimitReached : Saved;
    if (result == LimitReached)
        task.m_lstDev = task.m_lstDev.mid(0, room);
    m_sqlTasks.add(task);
    m_registry.addToProject(task.m_lstDev, id);
    return result;
}

void CDeviceList::deleteProjects(const QList<CProjectBean>& projects)
{
    std::list<CProjectBean> stored;
    CProManager::instance()->GetAllProElements(stored);
    stSqlTask task;
    task.m_nKind =
        int(stored.size()) == projects.size() + 1 ? stSqlTask::ClearDevices : stSqlTask::DeleteProjects;
    task.m_lstProject = projects;
    m_sqlTasks.add(task);

    // Saved again, a device must not come back into a project that is gone.
    QSet<ULONG> gone;
    for (const CProjectBean& project : projects)
        gone.insert(ULONG(project.m_lProId));
    m_registry.forgetProjects(gone);
}

void CDeviceList::remove(const QList<CUIDeviceBean>& devices)
{
    m_registry.remove(devices);
    if (isSavedProject())
        addSqlTask(stSqlTask::DeleteFromProject, devices);
}

void CDeviceList::announceChange()
{
    emit sigRowsChanged();
    emit sigUpdateDevCount(m_registry.count());
}

// What happens to devices

void CDeviceList::updateDevInfo(const CUIDeviceBean& dev)
{
    bool newPassword = false;
    const std::optional<CUIDeviceBean> now = m_registry.change(dev.m_lDevId, [&](CUIDeviceBean& listed) {
        newPassword |= listed.m_strPassword != dev.m_strPassword;
        const QSet<ULONG> projects = listed.m_setProjectId;
        listed = dev;
        listed.m_setProjectId = projects;
    });
    const bool succeeded = dev.m_enOperateStatus == OPERATE_STATUS_OPERATE_SUCCEED ||
                           dev.m_enOperateStatus == OPERATE_STATUS_IMPORT_SUCCEED ||
                           dev.m_enOperateStatus == OPERATE_STATUS_MODIFY_SUCCEED;
    if (now && (newPassword || succeeded))
        storeSoon(*now);
    // A device whose project is no longer on show has its new password all the same.
    if (!now && dev.m_enDevTask == DEV_TASK_PASSWORD)
        addSqlTask(stSqlTask::ModifyLogins, {dev});
}

void CDeviceList::takeResult(const CUIDeviceBean& result)
{
    CUIDeviceBean dev = result;
    if (const std::optional<CUIDeviceBean> listed = m_registry.find(dev.m_lDevId)) {
        const bool isServerImport = dev.m_enDevTask == DEV_TASK_IMPORT_INTELLIGENT_SERVER ||
                                    dev.m_enDevTask == DEV_TASK_IMPORT_MANAGER_SERVER;
        // An import has several parts; one that failed is not made good by the next.
        if (listed->m_enOperateStatus == OPERATE_STATUS_IMPORT_FAILED && !isServerImport &&
            dev.m_enOperateStatus == OPERATE_STATUS_IMPORT_SUCCEED)
            dev.m_enOperateStatus = OPERATE_STATUS_IMPORT_FAILED;
        // The record may hold the name that could not be given.
        else if (dev.m_enOperateStatus == OPERATE_STATUS_IMPORT_FAILED)
            dev.m_strDevName = listed->m_strDevName;
        if (dev.m_strSubnetMask.isEmpty() && dev.m_strGateway.isEmpty()) {
            dev.m_strSubnetMask = listed->m_strSubnetMask;
            dev.m_strGateway = listed->m_strGateway;
        }
    }
    updateDevInfo(dev);
}

void CDeviceList::takeLogin(const CUIDeviceBean& dev)
{
    const std::optional<CUIDeviceBean> now =
        m_registry.change(dev.m_lDevId, [&](CUIDeviceBean& listed) { listed = afterLogin(listed, dev); });
    if (now && isSavedProject())
        storeSoon(*now);
}

bool CDeviceList::takeUpgradeStatus(const QList<CUIDeviceBean>& devices)
{
    bool anyChanged = false;
    for (const CUIDeviceBean& dev : devices) {
        bool changed = false;
        const std::optional<CUIDeviceBean> now = m_registry.change(dev.m_lDevId, [&](CUIDeviceBean& listed) {
            changed |= listed.m_enUpgradeStatus != dev.m_enUpgradeStatus;
            listed.m_enUpgradeStatus = dev.m_enUpgradeStatus;
        });
        anyChanged |= changed;
        if (changed && isSavedProject() && isFinalUpgradeStatus(dev.m_enUpgradeStatus))
            storeSoon(*now);
    }
    return anyChanged;
}

void CDeviceList::changeAddress(const CBatchEditNetAddrBean& row)
{
    CUIDeviceBean moved;
    moved.m_lDevId = row.m_lDevId;
    moved.m_strIp = row.m_strNewIp;
    moved.m_nPort = row.m_nPort;
    moved.m_strSubnetMask = row.m_strSubnetMask;
    moved.m_strGateway = row.m_strGateway;
    const std::optional<CUIDeviceBean> now = m_registry.change(row.m_lDevId, [&](CUIDeviceBean& listed) {
        listed.m_strIp = row.m_strNewIp;
        listed.m_strSubnetMask = row.m_strSubnetMask;
        listed.m_strGateway = row.m_strGateway;
        listed.m_strDevKey = listed.identityKey();
    });
    // A device whose project is no longer on show has moved all the same.
    addSqlTask(stSqlTask::ModifyAddresses, {now.value_or(moved)});
    // The device has just accepted this login, which may have been typed into the dialog or the file.
    if (now && !row.m_strUserName.isEmpty() &&
        (now->m_strUserName != row.m_strUserName || now->m_strPassword != row.m_strPassword)) {
        const std::optional<CUIDeviceBean> corrected =
            m_registry.change(row.m_lDevId, [&](CUIDeviceBean& listed) {
                listed.m_strUserName = row.m_strUserName;
                listed.m_strPassword = row.m_strPassword;
            });
        addSqlTask(stSqlTask::ModifyLogins, {*corrected});
    }
}

BatchPtr CDeviceList::edit(const QList<CUIDeviceBean>& devices, const QString& userName,
                           const QString& password)
{
    QList<CUIDeviceBean> edited = devices;
    for (CUIDeviceBean& dev : edited) {
        dev.m_strUserName = userName;
        dev.m_strPassword = password;
        dev.m_enDevTask = DEV_TASK_EDIT;
        m_registry.change(dev.m_lDevId, [&](CUIDeviceBean& listed) {
            listed.m_strUserName = userName;
            listed.m_strPassword = password;
        });
    }
    addSqlTask(stSqlTask::ModifyLogins, edited);

    auto batch = std::make_shared<DeviceBatch>();
    batch->onLogin = [this](DeviceBatch&, CUIDeviceBean& dev) {
        takeDetails(dev);
        takeLogin(dev);
        m_batches.finish(dev);
    };
    batch->onEnd = [this](DeviceBatch&) { saveCache(); };
    m_batches.start(batch, edited);
    return batch;
}

void CDeviceList::relogin(const QList<CUIDeviceBean>& devices)
{
    QList<CUIDeviceBean> toLogin = devices;
    for (CUIDeviceBean& dev : toLogin)
        dev.m_enDevTask = DEV_TASK_REFRESH;
    m_batches.start(makeLoginBatch(), toLogin);
}

// Recorders and platforms

void CDeviceList::takeDetails(CUIDeviceBean& dev)
{
    unescapeSpaces(dev.m_strModel, dev.m_strDevName);
    if (!dev.m_lpUserID) {
        LOG_INFO(QStringLiteral("getNvrChannelList dev handle is invaild:devid:%1, devip:%2")
                     .arg(QString::number(dev.m_lDevId), dev.m_strIp));
    } else if (isRecorder(dev.m_lDevType)) {
        m_mapNvrChannel.insert(dev.m_lDevId, dev.m_lstChannel);
        dev.m_lstChannel.clear();
    }
}

void CDeviceList::loginForUpgrade(const QList<CUIDeviceBean>& devices, const Answer& answer)
{
    auto batch = std::make_shared<DeviceBatch>();
    batch->forOtherPage = true;
    batch->onLogin = [this, answer](DeviceBatch&, CUIDeviceBean& dev) {
        answer(dev);
        m_batches.finish(dev);
    };
    m_batches.start(batch, devices);
}

void CDeviceList::loginForCapacity(const QList<CUIDeviceBean>& devices, const Answer& answer,
                                   const std::function<void(QList<CUIDeviceBean>&)>& end)
{
    QList<CUIDeviceBean> toLogin = devices;
    for (CUIDeviceBean& dev : toLogin)
        dev.m_enDevTask = DEV_TASK_CAPACITY;
    auto batch = std::make_shared<DeviceBatch>();
    batch->forOtherPage = true;
    batch->onLogin = [this, answer](DeviceBatch& self, CUIDeviceBean& dev) {
        answer(dev);
        if (dev.m_lpUserID)
            self.results.append(dev);
        takeLogin(dev);
        m_batches.finish(dev, CBatchRunner::KeepLogin);
    };
    batch->onEnd = [end](DeviceBatch& self) { end(self.results); };
    m_batches.start(batch, toLogin);
}

void CDeviceList::requestChannels(const QList<CUIDeviceBean>& devices,
                                  const std::function<void(COwnerTree::Tree&)>& answer)
{
    const auto tree = std::make_shared<COwnerTree>(devices);
    auto batch = std::make_shared<DeviceBatch>();
    batch->forOtherPage = true;
    batch->onLogin = [this, tree](DeviceBatch&, CUIDeviceBean& dev) {
        takeChannelLogin(*tree, dev);
        m_batches.finish(dev);
    };
    batch->onEnd = [this, tree, answer](DeviceBatch&) {
        COwnerTree::Tree result = tree->build(m_pRpxDevLogin->getDevMap());
        answer(result);
    };
    m_batches.start(batch, devices);
}

void CDeviceList::takeChannelLogin(COwnerTree& tree, CUIDeviceBean& dev)
{
    const bool loggedIn = dev.m_lpUserID;
    if (!loggedIn)
        takeLogin(dev);
    if (isRecorder(dev.m_lDevType)) {
        const QList<CUIDeviceBean> channels =
            loggedIn ? dev.m_lstChannel : COwnerTree::rememberedChannels(dev, m_cache.devices());
        m_mapNvrChannel.insert(dev.m_lDevId, channels);
        if (loggedIn || !channels.isEmpty())
            tree.setChannels(dev, channels);
        dev.m_lstChannel.clear();
    } else if (dev.m_lDevType == DT_RPX_861) {
        QList<CUIDeviceBean> members = m_pRpxDevLogin->getDevMap().value(dev.m_strIp);
        if (!loggedIn) {
            members.clear();
            for (const CUIDeviceBean& known : m_cache.devices()) {
                if (known.m_strParentIp == dev.m_strIp)
                    members.append(known);
            }
        }
        m_pRpxDevLogin->addDevMap({{dev.m_strIp, withIds(members)}});
    }
    tree.updateRequested(dev);
}

/// Devices of a platform have the id under which they are listed, or one that follows from their address.
QList<CUIDeviceBean> CDeviceList::withIds(QList<CUIDeviceBean> platformDevices) const
{
    for (CUIDeviceBean& dev : platformDevices)
        dev.m_lDevId =
            m_registry.idAtAddress(dev.m_strIp, dev.m_nPort).value_or(COwnerTree::idOfAddress(dev));
    return platformDevices;
}

#include "moc_CDeviceList.cpp"
