#include "CBuildingSetup.h"

#include "ImportBackground.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "configure/CCfgCenterThread.h"

namespace
{

CBatchEditNetAddrBean addressRowOf(const CUIDeviceBean& station)
{
    CBatchEditNetAddrBean row;
    row.m_lDevId = station.m_lDevId;
    row.m_strOldIp = station.m_strIp;
    row.m_nPort = station.m_nPort;
    row.m_strNewIp = station.m_strRelationIp;
    row.m_strSubnetMask = station.m_strSubnetMask;
    row.m_strGateway = station.m_strGateway;
    row.m_strUserName = station.m_strUserName;
    row.m_strOldPassword = row.m_strPassword = station.m_strPassword;
    row.m_strMac = station.m_strMac;
    row.m_strSerialNum = station.m_strSerialNum;
    return row;
}

} // namespace

CBuildingSetup::CBuildingSetup(CBatchRunner& runner, CCfgCenterThread* engine)
    : m_runner(runner), m_pImportBackground(std::make_unique<ImportBackground>())
{
    ImportBackground* const reader = m_pImportBackground.get();
    reader->moveToThread(&m_importThread);
    m_importThread.start();
    connect(this, &CBuildingSetup::sigImportFile, reader, &ImportBackground::slotImportFile);
    connect(reader, &ImportBackground::sigStartConfig, this, &CBuildingSetup::slotStartConfig);
    connect(reader, &ImportBackground::sigSetProcessValue, this, &CBuildingSetup::sigProgress);
    connect(reader, &ImportBackground::sigImportFaild, this, [this](int failure) {
        m_running = false;
        emit sigImportFaild(failure);
    });
    connect(this, &CBuildingSetup::sigMtnRelation, engine, &CCfgCenterThread::slotConfigRelation);
    connect(this, &CBuildingSetup::sigMdfIp, engine, &CCfgCenterThread::onReadyBasicModifyIP);
}

CBuildingSetup::~CBuildingSetup()
{
    if (const BatchPtr run = m_run.lock())
        m_runner.abandon(run);
    m_importThread.quit();
    m_importThread.wait();
}

void CBuildingSetup::start(const QString& path, const QList<CUIDeviceBean>& stations)
{
    if (std::exchange(m_running, true))
        return;
    LOG_INFO(QStringLiteral("test:she bei guan li yi gou xuan dai pei zhi de she bei shu [%1]")
                 .arg(stations.size()));
    m_pImportBackground->setDevList(stations, m_runner.listedDevices());
    emit sigImportFile(path);
}

void CBuildingSetup::slotStartConfig(QList<CUIDeviceBean>& stations, int byIp, int unmatched, int unreachable)
{
    LOG_INFO(QStringLiteral("test:biao ge pi pei hou dai pei zhi de she bei shu [%1]").arg(stations.size()));
    const int total = stations.size() + unmatched + unreachable;
    m_relations = {0, unmatched + unreachable};
    m_addresses = byIp ? std::nullopt : std::optional(ChangeTally{0, unmatched});
    m_stations.clear();
    m_moving.clear();
    QList<CUIDeviceBean> usable;
    for (CUIDeviceBean& station : stations) {
        // A station that was found by its address is sent no address, mask or gateway.
        if (byIp || ImportBackground::hasUsableAddresses(station)) {
            usable.append(station);
            m_stations.append(station);
            continue;
        }
        ++m_relations.failed;
        ++m_addresses->failed;
        station.m_enOperateStatus = OPERATE_STATUS_MODIFY_INVALID_IP;
        emit sigUpdateDevState(station);
    }

    const auto run = std::make_shared<CChangeRun>(m_runner, [this](CUIDeviceBean& station) {
        emit sigMtnRelation(station);
        return 1;
    });
    run->forOtherPage = true;
    run->onDeviceDone = [this, total](CUIDeviceBean& station, CChangeRun::Outcome outcome) {
        if (outcome == CChangeRun::NoLogin)
            emit sigUpdateDevState(station);
        if (m_addresses)
            m_moving.insert(station.m_lDevId, station);
        onRelationResult(station, total);
    };
    run->onDone = [this](const ChangeTally&) { changeAddresses(); };
    m_run = run;
    run->start(usable);
}

void CBuildingSetup::onRelationResult(const CUIDeviceBean& station, int total)
{
    const int answered = m_relations.succeeded + m_relations.failed;
    emit sigProgress(20 + answered * 80 / total);
    ++(station.m_enOperateStatus == OPERATE_STATUS_RELATION_CFG_SUCCEED ? m_relations.succeeded
                                                                        : m_relations.failed);
    LOG_INFO(QStringLiteral("test:guan lian guan xi pei zhi jie guo shu [%1], ip [%2]")
                 .arg(QString::number(answered + 1), station.m_strIp));
}

/// Stations whose relations failed move too: the others already know them by their new addresses.
void CBuildingSetup::changeAddresses()
{
    if (!m_addresses || m_stations.isEmpty())
        return end();
    m_runner.bringUpToDate(m_stations);
    QList<CBatchEditNetAddrBean> rows;
    for (const CUIDeviceBean& station : qAsConst(m_stations))
        rows.append(addressRowOf(station));
    emit sigMdfIp(rows, false);
}

void CBuildingSetup::takeAddressResult(const CBatchEditNetAddrBean& row)
{
    if (!m_moving.contains(row.m_lDevId))
        return;
    CUIDeviceBean station = m_moving.take(row.m_lDevId);
    const bool moved = row.m_enStatus == OPERATE_STATUS_MODIFY_SUCCEED;
    ++(moved ? m_addresses->succeeded : m_addresses->failed);
    // A station shows its first failure.
    if (!moved && station.m_enOperateStatus == OPERATE_STATUS_RELATION_CFG_SUCCEED) {
        station.m_enOperateStatus = row.m_enStatus;
        emit sigUpdateDevState(station);
    }
    if (m_moving.isEmpty())
        end();
}

void CBuildingSetup::end()
{
    m_runner.whenStored(this, [this] {
        m_running = false;
        emit sigFinished(m_relations, m_addresses);
    });
}

#include "moc_CBuildingSetup.cpp"
