#pragma once

// What answers HTTP in place of devices' web servers, the platform and the maker's cloud. The cloud also
// speaks HTTPS. Each handshake is a call named "TLS" with the host as its path: a fault that makes it fail
// has the cloud show a certificate that nobody trusts.

/// Called by KAVRIX_Init() and KAVRIX_Cleanup(); both may come more than once, the latter also after main().
void startHttpPeers();
void stopHttpPeers();
