/*
 * Drives the channel settings dialog through its widgets and checks what reaches a simulated site
 * of cameras, recorders, display controllers and door devices. A test opens the dialog for some
 * addresses, clicks, types or moves a slider, and waits for the banner text through m_run before
 * it reads records back or counts calls on SiteControl. Faults are injected just before the step
 * they are meant for, since some count the calls that follow. Most multi-device tests rest on one
 * idea: the first device is on show, and a save there is replayed on the others.
 */
#include "channelsettings/CChannelListDlg.h"
#include "channelsettings/CQTableRowData.h"
#include "support/ChannelDialogTest.h"
#include "support/ModalAnswers.h"
#include "support/Mouse.h"
#include "support/Typing.h"
#include "widgets/CSlider.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QSlider>
#include <QTableWidget>

namespace
{
const char* const Site = R"({"devices": [
    {"address": "10.64.0.1", "type": 2, "channels": 4}, {"address": "10.64.0.2", "type": 2, "channels": 4},
    {"address": "10.64.0.3", "type": 2, "channels": 4},
    {"address": "10.64.0.1", "port": 81, "mac": "060000000081", "type": 2, "channels": 4},
    {"address": "10.64.0.4", "type": 2, "channels": [{"status": 0}, {}, {}]},
    {"address": "10.64.0.5"},
    {"address": "10.65.0.1", "type": 101, "profile": "recorder", "channels": [
        {"lapi": true, "access": 2}, {"lapi": true, "access": 2}, {"lapi": true, "access": 1}, {"access": 2}]},
    {"address": "10.65.0.2", "type": 102, "profile": "recorder", "channels": 2},
    {"address": "10.65.0.3", "type": 102, "profile": "recorder", "channels": [{"status": 0}]},
    {"address": "10.66.0.1", "type": 301, "profile": "display", "channels": 3},
    {"address": "10.66.0.2", "type": 301, "profile": "display", "channels": 1},
    {"address": "10.66.0.3", "type": 301, "profile": "display", "channels": 3},
    {"address": "10.67.0.1", "type": 4, "profile": "door"}, {"address": "10.67.0.2", "type": 4, "profile": "door"},
    {"address": "10.67.0.3", "type": 6, "profile": "door"}]})";
// The order matters: the first is the camera on show, and the other two get its changes. With four
// channels each they make 12, so a copy from one channel has 11 targets.
const QStringList Cameras{"10.64.0.1", "10.64.0.2", "10.64.0.3"};
const char* const Recorder = "10.65.0.1";
// Faults and call counts are both keyed by this name, so a count of it covers writes of whatever
// command.
const char* const Set = "KAVRIX_SetDevConfig";

// Reads the device's own record and not the slider, so it proves that a value arrived. Channels
// count from 1 on cameras and from 0 on display controllers.
int brightness(const QString& address, int channel, int port = 80)
{
    return SiteControl::device(address, port)
        .record<KAVRIX_IMAGE_ENHANCE_S>(KAVRIX_GET_IMAGE_ENHANCE, channel)
        .brightness;
}
} // namespace

/// The dialog with its logins and an engine: what is shown when, and where saves and copies arrive.
class ChannelDialog : public ChannelDialogTest
{
    Q_OBJECT

private slots:
    // Qt Test calls this before each test function and again before each data row, so a row begins
    // with the site as described above.
    void init() { begin(Site); }
    void cleanup() { end(); }

