/*
 * Drives the menu column without the main window, by mouse, keyboard and hover events, and watches
 * the signals it emits. init() builds a new CMenuFrame in a new program folder for each test, and
 * projects() supplies project lists. The chosen project appears in two boxes, one in the column
 * and one on the card that pops out while the column is collapsed, and the tests check that both
 * agree. A test that changes the product file must call build() again, because the entries on
 * offer are settled when the menu is built.
 */
#include "CMenuFrame.h"

#include "CUpgradeCardWgt.h"
#include "CustomMenu.h"
#include "CustomUpgradeMenu.h"
#include "base/CCustomizedProduct.h"
#include "projects/CProjectCardWgt.h"
#include "projects/ProjectComboBox.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"

#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QtTest>

#include <memory>

namespace
{
// Id 2 gets the name "Historical Project" and the others "Site" with their number. Id 1 is thus
// "Site 1" here, which shows that "Default Project" comes from the menu.
QList<CProjectBean> projects(const QList<qint64>& ids)
{
    QList<CProjectBean> projects;
    for (qint64 id : ids) {
        CProjectBean project;
        project.m_lProId = id;
        project.m_strProName = id == 2 ? QString("Historical Project") : QString("Site %1").arg(id);
        projects.append(project);
    }
    return projects;
}
} // namespace

