#pragma once

#include <QColor>
#include <QHash>
#include <QPoint>
#include <QSize>
#include <QVector>

// One line of resources/images.txt: a name and how its picture is drawn.
struct ImageEntry {
    QString name;
    QString drawing;
    QColor colour;
    QSize size;
    QPoint place;
    QColor ground;

    bool isAnimation() const { return name.endsWith(".gif"); }
    bool isWindowIcon() const { return name.endsWith(".ico"); }
    bool isCompiledIn() const { return !name.startsWith("Resources/"); }

    // The name under which Qt looks for the picture of a finer screen.
    QString nameAtScale(int scale) const;
};

class ImageTable
{
public:
    // False with a message in error() at the first line that can't be read.
    bool read(const QString& path);
    const QString& error() const { return m_error; }
    const QVector<ImageEntry>& entries() const { return m_entries; }

private:
    bool readLine(const QStringList& fields);
    bool readColour(const QString& text, QColor& colour) const;

    QHash<QString, QColor> m_colours;
    QVector<ImageEntry> m_entries;
    QString m_error;
};
