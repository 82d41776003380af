#include "DeviceTableModels.h"

#include "CBasicTableModel.h"
#include "widgets/CTableModelFactory.h"

void registerDeviceTableModels()
{
    CTableModelFactory* factory = CTableModelFactory::getInstance();
    factory->registerModel<CBasicTableModel, CUIDeviceBean>(TABLE_DEVICE_LIST);
    factory->registerModel<CBasicTableModel, CUIDeviceBean>(TABLE_CONFIG_CENTRE);
}
