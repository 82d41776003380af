#include "ImportBackground.h"

#include "LineOwners.h"
#include "base/AddressText.h"
#include "base/CListFile.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "configure/Relation.h"

#include <QCoreApplication>

#include <algorithm>

namespace
{

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(CDevCfgMainWgt)
};

enum Cell {
    Serial,
    Address,
    Mask,
    Gateway,
    Kind,
    Compound,
    Phase,
    Building,
    Unit,
    Room,
    Extension,
    DoorButton,
};

int toIntOrNone(const QString& cell)
{
    return cell.isEmpty() ? -1 : cell.toInt();
}

int kindOf(const QString& cell)
{
    static const std::pair<const char*, int> kinds[] = {
        {QT_TRANSLATE_NOOP("ImportBackground", "Indoor Station"), STATION_INDOOR},
        {QT_TRANSLATE_NOOP("ImportBackground", "Door Station"), STATION_DOOR},
        {QT_TRANSLATE_NOOP("ImportBackground", "Zone Station"), STATION_ZONE},
        {QT_TRANSLATE_NOOP("ImportBackground", "Management Station"), STATION_MANAGEMENT}};
    // A template that was filled in in English is understood in every language.
    for (const auto& [name, kind] : kinds) {
        if (cell.contains(ImportBackground::tr(name)) || cell.contains(QLatin1String(name)))
            return kind;
    }
    return STATION_UNKNOWN;
}

CUIDeviceBean rowOf(const QStringList& cells)
{
    CUIDeviceBean row;
    row.m_strSerialNum = cells.value(Serial);
    row.m_strRelationIp = plainAddress(cells.value(Address));
    row.m_strSubnetMask = plainAddress(cells.value(Mask));
    row.m_strGateway = plainAddress(cells.value(Gateway));
    row.m_nStationType = kindOf(cells.value(Kind));
    row.m_strCommunity = cells.value(Compound);
    row.m_nPhaseNo = toIntOrNone(cells.value(Phase));
    row.m_nBuildingNo = toIntOrNone(cells.value(Building));
    row.m_nUnitNo = toIntOrNone(cells.value(Unit));
    row.m_nRoomNo = toIntOrNone(cells.value(Room));
    row.m_nExtensionNo = cells.value(Extension, "-1").toInt();
    row.m_nDoorButtonNo = cells.value(DoorButton).toInt();
    return row;
}

/// False when a spreadsheet has left so few digits of it that nobody can tell the station.
bool isSerialReadable(const CUIDeviceBean& row)
{
    return !row.m_strSerialNum.contains("E+") && row.m_strSerialNum != UnknownSerial;
}

bool isLocationEmpty(const CUIDeviceBean& row)
{
    return row.m_nPhaseNo == -1 && row.m_nBuildingNo == -1 && row.m_nUnitNo == -1 && row.m_nRoomNo == -1;
}

bool inSamePhase(const CUIDeviceBean& one, const CUIDeviceBean& other)
{
    return one.m_nPhaseNo == other.m_nPhaseNo && one.m_strCommunity == other.m_strCommunity;
}

bool inSameUnit(const CUIDeviceBean& one, const CUIDeviceBean& other)
{
    return one.m_nBuildingNo == other.m_nBuildingNo && one.m_nUnitNo == other.m_nUnitNo &&
           inSamePhase(one, other);
}

} // namespace

bool ImportBackground::isStation(qint64 type)
{
    return type == DT_DOOR_STATION_4 || type == DT_ZONE_STATION_5 || type == DT_INDOOR_STATION_6;
}

bool ImportBackground::hasUsableAddresses(const CUIDeviceBean& row)
{
    return isUsableAddress(row.m_strRelationIp, row.m_strSubnetMask, row.m_strGateway);
}

