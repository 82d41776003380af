/*
 * Runs CSolutionLoader against a simulated cloud and checks what it reports, stores and shows when
 * answers are good, broken, late or odd. Project ties a CSolutionMatch to a loader and turns each
 * of the loader's signals into one number in results. A test starts a flow, and end() waits until
 * the loader is idle and takes that number, so it has to be called once per flow before the next
 * result is due. The fault tests share their rows from addFaults(); spoil() and hurry() read the
 * current row's name to choose the fault and the time limit.
 */
#include "Solutions.h"
#include "base/CCustomizedProduct.h"
#include "base/CVTLogThread.h"
#include "solution/CSolutionLoader.h"

using Loader = CSolutionLoader;

/// The project "Site" with one old camera, and what its loader has said last.
struct Project : SolutionCloud {
    Project()
    {
        match.setDevices({device(1)});
        loader.setProject("Site");
        QObject::connect(&loader, &Loader::sigCaseLoaded, [this](int code) { results << code; });
        QObject::connect(&loader, &Loader::sigLatestLoaded, [this](int code) { results << code; });
        // Failure is noted as -1 and a loaded list as its length, so one list of numbers serves
        // all flows.
        QObject::connect(&loader, &Loader::sigProfilesFailed, [this] { results << -1; });
        QObject::connect(&loader, &Loader::sigProfilesLoaded, [this](const QList<stSolutionProfile>& list) {
            profiles = list;
            results << list.size();
        });
    }

    /// Waits for the end of the flow that runs, which has to be told exactly once.
    int end()
    {
        const bool ended = QTest::qWaitFor([this] { return !loader.isBusy(); }, 60000);
        // Gives -100 when time ran out or when the flow reported nothing or more than once. Taking
        // the number leaves the list empty for the next flow.
        return ended && results.size() == 1 ? results.takeFirst() : -100;
    }
    // Does what a user's choice does: stores the case, then fetches its details and table.
    // slotGetCaseDetails() alone leaves the stored case as it was.
    bool choose(const QString& version)
    {
        loader.settings().storeCase(campus(version));
        loader.slotGetCaseDetails(campus(version));
        return end() == Loader::TableLoaded;
    }
    // value(0) yields a default device when the list is empty, so a missing match shows as a
    // failed comparison and not as a crash.
    QString target() const { return match.devices().value(0).m_strTargetVersion; }
    QStringList files() const
    {
        return QDir(folder.path() + "UpgradeBag/Campus-Standard").entryList(QDir::Files);
    }

    /// Spoils the requests for this host and path in the way that the test's row names.
    static void spoil(const char* host, const char* path)
    {
        const QByteArray how = QTest::currentDataTag();
        Fault fault("HTTP");
        fault.path(path);
        if (how == "bad certificate")
            fault = Fault("TLS").path(host).failsWith(1);
        else if (how == "error")
            fault.failsWith(500);
        else if (how == "silent")
            fault.stalls();
        else if (how == "breaks off")
            fault.breaksOff();
        else
            fault.replies(how == "no JSON" ? "<html>Log in first</html>" : R"({"data": {"solution": {}}})");
        SiteControl::inject(fault);
    }
    /// Shortens the time limit of the requests that are made from now on.
    static void hurry()
    {
        // A silent server ends a request only through the time limit, so that row shortens it. The
        // others set 1, because the limit is shared by all services and would otherwise stay as an
        // earlier row left it.
        CSolutionService::setTimeScale(QByteArray(QTest::currentDataTag()) == "silent" ? 100 : 1);
    }

    // Declared before the loader, which is constructed with it and must not outlive it.
    CSolutionMatch match;
    Loader loader{match};
    QList<int> results;
    QList<stSolutionProfile> profiles;
};

/// A project gets its solution from the service, whatever the service does.
class Loading : public QObject
{
    Q_OBJECT

