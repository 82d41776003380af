/*
 * Checks the look that applyLook() gives the whole application, mostly by grabbing widgets as
 * images and reading single pixels, and also how focus marks and the Enter key behave.
 * initTestCase() runs before the other slots and installs the style sheet on qApp, where it stays
 * for all of them. Focus gained by keyboard is tracked in the dynamic property keyboardFocus, and
 * WaitWidget overlays must hand it back when they go.
 */
#include "widgets/Look.h"

#include "support/ProgramFolder.h"
#include "widgets/CImportBtn.h"
#include "widgets/WaitWidget.h"

#include <QComboBox>
#include <QDialog>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>

class Look : public QObject
{
    Q_OBJECT

    static void moveOver(QWidget* widget)
    {
        // An event sent by hand does not make Qt mark the widget as hovered, so the attribute
        // behind underMouse() is set here before the move.
        widget->setAttribute(Qt::WA_UnderMouse);
        QMouseEvent move(QEvent::MouseMove, widget->rect().center(), Qt::NoButton, Qt::NoButton,
                         Qt::NoModifier);
        QApplication::sendEvent(widget, &move);
    }

private slots:
    void initTestCase()
    {
        // Must be in place before applyLook(), which needs to find the shipped resources.
        const ProgramFolder folder(ProgramFolder::ShippedResources);
        applyLook();
        QVERIFY2(!qApp->styleSheet().isEmpty(), "style.qss was not found");
    }

