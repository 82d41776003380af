#pragma once

#include "HttpServer.h"

struct Device;

constexpr int platformLoginPort = 8088;

/// Answers for a video-management platform: the login at that port, everything else at the device's own.
/// Called with the site locked.
HttpReply answerPlatform(const Device& platform, const HttpRequest& request);
