/*
 * Checks the password dialog's input rules and how it judges the e-mail address for resetting a
 * password. Each test stores an address in the simulated device or makes reading it fail, hands
 * the device to a new dialog through fill, sets the fields and looks at the messages and return
 * values. The stored address has to be in place before fill, since the dialog compares the field
 * with what the device holds.
 */
#include "basicsettings/CBasicPswdDlg.h"
#include "basicsettings/CMdfPswdWgt.h"
#include "support/EngineRun.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"

#include "SiteControl.h"

#include <QLineEdit>
#include <QPushButton>
#include <QtTest>

class DevicePassword : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        SiteControl::reset();
        m_dev = EngineRun::loggedIn("192.168.61.11");
        setStoredEmail("service@site.example");
    }

    // An empty message column stands for input that is accepted. Letter case counts in the user
    // name and in the repetition, while an empty new password passes as long as its repetition is
    // empty too.
    void checksTheInput_data()
    {
        QTest::addColumn<QStringList>("input"); // user name, old password, new password, its repetition
        QTest::addColumn<QString>("message");
        const QString wrongLogin = "Message: Note: Incorrect username or password.";
        QTest::newRow("right") << QStringList{"admin", "870293", "Gate#2031", "Gate#2031"} << QString();
        QTest::newRow("empty new password") << QStringList{"admin", "870293", "", ""} << QString();
        QTest::newRow("user name in other letters")
            << QStringList{"Admin", "870293", "Gate#2031", "Gate#2031"} << wrongLogin;
        QTest::newRow("old password") << QStringList{"admin", "", "Gate#2031", "Gate#2031"} << wrongLogin;
        QTest::newRow("repetition") << QStringList{"admin", "870293", "Gate#2031", "gate#2031"}
                                    << "Message: Note: The entered passwords do not match. Please try again.";
    }
    void checksTheInput()
    {
        QFETCH(QStringList, input);
        QFETCH(QString, message);
        WarningGuard guard;
        CBasicPswdDlg dialog;
        fill(dialog);
        const char* const fields[] = {"oUserNameEdt", "oOldPswdEdt", "oNewPswdEdt", "oCfmPswdEdt"};
        // The columns of input follow the order of fields: input[2], for example, goes to
        // oNewPswdEdt.
        for (int i = 0; i < input.size(); ++i)
            type(dialog, fields[i], input[i]);
        dialog.show();
        // Joining an empty list gives an empty string, so accepted rows compare equal to their
        // empty message.
        QCOMPARE(messagesDuring([&] { dialog.findChild<QPushButton*>("oOkBtn")->click(); }).join('|'),
                 message);
        QCOMPARE(dialog.isVisible(), !message.isEmpty());
        QCOMPARE(dialog.result() == QDialog::Accepted, message.isEmpty());
        // The getters return what was entered even after a refusal. The repetition has no part in
        // this, hence the first three entries.
        QCOMPARE((QStringList{dialog.getUserName(), dialog.getOldPassword(), dialog.getNewPassword()}),
                 input.mid(0, 3));
    }

    // A null text and an empty one differ here: null leaves the field alone, "" clears it. With an
    // address stored, the first gives SameEmail and the second InvalidEmail.
    void tellsANewEmailFromAnOldOne_data()
    {
        QTest::addColumn<QString>("stored");
        QTest::addColumn<QString>("typed"); // null: untouched
        QTest::addColumn<int>("result");
        const QString stored = "service@site.example";
        const QString longer = QString(50, 'a') + "@site.example";
        QTest::newRow("none") << "" << QString() << int(CMdfPswdWgt::NoEmail);
        QTest::newRow("untouched") << stored << QString() << int(CMdfPswdWgt::SameEmail);
        // The address is built with 63 characters. The field may show less of it than the device
        // holds, and that must not be taken for a new address.
        QTest::newRow("untouched, longer than the field")
            << longer << QString() << int(CMdfPswdWgt::SameEmail);
        QTest::newRow("new") << stored << "a.b+c@night-shift.site.example" << int(CMdfPswdWgt::NewEmail);
        QTest::newRow("cleared") << stored << "" << int(CMdfPswdWgt::InvalidEmail);
        QTest::newRow("no dot behind the at sign") << stored << "a@site" << int(CMdfPswdWgt::InvalidEmail);
        QTest::newRow("hyphen first") << stored << "-a@site.example" << int(CMdfPswdWgt::InvalidEmail);
    }
    void tellsANewEmailFromAnOldOne()
    {
        QFETCH(QString, stored);
        QFETCH(QString, typed);
        QFETCH(int, result);
        setStoredEmail(stored.toLatin1());
        CBasicPswdDlg dialog;
        fill(dialog);
        if (!typed.isNull())
            type(dialog, "oMessageEdt", typed);
        int found = -1;
        const QStringList messages = messagesDuring([&] { found = dialog.checkEmail(); });
        QCOMPARE(found, result);
        // Among the four results only InvalidEmail comes with a message; the others are silent.
        QCOMPARE(messages.join('|'),
                 result == CMdfPswdWgt::InvalidEmail ? "Message: Invalid format of verification info." : "");
    }

    void worksForDevicesWithoutEmail()
    {
        // Limited to one command, so that other settings read through KAVRIX_GetDevConfig still
        // arrive. A device that refuses this one counts as having no address, not as an error.
        SiteControl::inject(Fault("KAVRIX_GetDevConfig").command(KAVRIX_GET_RESET_PWD_EMAIL).failsWith(4));
        CBasicPswdDlg dialog;
        fill(dialog);
        QCOMPARE(dialog.getEmail(), QString());
        QCOMPARE(dialog.checkEmail(), int(CMdfPswdWgt::NoEmail));
    }

private:
    void fill(CBasicPswdDlg& dialog)
    {
        QList<CUIDeviceBean> devices{m_dev};
        dialog.setDevList(devices);
    }

    // setText emits textChanged but not textEdited, so a dialog that listened to textEdited would
    // not notice this input.
    static void type(CBasicPswdDlg& dialog, const char* field, const QString& text)
    {
        dialog.findChild<QLineEdit*>(field)->setText(text);
    }

    // Writes straight into the simulated device that init logs in to, without a login of its own.
    // qstrncpy cuts an address that is too long and keeps the terminating zero.
    static void setStoredEmail(const QByteArray& address)
    {
        KAVRIX_RESET_PWD_EMAIL_S email{};
        qstrncpy(email.address, address, sizeof email.address);
        SiteControl::device("192.168.61.11").setRecord(KAVRIX_GET_RESET_PWD_EMAIL, 0, email);
    }

    ProgramFolder m_folder;
    CUIDeviceBean m_dev;
};

QTEST_MAIN(DevicePassword)
#include "DevicePassword.moc"
