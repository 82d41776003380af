/*
 * Drives downloads from a simulated cloud and checks where each package is stored, when it is used
 * again and what follows from it. CPackageFolder turns an address and a device record into a path;
 * tests of that mapping use it alone, with a new object for each run of the program. Tests with an
 * engine order downloads through its slots, and the steps then show 39 for a download that starts
 * and 40 or 41 for its end. Download tasks begin in startTask(), which turns their signals into
 * text in m_taskEvents, so that a test can wait for one event.
 */
#include "WatchedEngine.h"
#include "upgrade/CBufferThread.h"
#include "upgrade/CPackageFolder.h"
#include "upgrade/PackageList.h"

#include <QTcpServer>
#include <QTcpSocket>

/// Packages from the cloud: for upgrades, for download tasks, and one at a time.
class PackagesTest : public QObject
{
    Q_OBJECT

private slots:
    // m_taskEvents belongs to the test object and would otherwise carry events over from the test
    // before.
    void init() { m_taskEvents.clear(); }
    void cleanup() { QCOMPARE(SiteControl::openSessions(), 0); }
    void cleanupTestCase() { KAVRIX_Cleanup(); }

    void sixtyDevicesGetTheirOwnModelsFirmware()
    {
        QStringList groups, versions;
        for (int model = 0; model < 5; ++model) {
            groups << QString(R"({"count": 12, "from": "10.64.%1.1", "model": "M%1"})").arg(model);
            versions << QString(R"("M%1": "X.6.%1.D1")").arg(model);
        }
        WatchedEngine run(QString(R"({"generate": [%1], "latestVersions": {%2}})")
                              .arg(groups.join(','), versions.join(',')),
                          20);
        SiteControl::inject(Fault("HTTP").takes(0, 10));
        run->queryUpgradeSvc();
        QList<CUIDeviceBean> devs;
        // There are twelve devices for each of five models: device i is number i / 5 + 1 of model
        // i % 5, so the last, 59, is number 12 of model M4.
        for (int i = 0; i < 60; ++i) {
            CUIDeviceBean dev = wanting(siteDevice(QString("10.64.%1.%2").arg(i % 5).arg(i / 5 + 1)), {});
            dev.m_strModel = QString("M%1").arg(i % 5);
            dev.m_lDevId = i;
            devs << dev;
            run->slotOnlineUpgrade(dev);
        }
        WAIT_FOR(run.finishes > 0);
        for (int i = 0; i < 60; ++i) {
            QCOMPARE(versionOf(devs[i]), QString("X.6.%1.D1").arg(i % 5));
            QVERIFY(run.steps(devs[i]).endsWith("40 14 15 17 20 7"));
        }
        // One request for the query of the service, one for each of the 60 devices, and one
        // download for each of the 5 models, which the 12 devices of a model share.
        QCOMPARE(SiteControl::calls("HTTP"), 1 + 60 + 5);
        QCOMPARE(run.finishes, 1);
    }

    void twoDevicesBehindOneAddressAndTwoPackagesOfOneName()
    {
        WatchedEngine run;
        CUIDeviceBean first = wanting(siteDevice("192.168.61.20"), url("a/IPC-P1_1"));
        CUIDeviceBean second = wanting(siteDevice("192.168.61.20", 8081), url("b/IPC-P1_1"));
        second.m_strModel = "IPC-P1";
        second.m_strNewVersion = "2";
        // Both addresses end in the same file name. The version comes from the package's first
        // line, not from its name, so the two can be told apart after the upgrade.
        SiteControl::inject(Fault("HTTP").path("/b/").replies("KXFW model=IPC-P1 version=2\n"));
        run->slotDownload(first);
        run->slotDownload(second);
        WAIT_FOR(run.finishes == 1);
        QCOMPARE(versionOf(first), "1");
        QCOMPARE(versionOf(second), "2");
        QCOMPARE(QFileInfo(run.last(first).m_strUpgradeFilePath).path(), run.packages());
        // The second package needs a place of its own beside the first. A fresh folder object has
        // to find the same place from address and record alone.
        QCOMPARE(CPackageFolder().pathFor(run.packages(), second.m_strDownloadUrl, second, "2"),
                 run.last(second).m_strUpgradeFilePath);
    }

