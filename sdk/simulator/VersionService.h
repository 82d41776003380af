#pragma once

#include "HttpServer.h"

/// Answers for the maker's cloud: which firmware is the latest, and the packages themselves. The site file's
/// "latestVersions" says so by model. Called with the site locked.
HttpReply answerVersionService(const HttpRequest& request);
