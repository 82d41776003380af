/*
 * Types into CVTLineEdit under its various kinds and limits and checks what is kept, then covers
 * the button embedded in a line edit and the search box that uses one. setInputType() chooses the
 * permitted characters and the length, while setNumRange() sets numeric bounds that are checked
 * after the focus has left the field. Both take the maximum before the minimum. Tests that depend
 * on focus show and activate their window first.
 */
#include "support/WarningGuard.h"
#include "widgets/CEmbedBtn.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/SearchEditBox.h"

#include <QLabel>
#include <QSignalSpy>
#include <QTest>
#include <QVBoxLayout>

class LineEdits : public QObject
{
    Q_OBJECT

private slots:
    void takesWhatItsKindAllows_data()
    {
        QTest::addColumn<int>("kind");
        QTest::addColumn<int>("max");
        QTest::addColumn<int>("min");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("taken");
        // Refused characters do not use up the length: the a and the hyphen are dropped, 1, 2 and
        // 3 fill the three places, and the 4 is one too many.
        QTest::newRow("number") << int(CVTLineEdit::Number) << 3 << 1 << "1a2-34"
                                << "123";
        // Spaces and slashes are allowed in a name. The first five characters already fill the
        // field, so nothing after them is taken.
        QTest::newRow("name") << int(CVTLineEdit::Name) << 5 << 1 << "a b/c!d"
                              << "a b/c";
        QTest::newRow("no special characters")
            << int(CVTLineEdit::NoSpecialCharacters) << 32 << 1 << "a/b\\c:d*e?f'g\"h<i>j|k%l&m^-]"
            << "abcdefghijklm^-]";
        QTest::newRow("user name") << int(CVTLineEdit::UserName) << 32 << 1 << "a:b c_-+.9,@"
                                   << "abc_-+.9";
        // The digit and the underscore are refused until a letter has been taken; after that the
        // hyphen is allowed, and the fourth character ends the input.
        QTest::newRow("identifier") << int(CVTLineEdit::Identifier) << 4 << 1 << "1_ab-cd"
                                    << "ab-c";
        // Unlike the identifier above, this kind may begin with a digit.
        QTest::newRow("short identifier") << int(CVTLineEdit::ShortIdentifier) << 32 << 1 << "1+_a-@"
                                          << "1_a-";
        QTest::newRow("restricted password") << int(CVTLineEdit::RestrictedPassword) << 32 << 1 << "a@-_+1"
                                             << "a@-_1";
        QTest::newRow("digits and hyphen") << int(CVTLineEdit::DigitsAndHyphen) << 4 << 1 << "-1a2 34"
                                           << "-123";
    }
    void takesWhatItsKindAllows()
    {
        QFETCH(int, kind);
        QFETCH(int, max);
        QFETCH(int, min);
        QFETCH(QString, typed);
        CVTLineEdit edit;
        edit.setInputType(kind, max, min);
        // Characters go in one by one, so each is judged against what has been kept so far.
        QTest::keyClicks(&edit, typed);
        QTEST(edit.text(), "taken");
    }

    void keepsTheRuleOfAnEarlierKind()
    {
        CVTLineEdit edit;
        edit.setInputType(CVTLineEdit::ShortIdentifier, 32, 1);
        // Name alone would allow the space. The rule of the earlier kind still filters the input,
        // while the length in the tool tip follows the new call.
        edit.setInputType(CVTLineEdit::Name, 64, 1);
        QCOMPARE(edit.toolTip(), QString("1~64 characters."));
        QTest::keyClicks(&edit, "a b");
        QCOMPARE(edit.text(), QString("ab"));
    }

    void hidesPasswords()
    {
        CVTLineEdit edit;
        edit.setInputType(CVTLineEdit::NewPassword, 32, 8);
        QCOMPARE(edit.echoMode(), QLineEdit::Password);
        QCOMPARE(edit.toolTip(), QString("8~32 characters."));
        QVERIFY(!edit.testAttribute(Qt::WA_InputMethodEnabled));
    }

