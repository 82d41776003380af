/*
 * Checks IpWidget, an address field made of four line edits, and IpRangeWidget, a row with a start
 * and an end address, a tip and buttons to add and delete rows. Input arrives as keys sent to
 * whichever part has the focus, as clicks, or through the setters; results are read from text(),
 * the signals and checkRange(). text(false) reads missing parts as 0, while text(true) returns an
 * empty string for an address that does not count as set. Inner widgets are found by object name,
 * so those names are part of what the tests rely on.
 */
#include "support/WarningGuard.h"
#include "widgets/IpRangeWidget.h"
#include "widgets/IpWidget.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <QVBoxLayout>

namespace
{
// Fills in the two addresses alone; a test that needs a flag such as m_bShowTip sets it
// afterwards.
stIpRangeInfo range(const QString& start, const QString& end)
{
    stIpRangeInfo info;
    info.m_strStartIp = start;
    info.m_strEndIp = end;
    return info;
}
} // namespace

class IpAddress : public QObject
{
    Q_OBJECT

private slots:
    void fillsThreeAddressesWithoutTheMouse()
    {
        WarningGuard guard;
        QWidget window;
        auto* layout = new QVBoxLayout(&window);
        IpWidget* fields[] = {new IpWidget, new IpWidget, new IpWidget};
        for (IpWidget* field : fields)
            layout->addWidget(field);
        window.show();
        // Keyboard focus takes effect only in the active window, so this comes before setFocus().
        QApplication::setActiveWindow(&window);
        fields[0]->setFocus();

        // The mask is the sharp case: its first parts are full after three digits and are still
        // followed by a period, and together these must advance by one part, not two.
        const char* texts[] = {"10.20.30.40", "255.255.255.0", "10.20.30.1"};
        for (const char* text : texts) {
            for (const char* c = text; *c; ++c)
                QTest::keyClick(QApplication::focusWidget(), *c); // the focus moves with each "."
            // Tab in the last part leads to the first part of the next address.
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        }
        // Read only after everything is typed, so that a key landing in a neighbouring field would
        // show up.
        for (int i = 0; i < 3; ++i)
            QCOMPARE(fields[i]->text(true), QString(texts[i]));
    }

    void takesItsPlaceInTheTabOrderOfAForm()
    {
        QWidget form;
        auto* address = new IpWidget(&form);
        auto* before = new QLineEdit(&form);
        auto* after = new QLineEdit(&form);
        // The address is named as one widget in the tab order, but its four parts have to take
        // their places between before and after.
        QWidget::setTabOrder(before, address);
        QWidget::setTabOrder(address, after);
        form.show();
        QApplication::setActiveWindow(&form);

        before->setFocus();
        QTest::keyClick(before, Qt::Key_Tab);
        QCOMPARE(QApplication::focusWidget()->objectName(), QString("oPartA"));
        // Four steps: from the first part through the other three, then out to the next field.
        for (int part = 0; part < 4; ++part)
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        QVERIFY(after->hasFocus());
    }

    void movesByPeriodAndBackspace()
    {
        IpWidget widget;
        widget.show();
        QApplication::setActiveWindow(&widget);
        widget.setText("10.20.30.40");
        const auto part = [&](const char* name) { return widget.findChild<QLineEdit*>(name); };

        part("oPartD")->setFocus();
        // A period in the last part wraps round to the first and selects its text, so that the
        // next digit replaces it.
        QTest::keyClick(part("oPartD"), Qt::Key_Period);
        QVERIFY(part("oPartA")->hasFocus());
        QCOMPARE(part("oPartA")->selectedText(), QString("10"));

        part("oPartC")->clear();
        part("oPartC")->setFocus();
        // In an empty part Backspace only moves back. The part before it keeps its 20, and the
        // emptied part reads as 0.
        QTest::keyClick(part("oPartC"), Qt::Key_Backspace);
        QVERIFY(part("oPartB")->hasFocus());
        QCOMPARE(widget.text(false), QString("10.20.0.40"));
        // Now there is text to delete: 20 becomes 2. The cursor must therefore stand at the end
        // with nothing selected, since a selected 20 would vanish whole and read as 0.
        QTest::keyClick(part("oPartB"), Qt::Key_Backspace);
        QCOMPARE(widget.text(false), QString("10.2.0.40"));
    }

    void aClickAnywhereLeadsIntoTheField()
    {
        QWidget window;
        auto* layout = new QVBoxLayout(&window);
        auto* other = new IpWidget;
        auto* clicked = new IpWidget;
        layout->addWidget(other);
        layout->addWidget(clicked);
        window.show();
        QVERIFY(QTest::qWaitForWindowActive(&window));
        // Tries each pixel column at half height, so dots, frames and gaps are clicked as well as
        // the line edits. The click goes to the native window, which leaves the choice of the
        // child to Qt.
        for (int x = 0; x < clicked->width(); ++x) {
            // Takes the focus away first; otherwise a click without effect would pass unnoticed.
            other->setFocus();
            const QPoint place = clicked->mapTo(&window, QPoint(x, clicked->height() / 2));
            QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, place);
            QVERIFY2(clicked->isAncestorOf(QApplication::focusWidget()), qPrintable(QString::number(x)));
        }

