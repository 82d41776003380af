/*
 * Pins down how a device bean behaves as a value: its defaults, the independence of copies, which
 * members count for equality, and how its identity key is put together. The equality test is
 * driven by two lists of small functions that each change one member of a new bean, one list for
 * changes that must make it unequal and one for those that must not. A change to the comparison
 * has to be matched by moving entries between these lists.
 */
#include "model/CUIDeviceBean.h"

#include <QtTest>

#include <functional>

class DeviceBeanTest : public QObject
{
    Q_OBJECT
private slots:
    void startsEmpty()
    {
        const CUIDeviceBean dev;
        QCOMPARE(dev.m_lDevId, qint64(-1));
        QCOMPARE(dev.m_strIp, QString("0.0.0.0"));
        QCOMPARE(dev.m_strSubnetMask, QString("0.0.0.0"));
        QCOMPARE(dev.m_strGateway, QString("0.0.0.0"));
        QCOMPARE(dev.m_nHttpPort, 80);
        QCOMPARE(dev.m_nLastUpgStatus, 69);
        QCOMPARE(dev.m_nAddState, 2);
        QVERIFY(!dev.m_lpUserID);
        QCOMPARE(dev.m_arrUpgChnId[511], 0);
        // Compared with ==, a null and an empty QString are equal, so the difference has to be
        // asked for with isNull().
        QVERIFY(dev.m_strDevCode.isNull() && !dev.m_strDevName.isNull());
    }

    void copiesShareAndDetach()
    {
        CUIDeviceBean recorder;
        recorder.m_lstChannel = {CUIDeviceBean(), CUIDeviceBean()};
        recorder.m_arrUpgChnId.set(511, 7);
        // Index 511 is the last one that keeps a value. Setting 512 must be harmless and without
        // effect, so it reads back as 0 below.
        recorder.m_arrUpgChnId.set(512, 8);
        CUIDeviceBean copy = recorder;
        // From here on just the copy changes. The recorder must keep two channels, the empty name
        // and 0 at index 0, while the 7 set before copying is found in the copy.
        copy.m_lstChannel[0].m_strDevName = "Gate";
        copy.m_lstChannel.removeLast();
        copy.m_arrUpgChnId.set(0, 3);
        QCOMPARE(recorder.m_lstChannel.size(), 2);
        QCOMPARE(recorder.m_lstChannel[0].m_strDevName, QString());
        QCOMPARE(recorder.m_arrUpgChnId[0], 0);
        QCOMPARE(copy.m_arrUpgChnId[511], 7);
        QCOMPARE(copy.m_arrUpgChnId[512], 0);
    }

    void comparesWorkNotState()
    {
        using Change = std::function<void(CUIDeviceBean&)>;
#define CHANGE(member, value)                                                                                \
    {                                                                                                        \
#member, [](CUIDeviceBean & dev) { dev.member = value; }                                             \
    }
        // A value here has to differ from the member's default, or the bean stays equal and the
        // check fails. For example, m_nLastUpgStatus starts at 69 and is set to 5.
        const QList<QPair<QString, Change>> compared = {
            CHANGE(m_lDevId, 5),
            CHANGE(m_strDevKey, "x"),
            CHANGE(m_enOperateStatus, 5),
            CHANGE(m_nLastUpgStatus, 5),
            CHANGE(m_nAddState, 5),
            CHANGE(m_enUpgradeStatus, 5),
            CHANGE(m_lChannelId, 5),
            CHANGE(m_lChannelNum, 5),
            CHANGE(m_lpUserID, &dev),
            CHANGE(m_lParentDevId, 5),
            CHANGE(m_nUpgradeTarget, 1),
            CHANGE(m_lUpgChnNum, 1),
            CHANGE(m_lstUpgChnFile, QStringList("x")),
            CHANGE(m_lstChnUpgResult, QList<int>({69})),
            CHANGE(m_lProgress, 5),
            CHANGE(m_lUpgChnNo, 5),
            CHANGE(m_bExpanded, true),
            CHANGE(m_strDevName, "x"),
            CHANGE(m_strDevClass, "x"),
            CHANGE(m_strIp, "x"),
            CHANGE(m_nPort, 5),
            CHANGE(m_strModel, "x"),
            CHANGE(m_strModelExt, "x"),
            CHANGE(m_strDevModule, "x"),
            CHANGE(m_lDevType, 5),
            CHANGE(m_strSerialNum, "x"),
            CHANGE(m_strVersion, "x"),
            CHANGE(m_strMac, "x"),
            CHANGE(m_strUserName, "x"),
            CHANGE(m_strPassword, "x"),
            CHANGE(m_strSubnetMask, "x"),
            CHANGE(m_strGateway, "x"),
            CHANGE(m_strUbootVersion, "x"),
            CHANGE(m_strHardwareVersion, "x"),
            CHANGE(m_nHttpPort, 5),
            CHANGE(m_bCheckFlag, true),
            CHANGE(m_strTargetVersion, "x"),
            CHANGE(m_strNewVersion, "x"),
            CHANGE(m_strReleaseDate, "x"),
            CHANGE(m_strDownloadUrl, "x"),
            CHANGE(m_strVersionDesc, "x"),
            CHANGE(m_strFileSize, "x"),
            CHANGE(m_strUpgradeFilePath, "x"),
            CHANGE(m_bRefreshChannels, true),
        };
        for (const auto& [name, change] : compared) {
            // A new bean for each entry, so that a single member differs at a time.
            CUIDeviceBean dev;
            change(dev);
            QVERIFY2(dev != CUIDeviceBean(), qPrintable(name));
        }

        // Equality overlooks these members, the channel list among them: two recorders with
        // different channels still compare equal. A value equal to the default would pass here
        // without proving anything.
        const QList<QPair<QString, Change>> ignored = {
            CHANGE(m_nLoginState, 1),
            CHANGE(m_enDevTask, 5),
            CHANGE(m_lstParentKey, QStringList("x")),
            CHANGE(m_strParentIp, "x"),
            CHANGE(m_bSupportKvm, true),
            CHANGE(m_lNetPortSpeed, 5),
            CHANGE(m_nXWCfgAction, 5),
            CHANGE(m_nStationType, 5),
            CHANGE(m_strDevCode, "x"),
            CHANGE(m_strProtoName, "x"),
            CHANGE(m_bDownloaded, true),
            CHANGE(m_lstChnDownloadUrl, QStringList("x")),
            CHANGE(m_bLapi, true),
            CHANGE(m_lstChannel, QList<CUIDeviceBean>({dev})),
            CHANGE(m_nStorageFree, 5),
            CHANGE(m_oCaseVerInfo.m_nDevCount, 5),
            CHANGE(m_setProjectId, QSet<ULONG>({1})),
            CHANGE(m_nRoomNo, 5),
            CHANGE(m_lRowNo, 5),
            CHANGE(m_lAlarmChnId, 5),
        };
#undef CHANGE
        for (const auto& [name, change] : ignored) {
            CUIDeviceBean dev;
            change(dev);
            QVERIFY2(dev == CUIDeviceBean(), qPrintable(name));
        }
    }

    void identityKeyJoins()
    {
        CUIDeviceBean dev;
        dev.m_strSerialNum = "S1";
        dev.m_strIp = "10.0.0.1";
        dev.m_strMac = "AABB";
        dev.m_nPort = 80;
        QCOMPARE(dev.identityKey(), QString("S110.0.0.1AABB80"));
    }
};

// The bean is tested without widgets, so an application object without a GUI is enough.
QTEST_GUILESS_MAIN(DeviceBeanTest)
#include "DeviceBean.moc"
