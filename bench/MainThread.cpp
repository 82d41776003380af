// How long the main thread is away from its events while the real program finds, logs in and saves 10,000
// simulated devices, and how long filter, sort and paging take then. Each row is the longest stretch of its
// step, as the thread's own processor time; behind it stands the clock, which other programs stretch.
// The configuration centre is measured on the same list.

#include "CMenuFrame.h"
#include "CVTTMainWind.h"
#include "Figures.h"
#include "RealProgram.h"
#include "SiteControl.h"
#include "base/CListFile.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "configcentre/CDevCfgMainWgt.h"
#include "devicelist/CBasicMainWgt.h"
#include "devicepage/CBasicImportDlg.h"
#include "store/CDevManager.h"
#include "store/CProManager.h"
#include "upgradecentre/CUpgradeCenterForm.h"
#include "widgets/CResultBanner.h"
#include "widgets/CVTTableModel.h"
#include "widgets/CommonPageWdt.h"

#include <QApplication>
#include <QDir>
#include <QMetaEnum>
#include <QPushButton>
#include <QTableView>
#include <QTemporaryDir>
#include <QThread>
#include <QTimer>

#include <algorithm>
#include <cstdio>

namespace
{
// Drives the real window through a whole session on a simulated site and reports, step by step,
// the longest time the main thread was busy with one event. Watchdog is the application object:
// notify() times events, time() times direct calls, and until() lets events run until a step is
// done. Each report() prints the worst stretch since the one before and starts afresh, so the
// calls in main can't be reordered or left out without moving time to another row. Later steps
// need the devices that the earlier ones have found, logged in and stored.
constexpr int DeviceCount = 10000;
constexpr double LongestStretch = 50; ///< ms
constexpr double Frame = 16;          ///< ms
const char* const Site = R"({"generate": [{"count": 10000, "from": "10.64.0.1", "type": 1,
    "model": "IPC-R4", "name": "Camera %n", "loginTakes": 0.02}]})";

// Reads both clocks when it is made without values, so "const Moment start;" starts a measurement.
// With values it holds a duration.
struct Moment {
    double clock = secondsOf(CLOCK_MONOTONIC);
    double work = secondsOf(CLOCK_THREAD_CPUTIME_ID);
};

/// Times every event that the main thread handles.
class Watchdog : public QApplication
{
public:
    using QApplication::QApplication;

    bool notify(QObject* receiver, QEvent* event) override
    {
        // Qt calls this on other threads, too, for their events.
        if (QThread::currentThread() != thread() || m_inside)
            return QApplication::notify(receiver, event);
        // Events handled inside this one, such as those of a nested loop, belong to it and are not
        // measured again.
        m_inside = true;
        // Name and type are taken before delivery, since the handler may delete the receiver.
        const QByteArray who = receiver->metaObject()->className();
        const QEvent::Type type = event->type();
        const Moment start;
        const bool result = QApplication::notify(receiver, event);
        note(start, who + ", " + QMetaEnum::fromType<QEvent::Type>().valueToKey(type));
        m_inside = false;
        return result;
    }
    /// Something that is called from here and not by an event.
    template <class Action>
    void time(Action action)
    {
        const Moment start;
        // Events that the action sets off count as part of it and not one by one.
        m_inside = true;
        action();
        // What the action has only posted, such as layout and repainting, is done here and counted
        // with it.
        sendPostedEvents();
        processEvents(QEventLoop::ExcludeUserInputEvents);
        m_inside = false;
        note(start, "called");
    }
    /// Handles events until the condition holds; looks often enough not to add to them.
    template <class Condition>
    void until(Condition condition)
    {
        QTimer wake;
        // The condition may come true on another thread without an event here. The timer wakes the
        // wait every 20 ms, so that is seen soon.
        wake.start(20);
        while (!condition())
            processEvents(QEventLoop::WaitForMoreEvents);
    }
    void report(const char* step, std::optional<double> aim = LongestStretch)
    {
        const QString remark = QString::asprintf("clock %4.0f ms, %d over %g ms, %s", m_longest.clock * 1000,
                                                 m_slow, Frame, m_who.constData());
        printFigure(step, m_longest.work * 1000, "ms", aim, qPrintable(remark));
        // Cleared for the next step; whatever runs before the next report counts there.
        m_longest = {0, 0};
        m_slow = 0;
        m_who.clear();
    }

private:
    void note(const Moment& start, const QByteArray& who)
    {
        const Moment end;
        const Moment spent{end.clock - start.clock, end.work - start.work};
        // 0.020 s of work is 20 ms, more than a frame, and adds one; 0.010 s adds nothing.
        m_slow += spent.work * 1000 > Frame;
        // The longest is chosen by processor time. The clock that is printed beside it is that of
        // the same event, not the longest clock time seen.
        if (spent.work <= m_longest.work)
            return;
        m_longest = spent;
        m_who = who;
    }

