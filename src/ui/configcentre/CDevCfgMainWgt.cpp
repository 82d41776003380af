#include "CDevCfgMainWgt.h"

CDevCfgMainWgt::CDevCfgMainWgt(QWidget* parent) : QWidget(parent)
{
}

void CDevCfgMainWgt::setDevList(QList<CUIDeviceBean>*)
{
}

void CDevCfgMainWgt::updateColumn(const CUICustomMadeBean&)
{
}

void CDevCfgMainWgt::slotClearCheckList()
{
}

#include "moc_CDevCfgMainWgt.cpp"
