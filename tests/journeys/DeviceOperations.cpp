#include "devicetable/CBasicMdfIpTableModel.h"
#include "support/Installer.h"
#include "widgets/IpWidget.h"

#include <QTemporaryDir>

/// What installers do to many devices at a time, read back from the devices, the database and the files.
class DeviceOperations : public QObject
{
    Q_OBJECT

private slots:
    void readdressesABatchWhereAnAddressIsTaken()
    {
        RunningProgram program(R"({"generate": [
            {"count": 10, "from": "10.64.0.1", "model": "IPC-R4", "name": "Camera %n"},
            {"count": 1, "from": "10.64.5.4", "model": "IPC-R4", "name": "Neighbour"}]})");
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(11));
        QVERIFY(installer.save("Riverside"));
        installer.check("10.64.0.3");
        QVERIFY(installer.save("Harbour"));

        installer.checkOnly([](const QString& address) { return address.startsWith("10.64.0."); });
        QMap<QString, int> results;
        const auto answer = [&](QWidget* dialog) {
            auto* first = dialog->findChild<IpWidget*>("oIpStartWgt");
            if (!first)
                return click(dialog, "Yes");
            const QMap<QString, int> shown = statusesIn(dialog);
            if (shown.contains("Logged in")) {
                first->setText("10.64.5.1");
                return click(dialog, "OK");
            }
            if (shown.contains("Modifying..."))
                return false;
            results = shown;
            return click(dialog, "Cancel");
        };
        QVERIFY(installer.operate("Modify Network Parameters", answer, [&] { return !results.isEmpty(); }));
        QCOMPARE(results, (QMap<QString, int>{{"Modification succeeded", 9},
                                              {"Modification failed(conflicting IP)", 1}}));

        const auto isAtHome = [](const CUIDeviceBean& dev) {
            const DeviceControl device = SiteControl::device(dev.m_strIp, dev.m_nPort);
            return device && device.serial() == dev.m_strSerialNum;
        };
        const auto areAtHome = [&](const QMap<qint64, CUIDeviceBean>& devices, int count) {
            return devices.size() == count && std::all_of(devices.cbegin(), devices.cend(), isAtHome);
        };
        QTRY_VERIFY(areAtHome(installer.devices(), 11));
        QVERIFY(!installer.device("10.64.0.4").m_strIp.isEmpty());
        QTRY_VERIFY(areAtHome(Installer::storedIn("Riverside"), 11));
        QVERIFY(areAtHome(Installer::storedIn("Harbour"), 1));

        program.restart();
        installer.openProject("Riverside");
        QVERIFY(areAtHome(installer.devices(), 11));
        installer.press("Refresh");
        QVERIFY(installer.seesDevices(11));
        QCOMPARE(installer.column(CBasicTableModel::StatusColumn).values(),
                 QStringList(QVector<QString>(11, "Login succeeded").toList()));
        installer.openProject("Harbour");
        QVERIFY(areAtHome(installer.devices(), 1));
    }

    void maintainsABatch()
    {
        RunningProgram program(R"({"generate": [{"count": 4, "from": "10.64.0.1", "model": "IPC-R4",
            "name": "Camera %n", "restartTakes": 0}]})");
        const QTemporaryDir folder;
        program.start();
        const Installer installer(program);
        QVERIFY(installer.seesDevices(4));
        QVERIFY(installer.save("Riverside"));
        installer.openProject("Riverside");
        installer.checkAll();

        // Later logins need the new password.
        QVERIFY(installer.operate(
            "Change Password",
            [](QWidget* dialog) {
                Installer::fill(dialog, {{"oUserNameEdt", "admin"},
                                         {"oOldPswdEdt", "870293"},
                                         {"oNewPswdEdt", "Site#2024"},
                                         {"oCfmPswdEdt", "Site#2024"}});
                click(dialog, "OK");
            },
            [] {
                return each([](const DeviceControl& device) { return device.password() == "Site#2024"; });
            }));
        const auto knowsPassword = [](const CUIDeviceBean& dev) { return dev.m_strPassword == "Site#2024"; };
        QTRY_VERIFY(all(Installer::storedIn("Riverside"), knowsPassword));

        // Settings survive the defaults in a file.
        for (int i = 1; i <= 4; ++i)
            cameraAt(i).setRecord(KAVRIX_GET_NTP_CFG, -1, settingsOf(i));
        QVERIFY(installer.operate("Maintenance", choice("oExportCfgEdit", folder.path()),
                                  [&] { return files(folder, "*config*").size() == 4; }));
        const auto yes = [](QWidget* question) { click(question, "Yes") || click(question, "OK"); };
        QVERIFY(installer.operate("Restore Defaults", yes, [] {
            return each([](const DeviceControl& device) {
                return !device.record(KAVRIX_GET_NTP_CFG).startsWith("camera ");
            });
        }));
        installer.check("10.64.0.2");
        const QString file = folder.filePath(files(folder, "*10.64.0.2_*").value(0));
        QVERIFY(installer.operate("Maintenance", choice("oImportCfgEdit", file),
                                  [] { return cameraAt(2).record(KAVRIX_GET_NTP_CFG) == settingsOf(2); }));
        QVERIFY(!cameraAt(1).record(KAVRIX_GET_NTP_CFG).startsWith("camera "));

        installer.checkAll();
        const int starts = cameraAt(1).starts();
        QVERIFY(installer.operate("Restart", yes, [&] { return cameraAt(1).starts() == starts + 1; }));
        const QString diagnosis = folder.filePath("diagnosis");
        QVERIFY(QDir().mkdir(diagnosis));
        QVERIFY(installer.operate("Maintenance", choice("oExportPathEdit", diagnosis),
                                  [&] { return QDir(diagnosis).entryList(QDir::Files).size() == 4; }));
        for (const QFileInfo& pack : QDir(diagnosis).entryInfoList(QDir::Files))
            QVERIFY2(pack.size() > 0, qPrintable(pack.fileName()));
    }

