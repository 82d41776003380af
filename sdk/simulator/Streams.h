#pragma once

#include <memory>

class LiveStream;

// The live streams by handle. All of this is called without the site's lock.

void addStream(void* play, const std::shared_ptr<LiveStream>& stream);
/// Null for an unknown handle.
std::shared_ptr<LiveStream> findStream(void* play);
void forgetStream(void* play);

/// Ends the live streams of a login, or all of them, and returns when no picture callback runs any more.
/// They keep their handles: callers stop them afterwards all the same.
void endStreams(void* login = nullptr);