    static void addFaults()
    {
        // QtTest accepts rows only after a column was added. The row's name carries all the data.
        QTest::addColumn<bool>("unused");
        for (const char* how : {"bad certificate", "error", "silent", "breaks off", "no JSON", "empty"})
            QTest::newRow(how) << false;
    }

private slots:
    void followsASolutionToItsLatestVersion()
    {
        Project project;
        SiteControl::inject(Fault("HTTP").takes(0.1));
        project.loader.loadProfiles();
        QCOMPARE(project.end(), 2);
        QCOMPARE(project.profiles[0].title(), QString("Campus-Standard"));
        QCOMPARE(project.profiles[0].versionList, (QStringList{"V2.0", "V2.1"}));

        QVERIFY(project.choose("V2.0"));
        QCOMPARE(project.target(), QString("X.5.3.D9"));
        // The raw bytes on disk must not show a model's name as plain text.
        QVERIFY(!project.folder.read("UpgradeBag/Campus-Standard/V2.0.csv").contains("IPC-R4"));

        project.loader.slotCheckLatestCase();
        QCOMPARE(project.end(), Loader::Stored);
        QCOMPARE(project.target(), QString("X.5.4.D2"));
        QVERIFY(project.match.models().first().m_oCaseVerInfo.m_bMaxMark);
        // The new version's table is added; the old one stays beside it.
        QCOMPARE(project.files(), (QStringList{"V2.0.csv", "V2.1.csv"}));
        // Reads the file directly to pin down the group and key names, which contain the project's
        // name.
        const QSettings file(getConfigPath(), QSettings::IniFormat);
        QCOMPARE(file.value("SolutionCase_Site/SolutionCaseName").toString(), QString("Campus-Standard"));
        QCOMPARE(file.value("SolutionCase_Site/SolutionCaseVersion").toString(), QString("V2.1"));
        QVERIFY(file.value("SolutionCase_Site/SolutionDescription").toString().endsWith("motion alarms."));

        project.loader.slotCheckLatestCase();
        QCOMPARE(project.end(), Loader::AlreadyLatest);
    }

    void offersTheStoredCaseWithoutTheList_data() { addFaults(); }
    void offersTheStoredCaseWithoutTheList()
    {
        Project project;
        Project::spoil("solutions.example", "profile/list");
        Project::hurry();
        project.loader.loadProfiles();
        // With no list and no stored case there is nothing to offer.
        QCOMPARE(project.end(), -1);

        CUgdCaseDetailInfo stored = campus("V7");
        // Titles join type and name with a hyphen, as in Campus-Standard. A hyphen inside the name
        // must survive all the same.
        stored.name = "North-East";
        project.loader.settings().storeCase(stored);
        project.loader.loadProfiles();
        QCOMPARE(project.end(), 1);
        QCOMPARE(project.profiles[0].name, QString("North-East"));
        QCOMPARE(project.profiles[0].versionList, QStringList("V7"));
    }

    void usesOnlyTheChoicesOwnTableWithoutDetails_data() { addFaults(); }
    void usesOnlyTheChoicesOwnTableWithoutDetails()
    {
        Project project;
        QVERIFY(project.choose("V2.0"));
        // Remembered from the good answer, since the spoiled request below can't supply it again.
        const QString description = project.loader.currentCase().description;
        Project::spoil("solutions.example", "detail/get");
        Project::hurry();

        project.loader.slotGetCaseDetails(campus("V2.1"));
        // Only V2.0 has a table on disk. It must not stand in for V2.1, so no device is offered,
        // and the stored version stays V2.0.
        QCOMPARE(project.end(), Loader::NoStoredTable);
        QVERIFY(project.match.devices().isEmpty());
        QCOMPARE(project.loader.settings().caseVersion(), QString("V2.0"));

        project.loader.slotGetCaseDetails(campus("V2.0"));
        QCOMPARE(project.end(), Loader::TableLoaded);
        QCOMPARE(project.target(), QString("X.5.3.D9"));
        QCOMPARE(project.loader.currentCase().description, description);
    }

    void keepsItsVersionWithoutTheLatest_data() { addFaults(); }
    void keepsItsVersionWithoutTheLatest()
    {
        Project project;
        QVERIFY(project.choose("V2.0"));
        Project::spoil("solutions.example", "latest/get");
        Project::hurry();
        project.loader.slotCheckLatestCase();
        QCOMPARE(project.end(), Loader::NoAnswer);
        QVERIFY(project.loader.settings().storedCase().isSameCase(campus("V2.0")));
        QVERIFY(project.loader.currentCase().isSameCase(campus("V2.0")));
    }

    void keepsTheStoredTableWhenItsDownloadFails_data() { addFaults(); }
    void keepsTheStoredTableWhenItsDownloadFails()
    {
        Project project;
        QVERIFY(project.choose("V2.0"));
        Project::spoil("solution-files.example", "table.csv");
        project.loader.slotGetCaseDetails(campus("V2.0"));
        // Called after the details were requested, so that only the table's download, which
        // follows later in the same flow, gets the short limit.
        Project::hurry();
        QCOMPARE(project.end(), Loader::DownloadFailed);
        QCOMPARE(project.target(), QString("X.5.3.D9"));

        // The request for the latest version needs its normal limit again; the download after it
        // is then hurried as above.
        CSolutionService::setTimeScale(1);
        project.loader.slotCheckLatestCase();
        Project::hurry();
        QCOMPARE(project.end(), Loader::TableFailed);
        // A new version counts only once its table has arrived. Until then version, target and
        // files stay those of V2.0.
        QCOMPARE(project.loader.settings().caseVersion(), QString("V2.0"));
        QCOMPARE(project.target(), QString("X.5.3.D9"));
        QCOMPARE(project.files(), QStringList("V2.0.csv"));
    }