bool ImportBackground::writeTemplate(const QString& path)
{
    // The quotes are part of the header; the file has three of them on either side.
    const QString kinds =
        '"' + Texts::tr("Device Type(Indoor Station Door Station Zone Station Management Station)(*)") + '"';
    const QStringList header{Texts::tr("Serial No."),
                             Texts::tr("IP(*)"),
                             Texts::tr("Subnet Mask(*)"),
                             Texts::tr("Gateway(*)"),
                             kinds,
                             Texts::tr("Residential Compound(0 to 21 characters)"),
                             Texts::tr("Phase"),
                             Texts::tr("Building"),
                             Texts::tr("Unit"),
                             Texts::tr("Room"),
                             Texts::tr("Extension Station"),
                             Texts::tr("Linked Door Station Button No.")};
    return CListFile::write(path, {header}, false);
}

void ImportBackground::setDevList(const QList<CUIDeviceBean>& stations, const QList<CUIDeviceBean>& listed)
{
    m_lstDev = m_listed = stations;
    std::copy_if(listed.cbegin(), listed.cend(), std::back_inserter(m_listed),
                 [](const CUIDeviceBean& dev) { return isStation(dev.m_lDevType); });
}

void ImportBackground::slotImportFile(const QString& path)
{
    if (m_lstDev.isEmpty())
        return emit sigImportFaild(NoDevices);
    if (!readTemplate(path))
        return emit sigImportFaild(Unreadable);
    LOG_INFO(
        QStringLiteral("men kou ji list[%1], shi nei ji list[%2], qu kou ji list[%3], guan li ji list[%4]")
            .arg(m_vecDoorStation.size())
            .arg(m_vecIndoorStation.size())
            .arg(m_vecZoneStation.size())
            .arg(m_vecManageStation.size()));
    const bool byIp = !hasSerialNumbers();
    QList<CUIDeviceBean> stations = match(byIp);
    if (stations.isEmpty())
        return emit sigImportFaild(NoMatch);
    // Before the answer: from then on the list may be set again.
    m_lstDev.clear();
    emit sigSetProcessValue(20);
    emit sigStartConfig(stations, byIp, m_unmatched, m_unreachable);
}

bool ImportBackground::readTemplate(const QString& path)
{
    m_vecDoorStation = m_vecIndoorStation = m_vecZoneStation = m_vecManageStation = {};
    QList<QStringList> lines = CListFile::read(path).value_or(QList<QStringList>()).mid(1);
    restoreSerials(lines, {Serial}, m_listed);
    QSet<QString> taken;
    for (const CUIDeviceBean& dev : qAsConst(m_listed))
        taken.insert(dev.m_strIp);
    for (const QStringList& line : qAsConst(lines)) {
        CUIDeviceBean row = rowOf(line);
        // This station stays where it is, because nobody can tell which one it is. So the others must not
        // call an address that it was to get.
        if (!isSerialReadable(row) && row.m_nStationType != STATION_MANAGEMENT &&
            !taken.contains(row.m_strRelationIp))
            row.m_strRelationIp.clear();
        if (!isLocationEmpty(row))
            addRow(row);
    }
    return !lines.isEmpty();
}

void ImportBackground::addRow(const CUIDeviceBean& row)
{
    if (row.m_nStationType == STATION_DOOR)
        m_vecDoorStation.append(row);
    else if (row.m_nStationType == STATION_INDOOR)
        m_vecIndoorStation.append(row);
    else if (row.m_nStationType == STATION_ZONE)
        m_vecZoneStation.append(row);
    else if (row.m_nStationType == STATION_MANAGEMENT)
        m_vecManageStation.append(row);
}

bool ImportBackground::hasSerialNumbers() const
{
    const auto hasSerial = [](const CUIDeviceBean& row) { return !row.m_strSerialNum.isEmpty(); };
    for (const Rows* rows :
         {&m_vecDoorStation, &m_vecIndoorStation, &m_vecZoneStation, &m_vecManageStation}) {
        if (std::any_of(rows->cbegin(), rows->cend(), hasSerial))
            return true;
    }
    return false;
}

