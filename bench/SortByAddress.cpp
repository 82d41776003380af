// Sorting a table of 10,000 devices by IP address, beside std::stable_sort over the bare addresses.

#include "Figures.h"
#include "base/Common.h"
#include "model/CUIDeviceBean.h"
#include "widgets/CVTTableModel.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

namespace
{
constexpr int RowCount = 10000;

class Model : public CVTTableModel
{
public:
    explicit Model(QList<CUIDeviceBean>* rows) : CVTTableModel(nullptr), m_rows(rows)
    {
        setRows(rows, &CUIDeviceBean::m_lDevId);
        setIpColumn(1);
    }
    int columnCount(const QModelIndex& = {}) const override { return 2; }
    void initHeaderLabels() override {}
    QVariant data(const QModelIndex& index, int role) const override
    {
        return role == CellTextRole ? QVariant(m_rows->at(index.row()).m_strIp)
                                    : CVTTableModel::data(index, role);
    }

private:
    QList<CUIDeviceBean>* m_rows;
};

// A new order in each round: the processor would learn to foresee one that it meets again.
std::mt19937 generator(1);

std::vector<quint32> addresses()
{
    std::vector<quint32> values(RowCount);
    for (quint32& value : values)
        value = 10u << 24 | (generator() & 0xFFFFFF);
    return values;
}

void sortBareAddresses(benchmark::State& state)
{
    std::vector<quint32> values = addresses();
    for (auto _ : state) {
        state.PauseTiming();
        std::shuffle(values.begin(), values.end(), generator);
        state.ResumeTiming();
        std::stable_sort(values.begin(), values.end());
        benchmark::DoNotOptimize(values.data());
    }
}

void sortTable(benchmark::State& state)
{
    QList<CUIDeviceBean> rows;
    for (quint32 value : addresses()) {
        CUIDeviceBean dev;
        dev.m_lDevId = rows.size();
        dev.m_strIp = uintToIpStr(value);
        rows.append(dev);
    }
    Model model(&rows);
    for (auto _ : state) {
        state.PauseTiming();
        for (int row = rows.size() - 1; row > 0; --row)
            rows.swapItemsAt(row, generator() % (row + 1));
        state.ResumeTiming();
        model.sort(1);
    }
}
} // namespace

BENCHMARK(sortBareAddresses)->Unit(benchmark::kMicrosecond);
BENCHMARK(sortTable)->Unit(benchmark::kMicrosecond);

int main(int argc, char** argv)
{
    const Figures figures(argc, argv);
    figures.ratio("sorting 10,000 rows, to the bare addresses", "sortTable", "sortBareAddresses", 3);
    figures.time("sorting 10,000 rows", "sortTable", 16);
}
