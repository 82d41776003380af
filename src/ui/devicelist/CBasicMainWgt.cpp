#include "CBasicMainWgt.h"

CBasicMainWgt::CBasicMainWgt(QWidget* parent) : QWidget(parent)
{
}

CBasicMainWgt::~CBasicMainWgt() = default;

QMap<qint64, CUIDeviceBean> CBasicMainWgt::getDevMap() const
{
    return {};
}

void CBasicMainWgt::updateDevInfo(CUIDeviceBean&)
{
}

qint64 CBasicMainWgt::getCurProjectId() const
{
    return -1;
}

void CBasicMainWgt::switchProject(qint64)
{
}

void CBasicMainWgt::deleteProjects(const QList<CProjectBean>&)
{
}

int CBasicMainWgt::prepareSaveDevList()
{
    return 0;
}

void CBasicMainWgt::setFilterCondition(const stFilterCondition&)
{
}

void CBasicMainWgt::applyFrameFilter(const stFilterCondition&)
{
}

void CBasicMainWgt::updateBasicColumn(const CUICustomMadeBean&)
{
}

bool CBasicMainWgt::isAllDevTypeSupported(const QList<CUIDeviceBean>& devices, const QSet<qint64>& extraTypes)
{
    return std::all_of(devices.cbegin(), devices.cend(), [&](const CUIDeviceBean& dev) {
        return isFrontEnd(dev.m_lDevType) || isRecorder(dev.m_lDevType) ||
               extraTypes.contains(dev.m_lDevType);
    });
}

void CBasicMainWgt::slotRefreList()
{
}

void CBasicMainWgt::slotCfgFinishRefresh()
{
}

void CBasicMainWgt::slotDefaultProjectDevIsNull(bool&)
{
}

void CBasicMainWgt::slotSaveToPro(qlonglong)
{
}

void CBasicMainWgt::slotUpdateDevList(CUIDeviceBean&)
{
}

void CBasicMainWgt::slotUpdateDevState(const CUIDeviceBean&)
{
}

void CBasicMainWgt::slotSyncDevUpgradeStatus(QList<CUIDeviceBean>&)
{
}

void CBasicMainWgt::slotRelationModifyIPSuccess(CBatchEditNetAddrBean&)
{
}

void CBasicMainWgt::slotCapLogin(QList<CUIDeviceBean>&, ULONG)
{
}

void CBasicMainWgt::slotCapResult(CUIDeviceBean&)
{
}

void CBasicMainWgt::slotCusUgdBatchLoginDev(QList<CUIDeviceBean>&)
{
}

void CBasicMainWgt::slotUpdateDevChannelInfo(QList<CUIDeviceBean>&)
{
}

void CBasicMainWgt::slotFilter(stFilterCondition)
{
}

void CBasicMainWgt::slotSyncFilter(stFilterCondition)
{
}

void CBasicMainWgt::slotAddDevice(QList<CUIDeviceBean>&)
{
}

void CBasicMainWgt::slotRefreshBtnClicked()
{
}

void CBasicMainWgt::slotSearchBtnClicked()
{
}

void CBasicMainWgt::slotSearchSettingClicked()
{
}

void CBasicMainWgt::slotManualBtnClicked()
{
}

void CBasicMainWgt::slotEditBtnClicked()
{
}

void CBasicMainWgt::slotDeleteBtnClicked()
{
}

void CBasicMainWgt::slotClearBtnClicked()
{
}

void CBasicMainWgt::on_oPswdManageBtn_clicked()
{
}

void CBasicMainWgt::on_oExportBtn_clicked()
{
}

void CBasicMainWgt::slotRestart()
{
}

void CBasicMainWgt::slotEasyRestore()
{
}

void CBasicMainWgt::slotAllRestore()
{
}

void CBasicMainWgt::slotMaintain()
{
}

void CBasicMainWgt::slotMdfIPBtnClicked()
{
}

void CBasicMainWgt::slotImportMdfIP()
{
}

void CBasicMainWgt::onMouseEnterEncView(QModelIndex)
{
}

void CBasicMainWgt::onEncTableViewHeaderClicked(int)
{
}

void CBasicMainWgt::slotSortColumnChanged(int, Qt::SortOrder)
{
}

void CBasicMainWgt::slotChangeSelectCnt()
{
}

void CBasicMainWgt::slotPageChanged(int, int)
{
}

void CBasicMainWgt::slotFilterColumn()
{
}

void CBasicMainWgt::slotUpdateFilterColumns()
{
}

void CBasicMainWgt::onDetails()
{
}

void CBasicMainWgt::onRemote()
{
}

void CBasicMainWgt::onCloudServe()
{
}

void CBasicMainWgt::slotPreviewBtnClicked()
{
}

void CBasicMainWgt::slotUptDcvDevTOut()
{
}

void CBasicMainWgt::slotCheckSearchTOut()
{
}

void CBasicMainWgt::slotCheckRefreshTOut()
{
}

void CBasicMainWgt::slotUpdateProbeData()
{
}

void CBasicMainWgt::slotDealWithLoginedEvent()
{
}

void CBasicMainWgt::showWaitDlg(bool, bool)
{
}

void CBasicMainWgt::showWaitDlg(bool)
{
}

void CBasicMainWgt::showWaitDlg()
{
}

void CBasicMainWgt::hideWaitDlg()
{
}

void CBasicMainWgt::slotCancelTask()
{
}

void CBasicMainWgt::slotTaskFinished()
{
}

void CBasicMainWgt::slotRPXDevLoginResult(CUIDeviceBean&)
{
}

void CBasicMainWgt::slotUpdateDeviceCfgStatus(CUIDeviceBean&)
{
}

void CBasicMainWgt::slotDevCfgFinished(CUIDeviceBean&, bool)
{
}

void CBasicMainWgt::slotMdfPswdFinished(bool, QString, ULONG)
{
}

void CBasicMainWgt::slotModifyIPResult(CBatchEditNetAddrBean&)
{
}

void CBasicMainWgt::slotGetCfgInfoFinish(QList<CUIDeviceBean>&)
{
}

void CBasicMainWgt::slotExecuteSqlFinished()
{
}

void CBasicMainWgt::OnRemoteCfgFinish()
{
}

void CBasicMainWgt::slotGetDevCapFinished(QString, QPair<QString, bool>)
{
}

void CBasicMainWgt::slotMdfIP(QList<CUIDeviceBean>&)
{
}

void CBasicMainWgt::slotModifyDHCP(QList<CBatchEditNetAddrBean>&, bool)
{
}

void CBasicMainWgt::slotSaveMdifList(QList<CBatchEditNetAddrBean>&)
{
}

void CBasicMainWgt::slotGetDevList(QString, bool)
{
}

void CBasicMainWgt::slotExportServerCfgResult(bool, CUIDeviceBean&, void*)
{
}

void CBasicMainWgt::slotImportDeviceName(QString, QList<CUIDeviceBean>&)
{
}

void CBasicMainWgt::slotImportOSDCfg(QString, QList<CUIDeviceBean>&)
{
}

void CBasicMainWgt::slotBasicStartBatch()
{
}

void CBasicMainWgt::slotCancelBaiscBatch()
{
}

void CBasicMainWgt::slotAdvStartBatch()
{
}

void CBasicMainWgt::slotCancelAdvBatch()
{
}

#include "moc_CBasicMainWgt.cpp"
