#include "Call.h"
#include "Configuration.h"
#include "Device.h"
#include "Intercom.h"
#include "RecordFields.h"

static KAVRIX_LOCATION_UNIT_S takeUnit(KAVRIX_DEVICE_LOCATION_S& location)
{
    const KAVRIX_LOCATION_UNIT_S unit = location.units ? *location.units : KAVRIX_LOCATION_UNIT_S{};
    location.units = nullptr;
    return unit;
}

int32_t KAVRIX_SetDeviceLocationInfo(void* login, const KAVRIX_DEVICE_LOCATION_S* location)
{
    return onDevice(login, {"KAVRIX_SetDeviceLocationInfo"}, [location](Call& call) {
        if (!location)
            return KAVRIX_ERROR_PARAMETER;
        if (!call.device->isFrontEnd())
            return KAVRIX_ERROR_NOT_SUPPORTED;
        KeptLocation kept{*location, {}};
        kept.unit = takeUnit(kept.location);
        call.device->records.set(LocationRecord, 0, toBytes(kept));
        call.site.changed(*call.device);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_DelAllRelatedDeviceInfo(void* login)
{
    return onDevice(login, {"KAVRIX_DelAllRelatedDeviceInfo"}, [](Call& call) {
        if (!call.device->isFrontEnd())
            return KAVRIX_ERROR_NOT_SUPPORTED;
        call.device->records.remove(RelatedDevicesRecord, 0);
        call.site.changed(*call.device);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_AddRelatedDeviceInfo(void* login, const void* list, void* results)
{
    const auto* wanted = static_cast<const KAVRIX_RELATED_DEVICE_LIST_S*>(list);
    auto* answers = static_cast<KAVRIX_RELATED_RESULT_LIST_S*>(results);
    // A fault may change the single results.
    Request request{"KAVRIX_AddRelatedDeviceInfo"};
    request.answer = answers ? answers->entries : nullptr;
    request.size = wanted ? int(wanted->count * sizeof(KAVRIX_RELATED_RESULT_S)) : 0;
    return onDevice(login, request, [=](Call& call) {
        if (!wanted || !answers || wanted->count > 64 || (wanted->count && !wanted->entries))
            return KAVRIX_ERROR_PARAMETER;
        if (!call.device->isFrontEnd())
            return KAVRIX_ERROR_NOT_SUPPORTED;
        QByteArray kept = call.device->records.value(RelatedDevicesRecord, 0);
        for (uint32_t i = 0; i < wanted->count; ++i) {
            KeptRelation relation{wanted->entries[i], {}};
            relation.unit = takeUnit(relation.station.location);
            kept += toBytes(relation);
            answers->entries[i] = {};
            answers->entries[i].id[0] = uint32_t(wanted->entries[i].sequence);
        }
        answers->count = wanted->count;
        call.device->records.set(RelatedDevicesRecord, 0, kept);
        call.site.changed(*call.device);
        return KAVRIX_ERROR_NONE;
    });
}
