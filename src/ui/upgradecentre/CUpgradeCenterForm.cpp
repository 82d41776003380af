#include "CUpgradeCenterForm.h"

CUpgradeCenterForm::CUpgradeCenterForm(QWidget* parent) : QWidget(parent)
{
}

QWidget* CUpgradeCenterForm::getUgdWidget(int) const
{
    return nullptr;
}

void CUpgradeCenterForm::setDevInfoMap(const QMap<qint64, CUIDeviceBean>&)
{
}

void CUpgradeCenterForm::setCurrentProject(qint64, const QString&)
{
}

void CUpgradeCenterForm::refreshSolutionInfo(int)
{
}

void CUpgradeCenterForm::loadUpgradeTask()
{
}

void CUpgradeCenterForm::slotUpdateDevChannelFinished(QMap<QStringList, QList<CUIDeviceBean>>&)
{
}

void CUpgradeCenterForm::slotCancelUgdTask()
{
}

void CUpgradeCenterForm::slotCancelDwnTask()
{
}

void CUpgradeCenterForm::slotUpParamChanged(CUpgParamCfg)
{
}

void CUpgradeCenterForm::slotGetUpgradeStatus(bool&)
{
}

#include "moc_CUpgradeCenterForm.cpp"
