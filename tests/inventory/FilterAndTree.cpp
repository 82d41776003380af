/*
 * Checks two pure pieces of the device list on hand-made devices, without store or network: which
 * devices pass a filter, and under which owner a device is shown. The filter tests vary one flag
 * or one keyword at a time and compare what passes. The tree tests file recorders, platforms and
 * channels, then compare the whole tree as one string, so a device in a wrong place or in two
 * places shows up at once.
 */
#include "inventory/COwnerTree.h"
#include "inventory/DeviceFilter.h"

#include <QtTest>

static CUIDeviceBean device(const QString& ip, int type, qint64 id = -1)
{
    CUIDeviceBean dev;
    dev.m_lDevId = id;
    dev.m_strIp = ip;
    dev.m_nPort = 8000;
    dev.m_lDevType = type;
    return dev;
}

// Writes the tree as "key:address,address" entries parted by spaces, in the order of its
// iteration. The top level has an empty key, so its entry starts with a bare colon. A device whose
// own m_lstParentKey differs from the key it is filed under turns the whole result into "wrong
// owner", since both must agree.
static QString textOf(const COwnerTree::Tree& tree)
{
    QStringList entries;
    for (auto entry = tree.cbegin(); entry != tree.cend(); ++entry) {
        QStringList devices;
        for (const CUIDeviceBean& dev : *entry) {
            if (dev.m_lstParentKey != entry.key())
                return "wrong owner";
            devices.append(dev.m_strIp);
        }
        entries.append(entry.key().join('/') + ':' + devices.join(','));
    }
    return entries.join(' ');
}

class FilterAndTreeTest : public QObject
{
    Q_OBJECT
private slots:
    void filtersByType()
    {
        const QList<int> types{1, 3, 4, 5, 6, 101, 103, 201, 202, 301, 501, 861};
        // The member pointer selects the single flag to set. With nullptr the condition keeps its
        // defaults, which must let no type pass.
        const auto passing = [&](bool stFilterCondition::*flag) {
            stFilterCondition condition;
            if (flag)
                condition.*flag = true;
            QList<int> passed;
            for (int type : types) {
                if (matchFilter(device("10.0.0.1", type), condition))
                    passed.append(type);
            }
            return passed;
        };
        QCOMPARE(passing(&stFilterCondition::m_bAllTypes), types);
        QCOMPARE(passing(&stFilterCondition::m_bIpc), (QList<int>{1, 3}));
        QCOMPARE(passing(&stFilterCondition::m_bNvr), (QList<int>{101, 103}));
        QCOMPARE(passing(&stFilterCondition::m_bDisplayControl), (QList<int>{201, 202, 301}));
        QCOMPARE(passing(&stFilterCondition::m_bDoorStation), (QList<int>{4, 5}));
        QCOMPARE(passing(&stFilterCondition::m_bIndoorStation), (QList<int>{6}));
        // The groups overlap: 103 passes here and as a recorder above, while 501 and 861 pass
        // under no other single flag but m_bAllTypes.
        QCOMPARE(passing(&stFilterCondition::m_bOthers), (QList<int>{103, 501, 861}));
        QCOMPARE(passing(nullptr), QList<int>());
    }

    void filtersByKeyword_data()
    {
        QTest::addColumn<QString>("keyword");
        QTest::addColumn<int>("status");
        QTest::addColumn<bool>("passes");
        QTest::newRow("address") << "168.1" << 0 << true;
        QTest::newRow("model, other case") << "ipc-r" << 0 << true;
        // The keyword spans the space in "Haustür 北门" and needs Ü to match ü, so folding the case
        // of ASCII letters alone would not do.
        QTest::newRow("name, other case beyond ASCII") << "TÜR 北" << 0 << true;
        QTest::newRow("name, without the accent") << "tur" << 0 << false;
        // The device does have this text in its MAC address AABBCCDDEEFF, but the filter doesn't
        // search that field.
        QTest::newRow("MAC address") << "AABB" << 0 << false;
        QTest::newRow("status") << "FAILED" << int(OPERATE_STATUS_MODIFY_FAILED) << true;
        QTest::newRow("no status yet") << "--" << int(OPERATE_STATUS_IDLE) << true;
        QTest::newRow("status without words here") << "supported" << int(OPERATE_STATUS_NOT_SUPPORT) << false;
        // The number comes from m_lProgress, which the test sets to 45. The next row adds the 3
        // from m_lUpgChnNo.
        QTest::newRow("percentage") << "45%" << int(OPERATE_STATUS_UPGRADING) << true;
        QTest::newRow("channel") << "channel3: 45%" << int(OPERATE_STATUS_CHN_UPGRADING) << true;
    }
    void filtersByKeyword()
    {
        QFETCH(QString, keyword);
        QFETCH(int, status);
        CUIDeviceBean dev = device("192.168.1.20", 1);
        dev.m_strDevName = "Haustür 北门";
        dev.m_strModel = "IPC-R4";
        dev.m_strMac = "AABBCCDDEEFF";
        dev.m_enOperateStatus = status;
        dev.m_lProgress = 45;
        dev.m_lUpgChnNo = 3;
        stFilterCondition condition;
        // Lets every type through, so that the keyword alone decides.
        condition.m_bAllTypes = true;
        condition.m_strKeyword = keyword;
        QTEST(matchFilter(dev, condition), "passes");
    }

    void putsDevicesBelowTheirPlatform()
    {
        const CUIDeviceBean platform = device("10.0.0.1", DT_RPX_861, 1);
        const CUIDeviceBean recorder = device("10.0.0.2", DT_NVR_101, 2);
        const CUIDeviceBean other = device("10.0.0.3", DT_NVR_101, 3);
        COwnerTree tree({platform, recorder, other});
        tree.setChannels(recorder, {device("10.0.0.2_Channel1", DT_UNKNOWN)});
        tree.setChannels(other, {device("10.0.0.3_Channel1", DT_UNKNOWN)});

        COwnerTree::PlatformDevices members;
        members["10.0.0.1"] = {device("10.0.0.2", DT_NVR_101), device("10.0.0.4", DT_NVR_102),
                               device("10.0.0.5", DT_IPC_1), device("10.0.0.6", DT_ENCODER_501)};
        members["10.9.9.9"] = {device("10.0.0.3", DT_NVR_101)};
        QCOMPARE(textOf(tree.build(members)),
                 QStringLiteral(":10.0.0.1,10.0.0.3 10.0.0.1_8000:10.0.0.2,10.0.0.4,10.0.0.5 "
                                "10.0.0.1_8000/10.0.0.2_8000:10.0.0.2_Channel1 "
                                "10.0.0.3_8000:10.0.0.3_Channel1"));
    }

    void remembersTheChannelsOfARecorder()
    {
        CUIDeviceBean channel = device("10.0.0.2_Channel4", DT_UNKNOWN);
        channel.m_strParentIp = "10.0.0.2";
        const QList<CUIDeviceBean> channels = COwnerTree::rememberedChannels(
            device("10.0.0.2", DT_NVR_101, 2), {device("10.0.0.3", DT_IPC_1), channel});
        QCOMPARE(channels.size(), 1);
        QCOMPARE(channels[0].m_lChannelId, qint64(4));
        QCOMPARE(channels[0].m_lParentDevId, qint64(2));
        QCOMPARE(channels[0].m_strDevClass, QStringLiteral("Channel"));
        QCOMPARE(channels[0].m_lstParentKey, QStringList("10.0.0.2_8000"));
    }
};

QTEST_GUILESS_MAIN(FilterAndTreeTest)
#include "FilterAndTree.moc"
