/*
 * Works the scene controls of the image page by mouse and keyboard and compares what the device
 * then holds with what it should hold. Run opens the page on a channel, and Schedule puts it into
 * the mode with several scenes, where the scenes are rows of a table. Edits in a row stay in the
 * page until the switch is clicked, which checks the rows and then sends them. takeSaves() reports
 * the commands sent since it was last asked, so a test calls it before a step whose saves it wants
 * to see alone.
 */
#include "ImagePageRun.h"
#include "channelsettings/CCustomTimeEdt.h"
#include "channelsettings/CQTableRowData.h"
#include "device/RecordText.h"
#include "widgets/ScrollBar.h"

#include <QCheckBox>
#include <QHeaderView>
#include <QRadioButton>
#include <QTableWidget>

namespace
{

using Column = CQTableRowData;
using Run = ImagePageRun;

/// A camera that switches scenes by illumination and elevation too.
struct Schedule : ImagePageRun {
    Schedule() : ImagePageRun("192.168.61.17", 1) { choose((*this)["oSceModeCbo"], "Multiple Scenes"); }

    // A cell can hold two widgets of one class. For a range, which = 0 is its start and 1 its end,
    // in the order in which findChildren() meets them.
    template <class Widget>
    Widget* in(int row, int column, int which = 0) const
    {
        return table->cellWidget(row, column)->findChildren<Widget*>().at(which);
    }

    /// One sign for each row: "x" where its button of that column is checked.
    QString marks(int column) const
    {
        QString signs;
        for (int row = 0; row < table->rowCount(); ++row)
            signs += in<QAbstractButton>(row, column)->isChecked() ? 'x' : '-';
        return signs;
    }

    // Returns the messages raised by the click. An empty list means that the page took the click
    // without complaint.
    QStringList clickSwitch()
    {
        return messagesDuring([this] { press((*this)["oSwitchCbx"]); });
    }

    // Reads the row back from the device, so an edit that is still waiting in the page does not
    // show here.
    KAVRIX_SCENE_TEMPLATE_S stored(int row) const { return onDevice().scenes.allTemplates.templates[row]; }

    // Initialised after the base class, so the page already exists, and before the constructor
    // body picks the mode. The tests keep using this pointer after load().
    QTableWidget* const table = child<QTableWidget>(&page);
};

} // namespace

class ImageScenesTest : public QObject
{
    Q_OBJECT

private slots:
    void aSingleSceneIsReplacedAfterAQuestion()
    {
        Run run("192.168.61.11", 1);
        // Picks a scene, presses the given button in the box that comes up, and returns what the
        // list shows afterwards. After a cancel that must be the former scene again.
        const auto pick = [&](const char* scene, const char* button) {
            answerDuring([&] { Run::choose(run["oChooseSceCbo"], scene); },
                         [&](QWidget* box) { click(box, button); });
            return child<QComboBox>(&run.page, "oChooseSceCbo")->currentText();
        };
        QCOMPARE(pick("Face", "oCancelBtn"), "Indoor");
        QCOMPARE(run.takeSaves(), "");

        // Copied before the change, so that the comparison covers all templates: only the type and
        // name of the first may differ.
        KAVRIX_SCENE_TEMPLATES_S wanted = run.onDevice().scenes.allTemplates;
        wanted.templates[0].sceneType = 4;
        setRecordText(wanted.templates[0].name, "Starlight");
        QCOMPARE(pick("Starlight", "oOkBtn"), "Starlight");
        QCOMPARE(run.takeSaves(), "scenes 10");
        QCOMPARE(differences(run.onDevice().scenes.allTemplates, wanted), QList<int>());
        QCOMPARE(pick("Face", "oCancelBtn"), "Starlight");

        // With two entries in the device list the same choice sends 6 and 8 after the 10.
        run.page.setDevList({run.channel, run.channel});
        pick("Face", "oOkBtn");
        QCOMPARE(run.takeSaves(), "scenes 10,6,8");
    }

