#pragma once

#include "CMsgDlg.h"

class QUrl;

// Message boxes. Each call returns when its box is closed, or when the parent has gone and taken it along.

/// The title is "Message" unless another is given.
void showMessage(QWidget* parent, CMsgDlg::Kind kind, const QString& text, const QString& title = {});
inline void showWarning(QWidget* parent, const QString& text)
{
    showMessage(parent, CMsgDlg::Warning, text);
}

/// The parent for a message that comes by itself, at any time: the open dialog, or else the given widget.
QWidget* frontWindow(QWidget* otherwise);

enum ConfirmButtons { OkCancel, YesNo };
/// True when the user agrees.
bool confirm(QWidget* parent, const QString& question, ConfirmButtons buttons = OkCancel);

/// Has the desktop show a link, a file or a folder. When it can't, a message box says so afterwards: the call
/// returns at once, and may come from any thread.
void openInDesktop(const QUrl& url);
