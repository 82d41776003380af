/*
 * Works the page for texts on the picture through its dialog and compares the contents and style
 * records that the simulated devices hold afterwards. Site describes those devices, and init()
 * sets them up anew for each test. A test calls open(), makes an edit and asks m_run->result() for
 * the message it led to, or "nothing was sent". Then shown(), position() and styleOf() read the
 * device and not the page. The number of calls of Set shows that an edit was sent once and not
 * more often.
 */
#include "channelsettings/CAdvOSDWgt.h"
#include "channelsettings/CChannelListDlg.h"
#include "channelsettings/CTableRowData.h"
#include "support/ChannelDialogTest.h"
#include "support/ModalAnswers.h"
#include "support/Mouse.h"
#include "support/Typing.h"

#include <QCheckBox>
#include <QColorDialog>
#include <QHeaderView>
#include <QTableWidget>

namespace
{
// The channels are given as a list, where names can be set, or as a bare number. Both cameras of
// type 2 have two channels, so that a test can switch or copy to the second one.
const char* const Site = R"({"devices": [
    {"address": "10.64.0.1", "type": 2, "channels": [{"name": "Yard"}, {"name": "Shed"}]},
    {"address": "10.64.0.2", "type": 2, "channels": 2},
    {"address": "10.64.0.3", "profile": "poor", "channels": [{"name": "Cellar"}]},
    {"address": "10.65.0.1", "type": 101, "profile": "recorder",
     "channels": [{"access": 2, "name": "Gate"}, {"access": 2}]}]})";
const char* const Camera = "10.64.0.1";
const char* const OtherCamera = "10.64.0.2";
const char* const PoorCamera = "10.64.0.3";
const char* const Recorder = "10.65.0.1";
const char* const Set = "KAVRIX_SetDevConfig";

// Channels count from 1 here, while the areas inside the record are indexed from 0.
KAVRIX_OSD_CONTENT_S content(const char* address, int channel = 1)
{
    return SiteControl::device(address).record<KAVRIX_OSD_CONTENT_S>(KAVRIX_GET_OSD_CONTENT_CFG, channel);
}

KAVRIX_OSD_CONTENT_STYLE_S styleOf(const char* address, int channel = 1)
{
    return SiteControl::device(address).record<KAVRIX_OSD_CONTENT_STYLE_S>(KAVRIX_GET_OSD_CONTENT_STYLE_CFG,
                                                                           channel);
}

/// The contents of the enabled areas as "area:type:text".
QString shown(const char* address)
{
    // Skips areas that are off and contents of type 0. "2:1:North" is the text North with type 1
    // in area 2; a content without text ends in its colon, as in "0:2:".
    QStringList texts;
    const KAVRIX_OSD_CONTENT_S record = content(address);
    for (const KAVRIX_OSD_AREA_S& area : record.areas) {
        for (const KAVRIX_OSD_CONTENT_INFO_S& one : area.contents) {
            // The text goes in last, so a percent sign in it can't be taken for a place to fill.
            if (area.enabled && one.contentType)
                texts << QString("%1:%2:%3").arg(area.areaId).arg(one.contentType).arg(one.text);
        }
    }
    return texts.join(' ');
}

QPoint position(const char* address, int area)
{
    // Stored positions are a hundred times the number in the edit: typing 7 stores 700.
    return {int(content(address).areas[area].x), int(content(address).areas[area].y)};
}
} // namespace

/// The page of the on-screen display in its dialog, read back from the devices.
class OsdPage : public ChannelDialogTest
{
    Q_OBJECT

private slots:
    void init() { begin(Site); }
    void cleanup() { end(); }

    void savesEachEditOfARowOnce()
    {
        open({Camera, OtherCamera});
        // The click ticks the row, but the row has no content yet and so there is nothing to save.
        clickOn(table()->cellWidget(2, 1));
        QVERIFY(box(2)->isChecked());
        QCOMPARE(m_run->result(), "nothing was sent");
        QCOMPARE(type(2, "<North"), "Saved!");
        // The same text again is no change and must not reach the device.
        QCOMPARE(type(2, "<North"), "nothing was sent");
        QCOMPARE(choose(3, "<Time>"), "Saved!");
        // Area3 is the area with number 2, where row 2 already has its text, so the two contents
        // share it from now on.
        chooseEntry(table()->cellWidget(3, 2), "oAreaCbo", "Area3");
        QCOMPARE(m_run->result(), "Saved!");
        clickOn(box(0));
        QCOMPARE(m_run->result(), "Saved!");
        for (const char* address : {Camera, OtherCamera}) {
            QCOMPARE(shown(address), "1:1:Yard 2:1:<North 2:16:");
            // One write each for the text, the time, the area and the tick. The repeated text adds
            // none.
            QCOMPARE(SiteControl::device(address).calls(Set), 4);
        }

        // The row already holds a free text, so choosing <Custom> keeps that text.
        QCOMPARE(choose(2, "<Custom>"), "nothing was sent");
        QCOMPARE(combo(2)->currentText(), "<North");
        // After reopening, the rows are built from the device: the unticked date is gone and the
        // others move up.
        reopen(Camera);
        QCOMPARE(rows(), "+Yard +<North +<Time>");
    }

