/*
 * Drives the configuration dialog with real clicks and keystrokes, then compares what it
 * announced, showed as a toast and left in the settings file. Each test starts from settings
 * written into a fresh program folder; open() then shows a dialog over them and gathers its change
 * signals in m_announced. Tests that need other settings write them before open(), because the
 * dialog takes its state from what is stored by then. A default-constructed CUpgParamCfg serves as
 * the view of what is currently stored.
 */
#include "base/Common.h"
#include "clientconfig/SysConfigDlg.h"
#include "support/FullDisk.h"
#include "support/ModalAnswers.h"
#include "support/Mouse.h"
#include "support/ProgramFolder.h"
#include "support/Toast.h"
#include "support/WarningGuard.h"
#include "support/Widgets.h"

#include <QtTest>

/// The client configuration, from its fields to the settings file.
class Options : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test runs this before each test function and again before each data row, so no row sees
    // the settings another one saved.
    void init()
    {
        m_folder = std::make_unique<ProgramFolder>();
        setConfigValue("ThreadCount", 10);
        setConfigValue("IsAsk", true);
        setConfigValue("UpgradeStartTime", "2030-01-02 03:04");
        setConfigValue("UpgradeEndTime", "2030-01-02 05:00");
        // One Options object serves all tests, so announcements and a toast left by the previous
        // one have to be dropped here.
        m_announced.clear();
        takeToast();
    }
    void cleanup()
    {
        // The dialog goes before the program folder that holds its settings.
        m_dialog.reset();
        m_folder.reset();
    }

    void savesAllPages()
    {
        open();
        auto* count = child<QLineEdit>(m_dialog.get(), "labNumChoose");
        count->setFocus();
        count->selectAll();
        // The letter and the too large number have to end as 60 once Tab leaves the field, and Tab
        // must move on to the time check box.
        QTest::keyClicks(count, "7x59\t");
        QCOMPARE(count->text(), QString("60"));
        QCOMPARE(QApplication::focusWidget()->objectName(), QString("cbxTimeState"));
        auto* start = child<QDateTimeEdit>(m_dialog.get(), "dateTimeEditStart");
        // init() stores no UpgradeTimeEnable, so the box starts unticked and the time fields are
        // disabled until it is clicked.
        QVERIFY(!start->isEnabled());
        click(m_dialog.get(), "cbxTimeState");
        QVERIFY(start->isEnabled());
        click(m_dialog.get(), "cbxAutoCheck");

        QWidget* page = showPage(1);
        QCOMPARE(child<QLineEdit>(page)->text(), getAppDir());
        const QString folder = m_folder->path() + "res";
        chooseFile(folder, [&] { click(page, "Browse"); });
        // The second, empty choice must leave the folder from the first one in place; the check of
        // AbnormalFilePath below relies on it.
        chooseFile({}, [&] { click(page, "Browse"); });
        QVERIFY(click(showPage(2), "Ask Every Time"));
        click(m_dialog.get(), "OK");

        QCOMPARE(takeToast(), QString("Client configurations saved successfully."));
        QCOMPARE(m_dialog->result(), int(QDialog::Accepted));
        QCOMPARE(m_announced.size(), 1);
        // The same checks run on the announced parameters and on a newly constructed set, so the
        // listeners and the stored settings must agree.
        for (const CUpgParamCfg& param : {m_announced[0], CUpgParamCfg()}) {
            QCOMPARE(param.m_nThreadCount, 60);
            QVERIFY(param.m_bTimeEnable && param.m_bAutoCheck);
            QCOMPARE(param.m_oStartTime, QDateTime({2030, 1, 2}, {3, 4}));
        }
        QCOMPARE(getConfigValue("AbnormalFilePath").toString(), folder);
        QVERIFY(!getConfigValue("IsAsk").toBool());

        // Pressing OK with nothing changed must not announce again, so the count stays at 1.
        open();
        click(m_dialog.get(), "OK");
        QCOMPARE(m_announced.size(), 1);
    }

    void takesATimeAsItIsShown_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::newRow("as shown") << "2026/12/27 2:00";
        QTest::newRow("with zeros") << "2026/12/27 02:00";
        QTest::newRow("digits alone") << "202612270200";
    }
    // Every spelling has to give 2026-12-27 02:00 from four starting states in three field visits,
    // twelve entries a row. The start field is visited twice to cover a return to it.
    void takesATimeAsItIsShown()
    {
        QFETCH(QString, typed);
        // Without this the time fields would be disabled and take no keys.
        setConfigValue("UpgradeTimeEnable", true);
        open();
        for (const char* name : {"dateTimeEditStart", "dateTimeEditEnd", "dateTimeEditStart"}) {
            auto* edit = child<QDateTimeEdit>(m_dialog.get(), name);
            edit->setFocus(Qt::TabFocusReason);
            enum { SelectsYear, SelectsAll, Clicks, PressesHome };
            for (const int start : {SelectsYear, SelectsAll, Clicks, PressesHome}) {
                // Each part differs from the expected time, so a part that the typing missed shows
                // up in the comparison.
                edit->setDateTime(QDateTime({2025, 10, 31}, {23, 45}));
                if (start == SelectsYear)
                    edit->setSelectedSection(QDateTimeEdit::YearSection);
                else if (start == SelectsAll)
                    QTest::keyClick(edit, Qt::Key_A, Qt::ControlModifier);
                else if (start == Clicks)
                    clickOn(edit->findChild<QLineEdit*>(), {12, 10});
                else
                    QTest::keyClick(edit, Qt::Key_Home);
                for (const QChar sign : typed) {
                    // On many keyboards the colon needs Shift, so the field first gets a bare
                    // Shift press, which must not disturb the half-typed time.
                    if (sign == ':')
                        QTest::keyPress(edit, Qt::Key_Shift);
                    QTest::keyClicks(edit, sign);
                }
                QCOMPARE(edit->dateTime(), QDateTime({2026, 12, 27}, {2, 0}));
            }
        }
    }

    // The cursor counts characters in "2025/10/9 23:45": 4 is just behind the year, 8 is before
    // the day and 15 is the end of the text.
    void takesThePartOfATimeThatIsClicked_data()
    {
        QTest::addColumn<int>("cursor");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("text");
        QTest::newRow("year") << 4 << "2026"
                              << "2026/10/9 23:45";
        QTest::newRow("day") << 8 << "16"
                             << "2025/10/16 23:45";
        QTest::newRow("minute") << 15 << "30"
                                << "2025/10/9 23:30";
        // Backspace takes the 5 off 2025 and the 6 makes it 2026, so a click must also allow
        // correcting a single digit.
        QTest::newRow("last digit") << 4 << "\b6"
                                    << "2026/10/9 23:45";
    }
    /// Who sees a mistake clicks into the same part once more.
    void takesThePartOfATimeThatIsClicked()
    {
        QFETCH(int, cursor);
        QFETCH(QString, typed);
        QFETCH(QString, text);
        setConfigValue("UpgradeTimeEnable", true);
        open();
        auto* edit = child<QDateTimeEdit>(m_dialog.get(), "dateTimeEditStart");
        auto* line = edit->findChild<QLineEdit*>();
        for (const char* time : {"first", "second"}) {
            edit->setDateTime(QDateTime({2025, 10, 9}, {23, 45}));
            // Moves right pixel by pixel until the line edit reports the wanted cursor position,
            // which keeps the test independent of font widths.
            QPoint place(0, 10);
            while (line->cursorPositionAt(place) < cursor)
                ++place.rx();
            clickOn(line, place);
            QTest::keyClicks(edit, typed);
            QVERIFY2(edit->text() == text, qPrintable(time + (" time: " + edit->text())));
        }
    }

    void aHalfTypedPartIsTypedAnewAfterALookAtAnotherWindow()
    {
        setConfigValue("UpgradeTimeEnable", true);
        open();
        auto* edit = child<QDateTimeEdit>(m_dialog.get(), "dateTimeEditStart");
        edit->setDateTime(QDateTime({2025, 10, 31}, {23, 45}));
        edit->setFocus();
        QTest::keyClick(edit, Qt::Key_Home);
        // Leaves the year half typed when the focus goes.
        QTest::keyClicks(edit, "20");
        QWidget mail;
        mail.show();
        QApplication::setActiveWindow(&mail);
        QVERIFY(!edit->hasFocus());
        QApplication::setActiveWindow(m_dialog.get());
        QVERIFY(edit->hasFocus());
        // The year must start afresh here instead of continuing after the earlier 20. Day and time
        // were not typed and keep 31 and 23:45.
        QTest::keyClicks(edit, "2026/12");
        QCOMPARE(edit->text(), "2026/12/31 23:45");
    }

    void savesNothingAfterARefusalOrCancel()
    {
        const QByteArray before = m_folder->read("res/config.ini");
        open();
        click(m_dialog.get(), "Ask Every Time");
        click(m_dialog.get(), "cbxTimeState");
        // init() stores the start as 03:04 on the same day, so both times are now equal, and equal
        // times must be refused too.
        child<QDateTimeEdit>(m_dialog.get(), "dateTimeEditEnd")->setTime({3, 4});
        QCOMPARE(messagesDuring([&] { click(m_dialog.get(), "OK"); }),
                 QStringList("Message: The start time should be earlier than the end time."));
        QVERIFY(m_dialog->isVisible());
        click(m_dialog.get(), "Cancel");
        QVERIFY(!m_dialog->isVisible() && m_announced.isEmpty() && takeToast().isEmpty());
        // Comparing the whole file also catches a changed value that no other check here asks for.
        QCOMPARE(m_folder->read("res/config.ini"), before);
    }

    void asksAboutAWaitingTask_data()
    {
        QTest::addColumn<QString>("answer");
        QTest::addColumn<bool>("stillWaits");
        QTest::newRow("start it") << "OK" << false;
        QTest::newRow("don't") << "Cancel" << true;
    }
    // Unticking the time while a task waits brings up a question. Either answer saves the unticked
    // time; the answer decides only whether the task stays enabled, both in the announcement and
    // in the stored settings.
    void asksAboutAWaitingTask()
    {
        QFETCH(QString, answer);
        setConfigValue("UpgradeTimeEnable", true);
        setConfigValue("UpgradeTaskEnable", true);
        open();
        click(m_dialog.get(), "cbxTimeState");
        answerDuring([&] { click(m_dialog.get(), "OK"); }, [&](QWidget* box) { click(box, answer); });
        QCOMPARE(m_announced.size(), 1);
        QVERIFY(!m_announced[0].m_bTimeEnable);
        QTEST(m_announced[0].m_bTaskEnable, "stillWaits");
        QTEST(CUpgParamCfg().m_bTaskEnable, "stillWaits");
    }

    // The question loses activation without being answered. That must count as neither OK nor
    // Cancel: the dialog stays open and the stored settings stay as they were.
    void aGlanceAtAnotherWindowIsNoAnswer()
    {
        setConfigValue("UpgradeTimeEnable", true);
        setConfigValue("UpgradeTaskEnable", true);
        QWidget other;
        other.show();
        open();
        click(m_dialog.get(), "cbxTimeState");
        answerDuring([&] { click(m_dialog.get(), "OK"); }, [&](QWidget*) { other.activateWindow(); });
        QVERIFY(m_dialog->isVisible() && m_announced.isEmpty());
        QVERIFY(CUpgParamCfg().m_bTaskEnable && CUpgParamCfg().m_bTimeEnable);
    }

    void saysWhenTheSettingsCantBeWritten()
    {
        open();
        click(m_dialog.get(), "cbxAutoCheck");
        const QString file = getConfigPath();
        // A directory in place of the settings file makes writing fail, whatever rights the user
        // has.
        QVERIFY(QFile::remove(file) && QDir().mkdir(file));
        click(m_dialog.get(), "OK");
        QCOMPARE(takeToast(), QString("Unable to save!"));
        QVERIFY(m_dialog->isVisible() && m_announced.isEmpty());
    }

    // After a failed save the old values must be back in memory as well, or the next successful
    // write would carry the rejected ones into the file.
    void forgetsWhatItCouldNotWrite()
    {
        setConfigValue("UpgradeTimeEnable", true);
        setConfigValue("UpgradeTaskEnable", true);
        const QByteArray before = m_folder->read("res/config.ini");
        open();
        click(m_dialog.get(), "cbxTimeState");
        {
            // The guard's scope covers only the click on OK, so the write further down succeeds
            // again.
            const FullDisk full;
            answerDuring([&] { click(m_dialog.get(), "OK"); }, [](QWidget* box) { click(box, "OK"); });
        }
        QCOMPARE(takeToast(), QString("Unable to save!"));
        QVERIFY(CUpgParamCfg().m_bTaskEnable && CUpgParamCfg().m_bTimeEnable);
        // init() already stored this value, so the write changes nothing itself and the file must
        // match its earlier bytes.
        QVERIFY(setConfigValue("IsAsk", true));
        QCOMPARE(m_folder->read("res/config.ini"), before);
    }

