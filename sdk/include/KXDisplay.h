#pragma once

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

int32_t KXDisplay_Init(void);
int32_t KXDisplay_CleanUp(void);

#ifdef __cplusplus
}
#endif
