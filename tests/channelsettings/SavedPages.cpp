/*
 * Edits the encoding, audio and intelligent server pages, presses Save and compares the records on
 * the simulated devices, often byte for byte. A test usually prepares a record or a fault through
 * SiteControl first and then opens the dialog, since the page takes its values from the device
 * when it opens. The expected record is a copy of the device's own with just the edited fields
 * changed, so a field that the page spoils by accident shows up too. shown() tells not only the
 * text of a field but also whether it is disabled or hidden.
 */
#include "configure/StreamRules.h"
#include "device/RecordText.h"
#include "support/ChannelDialogTest.h"
#include "support/ModalAnswers.h"
#include "support/Mouse.h"
#include "support/Typing.h"

#include <QSlider>

namespace
{
// The first camera accepts any value, so records with unusual numbers can be stored on it and
// written back.
const char* const Site =
    R"({"devices": [{"address": "10.64.0.1", "takesAnyValue": true}, {"address": "10.64.0.2"},
    {"address": "10.64.0.3", "type": 2, "channels": 2},
    {"address": "10.65.0.1", "type": 101, "profile": "recorder", "channels": 2}]})";
const char* const Lenient = "10.64.0.1";
const char* const Camera = "10.64.0.2";
const char* const SeveralChannels = "10.64.0.3";
const char* const Recorder = "10.65.0.1";

using Streams = KAVRIX_STREAM_CFG_EX_S;
using Server = KAVRIX_INTELLIGENT_SERVER_S;

// Takes the record as raw memory, so a comparison includes reserved fields and padding. It suits
// plain structures without pointers to follow.
template <class Record>
QByteArray bytesOf(const Record& record)
{
    return QByteArray(reinterpret_cast<const char*>(&record), sizeof record);
}

Streams streamsOf(const char* address)
{
    return SiteControl::device(address).record<Streams>(KAVRIX_GET_STREAMCFG_EX, 1);
}

Server serverOf(const char* address)
{
    return SiteControl::device(address).record<Server>(KAVRIX_GET_INTELLIGENT_SERVER, 1);
}

/// The record of the last write, as the device got it.
QByteArray lastWritten()
{
    // Needs at least one write before it, as last() may not be called on an empty list.
    return SiteControl::writtenRecords().last().record;
}
} // namespace

/// The pages with a Save button: encoding, audio and intelligent server.
class SavedPages : public ChannelDialogTest
{
    Q_OBJECT

private slots:
    void init() { begin(Site, 1); }
    void cleanup() { end(); }

    void changesOnlyWhatWasEdited_data()
    {
        QTest::addColumn<QByteArray>("address");
        QTest::newRow("camera") << QByteArray(Camera);
        QTest::newRow("recorder") << QByteArray(Recorder);
    }
    void changesOnlyWhatWasEdited()
    {
        QFETCH(QByteArray, address);
        // Read before the dialog opens, so it holds the state that the edits start from.
        Streams expected = streamsOf(address);
        m_run->open({address}, "Encoding");
        chooseEntry(dialog(), "oMainCompressCmb", "H.265");
        chooseEntry(dialog(), "oMainResolutionCmb", "1280*720(720P)");
        chooseEntry(dialog(), "oMainFrameCmb", "12");
        chooseEntry(dialog(), "oMainBitTypeCmb", "VBR");
        typeInto(dialog(), "oMainBitEdt", "999");
        typeInto(dialog(), "oMainIFrameEdt", "33");
        // The named widget wraps the real slider, so the search goes one level deeper. For the
        // smoothing below, the name belongs to the slider itself.
        QTest::keyClick(child<QSlider>(child<QWidget>(dialog(), "oMainImgSlider")), Qt::Key_Right);
        QTest::keyClick(child<QSlider>(dialog(), "oMainSmoothSlider"), Qt::Key_Left);
        QCOMPARE(m_run->save(), "Saved!");

        // A recorder's second main stream follows the first.
        for (uint32_t i = 0; expected.streams[i].streamType == STREAM_MAIN; ++i) {
            KAVRIX_STREAM_INFO_S& main = expected.streams[i];
            // The braces are filled from the old values before the assignment. The kind, the
            // reserved field and the GOP type have no box on the page and must come back
            // unchanged.
            main = {1,
                    STREAM_MAIN,
                    main.mainStreamKind,
                    main.reserved1,
                    CODEC_H265,
                    1280,
                    720,
                    999,
                    BIT_RATE_VBR,
                    12,
                    main.gopType,
                    33,
                    6,
                    4,
                    SMART_OFF};
        }
        QCOMPARE(bytesOf(streamsOf(address)), bytesOf(expected));
    }

