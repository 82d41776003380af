#include "UpgradeTableModels.h"

#include "CCustomUgdTableModel.h"
#include "COnlineUgdDlgTableModel.h"
#include "CSolutionDevTableModel.h"
#include "CUpgradeCaseTableModel.h"
#include "CUpgradeDevTableModel.h"
#include "widgets/CTableModelFactory.h"

void registerUpgradeTableModels()
{
    CTableModelFactory* factory = CTableModelFactory::getInstance();
    factory->registerModel<CCustomUgdTableModel, CUIDeviceBean>(TABLE_CUSTOM_UPGRADE);
    factory->registerModel<COnlineUgdDlgTableModel, CUIDeviceBean>(TABLE_ONLINE_UPGRADE);
    factory->registerModel<CSolutionDevTableModel, CUIDeviceBean>(TABLE_SOLUTION_DEVICE);
    factory->registerModel<CUpgradeCaseTableModel, CUIDeviceBean>(TABLE_SOLUTION_CASE);
    factory->registerModel<CUpgradeDevTableModel, CUIDeviceBean>(TABLE_UPGRADE_DEVICE);
}
