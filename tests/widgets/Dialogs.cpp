/*
 * Drives DialogEx, CMsgDlg, TipInfo and the desktop opener with synthetic mouse and key events,
 * then reads back geometry, focus, signals and results. A slot whose name ends in _data fills a
 * table, and the slot with the same name without that ending runs once for each row of it. Mouse
 * drags go to the native window instead of a widget, so a dialog has to be shown before it can be
 * dragged. Modal boxes block in exec(), so the tests queue the user's action with a timer
 * beforehand.
 */
#include "support/WarningGuard.h"
#include "widgets/CMsgDlg.h"
#include "widgets/DesktopOpener.h"
#include "widgets/DialogTitle.h"
#include "widgets/Messages.h"
#include "widgets/TipInfo.h"

#include <QLabel>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QWindow>

namespace
{

/// Moves the mouse as the window system reports it.
void mouse(QEvent::Type type, QWidget* window, const QPoint& position, Qt::MouseButtons buttons)
{
    // A move has no button that caused it, so only the held buttons are given; a press or release
    // names the left button. The buttons argument is the state after the event, which is why a
    // release passes none.
    QMouseEvent event(type, position, window->mapToGlobal(position),
                      type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, buttons, Qt::NoModifier);
    // The native window receives the event, so Qt itself finds the child under the mouse.
    // windowHandle() is null until that native window exists.
    QApplication::sendEvent(window->windowHandle(), &event);
}

// Presses at from and releases at from + by, both in the window's coordinates as they are before
// the drag.
void drag(QWidget* window, const QPoint& from, const QPoint& by)
{
    // Fixed on the screen before anything moves, because dragging the left or top edge shifts the
    // window's own origin. If the left edge goes from 100 to 49, screen x 50 is local -50 at first
    // and local 1 at the release.
    const QPoint target = window->mapToGlobal(from + by);
    // A move with no button held lets the dialog notice the mouse over its edge before the press
    // arrives.
    mouse(QEvent::MouseMove, window, from, Qt::NoButton);
    mouse(QEvent::MouseButtonPress, window, from, Qt::LeftButton);
    mouse(QEvent::MouseMove, window, window->mapFromGlobal(target), Qt::LeftButton);
    mouse(QEvent::MouseButtonRelease, window, window->mapFromGlobal(target), Qt::NoButton);
}

} // namespace

class Dialogs : public QObject
{
    Q_OBJECT

private slots:
    void givesTheKeyboardBackWhenItCloses()
    {
        QWidget window;
        window.show();
        DialogEx dialog(&window);
        dialog.show();
        dialog.activateWindow();
        // The dialog must really hold the activation first, otherwise there is nothing for it to
        // give back.
        QTRY_COMPARE_WITH_TIMEOUT(QApplication::activeWindow(), &dialog, 30000);
        QCoreApplication::processEvents();
        dialog.reject();
        // Clears the active window, so the last check passes only if the parent is activated again
        // by events handled during the wait.
        QApplication::setActiveWindow(nullptr);
        QTRY_COMPARE_WITH_TIMEOUT(QApplication::activeWindow(), &window, 30000);
    }

