#include "Streams.h"

void endStreams(void*)
{
}
