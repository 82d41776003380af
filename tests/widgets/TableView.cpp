/*
 * Drives a shown CVTTableView with simulated mouse and keyboard input and checks how selection,
 * checks, buttons, row heights and tooltips answer. Before each test init() builds ten rows, a
 * model, a view and its delegate, and paints once so that the button areas are known. Row n starts
 * with the id 100 + n, so checked ids show which rows were meant even after rows have moved. The
 * two subclasses write down what their hooks are told, and tests compare those notes. The last
 * test uses a TableViewEx of its own instead.
 */
#include "model/CUIDeviceBean.h"
#include "support/WarningGuard.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/CVTTableModel.h"
#include "widgets/CVTTableView.h"
#include "widgets/StatusCell.h"
#include "widgets/TableViewEx.h"

#include <QElapsedTimer>
#include <QHeaderView>
#include <QSignalSpy>
#include <QToolTip>
#include <QtTest>

#include <memory>

namespace
{
constexpr int OperationColumn = 11;

class DeviceModel : public CVTTableModel
{
public:
    DeviceModel(QTableView* view, QList<CUIDeviceBean>* rows) : CVTTableModel(view), m_rows(rows)
    {
        setRows(rows, &CUIDeviceBean::m_lDevId);
        initHeaderLabels();
    }

    int columnCount(const QModelIndex& = {}) const override { return OperationColumn + 1; }
    void initHeaderLabels() override { m_headerLabels = QStringList({"√", "Name"}); }
    QVariant data(const QModelIndex& index, int role) const override
    {
        // Column 10 is a failed status whose reason comes from m_strModel, so a test makes a row
        // taller by filling that field. The reads are counted to show how many rows get measured.
        if (role == StatusCellRole && index.column() == 10) {
            ++statusReads;
            return QVariant::fromValue(
                StatusCell{StatusCell::Failed, "Failed", m_rows->at(index.row()).m_strModel});
        }
        if (role != CellTextRole || index.column() == 0)
            return CVTTableModel::data(index, role);
        return index.column() == 9 ? m_rows->at(index.row()).m_strMac : m_rows->at(index.row()).m_strDevName;
    }

    int lockedRow = -1;
    mutable int statusReads = 0;
    QStringList checkChanges;

protected:
    void checkChanged(int row, bool checked) override
    {
        checkChanges << (checked ? "+" : "-") + QString::number(row);
    }
    // The initial -1 matches no row, so every row can be checked until a test locks one.
    bool isRowCheckable(int row) const override { return row != lockedRow; }

private:
    QList<CUIDeviceBean>* m_rows;
};

/// Three buttons; says what its hooks were told.
class DeviceView : public CVTTableView
{
public:
    using CVTTableView::btnPositionAt;
    using CVTTableView::hoveredBtn;
    using CVTTableView::inBtnBand;
    using CVTTableView::optRect;

    QString btnIconPath(int, int) override { return ":/images/edit_new_inactive.png"; }
    QString btnTextColor(int, int) override { return {}; }

    QStringList pressed;

protected:
    void btnPressed(int x, int, const QModelIndex& index) override
    {
        // The position counts from 0 and is -1 when the press hit no button, so a press beside the
        // buttons is noted too.
        pressed << QString("row %1 button %2").arg(index.row()).arg(btnPositionAt(x, index));
    }
    void btnHovered(int x, int y, const QModelIndex& index) override
    {
        if (index.column() != OperationColumn)
            resetBtnHover();
        else if (inBtnBand(x, y, index) && btnPositionAt(x, index) >= 0)
            hoverBtn(btnPositionAt(x, index) + 1, "Edit", index);
    }
};
} // namespace

class TableView : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();

    void checksFollowTheSelection();
    void aPlainClickUnchecksWhatASearchHides();
    void keepsTheSelectionWhenRowsAreRenewed();
    void leavesTheChecksAloneBesideTheCells();
    void leavesOutHiddenAndLockedRows();
    void checksByKeyboard();
    void tellsTheModelOfEachChangedCheck();
    void shadesTheCheckedRowsOnly();
    void aButtonActsOnItsRowAlone_data();
    void aButtonActsOnItsRowAlone();
    void uncheckingEndsTheSelection();
    void showsNewRowsInTheOwnersOrder();
    void leavesATableWithoutChecksUnsorted();
    void growsTheRowsInViewForLongStatuses();
    void keepsATooltipWhileTheMouseRests();
    void tellsWhichButtonWasPressed();
    void keepsOneButtonUnderTheMouse();
    void remembersRowsBeyondTenThousand();
    void showsCellTextsAsTooltips_data();
    void showsCellTextsAsTooltips();
    void keepsTheSortArrowWithTheSortedColumn();
    void staysQuickWithTenThousandRows();
    void reportsTheFixedButtons();

