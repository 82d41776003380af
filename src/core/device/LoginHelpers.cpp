#include "LoginHelpers.h"
