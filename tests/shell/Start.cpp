/*
 * Starts the built program as a real process in a temporary folder and checks that one instance
 * runs per folder, that the leftovers of a killed run don't block the next start, and that SIGTERM
 * and SIGINT end it with 0. A Program launches its process in the constructor and kills it in the
 * destructor, so it is declared after the ProgramFolder it runs in. isRunning() learns through the
 * local socket beside that folder whether an instance answers. The scaling test starts no process
 * and calls chooseScaling() in the test itself.
 */
#include "StartUp.h"

#include "base/Common.h"
#include "support/ProgramFolder.h"

#include <QLocalSocket>
#include <QProcess>
#include <QtTest>

#include <csignal>

namespace
{
/// The program itself, in a folder of its own.
class Program : public QProcess
{
public:
    explicit Program(const ProgramFolder& folder)
    {
        const QString executable = folder.path() + "site-toolkit";
        const QString build = QDir::cleanPath(QCoreApplication::applicationDirPath() + "/../..");
        // For a second Program in the same folder, copy and link exist already; both calls then
        // fail without effect, and the two processes run the same file.
        QFile::copy(build + "/bin/site-toolkit", executable);
        QFile::link(build + "/lib", folder.path() + "../lib");
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("XDG_RUNTIME_DIR",
                           QDir::cleanPath(folder.path() + "..")); // where a second start looks for the first
        environment.insert("QTEST_DISABLE_STACK_DUMP", "1");
        setProcessEnvironment(environment);
        setProcessChannelMode(ForwardedChannels);
        start(executable, QStringList());
    }
    ~Program() override
    {
        kill();
        // The process has to be gone before the folder is removed and before the next round
        // starts.
        waitForFinished();
    }

    /// "ended with 0" when all is well.
    QString end()
    {
        if (!waitForFinished(20000))
            return "goes on: " + errorString();
        return (exitStatus() == CrashExit ? "crashed with " : "ended with ") + QString::number(exitCode());
    }
};

bool isRunning(const ProgramFolder& folder)
{
    return QTest::qWaitFor(
        [&] {
            // Each try uses a new socket, which closes again when the lambda returns.
            QLocalSocket socket;
            socket.connectToServer(folder.path() + "../site-toolkit");
            return socket.waitForConnected(100);
        },
        20000);
}
} // namespace

class Start : public QObject
{
    Q_OBJECT

private slots:
    void runsOnce()
    {
        const ProgramFolder folder(ProgramFolder::ShippedResources);
        Program first(folder);
        QVERIFY(isRunning(folder));
        QCOMPARE(Program(folder).end(), QString("ended with 0"));
        QCOMPARE(first.state(), QProcess::Running);

        // A crash leaves the name behind under which starts find each other.
        first.kill();
        QVERIFY(first.waitForFinished());
        Program next(folder);
        QVERIFY(isRunning(folder));
        QCOMPARE(Program(folder).end(), QString("ended with 0"));
        QCOMPARE(next.state(), QProcess::Running);
    }

    void startsBesideTheEmptyLockOfAKilledProgram()
    {
        const ProgramFolder folder(ProgramFolder::ShippedResources);
        // The lock has to exist before the start, as if its owner had died without removing it.
        folder.write("res/config.ini.lock", "");
        const Program program(folder);
        QVERIFY(isRunning(folder));
    }

    void runsOnceWhenStartedTwiceAtOneMoment()
    {
        const ProgramFolder folder(ProgramFolder::ShippedResources);
        // Each later round also meets what the killed survivor of the round before left behind.
        for (int round = 0; round < 5; ++round) {
            Program first(folder);
            Program second(folder);
            // Counts a process that is still starting as well: 2 at first, 1 once one has given
            // way. If both gave way, the count would stay 0 and the wait below would time out.
            const auto running = [&] {
                return int(first.state() != QProcess::NotRunning) +
                       int(second.state() != QProcess::NotRunning);
            };
            QTRY_COMPARE_WITH_TIMEOUT(running(), 1, 20000);
            QVERIFY(isRunning(folder));
        }
    }

    void endsWhenTheSystemWantsIt_data()
    {
        QTest::addColumn<int>("signal");
        QTest::addColumn<int>("after");
        QTest::newRow("terminated while it starts") << SIGTERM << 0;
        QTest::newRow("terminated") << SIGTERM << 1500;
        QTest::newRow("interrupted") << SIGINT << 1500;
    }
    void endsWhenTheSystemWantsIt()
    {
        QFETCH(int, signal);
        QFETCH(int, after);
        const ProgramFolder folder(ProgramFolder::ShippedResources);
        Program program(folder);
        // processId() is 0 without a running process, and kill() with 0 would signal the test's
        // own process group.
        QVERIFY(isRunning(folder));
        QTest::qWait(after);
        ::kill(pid_t(program.processId()), signal);
        QCOMPARE(program.end(), QString("ended with 0"));
    }

    void scalesUnlessToldNotTo_data()
    {
        QTest::addColumn<QByteArray>("settings");
        QTest::addColumn<bool>("scales");
        QTest::addColumn<QString>("stored");
        QTest::newRow("first start") << QByteArray() << true << "1";
        // Only the word turns scaling off; 0 is a number and leaves it on. Neither value is
        // rewritten, while an empty file gets "1".
        QTest::newRow("any number") << QByteArray("[EnableHighDPI]\nEnableHighDPI=0\n") << true << "0";
        QTest::newRow("a word") << QByteArray("[EnableHighDPI]\nEnableHighDPI=no\n") << false << "no";
    }
    void scalesUnlessToldNotTo()
    {
        QFETCH(QByteArray, settings);
        const ProgramFolder folder;
        folder.write("res/config.ini", settings);
        // The attribute belongs to the whole process, so a row would otherwise inherit it from the
        // row before.
        QCoreApplication::setAttribute(Qt::AA_EnableHighDpiScaling, false);
        chooseScaling();
        QTEST(QCoreApplication::testAttribute(Qt::AA_EnableHighDpiScaling), "scales");
        QTEST(getConfigValue("EnableHighDPI").toString(), "stored");
    }
};

QTEST_MAIN(Start)
#include "Start.moc"
