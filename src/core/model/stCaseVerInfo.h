#pragma once

#include <QString>

/// Version range that a solution case gives for one model.
struct stCaseVerInfo {
    int m_nDevCount = -1;
    QString m_strMinCaseVer = QStringLiteral("");
    QString m_strMaxCaseVer = QStringLiteral("");
    bool m_bMinMark = false; ///< draw the lowest version in blue
    bool m_bMaxMark = false; ///< draw the highest version in blue
};
