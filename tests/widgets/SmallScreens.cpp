/*
 * Checks that a dialog asked to be twice the screen's size is cut down to the screen with its
 * button bar still in reach, and that a toolbar row breaks into lines when its page gets narrow.
 * Sizes are taken from the actual screen, so the dialog test holds at any resolution.
 */
#include "widgets/CWrapLayout.h"
#include "widgets/DialogEx.h"

#include <QBoxLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QtTest>

namespace
{
// Global coordinates make widgets with different parents comparable.
QRect placeOf(const QWidget* widget)
{
    return {widget->mapToGlobal({0, 0}), widget->size()};
}
} // namespace

class SmallScreens : public QObject
{
    Q_OBJECT

private slots:
    void aDialogStaysOnTheScreen_data()
    {
        QTest::addColumn<bool>("formIsTooLarge");
        QTest::newRow("a form that can shrink") << false;
        QTest::newRow("a form that has to scroll") << true;
    }

    void aDialogStaysOnTheScreen()
    {
        QFETCH(bool, formIsTooLarge);
        DialogEx dialog;
        const QRect screen = dialog.screen()->availableGeometry();
        auto* field = new QLineEdit;
        // A field as large as the whole screen cannot fit beside the bar, so the form has to
        // scroll.
        field->setMinimumSize(formIsTooLarge ? screen.size() : QSize(100, 30));
        auto* bar = new QFrame;
        bar->setObjectName("oBottomFrm");
        auto* ok = new QPushButton("OK");
        (new QHBoxLayout(bar))->addWidget(ok);
        auto* form = new QVBoxLayout(&dialog);
        form->setContentsMargins(0, 32, 0, 0);
        form->addWidget(field);
        form->addWidget(bar);
        dialog.setFixedSize(screen.size() * 2);

        dialog.show();
        QVERIFY(QTest::qWaitForWindowExposed(&dialog));
        QCOMPARE(dialog.size(), screen.size());
        QVERIFY(placeOf(&dialog).contains(placeOf(ok)));
        QVERIFY(field->isVisible());
        // Uses the visible part, as a scrolled field's full rectangle may reach under the bar. The
        // region is in the field's own coordinates and is moved to global ones first.
        QVERIFY(!field->visibleRegion().translated(placeOf(field).topLeft()).intersects(placeOf(bar)));
        QCOMPARE(dialog.findChild<QScrollArea*>() != nullptr, formIsTooLarge);

        dialog.setFixedSize(screen.size() * 2); // it shows more fields
        // Polled, since the dialog may correct its size only after events are processed.
        QTRY_COMPARE(dialog.size(), screen.size());
    }

    void aToolbarWraps()
    {
        QWidget page;
        auto* row = new QHBoxLayout;
        row->setSpacing(8);
        QList<QPushButton*> buttons;
        auto* column = new QVBoxLayout(&page);
        column->setContentsMargins(0, 0, 0, 0);
        // Added while still empty, so buttons put into the row later become children of the page.
        column->addLayout(row);
        auto* table = new QWidget;
        column->addWidget(table, 1);
        for (int i = 0; i < 4; ++i) {
            if (i == 3)
                row->addStretch();
            buttons << new QPushButton;
            buttons.last()->setFixedSize(100, 30);
            row->addWidget(buttons.last());
        }
        buttons[1]->hide();
        CWrapLayout::wrap(row);

        page.resize(500, 300);
        page.show();
        // The hidden second button takes no room: 100 + 8 = 108. The stretch pushes the last to
        // the right edge, 500 - 100 = 400.
        QTRY_COMPARE(buttons[2]->pos(), QPoint(108, 0));
        QCOMPARE(buttons[3]->pos(), QPoint(400, 0));
        page.resize(250, 300);
        // Three buttons need 100 + 8 + 100 + 8 + 100 = 316, more than 250, so the last starts a
        // second line, 6 below the first.
        QTRY_COMPARE(buttons[3]->pos(), QPoint(0, 36));
        QVERIFY(table->y() > buttons[3]->geometry().bottom());
    }
};

QTEST_MAIN(SmallScreens)
#include "SmallScreens.moc"
