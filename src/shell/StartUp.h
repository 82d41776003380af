#pragma once

#include <QtGlobal>

// The steps of a start that need no window. Tests that show the real main window take them, too.

/// How large the program is drawn. Before the application object exists.
void chooseScaling();
/// What signals carry from thread to thread, and the tables of each room.
void registerTypes();
/// The texts of the chosen language; English without a file for it.
void installTranslation();
