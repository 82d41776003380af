/*
 * Drives the project dialogs as a user would, with clicks and typed text, and checks what the
 * table shows, which messages come up and which signals leave. Each test starts with a fresh store
 * and a visible dialog holding the same five projects, so the row numbers and ids in a test follow
 * from that list and from what the test did before. Spies collect the signals. Questions and
 * messages go through helpers that are handed the action as a function, so that they can deal with
 * a window while the action that opened it is still running.
 */
#include "projects/CAddProject.h"
#include "projects/CProjectDialog.h"
#include "projects/CProjectTableModel.h"
#include "projects/CProjectTableView.h"
#include "projects/Projects.h"
#include "store/CProManager.h"
#include "support/ModalAnswers.h"
#include "support/OpenStore.h"
#include "support/Typing.h"
#include "support/WarningGuard.h"

#include <QAbstractItemModelTester>
#include <QHeaderView>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QTextEdit>
#include <QTranslator>
#include <QtTest>

#include <memory>

namespace
{
// An omitted time or remark stays a null string; the sorting test relies on that for a project
// without a time.
CProjectBean project(qint64 id, const QString& name, const QString& created = {}, const QString& remarks = {})
{
    CProjectBean project;
    project.m_lProId = id;
    project.m_strProName = name;
    project.m_strRemarks = remarks;
    project.m_strCreateTime = created;
    return project;
}

// The searches and sorts depend on these texts: Harbour has "pro" only in its remarks, Harbour and
// Airport share a time, and the first two have none. The tests expect id 1 to stay out of the
// table, so row 0 is id 2 and row 1 is id 3.
const QList<CProjectBean> Sites{project(1, "Default Project"), project(2, "Historical Project"),
                                project(3, "Harbour", "2024-03-01 08:00:00", "old pro gear"),
                                project(4, "Project A", "2024-01-01 08:00:00"),
                                project(5, "Airport", "2024-03-01 08:00:00")};

/// Names the historical project in another language.
class Translation : public QTranslator
{
public:
    // A null string tells Qt that there is no translation, and it falls back to the source text.
    // The context is ignored, so the name is translated wherever it is looked up.
    QString translate(const char*, const char* text, const char*, int) const override
    {
        return qstrcmp(text, "Historical Project") == 0 ? "Historisches Projekt" : QString();
    }
    // Nothing is loaded from a file, so the base class would report empty, and Qt announces no
    // language change for an empty translator.
    bool isEmpty() const override { return false; }
};

} // namespace

