#include "CDeviceCache.h"

#include "base/CListFile.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "base/Scramble.h"
#include "device/DeviceListFile.h"
#include "model/StatusText.h"

#include <QCoreApplication>

#include <map>
#include <optional>
#include <tuple>

namespace
{

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(CBasicMainWgt)
};

QStringList header()
{
    return {"IP",
            Texts::tr("Port"),
            Texts::tr("Username"),
            Texts::tr("Password"),
            Texts::tr("Device Name"),
            Texts::tr("Model"),
            Texts::tr("Version"),
            Texts::tr("MAC"),
            Texts::tr("Serial No."),
            Texts::tr("Subnet Mask"),
            Texts::tr("Gateway"),
            Texts::tr("Type"),
            Texts::tr("Ownership Relationship"),
            Texts::tr("Operation Status")};
}

/// The first twelve cells of every row.
QStringList cellsOf(const CUIDeviceBean& dev, const QString& mac)
{
    QByteArray password;
    encryptMarkedText(dev.m_strPassword.toUtf8(), password);
    return {dev.m_strIp,        QString::number(dev.m_nPort),
            dev.m_strUserName,  QString::fromUtf8(password),
            dev.m_strDevName,   dev.m_strModel,
            dev.m_strVersion,   mac,
            dev.m_strSerialNum, dev.m_strSubnetMask,
            dev.m_strGateway,   QString::number(dev.m_lDevType)};
}

QStringList deviceRow(const CUIDeviceBean& dev)
{
    return cellsOf(dev, withColons(dev.m_strMac)) << QString() << operateStatusText(dev);
}

/// Channels are reached through their recorder: they have no login of their own.
QStringList channelRow(const CUIDeviceBean& channel)
{
    QStringList cells = cellsOf(channel, channel.m_strMac);
    cells[2] = cells[3] = QString();
    return cells << channel.m_strParentIp;
}

QStringList memberRow(const CUIDeviceBean& dev, const CUIDeviceBean& platform)
{
    return cellsOf(dev, dev.m_strMac) << platform.m_strIp;
}

} // namespace

CDeviceCache::CDeviceCache()
{
    m_pool.setMaxThreadCount(1);
}

CDeviceCache::~CDeviceCache()
{
    m_pool.waitForDone();
}

QString CDeviceCache::path()
{
    return getAppDir() + "UpgradeBag/DeviceListCache.csv";
}

void CDeviceCache::save(const Content& content)
{
    // A list that still waits is out of date by now.
    m_pool.clear();
    m_pool.start([this, content] {
        if (savePjtDevList(content))
            QMetaObject::invokeMethod(
                this, [this] { m_lstCacheDev.clear(); }, Qt::QueuedConnection);
    });
}

const QList<CUIDeviceBean>& CDeviceCache::devices()
{
    if (m_lstCacheDev.isEmpty())
        m_lstCacheDev = readPjtDevList();
    return m_lstCacheDev;
}

bool CDeviceCache::savePjtDevList(const Content& content)
{
    std::optional<QList<CUIDeviceBean>> lastList;
    // A device that can't be asked keeps what the file knows of it.
    const auto completed = [&](const CUIDeviceBean& owner, QList<CUIDeviceBean> owned) {
        if (!owned.isEmpty() || owner.m_nLoginState == LOGIN_STATE_ONLINE)
            return owned;
        if (!lastList)
            lastList = readPjtDevList();
        for (const CUIDeviceBean& dev : qAsConst(*lastList)) {
            if (dev.m_strParentIp == owner.m_strIp)
                owned.append(dev);
        }
        return owned;
    };

    QList<QStringList> lines{{QString::number(DeviceListFile::DeviceCache)}, header()};
    for (const CUIDeviceBean& dev : content.devices) {
        lines.append(deviceRow(dev));
        if (isRecorder(dev.m_lDevType)) {
            for (const CUIDeviceBean& channel : completed(dev, content.channels.value(dev.m_lDevId)))
                lines.append(channelRow(channel));
        } else if (dev.m_lDevType == DT_RPX_861) {
            for (const CUIDeviceBean& member : completed(dev, content.platformDevices.value(dev.m_strIp)))
                lines.append(memberRow(member, dev));
        }
    }
    ensureDirExists(getAppDir() + "UpgradeBag");
    if (CListFile::write(path(), lines, true))
        return true;
    LOG_INFO(QStringLiteral("savePjtDevList open file failed with named:%1").arg(path()));
    return false;
}

QList<CUIDeviceBean> CDeviceCache::readPjtDevList()
{
    const auto read = CListFile::read(path());
    if (!read) {
        LOG_INFO(QStringLiteral("readPjtDevList open file failed with named:%1").arg(path()));
        return {};
    }
    const QList<QStringList>& lines = *read;
    if (lines.isEmpty()) {
        LOG_INFO("readPjtDevList: the file is invalid");
        return {};
    }
    const int kind = lines.value(0).value(0).toInt();
    LOG_INFO(QStringLiteral("readPjtDevList:read the file mode is %1.").arg(kind));
    if (kind != DeviceListFile::DeviceCache) {
        LOG_ERROR(QStringLiteral("readPjtDevList: The imported file type is invalid,CsvType[%1]").arg(kind));
        return {};
    }
    const int titles = lines.value(1).size();
    if (titles < header().size()) {
        LOG_INFO(QStringLiteral("readPjtDevList::the file header is invalid with size:%1").arg(titles));
        return {};
    }

    // In the order of address and port run together. A row with an owner replaces one without.
    std::map<std::tuple<QString, int>, CUIDeviceBean> devices;
    for (const QStringList& cells : lines.mid(2)) {
        if (cells.size() < 4)
            continue;
        CUIDeviceBean dev = readCacheRow(cells);
        dev.m_enDevTask = DEV_TASK_CHANNEL_LIST;
        const std::tuple key(dev.m_strIp + QString::number(dev.m_nPort), dev.m_nPort);
        if (!dev.m_strParentIp.isEmpty())
            devices[key] = dev;
        else
            devices.emplace(key, dev);
    }
    QList<CUIDeviceBean> list;
    for (const auto& [key, dev] : devices)
        list.append(dev);
    return list;
}

#include "moc_CDeviceCache.cpp"
