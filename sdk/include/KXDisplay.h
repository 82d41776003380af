#pragma once

/* Display library: shows the decoded pictures of live streams in windows. Every call returns 1 for success.
 */

#include <stdint.h>

/* One area of the device's on-screen display. Places and sizes are in 1/10000 of the picture. */
typedef struct tagOverlayTextS {
    const char* text; /* UTF-8, one line for each content */
    int32_t x;        /* the top left corner; the text stays inside the picture */
    int32_t y;
    int32_t height; /* of a letter */
    int32_t margin; /* letters that stay free at the left and right edge */
    uint32_t color; /* 0xRRGGBB */
    int32_t effect; /* 0 on a ground, 1 with an outline, 2 outline only, 3 plain */
    int32_t rightAligned;
} tagOverlayTextS;

/* One decoded picture. The device SDK sends it with width and height exchanged. */
typedef struct tagCodeDisplayDataS {
    const uint32_t* pixels; /* 0xRRGGBB, row by row; valid during the call */
    const tagOverlayTextS*
        texts;      /* part of the picture, drawn at the size on screen; valid during the call */
    int64_t number; /* counts the pictures of a stream */
    int32_t textCount;
    uint8_t reserved[20];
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
