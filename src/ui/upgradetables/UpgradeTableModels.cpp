#include "UpgradeTableModels.h"

#include "CCustomUgdTableModel.h"
#include "COnlineUgdDlgTableModel.h"
#include "widgets/CTableModelFactory.h"

void registerUpgradeTableModels()
{
    CTableModelFactory* factory = CTableModelFactory::getInstance();
    factory->registerModel<CCustomUgdTableModel, CUIDeviceBean>(TABLE_CUSTOM_UPGRADE);
    factory->registerModel<COnlineUgdDlgTableModel, CUIDeviceBean>(TABLE_ONLINE_UPGRADE);
}
