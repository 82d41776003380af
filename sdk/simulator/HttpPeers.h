#pragma once

// What answers plain HTTP in place of devices' web servers, the platform and the maker's cloud.

/// Called by KAVRIX_Init() and KAVRIX_Cleanup(); both may come more than once, the latter also after main().
void startHttpPeers();
void stopHttpPeers();
