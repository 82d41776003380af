/*
 * Drives the motion page of a channel dialog against simulated devices and compares the records
 * they hold afterwards. A test opens the page for one or more addresses, clicks and drags by pixel
 * position, and reads what was sent from the result text, the call counts and the records. Tab 0
 * holds areas or grid, tab 1 the weekly schedule, and tab 2, which the recorder has in addition,
 * the linkage. Many edits are sent at once, while the schedule and the linkage wait for a save.
 * init and cleanup give each test a fresh site.
 */
#include "channelsettings/CChannelListDlg.h"
#include "motion/CActivityPaintWgt.h"
#include "motion/CAdvMotionDetWgt.h"
#include "motion/CMotionPlanWgt.h"
#include "motion/CPlanEditDlg.h"
#include "motion/CPlanTableView.h"
#include "support/ChannelDialogTest.h"
#include "support/ModalAnswers.h"
#include "support/Mouse.h"
#include "support/Typing.h"

#include <QAbstractItemModelTester>
#include <QCheckBox>
#include <QSlider>
#include <QTabBar>
#include <QTableView>
#include <QTimeEdit>

namespace
{
// The recorder's alarm outputs 3 and 205 come up on the linkage tab as "A->3" and "D2->5", the
// second being output 5 of channel 2.
const char* const Site = R"({"devices": [
    {"address": "10.64.0.1", "type": 2, "channels": 3}, {"address": "10.64.0.2", "type": 2, "channels": 3},
    {"address": "10.65.0.1", "type": 103, "profile": "recorder", "alarmOutputs": [3, 205],
     "channels": [{"access": 2}, {"access": 2}, {"status": 2}, {"status": 0}]},
    {"address": "10.66.0.1", "type": 301, "profile": "display", "channels": 1},
    {"address": "10.67.0.1", "type": 4, "profile": "door"}]})";
const char* const Camera = "10.64.0.1";
const char* const OtherCamera = "10.64.0.2";
const char* const Recorder = "10.65.0.1";
const char* const Door = "10.67.0.1";
const char* const Set = "KAVRIX_SetDevConfig";

// The index counts from 0, so the area behind oArea2Btn is entry 1. The channel counts from 1.
KAVRIX_MOTION_AREA_ENTRY_S area(const char* address, int index, int channel = 1)
{
    return SiteControl::device(address)
        .record<KAVRIX_MOTION_AREA_S>(KAVRIX_GET_MOTION_AREA, channel)
        .areas[index];
}

KAVRIX_MOTION_GRID_S grid(const char* address, int channel = 1)
{
    return SiteControl::device(address).record<KAVRIX_MOTION_GRID_S>(KAVRIX_GET_MOTION_GRID, channel);
}

int armedCells(const char* address, int channel = 1)
{
    const KAVRIX_MOTION_GRID_S record = grid(address, channel);
    int count = 0;
    for (const auto& row : record.cells)
        count += int(std::count(std::begin(row), std::end(row), 1));
    return count;
}

QString periods(const char* address, int day, int channel = 1)
{
    const auto plan =
        SiteControl::device(address).record<KAVRIX_WEEK_PLAN_S>(KAVRIX_GET_MOTION_PLAN, channel);
    QStringList texts;
    for (const KAVRIX_TIME_SECTION_S& section : plan.days[day].sections) {
        // A section whose start equals its end is an unused slot and is left out, so an unarmed
        // day gives an empty string.
        if (qstrcmp(section.startTime, section.endTime))
            texts << QString("%1-%2").arg(section.startTime, section.endTime);
    }
    return texts.join(' ');
}

/// Changes the recorder's record through the function, and returns its bytes.
template <class Change>
QByteArray linkage(Change change)
{
    // This is a copy: the device keeps its record until the bytes are handed to setRecord. The
    // cast in the next line needs the bytes to hold a whole linkage record.
    QByteArray bytes = SiteControl::device(Recorder).record(KAVRIX_GET_MOTION_LINKAGE, 1);
    change(*reinterpret_cast<KAVRIX_MOTION_LINKAGE_S*>(bytes.data()));
    return bytes;
}
} // namespace

