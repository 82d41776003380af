#pragma once

class QWidget;

// The cards of the gallery, in the order of the page.

QWidget* buttonsCard();
QWidget* fieldsCard();
QWidget* tableCard();
QWidget* stepsCard();
QWidget* menuCard();
QWidget* choicesCard();

/// Dialogs side by side, as they look over a page.
QWidget* messageBoxes();
