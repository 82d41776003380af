/*
 * Lays out a row of step buttons between two stretches and derives the look of each from one
 * current number. setStepCount() has to run before setCurrentStep(), which only walks the steps
 * that exist. Clicks are passed on with the step's index; they don't change the current step here.
 */
#include "CustomStep.h"

#include "CustomStepBtn.h"

#include <QFrame>
#include <QHBoxLayout>

CustomStep::CustomStep(QWidget* parent) : QWidget(parent)
{
    auto* frame = new QFrame(this);
    frame->setObjectName("oStepFrame");
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(frame);

    m_row = new QHBoxLayout(frame);
    m_row->setContentsMargins(0, 18, 0, 15);
    m_row->setSpacing(16);
    m_row->addStretch();
}

void CustomStep::setStepCount(int count)
{
    for (int i = 0; i < count; ++i) {
        auto* step = new CustomStepBtn(this);
        step->setIndex(i);
        // The last step has no next one: of three steps, 0 and 1 show a line and 2 doesn't.
        step->setLineVisible(i < count - 1);
        connect(step, &CustomStepBtn::sigBtnClicked, this, &CustomStep::slotBtnClicked);
        m_row->addWidget(step);
        m_steps.append(step);
    }
    m_row->addStretch();
}

void CustomStep::setCurrentStep(int current)
{
    const bool known = current >= 0 && current < m_steps.size();
    for (int i = 0; i < m_steps.size(); ++i) {
        CustomStepBtn* step = m_steps[i];
        if (known) {
            step->setDone(i < current);
            step->setCurrent(i == current);
        }
        // With four steps and current 2, steps 0 and 1 are done, 2 is current and 3 is normal; -1
        // or 4 makes all normal.
        step->setState(!known || i > current ? CustomStepBtn::Normal
                       : i == current        ? CustomStepBtn::Current
                                             : CustomStepBtn::Done);
    }
}

void CustomStep::slotBtnClicked(int index)
{
    if (index < m_steps.size())
        emit sigBtnClicked(index);
}

#include "moc_CustomStep.cpp"