    void savesWhatIsBeingTypedBeforeItCloses()
    {
        open({Camera});
        // Typing counts as finished when the focus leaves the box, and without an active window
        // there is no focus to lose.
        QVERIFY(QTest::qWaitForWindowActive(dialog()));
        clickOn(combo(2)->lineEdit());
        QTest::keyClicks(combo(2), "North");
        click(dialog(), "CustomCloseBtn");
        // The pending text is saved before the dialog goes, so the test waits for the dialog to
        // vanish before it reads the device.
        QTRY_VERIFY_WITH_TIMEOUT(!dialog(), ChannelDialogRun::Patience);
        QCOMPARE(shown(Camera), "0:2: 1:1:Yard 2:1:North");
    }

    void checksAllRowsByTheHeader()
    {
        open({Camera});
        // The first click unticks everything and leaves no content, the second brings both rows
        // back. An empty expected text therefore also stands for an unticked header box.
        for (const char* expected : {"", "0:2: 1:1:Yard"}) {
            clickOn(table()->horizontalHeader()->viewport(), {15, 15});
            QCOMPARE(m_run->result(), "Saved!");
            QCOMPARE(shown(Camera), expected);
            QCOMPARE(child<QCheckBox>(page(), "oHeaderBox")->checkState(),
                     *expected ? Qt::Checked : Qt::Unchecked);
        }
        QCOMPARE(rows(), "+<Date & Time> +Yard");
        // One write for each click, however many rows it changes.
        QCOMPARE(SiteControl::calls(Set), 2);
    }

    void keepsTheTypeOfTheFirstEntry()
    {
        open({PoorCamera});
        QCOMPARE(combo(0)->currentIndex(), 0);
        QCOMPARE(type(1, "Vault"), "Saved!");
        // Row 1 shares area 0 with the first entry here. Saving it must leave that entry its type
        // 2.
        QCOMPARE(shown(PoorCamera), "0:2: 0:1:Vault");
    }

    void movesATextByMouseAndByNumbers()
    {
        open({Camera});
        // The edit has the focus during the drag, so the Return below ends an edit whose number
        // was set by the drag and not by typing.
        child<QWidget>(page(), "oOSDXEdit")->setFocus();
        dragOver(child<QWidget>(page(), "oLivePlayWgt"), {10, 8}, {165, 94});
        QCOMPARE(m_run->result(), "Saved!");
        QTest::keyClick(child<QWidget>(page(), "oOSDXEdit"), Qt::Key_Return);
        QCOMPARE(m_run->result(), "nothing was sent");
        // The edit shows 50 for the stored 5031. If Return sent the rounded number, the text would
        // jump to 5000.
        QCOMPARE(position(Camera, 0), QPoint(5031, 5000));
        QCOMPARE(child<QLineEdit>(page(), "oOSDXEdit")->text(), "50");

        clickOn(table()->cellWidget(1, 1));
        // The third digit of 991 is not taken: 99 is stored as 9900.
        typeInto(page(), "oOSDYEdit", "991");
        QTest::keyClick(child<QWidget>(page(), "oOSDYEdit"), Qt::Key_Return);
        QCOMPARE(m_run->result(), "Saved!");
        QCOMPARE(position(Camera, 1), QPoint(200, 9900));
        typeInto(page(), "oOSDXEdit", "7");
        // The click on another row ends the typing. The 7 belongs to row 1, which was selected
        // while it was typed, and not to the newly selected row 0.
        clickOn(table()->cellWidget(0, 1));
        QCOMPARE(m_run->result(), "Saved!");
        QCOMPARE(position(Camera, 1), QPoint(700, 9900));
        QCOMPARE(SiteControl::calls(Set), 3);
    }

