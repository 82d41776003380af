// Storing 10,000 devices of a mixed site in one batch and loading them at start, each beside the same rows
// through SQLite's C interface. The files stand in memory: waiting for the disk is the same for both.

#include "Figures.h"
#include "base/Common.h"
#include "base/Scramble.h"
#include "store/CDevManager.h"
#include "store/DbResult.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <vector>

namespace
{

// Compares CDevManager with plain SQLite calls on the same rows, for storing and for loading. The
// plain benchmarks run first and leave their shortest times in storingInC and loadingInC; store
// and load then divide their own shortest time by these and publish it as the counter "ratio",
// which main prints. The order of registration at the end therefore matters. StopWatch times just
// the work handed to it, so emptying the store, preparing rows and freeing memory don't count.
constexpr int Devices = 10000;
constexpr int Texts = 10;

// One loaded row, in the order of Columns: four numbers, then the texts. The texts are copies on
// the C heap, which loadInC frees itself.
struct Row {
    qint64 id;
    int port;
    int type;
    int status;
    std::array<char*, Texts> texts;
};

// The order is shared by the INSERT, the SELECT and both loops over texts: four numbers first,
// then ten texts. A new column also needs another placeholder in storeInC.
const char* const Columns =
    "fl_dev_uuid, fl_dev_port, fl_dev_type, fl_dev_status, fl_dev_name, fl_dev_ip, "
    "fl_dev_code, fl_dev_loginuser, fl_dev_loginpswd, fl_dev_serialnum, fl_dev_model, "
    "fl_dev_version, fl_dev_mac, fl_dev_pjtid";

std::list<CUIDeviceBean> makeDevices(bool withPassword)
{
    std::list<CUIDeviceBean> devices;
    // Ids start at 1, so the highest equals the number of devices. load relies on this for its
    // check.
    for (int i = 1; i <= Devices; ++i) {
        CUIDeviceBean& dev = devices.emplace_back();
        dev.m_lDevId = i;
        dev.m_strDevName = QString("Camera %1, north gate").arg(i);
        dev.m_strIp = QString("10.64.%1.%2").arg(QString::number(i / 254), QString::number(i % 254 + 1));
        dev.m_nPort = 80;
        dev.m_strUserName = "admin";
        // Only seven different passwords occur, "Secret-0" to "Secret-6", so many devices share
        // one.
        dev.m_strPassword = withPassword ? QString("Secret-%1").arg(i % 7) : "";
        dev.m_lDevType = DT_IPC_1;
        dev.m_strSerialNum = QString("210235C4XX%1").arg(i, 10, 10, QChar('0'));
        dev.m_strModel = QString("IPC-R%1@DX-I28").arg(i % 5);
        dev.m_strVersion = QString("IPC_D121%1-B0006P32D1907C07").arg(i % 5);
        // Six hexadecimal digits follow the prefix: i = 10000 gives 48ea63002710.
        dev.m_strMac = QString("48ea63%1").arg(i, 6, 16, QChar('0'));
        dev.m_setProjectId = {1};
    }
    return devices;
}

QString databasePath()
{
    return getAppDir() + "vttv3.db";
}

void closeStore()
{
    // Without its manager the next instance() has to build a new one, which is what load measures.
    CDevManager::release();
    CDbManager::CloseConnection();
}

void startWithEmptyStore()
{
    // The connection is closed before its file is removed; the tables and the manager are then
    // made anew, ahead of any timing.
    closeStore();
    QFile::remove(databasePath());
    CDbManager::initDatabase();
    CDevManager::instance();
}

/// Times the part of an iteration that counts. Other programs only ever make it longer, so the shortest one
/// is what ratios are made of.
class StopWatch
{
public:
    explicit StopWatch(benchmark::State& state) : m_state(state) {}

    double shortest() const { return m_shortest; }
    // A reference that was not measured is NaN, and so is the ratio; Figures then leaves the line
    // out.
    void compareTo(double reference) { m_state.counters["ratio"] = m_shortest / reference; }

