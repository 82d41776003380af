/*
 * Drives the one log thread of the process in a fresh ProgramFolder and reads log/client.log back.
 * The usual path is init(), some lines through LOG_ERROR or writeLog(), then stop(), after which
 * the queued lines are in the file and can be compared. How a process ends while it still logs
 * can't be seen from inside, so processEndsCleanly() starts this same program with --end-by=, and
 * main() hands such a start to endWhileLogging() instead of running the tests.
 */
#include "base/CVTLogThread.h"

#include "base/Common.h"
#include "support/ProgramFolder.h"

#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <QtTest>

#include <thread>
#include <vector>

namespace
{

const char LogFile[] = "log/client.log";

QByteArray levelFile(const char* level)
{
    return QByteArray("[LogLevelConfig]\nLogLevel=") + level + '\n';
}

/// The line without its time.
QByteArray lineOf(const ProgramFolder& folder, const QByteArray& message)
{
    // The first line that contains the message wins, and an empty result means that no line does.
    // A line without a tab comes back whole, since indexOf() gives -1 and mid() then starts at 0.
    for (const QByteArray& line : folder.read(LogFile).split('\n')) {
        if (line.contains(message))
            return line.mid(line.indexOf('\t') + 1);
    }
    return {};
}

/// What the process does that main() starts with this argument: log, then end at once in its own way.
int endWhileLogging(const QByteArray& way, int argc, char** argv)
{
    QCoreApplication application(argc, argv);
    // argv[2] is the folder that processEndsCleanly() passes after the --end-by= argument, so the
    // two must be given together.
    setAppDir(argv[2]);
    if (way != "never started")
        CVTLogThread::instance()->init();
    // Goes on logging while the process ends, which is the race under test. It has to be detached:
    // the destructor of a static thread that is still joinable would call std::terminate().
    static std::thread busy([] {
        for (;;)
            LOG_ERROR("still here");
    });
    busy.detach();
    LOG_ERROR("last words");
    // std::exit() doesn't unwind the stack, so the application object above is not destroyed. The
    // other ways return through main() and destroy it first.
    if (way == "exit")
        std::exit(0);
    return 0;
}

} // namespace

class LogThreadTest : public QObject
{
    Q_OBJECT
private slots:
    void writesLinesInOrder()
    {
        const ProgramFolder folder;
        CVTLogThread* log = CVTLogThread::instance();
        // Logged before init(), so the line must wait in the queue. The %1 must come out as it is,
        // not as a place for an argument.
        LOG_INFO("before the start, 100%1 kept");
        log->init();
        // A null file name is written as an empty one, which gives "(:7)".
        CVTLogThread::writeLog(CVTLogThread::Error, "second", nullptr, 7);
        // 9 lies outside the levels 1 to 5. Such a line has neither a level name nor a place, just
        // its text.
        CVTLogThread::writeLog(9, "bare", "x.cpp", 1);
        log->stop();

        QList<QByteArray> lines = folder.read(LogFile).split('\n');
        // Three lines, each with a line break at its end, split into four pieces, the last of them
        // empty.
        QCOMPARE(lines.size(), 4);
        const QRegularExpression first(
            R"(^\w{3} \w{3} \d{1,2} \d\d:\d\d:\d\d \d{4}\tINFO:  before the start, 100%1 kept \(.*LogThread\.cpp:\d+\)$)");
        QVERIFY2(first.match(lines[0]).hasMatch(), lines[0]);
        QVERIFY2(lines[1].endsWith("\tERROR:  second (:7)"), lines[1]);
        QVERIFY2(lines[2].endsWith("\tbare"), lines[2]);
    }

    void keepsLevelAndAbove_data()
    {
        QTest::addColumn<QByteArray>("content");
        // The lowest level that is still logged. The test asks for levels 1 to 5, so 6 means that
        // none of them is, and 1 that all are.
        QTest::addColumn<int>("lowest");
        QTest::newRow("3") << levelFile("3") << 3;
        QTest::newRow("0") << levelFile("0") << 1;
        QTest::newRow("no number") << levelFile("all") << 1;
        QTest::newRow("negative") << levelFile("-1") << 6;
        QTest::newRow("no file") << QByteArray() << 2;
    }

    void keepsLevelAndAbove()
    {
        QFETCH(QByteArray, content);
        QFETCH(int, lowest);
        const ProgramFolder folder;
        // The row "no file" leaves the folder without a level file. The last check then shows that
        // init() has written one.
        if (!content.isEmpty())
            folder.write("logconfig.ini", content);
        CVTLogThread::instance()->init();
        for (int level = 1; level <= 5; ++level)
            QCOMPARE(CVTLogThread::isLogged(level), level >= lowest);
        QVERIFY(folder.read("logconfig.ini").contains("LogLevel="));
    }

