/*
 * Builds a card with a live two-step wizard header.
 */
#include "Card.h"
#include "Cards.h"

#include "widgets/CustomStep.h"
#include "widgets/CustomStepBtn.h"

QWidget* stepsCard()
{
    auto* card = new Card("Steps");
    auto* steps = new CustomStep;
    // Comes first, as the step buttons are reached by index below.
    steps->setStepCount(2);
    steps->stepBtnList()[0]->setTitle("Select Mode & Solution");
    steps->stepBtnList()[0]->setImages(":/images/wizard_step_1_active.png",
                                       ":/images/wizard_step_1_active.png",
                                       ":/images/wizard_step_complete.png");
    steps->stepBtnList()[1]->setTitle("Device Upgrade");
    steps->stepBtnList()[1]->setImages(":/images/wizard_step_2_normal.png",
                                       ":/images/wizard_step_2_active.png",
                                       ":/images/wizard_step_complete.png");
    // Chosen last, when both steps have their titles and pictures.
    steps->setCurrentStep(1);
    card->grid()->addWidget(steps, 0, 0);
    return card;
}
