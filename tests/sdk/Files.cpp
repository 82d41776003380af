/*
 * Moves files between the disk and simulated devices through the SDK: settings are exported and
 * imported, a diagnosis pack is downloaded and pictures are uploaded. The tests check the returned
 * result and then its effect, in the file written or on the device that took it. They share one
 * temporary folder, so a file stays there for later tests, and each test uses names of its own.
 */
#include "support/Files.h"
#include "SiteControl.h"
#include "support/SdkLogin.h"

#include <QProcess>
#include <QTemporaryDir>
#include <QtTest>

/// Configuration files, diagnosis packs and pictures.
class FilesTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        QVERIFY(SiteControl::load());
        SiteControl::setTimeScale(100);
    }

    void settingsTravelInAFile_data()
    {
        QTest::addColumn<bool>("withKey");
        QTest::newRow("plain") << false;
        QTest::newRow("protected") << true;
    }

    // Marks the source with an e-mail address, exports its settings and imports them into a second
    // device, where the mark must turn up. With a key, the _V30 calls take the place of the plain
    // ones.
    void settingsTravelInAFile()
    {
        QFETCH(bool, withKey);
        const QByteArray path = m_folder.filePath("Größe.cfg").toUtf8();
        const SdkLogin source;
        KAVRIX_RESET_PWD_EMAIL_S email{};
        qstrncpy(email.address, "a@example.org", sizeof email.address);
        KAVRIX_SetDevConfig(source, 0, KAVRIX_SET_RESET_PWD_EMAIL, &email, sizeof email);
        // Without a key the left side is true at once and KAVRIX_SetConfigFileKey() is not called.
        QCOMPARE(!withKey || KAVRIX_SetConfigFileKey(source, "Schlüssel"), true);
        QCOMPARE(withKey ? KAVRIX_GetConfigFile_V30(source, path) : KAVRIX_GetConfigFile(source, path), 1);
        // The model name serves as a probe: it is readable in a plain file and must not be in a
        // protected one.
        QCOMPARE(readFile(path).contains("IPC-R4"), !withKey);

        const DeviceControl target = SiteControl::device("192.168.61.12");
        const SdkLogin login("192.168.61.12");
        if (withKey) {
            // Two ways to fail come first: the plain import, then the right call with a key that
            // is spelt differently. Neither may count as an import.
            QCOMPARE(KAVRIX_SetConfigFile(login, path), 0);
            KAVRIX_SetConfigFileKey(login, "Schluessel");
            QCOMPARE(KAVRIX_SetConfigFile_V30(login, path), 0);
            KAVRIX_SetConfigFileKey(login, "Schlüssel");
        }
        QCOMPARE(target.imports(), 0);
        QCOMPARE(withKey ? KAVRIX_SetConfigFile_V30(login, path) : KAVRIX_SetConfigFile(login, path), 1);
        QCOMPARE(target.imports(), 1);
        QCOMPARE(target.starts(), 2);
        // The settings come from another device, but the target keeps its own address.
        QCOMPARE(target.address(), QString("192.168.61.12"));
        QVERIFY(target.record(KAVRIX_GET_RESET_PWD_EMAIL).startsWith("a@example.org"));
    }

    void unfitFilesAreRefused()
    {
        const QByteArray path = m_folder.filePath("config").toUtf8();
        const SdkLogin source;
        const SdkLogin otherModel("192.168.61.15");
        QCOMPARE(KAVRIX_GetConfigFile(source, path), 1);
        QCOMPARE(KAVRIX_SetConfigFile(otherModel, path), 0);
        QByteArray damaged = readFile(path);
        // The replacement has the same length, so the refusal has to come from the content and not
        // from the size.
        damaged.replace("Gate 1", "Gate 2");
        QFile file(path);
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write(damaged) > 0);
        file.close();
        QCOMPARE(KAVRIX_SetConfigFile(source, path), 0);
        QCOMPARE(KAVRIX_SetConfigFile(source, m_folder.filePath("none").toUtf8()), 0);
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_FILE));
        QCOMPARE(KAVRIX_SetConfigFileKey(SdkLogin("192.168.61.14"), "key"), 0);
        QCOMPARE(KAVRIX_GetLastError(), int(KAVRIX_ERROR_NO_FILE_KEY));
    }

    // A result of 1 does not prove that there is a file: with an empty reply none is written, so
    // callers have to look for themselves.
    void aSuccessCanLackItsFile()
    {
        const QByteArray path = m_folder.filePath("lacking").toUtf8();
        const SdkLogin login;
        SiteControl::inject(Fault("KAVRIX_GetConfigFile").replies(""));
        QCOMPARE(KAVRIX_GetConfigFile(login, path), 1);
        QVERIFY(!QFile::exists(path));
    }

    void aDiagnosisPackIsMadeFirst()
    {
        const SdkLogin login;
        char url[256] = {};
        QCOMPARE(KAVRIX_GetSysDiagnosisFileUrl(login, 0, url), 1);
        // The name of the pack is what follows the last equals sign of the URL.
        const QByteArray pack = QByteArray(url).mid(QByteArray(url).lastIndexOf('=') + 1);
        QList<int> states;
        for (int i = 0; i < 4; ++i) {
            int32_t state = -1;
            QCOMPARE(KAVRIX_QueryPackStatus(login, pack, &state), 1);
            states.append(state);
        }
        // State 1 lasts for three queries and the fourth reports 2, so a program has to ask
        // repeatedly.
        QCOMPARE(states, QList<int>({1, 1, 1, 2}));

        KAVRIX_DOWNLOAD_FILE_S request{};
        qstrncpy(request.path, m_folder.filePath("pack").toUtf8(), sizeof request.path);
        QCOMPARE(KAVRIX_DownloadFileStream(login, &request), 0); // which pack?
        qstrncpy(request.url, url, sizeof request.url);
        QCOMPARE(KAVRIX_DownloadFileStream(login, &request), 1);
        QProcess tar;
        // The request named the path without an ending, and .tgz was added to it. The options
        // unpack to standard output; the test needs a tar program on the host.
        tar.start("tar", {"-xzOf", m_folder.filePath("pack.tgz")});
        QVERIFY(tar.waitForFinished());
        QCOMPARE(tar.exitCode(), 0);
        QVERIFY(tar.readAllStandardOutput().contains("IPC-R4"));
    }

    void picturesAreChecked_data()
    {
        QTest::addColumn<QByteArray>("picture");
        QTest::addColumn<bool>("taken");
        // The limit is 64 * 1024 = 65536 bytes including the two letters in front: 2 + 65534 is
        // just taken, 2 + 65535 is one too many.
        QTest::newRow("BMP") << QByteArray("BM") + QByteArray(64 * 1024 - 2, 'x') << true;
        QTest::newRow("too large") << QByteArray("BM") + QByteArray(64 * 1024 - 1, 'x') << false;
        QTest::newRow("PNG") << QByteArray("\x89PNG\r\n") << true;
        QTest::newRow("GIF") << QByteArray("GIF89a") << false;
    }

    void picturesAreChecked()
    {
        QFETCH(QByteArray, picture);
        QFETCH(bool, taken);
        // The name ends in .bmp for each row, so the PNG is taken and the GIF refused by their
        // content.
        QFile file(m_folder.filePath("标志.bmp"));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write(picture) > 0);
        file.close();
        const SdkLogin login;
        QCOMPARE(KAVRIX_ImportFile(login, -1, file.fileName().toUtf8()), int(taken));
    }

private:
    QTemporaryDir m_folder;
};

QTEST_GUILESS_MAIN(FilesTest)
#include "Files.moc"
