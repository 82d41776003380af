#pragma once

#include "configure/ListExport.h"

/// The address-change file: users fill in new addresses and import it again. Holds the passwords as they are.
ListExport addressFile();
