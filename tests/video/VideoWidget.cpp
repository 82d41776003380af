/*
 * Drives a video widget through streams, on-screen areas, motion drawing and full screen, and
 * checks its return codes, its signals and the structures it writes to. The stream tests log in,
 * play and count open streams; the drawing tests need no login and turn mouse pixels into units of
 * 10000 per side or into grid cells. init() builds a fresh setting for each test, and cleanup()
 * demands that no stream or display user is left.
 */
#include "device/LoginHelpers.h"
#include "support/EngineRun.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "video/CPlayManager.h"
#include "video/CVideoWidget.h"

#include "DisplayControl.h"
#include "SiteControl.h"

#include <QContextMenuEvent>
#include <QMenu>
#include <QScreen>
#include <QtTest>

#include <numeric>

namespace
{

constexpr auto Gate = "192.168.61.11";

QColor pixel(QWidget& widget, const QPoint& point)
{
    return widget.grab().toImage().pixelColor(point);
}

// Press, move and release on the widget itself. The move event names no changed button but lists
// the held one, as Qt does during a drag; a widget that looks at buttons() would otherwise take it
// for hovering.
void drag(QWidget& widget, const QPoint& from, const QPoint& to, Qt::MouseButton button = Qt::LeftButton)
{
    QTest::mousePress(&widget, button, {}, from);
    QMouseEvent move(QEvent::MouseMove, to, widget.mapToGlobal(to), Qt::NoButton, button, {});
    QApplication::sendEvent(&widget, &move);
    QTest::mouseRelease(&widget, button, {}, to);
}

/// Columns and rows of the cells that detect, such as "2,3-4,5"; the count when they are no rectangle.
QString cells(const KAVRIX_MOTION_GRID_S& grid)
{
    // The null rectangle has width and height 0, so an empty grid passes the area test with 0
    // cells and gives an empty string. United cells form a bounding box: "2,3-4,5" spans 3 x 3,
    // and 9 set cells prove that it has no holes. The ends are inclusive, as QRect::right() and
    // bottom() are.
    QRect all;
    int count = 0;
    for (int row = 0; row < 18; ++row) {
        for (int column = 0; column < 22; ++column) {
            if (grid.cells[row][column]) {
                all |= QRect(column, row, 1, 1);
                ++count;
            }
        }
    }
    if (count != all.width() * all.height())
        return QString::number(count);
    return count ? QString("%1,%2-%3,%4").arg(all.left()).arg(all.top()).arg(all.right()).arg(all.bottom())
                 : QString();
}

} // namespace

class VideoWidget : public QObject
{
    Q_OBJECT

private slots:
    // A signal spy can record ULONG arguments only if the meta-type system knows the type by that
    // name.
    void initTestCase() { qRegisterMetaType<ULONG>("ULONG"); }

    void init()
    {
        m_folder = std::make_unique<ProgramFolder>();
        SiteControl::reset();
        m_guard = std::make_unique<WarningGuard>();
    }

    void cleanup()
    {
        // Runs after the locals of the test are gone, so a count above 0 means that something
        // stayed open beyond the widget's destruction.
        QCOMPARE(SiteControl::openStreams(), 0);
        QCOMPARE(displayUsers(), 0);
        m_guard.reset();
        m_folder.reset();
    }

    // ---- The stream

    void showsAMovingPictureUntilItGoes()
    {
        CUIDeviceBean dev = EngineRun::loggedIn(Gate);
        {
            CVideoWidget video;
            video.resize(200, 150);
            video.show();
            QCOMPARE(video.startPlay(dev), 0);
            // Frames arrive while the event loop runs, hence the waiting: first for a pixel that
            // is not black, then for a changed picture.
            QTRY_VERIFY(pixel(video, {100, 10}) != Qt::black);
            const QImage first = video.grab().toImage();
            QTRY_VERIFY(video.grab().toImage() != first);
        }
        // The widget went without stopPlay(), so its destructor has to end the stream. The count
        // is read before the logout, which could end it as well.
        QCOMPARE(SiteControl::openStreams(), 0);
        QVERIFY(logoutDevice(dev));
    }

