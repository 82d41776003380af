// One tick of the custom upgrade page: 60 running upgrades report their progress, and the page is painted.
// The ticks stand beside the bare painting; those of 1,000 and 10,000 rows should cost about the same, unless
// the table is sorted by its status.

#include "Figures.h"
#include "base/Common.h"
#include "upgradecentre/CCustomUgdForm.h"
#include "upgradetables/CCustomUgdTableModel.h"
#include "upgradetables/UpgradeTableModels.h"
#include "widgets/Look.h"

#include <QApplication>
#include <QLineEdit>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace
{

enum Table { PaintOnly, ByAddress, Searched, ByStatus };

void tick(benchmark::State& state, Table table)
{
    QList<CUIDeviceBean> devices;
    for (int id = 0; id < state.range(0); ++id) {
        CUIDeviceBean dev;
        dev.m_lDevId = id;
        dev.m_strIp = uintToIpStr(0x0A400001u + quint32(id));
        dev.m_strDevName = QStringLiteral("Camera %1").arg(id);
        dev.m_strSerialNum = QStringLiteral("SIM%1").arg(id);
        dev.m_enUpgradeStatus = OPERATE_STATUS_UPGRADEABLE;
        devices.append(dev);
    }
    CCustomUgdForm page;
    page.resize(1040, 700);
    page.setDevList(devices);
    page.show();
    auto* view = page.findChild<QTableView*>("tableView");
    if (table == Searched)
        page.findChild<QLineEdit*>("oSearchEdt")->setText("upgrad");
    if (table == ByStatus)
        view->sortByColumn(CCustomUgdTableModel::StatusColumn, Qt::DescendingOrder);

    QList<CUIDeviceBean> results = devices.mid(0, 60);
    for (auto _ : state) {
        for (CUIDeviceBean& result : results) {
            result.m_enUpgradeStatus = OPERATE_STATUS_UPGRADING;
            result.m_lProgress = (result.m_lProgress + 1) % 100;
        }
        if (table != PaintOnly)
            page.updateDevStatus(results);
        view->viewport()->update();
        QCoreApplication::processEvents();
    }
}

} // namespace

BENCHMARK_CAPTURE(tick, paintOnly, PaintOnly)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(tick, byAddress, ByAddress)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(tick, searched, Searched)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(tick, byStatus, ByStatus)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    applyLook();
    const QTemporaryDir folder;
    setAppDir(folder.path());
    registerUpgradeTableModels();
    const Figures figures(argc, argv);
    figures.time("a tick of 10,000 rows sorted by address", "tick/byAddress/10000", 16);
    figures.time("a tick of 10,000 searched rows", "tick/searched/10000", 16);
    figures.time("a tick of 10,000 rows sorted by status", "tick/byStatus/10000", 16);
    figures.ratio("a tick of 10,000 rows, to one of 1,000", "tick/byAddress/10000", "tick/byAddress/1000");
}
