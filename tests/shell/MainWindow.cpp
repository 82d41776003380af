/*
 * Runs the whole program through RunningProgram and checks its main window: the state after a
 * first start, the parts shown with each page, maximizing, the question before quitting and the
 * removal of old update packages. Each test owns its program and calls start() before it looks for
 * widgets, which it finds by class or object name. Settings, log and packages are checked as files
 * on disk.
 */
#include "BuildVersion.h"
#include "CMenuFrame.h"
#include "CTitleFrame.h"
#include "base/Common.h"
#include "devicetable/CFilterFrame.h"
#include "olderupgrade/CUgdMainWgt.h"
#include "support/ModalAnswers.h"
#include "support/Quit.h"
#include "support/RunningProgram.h"
#include "widgets/TipInfo.h"

#include <QPushButton>
#include <QScreen>
#include <QSettings>
#include <QStackedWidget>
#include <QtTest>

class MainWindow : public QObject
{
    Q_OBJECT

private slots:
    void startsOnAnEmptyFolder()
    {
        RunningProgram program;
        program.start();
        QCOMPARE(TipInfo::getInstance()->m_pParentWidget, program.window());
        QCOMPARE(program.find<CMenuFrame>()->currentProjectName(), QString("Default Project"));
        // The older upgrade page is there, but has built nothing.
        const auto* older = program.window()->findChild<CUgdMainWgt*>();
        QVERIFY(older && older->isHidden() && older->children().isEmpty());

        // Read back from the file, so the defaults must have been written and not just be in use.
        // A missing key gives an empty string and fails.
        const QSettings settings(getConfigPath(), QSettings::IniFormat);
        const std::pair<const char*, const char*> expected[] = {
            {"CurrentLang/CurrentLang", "Eng"}, {"ThreadCount/ThreadCount", "10"}, {"IsAsk/IsAsk", "true"},
            {"TitleStatus/IsShow", "false"},    {"SDKTimeOut/SDKTimeOut", "10"},
        };
        for (const auto& [key, value] : expected)
            QCOMPARE(settings.value(key).toString(), QString(value));

        // The log is read after the program has ended, and is printed whole if one of the checks
        // fails.
        program.end();
        const QByteArray log = program.folder.read("log/client.log");
        QVERIFY2(log.contains("Product Info:Site Toolkit(" + QByteArray(BuildVersion) + "  Date:20250829)"),
                 log);
        QVERIFY2(!log.contains("db init failed"), log);
    }

    void showsWhatBelongsToAPage()
    {
        RunningProgram program;
        program.start();
        const auto* filter = program.find<CFilterFrame>();
        const auto* count = program.find<QFrame>("oCntFrame");
        const auto* pages = program.find<QStackedWidget>("oFunctionWgt");
        // The page shown at the start is remembered, to recognise it when slotToDevManager()
        // brings it back.
        QWidget* deviceList = pages->currentWidget();

        program.window()->onShowCapMainWgt();
        // This page hides the filter and keeps the count, the next one hides both, and the way
        // back must show both again.
        QVERIFY(pages->currentWidget() != deviceList && !filter->isVisible() && count->isVisible());
        program.window()->onShowAppMainWgt();
        QVERIFY(!filter->isVisible() && !count->isVisible());
        program.window()->slotToDevManager();
        QVERIFY(pages->currentWidget() == deviceList && filter->isVisible() && count->isVisible());
    }

    void fitsASmallScreen()
    {
        RunningProgram program;
        program.start();
        CVTTMainWind* window = program.window();
        const QSize screen = window->screen()->availableSize();
        // A precondition of the test: only a screen narrower than 1270 shows that the window
        // starts maximized to fit.
        QVERIFY(screen.width() < 1270);
        QVERIFY(window->isMaximized());
        QCOMPARE(window->size(), screen);

        // Connected after the start, so the spy holds just the two clicks: false for leaving the
        // maximized state, true for returning to it.
        QSignalSpy states(window, &CVTTMainWind::sigIsMaxWindow);
        program.find<QPushButton>("oMaxBtn")->click();
        QVERIFY(!window->isMaximized());
        program.find<QPushButton>("oMaxBtn")->click();
        QVERIFY(window->isMaximized());
        QCOMPARE(states, (QList<QList<QVariant>>{{false}, {true}}));

        window->collapseMenuIfNarrow();
        // Collapsed, the menu is 50 wide and offers the button that expands it again.
        QCOMPARE(program.find<CMenuFrame>()->width(), 50);
        QVERIFY(program.find<QPushButton>("btnLaunch")->isVisible());
    }

    void asksBeforeTheDesktopClosesIt()
    {
        RunningProgram program(R"({"devices": []})");
        program.start();
        const QString question = "Message: Do you want to quit?";
        // Here the question is collected but not agreed to, so the program must go on. The second
        // attempt presses OK and must end it. A QCOMPARE that fails inside the lambda leaves only
        // the lambda.
        QVERIFY(!quits(
            [&] { QCOMPARE(messagesDuring([&] { program.window()->close(); }), QStringList(question)); }));
        QVERIFY(program.window()->isVisible());
        QVERIFY(quits([&] {
            answerDuring([&] { program.window()->close(); },
                         [](QWidget* box) { box->findChild<QPushButton*>("oOkBtn")->click(); });
        }));
    }

    void clearsOneOldUpdateAtEachStart()
    {
        RunningProgram program;
        // The packages must be there before the start, as that is when the program clears them.
        for (const char* file : {"a.bin", "B_Tools.zip", "c_Tools.zip"})
            program.folder.write(QString("UpgradeBag/") + file, "x");
        const QDir folder(program.folder.path() + "UpgradeBag");
        const auto packages = [&] { return folder.entryList({"*.bin", "*.zip"}, QDir::Files); };
        program.start();
        // One zip goes at each start, B_Tools.zip first and c_Tools.zip after the restart, while
        // a.bin stays. The check polls, since the removal may come after start() has returned.
        QTRY_COMPARE(packages(), (QStringList{"a.bin", "c_Tools.zip"}));
        program.restart();
        QTRY_COMPARE(packages(), QStringList("a.bin"));
    }
};

QTEST_MAIN(MainWindow)
#include "MainWindow.moc"