    void anotherChannelTakesItsPlace()
    {
        CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.32");
        dev.m_lChannelId = 2;
        CVideoWidget video;
        QCOMPARE(video.startPlay(dev), 0);
        dev.m_lChannelId = 3;
        // Starting again replaces the running stream instead of adding one. Below, a second
        // stopPlay() with nothing left to stop still returns 0.
        QCOMPARE(video.startPlay(dev), 0);
        QCOMPARE(SiteControl::openStreams(), 1);
        QCOMPARE(SiteControl::calls("KAVRIX_GetStreamUrl", SiteControl::Any, 3), 1);
        QCOMPARE(video.stopPlay(), 0);
        QCOMPARE(video.stopPlay(), 0);
        logoutDevice(dev);
    }

    void withoutLoginThereIsNoStream()
    {
        CUIDeviceBean dev = EngineRun::loggedIn(Gate);
        CVideoWidget video;
        QCOMPARE(video.startPlay(dev), 0);
        // The empty record is refused without a request for a URL: the call count stays at the 1
        // of the first start. The earlier stream ends all the same, and stopPlay() then returns 1
        // although no stream is open.
        QCOMPARE(video.startPlay(CUIDeviceBean()), 1);
        QCOMPARE(SiteControl::openStreams(), 0);
        QCOMPARE(SiteControl::calls("KAVRIX_GetStreamUrl"), 1);
        QCOMPARE(video.stopPlay(), 1);
        logoutDevice(dev);
    }

    void saysWhenAStreamCantStart()
    {
        CUIDeviceBean dev = EngineRun::loggedIn(Gate);
        for (const char* call : {"KAVRIX_GetStreamUrl", "KAVRIX_RealPlayByUrl"}) {
            SiteControl::inject(Fault(call).next(1).failsWith(10));
            CVideoWidget video;
            QCOMPARE(video.startPlay(dev), 1);
        }
        logoutDevice(dev);
    }

    /// The device refuses twice: the next stream starts all the same, and the old one is not forgotten.
    void aStreamThatWontStopIsStoppedLater()
    {
        CUIDeviceBean dev = EngineRun::loggedIn(Gate);
        auto video = std::make_unique<CVideoWidget>();
        QCOMPARE(video->startPlay(dev), 0);
        SiteControl::inject(Fault("KAVRIX_StopRealPlay").next(2).failsWith(10));
        // The first refusal is reported as 1. By the time the widget is gone, both the old stream
        // and the new one must have ended.
        QCOMPARE(video->stopPlay(), 1);
        QCOMPARE(video->startPlay(dev), 0);
        video.reset();
        QCOMPARE(SiteControl::openStreams(), 0);
        logoutDevice(dev);
    }

    void playManagerKnowsWhatItWasTold()
    {
        CVideoWidget video;
        CPlayManager* manager = CPlayManager::instance();
        manager->addPlayWidget(&video, &video);
        QCOMPARE(manager->getPlayWidget(&video), &video);
        manager->removePlayWidget(&video);
        QVERIFY(!manager->getPlayWidget(&video));
    }

    // ---- Areas of the on-screen display

    void placesAreas_data()
    {
        QTest::addColumn<QPoint>("position");
        QTest::addColumn<QPoint>("corner");
        QTest::newRow("origin") << QPoint(0, 0) << QPoint(0, 0);
        // Positions run from 0 to 10000 per side. Half of 291 is 145.5, rounded up to 146; 10000
        // gives 291, while the last pixel is 290.
        QTest::newRow("half a pixel counts as one") << QPoint(5000, 5000) << QPoint(146, 90);
        QTest::newRow("one past the last pixel") << QPoint(10000, 10000) << QPoint(291, 180);
    }
    void placesAreas()
    {
        QFETCH(QPoint, position);
        OsdAreas areas;
        // The position comes before the size, so setPictureSize() has to place areas that are
        // already set, and must leave their stored position alone.
        areas.setPosition(3, OsdAreas::pack(position));
        areas.setPictureSize({291, 180});
        QTEST(areas[3].rect.topLeft(), "corner");
        QCOMPARE(OsdAreas::unpack(areas[3].position), position);
    }