private:
    void addRows(int count);
    QPoint at(int row, int column = 1) const
    {
        // The place is worked out anew at each call, so it follows scrolling, moved columns and
        // changed row heights.
        return m_view->visualRect(m_model->index(row, column)).center();
    }
    void click(const QPoint& position, Qt::KeyboardModifiers modifiers = {},
               Qt::MouseButton button = Qt::LeftButton)
    {
        QTest::mouseClick(m_view->viewport(), button, modifiers, position);
    }
    void clickBox(int row) { click({10, at(row).y()}); }
    void clickHeader(int column)
    {
        const QHeaderView* header = m_view->horizontalHeader();
        QTest::mouseClick(header->viewport(), Qt::LeftButton, {},
                          {header->sectionViewportPosition(column) + 15, 15});
    }
    void moveMouse(const QPoint& position) { QTest::mouseMove(m_view->viewport(), position); }

    std::unique_ptr<WarningGuard> m_guard;
    QList<CUIDeviceBean> m_rows;
    std::unique_ptr<DeviceView> m_view;
    std::unique_ptr<DeviceModel> m_model;
};

void TableView::init()
{
    // The guard is made first and, in cleanup(), dropped last, so it spans the building and the
    // taking down of view and model.
    m_guard = std::make_unique<WarningGuard>();
    m_rows.clear();
    addRows(10);
    m_view = std::make_unique<DeviceView>();
    m_model = std::make_unique<DeviceModel>(m_view.get(), &m_rows);
    m_view->setOperationBtnCount(3);
    m_view->setModel(m_model.get());
    m_view->setItemDelegate(new CVTNoFocusDelegate(m_view.get(), &m_rows, TABLE_DEVICE_LIST, m_view.get()));
    m_view->verticalHeader()->setDefaultSectionSize(48);
    // Eleven columns of 40 pixels put the operation column at x 440, well inside the 700 pixels.
    // Ten rows of 48 end at 480 and leave blank space below them, which some tests click or point
    // at.
    for (int column = 0; column < OperationColumn; ++column)
        m_view->setColumnWidth(column, 40);
    m_view->resize(700, 600);
    m_view->show();
    QVERIFY(QTest::qWaitForWindowExposed(m_view.get()));
    m_view->grab(); // painting tells the view where the buttons are
}

void TableView::cleanup()
{
    // The model was given a pointer to the view, so it goes while the view still exists.
    m_model.reset();
    m_view.reset();
    m_guard.reset();
}

void TableView::addRows(int count)
{
    for (int i = 0; i < count; ++i) {
        CUIDeviceBean dev;
        // Numbering goes on from the current size: the eleventh row gets 110. The list grows
        // without the model hearing of it, so once there is a model, a call to it has to follow.
        dev.m_lDevId = m_rows.size() + 100;
        dev.m_strDevName = QString("Camera %1").arg(m_rows.size());
        m_rows.append(dev);
    }
}

void TableView::checksFollowTheSelection()
{
    QSignalSpy changes(m_model.get(), qOverload<>(&CVTTableModel::sigChangeSelect));
    click(at(2));
    QCOMPARE(m_model->checkedIds(), QList<qint64>({102}));
    QCOMPARE(changes.count(), 1);
    click(at(4), Qt::ShiftModifier);
    QCOMPARE(m_model->checkedIds(), QList<qint64>({102, 103, 104}));
    click(at(8), Qt::ControlModifier);
    QCOMPARE(m_model->checkedCount(), 4);
    click(at(0));
    QCOMPARE(m_model->checkedIds(), QList<qint64>({100}));
}

