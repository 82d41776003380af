#include "configure/Relation.h"

#include "base/CVTLogThread.h"
#include "configure/DeviceCalls.h"
#include "device/LapiRequest.h"
#include "device/LoginHelpers.h"
#include "device/RecordText.h"

#include <algorithm>
#include <vector>

namespace
{

constexpr int MostEntries = 64; ///< that a station takes at once

bool isDoorStation(const CUIDeviceBean& station)
{
    return station.m_lDevType == DT_DOOR_STATION_4 || station.m_lDevType == DT_ZONE_STATION_5;
}

/// How a kind of station is called, in the list of another one and as a place.
struct StationClass {
    const char* inList;
    const char* asPlace;
    const char* protocol;
};

StationClass classOf(int kind, const CUIDeviceBean& listOwner)
{
    switch (kind) {
    case STATION_DOOR:
        return {"VIC-OutDoorStation", "VIC-OutDoorStation", "VLR-V3"};
    case STATION_INDOOR:
        return {"VIC-InDoorStation", "VIC-InDoorStation", "VLR-V3"};
    case STATION_ZONE:
        return {"VIC-OutDoorStation", "VIC-ResidentialDoorStation", "VLR-V3"};
    default:
        // Door stations know management stations by the older protocol alone.
        if (isDoorStation(listOwner))
            return {"ManagerStation", "ManagerStation", "VLR-V1"};
        return {"VIC-ManagerStation", "VIC-ManagerStation", "VLR-V3"};
    }
}

/// The location points at the unit, so both must live as long.
struct Place {
    KAVRIX_DEVICE_LOCATION_S& location;
    KAVRIX_LOCATION_UNIT_S& unit;

    void fill(const CUIDeviceBean& station, int extension, const char* stationClass)
    {
        setRecordText(location.compound, station.m_strCommunity);
        setRecordText(location.deviceClass, stationClass);
        location.phase = station.m_nPhaseNo;
        location.extension = extension;
        if (station.m_nStationType != STATION_DOOR && station.m_nStationType != STATION_INDOOR)
            return;
        location.building = station.m_nBuildingNo;
        unit.unit = station.m_nUnitNo;
        location.unitCount = 1;
        location.units = &unit;
        if (station.m_nStationType == STATION_INDOOR)
            location.room = station.m_nRoomNo;
    }
};

bool writeLocation(const CUIDeviceBean& station)
{
    KAVRIX_DEVICE_LOCATION_S location{};
    KAVRIX_LOCATION_UNIT_S unit{};
    const int kind = station.m_nStationType;
    if (kind == STATION_DOOR || kind == STATION_INDOOR || kind == STATION_ZONE)
        Place{location, unit}.fill(station, station.m_nExtensionNo, classOf(kind, station).asPlace);
    else
        setRecordText(location.compound, station.m_strCommunity);
    return checked(station, KAVRIX_SetDeviceLocationInfo(station.m_lpUserID, &location),
                   "%1 KAVRIX_SetDeviceLocationInfo failed,ErrorCode:%2");
}

void fillEntry(KAVRIX_RELATED_DEVICE_S& entry, KAVRIX_LOCATION_UNIT_S& unit, const CUIDeviceBean& related,
               const CUIDeviceBean& station)
{
    setRecordText(entry.address, related.m_strRelationIp);
    const int kind = related.m_nStationType;
    if (kind < STATION_DOOR || kind > STATION_MANAGEMENT)
        return;
    const StationClass stationClass = classOf(kind, station);
    const bool hasExtension = kind == STATION_DOOR || kind == STATION_INDOOR;
    Place{entry.location, unit}.fill(related, hasExtension ? related.m_nExtensionNo : station.m_nExtensionNo,
                                     stationClass.asPlace);
    setRecordText(entry.deviceClass, stationClass.inList);
    setRecordText(entry.protocol, stationClass.protocol);
    if (kind == STATION_INDOOR)
        entry.linkedButton = related.m_nDoorButtonNo;
}

/// Adds up to 64 related stations, beginning with this one. When the station refuses some of them, that shows
/// in `allTaken` alone.
bool addRelated(const CUIDeviceBean& station, int first, bool& allTaken)
{
    const int count = std::min(MostEntries, station.m_vecRelatedDev.size() - first);
    std::vector<KAVRIX_RELATED_DEVICE_S> entries(MostEntries);
    std::vector<KAVRIX_LOCATION_UNIT_S> units(MostEntries);
    std::vector<KAVRIX_RELATED_RESULT_S> answers(MostEntries);
    for (int i = 0; i < count; ++i) {
        entries[size_t(i)].sequence = first + i;
        fillEntry(entries[size_t(i)], units[size_t(i)], station.m_vecRelatedDev.at(first + i), station);
    }
    const KAVRIX_RELATED_DEVICE_LIST_S list{uint32_t(count), 0, entries.data()};
    KAVRIX_RELATED_RESULT_LIST_S results{0, 0, answers.data()};
    if (!checked(station, KAVRIX_AddRelatedDeviceInfo(station.m_lpUserID, &list, &results),
                 "%1 KAVRIX_AddRelatedDeviceInfo failed,ErrorCode:%2"))
        return false;
    allTaken &= std::all_of(answers.begin(), answers.begin() + std::min<int>(int(results.count), count),
                            [](const KAVRIX_RELATED_RESULT_S& answer) { return answer.code == 0; });
    return true;
}

bool replaceRelations(const CUIDeviceBean& station)
{
    // What is left of the old list doesn't decide the outcome.
    checked(station, KAVRIX_DelAllRelatedDeviceInfo(station.m_lpUserID),
            "%1 KAVRIX_DelAllRelatedDeviceInfo failed,ErrorCode:%2");
    if (!writeLocation(station))
        return false;
    bool allTaken = true;
    for (int first = 0; first < station.m_vecRelatedDev.size(); first += MostEntries) {
        if (!addRelated(station, first, allTaken))
            return false;
    }
    return allTaken;
}

void ConfigVICProtocol(const CUIDeviceBean& station)
{
    const bool taken = SendLapiRequest({station.m_lpUserID,
                                        QStringLiteral("/LAPI/V1.0/VideoIntercom/DeviceInfo/VICProtocolInfo"),
                                        KAVRIX_HTTP_WRITE,
                                        {{"IndoorStationVICProtocolType", "VLR-V3"},
                                         {"OutdoorStationVICProtocolType", "VLR-V1"},
                                         {"ManagerStationVICProtocolType", "VLR-V1"}}}) == 0;
    if (taken)
        LOG_INFO(QStringLiteral("%1 ConfigVICProtocol Succeed").arg(station.m_strIp));
    else
        LOG_ERROR(QStringLiteral("%1 ConfigVICProtocol Faild").arg(station.m_strIp));
}

} // namespace

DeviceOperation configureRelations()
{
    DeviceOperation operation(
        [](CUIDeviceBean& station) {
            station.m_enOperateStatus = replaceRelations(station) ? OPERATE_STATUS_RELATION_CFG_SUCCEED
                                                                  : OPERATE_STATUS_RELATION_CFG_FAILED;
            if (isDoorStation(station))
                ConfigVICProtocol(station);
            logoutDevice(station);
            station.m_nLoginState = LOGIN_STATE_FAILED;
            return false;
        },
        OPERATE_STATUS_RELATION_CFG_FAILED);
    operation.runningStatus = OPERATE_STATUS_RELATION_CONFIGURING;
    return operation;
}