/// The motion page in its dialog, worked with the mouse and read back from the devices.
class MotionPages : public ChannelDialogTest
{
    Q_OBJECT

private slots:
    void init() { begin(Site); }
    void cleanup() { end(); }

    void savesUntouchedRecordsAsTheyCame_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<QList<int>>("commands");
        // The numbers serve twice: as the order in which the save has to write, and as the keys
        // under which the records are read before it.
        QTest::newRow("camera") << Camera << QList<int>{445, 443, 441, 491, 281};
        QTest::newRow("display controller") << "10.66.0.1" << QList<int>{445, 443, 441, 491, 281};
        QTest::newRow("recorder of type 103") << Recorder << QList<int>{443, 281, 451};
    }
    void savesUntouchedRecordsAsTheyCame()
    {
        QFETCH(QString, address);
        QFETCH(QList<int>, commands);
        DeviceControl device = SiteControl::device(address);
        // The display controller keeps its records under channel 0, unlike the other two devices.
        const int channel = address == "10.66.0.1" ? 0 : 1;
        auto plan = device.record<KAVRIX_WEEK_PLAN_S>(KAVRIX_GET_MOTION_PLAN, channel);
        // A reserved byte gets a value of its own. A save that built a new plan instead of
        // changing the one it had read would lose it, and the comparison of bytes below would
        // fail.
        plan.reserved1[7] = 7;
        device.setRecord(KAVRIX_GET_MOTION_PLAN, channel, plan);
        QList<QByteArray> before;
        for (const int command : commands)
            before << device.record(command, channel);

        open({address});
        // Opening the page and filling its controls must not count as an edit.
        QCOMPARE(SiteControl::calls(Set), 0);
        QCOMPARE(tabs()->count(), address == Recorder ? 3 : 2);
        QCOMPARE(m_run->save(), "Saved!");
        const auto written = SiteControl::writtenRecords();
        QCOMPARE(written.size(), commands.size());
        for (int i = 0; i < written.size(); ++i) {
            QCOMPARE(written[i].command, commands[i]);
            QVERIFY(written[i].record == before[i]);
        }
    }

    void savesEachEditOfAnAreaOnce()
    {
        open({Camera, OtherCamera});
        QCOMPARE(press("oAddAreaBtn"), "Saved!");
        // The drag runs from the lower right to the upper left, so the corners have to be put in
        // order: x 166 and 498 become left 2500 and right 7500, and y 187 becomes bottom 5000.
        dragOver(video(), {498, 187}, {166, 2});
        QCOMPARE(m_run->result(), "Saved!");
        QSlider* slider = child<QSlider>(widget("oSenAreaSlider"));
        // Ends 20 pixels beyond the slider, which has to stop at its highest value, 100.
        dragOver(slider, {slider->width() * 59 / 100, 8}, {slider->width() + 20, 8});
        QCOMPARE(m_run->result(), "Saved!");
        QCOMPARE(press("oArea1Btn"), "nothing was sent");
        QCOMPARE(press("oArea1DeleteBtn"), "Saved!");
        // The selected area has just been deleted, so this drag has nothing to change.
        dragOver(video(), {10, 10}, {50, 50});
        QCOMPARE(m_run->result(), "nothing was sent");

        for (const char* address : {Camera, OtherCamera}) {
            // One write each for adding, dragging, the slider and deleting; selecting area 1 and
            // the last drag add none. Both cameras get the same writes because the dialog was
            // opened for the two together.
            QCOMPARE(SiteControl::device(address).calls(Set, KAVRIX_SET_MOTION_AREA), 4);
            const KAVRIX_MOTION_AREA_ENTRY_S second = area(address, 1);
            QCOMPARE(
                (QList<uint>{second.enabled, second.left, second.right, second.bottom, second.sensitivity}),
                (QList<uint>{1, 2500, 7500, 5000, 100}));
            QVERIFY(!area(address, 0).enabled);
            QCOMPARE(area(address, 0).sensitivity, 1u);
        }

        reopen(Camera);
        QVERIFY(child<QPushButton>(page(), "oArea2Btn")->isChecked() && !widget("oArea1Btn")->isVisible());
        // With area 1 gone, three more areas still fit; the request after them is answered with a
        // message.
        for (int added = 0; added < 3; ++added)
            QCOMPARE(press("oAddAreaBtn"), "Saved!");
        QCOMPARE(messagesDuring([this] { press("oAddAreaBtn"); }),
                 QStringList{"Message: No more detection area allowed."});
    }

    void drawsTheGrid_data()
    {
        QTest::addColumn<QByteArray>("address");
        QTest::addColumn<uint>("mode");
        QTest::newRow("camera") << QByteArray(Camera) << 1u;
        QTest::newRow("door station") << QByteArray(Door) << 0u;
        QTest::newRow("recorder") << QByteArray(Recorder) << 0u;
    }
    void drawsTheGrid()
    {
        QFETCH(QByteArray, address);
        open({address});
        // The recorder is worked without choosing a mode, while the other two have to be switched
        // to the grid first.
        if (address != Recorder) {
            chooseEntry(page(), "oDetModeCbo", "Grid");
            QCOMPARE(m_run->result(), "Saved!");
        }
        QCOMPARE(press("oClearAreaBtn"), "Saved!");
        // Drawing is not enabled yet. The "nothing was sent" of the next press shows that this
        // drag had no effect.
        dragOver(video(), {5, 5}, {100, 50});
        QCOMPARE(press("oDrawEnableBtn"), "nothing was sent");
        dragOver(video(), {5, 5}, {100, 50});
        QCOMPARE(m_run->result(), "Saved!");
        // From x 5 to 100 the drag touches four columns, and from y 5 to 50 three rows, which
        // gives 12 cells.
        QCOMPARE(armedCells(address), 4 * 3);
        // Starts on an armed cell and so disarms the two it touches: 12 - 2 = 10.
        dragOver(video(), {5, 5}, {40, 10});
        QCOMPARE(m_run->result(), "Saved!");
        QCOMPARE(armedCells(address), 10);

        // A single click in the lower right corner changes the last cell, row 17 and column 21,
        // but is not sent before the save.
        clickOn(video(), {660, 370});
        QCOMPARE(m_run->result(), "nothing was sent");
        QCOMPARE(m_run->save(), "Saved!");
        QCOMPARE(grid(address).cells[17][21], 1);
        // The camera's mode record ends as 1. The door station's is expected to be 0 although
        // "Grid" was chosen there too.
        QTEST(SiteControl::device(address).record<KAVRIX_MOTION_MODE_S>(KAVRIX_GET_MOTION_MODE, 1).mode,
              "mode");
    }

    void savesAlarmTimesAndTheSwitch()
    {
        open({Door});
        // More than the field takes: 9000 ends up as 3600 in the record.
        typeInto(page(), "oSupTimeEdt", "9000");
        QTest::keyClick(widget("oSupTimeEdt"), Qt::Key_Return);
        QCOMPARE(m_run->save(), "Saved!");
        QCOMPARE(SiteControl::device(Door)
                     .record<KAVRIX_MOTION_INTERVAL_S>(KAVRIX_GET_MOTION_INTERVAL, 1)
                     .suppressTime,
                 3600u);

        reopen(Recorder);
        clickOn(widget("oCloseMotionBtn"), {6, widget("oCloseMotionBtn")->height() / 2});
        // Clearing writes the whole grid record, and this write is also where the switch turned
        // off above shows up as enabled 0.
        QCOMPARE(press("oClearAreaBtn"), "Saved!");
        QCOMPARE(grid(Recorder).enabled, 0u);
    }

    void dragsPeriodsInAndOut()
    {
        open({Camera}, 1);
        const QAbstractItemModelTester tester(table()->model());
        press("oReplanBtn");
        // A cell is a quarter of an hour. Cell 92 starts at 23:00, and cell 200 lies beyond the
        // bar, so the period runs to the end of the day, 23:59:59.
        dragCells(0, 92, 200);
        // Begins left of the bar and is cut to 00:00. Cell 25 is included, so the period ends at
        // 26 * 15 minutes, 06:30.
        dragCells(0, -10, 25);
        // The first cell decides what a drag does: cell 8 is armed, so cells 4 to 8 are cleared
        // even though the drag runs backwards. That takes out 01:00 to 02:15.
        dragCells(0, 8, 4);
        QCOMPARE(m_run->save(), "Saved!");
        QCOMPARE(periods(Camera, 0), "00:00:00-01:00:00 02:15:00-06:30:00 23:00:00-23:59:59");
        QCOMPARE(periods(Camera, 1), "");

        reopen(Camera, 1);
        // Makes the fourth period, 10:00 to 10:15. The next drag would need a fifth one.
        dragCells(0, 40, 40);
        QCOMPARE(messagesDuring([this] { dragCells(0, 50, 60); }),
                 QStringList{"Message: Up to 4 periods allowed."});
        // Clearing can break the limit as well: taking 03:00 to 04:15 out of 02:15-06:30 would
        // split it in two and make five.
        QCOMPARE(messagesDuring([this] { dragCells(0, 12, 16); }),
                 QStringList{"Message: Up to 4 periods allowed."});
        QCOMPARE(m_run->save(), "Saved!");
        QCOMPARE(periods(Camera, 0),
                 "00:00:00-01:00:00 02:15:00-06:30:00 10:00:00-10:15:00 23:00:00-23:59:59");
    }

    void editsANamedDayBelowTheWeek()
    {
        stPlanInfo plan = WeekPlan::emptyPlan(DT_IPC_1);
        plan.namedDays.append({"Fair", plan.days.first()});
        QList<stPlanRowItem> rows;
        for (int row = 0; row < plan.rowCount(); ++row)
            rows.append({row, {}});
        // The view and the model get pointers to the plan and the rows, which are declared earlier
        // and therefore outlive both.
        CPlanTableView view(&plan);
        view.setModel(new CPlanModel(&view, &rows));
        view.resize(700, 400);
        view.show();
        // The seven weekdays take rows 0 to 6, so the named day is row 7; column 1 holds the bar.
        const QRect bar = view.visualRect(view.model()->index(7, 1));
        const QPoint early = bar.topLeft() + QPoint(10, 10);
        const QColor unarmed = view.viewport()->grab().toImage().pixelColor(early);

        dragOver(view.viewport(), bar.topLeft() + QPoint(1, 10), bar.center());
        // The drag went from the left edge to the middle, that is from 00:00 to about 12:00, so
        // 06:00 has to lie in it.
        QVERIFY(WeekPlan::isInPeriod(plan.namedDays.first().periods, 6 * 3600));
        // The named day began as a copy of the first weekday, and editing it must leave the week
        // alone.
        QVERIFY(plan.days == WeekPlan::emptyPlan(DT_IPC_1).days);
        QVERIFY(view.viewport()->grab().toImage().pixelColor(early) != unarmed);
    }

    void hearsNothingWhileDisconnected()
    {
        open({Camera}, 1);
        auto* schedule = child<CMotionPlanWgt>(page());
        // Cuts the schedule off from its buttons: "oReplanBtn" then clears nothing, and the saved
        // day still has its periods. A direct call of clearPlan below works all the same.
        schedule->releaseConnect();
        press("oReplanBtn");
        QCOMPARE(m_run->save(), "Saved!");
        QVERIFY(!periods(Camera, 0).isEmpty());
        schedule->clearPlan();
        QCOMPARE(m_run->save(), "Saved!");
        QCOMPARE(periods(Camera, 0), "");

        showTab(0);
        child<CAdvMotionDetWgt>(dialog())->releaseConnect();
        QCOMPARE(press("oAddAreaBtn"), "nothing was sent");
        // Changing the channel connects the area widget again, so the same button that sent
        // nothing before now writes once, to channel 2.
        chooseEntry(dialog(), "oIDCmb", "Channel 002");
        QCOMPARE(press("oAddAreaBtn"), "Saved!");
        QCOMPARE(SiteControl::device(Camera).calls(Set, KAVRIX_SET_MOTION_AREA, 2), 1);
    }

    void editsAndCopiesDays()
    {
        open({Recorder}, 1);
        // Changes and copies a day but leaves with "Cancel". The periods compared at the end would
        // show a 01:00 if any of it had been kept.
        edit([](QWidget* editor) {
            click(editor, "oAllCBox");
            typeTime(editor, "oEndEdt1", "01:00");
            click(editor, "Copy");
            click(editor, "Cancel");
        });
        edit([](QWidget* editor) {
            QTabBar* days = child<QTabBar>(editor);
            const auto showDay = [days](int day) {
                return messagesDuring([=] { clickOn(days, days->tabRect(day).center()); }).join('|');
            };
            QCOMPARE(showDay(1), "");
            typeTime(editor, "oStartEdt2", "08:00");
            // The second period has a start but no later end yet, so the switch is refused. With
            // the end at 09:30 it is refused again, because the first period still covers that
            // time.
            QCOMPARE(showDay(2),
                     "Message: The start time of the arming schedule must be earlier than the end time.");
            typeTime(editor, "oEndEdt2", "09:30");
            QCOMPARE(showDay(2), "Message: Overlapping periods are not allowed.");
            QCOMPARE(days->currentIndex(), 1);
            // Moves the first period out of the way. It now lies after the second, and the saved
            // day has the two in order of time.
            typeTime(editor, "oStartEdt1", "18:00");
            click(editor, "Holiday");
            click(editor, "Copy");
            QCOMPARE(child<CResultBanner>(editor)->text(), "Operation succeeded");
            click(editor, "OK");
        });
        QCOMPARE(m_run->save(), "Saved!");
        QCOMPARE(periods(Recorder, 0), "00:00:00-23:59:00");
        QCOMPARE(periods(Recorder, 1), "08:00:00-09:30:00 18:00:00-23:59:00");
        // The switch to day 2 was refused twice, so the editor did not take it up and it keeps
        // 24:00:00. The days that were worked on come back with the 23:59:00 of the editor.
        QCOMPARE(periods(Recorder, 2), "00:00:00-24:00:00");
        QCOMPARE(periods(Recorder, 7), periods(Recorder, 1));
    }

    void keepsLinkagesThatItDoesNotOffer()
    {
        SiteControl::device(Recorder).setRecord(KAVRIX_GET_MOTION_LINKAGE, 1,
                                                linkage([](KAVRIX_MOTION_LINKAGE_S& record) {
                                                    record.recordingNum = 2;
                                                    record.recordings[1] = 3;
                                                    // Channel 3 is recorded in slot 1 but has no box on
                                                    // the page, since the boxes are D1, D2 and D4.
                                                    record.outputNum = 1;
                                                    record.outputs[0] = {3, 0, 0};
                                                }));
        // Has to follow setRecord, because linkage starts from what the device holds at that
        // moment. Slot 0 passes from channel 1 to channel 4, and the entry for channel 3 stays
        // where it is.
        const QByteArray expected = linkage([](KAVRIX_MOTION_LINKAGE_S& record) {
            record.buzzer = 0;
            record.email = 1;
            record.recordings[0] = 4;
            record.outputNum = 2;
            record.outputs[1] = {5, 2, 0};
        });
        const auto isExpected = [&] {
            return SiteControl::device(Recorder).record(KAVRIX_GET_MOTION_LINKAGE, 1) == expected;
        };

        open({Recorder}, 2);
        // A plus marks a ticked box.
        QCOMPARE(boxes(), "+Buzzer Email +A->3 D2->5 +D1 D2 D4");
        for (QCheckBox* box : page()->findChildren<QCheckBox*>()) {
            if (box->text() != "A->3" && box->text() != "D2")
                clickOn(box, {20, box->height() / 2});
        }
        QCOMPARE(m_run->save(), "Saved!");
        QVERIFY(isExpected());
        reopen(Recorder, 2);
        QCOMPARE(boxes(), "Buzzer +Email +A->3 +D2->5 D1 D2 +D4");

        reopen(Recorder);
        // The faults are set before the tab is shown, so the lists of channels and outputs fail
        // and two boxes are left. Saving in that state must still keep the recordings and outputs
        // of the record.
        SiteControl::inject(Fault("KAVRIX_FindDevChnList").failsWith(10));
        SiteControl::inject(Fault("KAVRIX_QueryVideoChlDetailListEx").failsWith(10));
        showTab(2);
        QCOMPARE(boxes(), "Buzzer +Email");
        // The grid is written before the linkage. Its failure makes the whole save fail but must
        // not stop the linkage, whose write is the second after the one of the first save.
        SiteControl::inject(Fault(Set).command(KAVRIX_SET_MOTION_GRID).failsWith(10));
        QCOMPARE(m_run->save(), "Unable to save!");
        QCOMPARE(SiteControl::calls(Set, KAVRIX_SET_MOTION_LINKAGE), 2);
        QVERIFY(isExpected());
    }

    void copiesAreaAndSchedule_data()
    {
        QTest::addColumn<QByteArray>("address");
        QTest::addColumn<int>("command");
        QTest::newRow("areas of a camera") << QByteArray(Camera) << int(KAVRIX_SET_MOTION_AREA);
        QTest::newRow("grid of a recorder") << QByteArray(Recorder) << int(KAVRIX_SET_MOTION_GRID);
    }
    void copiesAreaAndSchedule()
    {
        QFETCH(QByteArray, address);
        QFETCH(int, command);
        const DeviceControl device = SiteControl::device(address);
        open({address});
        QCOMPARE(press(address == Camera ? "oAddAreaBtn" : "oClearAreaBtn"), "Saved!");
        // If the channels were alike already, the comparison after copying would prove nothing.
        QVERIFY(device.record(command, 2) != device.record(command, 1));
        showTab(1);
        // Starts on an armed cell, so it clears cells 0 to 47, the hours up to 12:00. What is left
        // of the day has to start there in the copy too.
        dragCells(6, 0, 47);
        answerDuring([this] { click(dialog(), "Copy To"); },
                     [](QWidget* window) {
                         // The handler acts on the channel list alone and leaves other windows
                         // unanswered by clicks.
                         if (qobject_cast<CChannelListDlg*>(window)) {
                             for (const char* button : {"oChnAllCheck", "oParAllCheck", "Save"})
                                 click(window, button);
                         }
                     });
        QVERIFY(m_run->result().endsWith("succeeded, 0 channel(s) failed."));
        QVERIFY(device.record(command, 2) == device.record(command, 1));
        QVERIFY(periods(address, 6, 2).startsWith("12:00:00-2"));
        QCOMPARE(device.calls(Set, SiteControl::Any, 2), 3);
    }

    void savesNothingWithoutRecords_data()
    {
        QTest::addColumn<QByteArray>("function");
        QTest::newRow("no records") << QByteArray("KAVRIX_GetDevConfig");
        QTest::newRow("no stream") << QByteArray("KAVRIX_RealPlayByUrl");
    }
    void savesNothingWithoutRecords()
    {
        QFETCH(QByteArray, function);
        open({Camera});
        SiteControl::inject(Fault(function).channel(2).failsWith(10));
        // Channel 1 was read before the fault was set, so the failure comes with the change of
        // channel. Events are processed inside the measured step so that a message raised from a
        // queued call is counted too, and one message is the limit.
        QCOMPARE(messagesDuring([this] {
                     chooseEntry(dialog(), "oIDCmb", "Channel 002");
                     QCoreApplication::processEvents();
                 }).size(),
                 1);
        QVERIFY(!child<QWidget>(child<QWidget>(dialog(), "oBottomFrm"), "oSaveBtn")->isVisible());
        dragOver(video(), {10, 10}, {50, 50});
        // The button is hidden and cannot be clicked, so the slot is called directly; it has to
        // refuse on its own.
        dialog()->on_oSaveBtn_clicked();
        QCOMPARE(m_run->result(), "nothing was sent");
    }

    void leadsTheKeyboardFromTopToBottom()
    {
        open({Camera});
        // The starting point is not in the list: the first Tab leads from here to oClearTimeEdt.
        widget("oSupTimeEdt")->setFocus();
        QStringList visited;
        for (int stop = 0; stop < 9; ++stop) {
            QTest::keyClick(dialog()->focusWidget(), Qt::Key_Tab);
            visited << dialog()->focusWidget()->objectName();
        }
        QCOMPARE(visited.join(' '),
                 "oClearTimeEdt oMotionFrame oDetModeCbo oAddAreaBtn oArea1Btn oArea1DeleteBtn "
                 "oAdvSlider oSliderEdt oCopyBtn");
    }

    void paintsTheLatestActivity()
    {
        CActivityPaintWgt graph;
        graph.resize(310, 50);
        // Adds 301 samples, of which the last one alone carries the flag that turns a bar red.
        for (int sample = 0; sample <= 300; ++sample)
            graph.addActivity(40, 20, sample == 300, false);
        const QImage picture = graph.grab().toImage();
        QCOMPARE(picture.pixelColor(300, 30), QColor(255, 0, 0));
        QCOMPARE(picture.pixelColor(1, 30), QColor(128, 128, 128));
        // An activity of 40 in a height of 50 gives a bar of 20 pixels whose top row is y 30. Row
        // 29 is therefore background, and column 0 shows the same colour because no bar stands
        // there.
        QCOMPARE(picture.pixelColor(0, 30), picture.pixelColor(300, 29));
        QCOMPARE(picture.pixelColor(305, 10), QColor(Qt::black));
    }

