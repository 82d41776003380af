#pragma once

/// Which table: decides the model that CTableModelFactory builds and the special cells that
/// CVTNoFocusDelegate draws. The gaps belong to tables of earlier versions.
enum TABLE_TYPE_E {
    TABLE_DEVICE_LIST = 0, ///< with rows of a batch address change: the modify-IP dialog
    TABLE_CAPACITY = 2,
    TABLE_UPGRADE_TAB = 6,
    TABLE_ONLINE_UPGRADE = 7,
    TABLE_OFFLINE_UPGRADE = 8,
    TABLE_SOLUTION_CASE = 9,
    TABLE_UPGRADE_DEVICE = 10,
    TABLE_SOLUTION_DEVICE = 11,
    TABLE_CUSTOM_UPGRADE = 12,
    TABLE_PROJECT = 13,
    TABLE_CONFIG_CENTRE = 14,
    TABLE_STORAGE = 15,
    TABLE_DISPLAY_CONTROL = 16,
};
