#include "KXDisplay.h"

int32_t KXDisplay_Init(void) { return 1; }
int32_t KXDisplay_CleanUp(void) { return 1; }
