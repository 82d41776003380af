/*
 * Operates several combo boxes by calls, keys and mouse, and checks their texts, popups and signal
 * counts. The first tests cover boxes that announce the opening of their list or a click. The next
 * cover a box that joins its checked rows into one text, and the last a type filter that mirrors
 * ticked boxes as removable chips, reached through the helper TypeFilter.
 */
#include "support/WarningGuard.h"
#include "widgets/CClickComboBox.h"
#include "widgets/CCustomText.h"
#include "widgets/CMultiComboBox.h"
#include "widgets/CMultiListWidget.h"
#include "widgets/CustomCheck.h"
#include "widgets/FilterComboBox.h"
#include "widgets/MultiSelectComboBox.h"

#include <QAbstractItemView>
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QSignalSpy>
#include <QtTest>

#include <memory>

class ComboBoxes : public QObject
{
    Q_OBJECT

private slots:
    void init() { m_guard = std::make_unique<WarningGuard>(); }
    void cleanup() { m_guard.reset(); }

    void announcesItsList();
    void opensByReturn();
    void reportsLeftClicks();

    void joinsCheckedTexts();
    void searchesTheRows();

    void showsChosenTypesAsChips();
    void showsEveryChipInsideTheBox();
    void survivesAChipThatRemovesItself();
    void opensTheTypesByMouseAndKeyboard();

private:
    std::unique_ptr<WarningGuard> m_guard;
};

void ComboBoxes::announcesItsList()
{
    CustomBaseComboBox combo;
    combo.addItems({"Static", "DHCP"});
    combo.show();
    QSignalSpy openings(&combo, &CustomBaseComboBox::sigComboBoxClicked);
    combo.showPopup();
    QCOMPARE(openings.count(), 1);
    const QWidget* popup = combo.view()->window();
    QVERIFY(popup->isVisible());
    QVERIFY(popup->windowFlags() & Qt::NoDropShadowWindowHint);
    combo.hidePopup();
}

void ComboBoxes::opensByReturn()
{
    FilterComboBox combo;
    combo.setEditable(true);
    combo.addItems({"Riverside", "Harbour"});
    combo.show();
    QSignalSpy openings(&combo, &CustomBaseComboBox::sigComboBoxClicked);
    // Return and Enter both open the list, and neither adds "new" as a row, so the count stays 2.
    // Closing the list between rounds lets the second key open it afresh.
    for (int key : {Qt::Key_Return, Qt::Key_Enter}) {
        combo.setEditText("new");
        QTest::keyClick(&combo, Qt::Key(key));
        combo.hidePopup();
    }
    QCOMPARE(openings.count(), 2);
    QCOMPARE(combo.count(), 2);
    // Other keys still reach the edit field, which holds "new" from the last round.
    QTest::keyClick(&combo, Qt::Key_A);
    QCOMPARE(combo.currentText(), "newa");
}

void ComboBoxes::reportsLeftClicks()
{
    CClickComboBox combo;
    combo.addItem("1920x1080@25");
    combo.show();
    QSignalSpy clicks(&combo, &CClickComboBox::clicked);
    QTest::mousePress(&combo, Qt::RightButton);
    QCOMPARE(clicks.count(), 0);
    // The press alone reports, without a release.
    QTest::mousePress(&combo, Qt::LeftButton);
    QCOMPARE(clicks.count(), 1);
    combo.hidePopup();
}

void ComboBoxes::joinsCheckedTexts()
{
    MultiSelectComboBox combo;
    combo.addItems({"All", "A", "B"});
    QSignalSpy changes(&combo, &MultiSelectComboBox::selectionChange);
    // Row 0 of the list holds the search field, so "All" is row 1, "A" row 2 and "B" row 3, while
    // itemCount() and currentSelection() leave that row out.
    combo.setItemChecked(2, true);
    QCOMPARE(combo.currentText(), "A");
    // Ticking the last open row brings "All" along; unticking "A" takes it away again. The three
    // calls give three signals, with nothing extra for "All".
    combo.checkItemByText("B");
    QCOMPARE(combo.currentText(), "All;A;B");
    combo.setItemChecked(2, false);
    QCOMPARE(combo.currentTextList(), QStringList({"B"}));
    QCOMPARE(combo.currentSelection(), QList<bool>({false, false, true}));
    QCOMPARE(changes.count(), 3);
    combo.slotItemClicked(1);
    QCOMPARE(combo.currentText(), "All;A;B");
    combo.resetSelection();
    QCOMPARE(combo.currentText(), "");
    QCOMPARE(combo.itemCount(), 3);
}

void ComboBoxes::searchesTheRows()
{
    MultiSelectComboBox combo;
    // The second round shows that rows added after clearItems() get a working search again.
    for (int round = 0; round < 2; ++round) {
        combo.addItems({"All", "A", "B"});
        auto* list = qobject_cast<QListWidget*>(combo.view());
        auto* search = list->itemWidget(list->item(0))->findChild<QLineEdit*>();
        QVERIFY(search);
        // The search ignores case: "a" keeps "All" and "A" and hides "B" in row 3.
        search->setText("a");
        QVERIFY(!list->isRowHidden(1));
        QVERIFY(!list->isRowHidden(2));
        QVERIFY(list->isRowHidden(3));
        search->clear();
        QVERIFY(!list->isRowHidden(3));
        combo.clearItems(); // the search edit outlives its row
        QCOMPARE(combo.itemCount(), 0);
    }
}