    void dragsAreas_data()
    {
        // Pixels turn back into units: 107 of 400 is 2675 and 107 of 200 is 5350. Moves beyond the
        // picture stop the area's corner at 0 or 10000.
        QTest::addColumn<QPoint>("by");
        QTest::addColumn<QPoint>("position");
        // The area stands at 100,100 of 400 x 200 pixels.
        QTest::newRow("inside") << QPoint(7, 7) << QPoint(2675, 5350);
        QTest::newRow("past the top left") << QPoint(-150, -150) << QPoint(0, 0);
        QTest::newRow("past the bottom right") << QPoint(500, 500) << QPoint(10000, 10000);
    }
    void dragsAreas()
    {
        QFETCH(QPoint, by);
        CVideoWidget video;
        video.resize(400, 200);
        video.show();
        QSignalSpy spy(&video, &CVideoWidget::sigAreaPosChanged);
        video.setAreaInfo(0, OsdAreas::pack({2500, 5000}), "Area1", 0); // lies below, but is not in use
        video.setAreaInfo(5, 0, "Area6", 1);
        video.setAreaPos(5, OsdAreas::pack({2500, 5000}));
        video.setAreaInfo(8, 0, "Area9", 1);

        drag(video, {103, 103}, QPoint(103, 103) + by, Qt::RightButton);
        drag(video, {10, 10}, QPoint(10, 10) + by);
        QCOMPARE(spy.size(), 0);
        // The press lies 3 pixels inside the area, and that offset is kept: the corner moves by
        // the dragged distance and does not jump to the pointer. The whole drag gives one signal.
        drag(video, {103, 103}, QPoint(103, 103) + by);
        QCOMPARE(spy.size(), 1);
        QCOMPARE(spy[0][0].toULongLong(), 5u);
        QTEST(spy[0][1].toPoint(), "position");
        ULONG stored = 0;
        video.getAreaPos(5, &stored);
        QTEST(OsdAreas::unpack(stored), "position");
    }

    // ---- Motion detection

    void drawsAnArea_data()
    {
        // Edges are in units of 10000, cut off and not rounded: 100 of 300 is 3333. Beyond the far
        // edge the last pixel counts, 299 of 300 or 9966, while exactly 300 gives 10000. Near the
        // origin, -5 and 1 both come out as pixel 2 would: 66 across 300 and 100 across 200.
        QTest::addColumn<QPoint>("from");
        QTest::addColumn<QPoint>("to");
        QTest::addColumn<QList<int>>("edges");
        QTest::newRow("inside") << QPoint(30, 20) << QPoint(100, 50) << QList<int>{1000, 1000, 3333, 2500};
        QTest::newRow("from the bottom right")
            << QPoint(100, 50) << QPoint(30, 20) << QList<int>{1000, 1000, 3333, 2500};
        QTest::newRow("past the far edges")
            << QPoint(30, 20) << QPoint(301, 500) << QList<int>{1000, 1000, 9966, 9950};
        QTest::newRow("onto the far edges")
            << QPoint(30, 20) << QPoint(300, 200) << QList<int>{1000, 1000, 10000, 10000};
        QTest::newRow("past the near edges")
            << QPoint(30, 20) << QPoint(-5, 1) << QList<int>{66, 100, 1000, 1000};
    }
    void drawsAnArea()
    {
        QFETCH(QPoint, from);
        QFETCH(QPoint, to);
        KAVRIX_MOTION_AREA_S areas{};
        CVideoWidget video;
        video.resize(300, 200);
        video.show();
        video.m_pAreaInfo = &areas;
        QSignalSpy spy(&video, &CVideoWidget::sigMotionInfoChanged);

        // Three drags that each lack one condition: the motion page, a selected area, the left
        // button. None may write to the struct or send a signal.
        video.m_lSelectedArea = 2;
        drag(video, from, to); // belongs to another page yet
        video.slotEventTypeChange(CVideoWidget::MotionEvents);
        video.m_lSelectedArea = -1;
        drag(video, from, to);
        video.m_lSelectedArea = 2;
        drag(video, from, to, Qt::RightButton);
        QCOMPARE(areas.areas[2].right, 0u);
        QCOMPARE(spy.size(), 0);

        drag(video, from, to);
        const KAVRIX_MOTION_AREA_ENTRY_S& area = areas.areas[2];
        QTEST((QList<int>{int(area.left), int(area.top), int(area.right), int(area.bottom)}), "edges");
        QCOMPARE(spy.size(), 1);
    }

