#pragma once

#include <QDateTime>
#include <QMetaType>
#include <QString>

/// How devices are upgraded: how many at a time, when, and where packages are kept.
struct CUpgParamCfg {
    /// Starts with the values of res/config.ini.
    CUpgParamCfg();
    CUpgParamCfg(int threadCount, bool timeEnable, const QDateTime& start, const QDateTime& end,
                 const QString& onlinePath, bool taskEnable, bool autoCheck);

    int m_nThreadCount;
    bool m_bTimeEnable;
    QDateTime m_oStartTime;
    QDateTime m_oEndTime;
    QString m_strOnlinePath;
    bool m_bTaskEnable; ///< a stored upgrade task waits for its time
    bool m_bAutoCheck;
};

Q_DECLARE_METATYPE(CUpgParamCfg)