void TableView::aPlainClickUnchecksWhatASearchHides()
{
    click(at(2));
    m_rows.removeAt(2);
    m_model->rowsChanged();
    // With id 102 gone from the list, row 5 now holds 106. Ctrl adds to the checks and keeps 102,
    // although no row shows it; the plain click afterwards drops both.
    click(at(5), Qt::ControlModifier);
    QCOMPARE(m_model->checkedIds(), QList<qint64>({102, 106}));
    click(at(0));
    QCOMPARE(m_model->checkedIds(), QList<qint64>({100}));
}

void TableView::keepsTheSelectionWhenRowsAreRenewed()
{
    click(at(2));
    click(at(3), Qt::ControlModifier);
    // Moving and removing leaves id 108 at row 7, because 105 is gone. With 102 and 103 still
    // checked, the Ctrl click makes three.
    m_rows.move(3, 0); // a search finds devices and puts them in order
    m_rows.removeAt(5);
    m_model->sort(OperationColumn);
    click(at(7), Qt::ControlModifier);
    QCOMPARE(m_model->checkedCount(), 3);
    QVERIFY(m_model->isChecked(102) && m_model->isChecked(103));

    m_view->clearFocus();
    m_view->setFocus();
    m_model->sort(OperationColumn);
    // Up can only reach row 6 if row 7 is still the current one after the focus went and came back
    // and the rows were sorted again.
    QTest::keyClick(m_view.get(), Qt::Key_Up);
    QCOMPARE(m_view->currentIndex().row(), 6);

    m_model->clearChecked();
    QVERIFY(!m_view->selectionModel()->hasSelection());
}

void TableView::leavesTheChecksAloneBesideTheCells()
{
    click(at(2));
    click(at(5), {}, Qt::RightButton);
    // 20 pixels above the centre of a 48 pixel row is still inside the row, 4 pixels from its top
    // edge, but clear of the box.
    click(at(6, 0) - QPoint(0, 20)); // beside the box
    QCOMPARE(m_model->checkedIds(), QList<qint64>({102}));
    // Of the three clicks so far only one reached btnPressed().
    QCOMPARE(m_view->pressed.count(), 1);

    // Two pixels above the lower edge is below the last row. Such a click drops the current cell
    // but not the checks.
    click({200, m_view->viewport()->height() - 2});
    QVERIFY(!m_view->currentIndex().isValid());
    QCOMPARE(m_model->checkedIds(), QList<qint64>({102}));
}

void TableView::leavesOutHiddenAndLockedRows()
{
    m_view->setRowHidden(3, true);
    m_model->lockedRow = 4;
    click(at(2));
    click(at(5), Qt::ShiftModifier);
    // The Shift range runs from row 2 to 5; hidden row 3 and locked row 4 are passed over instead
    // of ending it.
    QCOMPARE(m_model->checkedIds(), QList<qint64>({102, 105}));

    m_view->setColumnHidden(0, true); // a list to pick from shows no boxes
    click(at(6));
    QCOMPARE(m_model->checkedIds(), QList<qint64>({106}));
}

void TableView::checksByKeyboard()
{
    m_view->clearFocus();
    m_view->setFocus(Qt::TabFocusReason);
    // No row was clicked before, so Space works on the row that became current with the focus, row
    // 0. Down then moves on without checking row 1.
    QTest::keyClick(m_view.get(), Qt::Key_Space);
    QTest::keyClick(m_view.get(), Qt::Key_Down);
    QCOMPARE(m_model->checkedIds(), QList<qint64>({100}));
    QTest::keyClick(m_view.get(), Qt::Key_Down, Qt::ShiftModifier);
    QCOMPARE(m_model->checkedIds(), QList<qint64>({100, 101, 102}));
    // Rows 1 and 2 are selected and both checked, so Space unchecks them together and thereby ends
    // the selection. The next Space therefore touches only the current row 2.
    QTest::keyClick(m_view.get(), Qt::Key_Space);
    QCOMPARE(m_model->checkedIds(), QList<qint64>({100}));
    QTest::keyClick(m_view.get(), Qt::Key_Space);
    QCOMPARE(m_model->checkedIds(), QList<qint64>({100, 102}));
    QTest::keyClick(m_view.get(), Qt::Key_A, Qt::ControlModifier);
    QCOMPARE(m_model->checkedCount(), 10);
}

