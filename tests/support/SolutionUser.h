#pragma once

#include "base/Common.h"
#include "solution/CSoultionUgdForm.h"
#include "support/ModalAnswers.h"
#include "support/RunningProgram.h"
#include "upgradecentre/CUpgradeCenterForm.h"
#include "upgradetables/CSolutionDevTableView.h"
#include "widgets/WaitWidget.h"

#include <QComboBox>
#include <QHeaderView>

/// Works with the solution page of the running program, and agrees to everything.
class SolutionUser
{
public:
    explicit SolutionUser(const RunningProgram& program) : m_program(program) {}

    template <class Action, class Condition>
    bool does(Action action, Condition isDone)
    {
        bool done = false;
        const auto isFree = [this] {
            const QList<WaitWidget*> overlays = page()->findChildren<WaitWidget*>();
            return std::none_of(overlays.cbegin(), overlays.cend(), std::mem_fn(&QWidget::isVisible));
        };
        answerDuring(
            [&] {
                action();
                done = QTest::qWaitFor([&] { return isFree() && isDone(); }, 90000);
            },
            [this](QWidget* dialog) {
                if (!qobject_cast<CMsgDlg*>(dialog))
                    return;
                said << child<QLabel>(dialog, "oMsgLabel")->text();
                if (!click(dialog, "OK"))
                    dialog->close();
            });
        return done;
    }
    template <class Action>
    bool does(Action action)
    {
        return does(action, [] { return true; });
    }
    bool opensPage()
    {
        return does([this] { m_program.window()->onShowUgdMainWgt(CUpgradeCenterForm::Solution); });
    }
    /// Takes the first solution in the wizard, and checks every device and channel.
    bool choosesEverything()
    {
        if (!opensPage() ||
            !does([this] { QTest::keyClick(child<QComboBox>(page(), "oChoseCaseCbx"), Qt::Key_Down); }) ||
            !does([this] { click(page(), "Next"); }))
            return false;
        checkAll();
        return true;
    }
    void checkAll() const
    {
        QTest::mouseClick(table()->horizontalHeader()->viewport(), Qt::LeftButton, {}, {10, 15});
    }
    /// Presses the button and waits until the work has begun and ended.
    bool runs(const QString& button, QWidget* in = nullptr)
    {
        return does([&] { click(in ? in : page(), button); }, [this] { return isLocked(); }) && seesTheEnd();
    }
    bool seesTheEnd()
    {
        return does([] {}, [this] { return !isLocked(); });
    }

    QWidget* page() const { return m_program.find<CSoultionUgdForm>(); }
    CSolutionDevTableView* table() const { return child<CSolutionDevTableView>(page()); }
    bool isLocked() const { return !child<QWidget>(page(), "oSolutionVerFrm")->isEnabled(); }
    QList<CUIDeviceBean> rows() const
    {
        QList<CUIDeviceBean> all;
        for (CUIDeviceBean row; table()->getRowDev(all.size(), row);)
            all << row;
        return all;
    }
    int count(int status) const
    {
        const QList<CUIDeviceBean> all = rows();
        return int(std::count_if(all.cbegin(), all.cend(), [status](const CUIDeviceBean& row) {
            return row.m_enUpgradeStatus == status;
        }));
    }
    /// Exports the report into the program's folder, and returns its lines without the titles, sorted.
    QStringList exportsReport(const QString& file) const
    {
        chooseFile(m_program.folder.path() + file, [this] { click(page(), "Export Upgrade Report"); });
        QStringList lines = QString(m_program.folder.read(file + ".csv")).trimmed().split('\n').mid(1);
        lines.sort();
        return lines;
    }

    QStringList said; ///< by the message boxes

private:
    const RunningProgram& m_program;
};
