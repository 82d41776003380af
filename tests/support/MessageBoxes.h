#pragma once

#include "widgets/CMsgDlg.h"

#include <QApplication>
#include <QLabel>
#include <QStringList>
#include <QTimer>

/// Closes each message box that the action shows and returns their texts.
template <class Action>
QStringList messagesOf(const Action& action)
{
    QStringList texts;
    QTimer timer;
    QObject::connect(&timer, &QTimer::timeout, [&] {
        if (auto* box = qobject_cast<CMsgDlg*>(QApplication::activeModalWidget())) {
            texts << box->findChild<QLabel*>("oMsgLabel")->text();
            box->reject();
        }
    });
    timer.start(0);
    action();
    return texts;
}