    void packagesOfOneNameAreNotSwappedByTheNextRun_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<bool>("forChannels");
        QTest::newRow("channels of type 101") << int(DT_NVR_101) << true;
        QTest::newRow("channels of type 102") << int(DT_NVR_102) << true;
        QTest::newRow("cameras of one model") << int(DT_IPC_1) << false;
    }
    void packagesOfOneNameAreNotSwappedByTheNextRun()
    {
        QFETCH(int, type);
        QFETCH(bool, forChannels);
        const QTemporaryDir packages;
        QStringList urls{url("a/same"), url("b/same"), url("c/same")};
        CUIDeviceBean dev;
        dev.m_lDevType = type;
        dev.m_strModel = "M";
        if (forChannels) {
            choose(dev, {1, 2, 3});
            dev.m_lstChnDownloadUrl = urls;
        }
        CPackageFolder firstRun;
        for (const QString& address : urls) {
            const QString path = firstRun.pathFor(packages.path(), address, dev, "2");
            // note() comes before the file is written and is what a later CPackageFolder relies on
            // to tell whose package a path holds.
            QVERIFY(firstRun.note(path));
            writeFile(path, address.toUtf8());
        }
        // The addresses start out sorted, so next_permutation() goes through all six orders. A
        // scheme that gave out names by order of asking would hand over another address's content
        // in the others.
        do {
            CPackageFolder nextRun;
            for (const QString& address : urls)
                QCOMPARE(readFile(nextRun.pathFor(packages.path(), address, dev, "2")), address.toUtf8());
        } while (std::next_permutation(urls.begin(), urls.end()));
    }

    void aPackageStaysItsAddressesOwnInTheNextRun()
    {
        const QTemporaryDir packages;
        const QString first = url("V1/Program") + "?token=secret", second = url("V2/Program");
        // Each call builds a new CPackageFolder, as a restarted program would.
        const auto pathFor = [&](const QString& address) {
            return CPackageFolder().pathFor(packages.path(), address, {}, "2");
        };
        // The user's own file serves whoever asks for its name.
        writeFile(packages.filePath("Program.zip"), "the user's");
        QCOMPARE(pathFor(first), pathFor(second));
        QVERIFY(QFile::remove(packages.filePath("Program.zip")));

        CPackageFolder run;
        const QString path = run.pathFor(packages.path(), first, {}, "2");
        QVERIFY(run.note(path));
        // A noted path without a file claims nothing, so the second address may have it. Once the
        // file exists it belongs to the first, and the second is sent to a path that is still
        // free.
        QCOMPARE(pathFor(second), path); // the download has failed
        writeFile(path, "V1");
        QCOMPARE(pathFor(first), path);
        QVERIFY(!QFile::exists(pathFor(second)));
        // What the folder keeps about an address must leave out its query, where the token is.
        for (const QString& file : QDir(packages.path()).entryList(QDir::Files))
            QVERIFY(!readFile(packages.filePath(file)).contains("secret"));
    }

    /// The recorder has got it for a camera on one of its channels.
    void aRecordersPackageServesACameraWhateverItsModelIsCalled()
    {
        const QTemporaryDir packages;
        CUIDeviceBean recorder, camera;
        recorder.m_lDevType = DT_NVR_101;
        recorder.m_strModel = "REC-8";
        // The slash would not fit into a file name, but the package is found by its address, so
        // the camera's model does not matter.
        camera.m_strModel = "IPC-R4/S";
        CPackageFolder run;
        const QString path = run.pathFor(packages.path(), url("R4"), recorder, "2");
        QVERIFY(run.note(path));
        writeFile(path, "firmware");
        QCOMPARE(CPackageFolder().pathFor(packages.path(), url("R4"), camera, "2"), path);
    }

    void anAddressChoosesNoFileOfTheComputer_data()
    {
        QTest::addColumn<QString>("name");
        // Files that may lie in the chosen folder without being packages. Taking one for a
        // finished download would send it to a device as firmware.
        for (const char* name : {"DeviceListCache.csv", ".netrc", ".hidden.zip", "index.html", "zip"})
            QTest::newRow(name) << name;
    }
    void anAddressChoosesNoFileOfTheComputer()
    {
        QFETCH(QString, name);
        const QTemporaryDir home;
        writeFile(home.filePath(name), "secret");
        const QString path = CPackageFolder().pathFor(home.path(), "http://c.example/" + name, {}, "2");
        // The path stays below the folder and keeps the name, yet leads to a place where nothing
        // exists, so the user's file is neither used nor overwritten.
        QVERIFY(path.startsWith(home.path()) && path.endsWith('/' + name) && !QFile::exists(path));
    }

    void anAnswerWithoutAnEndNeedsTheNamedSize_data()
    {
        QTest::addColumn<int>("task");
        QTest::addColumn<QString>("size");
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<QString>("steps");
        // Without a length the end of this answer is just the closed connection, which looks the
        // same when the transfer broke off. The 7 bytes of "package" count as whole only if the
        // order names that size.
        const QByteArray open = "Connection: close\r\n\r\npackage";
        // Chunked answers mark their own end with a chunk of length 0, so they need no named size.
        const QByteArray chunks = "Transfer-Encoding: chunked\r\n\r\n7\r\npackage\r\n";
        const auto add = [](const char* name, int task, const char* size, const QByteArray& answer,
                            const char* steps) { QTest::newRow(name) << task << size << answer << steps; };
        add("as named", DEV_TASK_CHECK_DOWNLOAD, "7", open, "39 40");
        add("half of it", DEV_TASK_CHECK_DOWNLOAD, "14", open, "39 41");
        add("not named", DEV_TASK_CHECK_DOWNLOAD, "", open, "39 41");
        add("a solution names none", DEV_TASK_SOLUTION_DOWNLOAD, "7", open, "39 41");
        add("in chunks", DEV_TASK_SOLUTION_DOWNLOAD, "", chunks + "0\r\n\r\n", "39 40");
        add("the last chunk is missing", DEV_TASK_SOLUTION_DOWNLOAD, "", chunks, "39 41");
    }
    void anAnswerWithoutAnEndNeedsTheNamedSize()
    {
        QFETCH(int, task);
        QFETCH(QString, size);
        QFETCH(QByteArray, answer);
        WatchedEngine run(cameraSite(1));
        QTcpServer server;
        QVERIFY(server.listen(QHostAddress::LocalHost));
        connect(&server, &QTcpServer::newConnection, [&] {
            QTcpSocket* const socket = server.nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, [=] {
                socket->write("HTTP/1.1 200 OK\r\n" + answer);
                socket->disconnectFromHost();
            });
        });
        CUIDeviceBean dev = wanting(siteCameras(1).first(),
                                    QString("http://127.0.0.1:%1/a.zip").arg(server.serverPort()), task);
        dev.m_strFileSize = size;
        run->slotDownload(dev);
        WAIT_FOR(run.last(dev).m_enUpgradeStatus >= OPERATE_STATUS_DOWNLOAD_SUCCEED);
        QTEST(run.steps(dev), "steps");
        QCOMPARE(QFile::exists(run.packages() + "/a.zip"), run.steps(dev) == "39 40");
    }

    void channelWithoutAnAddressGetsNoEarlierFile()
    {
        WatchedEngine run;
        CUIDeviceBean dev = siteDevice("192.168.61.32");
        dev.m_enDevTask = DEV_TASK_ONLINE_UPGRADE;
        choose(dev, {1, 3});
        // Channels 1 and 3 are chosen but there is just one address. Channel 3 must end with 66
        // instead of getting the file that an earlier upgrade left in its place.
        dev.m_lstChnDownloadUrl = QStringList{url("IPC-R4_7")};
        dev.m_lstUpgChnFile = QStringList{run.firmware("earlier.zip"), run.firmware("earlier.zip")};
        run->slotDownload(dev);
        WAIT_FOR(run.finishes == 1);
        QCOMPARE(run.last(dev).m_lstChnUpgResult, (QList<int>{7, 66}));
    }

    void recorderWaitsForAllItsFiles()
    {
        WatchedEngine run({}, 2);
        CUIDeviceBean dev = wanting(siteDevice("192.168.61.31"), url("REC-8_9"));
        dev.m_lDevType = DT_NVR_101;
        dev.m_strModel = "REC-8";
        dev.m_strNewVersion = "8";
        dev.m_strTargetVersion = "9";
        choose(dev, {1, 3, 4, 5});
        // Channels 1 and 5 share a package, channel 3 gets another one of the same name, and
        // channel 4 asks for one that does not exist. With the recorder's own package that makes
        // four requests.
        dev.m_lstChnDownloadUrl =
            QStringList{url("a/IPC-R4_7"), url("b/IPC-R4_7"), url("gone"), url("a/IPC-R4_7")};
        SiteControl::inject(Fault("HTTP").path("/b/").replies("KXFW model=IPC-R4 version=8\n"));
        // The recorder's own package arrives slowly, so the job would start without it if it did
        // not wait for the last file.
        SiteControl::inject(Fault("HTTP").path("REC-8").trickles(50));
        run->slotDownload(dev);
        WAIT_FOR(run.finishes == 1);
        const DeviceControl device = SiteControl::device(dev.m_strIp);
        QCOMPARE(device.channelVersion(1) + device.channelVersion(3) + device.channelVersion(5), "787");
        WAIT_FOR(device.version() == "9");
        QCOMPARE(run.last(dev).m_lstChnUpgResult, (QList<int>{7, 7, 66, 7}));
        QCOMPARE(run.last(dev).m_enUpgradeStatus, 12);
        QCOMPARE(run.last(dev).m_strUpgradeFilePath, run.packages() + "/REC-8_9/REC-8_9.zip");
        QCOMPARE(SiteControl::calls("HTTP"), 4);
    }

    void onlyAWholePackageIsUsedAgain()
    {
        WatchedEngine run(cameraSite(1));
        CUIDeviceBean dev = wanting(siteCameras(1).first(), url("IPC-R4_9"));
        // This file must not be used in place of a failed download: the first run ends with 66.
        dev.m_strUpgradeFilePath = run.firmware("from an earlier upgrade.zip");
        const auto upgrade = [&] {
            // Cleared so that steps() and the finish count speak of this run alone. A time-out
            // returns an empty string, which matches no expectation.
            run.results.clear();
            run.finishes = 0;
            run->slotDownload(dev);
            return QTest::qWaitFor([&] { return run.finishes == 1; }, 60000) ? run.steps(dev) : QString();
        };
        const int fault = SiteControl::inject(Fault("HTTP").breaksOff());
        QCOMPARE(upgrade(), "39 41 66");
        QVERIFY(QDir(run.packages()).entryList({"*.zip*"}).isEmpty());
        SiteControl::removeFault(fault);
        QCOMPARE(upgrade(), "39 40 14 15 17 20 7");
        // No 39 this time, because the whole package in the folder is used. An emptied or removed
        // file is downloaded again.
        QCOMPARE(upgrade(), "40 14 15 17 20 7");
        QVERIFY(QFile::resize(run.packages() + "/IPC-R4_9.zip", 0));
        QCOMPARE(upgrade(), "39 40 14 15 17 20 7");
        QVERIFY(QFile::remove(run.packages() + "/IPC-R4_9.zip"));
        QCOMPARE(upgrade(), "39 40 14 15 17 20 7");
    }

    void namesTheFileOrRefuses_data()
    {
        QTest::addColumn<QString>("address");
        QTest::addColumn<QString>("recorderModel");
        QTest::addColumn<QString>("steps");
        QTest::addColumn<QString>("file");
        QTest::newRow("decoded") << "http://c.example/a%20b.zip?key=1"
                                 << ""
                                 << "39 40"
                                 << "a b.zip";
        QTest::newRow("no name") << "http://c.example/a/"
                                 << ""
                                 << "39 40"
                                 << "__b79e13f1c7ae/index.html";
        // After decoding, backslashes would lead out of the folder on Windows, so the address is
        // refused without a request. Decoded slashes merely separate parts, and the last part,
        // a.zip, gives the name.
        QTest::newRow("hidden backslashes") << "http://c.example/..%5C..%5Ca.zip"
                                            << ""
                                            << "41"
                                            << "";
        QTest::newRow("hidden slashes") << "http://c.example/..%2F..%2Fa.zip"
                                        << ""
                                        << "39 40"
                                        << "a.zip";
        QTest::newRow("upwards") << "http://c.example/%2E%2E"
                                 << ""
                                 << "41"
                                 << "";
        // A recorder's model becomes part of the path, so one that leads upwards is refused too.
        QTest::newRow("model with a slash") << "http://c.example/a.zip"
                                            << "../x"
                                            << "41"
                                            << "";
        QTest::newRow("no address") << ""
                                    << ""
                                    << "67"
                                    << "";
    }
    void namesTheFileOrRefuses()
    {
        QFETCH(QString, address);
        QFETCH(QString, recorderModel);
        QFETCH(QString, file);
        WatchedEngine run(cameraSite(1));
        // Answers any address with status 200, so a refusal can come from the engine alone.
        SiteControl::inject(Fault("HTTP").failsWith(200).replies("package"));
        CUIDeviceBean dev = wanting(siteCameras(1).first(), address, DEV_TASK_SOLUTION_DOWNLOAD);
        dev.m_lDevType = recorderModel.isEmpty() ? DT_IPC_1 : DT_NVR_101;
        dev.m_strModel = recorderModel;
        run->slotDownload(dev);
        WAIT_FOR(run.last(dev).m_enUpgradeStatus >= 40);
        QTEST(run.steps(dev), "steps");
        QCOMPARE(run.last(dev).m_strUpgradeFilePath, file.isEmpty() ? file : run.packages() + '/' + file);
        QCOMPARE(SiteControl::calls("HTTP"), file.isEmpty() ? 0 : 1);
    }

    void cancelledUpgradesAreNotFlashedWhenThePackageArrives()
    {
        WatchedEngine run(cameraSite(3));
        const QList<CUIDeviceBean> devs = siteCameras(3);
        const QList<CUIDeviceBean> upgrades{wanting(devs[0], url("IPC-R4_9")),
                                            wanting(devs[1], url("IPC-R4_9"))};
        for (const CUIDeviceBean& dev : upgrades)
            run->slotDownload(dev);
        startTask(run, "list", {wanting(devs[2], url("IPC-R4_9"), DEV_TASK_CHECK_DOWNLOAD)});
        QVERIFY(run->isUpgrading());
        QList<CUIDeviceBean> taken;
        run->takeWaitingDevices(taken);
        // Both upgrades are handed back, although the download for the first has already been
        // ordered.
        QVERIFY(taken == upgrades);

        // The task goes on with the download that the first upgrade began.
        WAIT_FOR(m_taskEvents.contains("end 45"));
        // devs[0] began the download and still hears how it ends, devs[1] hears nothing, and the
        // task's device hears 40 without a 39, as it joined a running download.
        QCOMPARE(run.steps(devs[0]) + ',' + run.steps(devs[1]) + ',' + run.steps(devs[2]), "39 40,,40");
        QCOMPARE(run.finishes, 1);
        QVERIFY(!run->isUpgrading());
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), 0);
        QCOMPARE(SiteControl::calls("HTTP"), 1);
    }

    void cancelledDownloadDoesNotSpeakAfterALaterUpgrade()
    {
        WatchedEngine run(cameraSite(2));
        const CUIDeviceBean dev = siteCameras(2)[0];
        QTcpServer server;
        QVERIFY(server.listen(QHostAddress::LocalHost));
        const QString address = QString("http://127.0.0.1:%1/a.zip").arg(server.serverPort());
        run->slotDownload(wanting(dev, address));
        run->slotDelUpgradeDev({dev});
        run->on_devUpgradeThread(run.firmware("local.zip"), {dev});
        // The connection must be there before the answer is written below, since
        // nextPendingConnection() returns null without one.
        WAIT_FOR(run.finishes == 1 && server.hasPendingConnections());

        // This device tells when the download has ended.
        const CUIDeviceBean other = wanting(siteCameras(2)[1], address);
        // The address is the same, so this joins the download that the cancelled order left
        // running. The 404 ends that download, and dev must not report a 41 after its 7.
        run->slotDownload(other);
        server.nextPendingConnection()->write("HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n");
        WAIT_FOR(run.finishes == 2);
        QCOMPARE(run.steps(dev), "39 14 15 17 20 7");
    }

    void cancellingDownloadsForgetsTheirTasks_data()
    {
        QTest::addColumn<bool>("all");
        QTest::newRow("all") << true;
        QTest::newRow("one device") << false;
    }
    void cancellingDownloadsForgetsTheirTasks()
    {
        QFETCH(bool, all);
        // One place lets A_1 start and keeps B_1 waiting. The started download is completed in
        // both rows.
        WatchedEngine run(cameraSite(2), 1);
        const QList<CUIDeviceBean> devs{wanting(siteCameras(2)[0], url("A_1"), DEV_TASK_CHECK_DOWNLOAD),
                                        wanting(siteCameras(2)[1], url("B_1"), DEV_TASK_CHECK_DOWNLOAD)};
        const QString list = startTask(run, "list", devs);
        // An empty list cancels the downloads of all devices.
        run->slotDelUpgradeDev(all ? QList<CUIDeviceBean>() : devs.mid(1));
        QCOMPARE(run->getDownloadTaskDevs(DEV_TASK_CHECK_DOWNLOAD).size(), all ? 0 : 1);
        WAIT_FOR(run.steps(devs[0]) == "39 40");
        QCOMPARE(QFile::exists(list), !all);
        QCOMPARE(QDir(run.packages()).entryList({"*.zip"}), QStringList("A_1.zip"));
        QCOMPARE(run.steps(devs[1]), "");
    }

    void taskGathersItsPackagesAndListsThem()
    {
        WatchedEngine run(cameraSite(4));
        QList<CUIDeviceBean> devs = siteCameras(4);
        const QStringList urls{url("a/A_1"), url("a/A_1"), url("b/A_1"), url("gone")};
        for (int i = 0; i < 4; ++i)
            devs[i] = wanting(devs[i], urls[i], DEV_TASK_SOLUTION_DOWNLOAD);
        SiteControl::inject(Fault("HTTP").path("/b/").replies("the other one"));
        QVERIFY(!run->addDownloadTask({}, DEV_TASK_SOLUTION_DOWNLOAD));

        // The second round finds its packages in the folder.
        for (int round = 0; round < 2; ++round) {
            m_taskEvents.clear();
            // The first device is named twice but counted once: the total is 4.
            const QString list = startTask(run, "Site", devs + devs.mid(0, 1));
            WAIT_FOR(m_taskEvents.contains("end 45"));
            QCOMPARE(m_taskEvents.first(), "0/4");
            // The order of the last three events matters: the task's end with its device states,
            // the full count, then 45, for which no list file exists.
            QCOMPARE(m_taskEvents.mid(m_taskEvents.indexOf("end 45") - 2, 2),
                     (QStringList{"end 42: 40 40 40 41", "4/4"}));

            QList<CUIDeviceBean> listed;
            QCOMPARE(UpgradeFile::readTemplate(list, siteCameras(4), listed), UpgradeFile::Reading::Ok);
            QCOMPARE(listed.size(), 3);
            QVERIFY(readFile(listed[0].m_strUpgradeFilePath).startsWith("KXFW model=A "));
            QCOMPARE(listed[1].m_strUpgradeFilePath, listed[0].m_strUpgradeFilePath);
            QCOMPARE(readFile(listed[2].m_strUpgradeFilePath), "the other one");
            // Two packages and the list. The first two devices share one file, and the other A_1
            // lies beside it.
            QCOMPARE(QFileInfo(list).dir().entryList(QDir::Files).size(), 3);
        }
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), 0);
        QCOMPARE(run.finishes, 0);
    }

    void secondBatchTakesTheFirstOnesPackagesAlong()
    {
        WatchedEngine run(cameraSite(3));
        QList<CUIDeviceBean> devs = siteCameras(3);
        for (CUIDeviceBean& dev : devs)
            dev = wanting(dev, url(QString("A_%1").arg(dev.m_lDevId)), DEV_TASK_CHECK_DOWNLOAD);
        // Joins the task without being downloaded, so the first batch stays at 1 of 2 and is still
        // open when the second one begins.
        run->addDownloadTask({devs[1]}, DEV_TASK_CHECK_DOWNLOAD);
        startTask(run, "first", {devs[0]});
        WAIT_FOR(m_taskEvents.contains("1/2"));
        const QString list = startTask(run, "second", devs.mid(1));
        // The second call moved the task to another folder, so A_1, already delivered to the
        // first, has to be in the new one as well.
        WAIT_FOR(m_taskEvents.contains("end 39: 40 40 40"));
        QCOMPARE(QFileInfo(list).dir().entryList(QDir::Files),
                 (QStringList{"A_1.zip", "A_2.zip", "A_3.zip", "UpgradeFile.csv"}));
    }

    void failedCopyIsAFailedDownload()
    {
        WatchedEngine run(cameraSite(1));
        // A folder of this name blocks the temporary file of the copy. The download itself works,
        // but the copy into the task's folder fails, and so the device ends with 41 and is left
        // out of the list.
        QVERIFY(QDir().mkpath(run.packages() + "/list/A_1.zipdownloading"));
        const CUIDeviceBean dev = wanting(siteCameras(1).first(), url("A_1"), DEV_TASK_CHECK_DOWNLOAD);
        const QString list = startTask(run, "list", {dev});
        WAIT_FOR(m_taskEvents.contains("end 39: 41"));
        QCOMPARE(run.steps(dev), "39 41");
        QCOMPARE(QFileInfo(list).dir().entryList(QDir::Files), QStringList("UpgradeFile.csv"));
        QVERIFY(!readFile(list).contains("A_1"));
    }

    void singleDownloadsKeepTheirOrder()
    {
        WatchedEngine run(cameraSite(1));
        CMaintainThread* const engine = run.engine.get();
        CBufferThread buffer;
        // The three connections form a loop: the engine passes a request that has to wait to the
        // buffer, tells it when the next may start, and gets the request back through
        // downloadSlot().
        connect(engine, &CMaintainThread::sigWaitForDownLoad, &buffer, &CBufferThread::waitForDownloadSlot);
        connect(engine, &CMaintainThread::sigStartDownLoad, &buffer, &CBufferThread::ReDownloadSlot);
        connect(&buffer, &CBufferThread::sigDownLoad, engine, &CMaintainThread::downloadSlot);
        QStringList arrived;
        connect(engine, &CMaintainThread::sigUpgrade, [&](const QString& path) {
            arrived << QDir(run.folder.path() + "UpgradeBag").relativeFilePath(path);
        });
        const CUIDeviceBean dev = siteCameras(1).first();
        for (const char* name : {"C_1", "gone", "C_1", "B_1", "A_1"})
            run->downloadSlot(wanting(dev, url(name)));
        WAIT_FOR(arrived.size() == 4);
        QCOMPARE(arrived, (QStringList{"C_1.zip", "C_1.zip", "B_1.zip", "A_1.zip"}));
        // Five requests but four times 39: the second C_1 starts no download of its own. The
        // failed one does not stop those behind it.
        QCOMPARE(run.steps(dev), "39 40 39 41 39 40 39 40");
    }

