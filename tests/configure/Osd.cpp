/*
 * Drives the engine's writes of on-screen texts, styles and pictures against a simulated device
 * and checks what it reports back. Each test starts with a prepared run and a logged-in camera
 * bean on channel 1. A signal handler gathers the reported kind and outcome in a list, which the
 * tests poll because the signals may arrive late.
 */
#include "Configuration.h"
#include "KavrixSDK.h"
#include "SiteControl.h"
#include "support/EngineTest.h"

#include <QFile>
#include <QPair>
#include <QTemporaryDir>
#include <QtTest>

using Engine = CCfgCenterThread;

class OsdTest : public EngineTest
{
    Q_OBJECT
private slots:
    void init()
    {
        begin();
        m_ends.clear();
        // With the run as context, the connection ends when the run is destroyed.
        connect(m_run->engine(), &Engine::sigOSDResult, m_run.get(), [this](ULONG kind, bool succeeded) {
            m_ends.append({kind, succeeded});
        });
        m_camera = EngineRun::loggedIn("192.168.61.11");
        m_camera.m_lChannelId = 1;
    }
    void cleanup() { end(); }

    void tellsTheKindOfTheLastSingleWrite()
    {
        KAVRIX_OSD_CONTENT_S content{};
        KAVRIX_OSD_CONTENT_STYLE_S style{};
        const auto writeBoth = [&](Engine& engine) { engine.onReadyModifyOSD(&content, &style, m_camera); };
        m_run->carryOut(writeBoth);
        m_run->carryOut([&](Engine& engine) { engine.onReadyModifyOSD(ULONG(7), &style, m_camera); });
        m_run->carryOut(writeBoth);
        m_run->carryOut([&](Engine& engine) { engine.onReadyModifyOSD(ULONG(0), &content, m_camera); });
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").failsWith(10));
        m_run->carryOut(writeBoth);
        // A write of both parts reports the kind of the last single write: -1 before there was
        // one, 1 after the style, 0 after the content, and that also when it fails.
        const QList<QPair<ULONG, bool>> expected{
            {ULONG(-1), true}, {1, true}, {1, true}, {0, true}, {0, false}};
        QTRY_COMPARE(m_ends, expected);
    }

    void uploadsAPicture_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<bool>("succeeded");
        QTest::newRow("bitmap") << QByteArray("BM picture") << true;
        QTest::newRow("text") << QByteArray("no picture") << false;
        QTest::newRow("no file") << QByteArray() << false;
    }
    void uploadsAPicture()
    {
        QFETCH(QByteArray, content);
        QFETCH(bool, succeeded);
        QTemporaryDir folder;
        QFile file(folder.filePath(QStringLiteral("Logo für Tür 大门.bmp")));
        // Empty content stands for a missing file: nothing is created, yet the path is still
        // handed over.
        if (!content.isEmpty()) {
            QVERIFY(file.open(QIODevice::WriteOnly));
            file.write(content);
            file.close();
        }
        const auto result =
            m_run->carryOut([&](Engine& engine) { engine.onReadyModifyOSDPic(file.fileName(), m_camera); });
        QCOMPARE(result.flag, succeeded);
        QCOMPARE(result.dev.m_enOperateStatus,
                 qint64(succeeded ? OPERATE_STATUS_OPERATE_SUCCEED : OPERATE_STATUS_OPERATE_FAILED));
        QCOMPARE(SiteControl::device("192.168.61.11").record(OsdPictureRecord, 1),
                 succeeded ? content : QByteArray());
        // No single write came first, so the kind is still -1.
        QTRY_COMPARE(m_ends, (QList<QPair<ULONG, bool>>{{ULONG(-1), succeeded}}));
    }

private:
    CUIDeviceBean m_camera;
    QList<QPair<ULONG, bool>> m_ends;
};

QTEST_GUILESS_MAIN(OsdTest)
#include "Osd.moc"