    template <typename Work>
    void time(Work work)
    {
        const auto start = std::chrono::steady_clock::now();
        work();
        const double seconds =
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        // The benchmarks use manual time, so this is the only time the library gets. Call time()
        // once in each iteration.
        m_state.SetIterationTime(seconds);
        m_shortest = std::min(m_shortest, seconds);
    }

private:
    benchmark::State& m_state;
    // Starts at the largest value, so the first measurement replaces it.
    double m_shortest = std::numeric_limits<double>::max();
};

// Not a number until they are measured: no ratio is printed without them.
std::array<double, 2> storingInC{NAN, NAN}; ///< without and with passwords
double loadingInC = NAN;

void storeInC(benchmark::State& state, bool withPassword)
{
    // Converting and encrypting is done before the loop, so the reference time holds SQLite's work
    // alone.
    std::vector<std::array<QByteArray, Texts>> rows;
    for (const CUIDeviceBean& dev : makeDevices(withPassword)) {
        QByteArray password;
        if (withPassword)
            ClearTextEncrypt(dev.m_strPassword.toUtf8(), password);
        rows.push_back({dev.m_strDevName.toUtf8(), dev.m_strIp.toUtf8(), "", dev.m_strUserName.toUtf8(),
                        password, dev.m_strSerialNum.toUtf8(), dev.m_strModel.toUtf8(),
                        dev.m_strVersion.toUtf8(), dev.m_strMac.toUtf8(), "1"});
    }
    const QByteArray sql =
        QByteArray("INSERT INTO tbl_device(") + Columns + ") VALUES(?,?,?,?,?,?,?,?,?,?,?,?,?,?)";
    StopWatch watch(state);
    for (auto _ : state) {
        startWithEmptyStore();
        // The application has created the tables; now it lets go of the file, so that the plain
        // connection has it to itself.
        closeStore();
        sqlite3* db = nullptr;
        sqlite3_open(databasePath().toUtf8(), &db);
        sqlite3_exec(db, "PRAGMA synchronous=EXTRA", nullptr, nullptr, nullptr);
        watch.time([&] {
            // One transaction for all rows. Without it each INSERT would commit by itself, and the
            // comparison with a batch would mean nothing.
            sqlite3_exec(db, "BEGIN", nullptr, nullptr, nullptr);
            sqlite3_stmt* insert = nullptr;
            sqlite3_prepare_v2(db, sql, -1, &insert, nullptr);
            qint64 id = 0;
            for (const auto& texts : rows) {
                sqlite3_bind_int64(insert, 1, ++id);
                sqlite3_bind_int(insert, 2, 80);
                sqlite3_bind_int(insert, 3, DT_IPC_1);
                sqlite3_bind_int(insert, 4, OPERATE_STATUS_NONE);
                // Parameters count from 1 and the first four are numbers, so text 0 is parameter
                // 5. SQLITE_STATIC makes no copy: the rows must stay unchanged until the statement
                // is finalized.
                for (int i = 0; i < Texts; ++i)
                    sqlite3_bind_text(insert, 5 + i, texts[i].constData(), -1, SQLITE_STATIC);
                sqlite3_step(insert);
                sqlite3_reset(insert);
            }
            sqlite3_finalize(insert);
            if (sqlite3_exec(db, "COMMIT", nullptr, nullptr, nullptr) != SQLITE_OK)
                state.SkipWithError("The rows were not stored");
        });
        sqlite3_close(db);
    }
    // fmin passes over a NaN, so the first result replaces it, where std::min would keep it. The
    // library may call this function several times, and the shortest of all calls stays.
    storingInC[withPassword] = std::fmin(storingInC[withPassword], watch.shortest());
}

void store(benchmark::State& state, bool withPassword)
{
    const std::list<CUIDeviceBean> devices = makeDevices(withPassword);
    StopWatch watch(state);
    for (auto _ : state) {
        startWithEmptyStore();
        watch.time([&] {
            if (CDevManager::instance()->AddElements(devices) != DB_OK)
                state.SkipWithError("The devices were not stored");
        });
    }
    // The flag serves as the index: 0 without passwords, 1 with them.
    watch.compareTo(storingInC[withPassword]);
}

void loadInC(benchmark::State& state)
{
    // The application itself writes the rows, so both loading benchmarks read a file made in the
    // same way.
    startWithEmptyStore();
    CDevManager::instance()->AddElements(makeDevices(true));
    closeStore();
    const QByteArray sql = QByteArray("SELECT ") + Columns + " FROM tbl_device";
    StopWatch watch(state);
    for (auto _ : state) {
        std::vector<Row> rows;
        // Opening and closing are timed too, because load also begins with a closed connection.
        watch.time([&] {
            sqlite3* db = nullptr;
            sqlite3_open(databasePath().toUtf8(), &db);
            sqlite3_stmt* select = nullptr;
            sqlite3_prepare_v2(db, sql, -1, &select, nullptr);
            while (sqlite3_step(select) == SQLITE_ROW) {
                Row row = {sqlite3_column_int64(select, 0),
                           sqlite3_column_int(select, 1),
                           sqlite3_column_int(select, 2),
                           sqlite3_column_int(select, 3),
                           {}};
                // SQLite's text is valid only until the next step, so it has to be copied. Columns
                // count from 0 here: text 0 is column 4.
                for (int i = 0; i < Texts; ++i)
                    row.texts[i] = strdup(reinterpret_cast<const char*>(sqlite3_column_text(select, 4 + i)));
                rows.push_back(row);
            }
            sqlite3_finalize(select);
            sqlite3_close(db);
        });
        if (rows.size() != Devices)
            state.SkipWithError("Rows are missing");
        // Frees the copies outside the timed part.
        for (const Row& row : rows) {
            for (char* text : row.texts)
                std::free(text);
        }
    }
    loadingInC = std::fmin(loadingInC, watch.shortest());
}

void load(benchmark::State& state)
{
    startWithEmptyStore();
    CDevManager::instance()->AddElements(makeDevices(true));
    StopWatch watch(state);
    for (auto _ : state) {
        // Drops what the last iteration loaded; otherwise instance() would just return the
        // existing manager.
        closeStore();
        watch.time([] { CDevManager::instance(); });
        if (CDevManager::instance()->GetMaxDevId() != Devices)
            state.SkipWithError("Devices are missing");
    }
    watch.compareTo(loadingInC);
}

} // namespace

