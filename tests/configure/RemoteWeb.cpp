/*
 * Checks which web address the worker opens for a device. The opener passed to the constructor
 * collects the addresses, so no browser starts.
 */
#include "configure/CRemoteCfgThread.h"

#include <QSignalSpy>
#include <QtTest>

class RemoteWebTest : public QObject
{
    Q_OBJECT
private slots:
    void opensTheDevicesPage_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<int>("type");
        QTest::addColumn<QString>("opened");
        QTest::newRow("camera") << "192.168.0.20" << int(DT_IPC_1) << "http://192.168.0.20:80";
        // The platform is opened at m_nHttpPort, 8443, the camera at m_nPort, 80.
        QTest::newRow("platform") << "192.168.0.20" << int(DT_RPX_861) << "http://192.168.0.20:8443";
        QTest::newRow("no address") << "" << int(DT_IPC_1) << "http://:80";
    }
    void opensTheDevicesPage()
    {
        QFETCH(QString, address);
        QFETCH(int, type);
        QFETCH(QString, opened);
        QList<QUrl> urls;
        CRemoteCfgThread worker([&urls](const QUrl& url) { urls.append(url); });
        QSignalSpy finished(&worker, &CRemoteCfgThread::sigOpenFinish);
        CUIDeviceBean dev;
        dev.m_strIp = address;
        dev.m_lDevType = type;
        dev.m_nPort = 80;
        dev.m_nHttpPort = 8443;
        // A direct call runs in the test's own thread, so address and signal can be checked right
        // after it.
        worker.devRecoteCfgSlot(dev);
        QCOMPARE(urls, QList<QUrl>{QUrl(opened)});
        QCOMPARE(finished.size(), 1);
    }
};

QTEST_GUILESS_MAIN(RemoteWebTest)
#include "RemoteWeb.moc"