    void savesAndCopiesTheStyle()
    {
        open({Camera});
        // The alignment is kept for each area and applies to the selected row, so the choice must
        // end up in alignments[1] and leave alignments[0] at 0.
        clickOn(table()->cellWidget(1, 1));
        chooseEntry(page(), "oAlignCbo", "Right");
        QCOMPARE(m_run->result(), "Saved!");
        clickOn(table()->cellWidget(0, 1));
        QCOMPARE(pickColor(Qt::blue, "Cancel"), "nothing was sent");
        QCOMPARE(pickColor(Qt::red, "OK"), "Saved!");
        chooseEntry(page(), "oDateFmtCbo", "MM-dd-yyyy");
        QCOMPARE(m_run->result(), "Saved!");
        answerDuring([this] { click(dialog(), "Copy To"); },
                     [](QWidget* window) {
                         // The handler is called for other windows as well, so it acts on the
                         // channel list alone.
                         if (qobject_cast<CChannelListDlg*>(window)) {
                             for (const char* button : {"oChnAllCheck", "OSD Style", "Save"})
                                 click(window, button);
                         }
                     });
        QCOMPARE(m_run->result(), "Completed. 1 channel(s) succeeded, 0 channel(s) failed.");
        // The source and the copy must hold the same style: red, the second date format, and Right
        // for area 1 only.
        for (const int channel : {1, 2}) {
            const KAVRIX_OSD_CONTENT_STYLE_S saved = styleOf(Camera, channel);
            QCOMPARE((QList<uint>{saved.fontColor, saved.dateFormat, saved.alignments[0], saved.alignments[1],
                                  saved.minMargin}),
                     (QList<uint>{0xFF0000, 1, 0, 1, 1}));
        }
        // A change of style must not write the contents along with it.
        QCOMPARE(SiteControl::calls(Set, KAVRIX_SET_OSD_CONTENT_CFG), 0);
    }

    void uploadsAPictureToItsOwnDevice()
    {
        const QTemporaryDir folder;
        QImage logo(8, 8, QImage::Format_RGB32);
        logo.fill(Qt::red);
        QVERIFY(logo.save(folder.filePath("logo.png")));
        open({Camera, OtherCamera});
        QCOMPARE(choose(2, "<Picture Overlay>"), "Saved!");
        // A picture is a content of type 21, and its text carries the transparency, 0 at first.
        QCOMPARE(shown(Camera), "0:2: 1:1:Yard 2:21:0");
        typeInto(table()->cellWidget(2, 3), "oTransparencyEdt", "209"); // the last digit is too much
        QTest::keyClick(child<QWidget>(table()->cellWidget(2, 3), "oTransparencyEdt"), Qt::Key_Return);
        QCOMPARE(m_run->result(), "Saved!");
        QCOMPARE(shown(Camera), "0:2: 1:1:Yard 2:21:20");

        // No file has been chosen yet, so the upload fails with a message.
        click(page(), "Upload");
        QCOMPARE(m_run->result(), "Unable to save!");
        chooseFile(folder.filePath("logo.png"), [this] { click(page(), "oPicFileBtn"); });
        click(page(), "Upload");
        QCOMPARE(m_run->result(), "Saved!");
        // Other edits go to both opened cameras, but the picture goes to the shown one alone.
        QCOMPARE(SiteControl::device(OtherCamera).calls("KAVRIX_ImportFile"), 0);
        QVERIFY(child<QWidget>(page(), "oUploadPicFileEdt")->isVisible());
        // The upload fields belong to a picture row and disappear with the selection of another.
        clickOn(table()->cellWidget(0, 1));
        QVERIFY(!child<QWidget>(page(), "oUploadPicFileEdt")->isVisible());
    }

    /// The press on Upload ends the typing, and so starts a save just before the upload.
    void givesOneResultForASaveAndAnUpload()
    {
        open({Camera, OtherCamera});
        QCOMPARE(choose(2, "<Picture Overlay>"), "Saved!");
        // Slows the writes of the second camera down, so that the save is still running when the
        // upload is asked for.
        SiteControl::inject(Fault(Set).of(OtherCamera).takes(2));
        typeInto(table()->cellWidget(2, 3), "oTransparencyEdt", "20");
        QTest::keyClick(child<QWidget>(table()->cellWidget(2, 3), "oTransparencyEdt"), Qt::Key_Return);
        child<QPushButton>(page(), "oSaveBtn")->click();
        // The upload waits for the running save. Its call appears while result() lets the work go
        // on, and the one message covers both.
        QCOMPARE(SiteControl::calls("KAVRIX_ImportFile"), 0);
        QCOMPARE(m_run->result(), "Unable to save!");
        QCOMPARE(SiteControl::calls("KAVRIX_ImportFile"), 1);
        // The failure comes from the upload, for which no file was chosen; the save before it did
        // reach the slow camera.
        QCOMPARE(shown(OtherCamera), "0:2: 1:1:Yard 2:21:20");
    }

