#pragma once

#include <QList>
#include <QString>

/// What the user is to be told about a read.
struct ReadNotice {
    enum Kind { Note, Warning, Error };

    Kind kind;
    QString text;

    bool operator==(const ReadNotice& other) const { return kind == other.kind && text == other.text; }
};

/// How the reads of one page went.
struct ChannelRead {
    bool succeeded = false; ///< the page can be filled
    QList<ReadNotice> notices;
    bool timedOut = false;
};