    void clampsNumbers_data()
    {
        QTest::addColumn<int>("kind");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("left");
        QTest::newRow("too large") << int(CVTLineEdit::Number) << "70000"
                                   << "65535";
        QTest::newRow("too small") << int(CVTLineEdit::Number) << "0"
                                   << "1";
        QTest::newRow("inside") << int(CVTLineEdit::Number) << "80"
                                << "80";
        // Number accepts an empty field, whereas StrictNumber fills it with the minimum.
        QTest::newRow("empty stays empty") << int(CVTLineEdit::Number) << ""
                                           << "";
        QTest::newRow("empty becomes the minimum when strict") << int(CVTLineEdit::StrictNumber) << ""
                                                               << "1";
    }
    void clampsNumbers()
    {
        QFETCH(int, kind);
        QFETCH(QString, typed);
        QWidget window;
        auto* layout = new QVBoxLayout(&window);
        auto* edit = new CVTLineEdit;
        // Gives Tab somewhere to go, because the value is checked after the edit has lost the
        // focus.
        auto* other = new QLineEdit;
        layout->addWidget(edit);
        layout->addWidget(other);
        QLabel label;
        // The range is also written to the label handed in, in the same form as the tool tip.
        edit->setNumRange(65535, 1, kind, &label);
        QCOMPARE(edit->toolTip(), QString("[1 ~ 65535]"));
        QCOMPARE(label.text(), QString("[1 ~ 65535]"));
        window.show();
        QApplication::setActiveWindow(&window);
        edit->setFocus();
        QTest::keyClicks(edit, typed);
        QTest::keyClick(edit, Qt::Key_Tab);
        QVERIFY(other->hasFocus());
        QTEST(edit->text(), "left");
    }

    void showsThePasswordWhileTheEyeIsHeld()
    {
        WarningGuard guard;
        CVTLineEdit edit;
        edit.setInputType(CVTLineEdit::Password, 32, 0);
        edit.setPwdEyeEnabled(true);
        auto* eye = edit.findChild<QPushButton*>();
        // Attached before the edit gets the focus, so that the first focus-in is recorded too.
        QSignalSpy focus(&edit, &CVTLineEdit::sigFocusInOut);
        edit.show();
        QApplication::setActiveWindow(&edit);
        edit.setFocus();
        // Called directly instead of waiting for a timer: with no text to reveal, the eye must
        // stay hidden.
        edit.slotTimerOut();
        QVERIFY(!eye->isVisible());

        edit.setText("secret");
        // Leaves and enters the field again now that it has text; the eye then appears after a
        // delay, hence the wait below.
        edit.clearFocus();
        edit.setFocus();
        QTRY_VERIFY(eye->isVisible());
        QCOMPARE(focus, (QList<QVariantList>{{true}, {false}, {true}}));
        // The text is readable only between press and release; the release must bring the dots
        // back.
        QTest::mousePress(eye, Qt::LeftButton);
        QCOMPARE(edit.echoMode(), QLineEdit::Normal);
        QTest::mouseRelease(eye, Qt::LeftButton);
        QCOMPARE(edit.echoMode(), QLineEdit::Password);
    }

    void searchBoxTurnsItsMagnifierIntoAClearButton()
    {
        SearchEditBox box;
        box.show();
        auto* button = box.findChild<CEmbedBtn*>();
        QSignalSpy spy(&box, &SearchEditBox::sigTextChanged);
        QVERIFY(!button->isEnabled());
        QTest::keyClick(&box, 'a');
        QVERIFY(button->isEnabled());
        // With text in the box the button clears it. This sends a second signal with an empty text
        // and disables the button again.
        QTest::mouseClick(button, Qt::LeftButton);
        QVERIFY(!button->isEnabled());
        QCOMPARE(spy, (QList<QVariantList>{{"a"}, {""}}));
    }

    void embeddedButtonKeepsClearOfTextAndKeyboard()
    {
        QLineEdit edit;
        edit.resize(200, 30);
        auto* button = new CEmbedBtn(&edit);
        edit.show();
        QCOMPARE(button->parentWidget(), &edit);
        // The button sits flush with the right edge, and the text margin of the same width keeps
        // the text from running beneath it.
        QCOMPARE(button->geometry().right(), edit.rect().right());
        QCOMPARE(edit.textMargins().right(), button->width());
        // Neither Tab nor a click may take the focus from the edit to the button.
        QCOMPARE(button->focusPolicy(), Qt::NoFocus);
    }
};

QTEST_MAIN(LineEdits)
#include "LineEdits.moc"