/// The menu column by itself. Entries whose pages this edition lacks are shown for the test.
class Menu : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        // The guard comes first and goes last, so that it spans the life of the folder and the
        // widgets. The folder must exist before build() loads the product from it.
        m_guard = std::make_unique<WarningGuard>();
        m_folder = std::make_unique<ProgramFolder>();
        build();
    }
    void cleanup()
    {
        // The menu goes before the window: movesTheWindowByItsTop() makes it a child of m_window,
        // which would delete it too, and the pointer would then delete it a second time. The
        // folder outlives both widgets.
        m_menu.reset();
        m_window.reset();
        m_folder.reset();
        m_guard.reset();
    }

    void offersWhatTheEditionHas_data()
    {
        QTest::addColumn<QByteArray>("modules");
        QTest::addColumn<bool>("recorders");
        QTest::addColumn<bool>("space");
        // No entry in the product file counts as having the module; only a 0 takes it away.
        QTest::newRow("both") << QByteArray() << true << true;
        QTest::newRow("no recorder channels") << QByteArray("<nvrmodule>0</nvrmodule>") << false << true;
        QTest::newRow("neither") << QByteArray(
                                        "<nvrmodule>0</nvrmodule><calculationmodule>0</calculationmodule>")
                                 << false << false;
    }
    void offersWhatTheEditionHas()
    {
        QFETCH(QByteArray, modules);
        m_folder->write("../Resources/res/product.xml", "<product>" + modules + "</product>");
        // The menu from init() was built without this file, so the product is loaded again and the
        // menu replaced.
        build();
        QTEST(entry("oNVRAct")->isVisible(), "recorders");
        QTEST(entry("oCapAct")->isVisible(), "space");
        QVERIFY(!entry("oAppAct")->isVisible());
    }

    void choosesOnePageAtATime()
    {
        CustomMenu* devices = entry("oDevAct");
        CustomMenu* space = entry("oCapAct");
        QSignalSpy showsDevices(m_menu.get(), &CMenuFrame::sigShowBasicMainWgt);
        QSignalSpy showsSpace(m_menu.get(), &CMenuFrame::sigShowCapMainWgt);
        QVERIFY(devices->isChecked());
        // The entry is already checked, so a click on it must not announce its page again.
        click(devices);
        QCOMPARE(showsDevices.size(), 0);
        click(space);
        QCOMPARE(showsSpace.size(), 1);
        QVERIFY(space->isChecked() && !devices->isChecked());
        // Moves the check mark without a signal, unlike a click.
        m_menu->selectDevManagement();
        QVERIFY(devices->isChecked() && !space->isChecked());
        QCOMPARE(showsDevices.size(), 0);
    }

    void foldsTheUpgradePages()
    {
        auto* upgrades = m_menu->findChild<CustomUpgradeMenu*>();
        upgrades->show();
        QWidget* pages = upgrades->findChild<QWidget*>("oUpgradeFrm");
        QWidget* custom = upgrades->findChild<QWidget*>("oCustomFrm");
        QSignalSpy shown(m_menu.get(), &CMenuFrame::sigShowUgdWgt);

        // The main entry only unfolds and folds its pages. It takes the check mark, but no page is
        // announced until one is clicked.
        click(upgrades->mainEntry());
        QVERIFY(pages->isVisible() && !entry("oDevAct")->isChecked());
        click(upgrades->mainEntry());
        QVERIFY(!pages->isVisible());
        QCOMPARE(shown.size(), 0);

        click(upgrades->mainEntry());
        QTest::mouseClick(custom, Qt::LeftButton);
        // The second click meets the page already chosen, so the spy must hold a single signal,
        // with the value 2.
        QTest::mouseClick(custom, Qt::LeftButton);
        QCOMPARE(shown, (QList<QList<QVariant>>{{2}}));

        // Collapsing folds the pages, and expanding leaves them folded. The next click on the main
        // entry must show them with the earlier choice still marked.
        collapse();
        QVERIFY(!pages->isVisible() && upgrades->mainEntry()->isChecked());
        expand();
        QVERIFY(!pages->isVisible());
        click(upgrades->mainEntry());
        QCOMPARE(custom->property("state").toString(), QString("checked"));
    }

    void reachesEveryPageByKeyboard()
    {
        // The focus is looked up anew for each key, because the key before may have moved it.
        const auto press = [](Qt::Key key, int times = 1) {
            while (times-- > 0)
                QTest::keyClick(QApplication::focusWidget(), key);
        };
        QSignalSpy showsCentre(m_menu.get(), &CMenuFrame::sigShowDevCfgMainWgt);
        QSignalSpy showsUpgrades(m_menu.get(), &CMenuFrame::sigShowUgdWgt);
        box()->setFocus();
        press(Qt::Key_Tab, 2);
        // Tab marks the widget as focused by keyboard but opens nothing. A click also moves the
        // focus, yet must leave this property off, as the end of the test checks.
        QVERIFY(QApplication::focusWidget()->property("keyboardFocus").toBool());
        QCOMPARE(showsCentre.size(), 0);
        // The first press opens the page; the second finds it open and must stay silent.
        press(Qt::Key_Space, 2);
        QCOMPARE(showsCentre.size(), 1);
        QVERIFY(entry("oDevCfgAct")->isChecked() && !entry("oDevAct")->isChecked());

        collapse();
        press(Qt::Key_Tab, 3);
        press(Qt::Key_Return);
        // Return has to expand the column, which the button for shrinking proves. Enter and Space
        // then open one upgrade page each, so all three keys work as a click does.
        QTRY_VERIFY(m_menu->findChild<QPushButton*>("btnShrink")->isVisible());
        press(Qt::Key_Tab);
        press(Qt::Key_Enter);
        press(Qt::Key_Tab);
        press(Qt::Key_Space);
        QCOMPARE(showsUpgrades, (QList<QList<QVariant>>{{1}, {2}}));

        click(entry("oDevAct"));
        QVERIFY(entry("oDevAct")->isAncestorOf(QApplication::focusWidget()));
        QVERIFY(!QApplication::focusWidget()->property("keyboardFocus").toBool());
    }

    void popsOutCardsWhileCollapsed()
    {
        auto* card = m_menu->findChild<CProjectCardWgt*>();
        CustomMenu* icon = entry("oProAct");
        // While the column is expanded, hovering must not pop out a card.
        hover(icon, QEvent::Enter);
        QVERIFY(!card->isVisible());

        collapse();
        QCOMPARE(m_menu->width(), 50);
        hover(icon, QEvent::Enter);
        QVERIFY(card->isVisible());
        QCOMPARE(card->pos(), icon->iconGlobalPos() + QPoint(45, 0));
        hover(icon, QEvent::Leave);
        // The pointer goes from the icon to the card. The wait gives a hide started by leaving the
        // icon time to act, and entering the card must have cancelled it.
        hover(card, QEvent::Enter);
        QTest::qWait(150);
        QVERIFY(card->isVisible());

        // What its buttons open takes the mouse away, and the card stays.
        QSignalSpy adds(m_menu.get(), &CMenuFrame::sigAddProjectDlg);
        card->findChild<QPushButton*>("btnAddPro")->click();
        QCOMPARE(adds, (QList<QList<QVariant>>{{false}}));
        // Only the first leave after the button press is forgiven; the next one hides the card,
        // after a delay, which is why that check polls.
        hover(card, QEvent::Leave);
        QTest::qWait(150);
        QVERIFY(card->isVisible());
        hover(card, QEvent::Leave);
        QTRY_VERIFY(!card->isVisible());

        // A project is often chosen in a list that lies beside the card.
        m_menu->initProjectList(projects({1, 3}));
        hover(icon, QEvent::Enter);
        // The choice itself hides the card, as no leave event is sent here.
        card->findChild<ProjectComboBox*>()->setCurrentIndex(1);
        QTRY_VERIFY(!card->isVisible());

        hover(icon, QEvent::Enter);
        // Expanding must take the card away at once, so nothing is awaited.
        expand();
        QVERIFY(!card->isVisible());
    }

    void namesTheBuiltInProjects()
    {
        QSignalSpy chosen(m_menu.get(), &CMenuFrame::sigSelectProject);
        m_menu->initProjectList(projects({1, 2, 3}));
        QCOMPARE(names(), (QStringList{"Default Project", "Historical Project", "Site 3"}));
        // Filling the list chooses the first project and announces it once.
        QCOMPARE(chosen, (QList<QList<QVariant>>{{1}}));
    }

    void followsTheProjectList()
    {
        m_menu->initProjectList(projects({1, 3}));
        QSignalSpy chosen(m_menu.get(), &CMenuFrame::sigSelectProject);
        // With true the added project 4 leaves the choice alone; with false the added project 5 is
        // chosen and announced, and the card follows.
        m_menu->updateProjectList(projects({1, 3, 4}), true);
        QCOMPARE(chosen.size(), 0);
        m_menu->updateProjectList(projects({1, 3, 4, 5}), false);
        // takeLast() also empties the spy, so that the later checks for size 0 count from here.
        QCOMPARE(chosen.takeLast(), (QList<QVariant>{5}));
        QCOMPARE(cardProject(), 5);

        // Another one goes, then the chosen one.
        m_menu->updateProjectList(projects({1, 4, 5}), false);
        QCOMPARE(chosen.size(), 0);
        QCOMPARE(cardProject(), 5);
        // The chosen project 5 is gone, and the choice must fall to 4, not back to the default
        // project.
        m_menu->updateProjectList(projects({1, 4}), false);
        QCOMPARE(chosen.takeLast(), (QList<QVariant>{4}));
        QCOMPARE(cardProject(), 4);
        QCOMPARE(names(), (QStringList{"Default Project", "Site 4"}));

        // Chosen by a call and not by the user, so both boxes change but no signal comes.
        m_menu->setCurrentProject(1);
        QCOMPARE(chosen.size(), 0);
        QCOMPARE(m_menu->currentProjectName(), QString("Default Project"));
        QCOMPARE(cardProject(), 1);
    }

    void asksBeforeItInterruptsATask()
    {
        m_menu->initProjectList(projects({1, 3, 4}));
        // Marks a task as running. The menu exists already, so the value has to take effect when
        // the project is switched.
        m_folder->write("res/config.ini", "[TitleStatus]\nIsShow=true\n");
        QSignalSpy chosen(m_menu.get(), &CMenuFrame::sigSelectProject);
        auto* card = m_menu->findChild<CProjectCardWgt*>()->findChild<ProjectComboBox*>();

        const QString question = "Message: Switching the project will interrupt the ongoing upgrade or "
                                 "download task(s). Continue?";
        // The question is not agreed to, first in the column's box and then in the card's. Both
        // boxes must return to project 1 without a signal.
        QCOMPARE(messagesDuring([&] { box()->setCurrentIndex(1); }), QStringList(question));
        QCOMPARE(messagesDuring([&] { card->setCurrentIndex(2); }), QStringList(question));
        QCOMPARE(chosen.size(), 0);
        QCOMPARE(box()->currentProjectId(), 1);
        QCOMPARE(cardProject(), 1);

        answerDuring([&] { card->setCurrentIndex(2); },
                     [](QWidget* window) { window->findChild<QPushButton*>("oOkBtn")->click(); });
        // Index 2 of the ids 1, 3 and 4 is project 4. Both boxes change, but it must be announced
        // once.
        QCOMPARE(chosen, (QList<QList<QVariant>>{{4}}));
        QCOMPARE(cardProject(), 4);
    }

    void theWheelSwitchesNoProject()
    {
        m_menu->initProjectList(projects({1, 3, 4}));
        auto* card = m_menu->findChild<CProjectCardWgt*>();
        card->show();
        for (ProjectComboBox* projects : {box(), card->findChild<ProjectComboBox*>()}) {
            const QPoint at(5, 5);
            // One notch down, which would move an ordinary combo box to its next item.
            QWheelEvent notch(at, projects->mapToGlobal(at), {}, {0, -120}, Qt::NoButton, {},
                              Qt::NoScrollPhase, false);
            QApplication::sendEvent(projects, &notch);
            QCOMPARE(projects->currentProjectId(), 1);
        }
    }

    void findsAProjectByPartOfItsName()
    {
        m_menu->initProjectList(projects({1, 3, 4}));
        box()->setFocus();
        // The typed letters must replace the current name, not add to it.
        box()->lineEdit()->selectAll();
        // "te 4" lies inside "Site 4" but not in "Site 3", so the search has to match in the
        // middle of a name.
        QTest::keyClicks(box(), "te 4");
        QTRY_VERIFY(QApplication::activePopupWidget());
        // The keys go to the popup: Down marks the match and Return takes it.
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Down);
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Return);
        QCOMPARE(box()->currentProjectId(), 4);

        // What leads to none is forgotten.
        QTest::keyClicks(box(), "xyz");
        // Losing the focus must restore the chosen name. The count shows that the typed text has
        // not become an item, as can happen in an editable combo box.
        entry("oDevAct")->setFocus();
        QTRY_COMPARE(box()->currentText(), QString("Site 4"));
        QCOMPARE(box()->count(), 3);
    }

    void returnEndsTheSearchForAProject_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<qint64>("project");
        // "Site 4" is also the start of "Site 40", and the full name must win.
        QTest::newRow("its name") << "Site 4" << qint64(4);
        QTest::newRow("a part of one name") << "e 40" << qint64(40);
        // "te" fits Site 3, Site 4 and Site 40, so Return can't decide, and project 1 stays
        // chosen.
        QTest::newRow("a part of several names") << "te" << qint64(1);
    }
    void returnEndsTheSearchForAProject()
    {
        QFETCH(QString, typed);
        QFETCH(qint64, project);
        m_menu->initProjectList(projects({1, 3, 4, 40}));
        box()->setFocus();
        box()->lineEdit()->selectAll();
        QTest::keyClicks(box(), typed);
        QTRY_VERIFY(QApplication::activePopupWidget());
        QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Return);
        QVERIFY(!QApplication::activePopupWidget());
        QCOMPARE(box()->currentProjectId(), project);
        // The box must show the name of its project again and not the typed letters.
        QCOMPARE(box()->currentText(), box()->itemText(box()->currentIndex()));
    }

    void showsTheStartOfALongProjectName()
    {
        // Nine times 8 letters and 5 more make 77, too long for the column.
        const QString name = QString("Harbour ").repeated(9) + "North";
        QList<CProjectBean> list = projects({1, 3});
        list[1].m_strProName = name;
        m_menu->initProjectList(list);
        box()->setCurrentIndex(1);
        box()->setFocus();
        // Leaving and returning by keyboard selects the whole name. The cursor must stand at 0,
        // where an ordinary selectAll() would put it at the end and scroll the start out of view.
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Backtab);
        QVERIFY(box()->hasFocus());
        QCOMPARE(box()->lineEdit()->selectedText(), name);
        QCOMPARE(box()->lineEdit()->cursorPosition(), 0);

        // A click meets the letters that are shown, also when the box has shown the end before.
        QLineEdit* edit = box()->lineEdit();
        // The letter 30 pixels from the left, remembered to compare after the box has scrolled to
        // the end and back.
        const int clicked = edit->cursorPositionAt({30, edit->height() / 2});
        for (const Qt::Key key : {Qt::Key_End, Qt::Key_Home}) {
            QTest::keyClick(edit, key);
            // QLineEdit settles its scrolling when it paints, and grab() makes it paint after each
            // key.
            edit->grab();
        }
        QCOMPARE(edit->cursorPositionAt({30, edit->height() / 2}), clicked);
    }

    void movesTheWindowByItsTop()
    {
        m_window = std::make_unique<QWidget>();
        QWidget& window = *m_window;
        m_menu->setParent(&window);
        m_menu->move(0, 0);
        window.show();
        QSignalSpy maximises(m_menu.get(), &CMenuFrame::sigShowMax);
        // The top that moves the window ends at y 61; one pixel lower a drag must have no effect.
        for (const auto& [y, moves] : {std::pair(61, true), std::pair(62, false)}) {
            const QPoint before = window.pos();
            const QPoint press(20, y);
            QTest::mousePress(m_menu.get(), Qt::LeftButton, {}, press);
            // Built by hand, so that the global position lies 30, 5 away from the press and the
            // window has an exact distance to follow.
            QMouseEvent drag(QEvent::MouseMove, press, m_menu->mapToGlobal(press) + QPoint(30, 5),
                             Qt::LeftButton, Qt::LeftButton, {});
            QApplication::sendEvent(m_menu.get(), &drag);
            QTest::mouseRelease(m_menu.get(), Qt::LeftButton, {}, press);
            QCOMPARE(window.pos() - before, moves ? QPoint(30, 5) : QPoint());
            QTest::mouseDClick(m_menu.get(), Qt::LeftButton, {}, press);
        }
        // Both heights got a double click, but only the one at y 61 may ask for maximizing.
        QCOMPARE(maximises.size(), 1);
    }

