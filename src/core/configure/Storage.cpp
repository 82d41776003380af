#include "configure/Storage.h"

#include "base/CVTLogThread.h"
#include "configure/CDeviceReads.h"
#include "device/LapiRequest.h"

static const char* const PlanPath = "/LAPI/V1.0/Channel/0/Plan/WeekPlanStatus/SDStorage";

DeviceOperation formatStorageCard()
{
    return DeviceOperation([](CUIDeviceBean& dev) {
        KAVRIX_CONTAINER_INFO_S card{};
        card.containerKind = 1;
        card.action = 7;
        KAVRIX_FORMAT_CONTAINER_INFO_S request{};
        request.count = 1;
        request.containers = &card;

        const OwnLogin login(dev);
        return settle(dev, checked(dev, KAVRIX_FormatContainers(dev.m_lpUserID, &request),
                                   "%1 KAVRIX_FormatContainers failed,ErrorCode:%2"));
    });
}

/// The recording plan of the card: on when recording follows a schedule.
static bool SetPlanSDStorage(const CUIDeviceBean& dev)
{
    return sendNamedLapiRequest(QStringLiteral("SetPlanSDStorage"),
                                {dev.m_lpUserID,
                                 QLatin1String(PlanPath),
                                 KAVRIX_HTTP_WRITE,
                                 {{QStringLiteral("Enable"), dev.m_bStorageResult ? 1 : 0}}});
}

DeviceOperation writeStoragePolicy(const StoragePolicy& wanted)
{
    return DeviceOperation([wanted](CUIDeviceBean& dev) {
        if (wanted.policy < StoragePolicy::ManualAndAlarm || wanted.policy > StoragePolicy::AlarmOnly)
            return settle(dev, false);

        const OwnLogin login(dev);
        if (!checked(dev, bool(login), "%1 KAVRIX_Login failed,ErrorCode:%2")) {
            dev.m_enOperateStatus = OPERATE_STATUS_LOGIN_FAILED;
            return false;
        }
        dev.m_enOperateStatus = OPERATE_STATUS_LOGIN_SUCCEED;

        KAVRIX_CHL_STORAGE_STRATEGY_S strategy;
        if (!checkedByLogin(dev, readConfig(dev, 0, KAVRIX_GET_CHL_STORAGE_STRATEGY, strategy),
                            "Dev(addr:%1) KAVRIX_GetDevConfig-KAVRIX_GET_CHL_STORAGE_STRATEGY lRet:%2")) {
            dev.m_enOperateStatus = OPERATE_STATUS_EXPORT_FAILED;
            return false;
        }
        strategy.request = 0;
        strategy.recordMode = wanted.policy == StoragePolicy::ManualAndAlarm ? 0 : 1;
        int32_t& stream = wanted.policy == StoragePolicy::ManualAndAlarm      ? strategy.manualStream
                          : wanted.policy == StoragePolicy::ScheduledAndAlarm ? strategy.scheduledStream
                                                                              : strategy.alarmStream;
        if (wanted.stream != -1)
            stream = wanted.stream;
        dev.m_bStorageResult = wanted.policy == StoragePolicy::ScheduledAndAlarm;

        bool succeeded = checked(dev, writeConfig(dev, 0, KAVRIX_SET_CHL_STORAGE_STRATEGY, strategy),
                                 "%1 KAVRIX_SET_CHL_STORAGE_STRATEGY failed,ErrorCode:%2");
        succeeded &= checked(dev, SetPlanSDStorage(dev), "%1 SetPlanSDStorage failed,ErrorCode:%2");
        return settle(dev, succeeded);
    });
}

static bool GetPlanSDStorage(const CUIDeviceBean& dev, bool& planned)
{
    const QString subject = QStringLiteral("Dev(addr:%1) ").arg(dev.m_strIp);
    const auto fail = [&subject](const char* step, const QString& reason) {
        LOG_ERROR(subject + QLatin1String(step) + QLatin1String(" failed,ErrorCode:") + reason);
        return false;
    };
    LOG_INFO(subject + QLatin1String("GetPlanSDStorage Begin"));
    const LapiReply reply = exchangeLapi({dev.m_lpUserID, QLatin1String(PlanPath), KAVRIX_HTTP_READ, {}});
    if (!reply.sent)
        return fail("GetPlanSDStorage KAVRIX_HttpSendWithWait", QString::number(KAVRIX_GetLastError()));
    LOG_INFO(subject + QLatin1String("ReturnData ") + reply.text);
    if (!reply.parseError.isEmpty())
        return fail("String2Json", reply.parseError);
    if (!reply.responseItem.isObject())
        return fail("Json2Response", reply.parseError);
    if (!reply.succeeded("StatusString"))
        return fail("GetPlanSDStorage", reply.outcome("StatusString"));

    bool isNumber = false;
    const int enable = reply.response["Data"]["Enable"].toVariant().toInt(&isNumber);
    if (isNumber)
        planned = enable != 0;
    LOG_INFO(subject + QLatin1String("GetPlanSDStorage Succeed"));
    return true;
}

std::optional<StoragePolicy> readStoragePolicy(CDeviceReads& reads)
{
    const CUIDeviceBean& dev = reads.device();
    KAVRIX_CHL_STORAGE_STRATEGY_S strategy{};
    bool planned = dev.m_bStorageResult;
    if (!reads.read([&] { return readConfig(dev, 0, KAVRIX_GET_CHL_STORAGE_STRATEGY, strategy); },
                    "%1 KAVRIX_GetDevConfig-KAVRIX_GET_CHL_STORAGE_STRATEGY failed,ErrorCode:%2") ||
        !reads.read([&] { return GetPlanSDStorage(dev, planned); },
                    "%1 GetPlanSDStorage failed,ErrorCode:%2"))
        return std::nullopt;

    if (strategy.recordMode == 0 && !planned)
        return StoragePolicy{StoragePolicy::ManualAndAlarm, strategy.manualStream};
    if (strategy.recordMode == 1 && planned)
        return StoragePolicy{StoragePolicy::ScheduledAndAlarm, strategy.scheduledStream};
    if (strategy.recordMode == 1)
        return StoragePolicy{StoragePolicy::AlarmOnly, strategy.alarmStream};
    return StoragePolicy{-1, -1};
}
