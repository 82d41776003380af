#include "HttpPeers.h"

void startHttpPeers()
{
}

void stopHttpPeers()
{
}
