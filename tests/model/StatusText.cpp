/*
 * Checks the texts that four functions derive from the status codes of a device bean. A data row
 * holds one code and the text expected from each function, and the test puts that code into both
 * the operation field and the upgrade field, so one row pins what the four make of the same
 * number. The channel number, the progress and the two upgrade files are the same for the whole
 * table. A separate test covers a device that has a device file but no channel file.
 */
#include "model/StatusText.h"

#include <QtTest>

class StatusTextTest : public QObject
{
    Q_OBJECT
private slots:
    void textsByStatus_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QString>("inList");
        QTest::addColumn<QString>("inUpgradeTable");
        QTest::addColumn<QString>("aboveProgress");
        QTest::addColumn<QString>("reason");
        // Expected where a column has no text for the code. The reason column uses an empty string
        // for that instead.
        const QString none = "--";
        QTest::newRow("none") << -1 << none << none << none << "";
        QTest::newRow("logged in") << 0 << "Login succeeded" << none << none << "";
        QTest::newRow("login failed") << 1 << "Login failed (incorrect username or password)"
                                      << "Login failed (device restarting or incorrect username or password)"
                                      << "Login failed (incorrect username or password)"
                                      << "";
        QTest::newRow("configuring") << 6 << "Configuring..."
                                     << "Configuring..." << none << "";
        QTest::newRow("waiting") << 14 << none << "Waitting for upgrade" << none << "";
        QTest::newRow("preparing failed") << 16 << "Upgrade preparation failed"
                                          << "Upgrade failed"
                                          << "Upgrade preparation failed"
                                          << "Upgrade preparation failed";
        QTest::newRow("uploading") << 17 << "Uploading..."
                                   << "Uploading: 45%"
                                   << "Uploading..."
                                   << "";
        // The channel number comes from m_lUpgChnNo and the percentage from m_lProgress, so 3 and
        // 45 give "Upgrading channel3: 45%" in the table, while the text above the progress stops
        // at the colon.
        QTest::newRow("channel") << 21 << "Upgrading channel3:"
                                 << "Upgrading channel3: 45%"
                                 << "Upgrading channel3:"
                                 << "";
        QTest::newRow("download failed") << 41 << "Download failed"
                                         << "Download failed"
                                         << "Download failed"
                                         << "Network error";
        QTest::newRow("unupgraded") << 69 << none << none << none << "";
        QTest::newRow("related devices")
            << 73 << "Failed to configure related devices." << none << "Failed to configure related devices."
            << "";
        QTest::newRow("unknown") << 74 << none << none << none << "";
    }

    void textsByStatus()
    {
        QFETCH(int, status);
        CUIDeviceBean dev;
        dev.m_enOperateStatus = status;
        dev.m_enUpgradeStatus = status;
        dev.m_lUpgChnNo = 3;
        dev.m_lProgress = 45;
        dev.m_strUpgradeFilePath = "device.bin";
        dev.m_lstUpgChnFile << "channel.bin";
        QTEST(operateStatusText(dev), "inList");
        QTEST(upgradeStatusText(dev), "inUpgradeTable");
        QTEST(upgradeProgressText(dev), "aboveProgress");
        QTEST(upgradeFailReasonText(dev), "reason");
    }

    void progressNeedsBothFiles()
    {
        CUIDeviceBean dev;
        // The list of channel files stays empty and the progress is not set; the text then ends at
        // the colon, without a percentage.
        dev.m_enUpgradeStatus = OPERATE_STATUS_UPLOADING;
        dev.m_strUpgradeFilePath = "device.bin";
        QCOMPARE(upgradeStatusText(dev), QString("Uploading:"));
    }
};

QTEST_GUILESS_MAIN(StatusTextTest)
#include "StatusText.moc"
