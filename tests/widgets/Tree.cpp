/*
 * Drives a TreeViewEx and its TreeModel through Qt Test: each test starts from one recorder with
 * three channels, rebuilt by init() and torn down by cleanup(). Checks are set through the model
 * or by synthetic mouse and key events sent to the view, then read back from the model or from the
 * view's signals. A QAbstractItemModelTester stays attached to the model, except in the timing
 * test. Mouse positions come from painted row rectangles, so rows have to be expanded and shown
 * before they are clicked.
 */
#include "support/WarningGuard.h"
#include "widgets/TreeModel.h"
#include "widgets/TreeViewEx.h"

#include <QAbstractItemModelTester>
#include <QElapsedTimer>
#include <QSignalSpy>
#include <QtTest>

#include <memory>

/// The check-box tree as the recorder pages use it: recorders with channels.
class Tree : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test runs these two around each test function and around each data row, so the band test
    // with its four rows gets four fresh trees.
    void init();
    void cleanup();

    void findsItemsByTheirIds();
    void keepsAModelInOrderWhileItemsComeAndGo();
    void derivesAParentFromItsShownChildren();
    void hidesWhatTheFilterDoesNotMatch();
    void dropsChecksAndReopensRecordersOnRefresh();
    void namesCheckedItems();

    // Qt Test pairs this with the slot of the same name without _data and calls that slot once for
    // each row.
    void togglesTheCheckInItsBand_data();
    void togglesTheCheckInItsBand();
    void togglesARecorderByItsBoxAndByKeyboard();
    void checksTheSelectionOnAClickBesideTheBand();
    void reportsTheRowButtonUnderAPress();
    void forgetsTheButtonOfAnEarlierPress();
    void doesNotExpandOnADoubleClick();

    void staysQuickWithTenThousandChannels();

private:
    TreeItem* add(const QString& id, TreeItem* parent = nullptr, bool withButton = false);
    QModelIndex indexOf(const TreeItem* item) const { return m_model->indexOfItem(item); }
    Qt::CheckState check(const TreeItem* item) const;
    void setCheck(const TreeItem* item, Qt::CheckState state);
    QPoint at(const TreeItem* item, int x) const;
    QPoint atRight(const TreeItem* item, int distance) const;

    std::unique_ptr<WarningGuard> m_guard;
    std::unique_ptr<TreeViewEx> m_view;
    std::unique_ptr<TreeModel> m_model;
    std::unique_ptr<QAbstractItemModelTester> m_tester;
    // Raw pointers to items held by the model. init() sets them again for each test, and one must
    // not be used once its item was removed.
    TreeItem* m_recorder = nullptr;
    TreeItem* m_channels[3] = {};
};

void Tree::init()
{
    // First in and last out, so the guard is there while the others are built, used and destroyed.
    m_guard = std::make_unique<WarningGuard>();
    m_view = std::make_unique<TreeViewEx>();
    // The model is given the view's pointer, so the view has to exist first.
    m_model = std::make_unique<TreeModel>(m_view.get(), true, nullptr);
    m_tester = std::make_unique<QAbstractItemModelTester>(m_model.get());
    m_view->setModel(m_model.get());
    m_view->setSelectionMode(QAbstractItemView::ExtendedSelection);
    m_view->resize(400, 300);

    m_recorder = add("recorder");
    for (int i = 0; i < 3; ++i)
        m_channels[i] = add(QString("Camera %1").arg(i), m_recorder, true);
    // Rows under a closed recorder have no rectangle, and at() would find no place to click.
    m_view->expandAll();
    m_view->show();
    QVERIFY(QTest::qWaitForWindowExposed(m_view.get()));
    m_view->grab(); // the rows know where they are once they were painted
}

void Tree::cleanup()
{
    // The tester watches the model and goes before it. The view goes while its model still exists.
    m_tester.reset();
    m_view.reset();
    m_model.reset();
    m_guard.reset();
}

// Without a parent the item becomes a top-level device, otherwise a channel. The id doubles as the
// name, which is why tests can filter by it. Callers keep the returned pointer, not the local
// item's address.
TreeItem* Tree::add(const QString& id, TreeItem* parent, bool withButton)
{
    TreeItem item;
    item.m_oBean.m_vId = id;
    item.m_oBean.m_strName = id;
    item.m_oBean.m_nType = parent ? CTreeItemBean::Channel : CTreeItemBean::Device;
    if (withButton)
        item.m_lstBtns = {{1, ":/images/delete_inactive.png"}, {2, ":/images/edit_new_inactive.png"}};
    return m_model->addItem(item, parent);
}