    void keepsValuesThatNoBoxLists()
    {
        Streams odd = streamsOf(Lenient);
        // Holds numbers that the boxes don't list, such as 24 frames, codec 9 and an upright
        // picture.
        odd.streams[0] = {1, STREAM_MAIN, 0, 77, 9, 1080, 1920, 3000, 5, 24, 8, 50, 5, 5, 7};
        SiteControl::device(Lenient).setRecord(KAVRIX_GET_STREAMCFG_EX, 1, odd);
        auto audio = SiteControl::device(Lenient).record<KAVRIX_AUDIO_CFG_S>(KAVRIX_GET_AUDIO_CFG, 1);
        audio.audioFormat = 4;
        audio.sampleRate = 5;
        SiteControl::device(Lenient).setRecord(KAVRIX_GET_AUDIO_CFG, 1, audio);

        m_run->open({Lenient}, "Encoding");
        // The unlisted size is shown as plain numbers, while the unlisted frame rate leaves its
        // box blank. Either way, a save without an edit must not replace the stored value.
        QCOMPARE(shown("oMainResolutionCmb"), "1080*1920");
        QCOMPARE(shown("oMainFrameCmb"), "");
        QCOMPARE(m_run->save(), "Saved!");
        QCOMPARE(lastWritten(), bytesOf(odd));
        click(dialog(), "Audio");
        QCOMPARE(m_run->save(), "Saved!");
        QCOMPARE(lastWritten(), bytesOf(audio));
    }

    void letsCodecAndSmartModeDecideTheRest()
    {
        m_run->open({Camera}, "Encoding");
        // Joins five fields of the main stream in a fixed order: frame rate, bit rate, its type,
        // I-frame interval, smart mode. Brackets mark a disabled field.
        const auto state = [this] {
            QStringList parts;
            for (const char* name : {"FrameCmb", "BitEdt", "BitTypeCmb", "IFrameEdt", "KcodeCmb"})
                parts.append(shown(QStringLiteral("oMain") + name));
            return parts.join(' ');
        };
        chooseEntry(dialog(), "oMainResolutionCmb", "1920*1080(1080P)");
        QCOMPARE(state(), "30 4096 CBR 50 Off");
        QVERIFY(!child<QWidget>(dialog(), "oMainImgSlider")->isEnabled());
        // The smart mode halves the bit rate from 4096 to 2048, forces VBR, hides the interval and
        // frees the quality slider, which CBR had locked.
        chooseEntry(dialog(), "oMainKcodeCmb", "Advanced Mode");
        QCOMPARE(state(), "30 2048 (VBR) hidden Advanced Mode");
        QVERIFY(child<QWidget>(dialog(), "oMainImgSlider")->isEnabled());
        chooseEntry(dialog(), "oMainCompressCmb", "MJPEG");
        // With MJPEG only the frame rate stays open to edits. The pattern leaves the numbers free,
        // as they depend on the camera, but not the brackets.
        QVERIFY2(QRegularExpression(R"(^\d+ \(\d+\) \(VBR\) \(50\) \(Off\)$)").match(state()).hasMatch(),
                 qPrintable(state()));
        QVERIFY(shown("oMainFrameCmb").toInt() < 30);
        chooseEntry(dialog(), "oMainCompressCmb", "H.264");
        // Skips the frame rate and the bit rate. The type returns to CBR, although MJPEG had shown
        // VBR.
        QCOMPARE(state().section(' ', 2), "CBR 50 Off");

        // After a save, the saved type is the one that comes back.
        chooseEntry(dialog(), "oMainFrameCmb", "25");
        chooseEntry(dialog(), "oMainBitTypeCmb", "VBR");
        QCOMPARE(m_run->save(), "Saved!");
        // The smart mode forces VBR for a while, and Off must restore the type last saved, which
        // is VBR now and no longer CBR.
        chooseEntry(dialog(), "oMainKcodeCmb", "Basic Mode");
        chooseEntry(dialog(), "oMainKcodeCmb", "Off");
        QCOMPARE(shown("oMainBitTypeCmb"), "VBR");
    }

