#pragma once

/* Display library: shows the decoded pictures of live streams in windows. Every call returns 1 for success.
 */

#include <stdint.h>

/* One decoded picture. The device SDK sends it with width and height exchanged. */
typedef struct tagCodeDisplayDataS {
    const uint32_t* pixels; /* 0xRRGGBB, row by row; valid during the call */
    const char* caption;    /* UTF-8, shown over the picture; may be null */
    int64_t number;         /* counts the pictures of a stream */
    uint8_t reserved[24];
    int32_t width;
    int32_t height;
} tagCodeDisplayDataS;

#ifdef __cplusplus
static_assert(sizeof(tagCodeDisplayDataS) == 56, "pictures have another size");

extern "C" {
#endif

/* Every user of the library calls both once. */
int32_t KXDisplay_Init(void);
int32_t KXDisplay_CleanUp(void);
int32_t KXDisplay_SetLogMsg(char* folder);

/* Shows the stream's pictures in a window from now on, in place of any other stream's. */
int32_t KXDisplay_StartPlay(void* play, void* window);
/* Takes a copy and returns at once; may be called on any thread. */
int32_t KXDisplay_InputMedia(void* play, tagCodeDisplayDataS* picture);

#ifdef __cplusplus
}
#endif