    void dragsItsEdges_data()
    {
        QTest::addColumn<QPoint>("from");
        QTest::addColumn<QPoint>("by");
        QTest::addColumn<QRect>("geometry");
        // The dialog stands at 100,100 and is 400 x 300; each dragged edge ends a pixel beyond the mouse.
        QTest::newRow("right") << QPoint(398, 150) << QPoint(51, 0) << QRect(100, 100, 451, 300);
        // The mouse ends at 549, 439 on the screen, so the right and bottom edges land on 550 and
        // 440: 451 x 341. The row above starts one pixel further in, moves one pixel further and
        // gets the same width, as the edge follows the mouse and not the distance.
        QTest::newRow("bottom right") << QPoint(399, 299) << QPoint(50, 40) << QRect(100, 100, 451, 341);
        // The mouse ends at 50 and the left edge at 49. The right edge stays at 499, so the width
        // is 499 - 49 + 1 = 451.
        QTest::newRow("left") << QPoint(0, 150) << QPoint(-50, 0) << QRect(49, 100, 451, 300);
        // This press lies over the title bar, yet it must resize and not move the dialog: the top
        // goes to 51 and the bottom stays at 399, giving a height of 349.
        QTest::newRow("top, over the title bar")
            << QPoint(200, 2) << QPoint(0, -50) << QRect(100, 51, 400, 349);
        // The mouse ends at 450, which would leave a width of 51, below the minimum of 200. The
        // whole geometry is then kept; the dialog does not shrink to 200.
        QTest::newRow("left edge at the smallest width stays")
            << QPoint(0, 150) << QPoint(350, 0) << QRect(100, 100, 400, 300);
        QTest::newRow("inside") << QPoint(200, 150) << QPoint(50, 50) << QRect(100, 100, 400, 300);
    }
    void dragsItsEdges()
    {
        QFETCH(QPoint, from);
        QFETCH(QPoint, by);
        DialogEx dialog;
        dialog.setMinimumSize(200, 100);
        dialog.setGeometry(100, 100, 400, 300);
        dialog.show();
        drag(&dialog, from, by);
        QTEST(dialog.geometry(), "geometry");
    }

    void opensInTheMiddleOfItsWindow()
    {
        QWidget window;
        window.setGeometry(100, 50, 600, 500);
        window.show();
        DialogEx dialog(&window);
        dialog.resize(300, 200);
        dialog.show();
        // Centred over the parent: 100 + (600 - 300) / 2 = 250 and 50 + (500 - 200) / 2 = 200.
        QCOMPARE(dialog.geometry(), QRect(250, 200, 300, 200));
    }

    /// A dialog with a live picture has its native window before it has its place.
    void keepsItsPlaceWhenTheDesktopReportsTheCorner()
    {
        QWidget window;
        window.setGeometry(100, 50, 600, 500);
        window.show();
        DialogEx dialog(&window);
        dialog.resize(300, 200);
        // Asking for the id forces the native window into being before show() has placed the
        // dialog.
        dialog.winId();
        dialog.show();
        const QPoint place = dialog.pos();
        // Imitates a late report from the window system that the window stands at the corner.
        dialog.windowHandle()->setPosition(0, 0);
        QMoveEvent report({0, 0}, place);
        QCoreApplication::sendEvent(dialog.windowHandle(), &report);
        // Proves that the report moved the dialog; without this the next check could pass with
        // nothing put right.
        QVERIFY(dialog.pos() != place);
        QTRY_COMPARE(dialog.pos(), place);
    }

    void maximisesAndRestoresExactly()
    {
        WarningGuard guard;
        DialogEx dialog;
        dialog.setGeometry(100, 100, 400, 300);
        dialog.show();
        QSignalSpy spy(&dialog, &DialogEx::sigisMax);
        const QPoint title(100, 15);

        QTest::mouseDClick(dialog.titleBar(), Qt::LeftButton, {}, title);
        QVERIFY(dialog.isMaximized());
        QVERIFY(dialog.titleBar()->maxButton()->isChecked());
        // Grabs the left edge while maximised, which must neither resize nor restore the dialog.
        drag(&dialog, {0, 200}, {50, 0});
        QVERIFY(dialog.isMaximized());

        QTest::mouseDClick(dialog.titleBar(), Qt::LeftButton, {}, title);
        QCOMPARE(dialog.geometry(), QRect(100, 100, 400, 300));
        // One true for maximising and one false for restoring; the drag in between adds no signal.
        QCOMPARE(spy, (QList<QVariantList>{{true}, {false}}));
        // Near the right end of the title bar a double-click must leave the dialog unmaximised,
        // unlike at x = 100.
        QTest::mouseDClick(dialog.titleBar(), Qt::LeftButton, {}, {dialog.width() - 60, 15});
        QVERIFY(!dialog.isMaximized());
    }