    void letsEachStreamFollowItsOwnCodec()
    {
        m_run->open({Camera}, "Encoding");
        // The third stream has to be on, or its box would be disabled and its type would stand in
        // brackets from the start.
        click(dialog(), "Enable Third");
        const auto types = [this] {
            return shown("oMainBitTypeCmb") + shown("oSubBitTypeCmb") + shown("oThirdBitTypeCmb");
        };
        chooseEntry(dialog(), "oSubCompressCmb", "MJPEG");
        // MJPEG in the sub stream locks the type of that stream and of no other.
        QCOMPARE(types(), "CBR(VBR)CBR");
        chooseEntry(dialog(), "oThirdCompressCmb", "MJPEG");
        QCOMPARE(types(), "CBR(VBR)(VBR)");
    }

    void leavesASmartModeBehindThatTheNewCodecLacks()
    {
        Streams smart = streamsOf(Lenient);
        smart.streams[0].smartMode = SMART_ADVANCED;
        SiteControl::device(Lenient).setRecord(KAVRIX_GET_STREAMCFG_EX, 1, smart);
        // The fault must be in place before the dialog opens, as the page learns there what the
        // camera supports. It takes away the smart modes of H.265 and leaves those of H.264.
        SiteControl::inject(Fault("KAVRIX_GetDeviceCapability")
                                .command(KAVRIX_CAP_ENCODE)
                                .alters<KAVRIX_VIDEO_ENCODE_CAP_S>(
                                    [](auto& all) { all.streamCaps[0].h265SmartModeNum = 0; }));
        m_run->open({Lenient}, "Encoding");
        // Opening must show the stored bit rate, not one worked out anew for the smart mode.
        QCOMPARE(shown("oMainBitEdt"), QString::number(smart.streams[0].bitRate));
        chooseEntry(dialog(), "oMainCompressCmb", "H.265");
        // The new codec has no smart mode, so the box is gone and the save must send 0 and not the
        // mode still stored.
        QCOMPARE(shown("oMainKcodeCmb"), "hidden");
        QCOMPARE(m_run->save(), "Saved!");
        QCOMPARE(streamsOf(Lenient).streams[0].smartMode, 0u);
    }

    // The opposite case: the stored codec itself lacks the stored mode, and nobody has changed
    // either.
    void leavesASmartModeThatItsCodecLacks()
    {
        Streams smart = streamsOf(Lenient);
        smart.streams[0].encodeFormat = CODEC_H264;
        smart.streams[0].bitRateType = BIT_RATE_VBR;
        smart.streams[0].smartMode = SMART_ADVANCED;
        SiteControl::device(Lenient).setRecord(KAVRIX_GET_STREAMCFG_EX, 1, smart);
        SiteControl::inject(Fault("KAVRIX_GetDeviceCapability")
                                .command(KAVRIX_CAP_ENCODE)
                                .alters<KAVRIX_VIDEO_ENCODE_CAP_S>(
                                    [](auto& all) { all.streamCaps[0].h264SmartModeNum = 0; }));
        m_run->open({Lenient}, "Encoding");
        // The mode is still listed so that it can be seen and switched off.
        QCOMPARE(shown("oMainKcodeCmb") + ' ' + shown("oMainIFrameEdt"), "Advanced Mode hidden");
        QCOMPARE(m_run->save(), "Saved!");
        // Without an edit the odd pair goes back as it came.
        QCOMPARE(lastWritten(), bytesOf(smart));

        chooseEntry(dialog(), "oMainKcodeCmb", "Off");
        // The interval was hidden but not lost, so Off shows the stored number again.
        QCOMPARE(shown("oMainIFrameEdt"), QString::number(smart.streams[0].iFrameInterval));
        QCOMPARE(m_run->save(), "Saved!");
        QCOMPARE(streamsOf(Lenient).streams[0].smartMode, uint32_t(SMART_OFF));
    }

    void keepsNumbersInTheirRanges()
    {
        m_run->open({Camera}, "Encoding");
        typeInto(dialog(), "oMainBitEdt", "99999");
        QTest::keyClick(child<QWidget>(dialog(), "oMainBitEdt"), Qt::Key_Return);
        // Return ends the typing in this edit and must not start a save.
        QVERIFY(!m_run->isBusy());
        typeInto(dialog(), "oSubBitEdt", "");
        typeInto(dialog(), "oSubIFrameEdt", "");
        QCOMPARE(m_run->save(), "Saved!");
        const Streams saved = streamsOf(Camera);
        // 99999 is brought down to 16384. The emptied edits of the sub stream go up to the lowest
        // values, 128 and 5.
        QCOMPARE((QList<uint>{saved.streams[0].bitRate, saved.streams[1].bitRate,
                              saved.streams[1].iFrameInterval}),
                 (QList<uint>{16384, 128, 5}));
        QCOMPARE(shown("oSubBitEdt"), "128");
    }

