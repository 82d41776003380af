/*
 * Tests a set of small input widgets one by one: sliders, a number wheel and time picker, icon and
 * movie buttons, a password eye and strength meter, a header with tooltips and a centred check
 * box. Mouse and wheel input is mostly sent as events straight to the widget, so the results do
 * not depend on where the real pointer is. Many tests read inner child widgets through
 * findChild(), and a few set or read public members of the control. Tables of rows cover the value
 * mappings and their limits.
 */
#include "support/WarningGuard.h"
#include "widgets/CCheckPswdStrengthWdt.h"
#include "widgets/CCustomSlider.h"
#include "widgets/CHoverImgBtn.h"
#include "widgets/CMovieBtn.h"
#include "widgets/CPswdBtn.h"
#include "widgets/CSlider.h"
#include "widgets/CTimeSelect.h"
#include "widgets/CTooltipHeaderView.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/CustomCenterCheck.h"
#include "widgets/ScrollBar.h"

#include <QCheckBox>
#include <QMovie>
#include <QSignalSpy>
#include <QStandardItemModel>
#include <QTableView>
#include <QToolTip>
#include <QtTest>

#include <memory>

// Test data is stored in QVariant, so the type of a column must be known to the meta-type system.
Q_DECLARE_METATYPE(QList<int>)

class SmallControls : public QObject
{
    Q_OBJECT

private slots:
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup() { m_guard.reset(); }

    void sliderJumpsToTheClickedPlace_data();
    void sliderJumpsToTheClickedPlace();
    void sliderReportsADragOnce();
    void sliderTakesTypedNumbers();

    void wheelTurnsToTheNextNumber_data();
    void wheelTurnsToTheNextNumber();
    void timePickerShowsAndReportsATime_data();
    void timePickerShowsAndReportsATime();

    void buttonIconFollowsTheMouse();
    void movieFollowsTheMouseAndPlaysOn();
    void eyeReportsTheLeftButton();
    void ratesPasswords_data();
    void ratesPasswords();
    void headerShowsTheModelsTooltips();
    void centredCheckForwardsItsBox();

private:
    std::unique_ptr<WarningGuard> m_guard;
};

