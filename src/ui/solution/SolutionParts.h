#pragma once

#include <QString>

class QLabel;
class QTextEdit;
class QWidget;

// What the solution page, its wizard and its dialogs share.

/// A label whose text is never taken for markup: much of it comes from the cloud.
QLabel* makeLabel(const QString& text, const QString& name = {});
/// The same in grey.
QLabel* makeNote(const QString& text, const QString& name = {});
/// A question mark that explains itself under the mouse.
QLabel* makeHelpTip(const QString& explanation);
/// Where a solution's description is read. A long one scrolls.
QTextEdit* makeDescription(const QString& name);

/// Asks before a download or an upgrade starts. Without a chosen row it says so and is false.
bool confirmOrder(QWidget* parent, bool anyChosen, bool upgrades);