private:
    /// The stand-in serves "<model>_<version>" from every folder and knows no other names.
    static QString url(const QString& name) { return "http://cloud.example/firmware/" + name + ".zip"; }

    static CUIDeviceBean wanting(CUIDeviceBean dev, const QString& url, int task = DEV_TASK_ONLINE_UPGRADE)
    {
        dev.m_enDevTask = task;
        dev.m_nUpgradeTarget = UPGRADE_TARGET_DEVICE;
        dev.m_strDownloadUrl = url;
        return dev;
    }

    /// Returns the path of the task's list. What the engine says of its tasks goes to m_taskEvents.
    QString startTask(WatchedEngine& run, const QString& folder, const QList<CUIDeviceBean>& devs)
    {
        // Without this a second call would connect again and note each event twice.
        run->disconnect(this);
        connect(run.engine.get(), &CMaintainThread::sigCheckDwdProg, this,
                [this](int done, int total) { m_taskEvents << QString("%1/%2").arg(done).arg(total); });
        connect(run.engine.get(), &CMaintainThread::sigCheckDwdFinish, this,
                [this](const QString& list, const QList<CUIDeviceBean>& ended, int code) {
                    // Gives "end 42: 40 40 40 41" for a task with code 42 and four devices; the
                    // colon is there only if the list file exists.
                    QString event = QString("end %1").arg(code) + (QFile::exists(list) ? ":" : "");
                    for (const CUIDeviceBean& dev : ended)
                        event += QString(" %1").arg(dev.m_enUpgradeStatus);
                    m_taskEvents << event;
                });
        QString list = run.packages() + '/' + folder + "/UpgradeFile.csv";
        // The path and the devices have to be known before the first download, which could
        // otherwise end before the task is complete. devs must not be empty, as the task is read
        // from its first entry.
        run->setDownloadTaskPath(list, devs.first().m_enDevTask);
        run->addDownloadTask(devs, devs.first().m_enDevTask);
        for (const CUIDeviceBean& dev : devs)
            run->slotDownload(dev);
        return list;
    }

    QStringList m_taskEvents;
};

QTEST_GUILESS_MAIN(PackagesTest)
#include "Packages.moc"