void TableView::tellsTheModelOfEachChangedCheck()
{
    clickBox(1);
    click(at(3));
    QTest::keyClick(m_view.get(), Qt::Key_Down);
    QTest::keyClick(m_view.get(), Qt::Key_Space);
    clickBox(3);
    // The notes hold row numbers, not ids. A plain click on row 3 first takes the check from row 1
    // and then sets its own; moving with Down leaves no note.
    QCOMPARE(m_model->checkChanges, QStringList({"+1", "-1", "+3", "+4", "-3"}));
}

void TableView::shadesTheCheckedRowsOnly()
{
    click(at(4));
    QTest::keyClick(m_view.get(), Qt::Key_Down);
    clickBox(1);
    const QImage picture = m_view->viewport()->grab().toImage();
    QList<int> shaded;
    for (int row = 0; row < 10; ++row) {
        // The pixel lies 6 pixels below the top of the row, above a single centred line of text,
        // so it shows the background. Row 5 is current after Down but unchecked, and has to stay
        // white.
        if (picture.pixelColor(at(row, 3) - QPoint(0, 18)) != Qt::white)
            shaded << row;
    }
    QCOMPARE(shaded, QList<int>({1, 4}));
}

void TableView::aButtonActsOnItsRowAlone_data()
{
    QTest::addColumn<int>("modifier");
    QTest::newRow("plain") << int(Qt::NoModifier);
    QTest::newRow("Shift still held") << int(Qt::ShiftModifier);
    QTest::newRow("Ctrl still held") << int(Qt::ControlModifier);
}

void TableView::aButtonActsOnItsRowAlone()
{
    QFETCH(int, modifier);
    click(at(2));
    click(at(4), Qt::ShiftModifier);
    // A press alone is enough; the hook doesn't wait for the release. A modifier left over from
    // selecting must not extend the choice, so only row 3 stays checked.
    QTest::mousePress(m_view->viewport(), Qt::LeftButton, Qt::KeyboardModifier(modifier),
                      {m_view->optRect(3).left() + 5, at(3).y()});
    QCOMPARE(m_view->pressed.last(), "row 3 button 0");
    QCOMPARE(m_model->checkedIds(), QList<qint64>({103}));
}

void TableView::uncheckingEndsTheSelection()
{
    click(at(2));
    click(at(4), Qt::ShiftModifier);
    clickBox(3);
    clickBox(0);
    // Unchecking row 3 ended the range of 2 to 4. If it had lived on, this Ctrl click would have
    // brought the check of 103 back.
    click(at(7), Qt::ControlModifier);
    QCOMPARE(m_model->checkedIds(), QList<qint64>({100, 102, 104, 107}));

    const auto headerState = [this] {
        return m_model->headerData(0, Qt::Horizontal, Qt::CheckStateRole).toInt();
    };
    QCOMPARE(headerState(), Qt::PartiallyChecked);
    // From a partly checked state the first call checks everything and the second clears
    // everything, together with the selection.
    m_model->checkAll();
    QCOMPARE(headerState(), Qt::Checked);
    m_model->checkAll();
    QCOMPARE(headerState(), Qt::Unchecked);
    QVERIFY(!m_view->selectionModel()->hasSelection());
}

void TableView::showsNewRowsInTheOwnersOrder()
{
    m_view->setSortIndicator(1);
    click(at(2));
    addRows(1);
    m_rows.move(10, 0);
    // The table was sorted by name, but renewed rows stay where their owner put them: 110 is
    // first. Id 102 slides from row 2 to row 3 and takes its check and the current cell along.
    m_model->rowsChanged();
    QCOMPARE(m_view->verticalHeader()->count(), 11);
    QCOMPARE(m_model->rowId(0), 110);
    QCOMPARE(m_model->index(3, 0).data(Qt::CheckStateRole).toInt(), Qt::Checked);
    QCOMPARE(m_view->currentIndex().row(), 3);
}