    void switchesTheThirdStreamOffWithTheSub()
    {
        m_run->open({Camera}, "Encoding");
        // Saves and then reads both switches from the device: "Saved! 11" means that the sub and
        // the third stream are on.
        const auto savedSwitches = [this] {
            const QString result = m_run->save();
            return QStringLiteral("%1 %2%3")
                .arg(result)
                .arg(streamsOf(Camera).streams[1].enabled)
                .arg(streamsOf(Camera).streams[2].enabled);
        };
        click(dialog(), "Enable Third");
        // The third stream can't run without the sub, so switching the sub off asks first. No
        // leaves both on, Yes turns both off.
        QCOMPARE(answer("No", [this] { click(dialog(), "Enable Sub"); }), 1);
        QCOMPARE(savedSwitches(), "Saved! 11");
        QCOMPARE(answer("Yes", [this] { click(dialog(), "Enable Sub"); }), 1);
        QCOMPARE(savedSwitches(), "Saved! 00");
        QVERIFY(!child<QWidget>(dialog(), "oThirdGroup")->isEnabled());
    }

    void changesTheCaptureModeOfItsOwnDeviceOnly()
    {
        m_run->open({Camera, Lenient}, "Encoding");
        const auto choose = [this] { chooseEntry(dialog(), "oCaptureCbo", "1920*1080@60"); };
        QCOMPARE(answer("No", choose), 1);
        // After No the box must go back, or it would show a mode that the camera doesn't have.
        QCOMPARE(shown("oCaptureCbo"), "2688*1520@30");
        QVERIFY(!m_run->isBusy());

        // Fails a single write, so the attempt after it can succeed without removing the fault.
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").next(1).failsWith(10));
        answer("Yes", choose);
        QCOMPARE(m_run->result(), "Unable to save!");
        // A refused write puts the box back just as No does.
        QCOMPARE(shown("oCaptureCbo"), "2688*1520@30");

        answer("Yes", choose);
        QCOMPARE(m_run->result(), "Saved!");
        // The sizes on offer depend on the capture mode, so the main stream follows it to
        // 1920*1080.
        QCOMPARE(shown("oMainResolutionCmb"), "1920*1080(1080P)");
        QCOMPARE(SiteControl::device(Lenient).calls("KAVRIX_SetDevConfig"), 0);

        // The next save brings the other camera into the same mode.
        QCOMPARE(m_run->save(), "Saved!");
        QCOMPARE(
            SiteControl::device(Lenient).record<KAVRIX_CAPTURE_MODE_S>(KAVRIX_GET_CAPTURE_MODE, 1).frameRate,
            60u);
    }

    void offersTheRatesOfTheAudioFormat()
    {
        auto expected = SiteControl::device(Camera).record<KAVRIX_AUDIO_CFG_S>(KAVRIX_GET_AUDIO_CFG, 1);
        m_run->open({Camera}, "Audio");
        chooseEntry(dialog(), "oEncodeFormatCbo", "AAC-LC");
        // The rates belong to the format: after the change the box stands at 16, and 48 can be
        // chosen.
        QCOMPARE(shown("oSampleRateCbo"), "16");
        chooseEntry(dialog(), "oSampleRateCbo", "48");
        click(dialog(), "oAudioOffRbtn");
        typeInto(dialog(), "oAudioGainEdt", "300");
        QTest::keyClick(child<QWidget>(dialog(), "oAudioGainEdt"), Qt::Key_Return);
        QCOMPARE(m_run->save(), "Saved!");
        expected.audioOff = 1;
        // Two separate lists that happen to share a number here: AAC-LC is format 6, and 48 is
        // rate 6.
        expected.audioFormat = expected.sampleRate = 6;
        // The typed 300 is above the range and ends as 255.
        expected.inputGain = 255;
        QCOMPARE(lastWritten(), bytesOf(expected));
    }

