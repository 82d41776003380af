#include "configure/NameFile.h"

#include "base/Csv.h"
#include "base/LocalText.h"
#include "configure/CCfgCenterThread.h"
#include "configure/DeviceCalls.h"
#include "device/LoginHelpers.h"

static bool writeDevice(CUIDeviceBean& dev, CListFile& file, ListExport::Count& count)
{
    ++count.total;
    const OwnLogin login(dev);
    if (!checked(dev, bool(login), "%1 KAVRIX_Login failed,ErrorCode:%2"))
        return false;
    const bool read = getDevBasicInfo(dev) == 1;
    // What the record held before is better than no line to edit.
    const bool written = file.writeLine({dev.m_strIp, dev.m_strSerialNum, dev.m_strModel, dev.m_strDevName});
    count.succeeded += read && written;
    dev.m_enOperateStatus = read && written ? OPERATE_STATUS_EXPORT_SUCCEED : OPERATE_STATUS_EXPORT_FAILED;
    return true;
}

ListExport nameFile()
{
    ListExport list;
    list.header = QStringList{CCfgCenterThread::tr("IP") + "(*)", CCfgCenterThread::tr("Serial No.") + "(*)",
                              CCfgCenterThread::tr("Device Type"), CCfgCenterThread::tr("Device Name")};
    list.summary = CCfgCenterThread::tr("Completed. %1 device(s) succeeded, %2 device(s) failed.");
    list.writeDevice = writeDevice;
    return list;
}

QHash<QString, stDevNameImportInfo> namesBySerial(const QList<QStringList>& lines)
{
    enum { Address, Serial, Model, Name, Cells };
    QHash<QString, stDevNameImportInfo> names;
    for (const QStringList& line : lines.mid(1)) {
        if (line.size() >= Cells && endsWithin(line, Cells))
            names.insert(line[Serial], {withoutControls(line[Name]), line[Address]});
    }
    return names;
}

DeviceOperation importName()
{
    return DeviceOperation(
        [](CUIDeviceBean& dev) {
            const int32_t renamed =
                KAVRIX_ModifyDeviceName(dev.m_lpUserID, dev.m_strDevName.toUtf8().constData());
            dev.m_enOperateStatus =
                checkedByLogin(dev, renamed, "Dev(addr:%1) KAVRIX_ModifyDeviceName lRet:%2")
                    ? OPERATE_STATUS_IMPORT_SUCCEED
                    : OPERATE_STATUS_IMPORT_FAILED;
            if (dev.m_enOperateStatus == OPERATE_STATUS_IMPORT_SUCCEED)
                dev.m_enDevTask = DEV_TASK_RENAME;
            return false;
        },
        OPERATE_STATUS_IMPORT_FAILED);
}
