#pragma once

#include "configure/SceneSchedule.h"

#include <QLineEdit>

class CCustomTimeEdt;
class QCheckBox;
class QLabel;
class QRadioButton;

// The small cells of the table of scenes.

/// A centred check box.
class CCustomQCheckBox : public QWidget
{
    Q_OBJECT

public:
    CCustomQCheckBox();

    QCheckBox* const box;

signals:
    void pressed(); ///< beside the box
    void sigStateChanged(int state);
    void sigClicked(bool checked);

protected:
    void mousePressEvent(QMouseEvent* event) override;
};

/// A text that reports presses.
class CCustomLabel : public QWidget
{
    Q_OBJECT

public:
    explicit CCustomLabel(const QString& text);

signals:
    void pressed();

protected:
    void mousePressEvent(QMouseEvent* event) override;
};

/// A start and an end time.
class CTimeEditPack : public QWidget
{
    Q_OBJECT

public:
    CTimeEditPack();

    CCustomTimeEdt* const start;
    CCustomTimeEdt* const end;
};

/// A number from 0 to a limit of at most three digits. Left empty, it becomes 0.
class CCustomLineEdt : public QLineEdit
{
    Q_OBJECT

public:
    CCustomLineEdt(int max, QWidget* parent);

public slots:
    void onEditEnd();

protected:
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
};

/// Two such numbers around a "~". Whether they are in order is the owner's concern.
class CCustomRangeEdit : public QWidget
{
    Q_OBJECT

public:
    explicit CCustomRangeEdit(int max);

    SceneSchedule::Range range() const;
    void setRange(SceneSchedule::Range range);

private:
    CCustomLineEdt* m_first;
    CCustomLineEdt* m_second;
};

/// The radio button that puts the scene of a row in use.
class CCustomButton : public QWidget
{
    Q_OBJECT

public:
    explicit CCustomButton(int index);

    QRadioButton* const button;

signals:
    void sigBtnClicked(int index);
};