    // Platform 1 and 51 show different fields, so each row names the platform on which its field
    // can be filled in.
    void refusesIncompleteServers_data()
    {
        QTest::addColumn<int>("platform");
        QTest::addColumn<QString>("field");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("warning");
        QTest::newRow("address") << 1 << "oServerIPWgt"
                                 << "127.0.0.5"
                                 << "Please enter valid IP addresses.";
        // The address is emptied here too, yet the only message is about the platform, which is
        // therefore checked first.
        QTest::newRow("platform") << 7 << "oServerIPWgt"
                                  << ""
                                  << "Please enter platform communication type.";
        // The edits for the number and the ID don't take these characters, so both stay empty and
        // are refused as such.
        QTest::newRow("number") << 1 << "oDevNoEdt"
                                << "??"
                                << "The device number cannot be empty.";
        QTest::newRow("id") << 51 << "oDeviceIDEdt"
                            << "abc"
                            << "The device ID cannot be empty.";
        QTest::newRow("user") << 51 << "oUsernameEdt"
                              << ""
                              << "The username cannot be empty.";
    }
    void refusesIncompleteServers()
    {
        QFETCH(int, platform);
        QFETCH(QString, field);
        QFETCH(QString, text);
        QFETCH(QString, warning);
        setServer(uint32_t(platform));
        m_run->open({Camera}, "Intelligent Server");
        typeInto(dialog(), field, text);
        // Exactly one message is expected, so checking stops at the first fault, and no save
        // starts.
        QCOMPARE(messagesDuring([this] { click(dialog(), "Save"); }), QStringList{"Message: " + warning});
        QVERIFY(!m_run->isBusy());
    }

    void takesNoServerPortAboveTheLast()
    {
        setServer(1);
        m_run->open({Camera}, "Intelligent Server");
        typeInto(dialog(), "oServerPortEdt", "70000");
        m_run->save();
        // The last port is 65535. 7000 still fits, and the fifth digit would go beyond it.
        QCOMPARE(serverOf(Camera).serverPort, 7000u);
    }

    void sendsTheAccessCodeOnlyWhenItWasTyped()
    {
        const QString allSaved = "1 device(s) succeeded, 0 device(s) failed.";
        Server expected = setServer(1);
        m_run->open({Camera}, "Intelligent Server");
        QCOMPARE(shown("oCamerNoEdt"), "Süd 大门");
        QCOMPARE(m_run->save(), allSaved);
        // A save without an edit writes the same bytes back, including the mark that no code is
        // given.
        QCOMPARE(lastWritten(), bytesOf(expected));

        chooseEntry(dialog(), "oPlatformTypeCbo", "Video&Image Database");
        QCOMPARE(shown("oCamerNoEdt"), "hidden");
        chooseEntry(dialog(), "oCoordModeCbo", "Normalized Mode");
        // The report types begin as 1 + 4. Face takes the 1 away and Non-Motor Vehicle adds the 8,
        // which leaves 12.
        click(dialog(), "Face");
        click(dialog(), "Non-Motor Vehicle");
        QCOMPARE(m_run->save(), allSaved);
        expected.platformType = 51;
        expected.coordinateMode = 2;
        expected.reportDataTypes = 4 + 8;
        QCOMPARE(lastWritten(), bytesOf(expected));

        typeInto(dialog(), "oAccessCodeEdt", "s3cret");
        QCOMPARE(m_run->save(), allSaved);
        // Only now do the code and its mark appear in the record, since the page can't know a code
        // that was stored before.
        setRecordText(expected.accessCode, "s3cret");
        expected.accessCodeGiven = 1;
        QCOMPARE(lastWritten(), bytesOf(expected));
    }

    void sendsAnEmptiedAccessCode()
    {
        Server first = setServer(51);
        // The shown camera has a code and the other one has none, so a save that copied the mark
        // would be noticed.
        first.accessCodeGiven = 1;
        SiteControl::device(Camera).setRecord(KAVRIX_GET_INTELLIGENT_SERVER, 1, first);
        m_run->open({Camera, Lenient}, "Intelligent Server");
        const auto areGiven = [this] {
            m_run->save();
            return QList<int>{serverOf(Camera).accessCodeGiven, serverOf(Lenient).accessCodeGiven};
        };
        QCOMPARE(areGiven(), (QList<int>{1, 0}));
        // Emptying the field counts as typing: now both devices get an empty code that is marked
        // as given.
        typeInto(dialog(), "oAccessCodeEdt", "");
        QCOMPARE(areGiven(), (QList<int>{1, 1}));
        QCOMPARE(serverOf(Lenient).accessCode, "");
    }