// An invalid index yields an empty variant, which converts to 0 and reads as Qt::Unchecked.
Qt::CheckState Tree::check(const TreeItem* item) const
{
    return Qt::CheckState(indexOf(item).data(Qt::CheckStateRole).toInt());
}

// The result of setData() is dropped, so a refused change shows only in a later comparison.
void Tree::setCheck(const TreeItem* item, Qt::CheckState state)
{
    m_model->setData(indexOf(item), state, Qt::CheckStateRole);
}

// Viewport coordinates: x is counted from the viewport's left edge, not from the indented row, and
// y is the middle of the row.
QPoint Tree::at(const TreeItem* item, int x) const
{
    return {x, m_view->visualRect(indexOf(item)).center().y()};
}

// QRect::right() is the last pixel inside the row, so distance 0 still hits it.
QPoint Tree::atRight(const TreeItem* item, int distance) const
{
    return at(item, m_view->visualRect(indexOf(item)).right() - distance);
}

// Lookups stay on one level: a channel is not found among the top items, nor under another
// recorder.
void Tree::findsItemsByTheirIds()
{
    TreeItem* second = add("second");
    QCOMPARE(m_model->findTopItem("second"), second);
    QCOMPARE(m_model->findTopItem("Camera 1"), nullptr);
    QCOMPARE(m_model->findChildItem("Camera 1", m_recorder), m_channels[1]);
    QCOMPARE(m_model->findChildItem("Camera 1", second), nullptr);
}

void Tree::keepsAModelInOrderWhileItemsComeAndGo()
{
    // The model tester and the view look at every step.
    setCheck(m_channels[1], Qt::Checked);
    // The row about to be removed is both checked and current, so the model and the view each have
    // to let go of it.
    m_view->setCurrentIndex(indexOf(m_channels[1]));
    m_model->removeItem(m_channels[1], m_recorder);
    m_view->grab();
    QCOMPARE(m_model->rowCount(indexOf(m_recorder)), 2);
    QStringList ids;
    m_model->getCheckedChildIds(ids);
    QCOMPARE(ids, QStringList());

    QVERIFY(!m_model->removeRows(0, 1));
    // Channels 0 and 2 are left at this point. Removing row 0 moves channel 2 up to it.
    QVERIFY(m_model->removeRows(0, 1, indexOf(m_recorder)));
    QCOMPARE(m_recorder->child(0), m_channels[2]);

    m_model->clearItems();
    m_view->grab();
    QCOMPARE(m_model->rowCount(), 0);
}

void Tree::derivesAParentFromItsShownChildren()
{
    QSignalSpy changes(m_model.get(), &TreeModel::check_changed);
    setCheck(m_channels[0], Qt::Checked);
    setCheck(m_channels[1], Qt::Checked);
    // Two of three checked leaves the recorder unchecked, not partially checked.
    QCOMPARE(check(m_recorder), Qt::Unchecked);
    setCheck(m_channels[2], Qt::Checked);
    QCOMPARE(check(m_recorder), Qt::Checked);
    // One signal for each setCheck(); the recorder's derived change adds none.
    QCOMPARE(changes.count(), 3);

    m_model->setFilterText("camera 0");
    // Only channel 0 is shown now, so unchecking the recorder reaches that one alone.
    setCheck(m_recorder, Qt::Unchecked);
    m_model->setFilterText("");
    QCOMPARE(check(m_channels[0]), Qt::Unchecked);
    QCOMPARE(check(m_channels[1]), Qt::Checked); // was hidden
    QCOMPARE(check(m_recorder), Qt::Unchecked);
}

void Tree::hidesWhatTheFilterDoesNotMatch()
{
    TreeItem* other = add("Gate");
    m_view->collapseAll();
    m_model->setFilterText("CAMERA 2");
    // The recorder's own name does not match, but it stays visible for the sake of its matching
    // channel.
    QVERIFY(!m_view->isRowHidden(0, {}));
    QVERIFY(m_view->isRowHidden(0, indexOf(m_recorder)));
    QVERIFY(!m_view->isRowHidden(2, indexOf(m_recorder)));
    QVERIFY(m_view->isRowHidden(1, {}));
    QVERIFY(m_view->isExpanded(indexOf(m_recorder)));
    QVERIFY(m_recorder->m_bExpanded);

    m_model->setFilterText("");
    QVERIFY(!m_view->isRowHidden(1, {}));
    QVERIFY(!other->m_bExpanded);
}

