#pragma once

#include "ProgramFolder.h"

/// The device and project stores of a fresh program folder, as the program finds them after its start.
class OpenStore
{
public:
    OpenStore();
    ~OpenStore();

    /// What a new start of the program would do. Returns the result of the start-up check.
    int restart();
    /// Lets go of the file, so that a test can put another in its place.
    void close();

    ProgramFolder folder;
    QString databasePath() const { return folder.path() + "vttv3.db"; }
};
