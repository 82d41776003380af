#pragma once

#include <QPixmap>
#include <QString>

class QPainter;
class QWidget;

// Small jobs that many pages share.

/// Makes the style sheet look at the widget again, after a property that its rules ask for has changed.
void setStyleProperty(QWidget* widget, const char* name, const QVariant& value);

/// Draws a square image in the resolution of the screen and keeps it for the next time.
void drawIcon(QPainter* painter, const QPoint& position, const QString& path, int size = 24);

/// The text for a tooltip that shows it as it stands: names come from devices and may look like markup.
QString plainToolTip(const QString& text);

/// Shows the text as a tooltip at the mouse: long entries of an open list can be read that way.
void onShowTip(const QString& text);

/// Asks where a table goes. Proposes the folder and the name with the time behind it; the name always gets an
/// ending, or neither a spreadsheet nor an import would find the file. Empty when the user cancels.
QString askForCsvFile(QWidget* parent, const QString& caption, const QString& filter, const QString& folder,
                      const QString& name, bool withTime = true);

/// Shows the file in the desktop's file manager, selected where the manager can do that.
void revealFile(const QString& path);

/// The picture stays empty: this program draws no QR codes.
QPixmap createQRCode(const QString& text, int size);
