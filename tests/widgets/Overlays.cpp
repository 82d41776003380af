/*
 * Drives the wait overlay, the widgets and dialogs that run tasks behind one, and the toast
 * through real windows and checks what a user would see. Before each test a dialog with one line
 * edit and a hidden overlay is built, and afterwards the dialog is torn down and the toast
 * dismissed. The task tests use a small worker that reports 42 and counts its own destruction, so
 * they can check results as well as ownership. Conditions that settle only through the event loop
 * are polled with the QTRY macros, while plain checks demand that the effect is there when the
 * call returns.
 */
#include "support/WarningGuard.h"
#include "widgets/CWaitDlg.h"
#include "widgets/TaskThread.h"
#include "widgets/TipInfo.h"
#include "widgets/WaitTaskDialog.h"
#include "widgets/WaitTaskWidget.h"
#include "widgets/WaitWidget.h"

#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMainWindow>
#include <QPushButton>
#include <QSignalSpy>
#include <QVBoxLayout>
#include <QtTest>

#include <atomic>
#include <memory>

namespace
{
// Returns 42 at once, or, when built with true, runs until it is asked to stop.
class Task : public TaskThread
{
public:
    explicit Task(bool untilStopped = false) : m_untilStopped(untilStopped) {}
    // Counted in the destructor, not at the end of runTask(), so that a task which was deleted
    // without ever running counts too.
    ~Task() override { ++ended; }

    // Shared by all tasks, so a test that reads it sets it to 0 first. Atomic because tasks
    // involve more than one thread.
    static std::atomic<int> ended;

protected:
    int runTask() override
    {
        // The stop flag is polled every millisecond, so a stop request ends the loop quickly.
        // Without m_untilStopped the loop is skipped.
        while (m_untilStopped && !isStop())
            msleep(1);
        return 42;
    }

private:
    bool m_untilStopped;
};
std::atomic<int> Task::ended{0};

// Adds a readable result to either task base, so the widget and the dialog are tested in the same
// way. A result of 0 means that no task has reported yet.
template <class Base>
class TaskHost : public Base
{
public:
    using Base::Base;
    int result = 0;

protected:
    void OnTaskEnd(int value, TaskThread*) override { result = value; }
};
} // namespace

/// The wait overlay, the tasks behind it and the toast, over windows that move, resize and close.
class Overlays : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();

    void coversItsWidgetAndFollowsIt();
    void keepsADialogOpen();
    void keepsTheKeyboardFromWhatItCovers();
    void letsTabPassWhatItCovers();
    void showsAPercentageAtOnce();
    void stopsOnRequest();

    void placesAToastInItsWindow();
    void keepsAToastWithItsWindow();
    void growsAToastForLongTexts();
    void hidesAToastAfterAWhile();

    void waitDialogIgnoresTheUser();
    void runsATaskBehindAnOverlay();
    void endsARunningTaskWithItsWindow();

private:
    // Members are destroyed in reverse order, so the guard outlives the dialog even without
    // cleanup().
    std::unique_ptr<WarningGuard> m_guard;
    std::unique_ptr<QDialog> m_dialog;
    // A child of m_dialog and deleted with it. init() sets this and m_overlay anew for each test.
    QLineEdit* m_edit = nullptr;
    WaitWidget* m_overlay = nullptr;
};

void Overlays::init()
{
    // Made before any widget and released last in cleanup(), so its lifetime encloses the building
    // and the destruction of the widgets.
    m_guard = std::make_unique<WarningGuard>();
    m_dialog = std::make_unique<QDialog>();
    m_edit = new QLineEdit(m_dialog.get());
    auto* layout = new QVBoxLayout(m_dialog.get());
    layout->addWidget(m_edit);
    m_overlay = new WaitWidget(true, true, false, false);
    m_overlay->setParentWidget(m_dialog.get());
    m_dialog->resize(400, 300);
    m_dialog->show();
    // Widgets only get the keyboard focus in an active window, and the focus tests depend on that.
    QVERIFY(QTest::qWaitForWindowActive(m_dialog.get()));
}