void Tree::dropsChecksAndReopensRecordersOnRefresh()
{
    // Added after init() expanded the tree, so this one starts closed and has to stay so.
    TreeItem* closed = add("closed");
    add("Camera 9", closed);
    setCheck(m_recorder, Qt::Checked);
    m_view->expand(indexOf(m_recorder));
    m_model->refreshModel();
    QCOMPARE(check(m_recorder), Qt::Unchecked);
    QVERIFY(m_view->isExpanded(indexOf(m_recorder)));
    QVERIFY(!m_view->isExpanded(indexOf(closed)));
}

void Tree::namesCheckedItems()
{
    TreeItem* camera = add("10.0.0.7");
    setCheck(m_channels[2], Qt::Checked);
    setCheck(camera, Qt::Checked);
    setCheck(m_channels[0], Qt::Checked);

    QStringList children, parents, devices, recorders;
    m_model->getCheckedChildIds(children);
    m_model->getCheckedParentIds(parents);
    m_model->getCheckedDevIds(devices);
    // Ids come in the order of checking, not of rows. The parent list names the recorder once for
    // its two channels, and a top-level item gives "-1".
    QCOMPARE(children, QStringList({"Camera 2", "Camera 0"}));
    QCOMPARE(parents, QStringList({"recorder", "-1"}));
    QCOMPARE(devices, QStringList({"10.0.0.7"}));
    // With the third channel the recorder itself becomes checked, and only then is it listed.
    setCheck(m_channels[1], Qt::Checked);
    m_model->getCheckedNvrIds(recorders);
    QCOMPARE(recorders, QStringList({"recorder"}));
    QVERIFY(m_model->isChildChecked("recorder", "Camera 1"));
    QVERIFY(!m_model->isChildChecked("recorder", "10.0.0.7"));
}

// The band runs from x = 24 to 80, both included; each edge is tried from inside and outside.
void Tree::togglesTheCheckInItsBand_data()
{
    QTest::addColumn<int>("x");
    QTest::addColumn<bool>("toggles");
    QTest::newRow("left of it") << 23 << false;
    QTest::newRow("first pixel") << 24 << true;
    QTest::newRow("last pixel") << 80 << true;
    QTest::newRow("right of it") << 81 << false;
}

void Tree::togglesTheCheckInItsBand()
{
    QFETCH(int, x);
    QFETCH(bool, toggles);
    int presses = 0;
    connect(m_view.get(), &TreeViewEx::onClickButton, this, [&] { ++presses; });
    QTest::mousePress(m_view->viewport(), Qt::LeftButton, {}, at(m_channels[1], x));
    QCOMPARE(check(m_channels[1]), toggles ? Qt::Checked : Qt::Unchecked);
    QCOMPARE(presses, toggles ? 0 : 1);
    QTest::mouseRelease(m_view->viewport(), Qt::LeftButton, {}, at(m_channels[1], x));
    // In the band the press has already toggled, and the release must not toggle back. Beside it
    // the press only emits onClickButton, and the check arrives with the release.
    QCOMPARE(check(m_channels[1]), Qt::Checked); // beside the band it follows the selection
}

void Tree::togglesARecorderByItsBoxAndByKeyboard()
{
    const QPoint box = m_view->visualRect(indexOf(m_recorder)).topLeft() + QPoint(10, 15);
    QTest::mouseClick(m_view->viewport(), Qt::LeftButton, {}, box);
    QCOMPARE(check(m_channels[2]), Qt::Checked);
    QTest::mouseClick(m_view->viewport(), Qt::LeftButton, {}, box);
    QCOMPARE(check(m_channels[2]), Qt::Unchecked);

    // Down goes from the recorder to channel 0, the next row while the recorder is expanded, and
    // Space toggles it there.
    QTest::keyClick(m_view.get(), Qt::Key_Down);
    QTest::keyClick(m_view.get(), Qt::Key_Space);
    QCOMPARE(check(m_channels[0]), Qt::Checked);
}

