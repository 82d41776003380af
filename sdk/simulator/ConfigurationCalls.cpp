/*
 * Answers the SDK's calls that read and write configuration records and read capabilities. Each
 * hands its name and arguments to onDevice with a lambda, which works on call.device and returns
 * an error code. The lambdas copy between the caller's buffer and a QByteArray, so that readRecord
 * and writeRecord work on bytes of their own.
 */
#include "Call.h"
#include "Capabilities.h"
#include "Configuration.h"
#include "Device.h"
#include "RecordLimits.h"

#include <cstring>

int32_t KAVRIX_GetDevConfig(void* login, int32_t channel, int32_t command, void* record, int32_t size,
                            int32_t* returned)
{
    return onDevice(login, {"KAVRIX_GetDevConfig", command, channel, {}, record, size}, [=](Call& call) {
        // The returns below are cast because a lambda without a stated return type needs the same
        // type in each of them.
        const RecordKind* kind = recordKind(command);
        // An unknown command passes, so that readRecord can call it unsupported instead of the
        // size being blamed.
        if (kind && kind->size != size)
            return int32_t(KAVRIX_ERROR_PARAMETER);
        // Filled from the caller's buffer and not with zeros, because readRecord passes these
        // bytes on as the question.
        QByteArray bytes(static_cast<const char*>(record), size);
        const int32_t error = readRecord(*call.device, channel, command, bytes);
        if (error)
            return error;
        std::memcpy(record, bytes.constData(), size_t(size));
        if (returned)
            *returned = size;
        return int32_t(KAVRIX_ERROR_NONE);
    });
}

int32_t KAVRIX_SetDevConfig(void* login, int32_t channel, int32_t command, void* record, int32_t size)
{
    return onDevice(login, {"KAVRIX_SetDevConfig", command, channel}, [=](Call& call) {
        if (!record || size <= 0)
            return int32_t(KAVRIX_ERROR_PARAMETER);
        if (needsLapi(*call.device, channel, command))
            return int32_t(KAVRIX_ERROR_NOT_SUPPORTED);
        const QByteArray bytes(static_cast<const char*>(record), size);
        const int32_t error = writeRecord(*call.device, channel, command, bytes);
        if (error)
            return error;
        // Only accepted writes get here, with the channel as the caller gave it, so -1 stays -1.
        // Devices of a site share the list; the 101st entry drops the oldest.
        call.site.written.push_back({call.device->serial, command, channel, bytes});
        if (call.site.written.size() > 100)
            call.site.written.pop_front();
        return int32_t(KAVRIX_ERROR_NONE);
    });
}

int32_t KAVRIX_GetDeviceCapability(void* login, int32_t channel, int32_t code, void* record, int32_t size,
                                   int32_t* returned)
{
    return onDevice(login, {"KAVRIX_GetDeviceCapability", code, channel, {}, record, size}, [=](Call& call) {
        // The network card belongs to the whole device, everything else to a channel.
        if (code != KAVRIX_CAP_NIC && resolveChannel(*call.device, channel) < 0)
            return KAVRIX_ERROR_CHANNEL;
        // No bytes means no such capability, which is reported before a wrong size is.
        const QByteArray bytes = capabilityRecord(*call.device, code);
        if (bytes.isEmpty())
            return KAVRIX_ERROR_NOT_SUPPORTED;
        if (bytes.size() != size)
            return KAVRIX_ERROR_PARAMETER;
        std::memcpy(record, bytes.constData(), size_t(size));
        if (returned)
            *returned = size;
        return KAVRIX_ERROR_NONE;
    });
}
