#include "CUIDeviceBean.h"

#include <QStringBuilder>

bool CUIDeviceBean::operator==(const CUIDeviceBean& o) const
{
    // Cheap members that differ most often come first: lists of ten thousand records are searched with this.
    return m_lDevId == o.m_lDevId && m_lChannelId == o.m_lChannelId &&
           m_enOperateStatus == o.m_enOperateStatus && m_enUpgradeStatus == o.m_enUpgradeStatus &&
           m_nLastUpgStatus == o.m_nLastUpgStatus && m_nAddState == o.m_nAddState &&
           m_lChannelNum == o.m_lChannelNum && m_lpUserID == o.m_lpUserID &&
           m_lParentDevId == o.m_lParentDevId && m_nUpgradeTarget == o.m_nUpgradeTarget &&
           m_lUpgChnNum == o.m_lUpgChnNum && m_lProgress == o.m_lProgress && m_lUpgChnNo == o.m_lUpgChnNo &&
           m_bExpanded == o.m_bExpanded && m_nPort == o.m_nPort && m_lDevType == o.m_lDevType &&
           m_nHttpPort == o.m_nHttpPort && m_bCheckFlag == o.m_bCheckFlag &&
           m_bRefreshChannels == o.m_bRefreshChannels && m_strDevKey == o.m_strDevKey &&
           m_strIp == o.m_strIp && m_strDevName == o.m_strDevName && m_strDevClass == o.m_strDevClass &&
           m_strModel == o.m_strModel && m_strModelExt == o.m_strModelExt &&
           m_strDevModule == o.m_strDevModule && m_strSerialNum == o.m_strSerialNum &&
           m_strVersion == o.m_strVersion && m_strMac == o.m_strMac && m_strUserName == o.m_strUserName &&
           m_strPassword == o.m_strPassword && m_strSubnetMask == o.m_strSubnetMask &&
           m_strGateway == o.m_strGateway && m_strUbootVersion == o.m_strUbootVersion &&
           m_strHardwareVersion == o.m_strHardwareVersion && m_strTargetVersion == o.m_strTargetVersion &&
           m_strNewVersion == o.m_strNewVersion && m_strReleaseDate == o.m_strReleaseDate &&
           m_strDownloadUrl == o.m_strDownloadUrl && m_strVersionDesc == o.m_strVersionDesc &&
           m_strFileSize == o.m_strFileSize && m_strUpgradeFilePath == o.m_strUpgradeFilePath &&
           m_lstUpgChnFile == o.m_lstUpgChnFile && m_lstChnUpgResult == o.m_lstChnUpgResult;
}

QString CUIDeviceBean::identityKey() const
{
    return m_strSerialNum % m_strIp % m_strMac % QString::number(m_nPort);
}