// The checks become exactly the selection: the Ctrl click adds channel 2 to channel 0, and the
// check set earlier on an unselected item is lost. x = 120 lies right of the band.
void Tree::checksTheSelectionOnAClickBesideTheBand()
{
    TreeItem* other = add("10.0.0.7");
    setCheck(other, Qt::Checked);
    QTest::mouseClick(m_view->viewport(), Qt::LeftButton, {}, at(m_channels[0], 120));
    QTest::mouseClick(m_view->viewport(), Qt::LeftButton, Qt::ControlModifier, at(m_channels[2], 120));
    QCOMPARE(check(m_channels[0]), Qt::Checked);
    QCOMPARE(check(m_channels[1]), Qt::Unchecked);
    QCOMPARE(check(m_channels[2]), Qt::Checked);
    QCOMPARE(check(other), Qt::Unchecked);
    QCOMPARE(check(m_recorder), Qt::Unchecked);
}

void Tree::reportsTheRowButtonUnderAPress()
{
    QList<int> pressed;
    connect(m_view.get(), &TreeViewEx::onClickButtonUp, this,
            [&](int button, QModelIndex& index) { pressed << button << index.row(); });
    for (int distance : {0, 23, 24, 47, 48})
        QTest::mouseClick(m_view->viewport(), Qt::LeftButton, {}, atRight(m_channels[1], distance));
    // Pairs of button and row. Each button takes 24 pixels from the right edge: distances 0 and 23
    // give button 1, 24 and 47 give button 2, and 48 gives 0 for none. The row is 1 throughout.
    QCOMPARE(pressed, QList<int>({1, 1, 1, 1, 2, 1, 2, 1, 0, 1}));
}

void Tree::forgetsTheButtonOfAnEarlierPress()
{
    // Leaves button 1 as the last one pressed. The signal is connected afterwards, so this click
    // is not in the list.
    QTest::mouseClick(m_view->viewport(), Qt::LeftButton, {}, atRight(m_channels[1], 5));
    QList<int> released;
    connect(m_view.get(), &TreeViewEx::onClickButtonUp, this,
            [&](int button, QModelIndex& index) { released << button << index.row(); });

    // Pressed on a check box, released on a name.
    QTest::mousePress(m_view->viewport(), Qt::LeftButton, {}, at(m_channels[0], 50));
    QTest::mouseRelease(m_view->viewport(), Qt::LeftButton, {}, at(m_channels[0], 150));
    QCOMPARE(released, QList<int>({0, 0}));

    // The row goes between press and release.
    released.clear();
    QTest::mousePress(m_view->viewport(), Qt::LeftButton, {}, atRight(m_channels[2], 5));
    m_model->removeItem(m_channels[2], m_recorder);
    QTest::mouseRelease(m_view->viewport(), Qt::LeftButton, {}, at(m_recorder, 150));
    // The press was on button 1 of a row that no longer exists, so the release reports no button
    // and an invalid index, whose row is -1.
    QCOMPARE(released, QList<int>({0, -1}));
}

// QTreeView opens a closed row on a double click by default. Here the row has to stay closed and
// the signal come exactly once.
void Tree::doesNotExpandOnADoubleClick()
{
    m_view->collapseAll();
    QSignalSpy doubleClicks(m_view.get(), &TreeViewEx::mouse_double_click);
    QTest::mouseDClick(m_view->viewport(), Qt::LeftButton, {}, at(m_recorder, 150));
    QVERIFY(!m_view->isExpanded(indexOf(m_recorder)));
    QCOMPARE(doubleClicks.count(), 1);
}

void Tree::staysQuickWithTenThousandChannels()
{
    // With it attached, the time measured would be mostly the tester's.
    m_tester.reset(); // looks at every row after every change
    for (int i = 0; i < 10000; ++i)
        add(QString("Camera 1%1").arg(i, 4, 10, QChar('0')), m_recorder);
    m_view->expandAll();
    m_view->grab();

    // Started after filling and first painting, so the limit covers checking the recorder with its
    // 10003 channels, a click that replaces those checks by the selection, and one repaint.
    QElapsedTimer timer;
    timer.start();
    setCheck(m_recorder, Qt::Checked);
    QTest::mouseClick(m_view->viewport(), Qt::LeftButton, {}, at(m_channels[0], 120));
    m_view->grab();
    QCOMPARE(check(m_channels[0]), Qt::Checked);
    QVERIFY2(timer.elapsed() < 5000, qPrintable(QString::number(timer.elapsed())));
}

// The moc output is included below because the Q_OBJECT class is declared in a .cpp file.
QTEST_MAIN(Tree)
#include "Tree.moc"