private:
    QWidget* page() const { return child<QWidget>(dialog(), "CAdvMotionDetWgt"); }
    QWidget* widget(const char* name) const { return child<QWidget>(page(), name); }
    QWidget* video() const { return widget("oLivePlayWgt"); }
    QTabBar* tabs() const { return child<QTabBar>(page(), "oMotionFrame"); }
    QTableView* table() const { return child<QTableView>(page(), "oPlanTableView"); }

    void showTab(int tab)
    {
        clickOn(tabs(), tabs()->tabRect(tab).center());
        // Delivers pending layout requests now. Otherwise the positions used by the next click
        // could still be those from before the change.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
    }

    void open(const QStringList& addresses, int tab = 0)
    {
        m_run->open(addresses)->slotMotionBtnClicked();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
        showTab(tab);
    }

    void reopen(const QString& address, int tab = 0)
    {
        // A failed QVERIFY leaves this helper but not the test that called it, which then goes on
        // without a reopened page.
        QVERIFY(m_run->leavesNothingOpen());
        open({address}, tab);
    }

    QString press(const char* button)
    {
        clickOn(widget(button));
        return m_run->result();
    }

    void dragCells(int day, int from, int to)
    {
        const QRect bar = table()->visualRect(table()->model()->index(day, 1));
        const auto middleOf = [&bar](int cell) {
            // Half a cell is 1/192 of the bar, so cell 0 has its middle at 1/192 and cell 95 at
            // 191/192. Numbers outside 0 to 95 give points beyond the bar.
            return bar.topLeft() + QPoint((2 * cell + 1) * bar.width() / 192, 10);
        };
        dragOver(table()->viewport(), middleOf(from), middleOf(to));
    }

    /// Opens the period editor. It is closed afterwards if the work has not done that.
    void edit(const std::function<void(QWidget*)>& work)
    {
        // Has to be queued before the click, which does not return while the editor is open; the
        // timer fires in the editor's own event loop.
        QTimer::singleShot(0, this, [this, work] {
            auto* editor = child<CPlanEditDlg>(page());
            work(editor);
            editor->close();
        });
        clickOn(widget("oEditBtn"));
    }

    static void typeTime(QWidget* editor, const char* name, const char* time)
    {
        auto* field = child<QTimeEdit>(editor, name);
        // Typing goes to the current section, so a time has to begin at the hours.
        field->setSelectedSection(QTimeEdit::HourSection);
        QTest::keyClicks(field, time);
    }

    QString boxes() const
    {
        QStringList texts;
        for (const QCheckBox* box : page()->findChildren<QCheckBox*>())
            texts << (box->isChecked() ? "+" : "") + box->text();
        return texts.join(' ');
    }
};

QTEST_MAIN(MotionPages)
#include "MotionPages.moc"