namespace
{
/// The types as the filter bar offers them.
class TypeFilter : public CMultiComboBox
{
public:
    TypeFilter()
    {
        // Ids count up from 0 in the order of adding, so an id is also its row in the list, which
        // box() depends on.
        int id = 0;
        for (const char* text :
             {"IPC", "NVR", "Display Control", "Access Control/Door Station", "Indoor Station", "Others"})
            addItem(id++, text);
        show();
    }

    QCheckBox* box(int id) const
    {
        auto* list = findChild<QListWidget*>();
        return list->itemWidget(list->item(id))->findChild<QCheckBox*>();
    }
    // Follows the order of the map and skips hidden chips: ticking 1 and then 0 still lists "IPC"
    // before "NVR".
    QStringList chips() const
    {
        QStringList texts;
        for (const CCustomText* chip : getSelectedMap()) {
            if (chip->isVisible())
                texts << chip->getText();
        }
        return texts;
    }
    bool showsAll() const
    {
        for (const QLabel* label : findChildren<QLabel*>()) {
            if (label->text() == "All")
                return label->isVisible();
        }
        return false;
    }
};
} // namespace

void ComboBoxes::showsChosenTypesAsChips()
{
    TypeFilter filter;
    QSignalSpy checks(&filter, &CMultiComboBox::sigCheckClicked);
    QSignalSpy removals(&filter, &CMultiComboBox::sigCancelClicked);
    QVERIFY(filter.showsAll());
    filter.box(1)->click();
    filter.box(0)->click();
    QCOMPARE(filter.chips(), QStringList({"IPC", "NVR"}));
    QVERIFY(!filter.showsAll());
    QCOMPARE(checks.count(), 2);
    QCOMPARE(removals.count(), 0);

    // Unticking a box sends both signals, so checks goes to 3 and removals to 1.
    filter.box(0)->click();
    QCOMPARE(filter.getSelectedMap().keys(), QList<int>({1}));
    QCOMPARE(checks.count(), 3);
    QCOMPARE(removals.count(), 1);

    // Closing the last chip unticks its box without a check signal: checks stays at 3 while
    // removals reaches 2.
    filter.getSelectedMap().value(1)->findChild<QPushButton*>()->click();
    QVERIFY(filter.showsAll());
    QVERIFY(!filter.box(1)->isChecked());
    QCOMPARE(checks.count(), 3);
    QCOMPARE(removals.count(), 2);
}

void ComboBoxes::showsEveryChipInsideTheBox()
{
    TypeFilter filter;
    QSignalSpy checks(&filter, &CMultiComboBox::sigCheckClicked);
    stFilterCondition all;
    all.m_bIpc = all.m_bNvr = all.m_bDisplayControl = all.m_bDoorStation = all.m_bIndoorStation =
        all.m_bOthers = true;
    filter.setFilterCondition(all);
    QCOMPARE(filter.chips().size(), 6);
    // Lets pending layout work place the chips before their geometry is read.
    QCoreApplication::processEvents();
    // Gathers the rectangles seen so far, so that a chip overlapping an earlier one is caught.
    QRegion taken;
    for (const CCustomText* chip : filter.getSelectedMap()) {
        QVERIFY(filter.rect().contains(chip->geometry()) && !taken.intersects(chip->geometry()));
        taken += chip->geometry();
    }
    QCOMPARE(filter.getSelectedMap().count(), 6);
    QVERIFY(filter.box(5)->isChecked());

    stFilterCondition none;
    none.m_bAllTypes = true;
    filter.setFilterCondition(none);
    QVERIFY(filter.showsAll());
    QVERIFY(!filter.box(5)->isChecked());
    // A condition set by code ticks and unticks the boxes silently.
    QCOMPARE(checks.count(), 0);
}

void ComboBoxes::survivesAChipThatRemovesItself()
{
    TypeFilter filter;
    filter.box(0)->click();
    QPointer<CCustomText> chip = filter.getSelectedMap().value(0);
    auto* close = chip->findChild<QPushButton*>();
    connect(close, &QPushButton::clicked, this, [&] { QVERIFY(chip); }); // comes after the removal
    QTest::mouseClick(close, Qt::LeftButton);
    QVERIFY(filter.getSelectedMap().isEmpty());
    // The chip leaves the map at once but is deleted later, from the event loop. Its own button is
    // still sending the clicked signal during the removal, and deleting the chip there would
    // destroy the sender under the remaining slots.
    QTRY_VERIFY(!chip);
}

void ComboBoxes::opensTheTypesByMouseAndKeyboard()
{
    TypeFilter filter;
    auto* popup = filter.findChild<CMultiListWidget*>();
    QTest::mouseClick(&filter, Qt::LeftButton);
    QVERIFY(popup->isVisible());
    QCOMPARE(popup->pos(), filter.mapToGlobal(QPoint(0, filter.height())));
    QCOMPARE(popup->width(), filter.width());
    filter.OnBtnClicked();
    QVERIFY(!popup->isVisible());

    QTest::keyClick(&filter, Qt::Key_Down);
    QVERIFY(popup->isVisible());
    // Down moves the focus from box 0 to box 1, so the space key, sent to whatever has the focus,
    // ticks id 1.
    QTest::keyClick(filter.box(0), Qt::Key_Down);
    QTest::keyClick(popup->focusWidget(), Qt::Key_Space);
    QCOMPARE(filter.getSelectedMap().keys(), QList<int>({1}));
    QTest::keyClick(popup, Qt::Key_Escape);
    QVERIFY(!popup->isVisible());
}

QTEST_MAIN(ComboBoxes)
#include "ComboBoxes.moc"
