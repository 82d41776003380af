#include "KavrixSDK.h"

int32_t KAVRIX_SetLogPath(const char*) { return 1; }
int32_t KAVRIX_Init(void) { return 1; }
int32_t KAVRIX_Cleanup(void) { return 1; }
int32_t KAVRIX_GetLastError(void) { return 0; }
