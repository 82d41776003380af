// Taking 10,000 answers of a search into the device list, beside putting the same records into a bare hash by
// their identity keys. The counter tells what a listed device takes in memory.

#include "Figures.h"
#include "inventory/CDeviceRegistry.h"
#include "inventory/DeviceResults.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

namespace
{

// Feeds made-up search answers to CDeviceRegistry and compares the time with building the same
// records in a QHash. Both start from an empty container in each iteration, while the answers are
// built once and shared. A third benchmark merges answers that are already listed. Memory per
// device is measured separately, after the timed loop, and reaches main as a counter.
constexpr int AnswerCount = CDeviceRegistry::MostDevices;

stDiscoveryBean makeAnswer(int i)
{
    stDiscoveryBean answer;
    answer.m_strDevIp = QStringLiteral("10.1.%1.%2").arg(QString::number(i / 250), QString::number(i % 250));
    answer.m_nDevPort = 80;
    answer.m_strSerialNum = QStringLiteral("210235C3%1").arg(i, 8);
    answer.m_strMac = QStringLiteral("02000A01%1").arg(i, 4, 16);
    answer.m_strDevName = QStringLiteral("Camera %1").arg(i);
    answer.m_strDevModel = QStringLiteral("IPC-R4@X%1").arg(i);
    answer.m_strVersion = QStringLiteral("X.5.1.D%1").arg(i);
    // Serial number, address, MAC and port together. The key must differ for each answer, or the
    // bare hash would hold fewer devices.
    answer.m_strDevKey = answer.m_strSerialNum + answer.m_strDevIp + answer.m_strMac + "80";
    return answer;
}

const std::vector<stDiscoveryBean>& answers()
{
    // Built at the first call. The benchmarks call answers() ahead of their loops so that this
    // isn't timed.
    static const std::vector<stDiscoveryBean> list = [] {
        std::vector<stDiscoveryBean> all;
        for (int i = 0; i < AnswerCount; ++i)
            all.push_back(makeAnswer(i));
        return all;
    }();
    return list;
}

/// Texts included.
double bytesPerDevice()
{
    const size_t before = mallinfo2().uordblks;
    CDeviceRegistry registry;
    registry.showProject(CProjectBean::DefaultProject);
    // Makes fresh answers instead of using answers(): texts shared with that list would already be
    // on the heap and be missing from the difference.
    for (int i = 0; i < AnswerCount; ++i)
        registry.merge(makeAnswer(i), {});
    return double(mallinfo2().uordblks - before) / registry.count();
}

void mergeIntoBareHash(benchmark::State& state)
{
    answers();
    for (auto _ : state) {
        // Made and destroyed in every iteration, as the registry is below, so both times include
        // the clean-up.
        QHash<QString, CUIDeviceBean> devices;
        for (const stDiscoveryBean& answer : answers())
            devices.insert(answer.m_strDevKey, buildDevFromDiscovery(answer, {}));
        benchmark::DoNotOptimize(devices.size());
    }
}

void mergeIntoDeviceList(benchmark::State& state)
{
    answers();
    for (auto _ : state) {
        CDeviceRegistry registry;
        registry.showProject(CProjectBean::DefaultProject);
        for (const stDiscoveryBean& answer : answers())
            registry.merge(answer, {});
    }
    // Set after the loop, so the second filling of a registry adds nothing to the time.
    state.counters["bytesPerDevice"] = bytesPerDevice();
}

/// Every device answers again: nothing changes.
void recogniseInDeviceList(benchmark::State& state)
{
    CDeviceRegistry registry;
    registry.showProject(CProjectBean::DefaultProject);
    // Leaves out the last answer, so the list stays one device below MostDevices and is not at its
    // limit while the answers repeat.
    for (size_t i = 0; i + 1 < answers().size(); ++i)
        registry.merge(answers()[i], {});
    for (auto _ : state) {
        for (size_t i = 0; i + 1 < answers().size(); ++i)
            registry.merge(answers()[i], {});
    }
}

} // namespace

BENCHMARK(mergeIntoBareHash)->Unit(benchmark::kMillisecond);
BENCHMARK(mergeIntoDeviceList)->Unit(benchmark::kMillisecond);
BENCHMARK(recogniseInDeviceList)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv)
{
    const Figures figures(argc, argv);
    figures.ratio("merging 10,000 answers, to a bare hash", "mergeIntoDeviceList", "mergeIntoBareHash", 2);
    figures.time("10,000 answers of listed devices", "recogniseInDeviceList");
    figures.counter("memory of a listed device", "mergeIntoDeviceList:bytesPerDevice", "bytes");
}