    // The release point decides between a plain click and a short drag. Key 0 means that no key is
    // pressed before the typing.
    void replacesTheWholeDummyCode_data()
    {
        QTest::addColumn<QPoint>("release");
        QTest::addColumn<int>("key");
        QTest::newRow("click") << QPoint(60, 8) << 0;
        QTest::newRow("a click that moves") << QPoint(20, 8) << 0;
        QTest::newRow("another place by key") << QPoint(60, 8) << int(Qt::Key_End);
    }
    void replacesTheWholeDummyCode()
    {
        QFETCH(QPoint, release);
        QFETCH(int, key);
        setServer(51);
        m_run->open({Camera}, "Intelligent Server");
        QVERIFY(QTest::qWaitForWindowActive(dialog()));
        auto* code = child<QLineEdit>(dialog(), "oAccessCodeEdt");
        // The dummy in the edit stands for a code that the page doesn't know, so it must be
        // replaced as a whole, wherever the cursor was put.
        dragOver(code, {60, 8}, release);
        if (key)
            QTest::keyClick(code, Qt::Key(key));
        QTest::keyClicks(code, "s3cret");
        m_run->save();
        // If a single character of the dummy were left, it would be saved as part of the code.
        QCOMPARE(fromBytes(lastWritten()).accessCode, "s3cret");
    }

    void showsNoCodeThatItWillNotSend()
    {
        m_run->open({SeveralChannels}, "Intelligent Server");
        chooseEntry(dialog(), "oPlatformTypeCbo", "Video&Image Database");
        // The dummy text is remembered and not written out here, so the test doesn't depend on how
        // it looks.
        const QString dummy = shown("oAccessCodeEdt");
        typeInto(dialog(), "oAccessCodeEdt", "s3cret");
        // Leaves the page with the code typed but not saved, then goes to the next channel and
        // comes back.
        click(dialog(), "Image");
        child<QComboBox>(dialog(), "oIDCmb")->setFocus();
        QTest::keyClick(child<QComboBox>(dialog(), "oIDCmb"), Qt::Key_Down);
        click(dialog(), "Intelligent Server");
        chooseEntry(dialog(), "oPlatformTypeCbo", "Video&Image Database");
        // The typed code was dropped on the way, so the field must not look as if it would still
        // be sent.
        QCOMPARE(shown("oAccessCodeEdt"), dummy);
    }

    void keepsWhatWasSavedForTheOtherPlatform()
    {
        setServer(51);
        m_run->open({Camera}, "Intelligent Server");
        click(dialog(), "Face");
        m_run->save();
        // Of the types 1 + 4 from setServer(), Face has removed the 1.
        QCOMPARE(serverOf(Camera).reportDataTypes, 4u);
        chooseEntry(dialog(), "oPlatformTypeCbo", "KRT");
        m_run->save();
        QCOMPARE(serverOf(Camera).platformType, 1u);
        // The platform changes while the 4 that was saved for the former one stays in the record.
        QCOMPARE(serverOf(Camera).reportDataTypes, 4u);
    }

    // If the shown camera refuses the name, it must keep "user". If the other device refuses it,
    // the camera has already taken "new-1" and keeps that.
    void sendsNoRefusedValueWithTheOtherPlatform_data()
    {
        QTest::addColumn<QByteArray>("refusing");
        QTest::addColumn<QString>("userName");
        QTest::newRow("refused") << QByteArray(Camera) << "user";
        QTest::newRow("refused by another device") << QByteArray(Lenient) << "new-1";
    }
    void sendsNoRefusedValueWithTheOtherPlatform()
    {
        QFETCH(QByteArray, refusing);
        setServer(51);
        m_run->open({Camera, Lenient}, "Intelligent Server");
        typeInto(dialog(), "oUsernameEdt", "new-1");
        SiteControl::inject(Fault("KAVRIX_SetDevConfig").of(refusing).next(1).failsWith(10));
        QCOMPARE(m_run->save(), "1 device(s) succeeded, 1 device(s) failed.");
        // The typed name stays in the edit after the failure, so that it can be saved again.
        QCOMPARE(shown("oUsernameEdt"), "new-1");
        chooseEntry(dialog(), "oPlatformTypeCbo", "KRT");
        // The second save starts from what the first one left, and must not bring the refused name
        // in either.
        for (int saves = 0; saves < 2; ++saves) {
            QCOMPARE(m_run->save(), "2 device(s) succeeded, 0 device(s) failed.");
            QCOMPARE(serverOf(Camera).platformType, 1u);
            QTEST(QString(serverOf(Camera).userName), "userName");
        }
    }