        clicked->setText("10.20.30.40");
        other->setFocus();
        const QList<QLabel*> dots = clicked->findChildren<QLabel*>();
        QTest::mouseClick(dots.last(), Qt::LeftButton);
        // The 7 replaces the 40 instead of being added to it, so a click on the last dot must lead
        // to the last part and select its text.
        QTest::keyClicks(QApplication::focusWidget(), "7");
        QCOMPARE(clicked->text(false), QString("10.20.30.7"));
    }

    void refusesTheDigitThatPasses255()
    {
        IpWidget address;
        address.show();
        address.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&address));
        address.setFocus();
        // In 256 the 6 is refused and 25 stays; in 310 the 0 is refused and 31 stays. 099 is
        // within the limit and reads back as 99.
        for (const char key : QByteArray("255.256.310.099"))
            QTest::keyClick(QApplication::focusWidget(), key);
        QCOMPARE(address.text(false), "255.25.31.99");
    }

    void readsAndShowsAddresses_data()
    {
        // The column "read" is what text(false) gives, "readWhenSet" what text(true) gives.
        QTest::addColumn<QString>("given");
        QTest::addColumn<QString>("read");
        QTest::addColumn<QString>("readWhenSet");
        QTest::newRow("plain") << "192.168.1.1"
                               << "192.168.1.1"
                               << "192.168.1.1";
        QTest::newRow("leading zeros") << "01.002.3.4"
                                       << "1.2.3.4"
                                       << "1.2.3.4";
        // A valid address, but one whose first part is 0 does not count as set, so text(true) is
        // empty.
        QTest::newRow("begins with 0") << "0.1.2.3"
                                       << "0.1.2.3"
                                       << "";
        // An address that is malformed anywhere is refused as a whole: too few parts, a part above
        // 255, a leading space or a trailing line break.
        for (const char* text : {"", "192.168.1", "256.1.1.1", " 10.0.0.1", "10.0.0.1\n"})
            QTest::newRow(text) << text << "0.0.0.0"
                                << "";
    }
    void readsAndShowsAddresses()
    {
        QFETCH(QString, given);
        IpWidget widget;
        // A valid address comes first, so that the refused texts are seen to clear the field and
        // not merely to leave it alone.
        widget.setText("1.1.1.1");
        widget.setText(given);
        QTEST(widget.text(false), "read");
        QTEST(widget.text(true), "readWhenSet");
    }

    void reportsTheTextsAsTyped()
    {
        IpWidget widget;
        QSignalSpy joined(&widget, &IpWidget::textChanged);
        QSignalSpy parts(&widget, &IpWidget::allTextChanged);
        // Parts are numbered from 0. Only the first and the last are filled here.
        widget.setPartText("010", 0);
        widget.setPartText("7", 3);
        // The signals carry the raw texts: the leading zero stays and the two empty parts stay
        // empty, leaving three periods in a row. The last emission counts, as there may be one for
        // each change.
        QCOMPARE(joined.last().first().toString(), QString("010...7"));
        QCOMPARE(parts.last(), (QVariantList{"010", "", "", "7"}));
    }

    void checksMasks_data()
    {
        QTest::addColumn<bool>("valid");
        QTest::newRow("255.255.255.0") << true;
        QTest::newRow("255.255.128.0") << true;
        QTest::newRow("255.255.255.255") << true;
        QTest::newRow("0.0.0.0") << true;
        QTest::newRow("255.0.255.0") << false;
        QTest::newRow("0.255.255.255") << false;
    }
    void checksMasks()
    {
        IpWidget widget;
        widget.setText(QTest::currentDataTag());
        QTEST(widget.isValidMask(), "valid");
    }

    void checksRanges_data()
    {
        QTest::addColumn<QString>("start");
        QTest::addColumn<QString>("end");
        QTest::addColumn<QString>("error");
        const QString invalid = "Please enter valid IP addresses.";
        const QString order = "The end IP address must be greater than the start IP address.";
        const QString network = "The first two segments of the IP address should be the same.";
        const QString size = "The number of devices to be searched cannot exceed 10000.";

        // Two empty addresses are accepted as an unused row, while a start without an end, in the
        // last row, is invalid.
        QTest::newRow("empty row") << ""
                                   << ""
                                   << "";
        QTest::newRow("range") << "192.168.1.1"
                               << "192.168.1.254"
                               << "";
        // Equal addresses count as a range of one, not as backwards.
        QTest::newRow("one address") << "192.168.1.10"
                                     << "192.168.1.10"
                                     << "";
        // Both ends are included: 39 * 256 + 16 - 1 + 1 = 10000, just within the limit. The next
        // row adds one address and fails.
        QTest::newRow("10000 addresses") << "10.0.0.1"
                                         << "10.0.39.16"
                                         << "";
        QTest::newRow("10001 addresses") << "10.0.0.1"
                                         << "10.0.39.17" << size;
        QTest::newRow("backwards") << "192.168.1.10"
                                   << "192.168.1.9" << order;
        // Breaks two rules at once, the order and the common first two segments; the order is
        // reported.
        QTest::newRow("backwards comes before another network") << "192.168.1.1"
                                                                << "192.167.1.1" << order;
        QTest::newRow("another network") << "192.168.1.1"
                                         << "192.169.1.1" << network;
        // The range also spans far more than 10000 addresses, but the differing second segment is
        // reported first.
        QTest::newRow("another network comes before the size") << "10.0.0.1"
                                                               << "10.9.0.1" << network;
        QTest::newRow("network address") << "192.168.1.0"
                                         << "192.168.1.9" << invalid;
        QTest::newRow("loop-back") << "127.0.0.1"
                                   << "127.0.0.2" << invalid;
        QTest::newRow("no end") << "192.168.1.1"
                                << "" << invalid;
    }
    void checksRanges()
    {
        QFETCH(QString, start);
        QFETCH(QString, end);
        QFETCH(QString, error);
        IpRangeWidget row;
        row.findChild<IpWidget*>("IpRangeStart")->setText(start);
        row.findChild<IpWidget*>("IpRangeEnd")->setText(end);
        stIpRangeInfo info;
        // checkRange() returns whether the row is acceptable and describes the outcome in info, so
        // the result and the flags must agree.
        QCOMPARE(row.checkRange(info), error.isEmpty());
        QCOMPARE(info.m_strTip, error);
        QCOMPARE(info.m_bInvalid, !error.isEmpty());
        // Only the message about the size contains this number, so searching for it tells which
        // rows should set the flag.
        QCOMPARE(info.m_bRangeTooLarge, error.contains("10000"));
    }

    void showsARange()
    {
        IpRangeWidget row;
        stIpRangeInfo info = range("192.168.1.1", "192.168.1.254");
        info.m_bShowTip = true;
        row.setRangeInfo(info);
        auto* tip = row.findChild<QLabel*>("labErrorTip");
        // The row is never shown, so isVisible() would be false in any case; isHidden() tells
        // whether the label itself was hidden.
        QVERIFY(!tip->isHidden());
        // 254 - 1 + 1, with both ends counted.
        QCOMPARE(tip->text(), QString("Discovered device(s): 254"));
        row.setRangeInfo(range("0.0.0.0", "0.0.0.0"));
        QCOMPARE(tip->text(), QString("Discovered device(s): 0"));
        // All-zero addresses leave the parts empty; they are not displayed as zeros.
        QCOMPARE(row.findChild<IpWidget*>("IpRangeStart")->partText(0), QString());
    }

    void prefillsTheEndOfARange()
    {
        IpRangeWidget row;
        row.setIndex(3);
        row.setRangeInfo(range("192.168.1.1", "192.168.1.20"));
        // Attached after the range is set, so only what follows is counted; refreshText() must
        // stay silent.
        QSignalSpy changed(&row, &IpRangeWidget::sigIPRangeChanged);
        row.refreshText();
        QCOMPARE(changed.size(), 0);
        // Changing the first part of the start carries 172 over to the end, whose own last part
        // stays 20.
        row.findChild<IpWidget*>("IpRangeStart")->setPartText("172", 0);
        QCOMPARE(row.findChild<IpWidget*>("IpRangeEnd")->text(true), QString("172.168.1.20"));
        QVERIFY(!changed.isEmpty());
        // The signal begins with the row's index, which tells a listener which row has changed.
        QCOMPARE(changed.first().first().toInt(), 3);
    }

    void offersTheButtonsThatFitTheRow_data()
    {
        QTest::addColumn<int>("index");
        QTest::addColumn<bool>("limitReached");
        QTest::addColumn<bool>("canDelete");
        QTest::addColumn<bool>("canAdd");
        QTest::newRow("first row") << 0 << false << false << true;
        QTest::newRow("in between") << 5 << false << true << true;
        // The index counts from 0, so 39 is the 40th row. It can be deleted only once the limit is
        // reached, and adding is withdrawn at that same point.
        QTest::newRow("40th row") << 39 << false << false << true;
        QTest::newRow("40th row, no more rows") << 39 << true << true << false;
    }
    void offersTheButtonsThatFitTheRow()
    {
        QFETCH(int, index);
        QFETCH(bool, limitReached);
        IpRangeWidget row;
        row.setIndex(index);
        row.setLimitReached(limitReached);
        QTEST(!row.findChild<QPushButton*>("oDelIPBtn")->isHidden(), "canDelete");
        QTEST(!row.findChild<QPushButton*>("oAddIPBtn")->isHidden(), "canAdd");
    }
};

QTEST_MAIN(IpAddress)
#include "IpAddress.moc"
