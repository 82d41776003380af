/*
 * Checks a paging bar: which page buttons it shows, how clicks and typed numbers change the page,
 * and which slice of rows it announces. Each test starts with 5000 rows at 500 a page, so ten
 * pages. Most tests move with goTo(), which types into the page field, and compare the buttons as
 * one line of text built by pages().
 */
#include "support/WarningGuard.h"
#include "widgets/CommonPageWdt.h"
#include "widgets/CustomBaseComboBox.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QtTest>

#include <memory>

class PagingBar : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();

    void arrangesThePages_data();
    void arrangesThePages();
    void hidesWithoutRows();
    void tellsTheSliceToShow();
    void goesToATypedPage_data();
    void goesToATypedPage();
    void leavesAHalfTypedPageAlone();
    void startsOverWithAnotherPageSize();
    void keepsAPageBeyondTheLastOne();

private:
    /// The page buttons as the user sees them: "1 [2] 3 ... 10", the current one in brackets.
    QString pages() const;
    // Returns null for an unknown name, and the callers use the result unchecked.
    QPushButton* button(const QString& name) const { return m_bar->findChild<QPushButton*>(name); }
    void goTo(const QString& page);

    std::unique_ptr<WarningGuard> m_guard;
    std::unique_ptr<CommonPageWdt> m_bar;
};

void PagingBar::init()
{
    m_guard = std::make_unique<WarningGuard>();
    m_bar = std::make_unique<CommonPageWdt>();
    m_bar->setPageSizeList({50, 100, 500});
    // Picks 500, the third size in the list, which gives 5000 / 500 = 10 pages.
    m_bar->setPageSizeIndex(2);
    m_bar->setTotalCount(5000);
}

void PagingBar::cleanup()
{
    m_bar.reset();
    m_guard.reset();
}

QString PagingBar::pages() const
{
    QStringList texts;
    // The page buttons share one object name and come in the order in which they were added to the
    // bar, which the text takes as their order on screen.
    for (const QPushButton* page : m_bar->findChildren<QPushButton*>("PageBtn")) {
        if (page->isHidden())
            continue;
        // A gap is a disabled button with an icon and no text. Any other button without text
        // becomes "?", which matches no expected row.
        if (page->text().isEmpty())
            texts << (page->isEnabled() || page->icon().isNull() ? "?" : "...");
        else
            texts << (page->isChecked() ? "[" + page->text() + "]" : page->text());
    }
    return texts.join(" ");
}

void PagingBar::goTo(const QString& page)
{
    auto* edit = m_bar->findChild<QLineEdit*>("PerPageEdt");
    edit->setText(page);
    QTest::keyClick(edit, Qt::Key_Return);
}

void PagingBar::arrangesThePages_data()
{
    QTest::addColumn<int>("total");
    QTest::addColumn<int>("page");
    QTest::addColumn<QString>("expected");
    // Up to seven pages are listed in full. With more, the first, the last and at least two
    // neighbours on either side of the current page remain, and gaps stand for the rest. Pages 4
    // and 5 of ten show where the left gap begins.
    QTest::newRow("one") << 500 << 1 << "[1]";
    QTest::newRow("three") << 1001 << 2 << "1 [2] 3";
    QTest::newRow("seven") << 3500 << 7 << "1 2 3 4 5 6 [7]";
    QTest::newRow("start") << 5000 << 1 << "[1] 2 3 4 5 ... 10";
    QTest::newRow("fourth") << 5000 << 4 << "1 2 3 [4] 5 6 ... 10";
    QTest::newRow("middle") << 5000 << 5 << "1 ... 3 4 [5] 6 7 ... 10";
    QTest::newRow("fourth last") << 5000 << 7 << "1 ... 5 6 [7] 8 9 10";
    QTest::newRow("end") << 5000 << 9 << "1 ... 6 7 8 [9] 10";
    QTest::newRow("last") << 5000 << 10 << "1 ... 6 7 8 9 [10]";
}

void PagingBar::arrangesThePages()
{
    QFETCH(int, total);
    QFETCH(int, page);
    QFETCH(QString, expected);
    m_bar->setTotalCount(total);
    goTo(QString::number(page));
    QCOMPARE(pages(), expected);
    QCOMPARE(button("PrePageBtn")->isEnabled(), page > 1);
    // The page count is rounded up: 1001 rows give (1001 + 499) / 500 = 3 pages, so page 2 still
    // has a next one.
    QCOMPARE(button("NextPageBtn")->isEnabled(), page < (total + 499) / 500);
}

