#pragma once

#include <QComboBox>

/// The combo box of most forms: its list is a plain frameless popup that the style sheet draws.
class CustomBaseComboBox : public QComboBox
{
    Q_OBJECT

public:
    explicit CustomBaseComboBox(QWidget* parent = nullptr);

    void showPopup() override;

    /// Lets the style sheet draw the list of any combo box: no frame, no shadow, no platform look.
    static void makePopupPlain(QComboBox* combo);

signals:
    /// The list opens.
    void sigComboBoxClicked();
};
