#pragma once

#include "CMsgDlg.h"

#include <optional>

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
/// What the user has answered. Nothing when the box has closed by itself, because another window became
/// active, or without one of its buttons: where "no" has an effect of its own, that is not a "no".
std::optional<bool> ask(QWidget* parent, const QString& question, ConfirmButtons buttons = OkCancel);
/// True when the user agrees.
inline bool confirm(QWidget* parent, const QString& question, ConfirmButtons buttons = OkCancel)
{
    return ask(parent, question, buttons).value_or(false);
}

/// Has the desktop show a link, a file or a folder. When it can't, a message box says so afterwards: the call
/// returns at once, and may come from any thread.
void openInDesktop(const QUrl& url);