    void enterPressesTheButtonThatTabHasReached()
    {
        QDialog dialog;
        auto* name = new QLineEdit(&dialog);
        auto* path = new QLineEdit(&dialog);
        // The path field is skipped by Tab, so the keyboard goes on to the browse button that
        // belongs to it.
        path->setFocusPolicy(Qt::NoFocus);
        auto* ok = new QPushButton("OK", &dialog);
        ok->setDefault(true);
        auto* browse = new CImportBtn(path);
        // Without autoDefault, a plain QPushButton passes Enter on to its dialog, which presses
        // the default button. Here the focused button has to win over OK.
        browse->setAutoDefault(false);
        QSignalSpy oks(ok, &QPushButton::clicked);
        QSignalSpy browses(browse, &QPushButton::clicked);
        dialog.show();
        dialog.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&dialog));
        // Tab must land on the browse button although OK was created before it.
        QTest::keyClick(name, Qt::Key_Tab);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        QCOMPARE(browses.count(), 1);
        QCOMPARE(oks.count(), 0);
    }

    void theFocusOfTheKeyboardOutlastsOverlays()
    {
        QDialog dialog;
        auto* name = new QLineEdit(&dialog);
        auto* format = new QPushButton("Format", &dialog);
        // The first to come is the first to go.
        WaitWidget saving(false, false, true, false), reading(false, false, false, false);
        saving.setParentWidget(&dialog);
        reading.setParentWidget(&dialog);
        dialog.show();
        QVERIFY(QTest::qWaitForWindowActive(&dialog));
        QTest::keyClick(name, Qt::Key_Tab);
        QVERIFY(format->property("keyboardFocus").toBool());
        saving.show();
        reading.show();
        saving.hide();
        // One overlay is still up, so the button must not get its focus mark back yet.
        QVERIFY(!format->property("keyboardFocus").toBool());
        // Only when the last overlay goes do the focus and its keyboard mark return together.
        reading.hide();
        QVERIFY(format->hasFocus());
        QVERIFY(format->property("keyboardFocus").toBool());

        saving.show();
        QWidget other;
        other.show();
        QVERIFY(QTest::qWaitForWindowActive(&other));
        // This time the overlay goes while another window is active, so the focus can be checked
        // only after the dialog has been activated again.
        saving.hide();
        dialog.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&dialog));
        QVERIFY(format->hasFocus());
        QVERIFY(format->property("keyboardFocus").toBool());
    }

    void buttonsShowTheirRankAndState_data()
    {
        QTest::addColumn<QString>("normal");
        QTest::addColumn<QString>("hover");
        QTest::addColumn<QString>("pressed");
        QTest::addColumn<QString>("disabled");
        for (const char* name : {"oOkBtn", "oSaveBtn", "SearchBtn"})
            QTest::newRow(name) << "#2C66C8"
                                << "#2459AE"
                                << "#1C4A94"
                                << "#E1E1E1";
        for (const char* name : {"BasicBtn", "oCancelBtn", "ConfigBtn", "any"})
            QTest::newRow(name) << "#FFFFFF"
                                << "#F0F6FF"
                                << "#DFEEFF"
                                << "#F5F5F5";
        QTest::newRow("CustomCloseBtn") << "#FFFFFF"
                                        << "#D9363E"
                                        << "#B7262D"
                                        << "#FFFFFF";
        // Hovering and pressing look the same here, and so do the normal and the disabled state.
        QTest::newRow("PageBtn") << "#FFFFFF"
                                 << "#DFEEFF"
                                 << "#DFEEFF"
                                 << "#FFFFFF";
    }
    void buttonsShowTheirRankAndState()
    {
        QWidget window;
        window.resize(100, 50);
        QPushButton button(&window);
        // The row's name becomes the object name, by which the style sheet tells the buttons
        // apart.
        button.setObjectName(QTest::currentDataTag());
        button.resize(80, 30);
        window.show();
        button.clearFocus();
        // The button lies at the window's origin, so pixel 4, 4 is its background near the corner,
        // away from the centred text. QColor::name() gives lower-case digits, while the table uses
        // capitals.
        const auto ground = [&] { return window.grab().toImage().pixelColor(4, 4).name().toUpper(); };
        QTEST(ground(), "normal");
        moveOver(&button);
        QTEST(ground(), "hover");
        button.setDown(true);
        QTEST(ground(), "pressed");
        // Released before it is disabled, so that the last colour comes from the disabled state
        // alone.
        button.setDown(false);
        button.setEnabled(false);
        QTEST(ground(), "disabled");
    }

    void aComboBoxLosesItsHoverLookWithItsList()
    {
        QWidget window;
        QComboBox combo(&window);
        combo.addItem("Entry");
        window.show();
        combo.showPopup();
        combo.setAttribute(Qt::WA_UnderMouse); // as the click that opened the list has left it
        combo.hidePopup();
        QVERIFY(!combo.underMouse());
    }

    void onlyTheKeyboardDrawsAFocusRing()
    {
        QWidget window;
        window.resize(200, 50);
        QPushButton first("First", &window);
        QPushButton second("Second", &window);
        first.setGeometry(0, 0, 80, 30);
        second.setGeometry(100, 0, 80, 30);
        window.show();
        QApplication::setActiveWindow(&window);
        // The second button begins at x = 100, so this pixel lies just inside its left edge,
        // halfway down its height of 30.
        const auto edge = [&] { return window.grab().toImage().pixelColor(101, 15).name().toUpper(); };

        second.setFocus(Qt::MouseFocusReason);
        QCOMPARE(edge(), QString("#FFFFFF"));
        // Tab wraps round from the second button to the first, so the next Tab brings the focus
        // back to the second by keyboard. Only then is the ring drawn.
        QTest::keyClick(&second, Qt::Key_Tab);
        QVERIFY(first.hasFocus());
        QTest::keyClick(&first, Qt::Key_Tab);
        QCOMPARE(edge(), QString("#588DE8"));
    }

    void longTextsEndInsideTheirButton()
    {
        QPushButton button("A translation much longer than the form expects");
        button.setFixedSize(80, 30);
        const QImage cut = button.grab().toImage();
        // Builds the expected picture by shortening the text by hand to 60 of the 80 pixels. The
        // two grabs must match pixel for pixel.
        button.setText(button.fontMetrics().elidedText(button.text(), Qt::ElideRight, 60));
        QCOMPARE(cut, button.grab().toImage());
    }

    void borderedBrowseButtonStandsUpright()
    {
        QLineEdit path;
        auto* browse = new CImportBtn(&path);
        browse->setBorderStyle();
        path.show();
        // Width comes first: 30 wide and 80 high.
        QCOMPARE(browse->size(), QSize(30, 80));
    }
};

QTEST_MAIN(Look)
#include "Look.moc"
