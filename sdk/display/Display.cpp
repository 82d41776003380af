/*
 * Checks and converts the raw arguments of the C interface and hands them to the one Screens
 * object. A count of users decides when the streams' windows are forgotten: the last clean-up
 * clears them.
 */
#include "DisplayControl.h"
#include "KXDisplay.h"
#include "Screens.h"

#include <atomic>

static std::atomic<int> users{0};

int displayUsers()
{
    return users;
}

int32_t KXDisplay_Init(void)
{
    ++users;
    return 1;
}

int32_t KXDisplay_CleanUp(void)
{
    if (users == 0)
        return 0;
    if (--users == 0)
        Screens::instance().clear();
    return 1;
}

int32_t KXDisplay_SetLogMsg(char* folder)
{
    return folder != nullptr;
}

int32_t KXDisplay_StartPlay(void* play, void* window)
{
    return Screens::instance().assign(play, WId(window));
}

int32_t KXDisplay_InputMedia(void* play, tagCodeDisplayDataS* picture)
{
    if (!picture || !picture->pixels || picture->width <= 0 || picture->height <= 0)
        return 0;
    const QImage image(reinterpret_cast<const uchar*>(picture->pixels), picture->width, picture->height,
                       picture->width * 4, QImage::Format_RGB32);
    OverlayTexts texts;
    for (int i = 0; picture->texts && i < picture->textCount; ++i)
        texts.append(OverlayText(picture->texts[i]));
    // The image above borrows the caller's pixels, so copy() takes memory of its own before the
    // call returns.
    Screens::instance().input(play, image.copy(), texts);
    return 1;
}