    // The texts stand in the order in which offered() walks the frames: menu, channel row, bottom
    // buttons. Get Configuration and Restore Default belong to the Image page, and Save takes
    // their place on Encoding.
    void offersWhatTheDeviceHas_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<QString>("atFirst");
        QTest::addColumn<QString>("onEncoding");
        const QString camera = "Image, Encoding, Audio, Intelligent Server, ";
        const QString defaults = "Get Configuration, Restore Default";
        QTest::newRow("one channel") << "10.64.0.5" << camera + defaults << camera + "Save";
        QTest::newRow("several") << "10.64.0.1" << camera + "channels, Copy To, " + defaults
                                 << camera + "channels, Copy To, Save";
        QTest::newRow("recorder, full access")
            << Recorder << "Image, Encoding, channels, Copy To, " + defaults
            << "Image, Encoding, channels, Copy To, Save";
        // Without the access entries of the other recorder, Copy To is missing for the picture but
        // still there for the streams.
        QTest::newRow("recorder") << "10.65.0.2"
                                  << "Image, Encoding, channels, " + defaults
                                  << "Image, Encoding, channels, Copy To, Save";
        // The other way round from the recorder above: the picture can be copied, the streams
        // can't.
        QTest::newRow("display") << "10.66.0.1"
                                 << "Image, Encoding, Audio, channels, Copy To, " + defaults
                                 << "Image, Encoding, Audio, channels, Save";
        QTest::newRow("display, one channel")
            << "10.66.0.2"
            << "Image, Encoding, Audio, " + defaults << "Image, Encoding, Audio, Save";
    }
    void offersWhatTheDeviceHas()
    {
        QFETCH(QString, address);
        QCOMPARE(m_run->open({address})->windowTitle(), "Advanced Config (" + address + ")");
        QTEST(offered(), "atFirst");
        click(dialog(), "Encoding");
        QTEST(offered(), "onEncoding");
        // Neither opening the dialog nor changing the page may write to a device.
        QCOMPARE(SiteControl::calls(Set), 0);
    }

    void refusesWhatItCannotConfigure()
    {
        // Joins the messages with a bar, so a second message would break the comparison as much as
        // a missing one.
        const auto refusal = [this](const QList<CUIDeviceBean>& devices) {
            return messagesDuring([&] { m_run->commands.openAdvanced(devices); }).join('|');
        };
        // Changes the model of the last device alone, so a check that stopped after the first two
        // would miss it.
        QList<CUIDeviceBean> unlike = ChannelDialogRun::listed(Cameras);
        unlike.last().m_strModel = "other";
        QCOMPARE(refusal(unlike), "Message: Please select devices of the same model.");
        QCOMPARE(refusal(ChannelDialogRun::listed({"10.67.0.3"})), "Message: Unsupported device type.");
        QCOMPARE(refusal(ChannelDialogRun::listed({Recorder, "10.65.0.2"})),
                 "Message: Please select one NVR.");
        // The recorder's one channel has status 0. nextMessage() waits for the answer, so it may
        // also come after openAdvanced() has returned.
        m_run->commands.openAdvanced(ChannelDialogRun::listed({"10.65.0.3"}));
        QCOMPARE(nextMessage(), "Message: No online channels of the NVR.");
    }

    void startsOnTheFirstOnlineChannel()
    {
        m_run->open({"10.64.0.4"});
        // Channel 1 has status 0 and is passed over, so the first entry of the box is channel 2.
        QCOMPARE(child<QComboBox>(dialog(), "oIDCmb")->currentText(), "Channel 002");
        QCOMPARE(setBrightness(31), "Saved!");
        // The entry's position is 0 but its channel is 2. A save that worked out the channel from
        // the position would end up on channel 1.
        QCOMPARE(brightness("10.64.0.4", 2), 31);
    }

    // Both rows choose the third entry of the channel box. That is channel 3 on cameras, which
    // count from 1, and channel 2 on display controllers, which count from 0.
    void replaysOnTheChannelOnShow_data()
    {
        QTest::addColumn<QStringList>("devices");
        QTest::addColumn<int>("channel");
        QTest::newRow("cameras") << Cameras << 3;
        QTest::newRow("display controllers") << QStringList{"10.66.0.1", "10.66.0.3"} << 2;
    }
    void replaysOnTheChannelOnShow()
    {
        QFETCH(QStringList, devices);
        QFETCH(int, channel);
        m_run->open(devices);
        showChannel(2);
        QCOMPARE(setBrightness(40), "Saved!");
        // These pages are saved without a change, which must still send their records once to each
        // device.
        for (const char* page : {"Encoding", "Audio"}) {
            click(dialog(), page);
            QCOMPARE(m_run->save(), "Saved!");
        }
        for (const QString& address : qAsConst(devices)) {
            QCOMPARE(brightness(address, channel), 40);
            for (const int command : {KAVRIX_SET_STREAMCFG_EX, KAVRIX_SET_AUDIO_CFG})
                QCOMPARE(SiteControl::device(address).calls(Set, command), 1);
        }
        // The writes to this channel are as many as the writes in total, so none went to another
        // channel.
        QCOMPARE(SiteControl::calls(Set, SiteControl::Any, channel), SiteControl::calls(Set));
    }

    void replaysAChangeOfScene()
    {
        m_run->open(Cameras);
        showChannel(1);
        // The key press brings up a window that has to be agreed to, so the press runs inside
        // answerDuring(), which hands that window to the second function.
        answerDuring([this] { QTest::keyClick(child<QComboBox>(dialog(), "oChooseSceCbo"), Qt::Key_Down); },
                     [](QWidget* window) { click(window, "oOkBtn"); });
        QCOMPARE(m_run->result(), "Saved!");
        // The second entry of the channel box is channel 2, and each camera gets the scene once.
        for (const QString& address : Cameras)
            QCOMPARE(SiteControl::device(address).calls(Set, KAVRIX_SET_SPECIFIC_SCENE, 2), 1);
    }

    void saysSavedOnlyWhenAllSucceeded()
    {
        m_run->open(Cameras);
        // The camera on show is the one that refuses. The banner has to say so, yet the third
        // camera must still get the value.
        SiteControl::inject(Fault(Set).of("10.64.0.1").failsWith(10));
        QCOMPARE(setBrightness(40), "Unable to save!");
        QCOMPARE(brightness("10.64.0.3", 1), 40);
    }

    void countsTheDevicesOfAServerSave()
    {
        // The door devices stand first and a camera last. It drops out after the dialog is open,
        // so the save counts 2 that answer and 1 that doesn't.
        m_run->open({"10.67.0.1", "10.67.0.2", "10.64.0.5"}, "Intelligent Server");
        SiteControl::device("10.64.0.5").drop();
        typeInto(dialog(), "oUsernameEdt", "door-7");
        QCOMPARE(m_run->save(), "2 device(s) succeeded, 1 device(s) failed.");
        QCOMPARE(SiteControl::device("10.67.0.2")
                     .record<KAVRIX_INTELLIGENT_SERVER_S>(KAVRIX_GET_INTELLIGENT_SERVER, 1)
                     .userName,
                 "door-7");
    }

    void keepsEachSaveOnItsChannel()
    {
        m_run->open(Cameras);
        // The last round shows index 50 % 4 = 2, which is channel 3. The saves below must arrive
        // there.
        for (int change = 0; change < 50; ++change)
            showChannel((change + 1) % 4);
        // Fifty changes of channel may leave no more than the current stream open, and none of
        // them may count as an edit.
        QCOMPARE(SiteControl::openStreams(), 1);
        QCOMPARE(SiteControl::calls(Set), 0);

        // Taken before the change, to show later that channel 1 didn't get what was meant for
        // channel 3.
        const int untouched = brightness("10.64.0.2", 1);
        slider()->setValue(77);
        // The save is still under way when another channel is shown. It has to keep the channel it
        // began with.
        showChannel(0);
        // Escape would normally close a dialog; while a save runs it must stay open.
        QTest::keyClick(dialog(), Qt::Key_Escape);
        QVERIFY(dialog()->isVisible());
        QCOMPARE(m_run->result(), "Saved!");
        // One change makes one write for each of the three cameras, and the change of channel adds
        // none.
        QCOMPARE(SiteControl::calls(Set), 3);
        for (const QString& address : Cameras) {
            QCOMPARE(brightness(address, 3), 77);
            QCOMPARE(brightness(address, 1), untouched);
        }
    }

    void aClickOnThePictureSavesWhatWasTypedAndWaitsForIt()
    {
        m_run->open(Cameras);
        // The number is still being edited here, and it is the click on the picture that ends the
        // typing and begins the save.
        type("oContrastSlider", "30");
        auto* picture = child<QWidget>(dialog(), "oLivePlayWidget");
        QTest::mouseClick(picture, Qt::LeftButton);
        QVERIFY(m_run->isBusy());
        // A double click during the save must not turn the picture into a window of its own.
        QTest::mouseDClick(picture, Qt::LeftButton);
        QVERIFY(!picture->isWindow());
        QCOMPARE(m_run->result(), "Saved!");
        // Looks at the last camera, so the typed number has gone through the replay as well.
        QCOMPARE(SiteControl::device(Cameras.last())
                     .record<KAVRIX_IMAGE_ENHANCE_S>(KAVRIX_GET_IMAGE_ENHANCE, 1)
                     .contrast,
                 30);
    }

    /// Return ends the typing and goes on to the page.
    void returnAfterAPictureSettingLeavesTheExposureAlone()
    {
        // Looks at the second camera, where a replay of the exposure would leave its mark.
        const auto exposure = [] {
            return SiteControl::device(Cameras[1])
                .record<KAVRIX_IMAGE_EXPOSURE_S>(KAVRIX_GET_IMAGE_EXPOSURE, 1);
        };
        KAVRIX_IMAGE_EXPOSURE_S night = exposure();
        // Gives the second camera a mode of its own. If Return also set off an exposure control,
        // the value of the first camera would be replayed over it.
        night.dayNightMode = 2;
        SiteControl::device(Cameras[1]).setRecord(KAVRIX_GET_IMAGE_EXPOSURE, 1, night);
        m_run->open(Cameras);
        type("oBrightnessSlider", "31");
        QTest::keyClick(dialog()->focusWidget(), Qt::Key_Return);
        QCOMPARE(m_run->result(), "Saved!");
        QCOMPARE(brightness(Cameras[1], 1), 31);
        QCOMPARE(exposure().dayNightMode, 2);
    }

    // An error of 0 lets the delayed call succeed, and 10 makes it fail.
    void getConfigurationWaitsForTheSaveThatItsClickBegins_data()
    {
        QTest::addColumn<int>("error");
        QTest::addColumn<QString>("result");
        QTest::addColumn<bool>("saved");
        QTest::newRow("saved") << 0 << "Saved!" << true;
        QTest::newRow("refused") << 10 << "Unable to save!" << false;
    }
    void getConfigurationWaitsForTheSaveThatItsClickBegins()
    {
        QFETCH(int, error);
        QFETCH(bool, saved);
        m_run->open({"10.64.0.1"});
        const int usual = slider()->value();
        // Holds back the one write that the click is about to cause, so that reading the
        // configuration gets a chance to run ahead of it.
        SiteControl::inject(Fault(Set).next(1).takes(60).failsWith(error));
        type("oBrightnessSlider", "31");
        // One click does two things: it takes the focus from the number, which begins the save,
        // and it asks for the configuration.
        clickOn(child<QPushButton>(dialog(), "oGetParBtn"));
        QTEST(m_run->result(), "result");
        // After a refusal the new reading brings back the old value; after a success it finds 31.
        QCOMPARE(slider()->value(), saved ? 31 : usual);
        // Whatever the outcome, the slider must agree with the device.
        QCOMPARE(brightness("10.64.0.1", 1), slider()->value());
    }

    void aPageOpensAfterTheSaveThatItsClickBegins_data()
    {
        QTest::addColumn<int>("error");
        QTest::addColumn<QString>("result");
        QTest::newRow("saved") << 0 << "Saved!";
        QTest::newRow("refused") << 10 << "Unable to save!";
    }
    /// Its result belongs to the page that was being typed in, and stays there when it is bad news.
    void aPageOpensAfterTheSaveThatItsClickBegins()
    {
        QFETCH(int, error);
        m_run->open({"10.64.0.1"});
        const auto press = [this](ADV_MENU_TYPE_E page) { clickOn(pageButton(page)); };
        // Checks the button and the page together, since the button could be marked before its
        // page is open.
        const auto isShown = [this](ADV_MENU_TYPE_E page) {
            return pageButton(page)->isChecked() &&
                   child<QWidget>(dialog(), page == ADV_MENU_IMAGE ? "CAdvImageWgt" : "CAdvCodingWgt")
                       ->isVisible();
        };
        // Two rounds with different numbers, so the second one is a real change again and shows
        // that nothing is left over from the first.
        for (const char* value : {"31", "32"}) {
            SiteControl::inject(Fault(Set).next(1).takes(60).failsWith(error));
            type("oBrightnessSlider", value);
            press(ADV_MENU_ENCODING);
            // The save is still held back, so the Image page must be the one on show although
            // Encoding was pressed.
            QVERIFY(isShown(ADV_MENU_IMAGE));
            QTEST(m_run->result(), "result");
            // Bad news keeps the page where it is. The 50 ms would let a late change of page show
            // itself, and then a second press, with nothing left to save, opens Encoding.
            if (error) {
                QTest::qWait(50);
                QVERIFY(isShown(ADV_MENU_IMAGE));
                press(ADV_MENU_ENCODING);
            }
            // The page opens some time after the result is known, so this has to be tried
            // repeatedly.
            QTRY_VERIFY(isShown(ADV_MENU_ENCODING));
            QCOMPARE(child<CResultBanner>(dialog())->text(), "");

            // What was refused is not shown as the channel's, nor sent with the next change.
            const int held = brightness("10.64.0.1", 1);
            // Going back to Image must bring the value that the device holds: the typed one if it
            // was saved, the former one if it was refused.
            press(ADV_MENU_IMAGE);
            QCOMPARE(slider()->value(), held);
            // Contrast and brightness are fields of one record, so this save would carry a refused
            // brightness along if the page had kept it.
            type("oContrastSlider", value);
            QTest::keyClick(dialog()->focusWidget(), Qt::Key_Tab);
            QCOMPARE(m_run->result(), "Saved!");
            QCOMPARE(brightness("10.64.0.1", 1), held);
        }
    }

    void aClickOnTheOpenPageLeavesTheResultOnShow()
    {
        m_run->open({"10.64.0.1"});
        for (const char* value : {"31", "32"}) {
            type("oBrightnessSlider", value);
            clickOn(pageButton(ADV_MENU_IMAGE));
            QCOMPARE(m_run->result(), "Saved!");
            // Gives a delayed change of page time to clear the banner before it is read again.
            QTest::qWait(50);
            QCOMPARE(child<CResultBanner>(dialog())->text(), "Saved!");
        }
    }

    void copyToWaitsForTheSaveThatItsClickBegins()
    {
        m_run->open({"10.64.0.1"});
        int opened = 0;
        // Types a number, presses Copy To while it is still being edited and returns the result of
        // the save. The choice of channels is counted and closed if it opens.
        const auto copyAfterTyping = [&](const QString& value) {
            QString result;
            answerDuring(
                [&] {
                    type("oBrightnessSlider", value);
                    clickOn(child<QPushButton>(dialog(), "oCopyBtn"));
                    result = m_run->result();
                    // The choice opens after the save has ended, if at all. Without this pause the
                    // count could be read too early, and a window that should not open would go
                    // unnoticed.
                    QTest::qWait(50);
                },
                [&](QWidget* window) {
                    // Leaves other windows alone, so that the count stands for the choice of
                    // channels.
                    if (!qobject_cast<CChannelListDlg*>(window))
                        return;
                    ++opened;
                    window->close();
                });
            return result;
        };
        SiteControl::inject(Fault(Set).next(1).takes(60).failsWith(10));
        QCOMPARE(copyAfterTyping("31"), "Unable to save!");
        // After a refused save there is nothing worth copying, so no choice may open.
        QCOMPARE(opened, 0);
        SiteControl::inject(Fault(Set).next(1).takes(60));
        QCOMPARE(copyAfterTyping("32"), "Saved!");
        // The count runs on from the refused attempt, so 1 means that the second attempt opened it
        // once.
        QCOMPARE(opened, 1);
    }

    /// A camera takes the picture settings of the scene along.
    void readsAgainAfterAnotherScene()
    {
        m_run->open({"10.64.0.5"});
        // Stored on the device behind the dialog's back. The slider can reach 77 only if the
        // dialog reads again after the change of scene.
        KAVRIX_IMAGE_ENHANCE_S ofScene{};
        ofScene.brightness = 77;
        SiteControl::device("10.64.0.5").setRecord(KAVRIX_GET_IMAGE_ENHANCE, 1, ofScene);
        // Presses a key on a box and agrees to the window that this brings up.
        const auto pressAndAgree = [this](const char* box, Qt::Key key) {
            answerDuring([&] { QTest::keyClick(child<QWidget>(dialog(), box), key); },
                         [](QWidget* window) { click(window, "oOkBtn"); });
        };
        pressAndAgree("oChooseSceCbo", Qt::Key_Down);
        QCOMPARE(m_run->result(), "Saved!");
        QCOMPARE(slider()->value(), 77);

        const auto sceneType = [] {
            return SiteControl::device("10.64.0.5")
                .record<KAVRIX_SCENE_TEMPLATES_S>(KAVRIX_GET_ALL_SCENE_TEMPLATE, 1)
                .templates[0]
                .sceneType;
        };
        const uint32_t chosen = sceneType();
        pressAndAgree("oSceModeCbo", Qt::Key_Down);
        // The offset puts the click on the switch itself, near the left edge of the widget.
        clickOn(child<QWidget>(dialog(), "oSwitchCbx"), {6, 12});
        QCOMPARE(m_run->result(), "Saved!");
        // Turning the schedule on writes the templates, and must leave the type of the scene
        // chosen above as it was.
        QCOMPARE(sceneType(), chosen);

        // The schedule may have changed the scene meanwhile.
        ofScene.brightness = 99;
        SiteControl::device("10.64.0.5").setRecord(KAVRIX_GET_IMAGE_ENHANCE, 1, ofScene);
        clickOn(child<QWidget>(dialog(), "oSwitchCbx"), {6, 12});
        QCOMPARE(m_run->result(), "Saved!");
        // Turning the schedule off again also has to end in a new reading, so 99 replaces the 77
        // on show.
        QCOMPARE(slider()->value(), 99);
    }

    /// A camera keeps the picture of a scene in its template.
    void theSceneScheduleLeavesThePicturesOfTheScenesAlone()
    {
        DeviceControl camera = SiteControl::device("10.64.0.5");
        const auto pictures = [&] {
            return camera.record<KAVRIX_SCENE_TEMPLATES_S>(KAVRIX_GET_ALL_SCENE_TEMPLATE, 1);
        };
        m_run->open({"10.64.0.5"});
        chooseEntry(dialog(), "oSceModeCbo", "Multiple Scenes");
        // Waits for the save, so the templates can be read right after it returns.
        const auto clickSwitch = [this] {
            clickOn(child<QWidget>(dialog(), "oSwitchCbx"), {6, 12});
            return m_run->result();
        };
        // The bytes change after the dialog was opened, so they survive only if each save begins
        // from a new reading. A dialog that read again just once would pass with 77 and fail with
        // 88.
        for (uint8_t change : {77, 88}) {
            KAVRIX_SCENE_TEMPLATES_S tuned = pictures();
            tuned.templates[1].reserved3[5] = tuned.templates[2].reserved4[0] = change;
            camera.setRecord(KAVRIX_GET_ALL_SCENE_TEMPLATE, 1, tuned);
            QCOMPARE(clickSwitch(), "Saved!");
            QCOMPARE(pictures().templates[1].reserved3[5], change);
            QCOMPARE(pictures().templates[2].reserved4[0], change);
            // The second click puts the switch back, so the next round starts from the same
            // position.
            QCOMPARE(clickSwitch(), "Saved!");
        }

        // Fails the next reading of the templates and nothing else.
        SiteControl::inject(
            Fault("KAVRIX_GetDevConfig").command(KAVRIX_GET_ALL_SCENE_TEMPLATE).next(1).failsWith(10));
        const int written = camera.calls(Set);
        QCOMPARE(clickSwitch(), "Unable to save!");
        // Without a new reading the dialog holds only old templates, and writing those would undo
        // the pictures. So it may write nothing.
        QCOMPARE(camera.calls(Set), written);
    }

    void theSceneScheduleLeavesThePicturesOfAllCamerasAlone()
    {
        m_run->open(Cameras);
        chooseEntry(dialog(), "oSceModeCbo", "Multiple Scenes");
        const auto clickSwitch = [this] {
            clickOn(child<QWidget>(dialog(), "oSwitchCbx"), {6, 12});
            return m_run->result();
        };
        const auto pictures = [](const QString& address) {
            return SiteControl::device(address).record<KAVRIX_SCENE_TEMPLATES_S>(
                KAVRIX_GET_ALL_SCENE_TEMPLATE, 1);
        };
        // The cameras get 10, 11 and 12 in the first round and 20, 21 and 22 in the second. With
        // different values, templates replayed from the first camera would show on the others.
        for (const int round : {10, 20}) {
            for (int i = 0; i < Cameras.size(); ++i) {
                KAVRIX_SCENE_TEMPLATES_S tuned = pictures(Cameras[i]);
                // One byte lies inside a template and one outside the templates, so the whole
                // record has to be kept and not just the entries.
                tuned.templates[1].reserved3[5] = tuned.reserved2[5] = uint8_t(round + i);
                SiteControl::device(Cameras[i]).setRecord(KAVRIX_GET_ALL_SCENE_TEMPLATE, 1, tuned);
            }
            QCOMPARE(clickSwitch(), "Saved!");
            for (int i = 0; i < Cameras.size(); ++i) {
                QCOMPARE(int(pictures(Cameras[i]).templates[1].reserved3[5]), round + i);
                QCOMPARE(int(pictures(Cameras[i]).reserved2[5]), round + i);
            }
            QCOMPARE(clickSwitch(), "Saved!");
        }

        const DeviceControl second = SiteControl::device(Cameras[1]);
        // Has no limit on the number of calls, so trying the reading again doesn't help.
        SiteControl::inject(Fault("KAVRIX_GetDevConfig")
                                .of("10.64.0.2")
                                .command(KAVRIX_GET_ALL_SCENE_TEMPLATE)
                                .failsWith(10));
        const int written = second.calls(Set);
        QCOMPARE(clickSwitch(), "Unable to save!");
        // A camera whose templates can't be read gets no write at all, not even of the switch.
        QCOMPARE(second.calls(Set), written);
        // The two rounds took four clicks, so the fifth turns the schedule on. The third camera
        // must get that although the second one failed.
        QVERIFY(SiteControl::device(Cameras[2])
                    .record<KAVRIX_SCENE_VALUE_S>(KAVRIX_GET_SCENE_AUTO_SWITCH, 1)
                    .value);
    }

    void aSceneTakesItsPictureToCamerasWhereItsTypeIsNew()
    {
        const auto scenesOf = [](const QString& address) {
            return SiteControl::device(address).record<KAVRIX_SCENE_TEMPLATES_S>(
                KAVRIX_GET_ALL_SCENE_TEMPLATE, 1);
        };
        // Changes the type and one picture byte of the second template and puts the rest of the
        // record back as it was read.
        const auto setScene = [&](const QString& address, uint32_t type, uint8_t picture) {
            KAVRIX_SCENE_TEMPLATES_S scenes = scenesOf(address);
            scenes.templates[1].sceneType = type;
            scenes.templates[1].reserved4[0] = picture;
            SiteControl::device(address).setRecord(KAVRIX_GET_ALL_SCENE_TEMPLATE, 1, scenes);
        };
        // Clicks the switch and returns the result with the type and picture byte of each camera,
        // so "3 200" means type 3 with picture 200.
        const auto afterSwitch = [&] {
            clickOn(child<QWidget>(dialog(), "oSwitchCbx"), {6, 12});
            QStringList all{m_run->result()};
            for (const QString& address : Cameras) {
                const KAVRIX_SCENE_TEMPLATE_S scene = scenesOf(address).templates[1];
                all << QString("%1 %2").arg(scene.sceneType).arg(scene.reserved4[0]);
            }
            return all.join(", ");
        };
        enum { LicensePlate = 3, Wdr = 8 };
        // The first and third cameras share a type and differ in picture, while the second has
        // another type. So the second is the one where type 3 will be new.
        setScene(Cameras[0], LicensePlate, 100);
        setScene(Cameras[1], 2, 50);
        setScene(Cameras[2], LicensePlate, 70);
        m_run->open(Cameras);
        chooseEntry(dialog(), "oSceModeCbo", "Multiple Scenes");
        // Changes the source after the dialog has read it. The picture that is handed on must be
        // 200, not the 100 from the opening.
        setScene(Cameras[0], LicensePlate, 200);
        // The second camera goes from type 2 to 3 and takes the 200 of the first. The third has
        // type 3 already and keeps its 70.
        QCOMPARE(afterSwitch(), "Saved!, 3 200, 3 200, 3 70");
        // By now the type is known on all three cameras, so another save must change nothing.
        QCOMPARE(afterSwitch(), "Saved!, 3 200, 3 200, 3 70");

        // The first camera keeps its picture under the type that is chosen here.
        setScene(Cameras[0], LicensePlate, 201);
        // The second camera already has the type that is about to be chosen, so its 51 has to
        // stay. The third still has type 3 and takes 201 with the new type.
        setScene(Cameras[1], Wdr, 51);
        // Row 1 of the table stands for templates[1], the entry that setScene() changes.
        QWidget* const scene = child<QTableWidget>(dialog())->cellWidget(1, CQTableRowData::Scene);
        chooseEntry(scene, {}, "WDR");
        QCOMPARE(afterSwitch(), "Saved!, 8 201, 8 51, 8 201");

        afterSwitch();
        const int written = SiteControl::calls(Set);
        // Fails one reading of the first camera, whose pictures the others may need.
        SiteControl::inject(Fault("KAVRIX_GetDevConfig").of("10.64.0.1").next(1).failsWith(10));
        QCOMPARE(afterSwitch(), "Unable to save!, 8 201, 8 51, 8 201");
        // Counted over the whole site: without the source's templates no camera may be written,
        // unlike a failure of one of the others.
        QCOMPARE(SiteControl::calls(Set), written);
    }

    // Each row names two bytes by their offset in the record, so one test body can work on three
    // different structs. The buttons are pressed one per round, and each press must save the
    // record.
    void leavesEachCameraWhatThePageDoesntShow_data()
    {
        QTest::addColumn<int>("command");
        QTest::addColumn<int>("hidden"); ///< the byte of a value without a field
        QTest::addColumn<int>("shown");  ///< the byte of a value that the user sees and leaves as it is
        QTest::addColumn<QStringList>("buttons");
        QTest::newRow("metering") << int(KAVRIX_GET_IMAGE_EXPOSURE)
                                  << int(offsetof(KAVRIX_IMAGE_EXPOSURE_S, meteringLeft))
                                  << int(offsetof(KAVRIX_IMAGE_EXPOSURE_S, compensationLevel))
                                  << QStringList{"oSlowshterOnBtn", "oSlowshterOffBtn"};
        QTest::newRow("laser") << int(KAVRIX_GET_IMAGE_LAMP) << int(offsetof(KAVRIX_IMAGE_LAMP_S, laserAngle))
                               << int(offsetof(KAVRIX_IMAGE_LAMP_S, nearLevel))
                               << QStringList{"oLampCloseBtn", "oLampOpenBtn"};
        QTest::newRow("audio") << int(KAVRIX_GET_AUDIO_CFG) << int(offsetof(KAVRIX_AUDIO_CFG_S, reserved2))
                               << int(offsetof(KAVRIX_AUDIO_CFG_S, inputGain)) << QStringList{"Save", "Save"};
    }
    void leavesEachCameraWhatThePageDoesntShow()
    {
        QFETCH(int, command);
        QFETCH(int, hidden);
        QFETCH(int, shown);
        QFETCH(QStringList, buttons);
        // Gives camera i the hidden byte first + i and the shown byte 1 + i, so setValues(10)
        // makes 10, 11, 12 and 1, 2, 3.
        const auto setValues = [&](int first) {
            for (int i = 0; i < Cameras.size(); ++i) {
                DeviceControl camera = SiteControl::device(Cameras[i]);
                // Works on the raw bytes of the record, as the struct differs from row to row.
                QByteArray record = camera.record(command, 1);
                record[hidden] = char(first + i);
                record[shown] = char(1 + i);
                camera.setRecord(command, 1, record);
            }
        };
        const auto values = [&](int at) {
            QList<int> all;
            for (const QString& address : Cameras)
                all << SiteControl::device(address).record(command, 1)[at];
            return all;
        };
        setValues(10);
        m_run->open(Cameras, command == KAVRIX_GET_AUDIO_CFG ? "Audio" : "Image");
        for (int round = 0; round < buttons.size(); ++round) {
            // Changes the cameras after the dialog has read them. The second round catches a
            // dialog that keeps the hidden bytes from its first save.
            setValues(20 + 10 * round);
            click(dialog(), buttons[round]);
            // The wording of a success may differ between the pages, so only a failure is ruled
            // out.
            QVERIFY(!m_run->result().startsWith("Unable"));
            const int first = 20 + 10 * round;
            // Round 0 expects 20, 21, 22: what the user can't see stays with each camera.
            QCOMPARE(values(hidden), (QList<int>{first, first + 1, first + 2}));
            // What the user sees is the value of the first camera, 1, and that goes to the other
            // two in place of 2 and 3.
            QCOMPARE(values(shown), (QList<int>{1, 1, 1}));
        }

        setValues(40);
        SiteControl::inject(Fault("KAVRIX_GetDevConfig").of("10.64.0.2").command(command).failsWith(10));
        click(dialog(), buttons[0]);
        m_run->result();
        // The second camera couldn't be read, so it keeps its own 2 instead of being written from
        // an old record. The third still gets 1.
        QCOMPARE(values(shown), (QList<int>{1, 2, 1}));
    }

    void readsAgainAfterRestoringDefaults()
    {
        m_run->open({"10.64.0.5"});
        // Taken before any change, as the value to which the defaults must lead back.
        const int usual = slider()->value();
        QCOMPARE(setBrightness(9), "Saved!");
        click(dialog(), "Encoding");
        // Typed but not saved. Restoring the picture defaults must not throw away what waits on
        // another page.
        typeInto(dialog(), "oMainBitEdt", "777");
        click(dialog(), "Image");
        click(dialog(), "Restore Default");
        QCOMPARE(m_run->result(), "Saved!");
        QCOMPARE(slider()->value(), usual);
        click(dialog(), "Encoding");
        QCOMPARE(child<QLineEdit>(dialog(), "oMainBitEdt")->text(), "777");
    }

    void setsTheSlowShutterOfADisplayController()
    {
        m_run->open({"10.66.0.2"});
        click(dialog(), "oSlowshterOnBtn");
        QCOMPARE(m_run->result(), "Saved!");
        // A display controller counts its channels from 0, so its single channel is 0.
        QVERIFY(SiteControl::device("10.66.0.2")
                    .record<KAVRIX_IMAGE_EXPOSURE_S>(KAVRIX_GET_IMAGE_EXPOSURE, 0)
                    .isEnableSlowShutter);
    }

    void asksASilentDeviceForNoPicture()
    {
        m_run->open({"10.64.0.5"});
        SiteControl::inject(Fault("KAVRIX_GetDeviceCapability").timesOut());
        // Counted after opening, because the dialog may have asked for a stream then.
        const int asked = SiteControl::calls("KAVRIX_GetStreamUrl");
        click(dialog(), "Get Configuration");
        QCOMPARE(nextMessage(), "Error: Failed to get image capabilities.");
        // Once the capabilities fail to arrive, asking for a stream would mean one more wait for a
        // device that doesn't answer.
        QCOMPARE(SiteControl::calls("KAVRIX_GetStreamUrl"), asked);
    }

    /// A click on a slider ends the typing in another slider's box: two saves of one record at once.
    void letsNoSaveOvertakeAnEarlierOne()
    {
        m_run->open(Cameras);
        // Delays the first write on two cameras but not on the third, so a second save would have
        // every chance to run ahead.
        for (const char* address : {"10.64.0.1", "10.64.0.2"})
            SiteControl::inject(Fault(Set).of(address).next(1).takes(60));
        slider()->setValue(10);
        // Follows without waiting for the first save. If the write of 20 overtook the delayed
        // write of 10, a camera would end at 10.
        slider()->setValue(20);
        QCOMPARE(m_run->result(), "Saved!");
        for (const QString& address : Cameras)
            QCOMPARE(brightness(address, 1), 20);

        SiteControl::inject(Fault(Set).next(1).failsWith(10));
        slider()->setValue(30);
        // Waits for the saves of 30 and 40 together. One of their writes is refused, and the
        // success of the other must not hide it.
        QCOMPARE(setBrightness(40), "Unable to save!");
        // The refusal counts for its own saves and isn't carried over to the next one.
        QCOMPARE(setBrightness(50), "Saved!");
    }

    void writesNothingAfterAFailedRead()
    {
        m_run->open({"10.64.0.1"});
        // Keeps the handle, because this fault has to go before the end of the test while the next
        // one stays.
        const int fault =
            SiteControl::inject(Fault("KAVRIX_GetDevConfig").command(KAVRIX_GET_IMAGE_LAMP).failsWith(10));
        click(dialog(), "Get Configuration");
        QCOMPARE(nextMessage(), "Error: Failed to get smart illumination configurations.");
        // What would write, copy or read the page is gone. The menu and the channel row remain as
        // ways to another page or channel.
        QCOMPARE(offered(), "Image, Encoding, Audio, Intelligent Server, channels");
        QVERIFY(!slider()->isEnabled());

        SiteControl::inject(Fault("KAVRIX_GetDevConfig").command(KAVRIX_GET_CAPTURE_MODE).failsWith(10));
        click(dialog(), "Encoding");
        QCOMPARE(nextMessage(), "Error: Failed to get encoding configurations.");
        QCOMPARE(offered(), "Image, Encoding, Audio, Intelligent Server, channels");
        // The page has no valid record, so a save must not send one made of defaults.
        QCOMPARE(m_run->save(), "nothing was sent");

        // With the lamp readable again, opening Image reads it anew. The fault on the Encoding
        // page doesn't matter there.
        SiteControl::removeFault(fault);
        click(dialog(), "Image");
        QCOMPARE(setBrightness(5), "Saved!");
    }

    void copiesNothingFromAPageWithoutPicture()
    {
        // Fails the first attempt to play and no later one, so Get Configuration can succeed
        // further down.
        SiteControl::inject(Fault("KAVRIX_RealPlayByUrl").next(1).failsWith(10));
        QCOMPARE(messagesDuring([this] { m_run->open({"10.64.0.1"}); }),
                 QStringList{"Error: Failed to open media stream!"});
        // A page without a picture can neither be changed nor serve as the source of a copy.
        QVERIFY(!slider()->isEnabled() && !offered().contains("Copy To"));
        click(dialog(), "Get Configuration");
        QVERIFY(slider()->isEnabled() && offered().contains("Copy To"));
    }

    void copiesToEveryChannelThatCanBeReached()
    {
        // Four cameras with four channels make 16, so 15 are left as targets beside the one on
        // show.
        m_run->open(Cameras + QStringList{"10.64.0.1:81"});
        QCOMPARE(setBrightness(55), "Saved!");
        SiteControl::device("10.64.0.3").drop();
        SiteControl::inject(Fault(Set).of("10.64.0.2").channel(4).failsWith(10));
        // The save above has already brought 55 to this camera. Clearing the record makes sure
        // that the 55 found later comes from the copy.
        SiteControl::device("10.64.0.1", 81).setRecord(KAVRIX_GET_IMAGE_ENHANCE, 1, KAVRIX_IMAGE_ENHANCE_S{});
        // The dropped camera fails with 4 channels and the refusing one with 1, which makes 5. The
        // other 10 of the 15 succeed.
        QCOMPARE(copy({"oChnAllCheck", "Image Enhancement"}),
                 "Completed. 10 channel(s) succeeded, 5 channel(s) failed.");
        QCOMPARE(brightness("10.64.0.1", 4), 55);
        QCOMPARE(brightness("10.64.0.1", 1, 81), 55);
        // The one write comes from the save before the copy. The source channel isn't copied to
        // itself.
        QCOMPARE(SiteControl::device("10.64.0.1").calls(Set, KAVRIX_SET_IMAGE_ENHANCE, 1), 1);
        // The logins for the copy are closed afterwards, which may take a moment, so the number is
        // waited for.
        QTRY_COMPARE_WITH_TIMEOUT(SiteControl::openSessions(), 1, ChannelDialogRun::Patience);

        // The save after a copy is an ordinary one again.
        click(dialog(), "Restore Default");
        // The dropped camera is still missing, so the replay fails in part, while the camera on
        // show gets its defaults once.
        QCOMPARE(m_run->result(), "Unable to save!");
        QCOMPARE(SiteControl::device("10.64.0.1").calls(Set, KAVRIX_SET_IMAGE_RESET_PARAM), 1);
    }

    void countsTheChannelsOfACameraThatNeverLoggedIn()
    {
        // The list is made while the camera still answers. It drops out before the dialog opens,
        // so it is listed but never logged in.
        const QList<CUIDeviceBean> devices = ChannelDialogRun::listed(Cameras);
        SiteControl::device("10.64.0.1").drop();
        m_run->commands.openAdvanced(devices);
        QTRY_VERIFY_WITH_TIMEOUT(dialog() && dialog()->isVisible(), ChannelDialogRun::Patience);
        // The missing camera counts with its 4 channels. Of the other 8 one is the source, so 7
        // succeed.
        QCOMPARE(copy({"oChnAllCheck", "Image Enhancement"}),
                 "Completed. 7 channel(s) succeeded, 4 channel(s) failed.");
    }

    void endsACopyWhenACameraDropsOutHalfWay()
    {
        m_run->open(Cameras, "Encoding");
        typeInto(dialog(), "oSubBitEdt", "640");
        // Lets two writes through to the second camera before it drops out, in the middle of its
        // four channels.
        SiteControl::inject(Fault(Set).of("10.64.0.2").after(2).dropsDevice());
        // Splitting "Completed. 7 channel(s) succeeded, 4 channel(s) failed." at the blanks puts
        // the two counts at 1 and 4.
        const QStringList counts = copy({"oChnAllCheck", "Sub Stream"}).split(' ');
        // Each of the 11 targets is counted exactly once, whichever way it ends.
        QCOMPARE(counts.value(1).toInt() + counts.value(4).toInt(), 11);
        // The first and third cameras bring 3 + 4 = 7 successes. The second gets at most two
        // writes, so at least 2 of its channels fail.
        QVERIFY(counts.value(1).toInt() >= 7 && counts.value(4).toInt() >= 2);
        // The last channel of the last camera shows that the copy went on to its end.
        QCOMPARE(SiteControl::device("10.64.0.3")
                     .record<KAVRIX_STREAM_CFG_EX_S>(KAVRIX_GET_STREAMCFG_EX, 4)
                     .streams[1]
                     .bitRate,
                 640u);
    }

    void offersTheSubStreamOnlyOfAChannelWhereItIsOn()
    {
        auto streams =
            SiteControl::device("10.64.0.1").record<KAVRIX_STREAM_CFG_EX_S>(KAVRIX_GET_STREAMCFG_EX, 2);
        streams.streams[1].enabled = 0;
        SiteControl::device("10.64.0.1").setRecord(KAVRIX_GET_STREAMCFG_EX, 2, streams);
        m_run->open({"10.64.0.1"}, "Encoding");
        // Channel 2 is visited twice, so the answer has to follow the channel in both directions
        // and not stick to what was offered before.
        for (const int channel : {1, 2, 3, 2}) {
            showChannel(channel - 1);
            QStringList offered;
            answerDuring([this] { click(dialog(), "Copy To"); },
                         [&](QWidget* choice) {
                             for (const char* name : {"oMainChk", "oSubChk"})
                                 offered += choice->findChild<QWidget*>(name) ? name : "";
                             choice->close();
                         });
            // A missing box leaves an empty entry, hence the blank at the end of "oMainChk ". Only
            // the first two entries count, in case the handler is called again.
            QCOMPARE(offered.mid(0, 2).join(' '), channel == 2 ? "oMainChk " : "oMainChk oSubChk");
        }
    }

    void copiesOverLapiOnlyWhatWasRead()
    {
        const auto exposure = [](int channel) {
            return SiteControl::device(Recorder).record<KAVRIX_IMAGE_EXPOSURE_S>(KAVRIX_GET_IMAGE_EXPOSURE,
                                                                                 channel);
        };
        KAVRIX_IMAGE_EXPOSURE_S source = exposure(1);
        // Makes the source differ from the target, so a copied value can be told from one that was
        // there before.
        source.compensationLevel = 33;
        SiteControl::device(Recorder).setRecord(KAVRIX_GET_IMAGE_EXPOSURE, 1, source);
        const KAVRIX_IMAGE_EXPOSURE_S before = exposure(2);
        // Kept as raw bytes, to compare the whole record later.
        const QByteArray whiteBalance = SiteControl::device(Recorder).record(KAVRIX_GET_WHITE_BALANCE, 2);
        // The white balance can be neither read nor set over this path, so the copy has nothing
        // valid to offer for it.
        SiteControl::inject(Fault("KAVRIX_HttpSendWithWait").path("WhiteBalance").failsWith(10));
        m_run->open({Recorder});

        // Channel 3 takes no copies, and channel 4 is not set over LAPI.
        QCOMPARE(copy({"oChnAllCheck", "oParAllCheck"}),
                 "Completed. 1 channel(s) succeeded, 0 channel(s) failed.");
        QCOMPARE(exposure(2).compensationLevel, 33);
        // Makes sure that the next check means something: with 0 here, a target overwritten with
        // zeros would pass unnoticed.
        QVERIFY(before.aeRecoveryTime != 0);
        // These fields must stay as the target had them, although other fields of the same record
        // were copied.
        QCOMPARE(exposure(2).aeRecoveryTime, before.aeRecoveryTime);
        QCOMPARE(exposure(2).meteringRight, before.meteringRight);
        QCOMPARE(SiteControl::device(Recorder).record(KAVRIX_GET_WHITE_BALANCE, 2), whiteBalance);
    }

    void asksWhatIsToBeCopied()
    {
        QList<CChannelBean> channels;
        // The numbers have a gap, so a list that gave back positions instead of channel numbers
        // would be caught.
        for (const int id : {1, 2, 10}) {
            channels.append(CChannelBean());
            channels.last().m_lChannelId = id;
        }
        CChannelListDlg choice;
        choice.setMenuType(ADV_MENU_ENCODING, false);
        choice.setChannelList(channels);
        // Channel 2 plays the part of the source, which can't be chosen as a target.
        choice.disableChannel(2);
        const auto save = [&] { return messagesDuring([&] { click(&choice, "Save"); }).join('|'); };
        const QCheckBox* all = child<QCheckBox>(&choice, "oChnAllCheck");
        QCOMPARE(save(), "Message: Please select channel(s).");
        click(&choice, "oChnAllCheck");
        // Taking one channel out clears the box for all, and putting it back sets it again. The
        // disabled channel must not count, or the box could never be set.
        click(&choice, "Channel 10");
        QVERIFY(!all->isChecked());
        click(&choice, "Channel 10");
        QVERIFY(all->isChecked());
        QCOMPARE(save(), "Message: Please select parameter(s).");
        // click() tells whether there was something to click. The choice was set up without the
        // sub stream, so Main Stream is the only parameter and completes the set.
        QVERIFY(!click(&choice, "Sub Stream") && click(&choice, "Main Stream"));
        QVERIFY(child<QCheckBox>(&choice, "oParAllCheck")->isChecked());
        QCOMPARE(save(), "");

        QList<ULONG> ids;
        QList<ULONG> groups;
        choice.getCheckedList(ids, groups);
        // The disabled channel 2 is left out although the box for all was clicked.
        QCOMPARE(ids, (QList<ULONG>{1, 10}));
        QCOMPARE(groups, QList<ULONG>{4});
    }

    void changesNoStreamWhileThePageIsScrolled()
    {
        m_run->open({"10.64.0.5"}, "Encoding");
        const auto boxes = child<QWidget>(dialog(), "oMainGroup")->findChildren<QComboBox*>();
        // Without any box the loop below would pass without checking anything.
        QVERIFY(!boxes.isEmpty());
        for (QComboBox* box : boxes) {
            const int before = box->currentIndex();
            // One notch downwards, which would move a combo box to its next entry if it took the
            // wheel.
            QWheelEvent wheel({5, 5}, box->mapToGlobal({5, 5}), {}, {0, -120}, {}, {}, Qt::NoScrollPhase,
                              false);
            QApplication::sendEvent(box, &wheel);
            QCOMPARE(box->currentIndex(), before);
        }
    }

    void leadsTheKeyboardFromThePageToItsButtons()
    {
        m_run->open({"10.64.0.1"}, "Encoding");
        QStringList visited;
        child<QWidget>(dialog(), "oIDCmb")->setFocus();
        // The limit ends the loop if the focus runs in a circle and never reaches Save.
        while (visited.size() < 100 && !visited.contains("oSaveBtn")) {
            QTest::keyClick(dialog()->focusWidget(), Qt::Key_Tab);
            visited.append(dialog()->focusWidget()->objectName());
        }
        // Only both ends of the way are compared, so fields in the middle may change without
        // touching the test.
        QCOMPARE(visited.mid(0, 3), (QStringList{"oCaptureCbo", "oMainCompressCmb", "oMainResolutionCmb"}));
        QCOMPARE(visited.mid(visited.size() - 3), (QStringList{"oSubKcodeCmb", "oCopyBtn", "oSaveBtn"}));
    }

    void goesWithItsPageInTheMiddleOfASave()
    {
        m_run->open(Cameras);
        SiteControl::inject(Fault(Set).takes(5));
        // Begins a save on three cameras, and no result is waited for, so stop() arrives while it
        // is under way.
        slider()->setValue(12);
        m_run->commands.stop();
        QVERIFY(!dialog());
    }

