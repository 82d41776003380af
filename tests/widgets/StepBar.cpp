/*
 * Sets up a CustomStep bar without showing it and reads each step's look from the "state" property
 * of its caption label. Steps are counted from zero both in setCurrentStep() and in the click
 * signal, while the captions count from one. Hovering and clicking go to the QPushButton inside a
 * step.
 */
#include "widgets/CustomStep.h"
#include "widgets/CustomStepBtn.h"

#include <QLabel>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>

class StepBar : public QObject
{
    Q_OBJECT

    static QStringList looks(const CustomStep& bar)
    {
        QStringList result;
        for (CustomStepBtn* step : bar.stepBtnList())
            result << step->findChild<QLabel*>("oStepCaption")->property("state").toString();
        return result;
    }

    static void hover(CustomStepBtn* step, QEvent::Type type)
    {
        // sendEvent() delivers before it returns, so looks() can be read straight afterwards
        // without an event loop.
        QEvent event(type);
        QApplication::sendEvent(step->findChild<QPushButton*>(), &event);
    }

private slots:
    void showsHowFarTheWizardIs()
    {
        CustomStep bar;
        bar.setStepCount(3);
        bar.setCurrentStep(1);
        QCOMPARE(looks(bar), (QStringList{"done", "current", "normal"}));
        bar.setCurrentStep(0);
        QCOMPARE(looks(bar), (QStringList{"current", "normal", "normal"}));
        // With three steps the last index is 2, so 3 marks no step as current and none as done
        // either.
        bar.setCurrentStep(3);
        QCOMPARE(looks(bar), (QStringList{"normal", "normal", "normal"}));
        QCOMPARE(bar.stepBtnList()[2]->findChild<QLabel*>("oStepCaption")->text(), QString("Step 3"));
    }

    void hoveringKeepsDoneAndCurrent()
    {
        CustomStep bar;
        bar.setStepCount(3);
        bar.setCurrentStep(1);
        for (CustomStepBtn* step : bar.stepBtnList())
            hover(step, QEvent::Enter);
        // Only the normal third step borrows the "current" look under the mouse, and Leave gives
        // it back.
        QCOMPARE(looks(bar), (QStringList{"done", "current", "current"}));
        for (CustomStepBtn* step : bar.stepBtnList())
            hover(step, QEvent::Leave);
        QCOMPARE(looks(bar), (QStringList{"done", "current", "normal"}));
    }

    void reportsClicks()
    {
        CustomStep bar;
        bar.setStepCount(2);
        QSignalSpy spy(&bar, &CustomStep::sigBtnClicked);
        bar.stepBtnList()[1]->findChild<QPushButton*>()->click();
        QCOMPARE(spy, (QList<QVariantList>{{1}}));
    }
};

QTEST_MAIN(StepBar)
#include "StepBar.moc"