// The name after the slash comes from the second argument, and main looks the figures up by it:
// "store/without_passwords:ratio".
BENCHMARK_CAPTURE(storeInC, without_passwords, false)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->MinTime(1);
BENCHMARK_CAPTURE(storeInC, with_passwords, true)->Unit(benchmark::kMillisecond)->UseManualTime()->MinTime(1);
BENCHMARK_CAPTURE(store, without_passwords, false)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->MinTime(1);
BENCHMARK_CAPTURE(store, with_passwords, true)->Unit(benchmark::kMillisecond)->UseManualTime()->MinTime(1);
BENCHMARK(loadInC)->Unit(benchmark::kMillisecond)->UseManualTime()->MinTime(1);
BENCHMARK(load)->Unit(benchmark::kMillisecond)->UseManualTime()->MinTime(1);

int main(int argc, char** argv)
{
    QCoreApplication application(argc, argv);
    // Falls back to the usual temporary folder where there is no writable shared memory.
    const QTemporaryDir folder((QFileInfo("/dev/shm").isWritable() ? "/dev/shm" : QDir::tempPath()) +
                               "/bench");
    // The database path follows from this folder, so it is set before Figures runs the benchmarks.
    setAppDir(folder.path());
    const Figures figures(argc, argv);
    figures.counter("storing 10,000 devices, to plain SQLite", "store/without_passwords:ratio", "times", 1.5);
    figures.counter("storing them with passwords", "store/with_passwords:ratio", "times", 1.5);
    figures.counter("loading them, to plain SQLite", "load:ratio", "times", 1.5);
    // Closes the file while its folder still exists; the folder is removed when main ends.
    closeStore();
}