    void writesAndShowsWholeContentsOnRequest()
    {
        open({Camera, OtherCamera});
        KAVRIX_OSD_CONTENT_S record = content(Camera);
        record.areas[0].enabled = 0;
        // Writes the whole record for the shown camera straight away, without the dialog becoming
        // busy.
        emit child<CAdvOSDWgt>(dialog())->sigNVRInitOSDContent(record);
        QVERIFY(!m_run->isBusy());
        QCOMPARE(shown(Camera), "1:1:Yard");

        KAVRIX_OSD_CONTENT_STYLE_S style = styleOf(Camera);
        style.fontColor = 0x123456;
        dialog()->slotshowWaitDlg();
        CCfgCenterThread* engine = m_run->engine();
        // With the engine as context, the timer runs the function in the thread of the engine,
        // from which this signal is meant to come. The copies are const in a lambda unless it is
        // mutable.
        QTimer::singleShot(0, engine,
                           [=]() mutable { emit engine->sigImportEnd("Imported", 0, style, record); });
        QCOMPARE(m_run->result(), "Imported");
        QCOMPARE(rows(), "+Yard");
        QCOMPARE(child<QLineEdit>(page(), "oFontColorEdt")->text(), "#123456");
        // The one call is the request at the start. Showing imported records must not send them
        // back.
        QCOMPARE(SiteControl::calls(Set), 1);
    }

    void namesTheChannelOfARecorder()
    {
        open({Recorder});
        // On a recorder the first two rows are fixed to the channel name and the time, so only the
        // third can be chosen freely.
        QVERIFY(!combo(0)->isEnabled() && !combo(1)->isEnabled() && combo(2)->isEnabled());
        QVERIFY(!child<QWidget>(page(), "oAlignCbo")->isVisible());
        for (const int area : {0, 1})
            QCOMPARE(combo(area)->currentText(), CAdvOSDWgt::defaultContentText(area));
        // The new name is not sent by itself. It goes out with the save of row 2, which is why a
        // single call carries both.
        typeInto(dialog(), "oNameEdt", "Main gate");
        QCOMPARE(type(2, "East"), "Saved!");
        QCOMPARE(shown(Recorder), "0:12:Main gate 1:2: 1:1:East");
        // Going to the other channel and back shows that the name was kept.
        chooseEntry(dialog(), "oIDCmb", "Channel 002");
        chooseEntry(dialog(), "oIDCmb", "Channel 001");
        QCOMPARE(dialog()->channelName(), "Main gate");
        QCOMPARE(SiteControl::calls(Set), 1);
    }

    void emptiesARowSilently()
    {
        QTableWidget cells(1, CTableRowData::ColumnCount);
        // Declared after the table, so that the row is destroyed before the cells it uses.
        CTableRowData row(0, &cells);
        row.setAreaCount(2);
        row.setContentTypes({OsdRules::Custom, OsdRules::Name});
        row.setRow({true, 1, OsdRules::Custom, "North"});
        // Set up after setRow(), so it records signals of the clearing alone.
        const QSignalSpy moved(&row, &CTableRowData::sigAreaIDChanged);
        row.clearSelectors();
        QVERIFY(!row.hasText() && row.row().area < 0 && moved.isEmpty());
    }

