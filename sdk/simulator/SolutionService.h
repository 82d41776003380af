#pragma once

#include "HttpServer.h"

/// True for the solution requests, a solution's files and the request for a package's address.
bool isSolutionRequest(const HttpRequest& request);
/// Answers them from the site file's "solutions", over TLS only. Called with the site locked.
HttpReply answerSolutionService(const HttpRequest& request);
