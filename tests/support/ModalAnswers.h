#pragma once

#include "widgets/CMsgDlg.h"

#include <QApplication>
#include <QFileDialog>
#include <QLabel>
#include <QTimer>

#include <functional>

// Answers to dialogs that block the code under test, for tests that link the widgets.

/// Calls the answer with every modal window that is open, again and again until the action returns. An answer
/// may open further windows.
template <typename Action, typename Answer>
void answerDuring(Action action, Answer answer)
{
    QObject context;
    // A repeating timer would wait for an answer that waits for the next one.
    std::function<void()> look = [&] {
        QTimer::singleShot(1, &context, look);
        if (QWidget* window = QApplication::activeModalWidget())
            answer(window);
    };
    QTimer::singleShot(1, &context, look);
    action();
}

/// What the message boxes say that open during the action. Each is closed at once.
template <typename Action>
QStringList messagesDuring(Action action)
{
    QStringList messages;
    answerDuring(action, [&messages](QWidget* window) {
        if (auto* box = qobject_cast<CMsgDlg*>(window)) {
            messages << box->windowTitle() + ": " + box->findChild<QLabel*>("oMsgLabel")->text();
            box->close();
        }
    });
    return messages;
}

/// Chooses a file in the file dialog that opens during the action; cancels when the path is empty.
/// Message boxes that follow are closed, and their texts returned.
template <typename Action>
QStringList chooseFile(const QString& path, Action action)
{
    QStringList messages;
    answerDuring(action, [&](QWidget* window) {
        if (auto* dialog = qobject_cast<QFileDialog*>(window)) {
            dialog->selectFile(path);
            QMetaObject::invokeMethod(dialog, path.isEmpty() ? "reject" : "accept");
        } else if (auto* box = qobject_cast<CMsgDlg*>(window)) {
            messages << box->windowTitle() + ": " + box->findChild<QLabel*>("oMsgLabel")->text();
            box->close();
        }
    });
    return messages;
}
