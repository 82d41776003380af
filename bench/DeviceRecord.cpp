// The device record is copied for every row, result and queued signal, and lists are searched with it.
// One copy beside a copy of the texts alone that a usual device has; a million comparisons beside a million
// bare ids that lie as far apart.
#include "Figures.h"
#include "model/CUIDeviceBean.h"

#include <benchmark/benchmark.h>

#include <array>

namespace
{

// Measures what copying and comparing a device record cost, each beside a bare equivalent.
// makeDevice fills a record as a usual device would; the copies are set against an array with the
// same number of texts, and the searches against a scan of plain ids in rows of the same size.
// Figures runs everything in its constructor, after which main prints two ratios and one plain
// time, none with an aim.
constexpr int FilledTexts = 14;

CUIDeviceBean makeDevice(int id)
{
    CUIDeviceBean dev;
    dev.m_lDevId = id;
    const QString number = QString::number(id);
    for (QString* text :
         {&dev.m_strDevName, &dev.m_strIp, &dev.m_strModel, &dev.m_strDevModule, &dev.m_strSerialNum,
          &dev.m_strVersion, &dev.m_strMac, &dev.m_strUserName, &dev.m_strPassword, &dev.m_strSubnetMask,
          &dev.m_strGateway, &dev.m_strModelExt, &dev.m_strProtoName})
        *text = "some text " + number;
    // The key is built once the other fields are set. It is the fourteenth filled text beside the
    // thirteen above, which is where FilledTexts comes from; change both together.
    dev.m_strDevKey = dev.identityKey();
    for (int channel = 0; channel < 16; ++channel)
        dev.m_lstChannel.append(CUIDeviceBean());
    return dev;
}

QList<CUIDeviceBean> makeDevices(int count)
{
    QList<CUIDeviceBean> devices;
    for (int id = 0; id < count; ++id)
        devices.append(makeDevice(id));
    return devices;
}

void copyRecord(benchmark::State& state)
{
    const CUIDeviceBean dev = makeDevice(1);
    for (auto _ : state) {
        // The copy is destroyed in the same iteration, so that is part of the time here and in
        // copyBareTexts.
        CUIDeviceBean copy = dev;
        benchmark::DoNotOptimize(&copy);
    }
}
BENCHMARK(copyRecord);

void copyBareTexts(benchmark::State& state)
{
    std::array<QString, FilledTexts> texts;
    // The pointer difference is the index, 0 to 13, so each text has data of its own.
    for (QString& text : texts)
        text = QString("some text %1").arg(&text - texts.data());
    for (auto _ : state) {
        std::array<QString, FilledTexts> copy = texts;
        benchmark::DoNotOptimize(&copy);
    }
}
BENCHMARK(copyBareTexts);

void compareMillionRecords(benchmark::State& state)
{
    const QList<CUIDeviceBean> devices = makeDevices(10000);
    // Listed ids are 0 to 9,999, so nothing matches and each search goes through the whole list:
    // 100 rounds of 10,000 make the million.
    const CUIDeviceBean wanted = makeDevice(-1);
    for (auto _ : state) {
        for (int round = 0; round < 100; ++round)
            benchmark::DoNotOptimize(devices.indexOf(wanted));
    }
}
BENCHMARK(compareMillionRecords)->Unit(benchmark::kMillisecond);

void compareMillionEqualRecords(benchmark::State& state)
{
    const CUIDeviceBean dev = makeDevice(1);
    // Built separately, so that equal texts lie in different memory and can't be recognised by a
    // shared pointer.
    const CUIDeviceBean same = makeDevice(1);
    for (auto _ : state) {
        for (int i = 0; i < 1000000; ++i)
            benchmark::DoNotOptimize(dev == same);
    }
}
BENCHMARK(compareMillionEqualRecords)->Unit(benchmark::kMillisecond);

void compareMillionBareIds(benchmark::State& state)
{
    struct Row {
        qint64 id;
        // Pads the row to the size of a device record, so that the scan meets as few ids per cache
        // line.
        char rest[sizeof(CUIDeviceBean) - sizeof(qint64)];
    };
    QList<Row> rows;
    for (int id = 0; id < 10000; ++id)
        rows.append(Row{id, {}});
    for (auto _ : state) {
        for (int round = 0; round < 100; ++round) {
            int found = 0;
            // Counts without leaving early, as the search for a missing record can't either. The
            // count is then used, or the compiler could drop the loop.
            for (const Row& row : qAsConst(rows))
                found += row.id == -1;
            benchmark::DoNotOptimize(found);
        }
    }
}
BENCHMARK(compareMillionBareIds)->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char** argv)
{
    const Figures figures(argc, argv);
    figures.ratio("a copy, to that of its texts", "copyRecord", "copyBareTexts");
    figures.ratio("comparing, to bare ids", "compareMillionRecords", "compareMillionBareIds");
    figures.time("a million comparisons of equal records", "compareMillionEqualRecords");
}