void Overlays::cleanup()
{
    // The toast is a single instance that outlives each test. This hides it and stops its timer,
    // so that nothing carries over into the next test.
    TipInfo::getInstance()->slotTimeout();
    m_dialog.reset();
    m_guard.reset();
}

void Overlays::coversItsWidgetAndFollowsIt()
{
    // The overlay has to take the dialog's size when it is shown, not only follow resizes while it
    // is visible.
    m_dialog->resize(500, 400); // still hidden
    m_overlay->show();
    QCOMPARE(m_overlay->geometry(), m_dialog->rect());
    m_dialog->resize(400, 300);
    QCOMPARE(m_overlay->geometry(), m_dialog->rect());
    // These positions belong to the 400 by 300 size set above.
    QCOMPARE(m_overlay->findChild<QPushButton*>()->pos(), QPoint(140, 190));
    QCOMPARE(m_overlay->findChild<QLabel*>("btnProgressLab")->pos(), QPoint(168, 120));
}

void Overlays::keepsADialogOpen()
{
    m_overlay->show();
    // close() returns false when the dialog refuses. Escape takes another way through QDialog, so
    // it is tried separately.
    QVERIFY(!m_dialog->close());
    QTest::keyClick(m_dialog.get(), Qt::Key_Escape);
    QVERIFY(m_dialog->isVisible());
    m_overlay->hide();
    // The same key now closes the dialog, which shows that the overlay was what held it open.
    QTest::keyClick(m_dialog.get(), Qt::Key_Escape);
    QVERIFY(!m_dialog->isVisible());
}

void Overlays::keepsTheKeyboardFromWhatItCovers()
{
    m_edit->setFocus();
    m_overlay->show();
    QVERIFY(!m_edit->hasFocus());
    // Keys go to whichever widget has the focus, as from a real keyboard, so at each step some
    // widget must have it.
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
    QVERIFY(m_overlay->findChild<QPushButton*>()->hasFocus());
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
    QVERIFY(!m_edit->hasFocus());
    m_overlay->hide();
    // The edit had the focus before the overlay came, so it gets it back.
    QVERIFY(m_edit->hasFocus());
}

void Overlays::letsTabPassWhatItCovers()
{
    // Declared first and so destroyed last: the children on the stack detach themselves before the
    // window could delete them.
    QWidget window;
    QHBoxLayout row(&window);
    QLineEdit menu;
    QWidget page;
    QPushButton close;
    row.addWidget(&menu);
    row.addWidget(&page);
    QHBoxLayout fields(&page);
    QPushButton first, second;
    fields.addWidget(&first);
    fields.addWidget(&second);
    row.addWidget(&close);
    // Two at once, as when a page of a dialog reads something while the dialog saves.
    WaitWidget overlay(false, false, false, false), another(false, false, true, false);
    overlay.setParentWidget(&page);
    another.setParentWidget(&page);
    window.show();
    QVERIFY(QTest::qWaitForWindowActive(&window));
    menu.setFocus();
    overlay.show();
    another.show();
    // The overlays cover the page only, so they must not take the focus from a widget beside it.
    QVERIFY(menu.hasFocus());
    const auto isOnPage = [&] { return page.isAncestorOf(QApplication::focusWidget()); };
    const auto press = [](Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); };
    press(Qt::Key_Tab);
    // The covered page acts as a single stop: Tab lands on something inside it, but not on its
    // first button, and the next Tab leaves for the close button. Backtab does the same in
    // reverse.
    QVERIFY(isOnPage() && !first.hasFocus());
    press(Qt::Key_Tab);
    QVERIFY(close.hasFocus());
    press(Qt::Key_Backtab);
    QVERIFY(isOnPage() && !second.hasFocus());
    press(Qt::Key_Backtab);
    QVERIFY(menu.hasFocus());
    press(Qt::Key_Tab);
    // One overlay still covers the page, so its buttons must stay out of reach until the second
    // one goes as well.
    another.hide();
    QVERIFY(!first.hasFocus() && !second.hasFocus());
    overlay.hide();
    QVERIFY(first.hasFocus());
}