namespace
{
// sendEvent() delivers the event before it returns, so callers can check the effect on the next
// line.
void enter(QWidget* widget)
{
    QEnterEvent event({1, 1}, {1, 1}, {1, 1});
    QApplication::sendEvent(widget, &event);
}

void leave(QWidget* widget)
{
    QEvent event(QEvent::Leave);
    QApplication::sendEvent(widget, &event);
}

// Qt counts 120 to a notch of an ordinary wheel. Positive values turn it away from the user, which
// is up.
void turnWheel(QWidget* widget, int delta)
{
    QWheelEvent event({5, 5}, {5, 5}, {}, {0, delta}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(widget, &event);
}

// QIcon has no comparison of its own, so both icons are rendered at the same size and their pixels
// compared.
bool sameImage(const QIcon& icon, const QString& file)
{
    return icon.pixmap(24).toImage() == QIcon(file).pixmap(24).toImage();
}
} // namespace

void SmallControls::sliderJumpsToTheClickedPlace_data()
{
    QTest::addColumn<int>("min");
    QTest::addColumn<int>("x");
    QTest::addColumn<int>("value");
    // The slider is 160 wide, so x = 1 is 100 / 160 = 0.625, rounded to 1. From a minimum of 1,
    // the middle is 1 + 99 * 80 / 160 = 50.5, rounded to 51.
    QTest::newRow("left end") << 0 << 0 << 0;
    QTest::newRow("rounds up") << 0 << 1 << 1;
    QTest::newRow("middle") << 0 << 80 << 50;
    QTest::newRow("middle from 1") << 1 << 80 << 51;
}

void SmallControls::sliderJumpsToTheClickedPlace()
{
    QFETCH(int, min);
    QFETCH(int, x);
    QFETCH(int, value);
    CCustomSlider slider(Qt::Horizontal);
    slider.setRange(min, 100);
    slider.resize(160, 16);
    // No row expects 30, so a press that did nothing would fail.
    slider.setValue(30);
    QTest::mousePress(&slider, Qt::LeftButton, {}, {x, 8});
    QCOMPARE(slider.value(), value);
}

void SmallControls::sliderReportsADragOnce()
{
    CSlider control;
    control.setRange(0, 100);
    control.setValue(10);
    control.show();
    QSignalSpy changes(&control, &CSlider::valueChanged);
    auto* slider = control.findChild<QSlider*>();
    auto* box = control.findChild<QLineEdit*>();
    // Stands for holding the handle: the box follows each position, but valueChanged waits for the
    // release and then comes once, with the last value.
    slider->setSliderDown(true);
    for (int value : {20, 30, 40}) {
        slider->setSliderPosition(value);
        QCOMPARE(box->text(), QString::number(value));
    }
    QCOMPARE(changes.count(), 0);
    slider->setSliderDown(false);
    QCOMPARE(changes, QList<QVariantList>({{40}}));

    // Setting the value it already has emits nothing.
    control.setValue(40);
    QCOMPARE(changes.count(), 1);
    // A key step is no drag, so it is reported at once.
    QTest::keyClick(slider, Qt::Key_Right);
    QCOMPARE(changes.takeLast(), QVariantList({41}));
}

void SmallControls::sliderTakesTypedNumbers()
{
    CSlider control;
    control.setRange(0, 255);
    control.setValue(100);
    QSignalSpy changes(&control, &CSlider::valueChanged);
    auto* box = control.findChild<QLineEdit*>();
    // A number above the range is brought down to 255 in the value, the box and the signal alike.
    box->setText("300");
    QTest::keyClick(box, Qt::Key_Return);
    QCOMPARE(control.value(), 255);
    QCOMPARE(box->text(), "255");
    QCOMPARE(changes, QList<QVariantList>({{255}}));

    control.setRange(-100, 100);
    // Negative numbers need an edit type that lets the minus sign be typed.
    control.setEditType(CVTLineEdit::DigitsAndHyphen, 4, 1);
    // keyClicks() adds to what the box holds, so the old number has to go first.
    box->clear();
    QTest::keyClicks(box, "-42");
    QTest::keyClick(box, Qt::Key_Return);
    QCOMPARE(control.value(), -42);
}

void SmallControls::wheelTurnsToTheNextNumber_data()
{
    QTest::addColumn<int>("start");
    QTest::addColumn<int>("delta");
    QTest::addColumn<int>("end");
    // A full notch moves one number, so -360 takes 5 to 8. Half a notch moves nothing, and at 0
    // and 23 the wheel stops.
    QTest::newRow("down is larger") << 5 << -120 << 6;
    QTest::newRow("up is smaller") << 5 << 120 << 4;
    QTest::newRow("less than a notch") << 5 << 60 << 5;
    QTest::newRow("three notches") << 5 << -360 << 8;
    QTest::newRow("stops at the end") << 22 << -360 << 23;
    QTest::newRow("does not wrap") << 0 << 120 << 0;
}

void SmallControls::wheelTurnsToTheNextNumber()
{
    QFETCH(int, start);
    QFETCH(int, delta);
    QFETCH(int, end);
    ScrollBar wheel(nullptr, ScrollBar::TopToBottom);
    wheel.setFixedSize(30, 140);
    wheel.m_nMaxValue = 23;
    wheel.m_nCurValue = start;
    wheel.show();
    QVERIFY(QTest::qWaitForWindowExposed(&wheel));
    QSignalSpy numbers(&wheel, &ScrollBar::sigcurrentValueChange);
    turnWheel(&wheel, delta);
    // Polled, because the wheel may need time to reach its number.
    QTRY_COMPARE(wheel.m_nCurValue, end);
    // value() gives a default instead of failing when the index is out of range, so this can be
    // polled before the first signal has come.
    QTRY_COMPARE(numbers.value(numbers.count() - 1).value(0).toInt(), end);
}

void SmallControls::timePickerShowsAndReportsATime_data()
{
    QTest::addColumn<int>("columns");
    QTest::addColumn<QString>("time");
    QTest::addColumn<QList<int>>("numbers");
    QTest::addColumn<int>("shown");
    // The last column says how many of hours, minutes and seconds are shown. Hidden ones are not
    // compared with their number, but must not report at all.
    QTest::newRow("all") << 0 << "09:58:07" << QList<int>{9, 58, 7} << 3;
    QTest::newRow("without seconds") << 1 << "07:05" << QList<int>{7, 5, 3} << 2;
    QTest::newRow("hours") << 2 << "07" << QList<int>{7, 2, 3} << 1;
    // Text that is no time leaves the earlier 01:02:03 in place, and the type 9 shows all three
    // columns.
    QTest::newRow("no time") << 9 << "1:2:3:4" << QList<int>{1, 2, 3} << 3;
}

void SmallControls::timePickerShowsAndReportsATime()
{
    QFETCH(int, columns);
    QFETCH(QString, time);
    QFETCH(QList<int>, numbers);
    QFETCH(int, shown);
    CTimeSelect picker;
    // Type values count from 1, hence the index type - 1. A -1 that remains means that the column
    // never reported.
    QList<int> reported{-1, -1, -1};
    connect(&picker, &CTimeSelect::sigTimeChange, this,
            [&](int value, TIME_TYPE_E type) { reported[type - 1] = value; });
    QSignalSpy ok(&picker, &CTimeSelect::sigOk);
    picker.setTime("01:02:03");
    picker.setTimeType(columns);
    picker.setTime(time);
    picker.show();
    QVERIFY(QTest::qWaitForWindowExposed(&picker));
    // Renders the picker at once, so the shown columns have been painted before their reports are
    // checked.
    picker.grab();
    for (int i = 0; i < 3; ++i)
        QCOMPARE(reported[i], i < shown ? numbers[i] : -1);

    picker.findChild<QPushButton*>("oOkBtn")->click();
    QCOMPARE(ok.count(), 1);
    QVERIFY(!picker.isVisible());
}

void SmallControls::buttonIconFollowsTheMouse()
{
    const QString active = ":/images/add_active.png";
    const QString normal = ":/images/autosearch_add_normal.png";
    CHoverImgBtn button;
    button.setImages(active, normal);
    // Setting the images alone shows neither of them. The first enter or leave does.
    QVERIFY(button.icon().isNull());
    enter(&button);
    QVERIFY(sameImage(button.icon(), active));
    // While disabled the button ignores the mouse and keeps the icon it had, until a leave after
    // it is enabled again.
    button.setEnabled(false);
    leave(&button);
    QVERIFY(sameImage(button.icon(), active));
    button.setEnabled(true);
    leave(&button);
    QVERIFY(sameImage(button.icon(), normal));
}

void SmallControls::movieFollowsTheMouseAndPlaysOn()
{
    CMovieBtn button;
    button.setMovies(":/gif/refresh_normal.gif", ":/gif/refresh_hover.gif");
    auto* movie = button.findChild<QMovie*>();
    // Unlike the hover button, this one shows its normal picture at once, without playing.
    QVERIFY(!button.icon().isNull());
    QCOMPARE(movie->state(), QMovie::NotRunning);
    enter(&button);
    QVERIFY(movie->fileName().contains("refresh_hover"));
    QCOMPARE(movie->state(), QMovie::NotRunning);

    button.startMovie();
    // Swapping the file on hover must keep the playing state: a running movie runs on in the new
    // file, and a stopped one stays stopped.
    leave(&button);
    QVERIFY(movie->fileName().contains("refresh_normal"));
    QCOMPARE(movie->state(), QMovie::Running);
    // Waits for a frame after the first, so the movie really advances and is not just marked as
    // running.
    QTRY_VERIFY(movie->currentFrameNumber() > 0);
    button.stopMovie();
    enter(&button);
    QCOMPARE(movie->state(), QMovie::NotRunning);
}

void SmallControls::eyeReportsTheLeftButton()
{
    QLineEdit edit;
    // The line edit is its parent and deletes it.
    auto* eye = new CPswdBtn(&edit, &edit);
    edit.resize(200, 30);
    edit.show();
    QSignalSpy presses(eye, &CPswdBtn::sigMouseLeftBtnPress);
    QTest::mouseClick(eye, Qt::RightButton);
    QTest::mouseClick(eye, Qt::LeftButton);
    // The right button reports nothing. The left one reports true when pressed and false when
    // released.
    QCOMPARE(presses, QList<QVariantList>({{true}, {false}}));
    QCOMPARE(eye->geometry().right(), edit.rect().right());
    // The text keeps clear of the eye, which sits at the right edge.
    QCOMPARE(edit.textMargins().right(), 24);
}

void SmallControls::ratesPasswords_data()
{
    QTest::addColumn<QString>("password");
    QTest::addColumn<int>("level");
    // Level 3 stands for an empty password and lights no bar. Eight characters rate 0 even with
    // every kind mixed, while nine with two kinds reach 1.
    QTest::newRow("none") << "" << 3;
    QTest::newRow("short, whatever it holds") << "aB3!5678" << 0;
    QTest::newRow("letters") << "abcdefghijkl" << 0;
    QTest::newRow("letters and digits") << "abcdefgh1" << 1;
    QTest::newRow("all") << "abcdefg1!x" << 2;
    // Ten characters, so length is not the reason for 0: these letters and digits do not count as
    // two kinds.
    QTest::newRow("other alphabets") << QString::fromUtf8("пароль٣٤٥٦") << 0;
}

void SmallControls::ratesPasswords()
{
    QFETCH(QString, password);
    QFETCH(int, level);
    CCheckPswdStrengthWdt strength;
    // Starts from the highest rating, so that each lower one has to clear what was lit before.
    strength.slotChangeStrength("abcdefg1!x");
    strength.slotChangeStrength(password);
    QCOMPARE(strength.m_nLevel, level);
    int lit = 0;
    for (auto* bar : strength.findChildren<QPushButton*>()) {
        // The bars are checkable buttons, and a click by the user must not change them. Level 2
        // still lights three.
        QTest::mouseClick(bar, Qt::LeftButton);
        lit += bar->isChecked();
    }
    QCOMPARE(lit, level == 3 ? 0 : level + 1);
}

void SmallControls::headerShowsTheModelsTooltips()
{
    QStandardItemModel model(0, 2);
    QTableView table;
    auto* header = new CTooltipHeaderView(Qt::Horizontal, &table);
    table.setHorizontalHeader(header);
    table.setModel(&model);
    table.verticalHeader()->hide();
    table.resize(400, 200);
    table.show();
    QVERIFY(QTest::qWaitForWindowActive(&table));
    const auto hover = [&](int section) {
        QTest::mouseMove(header->viewport(), {header->sectionPosition(section) + 5, 5});
    };
    // Without rows there is no cell to take a text from, so no tooltip appears.
    hover(0);
    QVERIFY(!QToolTip::isVisible());

    auto* cell = new QStandardItem;
    // The header's text comes from the data below it: this role of the cell in the hovered column.
    cell->setData("Lowest version", Qt::UserRole + 4);
    model.appendRow({new QStandardItem, cell});
    hover(1);
    QCOMPARE(QToolTip::text(), "Lowest version");
    leave(header);
    QTRY_VERIFY(!QToolTip::isVisible());
}

void SmallControls::centredCheckForwardsItsBox()
{
    CustomCenterCheck cell;
    QSignalSpy toggles(&cell, &CustomCenterCheck::toggled);
    QSignalSpy clicks(&cell, qOverload<bool>(&CustomCenterCheck::clicked));
    cell.setChecked(true);
    cell.findChild<QCheckBox*>()->click();
    // setChecked() and the click each toggle the box, but only the click counts as clicked, with
    // the new state false.
    QCOMPARE(toggles.count(), 2);
    QCOMPARE(clicks, QList<QVariantList>({{false}}));
}

QTEST_MAIN(SmallControls)
#include "SmallControls.moc"