    void followsLevelFile()
    {
        const ProgramFolder folder;
        const auto writeLevel = [&](const char* file, const char* level) {
            QTest::qWait(20); // a file of the same size and the same time counts as unchanged
            folder.write(file, levelFile(level));
        };
        CVTLogThread::instance()->init();
        // Without a level file the threshold is 2, so a later true for level 1 can come from the
        // new file alone.
        QVERIFY(!CVTLogThread::isLogged(1));
        writeLevel("logconfig.ini", "1");
        QTRY_VERIFY_WITH_TIMEOUT(CVTLogThread::isLogged(1), 20000);

        // As editors save: write a new file, rename it over the old one. More than once.
        for (const char* level : {"4", "3", "5"}) {
            writeLevel("new.ini", level);
            // std::rename() replaces an existing file on POSIX systems, whereas QFile::rename()
            // refuses to. The names are simply appended, so path() has to end with a separator.
            QCOMPARE(std::rename(qPrintable(folder.path() + "new.ini"),
                                 qPrintable(folder.path() + "logconfig.ini")),
                     0);
            // Both halves are needed to pin the threshold. For "4", level 4 must be logged and '4'
            // - '1' = 3 must not.
            QTRY_VERIFY_WITH_TIMEOUT(
                CVTLogThread::isLogged(*level - '0') && !CVTLogThread::isLogged(*level - '1'), 20000);
        }

        // Gone for a moment: the level holds, and the new file counts.
        QVERIFY(QFile::remove(folder.path() + "logconfig.ini"));
        QTest::qWait(50);
        // The last level was 5. A fall back to the default of 2 would make level 4 count as
        // logged.
        QVERIFY(!CVTLogThread::isLogged(4));
        writeLevel("logconfig.ini", "2");
        QTRY_VERIFY_WITH_TIMEOUT(CVTLogThread::isLogged(2), 20000);
    }

    void losesNoLineOfManyThreads()
    {
        constexpr int Threads = 200;
        constexpr int Lines = 250;
        const ProgramFolder folder;
        CVTLogThread::instance()->init();
        std::vector<std::thread> threads;
        for (int thread = 0; thread < Threads; ++thread) {
            threads.emplace_back([thread] {
                for (int line = 0; line < Lines; ++line)
                    LOG_ERROR(QString("%1 %2").arg(thread).arg(line));
            });
        }
        // The writers are joined before stop(), so that each line has been handed over by the time
        // the log ends.
        for (std::thread& thread : threads)
            thread.join();
        CVTLogThread::instance()->stop();

        std::vector<int> next(Threads, 0);
        for (const QByteArray& line : folder.read(LogFile).split('\n')) {
            // After the tab a line reads "ERROR:  12 34 (...)". The two spaces make an empty
            // second word, so words[2] is the thread and words[3] its line number.
            const QList<QByteArray> words = line.mid(line.indexOf('\t') + 1).split(' ');
            // Skips the empty piece after the last line break. The counter of a thread must match
            // its next line, which finds lost, doubled and swapped lines.
            if (words.size() > 3)
                QCOMPARE(words[3].toInt(), next[words[2].toUInt()]++);
        }
        QCOMPARE(next, std::vector<int>(Threads, Lines));
    }

    void boundsQueue()
    {
        const ProgramFolder folder;
        const QString block(1024 * 1024, 'y');
        // Nothing takes lines from the queue before init(), so its limit alone decides what is
        // kept.
        for (int i = 0; i < 40; ++i)
            LOG_ERROR(block);
        CVTLogThread::instance()->init();
        CVTLogThread::instance()->stop();
        const QByteArray written = folder.read(LogFile);
        // 40 lines less the 25 reported as dropped leave 15 blocks. Times, places and the closing
        // warning add a little, hence more than 15 and less than 17 blocks.
        QVERIFY(written.size() > 15 * block.size() && written.size() < 17 * block.size());
        QVERIFY(written.endsWith("\tWARNING:  25 lines came too fast to be kept\n"));
    }

    void startsNewFileAtLimit()
    {
        const ProgramFolder folder;
        // One byte below the limit, so the next line must cross it whatever its length.
        folder.write(LogFile, QByteArray(24117248 - 1, 'x'));
        CVTLogThread::instance()->init();
        LOG_ERROR("one line too many");
        QTRY_VERIFY_WITH_TIMEOUT(QFileInfo(folder.path() + LogFile).size() == 0, 20000);
        LOG_ERROR("fresh");
        CVTLogThread::instance()->stop();
        QCOMPARE(folder.read(LogFile).count('\n'), 1);
        QVERIFY(lineOf(folder, "fresh").startsWith("ERROR:  fresh ("));
    }

    void survivesWithoutFolder()
    {
        const ProgramFolder folder;
        // A plain file takes the name of the folder, so log/client.log can't be created.
        folder.write("log", "a file where the folder should be");
        CVTLogThread::instance()->init();
        LOG_ERROR("nowhere to go");
        QVERIFY(!CVTLogThread::instance()->isRunning());
    }

    void processEndsCleanly_data()
    {
        QTest::addColumn<QString>("way");
        QTest::newRow("main returns") << "return";
        QTest::newRow("exit is called") << "exit";
        QTest::newRow("ends before the log starts") << "never started";
    }

    void processEndsCleanly()
    {
        QFETCH(QString, way);
        // Where the busy thread stands when the process ends differs from run to run, so one good
        // ending proves little.
        for (int i = 0; i < 5; ++i) {
            const ProgramFolder folder;
            QProcess process;
            process.start(QCoreApplication::applicationFilePath(), {"--end-by=" + way, folder.path()});
            QVERIFY(process.waitForFinished(60000));
            QCOMPARE(process.exitStatus(), QProcess::NormalExit);
            QCOMPARE(process.exitCode(), 0);
            // Whatever the child prints to stderr while it ends, such as a warning from Qt, fails
            // the test.
            QCOMPARE(process.readAllStandardError(), QByteArray());
            if (way != "never started")
                QVERIFY(!lineOf(folder, "last words").isEmpty());
        }
    }
};

int main(int argc, char** argv)
{
    const QByteArray way = argc > 1 ? argv[1] : "";
    // Decided before an application object is made, since endWhileLogging() creates its own and a
    // process may have just one at a time. 9 is the length of "--end-by=".
    if (way.startsWith("--end-by="))
        return endWhileLogging(way.mid(9), argc, argv);
    QCoreApplication application(argc, argv);
    LogThreadTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "LogThread.moc"
