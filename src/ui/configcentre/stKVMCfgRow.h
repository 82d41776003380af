#pragma once

#include "model/CUIDeviceBean.h"

/// One display controller in the dialog "Display and Control Config".
struct stKVMCfgRow {
    static stKVMCfgRow of(const CUIDeviceBean& dev);
    /// As much of the device as the engine needs to work on it.
    CUIDeviceBean device() const;

    qint64 m_lDevId = -1;
    qint64 m_nLoginState = -1;
    QString m_strDevName; ///< model, "_" and address
    qint64 m_lDevType = -1;
    QString m_strModel;
    QString m_strSerialNum;
    QString m_strIp;
    int m_nPort = -1;
    QString m_strUserName;
    QString m_strPassword;
    bool m_bSupportKVMCfg = false;
    bool m_bSupportManageCfg = false;
    bool m_bManageEnable = false;
    bool m_bKVMMode = false; ///< otherwise splicing mode
    qint64 m_lNetPortSpeed = -1;
    qint64 m_enOperateStatus = OPERATE_STATUS_NONE;
};
