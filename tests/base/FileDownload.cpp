/*
 * Checks that a download appears under its final name only when it is complete, and that failures
 * leave earlier files as they were. Data is first collected in a file whose name has "downloading"
 * appended, and then published under the real name. SiteControl supplies the simulated server and
 * its faults, CFileDownload does the work, and some tests use CStagedFile directly to play a
 * second writer. Each test looks at both the result and the names left in its folder.
 */
#include "SiteControl.h"
#include "base/CFileDownload.h"
#include "base/CStagedFile.h"
#include "support/Files.h"
#include "support/FullDisk.h"

#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QtTest>

// Lets QtTest carry a Fault in a data column.
Q_DECLARE_METATYPE(Fault)

static const QUrl package("http://cloud.example/firmware/IPC-R4_X.5.4.D2.zip");
// The size of the simulated package when SiteControl is given no other.
static constexpr int PackageSize = 300000;

class FileDownloadTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        SiteControl::load("{}");
        KAVRIX_Init();
    }
    void cleanupTestCase() { KAVRIX_Cleanup(); }

    // QtTest calls this before each test and before each row of a table, so settings and files do
    // not carry over. Replacing the pointer deletes the previous folder.
    void init()
    {
        SiteControl::load("{}");
        m_folder = std::make_unique<QTemporaryDir>();
    }

    void replacesTheOldFileAndWhatAKilledRunLeft()
    {
        writeFile(path(), "old");
        // The leftover is twice as long as the package, so writing over it without emptying it
        // first would show in the size.
        writeFile(path() + "downloading", QByteArray(2 * PackageSize, 'x'));
        QVERIFY(fetch(package));
        QVERIFY(readFile(path()).startsWith("KXFW model=IPC-R4"));
        QCOMPARE(readFile(path()).size(), PackageSize);
        QCOMPARE(files(), QStringList("file"));
    }

    void onlyAWholeAnswerCounts_data()
    {
        QTest::addColumn<Fault>("fault");
        // An answer counts as whole only with status 200 and its complete body. A redirect or a
        // partial answer fails even though it arrives without an error of the connection.
        QTest::newRow("302") << Fault("HTTP").redirectsTo("http://cloud.example/firmware/A_1.zip").next(1);
        QTest::newRow("404") << Fault("HTTP").failsWith(404).replies("Not found");
        QTest::newRow("206") << Fault("HTTP").failsWith(206).replies("A part");
        QTest::newRow("no body") << Fault("HTTP").replies("");
        QTest::newRow("half a body") << Fault("HTTP").breaksOff();
        QTest::newRow("a stall") << Fault("HTTP").stalls();
        QTest::newRow("silence") << Fault("HTTP").timesOut();
    }
    void onlyAWholeAnswerCounts()
    {
        QFETCH(Fault, fault);
        SiteControl::inject(fault);
        writeFile(path(), "old");
        // Only the two silent cases get a short limit. For the others it is longer than fetch()
        // waits, so it cannot be what ends them.
        QVERIFY(!fetch(package, fault.stalling || fault.silent ? 300 : 600000));
        QCOMPARE(readFile(path()), QByteArray("old"));
        QCOMPARE(files(), QStringList("file"));
    }

    void compressedAnswerIsNotTakenForTheFile_data()
    {
        QTest::addColumn<int>("missing");
        QTest::newRow("whole") << 0;
        QTest::newRow("cut off") << 100;
    }
    void compressedAnswerIsNotTakenForTheFile()
    {
        QFETCH(int, missing);
        // qCompress() puts four bytes with the length in front, and without them the rest is what
        // HTTP calls deflate. Level 0 stores the data uncompressed.
        const QByteArray body = qCompress(QByteArray(1000, 'x'), 0).mid(4);
        QByteArray request;
        QTcpServer server;
        QVERIFY(server.listen(QHostAddress::LocalHost));
        connect(&server, &QTcpServer::newConnection, [&] {
            QTcpSocket* const socket = server.nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, [&, socket] {
                request += socket->readAll();
                // A request may arrive in pieces, so the answer waits for the empty line that ends
                // the header.
                if (!request.endsWith("\r\n\r\n"))
                    return;
                // The length announced is that of the whole body, even when the last 100 bytes are
                // held back.
                socket->write("HTTP/1.1 200 OK\r\nContent-Encoding: deflate\r\nContent-Length: " +
                              QByteArray::number(body.size()) + "\r\n\r\n" + body.chopped(missing));
                socket->disconnectFromHost();
            });
        });
        QVERIFY(!fetch(QUrl(QString("http://127.0.0.1:%1/a.zip").arg(server.serverPort()))));
        QVERIFY(request.contains("Accept-Encoding: identity"));
        QCOMPARE(files(), QStringList());
    }

    void slowIsNotStalled()
    {
        SiteControl::inject(Fault("HTTP").trickles(4));
        QVERIFY(fetch(package, 3000));
        QCOMPARE(readFile(path()).size(), PackageSize);
    }

    /// The read buffer is limited for the first part of such a file only.
    void longHttpsAnswerArrivesWhole()
    {
        constexpr int size = 40 << 20;
        // The size is 40 * 1048576 = 41943040 bytes.
        SiteControl::load(QStringLiteral(R"({"packages": {"size": %1}})").arg(size));
        QUrl url = package;
        url.setScheme("https");
        QVERIFY(fetch(url));
        QCOMPARE(QFileInfo(path()).size(), size);
    }

    void failsOnAFullDisk()
    {
        // The disk is full only inside this function. It is back to normal before the checks,
        // which may return early.
        const bool whole = [this] {
            const FullDisk full;
            return fetch(package);
        }();
        QVERIFY(!whole);
        QCOMPARE(files(), QStringList());
    }

    void failsWhenTheFileCannotGetItsName()
    {
        // A folder that is not empty takes the final name, so the finished download cannot replace
        // it. The staging file must be gone afterwards.
        QDir().mkpath(path() + "/inside");
        QVERIFY(!fetch(package));
        QCOMPARE(files(), QStringList("file"));
    }

    void leavesTheFileOfAnotherWriterAlone()
    {
        // The other writer opens its staging file first and keeps it open, so the download has to
        // give up without changing or deleting it.
        CStagedFile other(path());
        QVERIFY(other.open() && other.write("first half, "));
        QVERIFY(!fetch(package));
        QVERIFY(other.write("second half") && other.publish());
        QCOMPARE(readFile(path()), QByteArray("first half, second half"));
    }

    void doesNotPublishTheHalfOfALaterWriter()
    {
        CStagedFile first(path()), later(path());
        QVERIFY(first.open() && first.write("whole"));
        // The name is free again, and the later writer creates a new file under it. If the first
        // one published by name alone, it would pass off the other's half as its own whole.
        QVERIFY(QFile::remove(path() + "downloading"));
        QVERIFY(later.open() && later.write("half"));
        QVERIFY(!first.publish());
        QCOMPARE(files(), QStringList("filedownloading"));
    }

    void readsNoLocalFiles()
    {
        // Qt's network access would also serve file URLs, so they have to be refused explicitly.
        QVERIFY(!fetch(QUrl::fromLocalFile(QCoreApplication::applicationFilePath())));
        QCOMPARE(files(), QStringList());
    }

    void hasNoFinalNameHalfWayAndLeavesNothingWhenAborted()
    {
        SiteControl::inject(Fault("HTTP").stalls());
        auto download = std::make_unique<CFileDownload>(package, path());
        // The limit is far beyond the waiting time below, so only the destruction of the object
        // can end this download.
        download->setStallLimit(600000);
        download->start();
        QTRY_COMPARE_WITH_TIMEOUT(QFileInfo(path() + "downloading").size(), PackageSize / 2, 60000);
        QCOMPARE(files(), QStringList("filedownloading"));
        download.reset();
        QCOMPARE(files(), QStringList());

        // Also before its thread has got anywhere.
        for (int round = 0; round < 20; ++round) {
            // Each object is destroyed right after its start, so the destructor must cope with a
            // thread that has hardly begun.
            CFileDownload brief(package, path());
            brief.setStallLimit(600000);
            brief.start();
        }
        QCOMPARE(files(), QStringList());
    }

private:
    QString path() const { return m_folder->filePath("file"); }
    QStringList files() const
    {
        return QDir(m_folder->path()).entryList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot);
    }
    // Runs one download to its end and returns the success it reports. A missing or repeated end
    // stops the whole program, so that it cannot pass for an ordinary failure.
    bool fetch(const QUrl& url, int stallLimit = 600000)
    {
        CFileDownload download(url, path());
        // Listening begins before the start, otherwise a quick end could be missed. Waiting also
        // runs the event loop that serves the local server above.
        QSignalSpy ends(&download, &CFileDownload::sigFinished);
        download.setStallLimit(stallLimit);
        download.start();
        if (!ends.wait(60000) || ends.size() != 1)
            qFatal("The download did not end once");
        return ends.first().first().toBool();
    }

    std::unique_ptr<QTemporaryDir> m_folder;
};

QTEST_GUILESS_MAIN(FileDownloadTest)
#include "FileDownload.moc"
