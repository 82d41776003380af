#pragma once

#include "HttpServer.h"

struct Device;

/// Answers for a video-management platform: its login on port 8088, its settings and devices on its own port.
/// Called with the site locked.
HttpReply answerPlatform(const Device& platform, const HttpRequest& request);
