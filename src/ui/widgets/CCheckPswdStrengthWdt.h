#pragma once

#include <QWidget>

class QLabel;
class QPushButton;

/// Three bars that light up while a new password is typed.
class CCheckPswdStrengthWdt : public QWidget
{
    Q_OBJECT

public:
    explicit CCheckPswdStrengthWdt(QWidget* parent = nullptr);

    void retranslateUi();
    /// Bits of the character classes: 1 digits, 2 letters, 4 anything else. Up to eight characters count
    /// as one class, whatever they are.
    static int getStrengthClasses(const QString& text);

    int m_nLevel = 3; ///< 0 weak, 1 medium, 2 strong, 3 nothing typed

public slots:
    void slotChangeStrength(const QString& text);

protected:
    /// The bars only show: clicks do not reach them.
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QPushButton* m_bars[3];
    QLabel* m_labels[3];
};