void PagingBar::hidesWithoutRows()
{
    // init() never calls show(), so the bar has shown itself on getting rows.
    QVERIFY(m_bar->isVisible());
    m_bar->setTotalCount(0);
    QVERIFY(m_bar->isHidden());
    QCOMPARE(m_bar->findChild<QLabel*>("PageLabel")->text(), "Total 0");
    m_bar->setTotalCount(3);
    QVERIFY(m_bar->isVisible());
    QCOMPARE(m_bar->findChild<QLabel*>("PageLabel")->text(), "Total 3");
}

void PagingBar::tellsTheSliceToShow()
{
    QSignalSpy changes(m_bar.get(), &CommonPageWdt::sigPageChange);
    button("NextPageBtn")->click();
    // The signal carries the first row and the page size. takeLast() also removes the entry, so
    // the next check sees a new one.
    QCOMPARE(changes.takeLast(), QVariantList({500, 500}));
    // On page 2 the fifth button reads 5, which starts at row (5 - 1) * 500 = 2000.
    m_bar->findChildren<QPushButton*>("PageBtn").at(4)->click();
    QCOMPARE(changes.takeLast(), QVariantList({2000, 500}));
    QCOMPARE(pages(), "1 ... 3 4 [5] 6 7 ... 10");
    button("PrePageBtn")->click();
    QCOMPARE(changes.takeLast(), QVariantList({1500, 500}));
    QCOMPARE(m_bar->getCurrentPage(), 4);
}

void PagingBar::goesToATypedPage_data()
{
    QTest::addColumn<QString>("typed");
    QTest::addColumn<int>("page");
    QTest::newRow("a page") << "6" << 6;
    // Numbers out of range go to the nearest page, and one too long for an int goes to the last.
    QTest::newRow("zero") << "0" << 1;
    QTest::newRow("too far") << "25" << 10;
    QTest::newRow("no number any more") << "99999999999999999999999" << 10;
}

void PagingBar::goesToATypedPage()
{
    QFETCH(QString, typed);
    QFETCH(int, page);
    // No row expects page 3, so each typed number causes a real change and one signal.
    goTo("3");
    QSignalSpy changes(m_bar.get(), &CommonPageWdt::sigPageChange);
    goTo(typed);
    QCOMPARE(m_bar->getCurrentPage(), page);
    QCOMPARE(m_bar->findChild<QLineEdit*>("PerPageEdt")->text(), QString::number(page));
    // Going to the page already shown must not signal again.
    goTo(QString::number(page));
    QCOMPARE(changes.count(), 1);
}

void PagingBar::leavesAHalfTypedPageAlone()
{
    m_bar->activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(m_bar.get()));
    auto* edit = m_bar->findChild<QLineEdit*>("PerPageEdt");
    edit->setFocus();
    edit->selectAll();
    QTest::keyClicks(edit, "7");
    // A new row count arrives between typing and Return and must not overwrite the 7 in the field.
    m_bar->setTotalCount(5001); // a search has found another device
    QTest::keyClick(edit, Qt::Key_Return);
    QCOMPARE(m_bar->getCurrentPage(), 7);
}

void PagingBar::startsOverWithAnotherPageSize()
{
    goTo("7");
    QSignalSpy changes(m_bar.get(), &CommonPageWdt::sigPageChange);
    m_bar->findChild<CustomBaseComboBox*>()->setCurrentIndex(1);
    // Exactly one signal: back to the first row, with the new size of 100.
    QCOMPARE(changes, QList<QVariantList>({{0, 100}}));
    QCOMPARE(m_bar->getCurrentPage(), 1);
    m_bar->setTotalCount(5000);
    QCOMPARE(pages(), "[1] 2 3 4 5 ... 50");
}

void PagingBar::keepsAPageBeyondTheLastOne()
{
    goTo("10");
    m_bar->setTotalCount(4000);
    QCOMPARE(m_bar->getCurrentPage(), 10);
    // With 4000 rows there are eight pages and none is marked, but page 10 is remembered and
    // becomes current again when the rows return.
    QCOMPARE(pages(), "1 ... 4 5 6 7 8");
    m_bar->setTotalCount(5000);
    QCOMPARE(pages(), "1 ... 6 7 8 9 [10]");
}

QTEST_MAIN(PagingBar)
#include "PagingBar.moc"
