#pragma once

#include <QtGlobal>

/// One device's storage figures, as signals carry them. The capacity page sends none.
struct stDevCapacityInfo {
    qint64 m_lDevId = -1;
    qint64 m_lTotalBytes = 0;
    qint64 m_lFreeBytes = 0;
};
