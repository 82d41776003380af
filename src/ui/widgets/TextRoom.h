#pragma once

#include <QList>

class QComboBox;
class QLabel;
class QLineEdit;
class QString;
class QTableView;
class QWidget;

// The widths of the forms are made for English. These functions widen a control whose translated texts need
// more, and leave it as it is otherwise.

/// The column of side pages; its current button is bold.
void widenForPageButtons(QWidget* menu);
/// A search field, which has a button at its end.
void widenForPlaceholder(QLineEdit* edit);
/// Gives the labels of a form, which are at least a label column wide, one width. Returns it.
int widenLabels(const QList<QLabel*>& labels);
void widenForEntries(QComboBox* combo);
void widenForHeadings(QTableView* table);

/// The width of a column of side pages that has room for this title, in the font of the widget.
int sidePageWidth(const QWidget* widget, const QString& title);