    void editsReachTheDeviceWithTheSwitch()
    {
        Schedule run;
        KAVRIX_SCENE_TEMPLATES_S wanted = run.onDevice().scenes.allTemplates;
        Run::choose(run.in<QComboBox>(1, Column::Scene), "WDR");
        Run::focus(run.in<QTimeEdit>(1, Column::Schedule));
        // Typed digits go to the selected section, so the hour has to be selected before a whole
        // time is typed.
        run.in<QTimeEdit>(1, Column::Schedule)->setSelectedSection(QTimeEdit::HourSection);
        QTest::keyClicks(run.in<QTimeEdit>(1, Column::Schedule), "07:30:00");
        // The leading zero of 0305 drops out and the 5 is not taken, as 305 would be too high,
        // which leaves 30. Tab then goes to the end of the same range.
        Run::type(run.in<QLineEdit>(1, Column::Illumination), "0305", Qt::Key_Tab);
        QCOMPARE(run.in<QLineEdit>(1, Column::Illumination)->text(), "30");
        QVERIFY(run.in<QLineEdit>(1, Column::Illumination, 1)->hasFocus());
        // An emptied range end is stored as 0, see elevationEnd below.
        Run::type(run.in<QLineEdit>(1, Column::Elevation, 1), "", Qt::Key_Tab);
        Run::press(run.in<QCheckBox>(4, Column::Check));
        // Four edits and an unticked row have sent nothing so far.
        QCOMPARE(run.takeSaves(), "");

        QCOMPARE(run.clickSwitch(), QStringList());
        QCOMPARE(run.takeSaves(), "scenes 7,8");
        wanted.templates[1].sceneType = 8;
        setRecordText(wanted.templates[1].name, "WDR");
        setRecordText(wanted.templates[1].startTime, "07:30:00");
        wanted.templates[1].illuminationStart = 30;
        wanted.templates[1].elevationEnd = 0;
        wanted.templates[4].enabled = 0;
        QCOMPARE(differences(run.onDevice().scenes.allTemplates, wanted), QList<int>());

        // The first pass looks at the page right after the click, the second after a load, so the
        // lock must also follow from what the device reports. One more load runs before the loop
        // ends.
        for (int loads = 0; loads < 2; ++loads, run.load()) {
            for (const char* name :
                 {"oEnhanceGbx", "oExposureGbx", "oSmartlightGbx", "oWhitebalanceGbx", "oTableWidget"})
                QVERIFY2(!run[name]->isEnabled(), name);
        }
        // Switching off sends 8 without 7, as the rows need not be written again, and unlocks the
        // groups.
        run.clickSwitch();
        QCOMPARE(run.takeSaves(), "scenes 8");
        QCOMPARE(run.onDevice().scenes.autoSwitch.value, 0);
        QVERIFY(run["oEnhanceGbx"]->isEnabled());

        run.page.setDevList({run.channel, run.channel});
        run.clickSwitch();
        QCOMPARE(run.takeSaves(), "scenes 7,8,9");
    }

    void rangesTakeNoNumberAboveTheirLimit()
    {
        Schedule run;
        // A digit that would pass the limit is dropped, not the whole number: 999 becomes 99, and
        // 95 becomes 9 for the elevation.
        Run::type(run.in<QLineEdit>(1, Column::Illumination, 1), "999", Qt::Key_Tab);
        Run::type(run.in<QLineEdit>(1, Column::Elevation, 1), "95", Qt::Key_Tab);
        run.clickSwitch();
        QCOMPARE(run.stored(1).illuminationEnd, 99u);
        QCOMPARE(run.stored(1).elevationEnd, 9u);
    }

    // The rows also fix the order of the checks. Every range ends at 30: the first row has a bad
    // illumination of 40 too, yet the time is reported; with 31 and 31 the illumination comes
    // before the elevation. A start of 30 equals the end and passes.
    void aFaultyRowIsRefused_data()
    {
        QTest::addColumn<QByteArray>("end");
        QTest::addColumn<int>("illumination");
        QTest::addColumn<int>("elevation");
        QTest::addColumn<QString>("message");
        QTest::newRow("no time at all") << QByteArray("09:00:00") << 40 << 0 << "Invalid time setting";
        QTest::newRow("past midnight") << QByteArray("06:00:00") << 0 << 0 << "Invalid time setting";
        QTest::newRow("illumination") << QByteArray("10:00:00") << 31 << 31 << "Invalid lighting setting";
        QTest::newRow("elevation") << QByteArray("10:00:00") << 30 << 31
                                   << "Invalid setting for PTZ elevation";
    }

