#include "projects/ProjectComboBox.h"
#include "support/ModalAnswers.h"
#include "support/RunningProgram.h"
#include "widgets/CVTTableModel.h"
#include "widgets/IpWidget.h"
#include "widgets/WaitWidget.h"

#include <QLineEdit>
#include <QMenu>
#include <QTableView>

static const char* const Site =
    R"({"generate": [{"count": 8, "from": "10.64.0.1", "type": 1, "model": "IPC-R4",
    "name": "Camera %n"}]})";
static constexpr int DeviceCount = 8;

/// New devices of a site get their password and their addresses, and the program finds them again.
class Commissioning : public QObject
{
    Q_OBJECT

private slots:
    void handsOverASite()
    {
        RunningProgram program(Site);
        program.start();
        QVERIFY(allLoggedIn(program));
        answerDuring([&] { click(program.window(), "Save Device"); },
                     [](QWidget* dialog) {
                         auto* name = dialog->findChild<QLineEdit*>("oProName");
                         if (name)
                             name->setText("Riverside");
                         click(dialog, name ? "OK" : "Add Project");
                     });
        openProject(program);

        const auto answerPassword = [](QWidget* dialog) {
            const std::pair<const char*, const char*> input[] = {{"oUserNameEdt", "admin"},
                                                                 {"oOldPswdEdt", "870293"},
                                                                 {"oNewPswdEdt", "Site#2024"},
                                                                 {"oCfmPswdEdt", "Site#2024"}};
            for (const auto& [edit, text] : input)
                dialog->findChild<QLineEdit*>(edit)->setText(text);
            click(dialog, "OK");
        };
        operate(program, "Change Password", answerPassword, [] {
            return eachDevice("10.64.0.%1", [](auto dev) { return dev.password() == "Site#2024"; });
        });

        const QSignalSpy results(program.find<CBasicMainWgt>(), &CBasicMainWgt::sigModifyIPResult);
        bool sent = false;
        const auto answerAddresses = [&](QWidget* dialog) {
            auto* first = dialog->findChild<IpWidget*>("oIpStartWgt");
            if (!first) {
                click(dialog, "Yes"); // whether to risk the connection
            } else if (!sent) {
                first->setText("10.64.5.1");
                sent = click(dialog, "OK");
            } else if (results.size() == DeviceCount) {
                click(dialog, "Cancel");
            }
        };
        operate(program, "Modify Network Parameters", answerAddresses,
                [] { return eachDevice("10.64.5.%1", [](auto) { return true; }); });

        // The next day
        program.restart();
        openProject(program);
        for (const CUIDeviceBean& dev : program.find<CBasicMainWgt>()->getDevMap())
            QVERIFY2(dev.m_strIp.startsWith("10.64.5."), qPrintable(dev.m_strIp));
        const auto answerYes = [](QWidget* question) { click(question, "Yes"); };
        operate(program, "Restart", answerYes,
                [] { return eachDevice("10.64.5.%1", [](auto dev) { return dev.starts() == 2; }); });
    }

private:
    static bool allLoggedIn(const RunningProgram& program)
    {
        return QTest::qWaitFor(
            [&] {
                const auto devices = program.find<CBasicMainWgt>()->getDevMap();
                return devices.size() == DeviceCount &&
                       std::all_of(devices.cbegin(), devices.cend(), [](const CUIDeviceBean& dev) {
                           return dev.m_enOperateStatus == OPERATE_STATUS_LOGIN_SUCCEED;
                       });
            },
            30000);
    }
    static void openProject(const RunningProgram& program)
    {
        program.find<ProjectComboBox>("comboProject")->setCurrentIndex(1);
        click(program.window(), "Refresh");
        QVERIFY(allLoggedIn(program));
    }
    /// False also when there is none at such an address.
    template <class Test>
    static bool eachDevice(const QString& address, Test test)
    {
        for (int i = 1; i <= DeviceCount; ++i) {
            const DeviceControl device = SiteControl::device(address.arg(i));
            if (!device || !test(device))
                return false;
        }
        return true;
    }
    /// Starts the operation on all devices, from its button or the menu, and waits until it is over.
    template <class Answer, class Done>
    static void operate(const RunningProgram& program, const QString& name, Answer answer, Done isDone)
    {
        auto* rows = static_cast<CVTTableModel*>(
            child<QTableView>(program.find<CBasicMainWgt>(), "oTableView")->model());
        rows->clearChecked();
        rows->checkAll();
        const auto* overlay = program.find<CBasicMainWgt>()->findChild<WaitWidget*>();
        const auto isOver = [&] {
            return isDone() && !overlay->isVisible() && !QApplication::activeModalWidget();
        };
        const auto carryOut = [&] {
            if (!click(program.window(), name)) {
                for (QAction* action : program.window()->findChildren<QAction*>()) {
                    if (action->text() == name)
                        action->trigger();
                }
            }
            QVERIFY2(QTest::qWaitFor(isOver, 60000), qPrintable(name));
        };
        answerDuring(carryOut, answer);
    }
};

QTEST_MAIN(Commissioning)
#include "Commissioning.moc"