void Overlays::showsAPercentageAtOnce()
{
    const auto* label = m_overlay->findChild<QLabel*>("btnProgressLab");
    QCOMPARE(label->text(), "1%");
    // Values outside 1 to 100 are ignored and leave the text as it was.
    for (int percent : {0, 101, -5})
        m_overlay->slotProgress(percent);
    QCOMPARE(label->text(), "1%");

    bool due = false;
    // A zero timer fires only when events are processed. If it is due right after slotProgress(),
    // that call has processed events itself, which is how the new text gets painted while the
    // caller is busy. Callers must therefore expect other slots to run during the call.
    QTimer::singleShot(0, this, [&] { due = true; });
    m_overlay->slotProgress(100);
    QCOMPARE(label->text(), "100%");
    QVERIFY(due);
}

void Overlays::stopsOnRequest()
{
    QSignalSpy stops(m_overlay, &WaitWidget::sigStop);
    // A child of a hidden widget is never visible, so without this the last check would pass
    // whatever setStopBtnVisible() did.
    m_overlay->show();
    m_overlay->findChild<QPushButton*>()->click();
    QCOMPARE(stops.count(), 1);
    m_overlay->setStopBtnVisible(false);
    QVERIFY(!m_overlay->findChild<QPushButton*>()->isVisible());
}

void Overlays::placesAToastInItsWindow()
{
    // Without a frame the window's position and its contents' position agree, so the toast's place
    // can be checked exactly.
    QMainWindow window(nullptr, Qt::FramelessWindowHint);
    window.setGeometry(100, 50, 1200, 800);
    window.show();
    TipInfo* toast = TipInfo::getInstance();
    toast->m_pParentWidget = &window;
    toast->showTip(TipInfo::Success, "Exported!");
    QVERIFY(toast->isVisible());
    // Centred across the window, 100 + (1200 - 300) / 2 = 550, and 175 below its top edge, 50 +
    // 175 = 225.
    QCOMPARE(toast->geometry(), QRect(550, 225, 300, 50));
    QCOMPARE(toast->findChild<QWidget*>("TipInfoFrame")->property("state"), "success");
    toast->showTip(3, "Exported!");
    QCOMPARE(toast->findChild<QWidget*>("TipInfoFrame")->property("state"), "tip");
}

void Overlays::keepsAToastWithItsWindow()
{
    auto window = std::make_unique<QMainWindow>(nullptr, Qt::FramelessWindowHint);
    window->setGeometry(100, 50, 1200, 800);
    window->show();
    TipInfo* toast = TipInfo::getInstance();
    toast->m_pParentWidget = window.get();
    toast->showTip(TipInfo::Tip, "Select at least one device.");
    window->move(300, 60);
    // The same offsets after the move: 300 + 450 = 750 and 60 + 175 = 235. At a width of 1000 the
    // toast is centred again at 300 + 350 = 650.
    QCOMPARE(toast->pos(), QPoint(750, 235));
    window->resize(1000, 800);
    QCOMPARE(toast->pos(), QPoint(650, 235));
    window->showMinimized();
    QTRY_VERIFY(!toast->isVisible());

    window->showNormal();
    toast->showTip(TipInfo::Tip, "Select at least one device.");
    window->close();
    QVERIFY(!toast->isVisible());
    // The toast has to cope with its window being destroyed and still show the next message.
    window.reset();
    toast->showTip(TipInfo::Error, "Failed to export.");
    QVERIFY(toast->isVisible());
}

