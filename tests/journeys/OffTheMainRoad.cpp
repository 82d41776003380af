#include "support/Files.h"
#include "support/ListJourney.h"
#include "video/CLivePreviewDlg.h"
#include "widgets/IpWidget.h"

#include <QRadioButton>

static const char* const Site = R"({"devices": [
    {"address": "10.64.0.1", "dhcpAddress": "10.64.9.1"}, {"address": "10.64.0.2"},
    {"address": "10.64.0.3", "password": "Other#2024"},
    {"address": "10.64.0.6", "type": 6, "profile": "door"}, {"address": "10.64.0.7", "type": 101, "profile": "recorder"},
    {"address": "10.64.0.9", "port": 8080, "type": 861, "profile": "platform",
     "platform": {"webPort": 8443, "devices": [{"address": "10.64.0.1"}]}}]})";

/// What the device list refuses, and its rarer operations.
class OffTheMainRoad : public ListJourney
{
    Q_OBJECT

private slots:
    void init() { begin(Site, 6); }
    void cleanup() { end(); }

    void refusesWhatItCannotDo()
    {
        QList<CUIDeviceBean> upgrading{m_user->device("10.64.0.2")};
        upgrading[0].m_enUpgradeStatus = OPERATE_STATUS_UPGRADING;
        m_user->page()->slotSyncDevUpgradeStatus(upgrading);
        const struct {
            QStringList devices;
            const char* button;
            const char* message;
        } cases[] = {
            {{}, "Restart", "Please select devices."},
            {{"10.64.0.1", "10.64.0.6"}, "Restart", "Unsupported device type."},
            {{"10.64.0.9"}, "Change Password", "Unsupported device type."},
            {{"10.64.0.9"}, "Modify Network Parameters", "Unsupported device type."},
            {{"10.64.0.1", "10.64.0.7"}, "Maintenance", "Please select devices of the same type."},
            {{"10.64.0.1", "10.64.0.2"}, "Delete", "Please do not operate the device that is upgrading."},
        };
        const int logins = SiteControl::calls("KAVRIX_Login_V30");
        for (const auto& refusal : cases) {
            m_user->checkOnly([&](const QString& address) { return refusal.devices.contains(address); });
            QCOMPARE(messagesDuring([&] { m_user->press(refusal.button); }),
                     QStringList(QString("Message: ") + refusal.message));
        }
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), logins);
        QCOMPARE(m_user->devices().size(), 6);
    }

    void showsAPlatformWithoutImportingItAgain()
    {
        const CUIDeviceBean platform = m_user->device("10.64.0.9");
        QCOMPARE(platform.m_enOperateStatus, qint64(OPERATE_STATUS_LOGIN_SUCCEED));
        const int requests = SiteControl::device("10.64.0.9", 8080).calls("HTTP");
        auto* table = child<QTableView>(m_program->find<CBasicMainWgt>(), "oTableView");
        table->setCurrentIndex(table->model()->index(5, CBasicTableModel::IpColumn));
        bool shown = false;
        answerDuring(
            [&] {
                m_user->page()->onDetails();
                QTRY_VERIFY_WITH_TIMEOUT(shown && m_user->isFree(), 30000);
            },
            [&](QWidget* dialog) { shown = dialog->close(); });
        QCOMPARE(SiteControl::device("10.64.0.9", 8080).calls("HTTP"), requests);
    }

    void opensOnePreviewAndLeavesThePageUncovered()
    {
        QTRY_COMPARE_WITH_TIMEOUT(SiteControl::openSessions(), 0, 30000);
        const int logins = SiteControl::calls("KAVRIX_Login_V30");
        auto* table = child<QTableView>(m_user->page(), "oTableView");
        table->setCurrentIndex(table->model()->index(0, CBasicTableModel::IpColumn));
        bool played = false;
        answerDuring(
            [&] {
                m_user->page()->slotPreviewBtnClicked();
                QVERIFY(m_user->isFree());
                m_user->page()->slotPreviewBtnClicked();
                QTRY_VERIFY_WITH_TIMEOUT(played && SiteControl::openSessions() == 0, 30000);
            },
            [&](QWidget* dialog) {
                played |= qobject_cast<CLivePreviewDlg*>(dialog) != nullptr;
                dialog->close();
            });
        QCOMPARE(SiteControl::calls("KAVRIX_Login_V30"), logins + 1);
    }

    void leavesRecoveryAddressesAloneThatNobodyTouched()
    {
        for (const char* number : {"1", "2"}) {
            KAVRIX_RESET_PWD_EMAIL_S email{};
            qstrcpy(email.address, QByteArray("owner") + number + "@site.example");
            SiteControl::device(QString("10.64.0.") + number)
                .setRecord(KAVRIX_GET_RESET_PWD_EMAIL, -1, email);
        }
        m_user->checkOnly([](const QString& address) { return address <= "10.64.0.2"; });
        const auto answer = [](QWidget* dialog) {
            Installer::fill(dialog, {{"oUserNameEdt", "admin"},
                                     {"oOldPswdEdt", "870293"},
                                     {"oNewPswdEdt", "Site#2024"},
                                     {"oCfmPswdEdt", "Site#2024"}});
            click(dialog, "OK");
        };
        QVERIFY(m_user->operate("Change Password", answer, [] {
            return SiteControl::device("10.64.0.1").password() == "Site#2024" &&
                   SiteControl::device("10.64.0.2").password() == "Site#2024";
        }));
        QCOMPARE(SiteControl::calls("KAVRIX_SetDevConfig", KAVRIX_SET_RESET_PWD_EMAIL), 0);
    }

    void showsTheResultOfADhcpChange()
    {
        const DeviceControl camera = SiteControl::device("10.64.0.1");
        m_user->check("10.64.0.1");
        const auto isDone = [&] {
            return m_user->device("10.64.0.1").m_enOperateStatus == OPERATE_STATUS_MODIFY_SUCCEED;
        };
        bool sent = false;
        const auto answer = [&](QWidget* dialog) {
            if (!sent) {
                child<QRadioButton>(dialog, "oDHCPBtn")->click();
                sent = true;
                click(dialog, "OK");
            } else if (!click(dialog, "Yes") && isDone()) {
                click(dialog, "Cancel");
            }
        };
        QVERIFY(m_user->operate("Modify Network Parameters", answer, isDone));
        QTRY_COMPARE(camera.address(), "10.64.9.1");
    }

    void importsAnAddressFile()
    {
        const auto line = [&](const char* from, const char* to, const char* password) {
            const CUIDeviceBean dev = m_user->device(from);
            return QStringList{from, dev.m_strSerialNum, dev.m_strMac,  "1",     "80",
                               to,   "255.255.0.0",      "10.64.0.254", "admin", password}
                       .join(',')
                       .toUtf8() +
                   '\n';
        };
        const QString path = m_program->folder.path() + "addresses.csv";
        // The first camera has no line, the second asks for an address in use, the third brings its password.
        writeFile(path, "a,b,c,d,e,f,g,h,i,j\n" + line("10.64.0.2", "10.64.0.7", "870293") +
                            line("10.64.0.3", "10.64.5.3", "Other#2024"));
        m_user->checkOnly([](const QString& address) { return address <= "10.64.0.3"; });
        bool sent = false;
        answerDuring([&] { m_user->page()->slotImportMdfIP(); },
                     [&](QWidget* dialog) {
                         if (!std::exchange(sent, true))
                             QMetaObject::invokeMethod(dialog, "sigUpdateDevList", Q_ARG(QString, path),
                                                       Q_ARG(bool, false));
                         else if (m_user->device("10.64.5.3").m_lDevId >= 0)
                             dialog->close();
                     });
        QCOMPARE(m_user->device("10.64.0.1").m_enOperateStatus, qint64(OPERATE_STATUS_MODIFY_FAILED));
        QCOMPARE(m_user->device("10.64.0.2").m_enOperateStatus, qint64(OPERATE_STATUS_MODIFY_IP_CONFLICT));
        QCOMPARE(m_user->device("10.64.5.3").m_enOperateStatus, qint64(OPERATE_STATUS_MODIFY_SUCCEED));
        QCOMPARE(m_user->device("10.64.5.3").m_strPassword, "Other#2024");
        QTRY_VERIFY(bool(SiteControl::device("10.64.5.3")));
    }
};

QTEST_MAIN(OffTheMainRoad)
#include "OffTheMainRoad.moc"