    void aFaultyRowIsRefused()
    {
        QFETCH(QByteArray, end);
        QFETCH(int, illumination);
        QFETCH(int, elevation);
        QFETCH(QString, message);
        Schedule run;
        // The fault is put into the record that the page loads, so it is there without any edit.
        run.load([&](ImageConfig& config) {
            KAVRIX_SCENE_TEMPLATE_S& scene = config.scenes.allTemplates.templates[2];
            setRecordText(scene.endTime, end);
            scene.illuminationStart = uint32_t(illumination);
            scene.elevationStart = uint32_t(elevation);
            scene.illuminationEnd = scene.elevationEnd = 30;
        });
        // Two ways to put the faulty row to use, the switch and its own radio button, must both be
        // refused with the same message. C++ leaves open which side of the + runs first, so the
        // checks below just count.
        const QStringList messages = run.clickSwitch() + messagesDuring([&] {
                                         Run::press(run.in<QRadioButton>(2, Column::Operation));
                                     });
        QCOMPARE(messages.size(), 2);
        QCOMPARE(messages.filter("Message: " + message).size(), 2);
        QVERIFY(!child<QCheckBox>(&run.page, "oSwitchCbx")->isChecked());
        QCOMPARE(run.marks(Column::Operation), "x----");
        QCOMPARE(run.takeSaves(), "");

        // Without its tick the row is no longer checked, and the same click on the switch goes
        // through.
        Run::press(run.in<QCheckBox>(2, Column::Check));
        QCOMPARE(run.clickSwitch(), QStringList());
        QCOMPARE(run.takeSaves(), "scenes 7,8");
    }

    void theRowInUseIsNotEdited()
    {
        Schedule run;
        // Row 0 is already in use, so pressing its button again sends nothing.
        Run::press(run.in<QRadioButton>(0, Column::Operation));
        QCOMPARE(run.marks(Column::Operation), "x----");
        QCOMPARE(run.takeSaves(), "");
        Run::press(run.in<QRadioButton>(3, Column::Operation));
        QCOMPARE(run.takeSaves(), "scenes 9");
        QCOMPARE(run.onDevice().scenes.defaultScene.value, 3);
        QCOMPARE(run.marks(Column::Operation), "---x-");
        // The lock moves with the choice: row 0 can be edited again and row 3 no longer.
        QVERIFY(run.in<QTimeEdit>(0, Column::Schedule)->isEnabled());
        QVERIFY(!run.in<QTimeEdit>(3, Column::Schedule)->isEnabled());

        // The header unticks the rows if all are ticked and otherwise ticks them all. The row in
        // use keeps its tick, hence "---x-" and not five dashes.
        const auto clickHeader = [&] { Run::press(run.table->horizontalHeader()->viewport()); };
        clickHeader();
        QCOMPARE(run.marks(Column::Check), "---x-");
        // A press on the number cell ticks the row as well. Now two of five are ticked, so the
        // next header click fills up the rest.
        Run::press(run.table->cellWidget(1, Column::Number));
        QCOMPARE(run.marks(Column::Check), "-x-x-");
        clickHeader();
        QCOMPARE(run.marks(Column::Check), "xxxxx");
        run.clickSwitch();
        QCOMPARE(run.takeSaves(), "scenes 7,8");
    }

    void aScheduleWithoutRowsStaysOff()
    {
        Schedule run;
        run.load([](ImageConfig& config) {
            for (KAVRIX_SCENE_TEMPLATE_S& scene : config.scenes.allTemplates.templates)
                scene.enabled = 0;
            // The rows are 0 to 4, so 5 matches none of them and no button is marked.
            config.scenes.defaultScene.value = config.scenes.current.value = 5;
        });
        QCOMPARE(run.marks(Column::Operation), "-----");
        run.clickSwitch();
        QVERIFY(!child<QCheckBox>(&run.page, "oSwitchCbx")->isChecked());
        QCOMPARE(run.takeSaves(), "");
    }