    void leavesEachDeviceWhatThePlatformDoesntShow()
    {
        const auto setTexts = [](const char* address, const QString& text) {
            Server server = serverOf(address);
            setRecordText(server.deviceNo, text);
            setRecordText(server.userName, text);
            SiteControl::device(address).setRecord(KAVRIX_GET_INTELLIGENT_SERVER, 1, server);
        };
        // Gives the device number first and the user name second.
        const auto textsOf = [](const char* address) {
            const Server server = serverOf(address);
            return QString(server.deviceNo) + ' ' + server.userName;
        };
        setServer(51);
        setTexts(Camera, "first");
        setTexts(Lenient, "second");
        m_run->open({Camera, Lenient}, "Intelligent Server");
        const QString allSaved = "2 device(s) succeeded, 0 device(s) failed.";
        QCOMPARE(m_run->save(), allSaved);
        // Platform 51 shows the user name but not the device number. So the name goes to both
        // devices, and each keeps its own number.
        QCOMPARE(textsOf(Camera), "first first");
        QCOMPARE(textsOf(Lenient), "second first");

        setTexts(Lenient, "second");
        chooseEntry(dialog(), "oPlatformTypeCbo", "KRT");
        QCOMPARE(m_run->save(), allSaved);
        // With the other platform it is the reverse: the number is copied and the user name stays.
        QCOMPARE(textsOf(Lenient), "first second");

        typeInto(dialog(), "oDevNoEdt", "new-1");
        // A device's own values must be read before they can be kept. When that fails, the device
        // counts as failed and nothing is written to it.
        SiteControl::inject(
            Fault("KAVRIX_GetDevConfig").of(Lenient).command(KAVRIX_GET_INTELLIGENT_SERVER).failsWith(10));
        QCOMPARE(m_run->save(), "1 device(s) succeeded, 1 device(s) failed.");
        QCOMPARE(textsOf(Camera), "new-1 first");
        QCOMPARE(textsOf(Lenient), "first second");
    }

private:
    static Server fromBytes(const QByteArray& bytes)
    {
        Server server{};
        // Copies the bytes, as the array need not be aligned for the structure. It must hold at
        // least sizeof server bytes.
        std::memcpy(&server, bytes.constData(), sizeof server);
        return server;
    }

    /// The text of a box or an edit; in brackets when it is disabled.
    QString shown(const QString& name) const
    {
        const QWidget* field = child<QWidget>(dialog(), name);
        // A combo box has its text under another property name than an edit. A widget with neither
        // property gives an empty text.
        const QString text =
            field->property(qobject_cast<const QComboBox*>(field) ? "currentText" : "text").toString();
        return !field->isVisible() ? "hidden" : field->isEnabled() ? text : '(' + text + ')';
    }

    /// Presses the button in every question that the action raises, and counts them.
    static int answer(const QString& button, const std::function<void()>& action)
    {
        int questions = 0;
        answerDuring(action, [&](QWidget* window) {
            // Windows of another kind are neither pressed nor counted, as && stops before the
            // click.
            questions += qobject_cast<CMsgDlg*>(window) && click(window, button);
        });
        return questions;
    }

    static Server setServer(uint32_t platform)
    {
        Server server = serverOf(Camera);
        server.platformType = platform;
        server.serverPort = 5196;
        // A sum of single bits, so the tests can follow each box being switched on its own.
        server.reportDataTypes = 1 + 4;
        setRecordText(server.cameraNo, "Süd 大门");
        setRecordText(server.deviceNo, "no-1");
        setRecordText(server.deviceId, "4711");
        setRecordText(server.userName, "user");
        SiteControl::device(Camera).setRecord(KAVRIX_GET_INTELLIGENT_SERVER, 1, server);
        // Reads the record back, so the expectation is what the device really holds after the
        // write.
        return serverOf(Camera);
    }
};

QTEST_MAIN(SavedPages)
#include "SavedPages.moc"