    void drawsOnTheGrid_data()
    {
        QTest::addColumn<QPoint>("from");
        QTest::addColumn<QPoint>("to");
        QTest::addColumn<QString>("detecting");
        // Cells of 10 x 10 pixels.
        QTest::newRow("inside") << QPoint(25, 35) << QPoint(47, 51) << "2,3-4,5";
        QTest::newRow("backwards") << QPoint(47, 51) << QPoint(25, 35) << "2,3-4,5";
        // A pixel p falls into cell (p - 1) / 10: 20 gives 1 and 30 gives 2, while 25 gives 2 and
        // 51 gives 5. Past the far corner the last cell, 21,17, is taken.
        QTest::newRow("a border belongs to the cell before") << QPoint(20, 30) << QPoint(40, 50) << "1,2-3,4";
        QTest::newRow("corner to corner") << QPoint(1, 1) << QPoint(500, 500) << "0,0-21,17";
        QTest::newRow("click") << QPoint(25, 35) << QPoint(25, 35) << "2,3-2,3";
    }
    void drawsOnTheGrid()
    {
        QFETCH(QPoint, from);
        QFETCH(QPoint, to);
        KAVRIX_MOTION_GRID_S grid{};
        CVideoWidget video;
        video.resize(220, 180);
        video.show();
        video.m_pGridInfo = &grid;
        video.m_lMotionMode = CVideoWidget::GridMode;
        video.slotEventTypeChange(CVideoWidget::MotionEvents);
        QSignalSpy spy(&video, &CVideoWidget::sigMotionInfoChanged);

        drag(video, from, to);
        QCOMPARE(cells(grid), QString());
        QCOMPARE(spy.size(), 0);

        video.m_bDrawEnable = true;
        drag(video, from, to);
        QTEST(cells(grid), "detecting");
        QCOMPARE(spy.size(), 1);
        grid.sensitivity = 50;
        video.slotClearRect();
        QCOMPARE(cells(grid), QString());
        QCOMPARE(grid.sensitivity, 50u);
    }

    /// What is drawn depends on the cell under the press.
    void drawsTheOppositeOfThePressedCell()
    {
        KAVRIX_MOTION_GRID_S grid{};
        CVideoWidget video;
        video.resize(440, 360);
        video.m_pGridInfo = &grid;
        video.m_lMotionMode = CVideoWidget::GridMode;
        video.m_bDrawEnable = true;
        video.slotEventTypeChange(CVideoWidget::MotionEvents);
        // Cells are 20 x 20 pixels here. The first drag starts on an empty cell and fills the
        // grid; the second starts on the set cell 0,1 and so clears rows 1 to 17, leaving row 0.
        drag(video, {1, 1}, {439, 359});
        drag(video, {1, 21}, {439, 359});
        QCOMPARE(cells(grid), "0,0-21,0");

        QSignalSpy spy(&video, &CVideoWidget::sigMotionInfoChanged);
        // A click with no move in between flips cell 0,0, but sends no signal.
        QTest::mouseClick(&video, Qt::LeftButton, {}, {5, 5});
        QCOMPARE(cells(grid), "1,0-21,0");
        QCOMPARE(spy.size(), 0);
    }

    // ---- Full screen

