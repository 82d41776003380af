/*
 * Drives the image settings page with key presses and mouse clicks and checks what reaches the
 * simulated channel. Every test builds its own ImagePageRun, works on controls found by object
 * name, and then compares the names of the saved groups from takeSaves with the records read back
 * by onDevice. Because takeSaves also empties its list, each comparison covers just what happened
 * since the previous one, and a test drains the list before the part it wants to judge.
 */
#include "ImagePageRun.h"
#include "video/CVideoWidget.h"

#include <QCheckBox>
#include <QSlider>
#include <QWindow>

namespace
{

constexpr auto Camera = "192.168.61.11";
constexpr auto Recorder = "192.168.61.31";
using Run = ImagePageRun;

} // namespace

class ImagePageTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test calls this first and then runs the test of the same name once per row. The rows
    // differ in the access, because some expected numbers below depend on it.
    void eachControlChangesItsOwnMember_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<int>("channel");
        QTest::addColumn<bool>("lapi");
        QTest::newRow("camera") << Camera << 1 << false;
        QTest::newRow("recorder channel over records") << Recorder << 5 << false;
        QTest::newRow("recorder channel over LAPI") << Recorder << 3 << true;
    }

    void eachControlChangesItsOwnMember()
    {
        QFETCH(QString, address);
        QFETCH(int, channel);
        QFETCH(bool, lapi);
        // The LAPI row uses access type 2, the others type 0.
        Run run(address, channel, {lapi ? 2 : 0, lapi});
        // Filling the page must not count as a change by the user. An unexpected save would also
        // be taken for that of the first step.
        QCOMPARE(run.takeSaves(), "");
        // The expectation starts as the channel's own state and gathers one change per step, so a
        // control that also disturbs another member is caught at once.
        ImageConfig wanted = run.onDevice();
        // Types the text, picks it, or clicks where there is none; then compares the whole channel.
        const auto step = [&](const char* name, const QString& text, const char* saved, int32_t& member,
                              int value) {
            QWidget* control = run[name];
            if (text.isEmpty())
                Run::press(control);
            else if (qobject_cast<QComboBox*>(control))
                Run::choose(control, text);
            else
                Run::type(control, text);
            // The reference points into wanted, so this updates the expectation before the whole
            // records are compared.
            member = value;
            // A save may come some time after the input, as it does for the rotation, so the step
            // waits for it.
            QTRY_VERIFY2(run.hasSaves(), name);
            // Both sides carry the name of the control, so that a failure tells which step it
            // belongs to.
            QCOMPARE(name + (": " + run.takeSaves()), name + QString(": ") + saved);
            const ImageConfig held = run.onDevice();
            QVERIFY2(differences(held.enhancement, wanted.enhancement).isEmpty(), name);
            QVERIFY2(differences(held.exposure, wanted.exposure).isEmpty(), name);
            QVERIFY2(differences(held.lamp, wanted.lamp).isEmpty(), name);
            QVERIFY2(differences(held.whiteBalance, wanted.whiteBalance).isEmpty(), name);
        };
        KAVRIX_IMAGE_ENHANCE_S& picture = wanted.enhancement;
        // The typed 999 lies beyond the range and is expected to arrive as the upper end, 255.
        step("oBrightnessSlider", "999", "enhancement", picture.brightness, 255);
        step("oSaturationSlider", "11", "enhancement", picture.saturation, 11);
        step("oContrastSlider", "12", "enhancement", picture.contrast, 12);
        step("oSharpnessSlider", "13", "enhancement", picture.sharpness, 13);
        step("oDenoise2DSlider", "14", "enhancement", picture.noiseReduce2D, 14);
        step("oDenoise3DSlider", "15", "enhancement", picture.noiseReduce3D, 15);
        step("oMirrorCombo", "90° Clockwise", "enhancement", picture.imageRotation, 4);

        KAVRIX_IMAGE_EXPOSURE_S& exposure = wanted.exposure;
        // The lower end is held too: -999 becomes -100.
        step("oExpoCompensSlider", "-999", "exposure", exposure.compensationLevel, -100);
        // One click is expected to leave 1 in the record without LAPI and 0 with it.
        step("oSlowshterOnBtn", "", "exposure", exposure.isEnableSlowShutter, !lapi);
        // The same entry stands for different numbers: 1/6 is written as 12 over LAPI and as 6
        // otherwise.
        step("oSlowestshutterCbo", "1/6", "exposure", exposure.slowestShutter, lapi ? 12 : 6);
        step("oSensitivityCbo", "High", "exposure", exposure.dayNightSensitivity, 9);
        step("oSwitchtimeEdit", "1000", "exposure", exposure.dayNightTime, 100);
        step("oDandNmodeCbo", "Night-monochrome", "exposure", exposure.dayNightMode, 2);
        // Comes before the level, whose slider has to be usable when the next step types into it.
        // There 0 is raised to 1, the lowest level.
        step("oWidedynamicCbo", "On", "exposure", exposure.wideDynamicMode, 1);
        step("oWidedynamicSlider", "0", "exposure", exposure.wideDynamicLevel, 1);
        // Manual mode makes both the shutter and the gain usable, so it must be chosen before the
        // next two steps.
        step("oExpomodeCbo", "Manual", "exposure", exposure.mode, 7);
        step("oShuttertimeCbo", "1/250", "exposure", exposure.shutter, 250);
        step("oGainEdit", "101", "exposure", exposure.gain, 100);
        // The two ends of the shutter range belong to Custom mode. Both may hold the same value,
        // here 500.
        step("oExpomodeCbo", "Custom", "exposure", exposure.mode, 1);
        step("oMinShutterCbo", "1/500", "exposure", exposure.minShutter, 500);
        step("oMaxShutterCbo", "1/500", "exposure", exposure.maxShutter, 500);

        KAVRIX_IMAGE_LAMP_S& lamp = wanted.lamp;
        step("oLampOpenBtn", "", "lamp", lamp.enabled, 1);
        step("oIrCtrlCombo", "Manual", "lamp", lamp.mode, 3);
        // The middle and far levels are offered only without LAPI; typing into a hidden box would
        // fail in Run::type.
        if (!lapi) {
            step("oMidIrLevelEdit", "7", "lamp", lamp.middleLevel, 7);
            step("oFarIrLevelEdit", "8", "lamp", lamp.farLevel, 8);
        }
        QVERIFY(run["oFarIrLevelEdit"]->isVisible() != lapi);
        // A step changes one member of the expectation, but this choice changes two, so the second
        // is set by hand beforehand.
        lamp.mode = 0; // another type begins with its first mode
        step("oLightingTypeCbo", "White Light", "lamp", lamp.type, 1);
        step("oIrCtrlCombo", "Manual-Always On", "lamp", lamp.mode, 7);
        // The upper limit depends on the access: 9999 is cut to 10 over LAPI and to 1000
        // otherwise.
        step("oNearIrLevelEdit", "9999", "lamp", lamp.nearLevel, lapi ? 10 : 1000);

        // The offsets can be used only in a fine tune mode, which is why the mode is chosen before
        // them.
        QVERIFY(!run["oRedOffsetSlider"]->isEnabled());
        step("oWhiteModeCombo", "Night Fine Tune", "white", wanted.whiteBalance.mode, 5);
        step("oRedOffsetSlider", "-127", "white", wanted.whiteBalance.redOffset, -127);
        step("oBlueOffsetSlider", "64", "white", wanted.whiteBalance.blueOffset, 64);
    }

    void controlsFollowTheExposureMode()
    {
        Run run(Camera, 1);
        // The level slider needs wide dynamic to be on; otherwise the word "level" could not turn
        // up in any mode.
        Run::choose(run["oWidedynamicCbo"], "On");
        // Each mode is paired with the words of the controls that should be usable in it. The
        // words must stand in the order of the controls table, since the result is joined in that
        // order: Manual gives "shutter gain slow".
        const std::pair<const char*, const char*> modes[] = {
            {"Custom", "ranges slow compensation level"},
            {"Automatic", "slow compensation level"},
            {"Shutter Priority", "shutter slow compensation level"},
            {"Iris Priority", "compensation"},
            {"Gain Priority", "slow compensation"},
            {"Indoor 60Hz", "slow compensation level"},
            {"Manual", "shutter gain slow"},
            {"Low Motion Blur", "shutter slow compensation level"},
        };
        // One control stands for each word; the maximum gain, for example, stands for the ranges.
        const std::pair<const char*, const char*> controls[] = {
            {"oMaxGainEdit", "ranges"},
            {"oShuttertimeCbo", "shutter"},
            {"oGainEdit", "gain"},
            {"oSlowshterOnBtn", "slow"},
            {"oExpoCompensSlider", "compensation"},
            {"oWidedynamicSlider", "level"},
        };
        for (const auto& [mode, wanted] : modes) {
            Run::choose(run["oExpomodeCbo"], mode);
            // The first round looks at the page after the user's choice, the second after the page
            // has been filled again from the channel. Both ways must lead to the same usable
            // controls.
            for (int loads = 0; loads < 2; ++loads, run.load()) {
                QStringList usable;
                for (const auto& [name, word] : controls) {
                    if (run[name]->isVisible() && run[name]->isEnabled())
                        usable << word;
                }
                QCOMPARE(usable.join(' '), wanted);
            }
        }
    }

    void crossedRangesAreCorrected()
    {
        Run run(Camera, 1);
        Run::choose(run["oExpomodeCbo"], "Custom");
        Run::choose(run["oMaxShutterCbo"], "1/100");
        run.takeSaves();
        // The shutter values are denominators. With the slowest at 1/100, a fastest of 1/50 would
        // be slower still, so the page warns and puts 100 in place of 50.
        QCOMPARE(messagesDuring([&] { Run::choose(run["oMinShutterCbo"], "1/50"); }),
                 QStringList("Message: Slowest shutter must be slower than fastest shutter."));
        QCOMPARE(run.takeSaves(), "exposure");
        QCOMPARE(run.onDevice().exposure.minShutter, 100);

        // The range of the gain is complete when the user has left both boxes.
        const auto gain = [&] {
            const KAVRIX_IMAGE_EXPOSURE_S held = run.onDevice().exposure;
            return QStringLiteral("%1~%2").arg(held.minGain).arg(held.maxGain);
        };
        // This Tab only moves from the minimum to the maximum box, so the range is not finished
        // and nothing may be saved yet.
        Run::type(run["oMinGainEdit"], "60", Qt::Key_Tab);
        QVERIFY(run["oMaxGainEdit"]->hasFocus());
        QCOMPARE(run.takeSaves(), "");
        QTest::keyClick(run["oMaxGainEdit"], Qt::Key_Tab);
        QCOMPARE(run.takeSaves(), "exposure");
        QCOMPARE(gain(), "60~100");
        // Leaving the maximum box ends the range at once. A maximum of 40 is below the minimum of
        // 60, so the minimum gives way and the range becomes 40~40.
        QCOMPARE(messagesDuring([&] { Run::type(run["oMaxGainEdit"], "40", Qt::Key_Tab); }),
                 QStringList("Message: Min. gain must be less than Max. gain."));
        QCOMPARE(child<QLineEdit>(&run.page, "oMinGainEdit")->text(), "40");
        QCOMPARE(run.takeSaves(), "exposure");
        QCOMPARE(gain(), "40~40");
        // Return saves while the focus is still in the box. The Tab that follows leaves the range
        // without a further change and must not save it again.
        Run::type(run["oMaxGainEdit"], "70", Qt::Key_Return);
        QVERIFY(run.takeSaves().startsWith("exposure"));
        QCOMPARE(gain(), "40~70");
        QTest::keyClick(run["oMaxGainEdit"], Qt::Key_Tab);
        QCOMPARE(run.takeSaves(), "");
        // A box that is left empty takes its value back.
        for (const Qt::Key end : {Qt::Key_Tab, Qt::Key_Return}) {
            Run::type(run["oMaxGainEdit"], "", end);
            // Moving another exposure control makes the page send the whole group, which shows
            // what it took from the empty gain box.
            QTest::keyClick(child<QWidget>(run["oExpoCompensSlider"], "oAdvSlider"), Qt::Key_Right);
            QVERIFY(run.takeSaves().startsWith("exposure"));
            QCOMPARE(gain(), "40~70");
        }

        Run::type(run["oSwitchtimeEdit"], "9");
        QCOMPARE(run.takeSaves(), "exposure");
        // The same number typed again is no change, even though the box was emptied on the way.
        Run::type(run["oSwitchtimeEdit"], "9");
        QCOMPARE(run.takeSaves(), "");
    }

    /// Of the two ends only one is changed, again and again; the other is passed on the way.
    void eachChangeOfAGainRangeIsCheckedAndSent()
    {
        Run run(Camera, 1);
        Run::choose(run["oExpomodeCbo"], "Custom");
        run.takeSaves();
        // Gives the saves, the range on the device and the number of messages in one string. The
        // count of tabs includes the one sent by Run::type: leaving the range takes two from the
        // minimum box and one from the maximum box.
        const auto enter = [&](const char* edit, const QString& gain, int tabs) {
            Run::type(run[edit], gain, Qt::Key_Tab);
            const QStringList messages = messagesDuring([&] {
                // The focus has moved on by now, so the key goes to whichever widget holds it.
                for (; tabs > 1; --tabs)
                    QTest::keyClick(run.page.focusWidget(), Qt::Key_Tab);
            });
            const KAVRIX_IMAGE_EXPOSURE_S held = run.onDevice().exposure;
            return QStringLiteral("%1 %2~%3 %4")
                .arg(run.takeSaves())
                .arg(held.minGain)
                .arg(held.maxGain)
                .arg(messages.size());
        };
        QCOMPARE(enter("oMaxGainEdit", "50", 1), "exposure 0~50 0");
        for (const char* gain : {"20", "30", "40"})
            QCOMPARE(enter("oMinGainEdit", gain, 2), QStringLiteral("exposure %1~50 0").arg(gain));
        // A minimum above the maximum is lowered to it: 80 over 50 gives 50~50 and one message.
        QCOMPARE(enter("oMinGainEdit", "80", 2), "exposure 50~50 1");
        // The device already holds 50~50 and ends with the same range, yet the entry is still
        // reported, corrected and saved.
        QCOMPARE(enter("oMinGainEdit", "999", 2), "exposure 50~50 1");
    }

    /// The user looks the number up in another window before typing it.
    void anEmptyEndOfAGainRangeWaitsForTheUser()
    {
        Run run(Camera, 1);
        Run::choose(run["oExpomodeCbo"], "Custom");
        Run::type(run["oMaxGainEdit"], "50");
        run.takeSaves();
        // End is a key that does not finish the edit, so the box stays empty and keeps the focus.
        Run::type(run["oMaxGainEdit"], "", Qt::Key_End);
        QWidget other;
        other.show();
        other.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&other));
        // Losing the focus to another window is not the end of the entry; it must not save
        // anything.
        QCOMPARE(run.takeSaves(), "");
        run.page.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&run.page));
        // The digits are typed without clearing the box first, so it must still be empty and hold
        // the focus.
        QTest::keyClicks(run.page.focusWidget(), "40");
        QTest::keyClick(run.page.focusWidget(), Qt::Key_Tab);
        QCOMPARE(run.takeSaves(), "exposure");
        QCOMPARE(run.onDevice().exposure.maxGain, 40);
    }

    void numbersLeftEmptyKeepTheirValues()
    {
        Run run(Camera, 1);
        // Known values are loaded so that a 0 taken from an empty box would show. Lamp mode 3 is
        // Manual, in which the level boxes can be typed into.
        run.load([](ImageConfig& config) {
            config.exposure.dayNightTime = 60;
            config.lamp.mode = 3;
            config.lamp.middleLevel = 500;
            config.lamp.farLevel = 600;
        });
        for (const char* edit : {"oSwitchtimeEdit", "oMidIrLevelEdit", "oFarIrLevelEdit"})
            Run::type(run[edit], "", Qt::Key_Tab);
        // Changing something else in each group makes the page collect all its members, including
        // the three that were left empty.
        Run::press(run["oSlowshterOnBtn"]);
        Run::press(run["oLampOpenBtn"]);
        // One save per group: the emptied boxes have added none of their own.
        QCOMPARE(run.takeSaves(), "exposure lamp");
        QCOMPARE(run.onDevice().exposure.dayNightTime, 60);
        QCOMPARE(run.onDevice().lamp.middleLevel, 500);
        QCOMPARE(run.onDevice().lamp.farLevel, 600);
    }

    void valuesThatNoBoxOffersGoBackAsTheyCame()
    {
        Run run(Camera, 1);
        // Starts from real records, so that only the members set below hold values without an
        // entry. Exposure mode 1 is Custom, which has an entry and brings the shutter range into
        // use.
        ImageConfig odd = run.onDevice();
        odd.enhancement.imageRotation = 9;
        odd.exposure.mode = 1;
        odd.exposure.minShutter = 7000;
        odd.exposure.shutter = odd.exposure.slowestShutter = odd.exposure.dayNightMode =
            odd.exposure.wideDynamicMode = 7;
        odd.exposure.dayNightSensitivity = 2;
        odd.lamp.type = odd.lamp.mode = 3;
        odd.whiteBalance.mode = 42;
        run.load([&](ImageConfig& config) { config = odd; });

        // Starts as a copy, so members that the page does not write compare equal and the rest
        // must come back from the controls.
        ImageConfig back = odd;
        run.page.getEnhanceCfg(back.enhancement);
        run.page.getExposureCfg(back.exposure);
        run.page.getLampCfg(back.lamp);
        run.page.getWhiteBalanceCfg(back.whiteBalance);
        // The one exception: a sensitivity of 2 is expected back as 1.
        odd.exposure.dayNightSensitivity = 1;
        QCOMPARE(differences(back, odd), QList<int>());
        // The fastest shutter is judged by the device's value, not as 0.
        QCOMPARE(messagesDuring([&] { Run::choose(run["oMaxShutterCbo"], "1/50"); }), QStringList());
    }

    void aGroupThatWasNotReadSendsNothing()
    {
        Run run(Recorder, 3, {2, true});
        run.load([](ImageConfig& config) { config.exposureRead = config.whiteBalanceRead = false; });
        // Enabling the page as a whole must not open the groups whose records were not read.
        run.page.setPageEnabled(true);
        QVERIFY(!run["oExpomodeCbo"]->isEnabled());
        QVERIFY(!run["oWhiteModeCombo"]->isEnabled());
        Run::type(run["oContrastSlider"], "9", Qt::Key_Return);
        QCOMPARE(run.takeSaves(), "enhancement");

        run.load();
        QVERIFY(run["oWhiteModeCombo"]->isEnabled());
        // Return on a focused box saves its group even though nothing was changed.
        Run::focus(run["oExpomodeCbo"]);
        QTest::keyClick(run["oExpomodeCbo"], Qt::Key_Return);
        QCOMPARE(run.takeSaves(), "exposure");

        // Disabling takes the focus from an edit that is half done.
        Run::type(run["oSwitchtimeEdit"], "44", Qt::Key_End);
        // The unfinished 44 must not be sent when the edit loses the focus here, nor by the Return
        // that follows.
        run.page.setPageEnabled(false);
        QTest::keyClick(&run.page, Qt::Key_Return);
        QCOMPARE(run.takeSaves(), "");
    }

    void returnSavesOnlyTheGroupInWhichItIsPressed()
    {
        Run run(Camera, 1);
        // Return both ends the edit and asks for a save; together they may give only one.
        Run::type(run["oBrightnessSlider"], "31", Qt::Key_Return);
        QCOMPARE(run.takeSaves(), "enhancement");
        Run::choose(run["oWhiteModeCombo"], "Fine Tune");
        QCOMPARE(run.takeSaves(), "white");
        Run::type(run["oRedOffsetSlider"], "12", Qt::Key_Return);
        QCOMPARE(run.takeSaves(), "white");
    }

    void rotationsAreSavedOnceAndOnlyForTheirChannel()
    {
        Run run(Camera, 1);
        // The two steps follow each other quickly and are expected as one save holding the last
        // value, 2.
        QTest::keyClick(run["oMirrorCombo"], Qt::Key_Down);
        QTest::keyClick(run["oMirrorCombo"], Qt::Key_Down);
        QTRY_VERIFY(run.hasSaves());
        QCOMPARE(run.onDevice().enhancement.imageRotation, 2);

        QTest::keyClick(run["oMirrorCombo"], Qt::Key_Down);
        // Stopping right after the third step must drop the save that is still waiting, since the
        // page may be given another channel next.
        run.page.stopPlay();
        // Gives a save that was not dropped the time to appear.
        QTest::qWait(150);
        // The list has not been emptied since the start, so the single entry is that of the first
        // two steps.
        QCOMPARE(run.takeSaves(), "enhancement");
    }

    void rowsFollowCapabilityAndAccess()
    {
        Run run(Recorder, 4, {1, false});
        const auto lampAndSlowShutter = [&] {
            // Adds two truth values, so the result is the number of visible rows, 0 to 2.
            return run["oSmartlightGbx"]->isVisible() + run["oSlowshterOnBtn"]->isVisible();
        };
        QCOMPARE(lampAndSlowShutter(), 0);
        // Type 0 leaves the rows as they were: hidden after type 1, still shown after type 2. The
        // order of the pairs therefore matters.
        for (const auto& [access, shown] : {std::pair(0, 0), {2, 2}, {0, 2}}) {
            run.page.setChnAccessType(access);
            run.load();
            QCOMPARE(lampAndSlowShutter(), shown);
        }
        // Without any capability these rows and groups disappear, while 3D noise reduction stays.
        run.load([](ImageConfig& config) { config.capability = {}; });
        for (const char* name : {"oMirrorCombo", "oSharpnessSlider", "oDenoise2DSlider", "oExposureGbx",
                                 "oSmartlightGbx", "oWhitebalanceGbx"})
            QVERIFY2(!run[name]->isVisible(), name);
        QVERIFY(run["oDenoise3DSlider"]->isVisible());
        QCOMPARE(run.takeSaves(), "");
    }

    void foldingAndScrollingChangeNothing()
    {
        Run run(Camera, 1);
        // Puts the focus elsewhere, so that the wheel meets controls the user has not entered.
        Run::focus(run["oSceModeCbo"]);
        for (QWidget* control :
             {run["oExpomodeCbo"], static_cast<QWidget*>(child<QSlider>(run["oContrastSlider"]))}) {
            // One notch downwards, which would normally move a box or slider by a step.
            QWheelEvent wheel({5, 5}, control->mapToGlobal({5, 5}), {}, {0, -120}, {}, {}, Qt::NoScrollPhase,
                              false);
            QApplication::sendEvent(control, &wheel);
        }
        // The check box folds the group: its frame stays visible while the controls in it are
        // hidden.
        Run::press(child<QCheckBox>(run["oExposureGbx"]));
        QVERIFY(run["oExposureGbx"]->isVisible() && !run["oExpomodeCbo"]->isVisible());
        Run::press(child<QCheckBox>(run["oExposureGbx"]));
        QVERIFY(run["oExpomodeCbo"]->isVisible());
        QCOMPARE(run.takeSaves(), "");
    }

    void thePictureKeepsItsPlaceThroughFullScreen()
    {
        Run run("192.168.61.16", 3);
        // The stream of channel 3 cannot be opened, so the start reports the error and the picture
        // stays hidden.
        QCOMPARE(messagesDuring([&] { QVERIFY(!run.page.startPlay(run.channel)); }),
                 QStringList("Error: Failed to open media stream!"));
        auto* video = child<CVideoWidget>(&run.page);
        QVERIFY(!video->isVisible());
        run.channel.m_lChannelId = 1;
        QVERIFY(run.page.startPlay(run.channel));
        QVERIFY(video->isVisible());
        // The picture must have this place before full screen and return to exactly the same one.
        const QRect place(24, 16, 320, 180);
        QTRY_COMPARE(video->windowHandle()->geometry(), place);

        QSignalSpy full(&run.page, &CAdvImageWgt::sigFullScreen);
        video->m_FullScreen_slot();
        QTRY_COMPARE(full.size(), 1);
        // One key press falls into full screen and one comes after it; between them they may leave
        // only one save.
        QTest::keyClick(child<QSlider>(run["oContrastSlider"]), Qt::Key_Right);
        video->m_RestoreScreen_slot();
        QTRY_COMPARE(video->windowHandle()->geometry(), place);
        QTest::keyClick(child<QSlider>(run["oContrastSlider"]), Qt::Key_Right);
        QCOMPARE(run.takeSaves(), "enhancement");
        QVERIFY(run.page.stopPlay());
        // Neither the failed start nor the full screen may leave a stream open.
        QCOMPARE(SiteControl::openStreams(), 0);
    }
};

// The test class is defined in a source file, so the generated moc code has to be included after
// it.
QTEST_MAIN(ImagePageTest)
#include "ImagePage.moc"