private:
    // Shows a new dialog in place of any earlier one and waits until it is active, since focus and
    // key events depend on that.
    void open()
    {
        m_dialog = std::make_unique<SysConfigDlg>();
        connect(m_dialog.get(), &SysConfigDlg::sigUpParamChanged, this,
                [this](const CUpgParamCfg& param) { m_announced << param; });
        m_dialog->show();
        QVERIFY(QTest::qWaitForWindowActive(m_dialog.get()));
    }
    // Goes through the tree as a user would and returns the page then on top. The item's rectangle
    // is in viewport coordinates, so the viewport gets the click.
    QWidget* showPage(int index)
    {
        auto* tree = child<QTreeWidget>(m_dialog.get());
        QTest::mouseClick(tree->viewport(), Qt::LeftButton, {},
                          tree->visualItemRect(tree->topLevelItem(index)).center());
        return child<QStackedWidget>(m_dialog.get())->currentWidget();
    }

    const WarningGuard m_guard;
    std::unique_ptr<ProgramFolder> m_folder;
    // Declared after the folder, so it is also destroyed before it when the test object goes.
    std::unique_ptr<SysConfigDlg> m_dialog;
    // Copies of the announced parameters, oldest first; the size tells how often the dialog
    // signalled a change.
    QList<CUpgParamCfg> m_announced;
};

QTEST_MAIN(Options)
#include "Options.moc"
