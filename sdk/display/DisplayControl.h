#pragma once

/// For tests: how many users have called KXDisplay_Init() and not yet KXDisplay_CleanUp().
int displayUsers();
