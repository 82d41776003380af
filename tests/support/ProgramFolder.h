#pragma once

#include <QByteArray>
#include <QString>
#include <QTemporaryDir>

/// A fresh program folder for as long as this lives: settings, database, log and downloads go there
/// instead of beside the test program, and Resources is its sibling. Make one before the code under test
/// asks for a path: at the start of a test function, or in init().
class ProgramFolder
{
public:
    enum Resources {
        EmptyResources,
        ShippedResources ///< what the build puts beside the real program
    };

    explicit ProgramFolder(Resources resources = EmptyResources);
    /// Stops the log and gives back the folder of the test program.
    ~ProgramFolder();

    QString path() const;          ///< ends in "/"
    QString resourcesPath() const; ///< ends in "/"

    /// Paths are relative to the program folder ("res/config.ini", "../Resources/res/product.xml").
    void write(const QString& file, const QByteArray& content) const;
    QByteArray read(const QString& file) const;

private:
    QTemporaryDir m_root;
    QString m_strWorkingFolder;
};