    void takesOddLatestVersionsWithCare()
    {
        Project project;
        QVERIFY(project.choose("V2.0"));
        // Answers just the next request for the latest version with the given fields. They are
        // written with single quotes for legibility, which become the double quotes of JSON.
        const auto offer = [&project](const QByteArray& fields) {
            SiteControl::inject(
                Fault("HTTP")
                    .path("latest/get")
                    .next(1)
                    .replies(QByteArray("{'data': {'solution': {'type': 'Campus', 'name': 'Standard', " +
                                        fields + "}}}")
                                 .replace('\'', '"')));
            project.loader.slotCheckLatestCase();
            return project.end();
        };
        project.folder.write("mine.csv", "Mine");
        QCOMPARE(offer("'version': '../../mine', 'fileUrl': 'https://solution-files.example/2/table.csv'"),
                 Loader::TableFailed);
        QCOMPARE(project.folder.read("mine.csv"), QByteArray("Mine"));
        // Without a fileUrl there is nothing to download, yet the version is stored.
        QCOMPARE(offer("'version': 'V3'"), Loader::StoredWithoutTable);
        QCOMPARE(project.loader.settings().caseVersion(), QString("V3"));
    }

    void storesNothingForAProjectThatWasLeft()
    {
        Project project;
        QVERIFY(project.choose("V2.0"));
        project.loader.slotCheckLatestCase();
        // Leaves the project while its request is still under way. end() below expects one result,
        // the 2 of the list, so the abandoned flow must not report anything.
        project.loader.setProject("Other");
        project.loader.loadProfiles();
        QCOMPARE(project.end(), 2);
        QVERIFY(!CSolutionSettings("Other").hasCase());
        QCOMPARE(CSolutionSettings("Site").caseVersion(), QString("V2.0"));
        QVERIFY(project.match.devices().isEmpty());
    }

    void aDeletedProjectTakesOnlyItsOwnSolutionAlong()
    {
        Project project;
        QVERIFY(project.choose("V2.0"));
        const CSolutionSettings deleted("Site");
        // A slash separates groups in QSettings, and removing a group removes everything below it.
        // "Site/East" must therefore not be stored as a child of "Site".
        const CSolutionSettings other("Site/East");
        QVERIFY(other.storeCase(deleted.storedCase()));
        deleted.remove();
        QVERIFY(!deleted.hasCase());
        QVERIFY(other.hasCase());
    }

    void logsNoSecretOfTheService()
    {
        Project project;
        SiteControl::inject(
            Fault("HTTP").path("profile/list").replies(R"({"accessToken": "s3cret", "data": {}})"));
        CVTLogThread::instance()->init();
        project.loader.loadProfiles();
        QCOMPARE(project.end(), -1);
        // The log is read only after its thread has stopped, since entries may be on their way
        // until then.
        CVTLogThread::instance()->stop();
        const QString log = QString::fromUtf8(project.folder.read("log/client.log"));
        // Proves that the answer was logged at all; otherwise the next check would pass on an
        // empty log.
        QVERIFY(log.contains("accessToken"));
        QVERIFY(!log.contains("s3cret"));
    }

    void refusesACertificateForAnotherHost()
    {
        const SolutionCloud cloud;
        CSolutionService service;
        const auto address = [&service](const QString& host) {
            // Sets the cloud's host for this one request and restores the old value on return,
            // after the wait below is over.
            QScopedValueRollback<QString> setting(
                CCustomizedProduct::instance()->m_oProductInfo.m_strCloudWeb, host);
            // Stays "none" if the callback never comes; "failed" means that it came without an
            // address, and an empty text that time ran out.
            QString answer = "none";
            service.queryDevDownloadUrl("X.5.4.D2",
                                        [&](const auto& path) { answer = path.value_or("failed"); });
            return QTest::qWaitFor([&] { return !service.isBusy(); }, 60000) ? answer : QString();
        };
        QCOMPARE(address({}), QString("https://cloud.example/firmware/IPC-R4_X.5.4.D2.zip"));
        QCOMPARE(address("other.example"), QString("failed"));
    }
};

QTEST_GUILESS_MAIN(Loading)
#include "Loading.moc"
