#include "stKVMCfgRow.h"

stKVMCfgRow stKVMCfgRow::of(const CUIDeviceBean& dev)
{
    stKVMCfgRow row;
    row.m_lDevId = dev.m_lDevId;
    row.m_nLoginState = dev.m_nLoginState;
    row.m_strDevName = dev.m_strModel + '_' + dev.m_strIp;
    row.m_lDevType = dev.m_lDevType;
    row.m_strModel = dev.m_strModel;
    row.m_strSerialNum = dev.m_strSerialNum;
    row.m_strIp = dev.m_strIp;
    row.m_nPort = dev.m_nPort;
    row.m_strUserName = dev.m_strUserName;
    row.m_strPassword = dev.m_strPassword;
    row.m_bSupportKVMCfg = dev.m_bSupportKvm;
    row.m_bSupportManageCfg = dev.m_bSupportMngSvc;
    row.m_bManageEnable = dev.m_bMngSvcEnabled;
    row.m_bKVMMode = dev.m_bKvmEnabled;
    row.m_lNetPortSpeed = dev.m_lNetPortSpeed;
    row.m_enOperateStatus = dev.m_enOperateStatus;
    return row;
}

CUIDeviceBean stKVMCfgRow::device() const
{
    CUIDeviceBean dev;
    dev.m_lDevId = m_lDevId;
    dev.m_nLoginState = int(m_nLoginState);
    dev.m_strDevName = m_strDevName;
    dev.m_lDevType = m_lDevType;
    dev.m_strModel = m_strModel;
    dev.m_strSerialNum = m_strSerialNum;
    dev.m_strIp = m_strIp;
    dev.m_nPort = m_nPort;
    dev.m_strUserName = m_strUserName;
    dev.m_strPassword = m_strPassword;
    dev.m_bSupportKvm = m_bSupportKVMCfg;
    dev.m_bSupportMngSvc = m_bSupportManageCfg;
    dev.m_bMngSvcEnabled = m_bManageEnable;
    dev.m_bKvmEnabled = m_bKVMMode;
    dev.m_lNetPortSpeed = m_lNetPortSpeed;
    dev.m_enOperateStatus = m_enOperateStatus;
    return dev;
}
