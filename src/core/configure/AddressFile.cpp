#include "configure/AddressFile.h"

#include "base/Common.h"
#include "configure/Address.h"
#include "configure/CCfgCenterThread.h"
#include "configure/DeviceCalls.h"

namespace
{

bool isSet(const QString& address)
{
    return !address.isEmpty() && address != QLatin1String("0.0.0.0");
}

/// Empty when the device has neither a usable mask and gateway nor an address to derive them from.
QStringList rowOf(const CUIDeviceBean& dev)
{
    QString mask = dev.m_strSubnetMask;
    QString gateway = dev.m_strGateway;
    if (!isSet(mask) || !isSet(gateway)) {
        if (dev.m_strIp.count(QLatin1Char('.')) != 3)
            return {};
        mask = usualMask(dev.m_strIp);
        gateway = usualGateway(dev.m_strIp, mask);
    }
    return {dev.m_strIp,
            dev.m_strSerialNum,
            withColons(dev.m_strMac),
            QString::number(dev.m_lDevType),
            QString::number(dev.m_nPort),
            dev.m_strIp,
            mask,
            gateway,
            dev.m_strUserName,
            dev.m_strPassword};
}

bool writeDevice(CUIDeviceBean& dev, CListFile& file, ListExport::Count& count)
{
    {
        const OwnLogin login(dev);
        readNetworkInfo(dev);
    }
    const QStringList row = rowOf(dev);
    const bool written = !row.isEmpty() && file.writeLine(row);
    ++count.total;
    count.succeeded += written;
    dev.m_enOperateStatus = written ? OPERATE_STATUS_EXPORT_SUCCEED : OPERATE_STATUS_EXPORT_FAILED;
    return true;
}

} // namespace

ListExport addressFile()
{
    ListExport list;
    list.header = QStringList{CCfgCenterThread::tr("IP(old)"),     CCfgCenterThread::tr("Serial No."),
                              CCfgCenterThread::tr("MAC"),         CCfgCenterThread::tr("Device Type"),
                              CCfgCenterThread::tr("Port"),        CCfgCenterThread::tr("IP(new)"),
                              CCfgCenterThread::tr("Subnet Mask"), CCfgCenterThread::tr("Gateway"),
                              CCfgCenterThread::tr("Username"),    CCfgCenterThread::tr("Password")};
    list.summary = CCfgCenterThread::tr("Completed. %1 device(s) succeeded, %2 device(s) failed.");
    list.writeDevice = writeDevice;
    list.holdsSecrets = true;
    return list;
}
