#pragma once

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

int32_t KAVRIX_SetLogPath(const char* folder);
int32_t KAVRIX_Init(void);
int32_t KAVRIX_Cleanup(void);
int32_t KAVRIX_GetLastError(void);

#ifdef __cplusplus
}
#endif
