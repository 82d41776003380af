#pragma once

#include "widgets/TipInfo.h"

#include <QLabel>

/// What the toast has said since the last call; empty when it has said nothing.
inline QString takeToast()
{
    for (QLabel* label : TipInfo::getInstance()->findChildren<QLabel*>()) {
        const QString text = label->text();
        if (!text.isEmpty()) {
            label->clear();
            return text;
        }
    }
    return {};
}
