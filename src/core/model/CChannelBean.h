#pragma once

#include <QMetaType>
#include <QString>

/// One channel of a recorder or display controller, as channel pickers and copy targets list it.
class CChannelBean
{
public:
    CChannelBean() = default;
    CChannelBean(const CChannelBean&) = default;
    CChannelBean& operator=(const CChannelBean&) = default;
    virtual ~CChannelBean() = default;

    void* m_lpUserID = nullptr;
    QString m_strChnType = QStringLiteral(""); ///< "Channel" or "EC_Channel"
    QString m_strDevIp = QStringLiteral("");
    int m_nChnState = 2;
    qint64 m_lDevId = -1;
    qint64 m_lChannelId = -1;
    QString m_strDisplayName = QStringLiteral("");
    QString m_strChnName = QStringLiteral("");
    int m_nChnStatus = 0;
    qint64 m_lChnAccessType = -1;
    bool m_bLapi = false;
};

Q_DECLARE_METATYPE(CChannelBean)
