/*
 * Opens and destroys a live preview dialog on logged-in devices and counts the streams and
 * sessions left behind. The tests log in, start the dialog, destroy it and then log out. That
 * order matters: logging out ends leftover streams too, so a stream count taken after it says
 * nothing about the dialog's own tidying.
 */
#include "support/EngineRun.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "video/CLivePreviewDlg.h"

#include "SiteControl.h"
#include "device/LoginHelpers.h"

#include <QtTest>

class LivePreview : public QObject
{
    Q_OBJECT

private slots:
    void init() { SiteControl::reset(); }

    void playsWhileItIsOpen_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<int>("channel");
        QTest::addColumn<int>("played");
        QTest::newRow("camera") << "192.168.61.11" << -1 << -1;
        QTest::newRow("recorder: always its first channel") << "192.168.61.32" << 5 << 1;
    }
    void playsWhileItIsOpen()
    {
        QFETCH(QString, address);
        QFETCH(int, channel);
        CUIDeviceBean dev = EngineRun::loggedIn(address);
        dev.m_lChannelId = channel;
        auto dialog = std::make_unique<CLivePreviewDlg>();
        QVERIFY(dialog->startPlay(dev));
        // startPlay() writes the channel back into dev: 5 becomes 1 for the recorder, while the
        // camera keeps -1.
        QTEST(int(dev.m_lChannelId), "played");
        // Runs once exec() has its event loop going; the Escape is what makes exec() return.
        QTimer::singleShot(0, [&] {
            QCOMPARE(SiteControl::openStreams(), 1);
            QTest::keyClick(dialog.get(), Qt::Key_Escape);
        });
        QCOMPARE(dialog->exec(), int(QDialog::Rejected));
        dialog.reset();
        QCOMPARE(SiteControl::openStreams(), 0);
        QVERIFY(logoutDevice(dev));
        QCOMPARE(SiteControl::openSessions(), 0);
    }

    void saysThatThereIsNoPicture()
    {
        CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.11");
        SiteControl::inject(Fault("KAVRIX_RealPlayByUrl").failsWith(10));
        auto dialog = std::make_unique<CLivePreviewDlg>();
        // Starts as true, so that false can come from startPlay() alone.
        bool plays = true;
        QCOMPARE(messagesDuring([&] { plays = dialog->startPlay(dev); }),
                 QStringList("Error: Failed to open media stream!"));
        QVERIFY(!plays);
        dialog.reset();
        QVERIFY(logoutDevice(dev));
        QCOMPARE(SiteControl::openSessions(), 0);
    }

    /// The login ends streams that would not stop, so pictures never outlive the dialog.
    void endsAStreamThatWontStop()
    {
        CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.11");
        auto dialog = std::make_unique<CLivePreviewDlg>();
        QVERIFY(dialog->startPlay(dev));
        // Injected after the start, so that a stream is open when the dialog's destruction tries
        // to stop it.
        SiteControl::inject(Fault("KAVRIX_StopRealPlay").failsWith(10));
        dialog.reset();
        QVERIFY(logoutDevice(dev));
        QCOMPARE(SiteControl::openStreams(), 0);
        QCOMPARE(SiteControl::openSessions(), 0);
    }

private:
    ProgramFolder m_folder;
};

QTEST_MAIN(LivePreview)
#include "LivePreview.moc"