    void ofFixedSizeNeitherGrowsNorMaximises()
    {
        DialogEx dialog;
        dialog.setFixedSize(400, 300);
        dialog.show();
        const QRect geometry = dialog.geometry();
        QVERIFY(!dialog.titleBar()->maxButton()->isVisible());
        // The same spot that maximises a resizable dialog, followed by a drag of the right edge;
        // neither may change the geometry.
        QTest::mouseDClick(dialog.titleBar(), Qt::LeftButton, {}, {100, 15});
        drag(&dialog, {399, 150}, {50, 0});
        QCOMPARE(dialog.geometry(), geometry);
    }

    void messageBoxAnswers_data()
    {
        QTest::addColumn<int>("kind");
        QTest::addColumn<QString>("button");
        QTest::addColumn<int>("result");
        QTest::addColumn<int>("signal");
        QTest::newRow("OK") << int(CMsgDlg::Question) << "oOkBtn" << int(QDialog::Accepted)
                            << int(CMsgDlg::Ok);
        QTest::newRow("Cancel") << int(CMsgDlg::Question) << "oCancelBtn" << int(QDialog::Rejected)
                                << int(CMsgDlg::Cancel);
        // Cancel and the title bar both make exec() return Rejected, so only the value sent with
        // the signal tells them apart.
        QTest::newRow("title bar") << int(CMsgDlg::Question) << "CustomCloseBtn" << int(QDialog::Rejected)
                                   << int(CMsgDlg::ClosedByTitleBar);
        QTest::newRow("Close") << int(CMsgDlg::Warning) << "oCancelBtn" << int(QDialog::Rejected)
                               << int(CMsgDlg::Cancel);
    }
    void messageBoxAnswers()
    {
        QFETCH(int, kind);
        QFETCH(QString, button);
        QFETCH(int, signal);
        CMsgDlg box("Message", "Continue?", kind);
        // Only a question offers two buttons; other kinds hide OK and are left through oCancelBtn.
        // isHidden() works here although the box is not shown yet.
        QCOMPARE(box.findChild<QPushButton*>("oOkBtn")->isHidden(), kind != CMsgDlg::Question);
        QSignalSpy spy(&box, &CMsgDlg::sigDlgRet);
        // exec() does not return until the box closes, so the click is queued first and runs once
        // the box's event loop has started.
        QTimer::singleShot(0, &box, [&] { box.findChild<QPushButton*>(button)->click(); });
        QTEST(box.exec(), "result");
        QCOMPARE(spy, (QList<QVariantList>{{qlonglong(signal)}}));
    }

    void messageBoxObeysTheKeyboard_data()
    {
        QTest::addColumn<QList<int>>("keys");
        QTest::addColumn<bool>("agrees");
        QTest::newRow("Enter") << QList<int>{Qt::Key_Return} << true;
        QTest::newRow("Escape") << QList<int>{Qt::Key_Escape} << false;
        QTest::newRow("Tab, Enter") << QList<int>{Qt::Key_Tab, Qt::Key_Return} << false;
        QTest::newRow("Right, Enter") << QList<int>{Qt::Key_Right, Qt::Key_Return} << false;
        QTest::newRow("there and back") << QList<int>{Qt::Key_Right, Qt::Key_Left, Qt::Key_Return} << true;
    }