private:
    static DeviceControl cameraAt(int host) { return SiteControl::device(QString("10.64.0.%1").arg(host)); }
    template <class Test>
    static bool each(Test test)
    {
        return test(cameraAt(1)) && test(cameraAt(2)) && test(cameraAt(3)) && test(cameraAt(4));
    }
    template <class Test>
    static bool all(const QMap<qint64, CUIDeviceBean>& devices, Test test)
    {
        return !devices.isEmpty() && std::all_of(devices.cbegin(), devices.cend(), test);
    }
    static QByteArray settingsOf(int host)
    {
        QByteArray record = cameraAt(host).record(KAVRIX_GET_NTP_CFG);
        const QByteArray text = "camera " + QByteArray::number(host);
        return record.replace(0, text.size(), text);
    }
    static QStringList files(const QTemporaryDir& folder, const QString& pattern)
    {
        return QDir(folder.path()).entryList({pattern}, QDir::Files);
    }
    /// Answers the maintenance dialog, and the questions that follow.
    static std::function<void(QWidget*)> choice(const char* field, const QString& path)
    {
        return [=](QWidget* dialog) {
            if (Installer::maintain(dialog, field, path))
                return;
            if (dialog->findChild<QLineEdit*>("oPswdEdt"))
                Installer::fill(dialog, {{"oPswdEdt", "key"}});
            click(dialog, "Yes") || click(dialog, "OK");
        };
    }
    static QMap<QString, int> statusesIn(QWidget* dialog)
    {
        const QAbstractItemModel* rows = dialog->findChild<QTableView*>()->model();
        QMap<QString, int> counts;
        for (int row = 0; row < rows->rowCount(); ++row)
            ++counts[rows->index(row, CBasicMdfIpTableModel::StatusColumn)
                         .data(CVTTableModel::CellTextRole)
                         .toString()];
        return counts;
    }
};

QTEST_MAIN(DeviceOperations)
#include "DeviceOperations.moc"