private:
    // The widget of that name wraps the real slider. Setting the inner one has the effect of a
    // user moving it.
    QSlider* slider() const { return child<QSlider>(child<CSlider>(dialog(), "oBrightnessSlider")); }
    // The ids in the button group are the page types, so a page's button is found without its
    // text.
    QAbstractButton* pageButton(ADV_MENU_TYPE_E page) const
    {
        return child<QButtonGroup>(dialog())->button(page);
    }
    /// Types over the number beside a slider. What ends the typing is up to the caller.
    void type(const char* name, const QString& number) const
    {
        // Key presses need the focus, which a window gets only when it is active.
        QVERIFY(QTest::qWaitForWindowActive(dialog()));
        auto* edit = child<QLineEdit>(child<QWidget>(dialog(), name));
        clickOn(edit);
        // Selects the old number so that the keys replace it instead of adding to it.
        edit->selectAll();
        QTest::keyClicks(edit, number);
    }
    // Takes the position in the box, not the channel number: on a camera with all channels online,
    // 0 is channel 1.
    void showChannel(int index) { child<QComboBox>(dialog(), "oIDCmb")->setCurrentIndex(index); }

    // A slider reports only a real change, so the value must differ from the one on show or no
    // save begins.
    QString setBrightness(int value)
    {
        slider()->setValue(value);
        return m_run->result();
    }

    /// The buttons around the page, and "channels" for the channel row.
    QString offered() const
    {
        QStringList texts;
        // The order of the frames sets the order of the texts that the tests compare.
        for (const char* name : {"oBasicCfgMenu", "oChannelFrame", "oBottomFrm"}) {
            const QWidget* frame = child<QWidget>(dialog(), name);
            if (frame->findChild<QComboBox*>() && frame->isVisible())
                texts.append("channels");
            // Finds buttons at any depth in the frame. Hidden ones are left out, as the dialog
            // hides what a page doesn't offer.
            for (const QPushButton* button : frame->findChildren<QPushButton*>()) {
                if (button->isVisible())
                    texts.append(button->text());
            }
        }
        return texts.join(", ");
    }

    /// Waits for a message box and closes it.
    static QString nextMessage()
    {
        bool seen = false;
        // Ends as soon as the box has been seen or when the patience runs out. In that case the
        // text stays empty and the caller's comparison fails.
        const auto wait = [&seen] {
            (void)QTest::qWaitFor([&seen] { return seen; }, ChannelDialogRun::Patience);
        };
        QString text;
        answerDuring(wait, [&](QWidget* window) {
            // Other windows are left open and the wait goes on.
            if (qobject_cast<CMsgDlg*>(window)) {
                text = window->windowTitle() + ": " + child<QLabel>(window, "oMsgLabel")->text();
                seen = true;
                window->close();
            }
        });
        return text;
    }

    // Opens the choice with Copy To, clicks the given boxes by name or text, presses Save and
    // waits for the result of the copy.
    QString copy(const QStringList& boxes)
    {
        answerDuring([this] { click(dialog(), "Copy To"); },
                     [&boxes](QWidget* window) {
                         // Without this check the clicks would also go to other windows that open
                         // meanwhile.
                         if (!qobject_cast<CChannelListDlg*>(window))
                             return;
                         for (const QString& box : boxes)
                             click(window, box);
                         click(window, "Save");
                     });
        return m_run->result();
    }
};

// The class with Q_OBJECT is defined in a source file, so the output of moc has to be included
// here, after the class.
QTEST_MAIN(ChannelDialog)
#include "ChannelDialog.moc"
