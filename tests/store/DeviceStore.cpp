#include "SqliteFile.h"
#include "model/Records.h"
#include "store/CDevManager.h"
#include "store/DbResult.h"
#include "support/OpenStore.h"

#include <QTest>

using Devices = std::list<CUIDeviceBean>;

namespace
{

CUIDeviceBean device(qint64 id, const QSet<ULONG>& projects = {1})
{
    CUIDeviceBean dev;
    dev.m_lDevId = id;
    dev.m_strDevName = QString("Gate %1 北门").arg(id);
    dev.m_strIp = QString("10.0.0.%1").arg(id);
    dev.m_nPort = 80;
    dev.m_strDevCode = "code";
    dev.m_strUserName = "admin";
    dev.m_strPassword = QString("Secret-%1-ä").arg(id);
    dev.m_lDevType = DT_IPC_1;
    dev.m_strSerialNum = QString("SN%1").arg(id);
    dev.m_strModel = "Cam@X";
    dev.m_strVersion = "1.2";
    dev.m_strMac = "a1b2c3";
    dev.m_enUpgradeStatus = OPERATE_STATUS_UPGRADE_SUCCEED;
    dev.m_setProjectId = projects;
    dev.m_strDevKey = dev.identityKey();
    return dev;
}

/// All that a row holds.
QString content(const CUIDeviceBean& dev)
{
    QList<ULONG> projects = dev.m_setProjectId.values();
    std::sort(projects.begin(), projects.end());
    QStringList ids;
    for (const ULONG id : projects)
        ids.append(QString::number(id));
    return QStringList{QString::number(dev.m_lDevId),
                       dev.m_strDevName,
                       dev.m_strIp,
                       QString::number(dev.m_nPort),
                       dev.m_strDevCode,
                       dev.m_strUserName,
                       dev.m_strPassword,
                       QString::number(dev.m_lDevType),
                       dev.m_strSerialNum,
                       dev.m_strModel,
                       dev.m_strVersion,
                       dev.m_strMac,
                       ids.join(','),
                       QString::number(dev.m_enUpgradeStatus),
                       dev.m_strDevKey}
        .join('|');
}

QStringList contents(const Devices& devices)
{
    QStringList lines;
    for (const CUIDeviceBean& dev : devices)
        lines.append(content(dev));
    return lines;
}

} // namespace

class TestDeviceStore : public QObject
{
    Q_OBJECT

private slots:
    void outlivesTheProgram()
    {
        OpenStore store;
        const Devices devices{device(3), device(1, {1, 7, 12}), device(2, {})};
        QCOMPARE(CDevManager::instance()->AddElements(devices), long(DB_OK));
        store.restart();
        Devices read;
        QCOMPARE(CDevManager::instance()->GetAllElements(read), long(DB_OK));
        QCOMPARE(contents(read), contents({device(1, {1, 7, 12}), device(2, {}), device(3)}));
    }
};

QTEST_GUILESS_MAIN(TestDeviceStore)
#include "DeviceStore.moc"