    bool m_inside = false;
    Moment m_longest{0, 0};
    int m_slow = 0;
    QByteArray m_who;
};

int storedCount(const CProjectBean& project)
{
    const auto counts = CDevManager::instance()->GetDeviceCounts();
    const auto count = counts.find(project.m_lProId);
    // A project without an entry has no stored devices.
    return count == counts.end() ? 0 : count->second;
}

bool allLoggedIn(const CBasicMainWgt* page)
{
    const auto devices = page->getDevMap();
    // The size is checked as well, because all_of also holds for an empty or half-filled list.
    return devices.size() == DeviceCount &&
           std::all_of(devices.cbegin(), devices.cend(), [](const CUIDeviceBean& dev) {
               return dev.m_enOperateStatus == OPERATE_STATUS_LOGIN_SUCCEED;
           });
}

void press(const QWidget* in, const QString& text)
{
    // Takes the first visible button with exactly this text. If there is none, the program ends,
    // since the steps after it would measure nothing.
    for (QPushButton* button : in->findChildren<QPushButton*>()) {
        if (button->text() == text && button->isVisible())
            return button->click();
    }
    qFatal("There is no button %s", qPrintable(text));
}

/// Saves a page of the basic settings on 400 cameras. Forty logins are taken each second.
void measureReplay(Watchdog& program, CDevCfgMainWgt* centre)
{
    constexpr int Cameras = 400;
    QList<int> rows;
    while (rows.size() < Cameras)
        rows.append(rows.size());
    static_cast<CVTTableModel*>(centre->findChild<QTableView*>()->model())->checkOnly(rows);
    // Runs the slot as an event, so that notify() times it.
    QTimer::singleShot(0, centre, &CDevCfgMainWgt::slotBasicCfgBtnClicked);
    program.until([] { return QApplication::activeModalWidget(); });
    QWidget* const dialog = QApplication::activeModalWidget();
    program.time([&] { press(dialog, "ONVIF"); });
    program.report("  open the basic settings");

    const Moment start;
    program.time([&] { press(dialog, "Save"); });
    const auto* banner = dialog->findChild<CResultBanner*>();
    // The save has ended when the banner shows a text, whether it reports success or not.
    program.until([&] { return !banner->text().isEmpty(); });
    // A save that misses a camera can't meet the aim.
    const double seconds = banner->text() == "Saved!" ? Moment().clock - start.clock : INFINITY;
    program.report("  save on 400 cameras");
    // 400 cameras at 40 a second take 10 s, so a save of 11.5 s gives 1.15 and meets the aim. A
    // failed one gives infinity.
    printFigure("  that save, to 40 a second", seconds / (Cameras / 40.0), "times", 1.2,
                qPrintable(banner->text()));
    dialog->close();
}

