#pragma once

class QWidget;

// The cards of the gallery, in the order of the page.

QWidget* buttonsCard();
QWidget* fieldsCard();
QWidget* popupsCard();
QWidget* tableCard();
QWidget* statusCard();
QWidget* settingsCard();
QWidget* stepsCard();
QWidget* pagingCard();
QWidget* menuCard();
QWidget* choicesCard();
QWidget* toastsCard();
QWidget* waitCard();
QWidget* passwordStrengthCard();
QWidget* pickersCard();

/// Dialogs side by side, as they look over a page.
QWidget* messageBoxes();
QWidget* sidePagesDialog();