    void namesOfScenes()
    {
        Schedule run;
        // 42 characters of three bytes make 126 bytes in UTF-8, just below the 127 at which the
        // long name further down is cut.
        const QString longName(42, QChar(0x95E8));
        run.load([&](ImageConfig& config) {
            config.scenes.allTemplates.templates[3].sceneType = 11; // not on offer
            config.scenes.allTemplates.templates[4].sceneType = 0;
            setRecordText(config.scenes.allTemplates.templates[4].name, longName);
        });
        // Custom empties the box. Row 0 is left empty, and its stored name stays "Indoor" with
        // type 0.
        Run::choose(run.in<QComboBox>(0, Column::Scene), "Custom");
        QCOMPARE(run.in<QComboBox>(0, Column::Scene)->currentText(), "");
        Run::choose(run.in<QComboBox>(1, Column::Scene), "Custom");
        Run::type(run.in<QComboBox>(1, Column::Scene), "Co", Qt::Key_Tab);
        Run::choose(run.in<QComboBox>(2, Column::Scene), "Custom");
        Run::type(run.in<QComboBox>(2, Column::Scene), QString(130, 'a'), Qt::Key_Tab);
        run.clickSwitch();

        // One pair of type and name for each row. The type 11 that the list doesn't offer must
        // survive the save, and 130 letters end as 127.
        const std::pair<uint32_t, QString> wanted[] = {
            {0, "Indoor"}, {0, "Co"}, {0, QString(127, 'a')}, {11, "Starlight"}, {0, longName}};
        for (int row = 0; row < 5; ++row) {
            QCOMPARE(run.stored(row).sceneType, wanted[row].first);
            QCOMPARE(recordText(run.stored(row).name), wanted[row].second);
        }
    }

    void theTimeFollowsThePicker()
    {
        Schedule run;
        auto* edit = run.in<CCustomTimeEdt>(1, Column::Schedule);
        auto* picker = child<CTimeSelect>(edit);
        const auto scrollMinutes = [&](const char* button) {
            QTest::mouseClick(child<QWidget>(edit, "oSceneTimeBtn"), Qt::LeftButton);
            QVERIFY(picker->isVisible());
            // One notch of the wheel moves the minutes on by one, and the edit follows at once,
            // before a button is pressed. QTRY_COMPARE lets events run until it does.
            QWheelEvent wheel({5, 5}, {}, {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
            QApplication::sendEvent(child<ScrollBar>(picker, "pWidgetMin"), &wheel);
            QTRY_COMPARE(edit->text(), "06:01:00");
            QTest::mouseClick(child<QWidget>(picker, button), Qt::LeftButton);
            QVERIFY(!picker->isVisible());
        };
        // Cancel has to come first: it puts 06:00 back, and the second round needs that start to
        // reach 06:01 again.
        scrollMinutes("oCancelBtn");
        QCOMPARE(edit->text(), "06:00:00");
        scrollMinutes("oOkBtn");
        QCOMPARE(edit->text(), "06:01:00");
    }

    void scenesThatWereNotReadLockNothing()
    {
        Schedule run;
        // The switch is turned on first, since that locks the groups. Once scenes are unsupported,
        // the lock must not remain.
        run.clickSwitch();
        // Drops the saves of the switch, so the last check speaks for the loads alone.
        run.takeSaves();
        run.page.setSceneSupported(false);
        run.load();
        QVERIFY(!run["oSceModeCbo"]->isEnabled() && !run["oChooseSceCbo"]->isEnabled());
        QVERIFY(!run.table->isVisible() && !run["oSwitchCbx"]->isVisible());
        QVERIFY(run["oEnhanceGbx"]->isEnabled());

        run.page.setSceneSupported(true);
        run.load();
        QVERIFY(run["oSceModeCbo"]->isEnabled() && run.table->isVisible());
        QCOMPARE(run.takeSaves(), "");
    }
};

QTEST_MAIN(ImageScenesTest)
#include "ImageScenes.moc"