    // Each function stands for something the page needs before it may save: its records, the
    // picture with its size, and the support for texts.
    void savesNothingWithoutRecords_data()
    {
        QTest::addColumn<QByteArray>("function");
        QTest::newRow("no records") << QByteArray("KAVRIX_GetDevConfig");
        QTest::newRow("no stream") << QByteArray("KAVRIX_RealPlayByUrl");
        QTest::newRow("no display") << QByteArray("KAVRIX_GetDeviceCapability");
    }
    void savesNothingWithoutRecords()
    {
        QFETCH(QByteArray, function);
        open({Camera});
        // The fault is bound to channel 2, so the dialog opens well on channel 1 and meets it on
        // the change of channel.
        Fault fault = Fault(function).channel(2);
        SiteControl::inject(
            function.endsWith("Capability")
                ? fault.alters<KAVRIX_OSD_CAP_S>([](KAVRIX_OSD_CAP_S& cap) { cap.osdSupported = 0; })
                : fault.failsWith(10));
        // Answers the messages about the failed channel so they can't block the test. Their text
        // doesn't matter here.
        messagesDuring([this] {
            chooseEntry(dialog(), "oIDCmb", "Channel 002");
            QCoreApplication::processEvents();
        });
        // Tries three ways to a save: a drag, a style box and the slot of the Save button.
        dragOver(child<QWidget>(page(), "oLivePlayWgt"), {10, 8}, {100, 100});
        child<QComboBox>(page(), "oFontSizeCbo")->setCurrentIndex(0);
        dialog()->on_oSaveBtn_clicked();
        QCOMPARE(m_run->result(), "nothing was sent");
    }

    void leadsTheKeyboardThroughItsRows()
    {
        open({PoorCamera});
        child<QWidget>(page(), "oTimeFmtCbo")->setFocus();
        QStringList visited;
        for (int stop = 0; stop < 9; ++stop) {
            QTest::keyClick(dialog()->focusWidget(), Qt::Key_Tab);
            visited << dialog()->focusWidget()->objectName();
        }
        // Empty entries are widgets without a name. The pattern repeats once for each of the two
        // rows, then come the two positions and the alignment.
        QCOMPARE(visited.join(','),
                 ",oAreaCbo,oContentCbo,,oAreaCbo,oContentCbo,oOSDXEdit,oOSDYEdit,oAlignCbo");
        QCOMPARE(SiteControl::calls(Set), 0);
    }

private:
    QWidget* page() const { return child<CAdvOSDWgt>(dialog()); }
    QTableWidget* table() const { return child<QTableWidget>(page()); }
    QCheckBox* box(int row) const { return child<QCheckBox>(table()->cellWidget(row, 0)); }
    // Column 0 holds the tick, column 2 the area and column 3 the content.
    QComboBox* combo(int row) const { return child<QComboBox>(table()->cellWidget(row, 3)); }

    void open(const QStringList& addresses)
    {
        m_run->open(addresses)->on_oOSDBtn_clicked();
        // Sends the pending layout requests now, so that cells have their final place before a
        // test clicks at coordinates.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
    }

    void reopen(const QString& address)
    {
        // The old dialog has to be closed first, or the rows could come from it and not from the
        // device.
        QVERIFY(m_run->leavesNothingOpen());
        open({address});
    }

    QString rows() const
    {
        QStringList texts;
        // A ticked row begins with a plus. Empty rows at the end leave just blanks, which
        // trimmed() takes away.
        for (int row = 0; row < table()->rowCount(); ++row)
            texts << (box(row)->isChecked() ? "+" : "") + combo(row)->currentText();
        return texts.join(' ').trimmed();
    }

    QString type(int row, const QString& text)
    {
        clickOn(combo(row)->lineEdit());
        // Selects the old text so that the new one replaces it. Return ends the edit and starts
        // the save.
        QTest::keyClick(combo(row), Qt::Key_A, Qt::ControlModifier);
        QTest::keyClicks(combo(row), text);
        QTest::keyClick(combo(row), Qt::Key_Return);
        return m_run->result();
    }

    /// Opens the list with the mouse and takes the entry from it.
    QString choose(int row, const QString& entry)
    {
        // Eight pixels from the right edge lies the arrow; a click further left would go into the
        // text.
        clickOn(combo(row), {combo(row)->width() - 8, 12});
        QAbstractItemView* list = combo(row)->view();
        // This just moves the highlight. Return then takes the entry as a user would, which makes
        // the box report a choice.
        list->setCurrentIndex(list->model()->index(combo(row)->findText(entry), 0));
        QTest::keyClick(list, Qt::Key_Return);
        return m_run->result();
    }

    QString pickColor(const QColor& color, const char* button)
    {
        answerDuring([this] { click(page(), "oFontColorBtn"); },
                     [&](QWidget* window) {
                         if (auto* dialog = qobject_cast<QColorDialog*>(window)) {
                             dialog->setCurrentColor(color);
                             click(dialog, button);
                         }
                     });
        return m_run->result();
    }
};

QTEST_MAIN(OsdPage)
#include "OsdPage.moc"
