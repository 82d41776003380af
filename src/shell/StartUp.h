#pragma once

#include <QtGlobal>

// The steps of a start that need no window. Tests that show the real main window take them, too.

/// Removes the empty lock file that a killed program can leave beside its settings. Qt takes it for a live
/// one and waits half a minute before it writes them.
void unlockSettings();
/// Chooses how large the program is drawn. To be called before the application object exists.
void chooseScaling();
/// Registers the types that queued signals carry, and the table models of each folder.
void registerTypes();
/// Installs the texts of the chosen language; English without a file for it.
void installTranslation();
