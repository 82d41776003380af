#pragma once

// What the first argument of a request to the configuration engine says.

enum RESTORE_MODE_E {
    RESTORE_DEFAULTS = 0, ///< keeps the network settings and the users
    RESTORE_FACTORY = 1,
};
enum MAINTENANCE_KIND_E { MAINTENANCE_EXPORT_DIAGNOSIS = 0, MAINTENANCE_IMPORT_CONFIG = 1 };
enum TIME_KIND_E { TIME_CLOCK = 0, TIME_DAYLIGHT_SAVING = 2 };
enum OSD_KIND_E { OSD_CONTENT = 0, OSD_STYLE = 1 };
/// How an export ended.
enum EXPORT_END_E { EXPORT_END_NOTE = 0, EXPORT_END_ERROR = 2 };
