#pragma once

#include <QLineEdit>

class CPswdBtn;
class QLabel;
class QTimer;

/// The single-line edit of most forms. An input kind decides what can be typed, how it is shown and which
/// rule the tooltip tells.
class CVTLineEdit : public QLineEdit
{
    Q_OBJECT

public:
    enum InputKind {
        Number = 0, ///< through setNumRange(): clamped when editing ends
        Name = 1,
        NoSpecialCharacters = 2,
        UserName = 3,
        Password = 4,
        RecorderPassword = 5,
        ReadablePassword = 6,
        PlainText = 7,
        Identifier = 8, ///< begins with a letter
        AnyText = 9,
        ShortIdentifier = 10,
        FreeText = 11,
        AnyText12 = 12,
        RestrictedPassword = 13,
        NewPassword = 14,
        DigitsAndHyphen = 15, ///< clamped like a number
        StrictNumber = 16,    ///< a number that is also clamped when the focus leaves
    };

    explicit CVTLineEdit(QWidget* parent = nullptr);

    /// Chooses the input kind. For a kind that doesn't restrict characters, the restriction of an earlier
    /// call stays.
    void setInputType(int kind, int maxLength, int minLength);
    /// A number from min to max; the label, if any, shows the range too.
    void setNumRange(qint64 max, qint64 min, int kind = Number, QLabel* label = nullptr);
    /// An eye inside the edit makes the password readable while it is held down.
    void setPwdEyeEnabled(bool enabled);

public slots:
    void onEditEnd();
    void slotShowPassword(bool show);
    void slotTimerOut();
    void onCheckInputNum();

signals:
    void sigFocusInOut(bool in);

protected:
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    bool isNumber() const;
    QString inputRule(int maxLength, int minLength) const;
    QString inputTip(int maxLength, int minLength) const;

    int m_kind = Name;
    qint64 m_max = 0;
    qint64 m_min = 0;
    bool m_focused = false;
    bool m_passwordShown = false;
    CPswdBtn* m_eye = nullptr;
    QTimer* m_eyeTimer;
};
