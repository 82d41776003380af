#pragma once

#include <QWidget>

class CustomStepBtn;
class QHBoxLayout;

/// The numbered steps at the top of a wizard. The wizard says which step is current and what a click does.
class CustomStep : public QWidget
{
    Q_OBJECT

public:
    explicit CustomStep(QWidget* parent = nullptr);

    /// Creates the steps. To be called once.
    void setStepCount(int count);
    /// Steps before this one are done; without a step of that number all look normal.
    void setCurrentStep(int current);
    const QList<CustomStepBtn*>& stepBtnList() const { return m_steps; }

public slots:
    void slotBtnClicked(int index);

signals:
    void sigBtnClicked(int index);

private:
    QHBoxLayout* m_row;
    QList<CustomStepBtn*> m_steps;
};
