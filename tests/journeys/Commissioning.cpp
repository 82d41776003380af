#include "support/Installer.h"

static const char* const Site =
    R"({"generate": [{"count": 8, "from": "10.64.0.1", "type": 1, "model": "IPC-R4",
    "name": "Camera %n"}]})";
static constexpr int DeviceCount = 8;

/// New devices of a site get their password and their addresses, and the program finds them again.
class Commissioning : public QObject
{
    Q_OBJECT

private slots:
    void handsOverASite()
    {
        RunningProgram program(Site);
        const Installer installer(program);
        program.start();
        QVERIFY(installer.seesDevices(DeviceCount));
        QVERIFY(installer.save("Riverside"));
        installer.openProject("Riverside");
        QVERIFY(installer.refresh());

        installer.checkAll();
        QVERIFY(installer.changePassword("Site#2024", [] {
            return eachDevice("10.64.0.%1", [](auto dev) { return dev.password() == "Site#2024"; });
        }));
        QVERIFY(installer.changeAddresses("10.64.5.1"));
        QTRY_VERIFY_WITH_TIMEOUT(eachDevice("10.64.5.%1", [](auto) { return true; }), 60000);

        // The next day
        program.restart();
        installer.openProject("Riverside");
        QVERIFY(installer.refresh());
        QCOMPARE(installer.devices().size(), DeviceCount);
        for (const CUIDeviceBean& dev : installer.devices())
            QVERIFY2(dev.m_strIp.startsWith("10.64.5."), qPrintable(dev.m_strIp));
        installer.checkAll();
        QVERIFY(installer.operate(
            "Restart", [](QWidget* question) { click(question, "Yes"); },
            [] { return eachDevice("10.64.5.%1", [](auto dev) { return dev.starts() == 2; }); }));
    }

private:
    /// False also when there is none at such an address.
    template <class Test>
    static bool eachDevice(const QString& address, Test test)
    {
        for (int i = 1; i <= DeviceCount; ++i) {
            const DeviceControl device = SiteControl::device(address.arg(i));
            if (!device || !test(device))
                return false;
        }
        return true;
    }
};

QTEST_MAIN(Commissioning)
#include "Commissioning.moc"