    void messageBoxObeysTheKeyboard()
    {
        QFETCH(QList<int>, keys);
        QFETCH(bool, agrees);
        CMsgDlg box("Message", "Restore the factory defaults?", CMsgDlg::Question);
        QSignalSpy finished(&box, &QDialog::finished);
        box.show();
        box.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&box));
        // The focus widget is looked up again for each key, because Tab and the arrows move the
        // focus to the other button.
        for (const int key : keys)
            QTest::keyClick(QApplication::focusWidget(), Qt::Key(key));
        QCOMPARE(finished.count(), 1);
        QCOMPARE(box.result() == QDialog::Accepted, agrees);
    }

    void showsMarkupInTitlesMessagesAndToastsAsItStands()
    {
        const QString name = "<b>Gate</b>";
        CMsgDlg box(name, name, CMsgDlg::Note, nullptr);
        box.show();
        // The toast is a shared instance that outlives this test, unlike the box.
        TipInfo* const toast = TipInfo::getInstance();
        toast->showTip(TipInfo::Error, name);
        QList<Qt::TextFormat> formats;
        // Three labels carry the name: the title and message of the box, and the text of the
        // toast. Plain text keeps Qt from rendering the tags as bold.
        for (const QLabel* label : box.findChildren<QLabel*>() + toast->findChildren<QLabel*>()) {
            if (label->text() == name)
                formats.append(label->textFormat());
        }
        // Hidden before the comparison, because a failing QCOMPARE returns at once and would leave
        // the toast on the screen for later tests.
        toast->hide();
        QCOMPARE(formats, (QList<Qt::TextFormat>{Qt::PlainText, Qt::PlainText, Qt::PlainText}));
    }

    void saysWhenTheDesktopOpensNothing()
    {
        openInDesktop(QUrl("http://192.0.2.1")); // the tests' platform has no browser
        QString told;
        QTimer reader;
        // Polls for the message box, which must open only after openInDesktop() has returned; a
        // box that blocked there would keep this timer from ever starting. The text is read before
        // the box is closed.
        connect(&reader, &QTimer::timeout, [&] {
            if (QWidget* box = QApplication::activeModalWidget()) {
                told = box->findChild<QLabel*>("oMsgLabel")->text();
                box->close();
            }
        });
        reader.start(0);
        QTRY_COMPARE(told, "Failed to open the link.\nhttp://192.0.2.1");
    }

    void noticesAnOpenerThatFails()
    {
        QStringList failed;
        // The first program exits with 0, the second with a failure code, and the third cannot be
        // started. The name is captured by value because the callback may run after the loop
        // variable is gone.
        for (const QString program : {"true", "false", "no-such-opener"})
            runOpener(program, QUrl("http://192.0.2.1"), [&failed, program] { failed.append(program); });
        QTRY_VERIFY(failed.contains("false") && failed.contains("no-such-opener"));
        // Exactly two entries: neither failure is reported twice, and the successful program has
        // not been reported.
        QCOMPARE(failed.size(), 2);
    }

    void messageBoxClosesWhenItLosesTheUser()
    {
        QWidget other;
        other.show();
        CMsgDlg box("Message", "Continue?", CMsgDlg::Question);
        QSignalSpy spy(&box, &CMsgDlg::sigDlgRet);
        // The box has to become active before it can lose the activation to the other window, and
        // both must happen while exec() is running.
        QTimer::singleShot(0, &box, [&] {
            QApplication::setActiveWindow(&box);
            QApplication::setActiveWindow(&other);
        });
        QCOMPARE(box.exec(), int(QDialog::Rejected));
        // No answer is signalled, in contrast to closing by the title bar, which reports
        // ClosedByTitleBar.
        QCOMPARE(spy.size(), 0);
    }

    void messageBoxGrowsWithItsText()
    {
        CMsgDlg box("Message", QString("A long explanation of what went wrong. ").repeated(20),
                    CMsgDlg::Error);
        box.show();
        auto* text = box.findChild<QLabel*>("oMsgLabel");
        // heightForWidth() gives the height that the wrapped text needs at the label's actual
        // width; a smaller label would cut lines off.
        QVERIFY(text->height() >= text->heightForWidth(text->width()));
        QVERIFY(box.rect().contains(box.findChild<QPushButton*>("oCancelBtn")->geometry()));
    }
};

// Supplies main(). The moc output is included below it because the Q_OBJECT class is defined in a
// .cpp file.
QTEST_MAIN(Dialogs)
#include "Dialogs.moc"
