#include "DeviceListFile.h"

#include "base/CListFile.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "base/Csv.h"
#include "base/LocalText.h"
#include "base/Scramble.h"

#include <QCoreApplication>
#include <QFile>
#include <QMap>
#include <QSet>

#include <algorithm>
#include <tuple>

namespace
{

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(CManualAdd)
};

/// Sorts by address and port run together, as the files do; tells apart what only reads the same that way.
struct DeviceKey {
    explicit DeviceKey(const CUIDeviceBean& dev)
        : text(dev.m_strIp + QString::number(dev.m_nPort)), port(dev.m_nPort)
    {
    }
    bool operator<(const DeviceKey& other) const
    {
        return std::tie(text, port) < std::tie(other.text, other.port);
    }

    QString text;
    int port;
};

/// 0 for everything that is no port.
int portOf(const QString& cell)
{
    return cell.toUShort();
}

QString passwordOf(const QString& cell)
{
    QByteArray password;
    decryptMarkedText(cell.toUtf8(), password);
    return QString::fromUtf8(password);
}

CUIDeviceBean readLogin(const QStringList& cells)
{
    CUIDeviceBean dev;
    dev.m_strIp = cells[0];
    dev.m_nPort = portOf(cells[1]);
    dev.m_strUserName = cells[2];
    dev.m_strPassword = passwordOf(cells[3]);
    dev.m_enOperateStatus = OPERATE_STATUS_IDLE;
    dev.m_nLoginState = LOGIN_STATE_FAILED;
    dev.m_enDevTask = DEV_TASK_MANUAL_ADD;
    return dev;
}

CUIDeviceBean readUpgradeRow(const QStringList& cells)
{
    CUIDeviceBean dev;
    dev.m_strIp = cells[0];
    dev.m_nPort = portOf(cells[1]);
    if (cells.size() > 8)
        return dev;
    dev.m_strModel = cells[2];
    dev.m_strVersion = cells[3];
    dev.m_strSerialNum = cells.value(4);
    dev.m_strProtoName = cells.value(5);
    dev.m_lDevType = cells.value(6).toLongLong();
    dev.m_strUpgradeFilePath = cells.value(7);
    return dev;
}

/// Leaves out what stands behind a platform or recorder and has a row of its own, too. The owner may have old
/// news of its address and password.
void leaveOutRepeated(QList<CUIDeviceBean>& devices)
{
    QSet<QString> listed;
    for (const CUIDeviceBean& dev : qAsConst(devices)) {
        if (dev.m_strParentIp.isEmpty() && !dev.m_strSerialNum.isEmpty())
            listed.insert(dev.m_strSerialNum);
    }
    const auto isRepeated = [&](const CUIDeviceBean& dev) {
        return !dev.m_strParentIp.isEmpty() && listed.contains(dev.m_strSerialNum);
    };
    devices.erase(std::remove_if(devices.begin(), devices.end(), isRepeated), devices.end());
}

} // namespace

CUIDeviceBean readCacheRow(const QStringList& cells)
{
    CUIDeviceBean dev = readLogin(cells);
    // A longer row has a bare comma inside a cell, and nobody can tell in which.
    if (cells.size() > 14)
        return dev;
    dev.m_strDevName = cells.value(4);
    dev.m_strModel = cells.value(5);
    dev.m_strVersion = cells.value(6);
    dev.m_strMac = cells.value(7).remove(':');
    dev.m_strSerialNum = cells.value(8);
    if (cells.size() > 9)
        dev.m_strSubnetMask = cells[9];
    if (cells.size() > 10)
        dev.m_strGateway = cells[10];
    dev.m_lDevType = cells.value(11).toLongLong();
    dev.m_strParentIp = cells.value(12);
    return dev;
}

bool checkImportRow(const CUIDeviceBean& row, stAddDevInfo& failure)
{
    QString reason;
    if (row.m_nPort == 0)
        reason = Texts::tr("The port cannot be empty");
    else if (row.m_strUserName.isEmpty())
        reason = Texts::tr("The username cannot be empty");
    else if (row.m_nPort == 81)
        reason = Texts::tr("The port 81 is disabled");
    else
        return true;
    failure = {row.m_strIp, row.m_nPort, row.m_strUserName, row.m_strPassword, reason};
    return false;
}

DeviceListFile readDeviceListFile(const QString& path)
{
    DeviceListFile list;
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        list.problem = DeviceListFile::Unreadable;
        return list;
    }
    // People type these files, and a password may begin or end with a quote.
    const QList<QStringList> lines = readCsv(fromTableBytes(file.readAll()), QuotedCells::EndAtTheirLine);
    list.kind = lines.value(0).value(0).toInt();
    LOG_INFO(QStringLiteral("slotFileBtnClicked:read the file mode is %1.").arg(list.kind));
    if (list.kind < DeviceListFile::DeviceCache || list.kind > DeviceListFile::ImportTemplate) {
        list.problem = DeviceListFile::UnknownKind;
        return list;
    }
    if (lines.value(1).size() < 4) {
        list.problem = DeviceListFile::ShortHeader;
        return list;
    }

    QMap<DeviceKey, CUIDeviceBean> devices;
    for (const QStringList& cells : lines.mid(2)) {
        if (devices.size() == MostImportedDevices) {
            LOG_DEBUG(QStringLiteral("The number of devices to be searched cannot exceed %1.")
                          .arg(MostImportedDevices));
            break;
        }
        if (cells.size() < 4)
            continue;
        if (!isValidIPv4(cells[0])) {
            list.refused.append(
                {cells[0], portOf(cells[1]), cells[2], cells[3], Texts::tr("Invalid IP Address")});
            continue;
        }
        if (list.kind == DeviceListFile::DeviceCache) {
            list.devices.append(readCacheRow(cells));
            continue;
        }
        const bool isUpgrade = list.kind == DeviceListFile::UpgradeTemplate;
        const CUIDeviceBean dev = isUpgrade ? readUpgradeRow(cells) : readLogin(cells);
        stAddDevInfo failure;
        if (isUpgrade || checkImportRow(dev, failure))
            devices.insert(DeviceKey(dev), dev);
        else
            list.refused.append(failure);
    }
    leaveOutRepeated(list.devices);
    list.devices += devices.values();
    return list;
}

bool writeTemplate(const QString& path)
{
    const QStringList header{"IP", Texts::tr("Port"), Texts::tr("Username"), Texts::tr("Password"),
                             Texts::tr("note:Up to 10000 devices are allowed.")};
    const CUISearchModeBean factory;
    const QStringList sample{"192.168.2.1", "80", factory.m_strUserName, factory.m_strPassword};
    return CListFile::write(path, {{QString::number(DeviceListFile::ImportTemplate)}, header, sample}, false);
}