class ProjectDialogs : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_guard = std::make_unique<WarningGuard>();
        m_store = std::make_unique<OpenStore>();
        m_dialog = std::make_unique<CProjectDialog>();
        // The dialog owns the table, so this pointer is good only until cleanup destroys the
        // dialog.
        m_table = m_dialog->findChild<CProjectTableView*>();
        m_dialog->setProjectList(Sites);
        m_dialog->show();
        // The tests click at positions taken from the view, which needs a window that is laid out
        // and on screen.
        QVERIFY(QTest::qWaitForWindowExposed(m_dialog.get()));
    }
    void cleanup()
    {
        // The reverse of the order in init: the dialog goes before the store that was opened ahead
        // of it, and the guard outlives both.
        m_dialog.reset();
        m_store.reset();
        m_guard.reset();
    }

    void findsProjects()
    {
        // Stays alive for the whole test and checks the model's consistency at each change, here
        // while the filter narrows and widens the rows.
        const QAbstractItemModelTester tester(m_table->model());
        QCOMPARE(shown(), (QStringList{"Historical Project", "Harbour", "Project A", "Airport"}));
        // Case doesn't matter, and remarks count as well: Harbour stays because of "old pro gear",
        // only Airport drops out.
        m_dialog->findChild<QLineEdit*>("oSearchEdit")->setText("PRO");
        QCOMPARE(shown(), (QStringList{"Historical Project", "Harbour", "Project A"}));
        m_dialog->findChild<QLineEdit*>("oSearchEdit")->clear();
        QCOMPARE(shown().size(), 4);
    }

    void sortsByTimeOnly()
    {
        // Without a time first; of two with the same, the lower one.
        m_table->sortByColumn(CProjectTableModel::CreateTimeColumn, Qt::AscendingOrder);
        QCOMPARE(shown(), (QStringList{"Historical Project", "Project A", "Airport", "Harbour"}));
        m_table->sortByColumn(CProjectTableModel::CreateTimeColumn, Qt::DescendingOrder);
        // Not the ascending order reversed: Airport (id 5) comes before Harbour (id 3) in both
        // directions, since they share a time.
        QCOMPARE(shown(), (QStringList{"Airport", "Harbour", "Project A", "Historical Project"}));
        m_table->sortByColumn(CProjectTableModel::NameColumn, Qt::AscendingOrder);
        // By name, Historical Project would come before Project A. The unchanged order shows that
        // sorting by this column is ignored.
        QCOMPARE(shown(), (QStringList{"Airport", "Harbour", "Project A", "Historical Project"}));
    }

    void offersButtonsForEachProject()
    {
        QSignalSpy switches(m_dialog.get(), &CProjectDialog::sigSelectProject);
        QSignalSpy deletions(m_dialog.get(), &CProjectDialog::sigDeleteProject);
        // Row 1 is Harbour for now. The position is kept for the whole test, so after the deletion
        // the same spot belongs to the project that moves up.
        const QRect cell =
            m_table->visualRect(m_table->model()->index(1, CProjectTableModel::OperationColumn));
        m_table->grab(); // tells the view where the buttons are
        const auto clickAt = [&](int x) {
            QTest::mouseClick(m_table->viewport(), Qt::LeftButton, {}, {x, cell.center().y()});
        };
        // The buttons are found by their effect: the mouse moves right one pixel at a time until
        // the pointing hand appears. If it never does, left reaches the edge of the cell and the
        // check below fails.
        int left = cell.left();
        while (m_table->cursor().shape() != Qt::PointingHandCursor && left < cell.right()) {
            QMouseEvent move(QEvent::MouseMove, QPointF(++left, cell.center().y()), Qt::NoButton,
                             Qt::NoButton, {});
            QApplication::sendEvent(m_table->viewport(), &move);
        }
        QVERIFY(left < cell.right());
        // Back to the last pixel before the first button; the offsets 28, 44 and 70 count from
        // here.
        --left;

        clickAt(left + 28); // between the buttons
        QCOMPARE(deletions.size() + switches.size(), 0);
        // Deleting asks first, and the signal leaves only once the question is answered with OK.
        answerDuring([&] { clickAt(left + 44); }, [](QWidget* question) { click(question, "oOkBtn"); });
        QCOMPARE(deletions.size(), 1);
        QCOMPARE(deletions[0][0].value<QList<CProjectBean>>().size(), 1);
        QCOMPARE(shown(), (QStringList{"Historical Project", "Project A", "Airport"}));

        // With this setting the switch is met with a message, and the dialog has to stay open.
        m_store->folder.write("res/config.ini", "[TitleStatus]\nIsShow=true\n");
        QCOMPARE(messagesDuring([&] { clickAt(left + 70); }).size(), 1);
        QVERIFY(m_dialog->isVisible());
        m_store->folder.write("res/config.ini", "");
        clickAt(left + 70);
        // One signal in all, so the click that brought the message sent none. The id is 4 because
        // Project A moved up to row 1 when Harbour was deleted.
        QCOMPARE(switches, (QList<QList<QVariant>>{{4}}));
        QVERIFY(!m_dialog->isVisible());
    }

    void deletesWhatIsCheckedAndShown()
    {
        QSignalSpy deletions(m_dialog.get(), &CProjectDialog::sigDeleteProject);
        // Several buttons share this object name, so the one that deletes is picked by its place
        // among the children. Reordering them in the dialog breaks this.
        QPushButton* button = m_dialog->findChildren<QPushButton*>("BasicBtn").at(1);
        QCOMPARE(messagesDuring([&] { button->click(); }), QStringList("Message: Please select projects."));

        // This spot in the header checks all rows at once.
        QTest::mouseClick(m_table->horizontalHeader()->viewport(), Qt::LeftButton, {}, {10, 10});
        // The rows are still checked but hidden, and this must count as nothing selected.
        m_dialog->setKeyword("no such project");
        QCOMPARE(messagesDuring([&] { button->click(); }), QStringList("Message: Please select projects."));
        m_dialog->setKeyword("air");
        answerDuring([&] { button->click(); }, [](QWidget* question) { click(question, "oOkBtn"); });
        // value() gives an empty list if no signal came, so the size check fails instead of an
        // index running past the end.
        const auto deleted = deletions.value(0).value(0).value<QList<CProjectBean>>();
        QCOMPARE(deleted.size(), 1);
        QCOMPARE(deleted[0].m_lProId, 5);
        m_dialog->setKeyword({});
        // Four rows were checked but only Airport was shown, so the other three survive.
        QCOMPARE(shown().size(), 3);
    }

    void picksAProject()
    {
        m_dialog->setSelectMode();
        QSignalSpy picks(m_dialog.get(), &CProjectDialog::sigSaveToProList);
        QCOMPARE(messagesDuring([&] { click(m_dialog.get(), "oOkBtn"); }),
                 QStringList("Message: Please select one project."));
        const auto clickRow = [&](int row, Qt::KeyboardModifiers keys) {
            const QModelIndex name = m_table->model()->index(row, CProjectTableModel::NameColumn);
            QTest::mouseClick(m_table->viewport(), Qt::LeftButton, keys, m_table->visualRect(name).center());
        };
        // Two selected rows are refused just like none; the plain click on row 1 further down
        // reduces the selection to Harbour, id 3.
        clickRow(0, {});
        clickRow(1, Qt::ControlModifier);
        QCOMPARE(messagesDuring([&] { click(m_dialog.get(), "oOkBtn"); }),
                 QStringList("Message: Please select one project."));
        clickRow(1, {});
        click(m_dialog.get(), "oOkBtn");
        // A single entry also proves that the two refused attempts sent nothing.
        QCOMPARE(picks, (QList<QList<QVariant>>{{3}}));
        QCOMPARE(m_dialog->result(), int(QDialog::Accepted));
    }

    void picksOnlyWhatTheSearchShows()
    {
        m_dialog->setSelectMode();
        QSignalSpy picks(m_dialog.get(), &CProjectDialog::sigSaveToProList);
        const auto clickRow = [&](int row) {
            const QModelIndex name = m_table->model()->index(row, CProjectTableModel::NameColumn);
            QTest::mouseClick(m_table->viewport(), Qt::LeftButton, {}, m_table->visualRect(name).center());
        };
        // Selects Harbour, which the search then hides. A selection that can't be seen must not be
        // picked.
        clickRow(1);
        typeInto(m_dialog.get(), "oSearchEdit", "air");
        QCOMPARE(messagesDuring([&] { click(m_dialog.get(), "oOkBtn"); }),
                 QStringList("Message: Please select one project."));
        // With the filter on, row 0 is Airport, hence id 5.
        clickRow(0);
        click(m_dialog.get(), "oOkBtn");
        QCOMPARE(picks, (QList<QList<QVariant>>{{5}}));
    }

    void keepsTheStoredNameOfATranslatedProject_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("stored");
        // An empty text leaves the name field alone. It then holds the translated name, which must
        // not replace the stored one on saving.
        QTest::newRow("only the remarks") << ""
                                          << "Historical Project";
        QTest::newRow("the name, too") << "Archive"
                                       << "Archive";
    }
    void keepsTheStoredNameOfATranslatedProject()
    {
        QFETCH(QString, typed);
        Translation german;
        QCoreApplication::installTranslator(&german);
        // The list is set again so that the names are looked up with the translator in place. The
        // translator removes itself from the application when it is destroyed at the end of the
        // test.
        m_dialog->setProjectList(Sites);
        QCOMPARE(shown().first(), QString("Historisches Projekt"));

        QSignalSpy changes(m_dialog.get(), &CProjectDialog::sigUpdateProject);
        // Sent in the table's name, which spares looking for the place to click. Row 0 is the
        // translated project.
        answerDuring([&] { emit m_table->sigEdit(m_table->model()->index(0, 0)); },
                     [&](QWidget* dialog) {
                         if (!typed.isEmpty())
                             dialog->findChild<QLineEdit*>("oProName")->setText(typed);
                         dialog->findChild<QTextEdit*>()->setPlainText("from before");
                         click(dialog, "oSaveBtn");
                     });
        const auto changed = changes.value(0).value(0).value<CProjectBean>();
        QCOMPARE(changed.m_strRemarks, QString("from before"));
        QTEST(changed.m_strProName, "stored");
    }

    void refusesNamesThatAreTaken()
    {
        CProjectBean harbour = project(-1, "Harbour");
        CProjectBean airport = project(-1, "Airport");
        CProManager::instance()->AddProElement(harbour);
        CProManager::instance()->AddProElement(airport);
        CAddProject dialog;
        auto* name = dialog.findChild<QLineEdit*>("oProName");
        // Returns the messages that saving brought up; an empty list means that the name was
        // accepted.
        const auto save = [&](const QString& text) {
            name->setText(text);
            return messagesDuring([&] { click(&dialog, "oSaveBtn"); });
        };
        const QStringList taken("Message: The name already exists.");
        QCOMPARE(save(""), QStringList("Message: The project name cannot be empty."));
        QCOMPARE(save("Harbour"), taken);
        dialog.setProjectBean(airport);
        dialog.setEditMode(CAddProject::Edit);
        QCOMPARE(save("Harbour"), taken);
        // The same again, since a refusal must not leave anything behind that lets the second
        // attempt through.
        QCOMPARE(save("Harbour"), taken);
        QCOMPARE(dialog.result(), int(QDialog::Rejected));
        // A project that is being edited may keep its own name, although the store already has it.
        QCOMPARE(save("Airport"), QStringList());
        QCOMPARE(dialog.result(), int(QDialog::Accepted));
    }

    void cutsRemarksWhereTheyWerePutIn_data()
    {
        QTest::addColumn<int>("before");
        QTest::addColumn<int>("cursor");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("kept");
        // The limit is 256 UTF-16 units. With 250 there, only 6 of 20 new letters fit; with 255
        // there, the emoji would need two, and half a surrogate pair is no character, so none of
        // it stays.
        QTest::newRow("one letter too many") << 256 << 100 << "b"
                                             << "";
        QTest::newRow("the end of a long paste") << 250 << 100 << QString(20, 'b') << QString(6, 'b');
        QTest::newRow("no half of a character") << 255 << 100 << QString::fromUtf8("😀") << "";
    }
    void cutsRemarksWhereTheyWerePutIn()
    {
        QFETCH(int, before);
        QFETCH(int, cursor);
        QFETCH(QString, typed);
        QFETCH(QString, kept);
        CAddProject dialog;
        auto* remarks = dialog.findChild<QTextEdit*>();
        remarks->setPlainText(QString(before, 'a'));
        // textCursor() returns a copy, so the moved cursor has to be set again before the
        // insertion happens there.
        QTextCursor position = remarks->textCursor();
        position.setPosition(cursor);
        remarks->setTextCursor(position);
        remarks->insertPlainText(typed);
        // The cut falls on the inserted text, not on the end of the remarks: every "a" behind the
        // cursor must still be there.
        QCOMPARE(remarks->toPlainText(), QString(cursor, 'a') + kept + QString(before - cursor, 'a'));
        QCOMPARE(remarks->textCursor().position(), cursor + kept.size());
    }

private:
    // Reads the model that the view uses, so filter and sorting are included and the names come
    // from top to bottom.
    QStringList shown() const
    {
        QStringList names;
        const QAbstractItemModel* model = m_table->model();
        for (int row = 0; row < model->rowCount(); ++row)
            names.append(model->index(row, CProjectTableModel::NameColumn)
                             .data(CVTTableModel::CellTextRole)
                             .toString());
        return names;
    }

    std::unique_ptr<WarningGuard> m_guard;
    std::unique_ptr<OpenStore> m_store;
    std::unique_ptr<CProjectDialog> m_dialog;
    CProjectTableView* m_table = nullptr;
};

QTEST_MAIN(ProjectDialogs)
#include "ProjectDialogs.moc"