    void goesToFullScreenAndBack_data()
    {
        QTest::addColumn<QString>("leave");
        for (const char* way : {"double click", "Escape", "menu", "close"})
            QTest::newRow(way) << way;
    }
    void goesToFullScreenAndBack()
    {
        QFETCH(QString, leave);
        QWidget page;
        page.resize(500, 400);
        CVideoWidget video(&page);
        video.setGeometry(50, 40, 220, 180);
        KAVRIX_MOTION_GRID_S grid{};
        video.m_pGridInfo = &grid;
        video.m_lMotionMode = CVideoWidget::GridMode;
        video.m_bDrawEnable = true;
        video.slotEventTypeChange(CVideoWidget::MotionEvents);
        page.show();
        QSignalSpy entered(&video, &CVideoWidget::sigLiveFullScreen);
        QSignalSpy left(&video, &CVideoWidget::sigLiveRestoreScreen);

        QTest::keyClick(&video, Qt::Key_Escape);
        // These presses fall on cell 2,3 while drawing is enabled, so going to full screen must
        // leave none of their marks in the grid.
        QTest::mouseClick(&video, Qt::LeftButton, {}, {25, 35});
        QTest::mousePress(&video, Qt::LeftButton, {}, {25, 35});
        QTest::mouseDClick(&video, Qt::LeftButton, {}, {25, 35});
        QTRY_COMPARE(entered.size(), 1);
        QCOMPARE(left.size(), 0);
        QVERIFY(video.isWindow());
        QCOMPARE(video.geometry(), page.screen()->geometry());
        QCOMPARE(cells(grid), QString()); // the clicks were meant for the size

        if (leave == "double click")
            QTest::mouseDClick(&video, Qt::LeftButton, {}, {25, 35});
        else if (leave == "Escape")
            QTest::keyClick(&video, Qt::Key_Escape);
        else if (leave == "menu")
            chooseFromMenu(video, "Exit Full Screen");
        else
            video.close();
        // Each way out must put the widget back into the page as a visible child at its old place,
        // even close(), which would hide a plain widget.
        QTRY_COMPARE(left.size(), 1);
        QTRY_COMPARE(video.geometry(), QRect(50, 40, 220, 180));
        QVERIFY(!video.isWindow() && video.isVisible());

        if (leave == "menu") {
            chooseFromMenu(video, "Full Screen");
            QTRY_COMPARE(entered.size(), 2);
        }
    }

    void onlyShowsInAPreview()
    {
        CVideoWidget video;
        video.resize(220, 180);
        video.show();
        video.setPreviewOnly();
        QSignalSpy spy(&video, &CVideoWidget::sigLiveFullScreen);
        QTest::mouseDClick(&video, Qt::LeftButton);
        QContextMenuEvent menu(QContextMenuEvent::Mouse, {5, 5});
        QApplication::sendEvent(&video, &menu);
        QVERIFY(!video.findChild<QMenu*>());
        // Full screen may come some time after the double click, so a late signal gets the chance
        // to show up before its absence counts.
        QTest::qWait(150);
        QCOMPARE(spy.size(), 0);
    }

private:
    // Relies on the widget opening its menu without blocking: sendEvent() has to return while the
    // popup is still active. One action is expected, and its text depends on whether the widget
    // fills the screen.
    static void chooseFromMenu(CVideoWidget& video, const QString& text)
    {
        QContextMenuEvent event(QContextMenuEvent::Mouse, {5, 5}, video.mapToGlobal({5, 5}));
        QApplication::sendEvent(&video, &event);
        auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
        QVERIFY(menu);
        QCOMPARE(menu->actions().size(), 1);
        QCOMPARE(menu->actions().first()->text(), text);
        QTest::mouseClick(menu, Qt::LeftButton, {}, menu->actionGeometry(menu->actions().first()).center());
    }

    std::unique_ptr<ProgramFolder> m_folder;
    std::unique_ptr<WarningGuard> m_guard;
};

QTEST_MAIN(VideoWidget)
#include "VideoWidget.moc"
