/*
 * Plays live streams through the KAVRIX functions on the devices that SiteControl provides, and
 * checks the decoded pictures and their overlay texts. A test calls start(), which logs in,
 * fetches a stream address and registers receive() as the decode callback; receive() then stores
 * what arrives in the members that the test reads. Tests wait on the atomic counter and look at
 * the stored pixels and texts after the stream has been stopped. QtTest runs init() before and
 * cleanup() after each test, so a stream left open fails the test that opened it.
 */
#include "KXDisplay.h"
#include "KavrixSDK.h"
#include "SiteControl.h"

#include <QtTest>

#include <atomic>

/// Live pictures, as they leave the SDK.
class StreamsTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        QVERIFY(SiteControl::load());
        // The counter also tells receive() where to store: zero sends the next picture to m_first.
        m_pictures = 0;
    }

    void cleanup() { QCOMPARE(SiteControl::openStreams(), 0); }

    void picturesCarryTheOnScreenTexts()
    {
        DeviceControl recorder = SiteControl::device("192.168.61.31");
        // The record is read, changed and written back whole, so the fields not touched here keep
        // their values. The same GET command names the record for reading and for writing.
        auto content = recorder.record<KAVRIX_OSD_CONTENT_S>(KAVRIX_GET_OSD_CONTENT_CFG, 3);
        content.areas[0].x = 4200;
        // Area 0 keeps its y of 200 and moves to x 4200; area 1 is switched off, so its text must
        // be missing from the list compared below.
        content.areas[1].enabled = 0;
        recorder.setRecord(KAVRIX_GET_OSD_CONTENT_CFG, 3, content);
        void* const play = start("192.168.61.31", 3);
        // Three pictures fill m_first once and m_last twice.
        QTRY_VERIFY(m_pictures >= 3);
        QCOMPARE(KAVRIX_StopRealPlay(play), 1);
        const int pictures = m_pictures;
        QCOMPARE(m_texts, QStringList{"Camera 3 at 4200, 200"});
        // The street has changed: the picture moves.
        QVERIFY(m_first != m_last);
        // A late callback would raise the counter during this wait, so the number taken after the
        // stop must still hold. A second stop of the same handle then reports 0.
        QTest::qWait(100);
        QCOMPARE(m_pictures.load(), pictures);
        QCOMPARE(KAVRIX_StopRealPlay(play), 0);
    }

    /// A record without a channel means the only one.
    void channels_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<int>("channel");
        QTest::addColumn<bool>("plays");
        QTest::newRow("the only channel") << "192.168.61.11" << -1 << true;
        QTest::newRow("which of several?") << "192.168.61.16" << -1 << false;
        // The same device plays channel 2 in thePictureFollowsTheSettings(), so it is the channel
        // that is refused here, not the device.
        QTest::newRow("offline") << "192.168.61.16" << 3 << false;
        QTest::newRow("unknown") << "192.168.61.11" << 2 << false;
    }

    void channels()
    {
        QFETCH(QString, address);
        QFETCH(int, channel);
        void* const play = start(address, channel);
        QTEST(play != nullptr, "plays");
        // Stopping a null handle must report 0, a real one 1.
        QCOMPARE(KAVRIX_StopRealPlay(play), int(play != nullptr));
    }

    /// The sky at the top left is the one place that no car drives through.
    void thePictureFollowsTheSettings_data()
    {
        QTest::addColumn<int>("command");
        QTest::addColumn<int>("offset");
        QTest::addColumn<int>("value");
        QTest::addColumn<QString>("effect");
        // The field travels as a byte offset, so that one test body can change an int in either
        // kind of record.
        const auto add = [](const char* name, size_t offset, int value, const char* effect) {
            QTest::newRow(name) << int(KAVRIX_GET_IMAGE_ENHANCE) << int(offset) << value << effect;
        };
        add("bright", offsetof(KAVRIX_IMAGE_ENHANCE_S, brightness), 200, "lighter");
        add("dark", offsetof(KAVRIX_IMAGE_ENHANCE_S, brightness), 20, "darker");
        add("flat", offsetof(KAVRIX_IMAGE_ENHANCE_S, contrast), 0, "darker");
        add("pale", offsetof(KAVRIX_IMAGE_ENHANCE_S, saturation), 0, "gray");
        add("upside down", offsetof(KAVRIX_IMAGE_ENHANCE_S, imageRotation), 3, "darker");
        add("on its side", offsetof(KAVRIX_IMAGE_ENHANCE_S, imageRotation), 4, "gray");
        // Day and night mode lies in the exposure record, which is why the command is a column
        // too.
        QTest::newRow("night") << int(KAVRIX_GET_IMAGE_EXPOSURE)
                               << int(offsetof(KAVRIX_IMAGE_EXPOSURE_S, dayNightMode)) << 2 << "gray";
    }

    void thePictureFollowsTheSettings()
    {
        QFETCH(int, command);
        QFETCH(int, offset);
        QFETCH(int, value);
        QFETCH(QString, effect);
        void* const play = start("192.168.61.16", 2);
        // One picture must arrive under the old settings, as m_first is what the change is
        // measured against.
        QTRY_VERIFY(m_pictures > 0);
        DeviceControl camera = SiteControl::device("192.168.61.16");
        QByteArray record = camera.record(command, 2);
        // Overwrites sizeof(int) bytes inside the raw record, so the offset must be that of an int
        // field.
        std::memcpy(record.data() + offset, &value, sizeof value);
        camera.setRecord(command, 2, record);
        const int pictures = m_pictures;
        // The next picture may have been made before the change, so two more are awaited: with 5
        // counted, the test goes on at 7.
        QTRY_VERIFY(m_pictures > pictures + 1);
        QCOMPARE(KAVRIX_StopRealPlay(play), 1);

        const auto sky = [](const QByteArray& picture) {
            // The first pixel of row 60 in a picture 640 pixels wide with 4 bytes each, at byte 60
            // * 640 * 4 = 153600.
            const auto* pixel = reinterpret_cast<const uchar*>(picture.constData()) + 60 * 640 * 4;
            return QVector<int>{pixel[0], pixel[1], pixel[2]};
        };
        const QVector<int> before = sky(m_first);
        const QVector<int> after = sky(m_last);
        QVERIFY(after != before);
        // Gray means three equal bytes, such as 90, 90, 90. Otherwise the second byte must rise
        // for "lighter" and must not rise for "darker"; an unchanged pixel has failed above.
        if (effect == "gray")
            QCOMPARE(after.count(after[0]), 3);
        else
            QCOMPARE(after[1] > before[1], effect == "lighter");
    }

    void aLogoutEndsTheStream()
    {
        void* const play = start("192.168.61.11", 1);
        QTRY_VERIFY(m_pictures > 0);
        QCOMPARE(KAVRIX_Logout(m_login), 1);
        // The logout alone must close the stream, yet the handle stays valid for one successful
        // stop below.
        QCOMPARE(SiteControl::openStreams(), 0);
        const int pictures = m_pictures;
        QTest::qWait(100);
        QCOMPARE(m_pictures.load(), pictures);
        QCOMPARE(KAVRIX_StopRealPlay(play), 1);
    }

    void aRestartSilencesTheStream()
    {
        void* const play = start("192.168.61.11", 1);
        QTRY_VERIFY(m_pictures > 0);
        SiteControl::device("192.168.61.11").drop();
        // The first wait lets pictures already under way arrive; only the second has to stay
        // silent.
        QTest::qWait(100);
        const int pictures = m_pictures;
        QTest::qWait(100);
        QCOMPARE(m_pictures.load(), pictures);
        QCOMPARE(KAVRIX_StopRealPlay(play), 1);
    }

    void faults()
    {
        SiteControl::inject(Fault("KAVRIX_GetStreamUrl").next(1).failsWith(10));
        QVERIFY(!start("192.168.61.11", 1));

        // start() ignores the result of the callback registration, so it still returns a handle,
        // but no picture reaches receive().
        SiteControl::inject(Fault("KAVRIX_SetPlayDecodeVideoCB").next(1).failsWith(10));
        SiteControl::inject(Fault("KAVRIX_StopRealPlay").next(1).failsWith(10));
        void* const play = start("192.168.61.11", 1);
        QTest::qWait(150);
        QCOMPARE(m_pictures.load(), 0);
        // The fault applies to one call: the first stop fails, and the second closes the stream
        // that cleanup() would otherwise find open.
        QCOMPARE(KAVRIX_StopRealPlay(play), 0);
        QCOMPARE(KAVRIX_StopRealPlay(play), 1);
    }