void Overlays::growsAToastForLongTexts()
{
    TipInfo* toast = TipInfo::getInstance();
    auto* message = toast->findChild<QLabel*>("TipInfoLabel");
    // 300 characters, too long for one line, so the toast must grow beyond its usual 50 pixels and
    // give the label the height its wrapped text needs.
    toast->showTip(TipInfo::Tip, QString("word ").repeated(60));
    QVERIFY(toast->height() > 50);
    QVERIFY(message->height() >= message->heightForWidth(message->width()));
    toast->showTip(TipInfo::Tip, "16 device(s) succeeded, 2 device(s) failed.");
    // The toast has to shrink back after a long text, and this text has to fit on one line.
    QCOMPARE(toast->height(), 50);
    QTRY_VERIFY(message->width() >= message->fontMetrics().horizontalAdvance(message->text()));
}

void Overlays::hidesAToastAfterAWhile()
{
    TipInfo* toast = TipInfo::getInstance();
    toast->showTip(TipInfo::Tip, "Saved!");
    auto* timer = toast->findChild<QTimer*>();
    QVERIFY(timer->isActive());
    QCOMPARE(timer->interval(), 3000);
    // Calls the timer's slot by name instead of waiting three seconds.
    QMetaObject::invokeMethod(toast, "slotTimeout");
    QVERIFY(!toast->isVisible());
    QVERIFY(!timer->isActive());
}

void Overlays::waitDialogIgnoresTheUser()
{
    // The QPointer turns null when the dialog is deleted, which the last check waits for. Deletion
    // has to come later than close(), as the dialog is still used after it.
    QPointer<CWaitDlg> dialog = new CWaitDlg(m_dialog.get());
    QSignalSpy ends(dialog, &QDialog::finished);
    dialog->show();
    QTest::keyClick(dialog, Qt::Key_Escape);
    QVERIFY(dialog->isVisible());
    dialog->close();
    QVERIFY(!dialog->isVisible());
    // Closing from code hides the dialog without reporting a result, so finished() is not emitted.
    QCOMPARE(ends.count(), 0);
    QTRY_VERIFY(!dialog);
}

void Overlays::runsATaskBehindAnOverlay()
{
    Task::ended = 0;
    TaskHost<WaitTaskWidget> host(nullptr, false, true);
    host.show();
    host.StartTask(new Task);
    QVERIFY(host.findChild<WaitWidget*>()->isVisible());
    host.StartTask(new Task); // one at a time
    // StartTask() owns even a task it turns down: the second one is already deleted when the call
    // returns, while the first goes on and delivers the result.
    QCOMPARE(Task::ended, 1);
    QTRY_COMPARE(host.result, 42);
    QVERIFY(!host.findChild<WaitWidget*>()->isVisible());
    QCOMPARE(Task::ended, 2);

    // One that covers every open window of its kind.
    TaskHost<WaitTaskWidget> other(nullptr, true, true);
    other.show();
    other.StartTask(new Task);
    // The task belongs to the other widget, yet this one is covered as well, until that task ends.
    QVERIFY(host.findChild<WaitWidget*>()->isVisible());
    QTRY_COMPARE(other.result, 42);
    QVERIFY(!host.findChild<WaitWidget*>()->isVisible());

    TaskHost<WaitTaskDialog> dialog;
    dialog.show();
    dialog.StartTask(new Task);
    // The dialog refuses to close while its task runs and accepts once the result is in.
    QVERIFY(!dialog.close());
    QTRY_COMPARE(dialog.result, 42);
    QVERIFY(dialog.close());
}

void Overlays::endsARunningTaskWithItsWindow()
{
    Task::ended = 0;
    {
        // Neither task ends by itself and no event loop runs here, so the destructors must stop,
        // await and delete their tasks before the block is left.
        WaitTaskWidget widget(nullptr, false, true);
        widget.StartTask(new Task(true));
        WaitTaskDialog dialog;
        dialog.StartTask(new Task(true));
    }
    QCOMPARE(Task::ended, 2);
}

QTEST_MAIN(Overlays)
#include "Overlays.moc"
