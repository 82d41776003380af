#pragma once

#include "model/Codes.h"

#include <QColor>

/// Grey after a failed login or upgrade, otherwise black.
inline QColor rowTextColor(qint64 operateStatus)
{
    const bool isFailed =
        operateStatus == OPERATE_STATUS_LOGIN_FAILED || operateStatus == OPERATE_STATUS_LOGIN_WEAK_PSWD ||
        operateStatus == OPERATE_STATUS_LOGIN_TIMEOUT || operateStatus == OPERATE_STATUS_UPGRADE_FAILED;
    return isFailed ? QColor(102, 102, 102) : QColor(0, 0, 0);
}