private:
    // Returns null if no stream address is given, otherwise whatever the play call returns. The
    // login is kept in m_login for the test that logs out.
    void* start(const QString& address, int channel)
    {
        m_login = KAVRIX_Login(address.toLatin1(), 80, "admin", "870293", nullptr);
        char url[512] = "";
        if (!KAVRIX_GetStreamUrl(m_login, channel, 0, url))
            return nullptr;
        KAVRIX_REAL_PLAY_S request{};
        request.channel = channel;
        request.linkMode = 1;
        void* const play = KAVRIX_RealPlayByUrl(m_login, url, &request, nullptr, nullptr);
        KAVRIX_SetPlayDecodeVideoCB(play, receive, 0, this);
        return play;
    }

    // A static function, because the SDK takes a plain function pointer; the test object comes
    // back through the user pointer.
    static void receive(void*, void* data, void* user)
    {
        auto* const self = static_cast<StreamsTest*>(user);
        // The pixels are copied, 4 bytes each, so that they can be compared after the callback has
        // returned.
        const auto* const picture = static_cast<const tagCodeDisplayDataS*>(data);
        // Width and height arrive exchanged.
        const QByteArray pixels(reinterpret_cast<const char*>(picture->pixels),
                                picture->width * picture->height * 4);
        (self->m_pictures ? self->m_last : self->m_first) = pixels;
        self->m_texts.clear();
        for (int i = 0; i < picture->textCount; ++i) {
            const tagOverlayTextS& area = picture->texts[i];
            self->m_texts << QString::asprintf("%s at %d, %d", area.text, area.x, area.y);
        }
        // Counted last, so that a test that sees the new number finds the picture and its texts
        // already stored.
        ++self->m_pictures;
    }

    void* m_login = nullptr;
    std::atomic<int> m_pictures{0};
    QByteArray m_first;
    QByteArray m_last;
    QStringList m_texts;
};

QTEST_GUILESS_MAIN(StreamsTest)
#include "Streams.moc"