QList<CUIDeviceBean> ImportBackground::match(bool byIp)
{
    const auto keyOf = [byIp](const CUIDeviceBean& dev) { return byIp ? dev.m_strIp : dev.m_strSerialNum; };
    QHash<QString, const CUIDeviceBean*> firstRows;
    for (const Rows* rows : {&m_vecDoorStation, &m_vecIndoorStation, &m_vecZoneStation}) {
        for (const CUIDeviceBean& row : *rows) {
            const QString& key = byIp ? row.m_strRelationIp : row.m_strSerialNum;
            if (!key.isEmpty() && !firstRows.contains(key))
                firstRows.insert(key, &row);
        }
    }
    m_keptAddresses.clear();
    for (const CUIDeviceBean& dev : qAsConst(m_lstDev)) {
        const CUIDeviceBean* row = byIp ? nullptr : firstRows.value(dev.m_strSerialNum);
        if (row && !hasUsableAddresses(*row))
            m_keptAddresses.insert(dev.m_strSerialNum, dev.m_strIp);
    }
    QList<CUIDeviceBean> stations;
    for (const CUIDeviceBean& dev : qAsConst(m_lstDev)) {
        if (const CUIDeviceBean* row = firstRows.value(keyOf(dev)))
            stations.append(buildRelationDev(dev, *row));
    }
    QSet<const CUIDeviceBean*> matched;
    for (const CUIDeviceBean& dev : qAsConst(m_listed))
        matched.insert(firstRows.value(keyOf(dev)));
    countFailures(matched);
    return stations;
}

/// Where the others call the station of a line once the import is done.
QString ImportBackground::addressOf(const CUIDeviceBean& row) const
{
    return m_keptAddresses.value(row.m_strSerialNum, row.m_strRelationIp);
}

void ImportBackground::countFailures(const QSet<const CUIDeviceBean*>& matched)
{
    m_unmatched = m_unreachable = 0;
    for (const Rows* rows :
         {&m_vecDoorStation, &m_vecIndoorStation, &m_vecZoneStation, &m_vecManageStation}) {
        for (const CUIDeviceBean& row : *rows) {
            // Management stations are not among the devices.
            if (rows != &m_vecManageStation && !matched.contains(&row))
                ++m_unmatched;
            else if (!isValidIPv4(addressOf(row)))
                ++m_unreachable;
        }
    }
}

CUIDeviceBean ImportBackground::buildRelationDev(CUIDeviceBean dev, const CUIDeviceBean& row) const
{
    dev.m_enDevTask = DEV_TASK_BUILDING;
    dev.m_strRelationIp = row.m_strRelationIp;
    dev.m_strSubnetMask = row.m_strSubnetMask;
    dev.m_strGateway = row.m_strGateway;
    dev.m_nStationType = row.m_nStationType;
    dev.m_strCommunity = row.m_strCommunity;
    dev.m_nPhaseNo = row.m_nPhaseNo;
    dev.m_nBuildingNo = row.m_nBuildingNo;
    dev.m_nUnitNo = row.m_nUnitNo;
    dev.m_nRoomNo = row.m_nRoomNo;
    dev.m_nExtensionNo = row.m_nExtensionNo;
    dev.m_nDoorButtonNo = row.m_nDoorButtonNo;

    dev.m_vecRelatedDev.clear();
    const auto relate = [&](const Rows& others, decltype(inSamePhase)* belongs) {
        for (const CUIDeviceBean& other : others) {
            if (!belongs(row, other))
                continue;
            const QString address = addressOf(other);
            // No station is told to call an address that can't be one.
            if (!isValidIPv4(address))
                continue;
            dev.m_vecRelatedDev.append(other);
            dev.m_vecRelatedDev.last().m_strRelationIp = address;
        }
    };
    if (row.m_nStationType == STATION_INDOOR) {
        relate(m_vecZoneStation, inSamePhase);
        relate(m_vecDoorStation, inSameUnit);
    } else {
        relate(m_vecIndoorStation, row.m_nStationType == STATION_DOOR ? inSameUnit : inSamePhase);
    }
    relate(m_vecManageStation, inSamePhase);
    return dev;
}

#include "moc_ImportBackground.cpp"
