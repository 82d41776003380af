/*
 * Drives a real CTitleFrame through clicks, slots and signals and checks its badge, hints,
 * language menu, closing questions and window dragging. Before each test, init() writes the
 * product and language files, loads the simulated service and builds a bar; tests that need
 * another service answer or config file set it up and call build() again, which replaces the bar.
 * Modal dialogs are handled by answerDuring(), whose first function opens the dialog and whose
 * second one inspects and answers it. The fixture's members are released from the bar back to the
 * guard.
 */
#include "CTitleFrame.h"

#include "BuildVersion.h"
#include "KavrixSDK.h"
#include "SiteControl.h"
#include "base/CCustomizedProduct.h"
#include "base/Common.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/Quit.h"
#include "support/WarningGuard.h"
#include "upgrade/CUgdThread.h"

#include <QCheckBox>
#include <QMenu>
#include <QPushButton>
#include <QSettings>
#include <QSignalSpy>
#include <QtTest>

#include <memory>

/// The title bar by itself, with two languages to choose from.
class TitleBar : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { KAVRIX_Init(); }
    void cleanupTestCase() { KAVRIX_Cleanup(); }
    void init()
    {
        // The guard comes first and goes last, so it also covers building and tearing down the
        // rest.
        m_guard = std::make_unique<WarningGuard>();
        m_folder = std::make_unique<ProgramFolder>();
        m_folder->write(
            "../Resources/res/product.xml",
            "<product><software>Site Toolkit</software><cloudweb>cloud.example</cloudweb></product>");
        m_folder->write("../Resources/res/language.xml",
                        "<languages><Eng>English</Eng><Deu>Deutsch</Deu><Fra>Français</Fra></languages>");
        m_folder->write("../Resources/lang/lang_Eng.qm", "x");
        m_folder->write("../Resources/lang/lang_Deu.qm", "x");
        // An empty translation file: French is listed in language.xml, but the menu must not offer
        // it.
        m_folder->write("../Resources/lang/lang_Fra.qm", "");
        // The files above have to be written before build() loads the product and creates the bar
        // with its menu.
        SiteControl::load();
        build();
    }
    void cleanup()
    {
        // The bar goes before the window. In movesTheWindow() the window is also its Qt parent and
        // would delete the bar itself, after which m_bar would delete it a second time.
        m_bar.reset();
        m_window.reset();
        m_folder.reset();
        m_guard.reset();
    }

    void showsWhenThereIsANewVersion_data()
    {
        QTest::addColumn<QString>("latest");
        QTest::addColumn<bool>("isNew");
        QTest::newRow("a newer one") << "3.6.0.0" << true;
        // The doubled backslash reaches the JSON text as \n, so the service sends a version
        // followed by 500 more lines. The dialog must still fit on a screen.
        QTest::newRow("an endless one") << "3.6.0.0" + QString("\\nmore").repeated(500) << true;
        // Takes what follows the last V of the build's own version, so this row stays right when
        // the version changes.
        QTest::newRow("the same") << QString(BuildVersion).section('V', -1) << false;
        QTest::newRow("none known") << "" << false;
    }
    void showsWhenThereIsANewVersion()
    {
        QFETCH(QString, latest);
        SiteControl::load(QString(R"({"latestVersions": {"VANTREL_3.0_MAC": "%1"}})").arg(latest));
        // The spy has to listen before build() sets off the query, or the answer could come
        // unnoticed.
        QSignalSpy answers(CUgdThread::instance(), &CUgdThread::sigCheckUpdateRet);
        build();
        QVERIFY(answers.wait());
        QLabel* badge = m_bar->findChild<QLabel*>("oVerLbl");
        QTEST(badge->isVisible(), "isNew");

        if (badge->isVisible()) {
            QString shown;
            int height = 0;
            answerDuring([&] { QTest::mouseClick(badge, Qt::LeftButton); },
                         [&](QWidget* dialog) {
                             // Collects the text of every label, so the test doesn't depend on
                             // which one shows the version.
                             for (QLabel* label : dialog->findChildren<QLabel*>())
                                 shown += label->text() + '\n';
                             // Read while the dialog is open; closing it lets the click above
                             // return.
                             height = dialog->height();
                             dialog->close();
                         });
            QVERIFY2(shown.contains("3.6.0.0"), qPrintable(shown));
            QVERIFY2(height < 600, "The buttons may lie below the screen");
            // Once the news has been looked at, the badge disappears.
            QVERIFY(!badge->isVisible());
        }
    }

    void isQuietWithoutACloud()
    {
        const int fault = SiteControl::inject(Fault("HTTP").failsWith(503));
        QSignalSpy ends(CUgdThread::instance(), &CUgdThread::sigQueryUgdSvcEnd);
        build();
        QVERIFY(ends.wait());
        // The query has to report its end even when it fails, with false as its first argument.
        QCOMPARE(ends.first().first().toBool(), false);
        QVERIFY(!m_bar->findChild<QLabel*>("oVerLbl")->isVisible());
        SiteControl::removeFault(fault);
    }

    void remembersWhetherATaskRuns()
    {
        // What the last run left behind is no task of this one.
        m_folder->write("res/config.ini", "[TitleStatus]\nIsShow=true\n");
        // The bar has to be built after the file is written, so that it meets the old IsShow=true.
        // The first step then expects both hints hidden and the value false.
        build();
        // The two hints are independent. After Downloading both show; UpgradeEnded hides only the
        // upgrade hint, so IsShow stays true until DownloadEnded.
        const std::tuple<int, bool, bool> steps[] = {
            // the hint that comes; whether upgrade and download hint show then
            {CTitleFrame::UpgradeEnded, false, false},  {CTitleFrame::UpgradeScheduled, true, false},
            {CTitleFrame::UpgradeEnded, false, false},  {CTitleFrame::UpgradeMissed, true, false},
            {CTitleFrame::UpgradeStarted, true, false}, {CTitleFrame::Downloading, true, true},
            {CTitleFrame::UpgradeEnded, false, true},   {CTitleFrame::DownloadEnded, false, false},
        };
        // Both frames bear the same object name and are told apart only by their order: the
        // download hint is first, the upgrade hint second.
        const QList<QFrame*> hints = m_bar->findChildren<QFrame*>("oUgdHintFrame");
        for (const auto& [hint, upgrade, download] : steps) {
            m_bar->slotUgdParamChanged(hint, "3/5");
            QCOMPARE(hints[0]->isVisible(), download);
            QCOMPARE(hints[1]->isVisible(), upgrade);
            QCOMPARE(QSettings(getConfigPath(), QSettings::IniFormat).value("TitleStatus/IsShow").toBool(),
                     upgrade || download);
        }
    }

    void changesTheLanguageForTheNextStart()
    {
        const QList<QAction*> languages = m_bar->findChild<QPushButton*>("oLanBtn")->menu()->actions();
        QCOMPARE(languages.size(), 2);
        QAction* german = languages[0];
        QAction* english = languages[1];
        QCOMPARE(german->text(), QString("Deutsch"));
        QVERIFY(english->isChecked());
        QCOMPARE(getConfigValue("CurrentLang").toString(), QString("Eng"));

        const QStringList note{
            "Message: You have changed the system language. The change will take effect at "
            "your next login."};
        QCOMPARE(messagesDuring([&] { german->trigger(); }), note);
        // The check mark shows the language in use, which stays English until the next start; only
        // the stored value changes.
        QVERIFY(english->isChecked());
        QCOMPARE(getConfigValue("CurrentLang").toString(), QString("Deu"));
        // Going back to the language in use needs no restart, so no message appears.
        QCOMPARE(messagesDuring([&] { english->trigger(); }), QStringList());
    }

    void asksBeforeItEndsTheProgram_data()
    {
        const QString plain = "Do you want to quit?";
        const QString upgrade =
            "An upgrade task is currently in progress. The upgrade progress will be lost if you "
            "close the program now. Continue?";
        const QString save =
            "There are still device(s) in the default project that haven't been saved to a custom "
            "project. Save before exiting?";
        QTest::addColumn<bool>("asks");
        QTest::addColumn<bool>("unsaved");
        QTest::addColumn<bool>("upgrading");
        QTest::addColumn<QStringList>("questions");
        QTest::newRow("all saved") << true << false << false << QStringList(plain);
        // With IsAsk off, unsaved devices are not mentioned, but the plain question still comes.
        QTest::newRow("never ask") << false << true << false << QStringList(plain);
        QTest::newRow("unsaved") << true << true << false << QStringList(save);
        QTest::newRow("upgrading") << true << false << true << QStringList(upgrade);
        // Two questions in a row: the one about saving follows only after the upgrade question was
        // answered with yes.
        QTest::newRow("upgrading, unsaved") << true << true << true << QStringList{upgrade, save};
    }
    void asksBeforeItEndsTheProgram()
    {
        QFETCH(bool, asks);
        QFETCH(bool, unsaved);
        QFETCH(bool, upgrading);
        QFETCH(QStringList, questions);
        setConfigValue("IsAsk", asks);
        // The signal carries a reference that the slot fills in. That works because the connection
        // is direct: the value is set by the time the emit returns.
        connect(m_bar.get(), &CTitleFrame::sigHasUnsavedDevices, this, [=](bool& has) { has = unsaved; });
        connect(m_bar.get(), &CTitleFrame::sigGetUpgradeStatus, this,
                [=](bool& isUpgrading) { isUpgrading = upgrading; });

        // Yes, or "Do Not Save".
        QStringList asked;
        QVERIFY(quits([&] {
            answerDuring([&] { m_bar->closeWndSlot(); },
                         [&](QWidget* dialog) {
                             asked.append(dialog->findChild<QLabel*>("oMsgLabel")->text());
                             // Only the question about saving has a check box. There the cancel
                             // button means "Do Not Save" and goes on, while the other questions
                             // go on with OK.
                             const bool isExitPrompt = dialog->findChild<QCheckBox*>();
                             dialog->findChild<QPushButton*>(isExitPrompt ? "oCancelBtn" : "oOkBtn")->click();
                         });
        }));
        QCOMPARE(asked, questions);
        // Whoever closes a question goes on.
        QVERIFY(!quits(
            [&] { answerDuring([&] { m_bar->closeWndSlot(); }, [](QWidget* dialog) { dialog->close(); }); }));
    }

    void savesBeforeItEnds()
    {
        connect(m_bar.get(), &CTitleFrame::sigHasUnsavedDevices, this, [](bool& has) { has = true; });
        QSignalSpy saves(m_bar.get(), &CTitleFrame::sigSaveDev);
        // OK asks for the saving through sigSaveDev, and this click alone must not end the
        // program. The ticked box is stored as IsAsk false.
        QVERIFY(!quits([&] {
            answerDuring([&] { m_bar->closeWndSlot(); },
                         [](QWidget* dialog) {
                             dialog->findChild<QCheckBox*>()->click();
                             dialog->findChild<QPushButton*>("oOkBtn")->click();
                         });
        }));
        QCOMPARE(saves.size(), 1);
        QCOMPARE(getConfigValue("IsAsk").toBool(), false);
    }

    void movesTheWindow()
    {
        m_window = std::make_unique<QWidget>(nullptr, Qt::FramelessWindowHint);
        QWidget& window = *m_window;
        window.setGeometry(100, 100, 1270, 300);
        m_bar->setParent(&window);
        m_bar->setGeometry(210, 0, 1060, 50);
        window.show();
        // Plays the part of the main window, which restores its size when the bar asks for it.
        connect(m_bar.get(), &CTitleFrame::sigShowMax, this, [&] {
            window.resize(635, 300); // as after a maximised state of twice the width
            m_bar->isMaxWindowSlot(false);
        });
        const auto drag = [&](const QPoint& to) {
            // The event names no changed button but the left one as held, which is what a drag
            // looks like. Its global position is given, so the real mouse pointer doesn't matter.
            QMouseEvent move(QEvent::MouseMove, m_bar->mapFromGlobal(to), to, Qt::NoButton, Qt::LeftButton,
                             {});
            QApplication::sendEvent(m_bar.get(), &move);
        };
        QTest::mousePress(m_bar.get(), Qt::LeftButton, {}, {400, 20});
        // Kept as a global point, because the bar moves along with the window during the drag.
        const QPoint press = m_bar->mapToGlobal({400, 20});
        drag(press + QPoint(15, 8));
        drag(press + QPoint(20, 10));
        // The window follows the distance from the press, not the sum of the steps: 100 + 20 and
        // 100 + 10, not 100 + 35 and 100 + 18.
        QCOMPARE(window.pos(), QPoint(120, 110));
        QTest::mouseRelease(m_bar.get(), Qt::LeftButton, {}, {400, 20});

        // Out of the maximised state the mouse keeps its place on the narrower bar.
        m_bar->isMaxWindowSlot(true);
        QTest::mousePress(m_bar.get(), Qt::LeftButton, {}, {400, 20});
        const QPoint second = m_bar->mapToGlobal({400, 20});
        drag(second + QPoint(2, 0));
        // A move of 2 pixels is too short to leave the maximised state.
        QCOMPARE(window.width(), 1270);
        drag(second + QPoint(20, 0));
        // The mouse is at 400 + 20 = 420 on the bar. The width halves from 1270 to 635, so 420
        // becomes 210; with the 70 added, the window's left edge lies 280 left of the mouse. Its
        // top edge lies 20 above, the height at which the bar was pressed.
        QCOMPARE(window.pos(), second + QPoint(20 - 420 / 2 - 70, -20));
    }

    void maximisesOnADoubleClickBesideItsButtons()
    {
        QSignalSpy maximises(m_bar.get(), &CTitleFrame::sigShowMax);
        // The rightmost 140 pixels belong to the buttons. On the bar of 1060 a double click at 920
        // does nothing, and one at 919 maximises.
        QTest::mouseDClick(m_bar.get(), Qt::LeftButton, {}, {m_bar->width() - 140, 25});
        QCOMPARE(maximises.size(), 0);
        QTest::mouseDClick(m_bar.get(), Qt::LeftButton, {}, {m_bar->width() - 141, 25});
        QCOMPARE(maximises.size(), 1);
    }

private:
    // Loads the product and starts the update service before the bar exists. Connections to an
    // earlier bar are lost, so tests connect after their last build().
    void build()
    {
        CCustomizedProduct::instance()->load();
        CUgdThread::instance()->init();
        m_bar = std::make_unique<CTitleFrame>();
        m_bar->resize(1060, 50);
        m_bar->show();
    }

    std::unique_ptr<WarningGuard> m_guard;
    std::unique_ptr<ProgramFolder> m_folder;
    std::unique_ptr<QWidget> m_window;
    std::unique_ptr<CTitleFrame> m_bar;
};

QTEST_MAIN(TitleBar)
#include "TitleBar.moc"
