#pragma once

#include "devicetable/CBasicTableModel.h"
#include "projects/ProjectComboBox.h"
#include "store/CProManager.h"
#include "support/ModalAnswers.h"
#include "support/RunningProgram.h"
#include "widgets/IpWidget.h"
#include "widgets/WaitWidget.h"

#include <QAction>
#include <QLineEdit>
#include <QTableView>

/// Works with the device list of the running program: through its buttons, menus and dialogs.
class Installer
{
public:
    explicit Installer(const RunningProgram& program) : m_program(program) {}

    CBasicMainWgt* page() const { return m_program.find<CBasicMainWgt>(); }
    QMap<qint64, CUIDeviceBean> devices() const { return page()->getDevMap(); }
    CUIDeviceBean device(const QString& address) const
    {
        for (const CUIDeviceBean& dev : devices()) {
            if (dev.m_strIp == address)
                return dev;
        }
        return {};
    }
    /// What the table shows of each device, by its address.
    QMap<QString, QString> column(int column) const
    {
        QMap<QString, QString> texts;
        const QAbstractItemModel* rows = table()->model();
        for (int row = 0; row < rows->rowCount(); ++row)
            texts.insert(
                rows->index(row, CBasicTableModel::IpColumn).data(CVTTableModel::CellTextRole).toString(),
                rows->index(row, column).data(CVTTableModel::CellTextRole).toString());
        return texts;
    }

    /// Waits until so many devices are listed and none is still to be logged in.
    bool seesDevices(int count) const
    {
        return QTest::qWaitFor(
            [&] {
                const auto listed = devices();
                return listed.size() == count &&
                       std::none_of(listed.cbegin(), listed.cend(), [](const CUIDeviceBean& dev) {
                           return dev.m_nLoginState == LOGIN_STATE_NEW;
                       });
            },
            60000);
    }
    void checkNone() const
    {
        checkOnly([](const QString&) { return false; });
    }
    void checkAll() const
    {
        checkOnly([](const QString&) { return true; });
    }
    void check(const QString& address) const
    {
        checkOnly([&](const QString& candidate) { return candidate == address; });
    }
    /// The rows whose address passes.
    template <class Test>
    void checkOnly(Test isWanted) const
    {
        auto* model = static_cast<CVTTableModel*>(table()->model());
        QList<int> rows;
        for (int row = 0; row < model->rowCount(); ++row) {
            if (isWanted(model->device(row)->m_strIp))
                rows.append(row);
        }
        model->checkOnly(rows);
    }

    /// Presses a button of the window, or chooses an entry of its menus.
    void press(const QString& text) const
    {
        for (QPushButton* button : m_program.window()->findChildren<QPushButton*>()) {
            if (button->isVisible() && button->text() == text)
                return button->click();
        }
        for (QAction* action : m_program.window()->findChildren<QAction*>()) {
            if (action->text().startsWith(text))
                return action->trigger();
        }
        qFatal("The window offers no %s", qPrintable(text));
    }
    /// The same, and answers every dialog until the condition holds and the page is free again.
    template <class Answer, class Condition>
    bool operate(const QString& text, Answer answer, Condition isDone) const
    {
        bool done = false;
        answerDuring(
            [&] {
                press(text);
                done = QTest::qWaitFor([&] { return isFree() && isDone(); }, 60000);
            },
            answer);
        return done;
    }
    bool isFree() const
    {
        return !page()->findChild<WaitWidget*>()->isVisible() && !QApplication::activeModalWidget();
    }

    /// Gives the checked devices, which have the factory's password, a new one.
    template <class Condition>
    bool changePassword(const QString& password, Condition isDone) const
    {
        const auto answer = [&](QWidget* dialog) {
            fill(dialog, {{"oUserNameEdt", "admin"},
                          {"oOldPswdEdt", "870293"},
                          {"oNewPswdEdt", password},
                          {"oCfmPswdEdt", password}});
            click(dialog, "OK");
        };
        return operate("Change Password", answer, isDone);
    }
    /// Gives all devices consecutive addresses.
    bool changeAddresses(const QString& firstAddress) const
    {
        checkAll();
        const int count = devices().size();
        const QSignalSpy results(page(), &CBasicMainWgt::sigModifyIPResult);
        bool sent = false;
        const auto answer = [&](QWidget* dialog) {
            auto* first = dialog->findChild<IpWidget*>("oIpStartWgt");
            if (!first) {
                click(dialog, "Yes"); // whether to risk the connection
            } else if (!sent) {
                first->setText(firstAddress);
                sent = click(dialog, "OK");
            } else if (results.size() == count) {
                click(dialog, "Cancel");
            }
        };
        return operate("Modify Network Parameters", answer, [&] { return results.size() == count; });
    }
    /// Logs into the listed devices again. True when all of them have let the program in.
    bool refresh() const
    {
        const auto isLoggedIn = [](const CUIDeviceBean& dev) {
            return dev.m_enOperateStatus == OPERATE_STATUS_LOGIN_SUCCEED;
        };
        return operate(
            "Refresh", [](QWidget*) {},
            [&] {
                const auto listed = devices();
                return std::all_of(listed.cbegin(), listed.cend(), isLoggedIn);
            });
    }

    /// Saves the checked devices, or all, into a new project.
    bool save(const QString& project) const
    {
        const int count = page()->prepareSaveDevList();
        return operate(
            "Save Device",
            [&](QWidget* dialog) {
                auto* name = dialog->findChild<QLineEdit*>("oProName");
                if (name)
                    name->setText(project);
                click(dialog, name ? "OK" : "Add Project");
            },
            [&] { return storedIn(project).size() == count; });
    }
    void openProject(const QString& project) const
    {
        auto* menu = m_program.find<ProjectComboBox>("comboProject");
        menu->setCurrentIndex(menu->findText(project));
    }
    /// By their ids.
    static QMap<qint64, CUIDeviceBean> storedIn(const QString& project)
    {
        std::list<CProjectBean> projects;
        CProManager::instance()->QueryProElement(&projects);
        std::list<CUIDeviceBean> stored;
        CDevManager::instance()->QueryElement(stored);
        QMap<qint64, CUIDeviceBean> members;
        for (const CProjectBean& candidate : projects) {
            for (const CUIDeviceBean& dev : stored) {
                if (candidate.m_strProName == project &&
                    dev.m_setProjectId.contains(ULONG(candidate.m_lProId)))
                    members.insert(dev.m_lDevId, dev);
            }
        }
        return members;
    }

    /// Types a path into a field of the maintenance dialog and presses the button beside it. False for other
    /// dialogs.
    static bool maintain(QWidget* dialog, const QString& field, const QString& path)
    {
        auto* edit = dialog->findChild<QLineEdit*>(field);
        if (!edit)
            return false;
        edit->setText(path);
        for (auto* button : dialog->findChildren<QPushButton*>()) {
            if (button->parentWidget() == edit->parentWidget() && button->y() == edit->y()) {
                button->click();
                break;
            }
        }
        return true;
    }
    /// Types into the fields of a dialog, named as in its form.
    static void fill(QWidget* dialog, const QMap<QString, QString>& input)
    {
        for (auto text = input.cbegin(); text != input.cend(); ++text)
            dialog->findChild<QLineEdit*>(text.key())->setText(text.value());
    }

private:
    QTableView* table() const { return child<QTableView>(page(), "oTableView"); }
    const RunningProgram& m_program;
};
