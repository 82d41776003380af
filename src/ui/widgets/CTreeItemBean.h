#pragma once

#include <QStringList>
#include <QVariant>

/// The record of one row of a TreeViewEx, which no page shows.
class CTreeItemBean
{
public:
    enum Type { Device = 0, Channel = 1 };

    CTreeItemBean() = default;
    CTreeItemBean(const CTreeItemBean&) = default;
    CTreeItemBean& operator=(const CTreeItemBean&) = default;
    virtual ~CTreeItemBean() = default;

    bool operator==(const CTreeItemBean& other) const
    {
        return m_vId == other.m_vId && m_strName == other.m_strName && m_nData1 == other.m_nData1 &&
               m_nData2 == other.m_nData2 && m_lstData == other.m_lstData && m_nType == other.m_nType &&
               m_nChannelId == other.m_nChannelId;
    }
    bool operator!=(const CTreeItemBean& other) const { return !(*this == other); }

    QVariant m_vId = -1; ///< key of the device or channel; a row without one is not shown
    QString m_strName;
    int m_nData1 = -1;
    int m_nData2 = 0;
    QStringList m_lstData;
    int m_nType = -1;
    int m_nChannelId = -1;
};