/// Has the open file dialog import the file, and waits for the end.
void importFile(Watchdog& program, CDevCfgMainWgt* centre, const QString& path)
{
    auto* dialog = centre->findChild<CBasicImportDlg*>();
    // "OK" without a file only warns, but tells the dialog that an import follows.
    QTimer::singleShot(0, dialog, [] { QApplication::activeModalWidget()->close(); });
    // The timer is set before the press, so that it can fire while the warning is open.
    press(dialog, "OK");
    // Sends the dialog's own signal with the path, so no file has to be chosen on the screen.
    program.time([&] { emit dialog->sigUpdateDevList(path, false); });
    program.until([&] { return !dialog->isVisible(); });
}

/// Renames all devices from one file, with quicker ticks.
void measureImport(Watchdog& program, CDevCfgMainWgt* centre, const CBasicMainWgt* page)
{
    QList<QStringList> lines{{"IP", "Serial No.", "Device Type", "Device Name"}};
    for (const CUIDeviceBean& dev : page->getDevMap())
        lines.append({dev.m_strIp, dev.m_strSerialNum, dev.m_strModel, dev.m_strDevName + " east"});
    const QString path = getAppDir() + "names.csv";
    CListFile::write(path, lines, false);
    centre->findChild<QTimer*>(QString(), Qt::FindDirectChildrenOnly)->setInterval(50);

    // Index 7 is the page size that main uses for 10,000 rows. All devices are then on one page
    // when checkAll() is called.
    program.time([&] { centre->findChild<CommonPageWdt*>()->setPageSizeIndex(7); });
    program.time([&] { static_cast<CVTTableModel*>(centre->findChild<QTableView*>()->model())->checkAll(); });
    program.time([&] { centre->slotModifyDevNameBtnClicked(); });
    // Covers the three calls above: the page size, the checking and the opening of the dialog.
    program.report("  check 10,000 rows");
    importFile(program, centre, path);
    // Asks the simulated devices themselves, so a name that has changed only in the list is
    // noticed.
    for (const CUIDeviceBean& dev : page->getDevMap()) {
        if (!SiteControl::device(dev.m_strIp).name().endsWith(" east"))
            qFatal("%s has kept its name", qPrintable(dev.m_strIp));
    }
    program.report("  import 10,000 names");
}

/// An on-screen-display file with far more lines for one camera than it has channels.
void measureLongOsdFile(Watchdog& program, CDevCfgMainWgt* centre, const CBasicMainWgt* page)
{
    const CUIDeviceBean dev = page->getDevMap().first();
    QList<QStringList> lines{{"IP"}};
    // The heading counts as a line, hence <=: the loop ends at 10,001 lines, 10,000 of them for
    // the camera.
    while (lines.size() <= DeviceCount)
        lines.append({dev.m_strIp, dev.m_strSerialNum, "1", dev.m_strModel, "0", "1", "0", "0", "0", "0"});
    const QString path = getAppDir() + "osd.csv";
    CListFile::write(path, lines, false);

    program.time(
        [&] { static_cast<CVTTableModel*>(centre->findChild<QTableView*>()->model())->checkOnly({0}); });
    program.time([&] { centre->slotoModifyOSDBtnClicked(); });
    importFile(program, centre, path);
    program.report("  import 10,000 lines for one camera");
}
} // namespace

