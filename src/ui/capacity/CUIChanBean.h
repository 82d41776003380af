#pragma once

#include <QString>

/// A channel whose recordings need space.
struct CUIChanBean {
    qint64 m_lChanId = -1; ///< the id of its device record
    QString m_strName;
    QString m_strIp;
    QString m_strModel;
};