void TableView::leavesATableWithoutChecksUnsorted()
{
    struct NameModel : DeviceModel {
        using DeviceModel::DeviceModel;
        QVariant data(const QModelIndex& cell, int role) const override
        {
            // Column 0 answers with the name here, so that sorting by it has a visible effect.
            return DeviceModel::data(role == CellTextRole ? cell.siblingAtColumn(1) : cell, role);
        }
    };
    QList<CUIDeviceBean> rows{m_rows[5], m_rows[9], m_rows[1]};
    DeviceView view;
    NameModel model(&view, &rows);
    model.setCheckable(false);
    view.setModel(&model);
    // A plain QTableView sorts as soon as sorting is switched on. Here the rows must keep their
    // order, 105 first, until a sort column is chosen.
    view.setSortingEnabled(true);
    QCOMPARE(rows.first().m_lDevId, 105);
    view.setSortIndicator(0);
    QCOMPARE(rows.first().m_lDevId, 101);
}

void TableView::growsTheRowsInViewForLongStatuses()
{
    addRows(9990);
    for (int row : {1, 5000, 9999})
        m_rows[row].m_strModel = "one two three";
    m_model->statusReads = 0;
    m_model->rowsChanged();
    // In a 40 pixel column the three words take three lines: 48 + 2 * 16 = 80. The height may come
    // a little later, so the check waits for it.
    QTRY_COMPARE(m_view->rowHeight(1), 80);
    QCOMPARE(m_view->rowHeight(2), 48);
    // Measuring all 10000 rows would need at least as many reads, so staying below 1000 shows that
    // only a small part was measured.
    QVERIFY(m_model->statusReads < 1000);

    m_view->scrollTo(m_model->index(5000, 0));
    QTRY_COMPARE(m_view->rowHeight(5000), 80);
    m_view->scrollToBottom();
    // The last row must be wholly in view at the bottom even though it needs more than the default
    // height.
    QVERIFY(m_view->viewport()->rect().contains(m_view->visualRect(m_model->index(9999, 1))));
    // At 300 pixels the reason fits on one line, so the row has to shrink again, not just grow.
    m_view->setColumnWidth(10, 300);
    QTRY_COMPARE(m_view->rowHeight(9999), 48);
}

void TableView::keepsATooltipWhileTheMouseRests()
{
    m_view->showToolTip(m_model->index(3, 1));
    // This is the event a resting mouse causes. It comes for the cell whose tooltip is already up
    // and must not close it.
    QHelpEvent rest(QEvent::ToolTip, at(3), m_view->viewport()->mapToGlobal(at(3)));
    QApplication::sendEvent(m_view->viewport(), &rest);
    QTest::qWait(500); // a tooltip that is told to go takes 300 ms
    QVERIFY(QToolTip::isVisible());
}

void TableView::tellsWhichButtonWasPressed()
{
    const int left = m_view->optRect(3).left();
    const int y = at(3).y();
    // The offsets test the edges: buttons start at 1, 33 and 65, and the first and last end at 23
    // and 87. The pixels at 0, 24 and 88 belong to none.
    for (int x : {0, 1, 23, 24, 33, 65, 87, 88})
        click({left + x, y});
    QCOMPARE(m_view->pressed,
             QStringList({"row 3 button -1", "row 3 button 0", "row 3 button 0", "row 3 button -1",
                          "row 3 button 1", "row 3 button 2", "row 3 button 2", "row 3 button -1"}));
}

void TableView::keepsOneButtonUnderTheMouse()
{
    click(at(0));
    // Offset 40 falls into the second button, which starts at 33, and so is reported as 2.
    const int x = m_view->optRect(4).left() + 40;
    moveMouse({x, at(4).y()});
    QCOMPARE(m_view->hoveredBtn(4), 2);
    QCOMPARE(m_view->cursor().shape(), Qt::PointingHandCursor);

    moveMouse({x, at(5).y()});
    QCOMPARE(m_view->hoveredBtn(4), 0);
    QCOMPARE(m_view->hoveredBtn(5), 2);

    QSignalSpy resets(m_view.get(), &CVTTableView::mouse_over_reset);
    moveMouse({x, m_view->viewport()->height() - 2}); // below the last row
    QCOMPARE(resets.count(), 1);
    QCOMPARE(m_view->hoveredBtn(5), 0);
    QCOMPARE(m_view->cursor().shape(), Qt::ArrowCursor);

    moveMouse({x, at(5).y()});
    addRows(100);
    m_model->clearChecked();
    // The mouse stays still while the rows move away beneath it, so row 5 must lose its hovered
    // button without any mouse movement.
    m_view->scrollToBottom();
    QCOMPARE(m_view->hoveredBtn(5), 0);
}