int main(int argc, char* argv[])
{
    // Declared first and so removed last, after the application object is gone.
    const QTemporaryDir folder;
    choosePlatform();
    Watchdog program(argc, argv);
    installIn(folder.path());
    SiteControl::load(Site);
    prepareProgram();

    // Held by a pointer so that its destruction can be timed at the end.
    auto window = std::make_unique<CVTTMainWind>();
    auto* page = window->findChild<CBasicMainWgt*>();
    // Forty logins are taken at each tick: let the ticks come sooner than every second.
    for (QTimer* timer : page->findChildren<QTimer*>(QString(), Qt::FindDirectChildrenOnly)) {
        // 10,000 logins at 40 a tick need 250 ticks: over four minutes at one second each, but
        // 12.5 s at 50 ms.
        if (timer->interval() == 1000)
            timer->setInterval(50);
    }
    program.time([&] { window->show(); });
    program.report("show the window", {});

    program.until([&] { return page->getDevMap().size() == DeviceCount; });
    program.report("find 10,000 devices", Frame);
    program.until([&] { return allLoggedIn(page); });
    program.report("log them in", Frame);
    // The folder is new, so the file can't be left from an earlier run; its appearance marks the
    // end of the search.
    program.until([&] { return QFile::exists(getAppDir() + "UpgradeBag/DeviceListCache.csv"); });
    program.report("end the search", Frame);

    CProjectBean project;
    project.m_strProName = "Harbour";
    // The project is added before its id is used for saving and counting.
    CProManager::instance()->AddProElement(project);
    page->prepareSaveDevList();
    program.time([&] { page->slotSaveToPro(project.m_lProId); });
    program.report("save them");
    // Saving goes on after the slot has returned. The count is read between events, so reading it
    // is not part of any stretch.
    program.until([&] { return storedCount(project) == DeviceCount; });
    program.report("while they are stored", Frame);

    std::printf("configuration centre\n");
    auto* centre = window->findChild<CDevCfgMainWgt*>();
    program.time([&] { window->slotShowDevCfgMainWgt(); });
    program.report("  show it");
    measureReplay(program, centre);
    measureImport(program, centre, page);
    measureLongOsdFile(program, centre, page);
    // Back to the device list, whose table the next steps use.
    window->onShowBasicMainWgt();

    auto* table = page->findChild<QTableView*>("oTableView");
    auto* pages = page->findChild<CommonPageWdt*>();
    for (const int size : {500, DeviceCount}) {
        std::printf("%d rows on a page\n", size);
        program.time([&] { pages->setPageSizeIndex(size == 500 ? 3 : 7); });
        program.report("  page size");
        stFilterCondition filter;
        filter.m_bAllTypes = true;
        // Copied before the keyword is set, so this one lets all devices through again.
        const stFilterCondition everything = filter;
        filter.m_strKeyword = "camera 7";
        program.time([&] { page->applyFrameFilter(filter); });
        program.report("  filter", Frame);
        program.time([&] { page->applyFrameFilter(everything); });
        program.report("  no filter", Frame);
        // The row's label is read from the column's heading, so it follows the table if columns
        // move.
        for (int column : {1, 2, 10}) {
            program.time([&] { table->sortByColumn(column, Qt::DescendingOrder); });
            program.report(
                qPrintable("  sort by " +
                           table->model()->headerData(column, Qt::Horizontal).toString().trimmed()),
                Frame);
        }
        // With 10,000 rows on a page there is no next one; with 500 there are 20 pages.
        if (size < DeviceCount) {
            program.time([&] { pages->slotBtnNextClicked(); });
            program.report("  next page");
        }
    }

    auto* menu = window->findChild<CMenuFrame*>();
    program.time([&] { emit menu->sigSelectProject(project.m_lProId); });
    program.report("switch the project");
    program.time([&] { window->onShowUgdMainWgt(CUpgradeCenterForm::Custom); });
    program.report("show the custom upgrade");
    window->onShowBasicMainWgt();
    program.time([&] { page->slotRefreshBtnClicked(); });
    program.report("start a refresh");
    // A second project without devices: the search then fills and stores a list from nothing.
    CProjectBean other;
    other.m_strProName = "Riverside";
    CProManager::instance()->AddProElement(other);
    program.time([&] { emit menu->sigSelectProject(other.m_lProId); });
    program.report("switch to an empty project");
    program.time([&] { page->slotSearchBtnClicked(); });
    // Waits for both, since storing and logging in run side by side and either may end last.
    program.until([&] { return storedCount(other) == DeviceCount && allLoggedIn(page); });
    program.report("search and store at once", Frame);
    // Includes events posted while the window is torn down, which time() still delivers.
    program.time([&] { window.reset(); });
    program.report("close, after the last event", {});

    // The window is gone by now. The managers are released before the connection is closed, the
    // same order as when they were in use together.
    CVTLogThread::instance()->stop();
    CDevManager::release();
    CProManager::release();
    CDbManager::CloseConnection();
    return 0;
}
