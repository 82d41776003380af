/*
 * Exports and imports device configurations and fetches diagnosis packs through the engine, then
 * checks the reported status and the files left in a temporary folder. Most tests start an
 * EngineRun, give it a logged-in device record and wait for the result, with faults injected to
 * make SDK calls slow, empty or never ready. File names are a main concern: they are built from
 * model, address and port, must stay inside the folder and must not replace an existing backup.
 * Many tests end by asking the run whether anything was left open.
 */
#include "configure/Maintenance.h"
#include "SiteControl.h"
#include "base/CCustomizedProduct.h"
#include "support/EngineRun.h"
#include "support/Files.h"
#include "support/FullDisk.h"
#include "support/WarningGuard.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <QtTest>

#include <memory>

using Engine = CCfgCenterThread;

class MaintenanceTest : public QObject
{
    Q_OBJECT
private slots:
    void init()
    {
        m_guard = std::make_unique<WarningGuard>();
        m_folder = std::make_unique<QTemporaryDir>();
    }
    void cleanup()
    {
        // The product information is shared by the whole process. Left set by a customised row, it
        // would change the file names that later tests expect.
        CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized = 0;
        m_guard.reset();
    }

    void exportsAndImportsConfigurations_data()
    {
        QTest::addColumn<QString>("device");
        QTest::addColumn<QString>("key");
        QTest::addColumn<bool>("customized");
        QTest::addColumn<QString>("file");
        const QString none;
        // The umlaut makes sure that export and import encode the key in the same way.
        const QString key = QStringLiteral("Schlüssel");
        QTest::newRow("camera") << "192.168.61.11" << none << false << "IPC-R4_192.168.61.11_config.tgz";
        QTest::newRow("recorder") << "192.168.61.31" << none << false << "REC-8_192.168.61.31_config.xml";
        // A file protected by a key has no extension. The customised product puts it into a folder
        // named after the address and leaves the model out of the name.
        QTest::newRow("with a key") << "192.168.61.11" << key << false << "IPC-R4_192.168.61.11_config";
        QTest::newRow("with a key, customised")
            << "192.168.61.11" << key << true << "192.168.61.11/192.168.61.11_config";
        QTest::newRow("no keys on this device")
            << "192.168.61.14" << key << false << "IPC-R4_192.168.61.14_config.tgz";
    }
    void exportsAndImportsConfigurations()
    {
        QFETCH(QString, device);
        QFETCH(QString, key);
        QFETCH(bool, customized);
        QFETCH(QString, file);
        CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized = customized;
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn(device);
        const auto result = run.carryOut([&](Engine& engine) {
            if (key.isEmpty())
                engine.onReadyDeviceMtnExport(m_folder->path(), dev);
            else
                engine.onReadyDeviceMtnExport(m_folder->path(), key, dev);
        });
        // Asking with value() gives an empty record when nothing was reported, so the check fails
        // instead of reading past the list.
        QCOMPARE(run.running.value(0).m_enOperateStatus, qint64(OPERATE_STATUS_EXPORTING));
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_EXPORT_SUCCEED));
        const QString path = m_folder->filePath(file);
        QVERIFY(QFileInfo(path).isFile());

        // The device without keys wrote an unprotected file even though a key was given, so its
        // import must go without one.
        const bool isProtected = !key.isEmpty() && device != QLatin1String("192.168.61.14");
        // In the form without a key, the first argument selects the task: 1 imports a
        // configuration, and 0, used further down, fetches a diagnosis pack.
        const auto import = run.carryOut([&](Engine& engine) {
            if (isProtected)
                engine.onReadyDeviceMtn(path, key, dev);
            else
                engine.onReadyDeviceMtn(1, path, dev);
        });
        QCOMPARE(import.dev.m_enOperateStatus, qint64(OPERATE_STATUS_IMPORT_SUCCEED));
        QCOMPARE(SiteControl::device(device).imports(), 1);
        QVERIFY(run.leavesNothingOpen());
    }

    void refusesWrongFilesAndKeys()
    {
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        QFile damaged(m_folder->filePath(QStringLiteral("damaged.tgz")));
        QVERIFY(damaged.open(QIODevice::WriteOnly));
        damaged.write("nothing");
        // Closing writes the buffered bytes to disk before the engine opens the file.
        damaged.close();
        auto result =
            run.carryOut([&](Engine& engine) { engine.onReadyDeviceMtn(1, damaged.fileName(), dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_IMPORT_FAILED));

        // Produces a sound file first, so that the key is the only thing wrong with the next
        // import.
        run.carryOut([&](Engine& engine) {
            engine.onReadyDeviceMtnExport(m_folder->path(), QStringLiteral("right"), dev);
        });
        const QString file = m_folder->filePath(QStringLiteral("IPC-R4_192.168.61.11_config"));
        result = run.carryOut(
            [&](Engine& engine) { engine.onReadyDeviceMtn(file, QStringLiteral("wrong"), dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_IMPORT_FAILED));
        // Covers both attempts: neither the damaged file nor the wrong key got as far as an import
        // on the device.
        QCOMPARE(SiteControl::device(dev.m_strIp).imports(), 0);
        QVERIFY(run.leavesNothingOpen());
    }

    void exportsWithAKeyOneDeviceAtATime()
    {
        EngineRun run;
        // Slow answers give the exports time to overlap if the engine allowed it.
        SiteControl::inject(Fault("KAVRIX_GetConfigFile_V30").takes(2));
        QList<CUIDeviceBean> devs;
        for (int host : {11, 12, 13})
            devs.append(EngineRun::loggedIn(QStringLiteral("192.168.61.%1").arg(host)));
        // All three are requested in one go, so the second and third arrive while the first is
        // still under way.
        run.call([&](Engine& engine) {
            for (CUIDeviceBean& dev : devs)
                engine.onReadyDeviceMtnExport(m_folder->path(), QStringLiteral("key"), dev);
        });
        QVERIFY(run.waitForResults(3));
        // The highest number of SDK calls running at once: one, although three different devices
        // were waiting.
        QCOMPARE(SiteControl::peakOfCalls(), 1);
        QCOMPARE(QDir(m_folder->path()).entryList(QDir::Files).size(), 3);
        QVERIFY(run.leavesNothingOpen());
    }

    void keepsExportsInTheFolder()
    {
        EngineRun run;
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        // Slashes, the backslash and the line break each become an underscore. The dots may stay,
        // since without separators they no longer lead out of the folder.
        dev.m_strModel = QStringLiteral("IPC/../up\\and\naway");
        run.carryOut([&](Engine& engine) { engine.onReadyDeviceMtnExport(m_folder->path(), dev); });
        QCOMPARE(QDir(m_folder->path()).entryList(QDir::Files),
                 QStringList(QStringLiteral("IPC_.._up_and_away_192.168.61.11_config.tgz")));
        QVERIFY(run.leavesNothingOpen());
    }

    void fetchesDiagnosisPacks()
    {
        EngineRun run;
        // Reports the pack as ready, which is status 2, at the first question. The test below uses
        // 1 for a pack still in the making.
        SiteControl::inject(Fault("KAVRIX_QueryPackStatus").alters([](void* status, int) {
            *static_cast<int32_t*>(status) = 2;
        }));
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        const auto result =
            run.carryOut([&](Engine& engine) { engine.onReadyDeviceMtn(0, m_folder->path(), dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_EXPORT_SUCCEED));
        const QStringList files = QDir(m_folder->path()).entryList(QDir::Files);
        QCOMPARE(files.size(), 1);
        // The fourteen digits differ from run to run, so the name is matched by a pattern.
        QVERIFY(QRegularExpression(QStringLiteral("^192\\.168\\.61\\.11_MaintainInfo_\\d{14}\\.tgz$"))
                    .match(files.first())
                    .hasMatch());
        QVERIFY(run.leavesNothingOpen());
    }

    void givesUpOnAPackThatIsNeverReady()
    {
        EngineRun run;
        SiteControl::inject(Fault("KAVRIX_QueryPackStatus").alters([](void* status, int) {
            *static_cast<int32_t*>(status) = 1;
        }));
        CUIDeviceBean dev = EngineRun::loggedIn(QStringLiteral("192.168.61.11"));
        CWorkScheduler scheduler;
        // The work writes its outcome into the record it is given, and dev is needed unchanged for
        // the second half.
        CUIDeviceBean copy = dev;
        // Runs the work directly on this thread. The 5 limits how often the status is asked, which
        // the count below confirms.
        exportDiagnosis(m_folder->path(), scheduler, {1, 5}).work(copy);
        QCOMPARE(copy.m_enOperateStatus, qint64(OPERATE_STATUS_EXPORT_FAILED));
        QCOMPARE(SiteControl::calls("KAVRIX_QueryPackStatus"), 5);

        run.call([&](Engine& engine) { engine.onReadyDeviceMtn(0, m_folder->path(), dev); });
        // More than the five questions from above means that the engine's own export has begun to
        // wait for its pack.
        QTRY_VERIFY(SiteControl::calls("KAVRIX_QueryPackStatus") > 5);
        // Ending the run has to break off that wait, and the export must still report exactly one
        // failure.
        run.end();
        QCOMPARE(run.results.size(), 1);
        QCOMPARE(run.results.first().dev.m_enOperateStatus, qint64(OPERATE_STATUS_EXPORT_FAILED));
        QVERIFY(run.leavesNothingOpen());
    }

    void needsALogin()
    {
        EngineRun run;
        CUIDeviceBean dev = EngineRun::record(QStringLiteral("192.168.61.11"));
        const auto result =
            run.carryOut([&](Engine& engine) { engine.onReadyDeviceMtn(0, m_folder->path(), dev); });
        QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_EXPORT_FAILED));
        // The missing login is noticed before the device is asked for a pack.
        QCOMPARE(SiteControl::calls("KAVRIX_GetSysDiagnosisFileUrl"), 0);
        // A task number of 2 brings no result. The run is ended first so that a late one would be
        // counted, and the single result is that of the call above.
        run.call([&](Engine& engine) { engine.onReadyDeviceMtn(2, m_folder->path(), dev); });
        run.end();
        QCOMPARE(run.results.size(), 1);
    }

    void keepsTheBackupsOfTwoDevicesBehindOneAddressApart()
    {
        EngineRun run;
        const QTemporaryDir folder;
        // Both devices share address, model and type, leaving only the port to tell them apart.
        // Port 80 is left out of the name, while 8081 is added to it.
        for (const int port : {80, 8081}) {
            CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.20", port);
            dev.m_strModel = "IPC-P1";
            dev.m_lDevType = DT_IPC_1;
            run.carryOut(
                [&](CCfgCenterThread& engine) { engine.onReadyDeviceMtnExport(folder.path(), dev); });
        }
        const QStringList names = QDir(folder.path()).entryList(QDir::Files, QDir::Name);
        QCOMPARE(names,
                 QStringList({"IPC-P1_192.168.61.20_8081_config.tgz", "IPC-P1_192.168.61.20_config.tgz"}));
        // Neither the group nor others may read the backup.
        QCOMPARE(QFile::permissions(folder.filePath(names[0])) & (QFile::ReadGroup | QFile::ReadOther),
                 QFile::Permissions());
    }

    void keepsBackupsApartThatEndTogether_data()
    {
        QTest::addColumn<QString>("key");
        QTest::newRow("without a key") << "";
        QTest::newRow("with a key") << "key";
    }
    void keepsBackupsApartThatEndTogether()
    {
        QFETCH(QString, key);
        constexpr int Count = 12;
        EngineRun run;
        QList<CUIDeviceBean> devs;
        for (int i = 0; i < Count; ++i)
            devs.append(EngineRun::loggedIn("192.168.61.11"));
        // Slow answers let the plain exports overlap, which is when two of them could settle on
        // the same name.
        SiteControl::inject(Fault("KAVRIX_GetConfigFile").takes(2));
        run.call([&](Engine& engine) {
            for (CUIDeviceBean& dev : devs) {
                if (key.isEmpty())
                    engine.onReadyDeviceMtnExport(m_folder->path(), dev);
                else
                    engine.onReadyDeviceMtnExport(m_folder->path(), key, dev);
            }
        });
        QVERIFY(run.waitForResults(Count));
        for (const EngineRun::Result& result : qAsConst(run.results))
            QCOMPARE(result.dev.m_enOperateStatus, qint64(OPERATE_STATUS_EXPORT_SUCCEED));
        // Twelve exports of one device all want the same name. Fewer files would mean that one had
        // overwritten another.
        QCOMPARE(QDir(m_folder->path()).entryList(QDir::Files).size(), Count);
        QVERIFY(run.leavesNothingOpen());
    }

    /// Another site's device of the same model and address has its backup in the folder.
    void leavesEarlierBackupsAlone_data()
    {
        QTest::addColumn<QString>("key");
        QTest::addColumn<QString>("failure");
        QTest::addColumn<QString>("newFile");
        // When the usual name is taken, the new backup gets an underscore and fourteen digits
        // added before any extension.
        const QString name = QStringLiteral("IPC-R4_192.168.61.11_config_\\d{14}");
        for (const char* key : {"", "key"}) {
            // Returns the row so that the caller can add the two remaining columns.
            const auto row = [key](const char* what) -> QTestData& {
                return QTest::newRow(QByteArray(what) + (*key ? ", with a key" : "")) << QString(key);
            };
            row("a backup") << "" << name + (*key ? "" : "\\.tgz");
            row("no file") << "no file"
                           << "";
            row("a full disk") << "full disk"
                               << "";
        }
    }
    void leavesEarlierBackupsAlone()
    {
        QFETCH(QString, key);
        QFETCH(QString, failure);
        QFETCH(QString, newFile);
        // Must be exactly the name the export would choose by itself, or there would be no clash
        // to test.
        const QString earlier = "IPC-R4_192.168.61.11_config" + QString(key.isEmpty() ? ".tgz" : "");
        writeFile(m_folder->filePath(earlier), "of another site");
        EngineRun run;
        // Exports with and without a key fetch the file through different SDK functions, so the
        // fault has to name the right one.
        if (failure == "no file")
            SiteControl::inject(
                Fault(key.isEmpty() ? "KAVRIX_GetConfigFile" : "KAVRIX_GetConfigFile_V30").replies({}));
        CUIDeviceBean dev = EngineRun::loggedIn("192.168.61.11");
        {
            // The disk is full only within this block; the checks after it read the folder under
            // normal conditions.
            const auto disk = failure == "full disk" ? std::make_unique<FullDisk>() : nullptr;
            const auto result = run.carryOut([&](Engine& engine) {
                if (key.isEmpty())
                    engine.onReadyDeviceMtnExport(m_folder->path(), dev);
                else
                    engine.onReadyDeviceMtnExport(m_folder->path(), key, dev);
            });
            QCOMPARE(result.dev.m_enOperateStatus, qint64(failure.isEmpty() ? OPERATE_STATUS_EXPORT_SUCCEED
                                                                            : OPERATE_STATUS_EXPORT_FAILED));
        }
        QCOMPARE(readFile(m_folder->filePath(earlier)), "of another site");
        // Hidden entries and folders are included so that a partial or temporary file left by a
        // failed export is noticed.
        QStringList others =
            QDir(m_folder->path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
        QVERIFY(others.removeOne(earlier));
        // The pattern must match all remaining names joined together, so a second leftover file
        // fails too. After a failed export nothing may remain besides the earlier backup.
        QVERIFY2(QRegularExpression(QRegularExpression::anchoredPattern(newFile))
                     .match(others.join('|'))
                     .hasMatch(),
                 qPrintable(others.join('|')));
        QVERIFY(run.leavesNothingOpen());
    }

private:
    std::unique_ptr<WarningGuard> m_guard;
    // Stays after cleanup() and is deleted when the next init() replaces it or the test object
    // goes.
    std::unique_ptr<QTemporaryDir> m_folder;
};

QTEST_GUILESS_MAIN(MaintenanceTest)
#include "Maintenance.moc"