void TableView::remembersRowsBeyondTenThousand()
{
    addRows(12000);
    m_model->clearChecked();
    m_view->scrollToBottom();
    // Button areas become known by painting, so the last rows have to be painted before optRect()
    // can answer for them.
    m_view->grab();
    const int last = m_rows.size() - 1;
    QVERIFY(m_view->optRect(last).isValid());
    moveMouse({m_view->optRect(last).left() + 5, at(last).y()});
    QCOMPARE(m_view->hoveredBtn(last), 1);
}

void TableView::showsCellTextsAsTooltips_data()
{
    QTest::addColumn<int>("column");
    QTest::addColumn<QString>("text");
    QTest::addColumn<bool>("shown");
    QTest::newRow("name") << 1 << "Gate" << true;
    QTest::newRow("nothing") << 1 << "" << false;
    QTest::newRow("check box") << 0 << "Gate" << false;
    // A plain number in column 9 gets no tooltip, while the same digits with a leading zero are
    // treated as ordinary text.
    QTest::newRow("port") << 9 << "80" << false;
    QTest::newRow("not quite a port") << 9 << "080" << true;
}

void TableView::showsCellTextsAsTooltips()
{
    QFETCH(int, column);
    QFETCH(QString, text);
    QFETCH(bool, shown);
    // Both fields get the text because column 1 reads the name and column 9 reads m_strMac.
    m_rows[3].m_strDevName = text;
    m_rows[3].m_strMac = text;
    // Another tooltip is already up, so a cell without one has to take it down and not merely
    // refrain from showing its own. Hiding takes a moment, hence the wait below.
    QToolTip::showText(QCursor::pos(), "another cell");
    m_view->showToolTip(m_model->index(3, column));
    if (shown)
        QCOMPARE(QToolTip::text(), text);
    else
        QTRY_VERIFY(!QToolTip::isVisible());
}

void TableView::keepsTheSortArrowWithTheSortedColumn()
{
    clickHeader(1);
    // The click on the box column must not take the arrow away from the name column or turn its
    // direction.
    clickHeader(0);
    QVERIFY(m_view->horizontalHeader()->isSortIndicatorShown());
    QCOMPARE(m_view->horizontalHeader()->sortIndicatorSection(), 1);
    QCOMPARE(m_view->horizontalHeader()->sortIndicatorOrder(), Qt::AscendingOrder);
}

void TableView::staysQuickWithTenThousandRows()
{
    addRows(9990);
    m_model->clearChecked();
    QSignalSpy changes(m_model.get(), qOverload<>(&CVTTableModel::sigChangeSelect));
    QElapsedTimer timer;
    timer.start();
    m_view->selectAll();
    QTest::keyClick(m_view.get(), Qt::Key_Space);
    QCOMPARE(m_model->checkedCount(), 10000);
    click(at(3));
    QCOMPARE(m_model->checkedCount(), 1);
    // Checking 10000 rows and unchecking all but one gives two signals in all, not one for each
    // row. The time limit is wide, meant to catch work that grows far faster than the rows.
    QCOMPARE(changes.count(), 2);
    QVERIFY2(timer.elapsed() < 5000, qPrintable(QString::number(timer.elapsed())));
}

void TableView::reportsTheFixedButtons()
{
    TableViewEx view;
    DeviceModel model(&view, &m_rows);
    view.setModel(&model);
    view.resize(1400, 300);
    view.show();
    const QRect cell = view.visualRect(model.index(1, 10));
    // No delegate reports the button area in this test, so it is set by hand before the clicks.
    view.setOptRect(cell, model.index(1, 10));
    QSignalSpy configure(&view, &TableViewEx::sigOpenCfgDlg);
    QSignalSpy web(&view, &TableViewEx::sigRemote);
    // Three clicks bring one signal of each kind, so one of the offsets hits neither button.
    for (int x : {10, 28, 40})
        QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, {cell.left() + x, cell.center().y()});
    QCOMPARE(configure.count(), 1);
    QCOMPARE(web.count(), 1);
}

QTEST_MAIN(TableView)
#include "TableView.moc"
