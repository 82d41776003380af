#pragma once

#include "CallCounts.h"

#include <QByteArray>

#include <functional>

/// Something that goes wrong on purpose: first which calls it meets, then what happens to them.
///
///     Fault("KAVRIX_GetDevConfig").of("192.168.61.11").command(162).next(2).failsWith(10)
///
/// A fault without device, command, channel or path meets all of them. Answers to a discovery are calls too,
/// named "KAVRIX_Discovery"; requests to HTTP peers are named "HTTP" and have their URL as path.
struct Fault {
    enum { Any = CallCounts::Any };

    explicit Fault(const char* name = "") : function(name) {}

    // Which calls
    Fault& of(const char* deviceAddress, int devicePort = 0);
    Fault& command(int code) { return wantedCommand = code, *this; }
    Fault& channel(int number) { return wantedChannel = number, *this; }
    /// A part of the LAPI path or of the URL.
    Fault& path(const char* part) { return wantedPath = part, *this; }
    /// Lets so many calls pass first.
    Fault& after(int calls) { return passing = calls, *this; }
    /// Ends after so many calls; otherwise the fault lasts until it is removed.
    Fault& next(int calls) { return remaining = calls, *this; }

    // What happens
    Fault& failsWith(int errorCode) { return code = errorCode, *this; }
    /// Blocks for the receive time-out, then fails with 114.
    Fault& timesOut() { return silent = true, *this; }
    Fault& takes(double seconds) { return takes(seconds, seconds); }
    Fault& takes(double shortest, double longest) { return delay = shortest, longestDelay = longest, *this; }
    /// The device is gone from then on; it comes back after so many seconds, or never.
    Fault& dropsDevice(double seconds = -1) { return drops = true, offline = seconds, *this; }
    /// Changes the record that the caller gets, such as a count or a text.
    Fault& alters(std::function<void(void* record, int size)> change)
    {
        return alter = std::move(change), *this;
    }
    template <class Record>
    Fault& alters(std::function<void(Record&)> change)
    {
        return alters([change](void* record, int) { change(*static_cast<Record*>(record)); });
    }
    /// Another text in place of a LAPI or HTTP reply, or another content of a file that the device delivers;
    /// an empty one leaves the file out.
    Fault& replies(const QByteArray& text) { return hasReply = true, reply = text, *this; }
    /// An HTTP reply that sends the caller elsewhere, or that ends half-way. With failsWith() it gets that
    /// status.
    Fault& redirectsTo(const char* url) { return redirection = url, *this; }
    Fault& breaksOff() { return breaks = true, *this; }
    /// The body of an HTTP reply arrives bit by bit over so many seconds, or its second half never does.
    Fault& trickles(double seconds) { return trickling = seconds, *this; }
    Fault& stalls() { return stalling = true, *this; }
    /// One discovery answer arrives so many times.
    Fault& repeats(int times) { return repetitions = times, *this; }

    QByteArray function;
    quint32 address = 0;
    int port = 0;
    int wantedCommand = Any;
    int wantedChannel = Any;
    QByteArray wantedPath;
    int passing = 0;
    int remaining = -1;

    int code = 0;
    bool silent = false;
    double delay = 0;
    double longestDelay = 0;
    bool drops = false;
    double offline = -1;
    std::function<void(void*, int)> alter;
    bool hasReply = false;
    QByteArray reply;
    QByteArray redirection;
    bool breaks = false;
    bool stalling = false;
    double trickling = 0;
    int repetitions = 1;
};