private:
    // Loads the product first, since the new menu takes its entries from it. An earlier menu is
    // deleted by the assignment. The window must be active, or the keyboard tests would find no
    // focus widget.
    void build()
    {
        CCustomizedProduct::instance()->load();
        m_menu = std::make_unique<CMenuFrame>();
        m_menu->resize(210, 765);
        m_menu->show();
        QVERIFY(QTest::qWaitForWindowActive(m_menu.get()));
    }
    CustomMenu* entry(const char* name) { return m_menu->findChild<CustomMenu*>(name); }
    ProjectComboBox* box() { return m_menu->findChild<ProjectComboBox*>("comboProject"); }
    QStringList names()
    {
        QStringList names;
        for (int i = 0; i < box()->count(); ++i)
            names.append(box()->itemText(i));
        return names;
    }
    // The id chosen in the card's box, which must follow the column's box even while the card is
    // hidden.
    qint64 cardProject()
    {
        return m_menu->findChild<CProjectCardWgt*>()->findChild<ProjectComboBox*>()->currentProjectId();
    }

    static void click(CustomMenu* entry)
    {
        // The frame inside the entry gets the click, not the entry itself.
        QTest::mouseClick(entry->findChild<QWidget*>("oMenuFrm"), Qt::LeftButton);
    }
    // The event is sent straight to the widget, so the place of the real pointer doesn't matter.
    static void hover(QWidget* widget, QEvent::Type type)
    {
        QEvent event(type);
        QApplication::sendEvent(widget, &event);
    }
    void collapse()
    {
        m_menu->findChild<QPushButton*>("btnShrink")->click();
        // The button for the opposite direction shows that the change is complete; later steps
        // rely on the new width.
        QTRY_VERIFY(m_menu->findChild<QPushButton*>("btnLaunch")->isVisible());
    }
    void expand()
    {
        m_menu->findChild<QPushButton*>("btnLaunch")->click();
        QTRY_VERIFY(m_menu->findChild<QPushButton*>("btnShrink")->isVisible());
    }

    // Declared in the order of creation, so that destruction in reverse order matches cleanup().
    std::unique_ptr<WarningGuard> m_guard;
    std::unique_ptr<ProgramFolder> m_folder;
    std::unique_ptr<QWidget> m_window;
    std::unique_ptr<CMenuFrame> m_menu;
};

QTEST_MAIN(Menu)
#include "Menu.moc"
