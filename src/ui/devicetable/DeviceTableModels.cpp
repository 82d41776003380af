#include "DeviceTableModels.h"

#include "CBasicMdfIpTableModel.h"
#include "CBasicTableModel.h"
#include "widgets/CTableModelFactory.h"

void registerDeviceTableModels()
{
    CTableModelFactory* factory = CTableModelFactory::getInstance();
    factory->registerModel<CBasicTableModel, CUIDeviceBean>(TABLE_DEVICE_LIST);
    factory->registerModel<CBasicTableModel, CUIDeviceBean>(TABLE_CONFIG_CENTRE);
    factory->registerModel<CBasicMdfIpTableModel, CBatchEditNetAddrBean>(TABLE_DEVICE_LIST);
}
