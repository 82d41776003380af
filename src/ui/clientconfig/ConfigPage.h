#pragma once

#include <QVariantMap>

class QGridLayout;
class QLineEdit;
class QPushButton;
class QWidget;

/// What the pages of the client configuration have in common.
namespace ConfigPage
{

/// What saveConfig() returns.
enum SaveResult {
    Saved = 0,
    Refused = -1,    ///< the page has told the user why
    NotWritten = -2, ///< the settings file can't be written
};

/// Writes all of the settings or none. What can't be written doesn't take effect either.
SaveResult store(const QVariantMap& values);

/// Adds a heading to the page, below those it has, and returns the empty grid under it.
QGridLayout* addGroup(QWidget* page, const QString& heading);
/// A grey remark that wraps, across a row of the grid.
void addNote(QGridLayout* grid, int row, const QString& text);

struct FolderRow {
    QLineEdit* edit;
    QPushButton* browseBtn;
};
/// A folder that only its button changes, as the first row of the grid.
FolderRow addFolderRow(QGridLayout* grid, const QString& label, const QString& buttonText);

} // namespace ConfigPage
