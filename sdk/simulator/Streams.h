#pragma once

/// Ends the live streams of a login, or all of them, and returns when no picture callback runs any more.
/// Called without the site's lock.
void endStreams(void* login = nullptr);
