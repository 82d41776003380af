#pragma once

/* Device SDK: finds devices on the network, logs into them and reads or changes their settings.
 *
 * Every call returns 1 for success and 0 for failure, or a handle that is null on failure; the reason of the
 * calling thread's last failure is KAVRIX_GetLastError(). Records have fixed layouts, little-endian; zero
 * them before filling. Texts are UTF-8 and end with a zero inside their field unless the record says
 * otherwise. Calls may come from any number of threads at once and block until the device has answered.
 */

#include <assert.h>
#include <stddef.h>
#include <stdint.h>

typedef unsigned long ULONG;
typedef int INT32;
typedef void VOID;

#define KAVRIX_ASSERT_SIZE(record, size) static_assert(sizeof(record) == (size), #record " has another size")
#define KAVRIX_ASSERT_OFFSET(record, field, offset)                                                          \
    static_assert(offsetof(record, field) == (offset), #record "::" #field " stands elsewhere")

#include "KavrixRecords.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Numbers ---------------------------------------------------------------------------------------- */

/* What KAVRIX_GetLastError() tells. */
typedef enum {
    KAVRIX_ERROR_NONE = 0,
    KAVRIX_ERROR_CREDENTIALS = 1,   /* wrong user name or password */
    KAVRIX_ERROR_HANDLE = 2,        /* unknown or closed handle */
    KAVRIX_ERROR_PARAMETER = 3,     /* wrong size or parameter */
    KAVRIX_ERROR_NOT_SUPPORTED = 4, /* this device doesn't know the command */
    KAVRIX_ERROR_CHANNEL = 5,       /* no such channel */
    KAVRIX_ERROR_FILE = 6,          /* file missing or unreadable */
    KAVRIX_ERROR_NO_FILE_KEY = 8,   /* the device can't protect configuration files with a key */
    KAVRIX_ERROR_SESSION_LOST = 9,  /* the device has restarted since the login */
    KAVRIX_ERROR_REFUSED = 10,      /* the device refuses */
    KAVRIX_ERROR_TIMEOUT = 114,
    KAVRIX_ERROR_ADDRESS_IN_USE = 12800
} KAVRIX_ERROR_E;

/* Commands of KAVRIX_GetDevConfig and KAVRIX_SetDevConfig. */
typedef enum {
    KAVRIX_GET_DEVICE_IDENTITY = 100,
    KAVRIX_GET_NTP_CFG = 112,
    KAVRIX_SET_NTP_CFG = 113,
    KAVRIX_GET_STREAMCFG_EX = 122,
    KAVRIX_SET_STREAMCFG_EX = 123,
    KAVRIX_GET_CAPTURE_MODE = 124,
    KAVRIX_SET_CAPTURE_MODE = 125,
    KAVRIX_GET_OSD_CONTENT_CFG = 144,
    KAVRIX_SET_OSD_CONTENT_CFG = 145,
    KAVRIX_GET_OSD_CONTENT_STYLE_CFG = 146,
    KAVRIX_SET_OSD_CONTENT_STYLE_CFG = 147,
    KAVRIX_GET_IMAGE_EXPOSURE = 162,
    KAVRIX_SET_IMAGE_EXPOSURE = 163,
    KAVRIX_GET_IMAGE_LAMP = 164,
    KAVRIX_SET_IMAGE_LAMP = 165,
    KAVRIX_GET_WHITE_BALANCE = 166,
    KAVRIX_SET_WHITE_BALANCE = 167,
    KAVRIX_SET_IMAGE_RESET_PARAM = 168,
    KAVRIX_GET_NETWORK_INFO = 170,
    KAVRIX_GET_VRP_CFG = 172,
    KAVRIX_SET_VRP_CFG = 173,
    KAVRIX_SET_DNS_CFG = 174,
    KAVRIX_GET_DNS_CFG = 175,
    KAVRIX_SET_NETWORK_CARDS = 176,
    KAVRIX_GET_NETWORK_CARDS = 177,
    KAVRIX_SET_DEVICE_PORT = 178,
    KAVRIX_GET_DEVICE_PORT = 179,
    KAVRIX_SET_IMAGE_ENHANCE = 236,
    KAVRIX_GET_IMAGE_ENHANCE = 237,
    KAVRIX_GET_AUDIO_CFG = 240,
    KAVRIX_SET_AUDIO_CFG = 241,
    KAVRIX_GET_DST_CFG = 260,
    KAVRIX_SET_DST_CFG = 261,
    KAVRIX_GET_MOTION_PLAN = 280,
    KAVRIX_SET_MOTION_PLAN = 281,
    KAVRIX_GET_MOTION_MODE = 440,
    KAVRIX_SET_MOTION_MODE = 441,
    KAVRIX_GET_MOTION_GRID = 442,
    KAVRIX_SET_MOTION_GRID = 443,
    KAVRIX_GET_MOTION_AREA = 444,
    KAVRIX_SET_MOTION_AREA = 445,
    KAVRIX_GET_MOTION_LINKAGE = 450,
    KAVRIX_SET_MOTION_LINKAGE = 451,
    KAVRIX_GET_STORAGE_INFO = 472,
    KAVRIX_GET_ADD_WITHOUT_SIGNUP = 480,
    KAVRIX_SET_ADD_WITHOUT_SIGNUP = 481,
    KAVRIX_GET_INTELLIGENT_SERVER = 486,
    KAVRIX_SET_INTELLIGENT_SERVER = 487,
    KAVRIX_GET_MOTION_INTERVAL = 490,
    KAVRIX_SET_MOTION_INTERVAL = 491,
    KAVRIX_GET_MANAGER_SERVER = 492,
    KAVRIX_SET_MANAGER_SERVER = 493,
    KAVRIX_GET_RESET_PWD_EMAIL = 496,
    KAVRIX_SET_RESET_PWD_EMAIL = 497,
    KAVRIX_GET_CHL_STORAGE_STRATEGY = 504,
    KAVRIX_SET_CHL_STORAGE_STRATEGY = 505,
    KAVRIX_GET_NTP_MODE = 512,
    KAVRIX_SET_NTP_MODE = 513,
    KAVRIX_GET_SCENE_AUTO_SWITCH = 514,
    KAVRIX_SET_SCENE_AUTO_SWITCH = 515,
    KAVRIX_GET_CURRENT_SCENE = 516,
    KAVRIX_SET_CURRENT_SCENE = 517,
    KAVRIX_GET_DEFAULT_SCENE = 518,
    KAVRIX_SET_DEFAULT_SCENE = 519,
    KAVRIX_GET_ALL_SCENE_TEMPLATE = 520,
    KAVRIX_SET_ALL_SCENE_TEMPLATE = 521,
    KAVRIX_GET_SPECIFIC_SCENE = 522, /* the record says on the way in which template is meant */
    KAVRIX_SET_SPECIFIC_SCENE = 523,
    KAVRIX_GET_DEV_UTC_TIME = 526
} KAVRIX_COMMAND_E;

/* Codes of KAVRIX_GetDeviceCapability. */
typedef enum {
    KAVRIX_CAP_OSD = 2,
    KAVRIX_CAP_ENCODE = 4,
    KAVRIX_CAP_IMAGE = 5,
    KAVRIX_CAP_AUDIO = 6,
    KAVRIX_CAP_NIC = 11,
    KAVRIX_CAP_ALARM = 13
} KAVRIX_CAPABILITY_E;

/* Methods of KAVRIX_HttpSendWithWait. */
typedef enum { KAVRIX_HTTP_WRITE = 1, KAVRIX_HTTP_READ = 3 } KAVRIX_HTTP_METHOD_E;

enum {
    KAVRIX_WHOLE_DEVICE = 0xFFFFFF, /* channel argument for the device as a whole */
    KAVRIX_ALARM_OUTPUTS = 2        /* kind argument of KAVRIX_FindDevChnList */
};

/* ---- Lifecycle and discovery ------------------------------------------------------------------------- */

/* One answer to a discovery. A text may fill its field to the last byte, without a zero.
 * Blanks in model and name arrive as "%20"; the MAC address has no colons. */
typedef struct {
    char address[64];
    char model[64];
    char serial[64];
    char mac[64];
    char name[64];
    char version[64];
    uint32_t type;
    int32_t port;
    char extra[64];
} KAVRIX_DISCOVERY_S;
KAVRIX_ASSERT_SIZE(KAVRIX_DISCOVERY_S, 456);
KAVRIX_ASSERT_OFFSET(KAVRIX_DISCOVERY_S, type, 384);
KAVRIX_ASSERT_OFFSET(KAVRIX_DISCOVERY_S, extra, 392);

/* Time-outs in seconds, for the whole process. */
typedef struct {
    int32_t RevTimeOut;        /* a call to a device */
    int32_t FileReportTimeOut; /* a transfer or an upgrade */
    uint8_t reserved[128];
} KAVRIX_REV_TIMEOUT_S;
KAVRIX_ASSERT_SIZE(KAVRIX_REV_TIMEOUT_S, 136);

int32_t KAVRIX_SetLogPath(const char* folder);
int32_t KAVRIX_Init(void);
/* Ends running calls and waits until no callback runs any more. */
int32_t KAVRIX_Cleanup(void);
int32_t KAVRIX_GetLastError(void);
int32_t KAVRIX_SetRevTimeOut(const KAVRIX_REV_TIMEOUT_S* timeouts);

/* Answers arrive one at a time on a thread of the SDK. A null callback unregisters; no answer comes after. */
int32_t KAVRIX_SetDiscoveryCallBack(void (*callback)(const KAVRIX_DISCOVERY_S* answer, void* user),
                                    void* user);
/* Returns at once. "0.0.0.0" twice asks every device of the local network. */
int32_t KAVRIX_Discovery(const char* firstAddress, const char* lastAddress);

int32_t KAVRIX_SetExceptionCallBack(void (*callback)(void* login, int32_t type, void* exception, void* user),
                                    void* user);
int32_t KAVRIX_SetConnectTime(int32_t seconds, int32_t tries);

/* ---- Login and identity ------------------------------------------------------------------------------ */

typedef struct {
    char address[260];
    int32_t port;
    char userName[132];
    char password[128];
    int32_t selector; /* 0 */
    int32_t deviceType;
    uint8_t reserved[256];
} KAVRIX_LOGIN_S;
KAVRIX_ASSERT_SIZE(KAVRIX_LOGIN_S, 788);
KAVRIX_ASSERT_OFFSET(KAVRIX_LOGIN_S, port, 260);
KAVRIX_ASSERT_OFFSET(KAVRIX_LOGIN_S, userName, 264);
KAVRIX_ASSERT_OFFSET(KAVRIX_LOGIN_S, password, 396);
KAVRIX_ASSERT_OFFSET(KAVRIX_LOGIN_S, selector, 524);

typedef struct {
    uint8_t reserved[72];
} KAVRIX_LOGIN_RESULT_S;
KAVRIX_ASSERT_SIZE(KAVRIX_LOGIN_RESULT_S, 72);

typedef struct {
    int32_t type;
    int32_t reserved1;
    int32_t channelCount;
    uint8_t reserved2[48];
} KAVRIX_DEVICE_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_DEVICE_INFO_S, 60);
KAVRIX_ASSERT_OFFSET(KAVRIX_DEVICE_INFO_S, channelCount, 8);

typedef struct {
    uint8_t reserved1[2072];
    char protocolName[192];
    uint8_t reserved2[280];
} KAVRIX_DEVICE_BASE_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_DEVICE_BASE_INFO_S, 2544);
KAVRIX_ASSERT_OFFSET(KAVRIX_DEVICE_BASE_INFO_S, protocolName, 2072);

/* KAVRIX_GET_DEVICE_IDENTITY */
typedef struct {
    char model[64];
    char serial[64];
    char version[64];
    char mac[64]; /* with colons */
    char name[64];
    uint8_t reserved[448];
} KAVRIX_DEVICE_IDENTITY_S;
KAVRIX_ASSERT_SIZE(KAVRIX_DEVICE_IDENTITY_S, 768);
KAVRIX_ASSERT_OFFSET(KAVRIX_DEVICE_IDENTITY_S, mac, 192);
KAVRIX_ASSERT_OFFSET(KAVRIX_DEVICE_IDENTITY_S, name, 256);

/* KAVRIX_GET_NETWORK_INFO */
typedef struct {
    uint8_t reserved1[40];
    char gateway[32];
    char subnetMask[32];
    uint8_t reserved2[480];
} KAVRIX_NETWORK_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_NETWORK_INFO_S, 584);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_INFO_S, gateway, 40);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_INFO_S, subnetMask, 72);

typedef struct {
    char userName[260];
    char newPassword[256];
    char oldPassword[256];
    uint8_t reserved[128];
} KAVRIX_MODIFY_PASSWORD_S;
KAVRIX_ASSERT_SIZE(KAVRIX_MODIFY_PASSWORD_S, 900);
KAVRIX_ASSERT_OFFSET(KAVRIX_MODIFY_PASSWORD_S, newPassword, 260);
KAVRIX_ASSERT_OFFSET(KAVRIX_MODIFY_PASSWORD_S, oldPassword, 516);

/* New address of the device that has this serial number and MAC address. */
typedef struct {
    char userName[64];
    char password[64];
    char address[32];
    char gateway[32];
    char subnetMask[32];
    char serial[64];
    char mac[64];
    uint8_t reserved[512];
} KAVRIX_MODIFY_ADDRESS_S;
KAVRIX_ASSERT_SIZE(KAVRIX_MODIFY_ADDRESS_S, 864);
KAVRIX_ASSERT_OFFSET(KAVRIX_MODIFY_ADDRESS_S, address, 128);
KAVRIX_ASSERT_OFFSET(KAVRIX_MODIFY_ADDRESS_S, gateway, 160);
KAVRIX_ASSERT_OFFSET(KAVRIX_MODIFY_ADDRESS_S, subnetMask, 192);
KAVRIX_ASSERT_OFFSET(KAVRIX_MODIFY_ADDRESS_S, serial, 224);
KAVRIX_ASSERT_OFFSET(KAVRIX_MODIFY_ADDRESS_S, mac, 288);

void* KAVRIX_Login_V30(const KAVRIX_LOGIN_S* login, KAVRIX_LOGIN_RESULT_S* result);
void* KAVRIX_Login(const char* address, uint16_t port, const char* userName, const char* password,
                   KAVRIX_DEVICE_INFO_S* info);
/* Ends the session, its streams and the calls that still run on it. */
int32_t KAVRIX_Logout(void* login);

int32_t KAVRIX_GetDeviceInfo(void* login, KAVRIX_DEVICE_INFO_S* info);
int32_t KAVRIX_GetDeviceBaseInfo(void* login, KAVRIX_DEVICE_BASE_INFO_S* info);
int32_t KAVRIX_ModifyDeviceName(void* login, const char* name);
int32_t KAVRIX_ModifyPassword(void* login, const KAVRIX_MODIFY_PASSWORD_S* passwords);
int32_t KAVRIX_ModifyDeviceAddr(const KAVRIX_MODIFY_ADDRESS_S* address);

/* ---- Configuration records and capabilities ---------------------------------------------------------- */

/* The size must be the record's own; `returned` may be null. */
int32_t KAVRIX_GetDevConfig(void* login, int32_t channel, int32_t command, void* record, int32_t size,
                            int32_t* returned);
int32_t KAVRIX_SetDevConfig(void* login, int32_t channel, int32_t command, void* record, int32_t size);
int32_t KAVRIX_GetDeviceCapability(void* login, int32_t channel, int32_t code, void* record, int32_t size,
                                   int32_t* returned);

/* ---- Settings with calls of their own ---------------------------------------------------------------- */

/* Reading gives the wall clock, writing takes standard time. */
typedef struct {
    int32_t timeZone; /* 0 to 33 */
    int32_t year;
    int32_t month;
    int32_t day;
    int32_t hour;
    int32_t minute;
    int32_t second;
    uint8_t reserved[260];
} ORMIX_MW_SYSTEM_TIME_INFO;
KAVRIX_ASSERT_SIZE(ORMIX_MW_SYSTEM_TIME_INFO, 288);

/* ASCII texts. */
typedef struct {
    int32_t enabled;
    int32_t version; /* 0 SNMPv2, 1 SNMPv3 */
    char readCommunity[328];
    char userName[32];
    char authenticationMode[16];
    char authenticationPassword[64];
    char encryptionMode[16];
    char encryptionPassword[64];
    uint8_t reserved[384];
} KAVRIX_SNMP_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_SNMP_INFO_S, 912);
KAVRIX_ASSERT_OFFSET(KAVRIX_SNMP_INFO_S, userName, 336);
KAVRIX_ASSERT_OFFSET(KAVRIX_SNMP_INFO_S, authenticationMode, 368);
KAVRIX_ASSERT_OFFSET(KAVRIX_SNMP_INFO_S, authenticationPassword, 384);
KAVRIX_ASSERT_OFFSET(KAVRIX_SNMP_INFO_S, encryptionMode, 448);
KAVRIX_ASSERT_OFFSET(KAVRIX_SNMP_INFO_S, encryptionPassword, 464);

typedef struct {
    int32_t enabled;
    uint8_t reserved[8];
    char server[128];
    char userName[228];
    int32_t state;          /* 1 online */
    char registerCode[220]; /* empty: no cloud service on this device */
} KAVRIX_CLOUD_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_CLOUD_INFO_S, 592);
KAVRIX_ASSERT_OFFSET(KAVRIX_CLOUD_INFO_S, server, 12);
KAVRIX_ASSERT_OFFSET(KAVRIX_CLOUD_INFO_S, userName, 140);
KAVRIX_ASSERT_OFFSET(KAVRIX_CLOUD_INFO_S, state, 368);
KAVRIX_ASSERT_OFFSET(KAVRIX_CLOUD_INFO_S, registerCode, 372);

typedef struct {
    int32_t unit;
    int32_t reserved[8];
} KAVRIX_LOCATION_UNIT_S;
KAVRIX_ASSERT_SIZE(KAVRIX_LOCATION_UNIT_S, 36);

/* Where an intercom station stands. */
typedef struct {
    char compound[64];
    int32_t phase;
    int32_t building;
    int32_t unitCount;
    int32_t reserved;
    KAVRIX_LOCATION_UNIT_S* units;
    int32_t room;
    int32_t extension;
    char deviceClass[192];
} KAVRIX_DEVICE_LOCATION_S;
KAVRIX_ASSERT_SIZE(KAVRIX_DEVICE_LOCATION_S, 288);
KAVRIX_ASSERT_OFFSET(KAVRIX_DEVICE_LOCATION_S, unitCount, 72);
KAVRIX_ASSERT_OFFSET(KAVRIX_DEVICE_LOCATION_S, units, 80);
KAVRIX_ASSERT_OFFSET(KAVRIX_DEVICE_LOCATION_S, room, 88);
KAVRIX_ASSERT_OFFSET(KAVRIX_DEVICE_LOCATION_S, deviceClass, 96);

typedef struct {
    int32_t sequence;
    int32_t reserved1;
    char deviceClass[64];
    KAVRIX_DEVICE_LOCATION_S location;
    char address[64];
    char protocol[36];
    int32_t linkedButton;
    uint8_t reserved2[128];
} KAVRIX_RELATED_DEVICE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_RELATED_DEVICE_S, 592);
KAVRIX_ASSERT_OFFSET(KAVRIX_RELATED_DEVICE_S, deviceClass, 8);
KAVRIX_ASSERT_OFFSET(KAVRIX_RELATED_DEVICE_S, location, 72);
KAVRIX_ASSERT_OFFSET(KAVRIX_RELATED_DEVICE_S, address, 360);
KAVRIX_ASSERT_OFFSET(KAVRIX_RELATED_DEVICE_S, protocol, 424);
KAVRIX_ASSERT_OFFSET(KAVRIX_RELATED_DEVICE_S, linkedButton, 460);

/* At most 64 entries a call. */
typedef struct {
    uint32_t count;
    uint32_t reserved;
    KAVRIX_RELATED_DEVICE_S* entries;
} KAVRIX_RELATED_DEVICE_LIST_S;
KAVRIX_ASSERT_OFFSET(KAVRIX_RELATED_DEVICE_LIST_S, entries, 8);

typedef struct {
    uint32_t id[2];
    uint32_t code; /* 0 success */
    uint8_t reserved[64];
} KAVRIX_RELATED_RESULT_S;
KAVRIX_ASSERT_SIZE(KAVRIX_RELATED_RESULT_S, 76);

/* The caller gives room for 64 entries, the SDK sets the count. */
typedef struct {
    uint32_t count;
    uint32_t reserved;
    KAVRIX_RELATED_RESULT_S* entries;
} KAVRIX_RELATED_RESULT_LIST_S;
KAVRIX_ASSERT_OFFSET(KAVRIX_RELATED_RESULT_LIST_S, entries, 8);

int32_t KAVRIX_GetSystemTimeCfg(void* login, ORMIX_MW_SYSTEM_TIME_INFO* time);
int32_t KAVRIX_SetSystemTimeCfg(void* login, const ORMIX_MW_SYSTEM_TIME_INFO* time);
int32_t KAVRIX_GetSNMPInfo(void* login, KAVRIX_SNMP_INFO_S* info);
int32_t KAVRIX_SetSNMPInfo(void* login, const KAVRIX_SNMP_INFO_S* info);
/* ONVIF authentication: 0 standard, 1 compatible. */
int32_t KAVRIX_GetAuthModeInfo(void* login, int32_t channel, int32_t* mode);
int32_t KAVRIX_SetAuthModeInfo(void* login, int32_t channel, int32_t mode);
int32_t KAVRIX_GetNetWorkCloudInfo(void* login, KAVRIX_CLOUD_INFO_S* info);
int32_t KAVRIX_SetNetWorkCloudInfo(void* login, const KAVRIX_CLOUD_INFO_S* info);
int32_t KAVRIX_UnRegCloud(void* login, const char* userName);
int32_t KAVRIX_SetDeviceLocationInfo(void* login, const KAVRIX_DEVICE_LOCATION_S* location);
int32_t KAVRIX_DelAllRelatedDeviceInfo(void* login);
/* KAVRIX_RELATED_DEVICE_LIST_S in, KAVRIX_RELATED_RESULT_LIST_S out */
int32_t KAVRIX_AddRelatedDeviceInfo(void* login, const void* list, void* results);

/* ---- Maintenance and files --------------------------------------------------------------------------- */

typedef struct {
    int32_t containerKind; /* 1 */
    int32_t action;        /* 7 */
    uint8_t reserved[256];
} KAVRIX_CONTAINER_INFO_S, *LPKAVRIX_CONTAINER_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_CONTAINER_INFO_S, 264);

typedef struct {
    int32_t count;
    int32_t reserved1;
    KAVRIX_CONTAINER_INFO_S* containers;
    uint8_t reserved2[256];
} KAVRIX_FORMAT_CONTAINER_INFO_S, *LPKAVRIX_FORMAT_CONTAINER_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_FORMAT_CONTAINER_INFO_S, 272);
KAVRIX_ASSERT_OFFSET(KAVRIX_FORMAT_CONTAINER_INFO_S, containers, 8);

typedef struct {
    char url[512];
    int32_t mode;   /* 1 */
    char path[260]; /* without extension: ".tgz" is added */
    uint8_t reserved[272];
} KAVRIX_DOWNLOAD_FILE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_DOWNLOAD_FILE_S, 1048);
KAVRIX_ASSERT_OFFSET(KAVRIX_DOWNLOAD_FILE_S, path, 516);

int32_t KAVRIX_Reboot(void* login);
/* Mode 0 keeps network settings and users, 1 resets everything. */
int32_t KAVRIX_RestoreConfig_V30(void* login, int32_t mode);
int32_t KAVRIX_FormatContainers(void* login, const KAVRIX_FORMAT_CONTAINER_INFO_S* request);

/* The diagnosis pack is named by what follows the last "=" of its URL. */
int32_t KAVRIX_GetSysDiagnosisFileUrl(void* login, int32_t zero, char url[256]);
/* Status: 0 failed, 1 packing, 2 ready. */
int32_t KAVRIX_QueryPackStatus(void* login, const char* pack, int32_t* status);
int32_t KAVRIX_DownloadFileStream(void* login, const KAVRIX_DOWNLOAD_FILE_S* request);

int32_t KAVRIX_GetConfigFile(void* login, const char* path);
int32_t KAVRIX_SetConfigFile(void* login, const char* path);
/* The key, in the local 8-bit encoding, protects the files of the _V30 calls of this login. */
int32_t KAVRIX_SetConfigFileKey(void* login, const char* key);
int32_t KAVRIX_GetConfigFile_V30(void* login, const char* path);
int32_t KAVRIX_SetConfigFile_V30(void* login, const char* path);
/* A picture for the on-screen display: BMP or PNG, at most 64 KB. The path is in the local 8-bit encoding. */
int32_t KAVRIX_ImportFile(void* login, int32_t channel, const char* path);

/* ---- Upgrade ----------------------------------------------------------------------------------------- */

typedef enum {
    KAVRIX_UPGRADE_READY = 3, /* ready for or receiving the firmware */
    KAVRIX_UPGRADE_WRITING = 4,
    KAVRIX_UPGRADE_FAILED = 5,
    KAVRIX_UPGRADE_DONE = 8,
    KAVRIX_UPGRADE_WRONG_MODEL = 10,
    KAVRIX_UPGRADE_TIMED_OUT = 12
} KAVRIX_UPGRADE_STATE_E;

typedef struct {
    uint8_t reserved[64];
} KAVRIX_UPGRADE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_UPGRADE_S, 64);

typedef struct {
    int32_t dwStatus; /* KAVRIX_UPGRADE_STATE_E; any other value means under way */
    int32_t percent;
    int32_t channel;
    uint8_t reserved[256];
} stUpgradeStatus;
KAVRIX_ASSERT_SIZE(stUpgradeStatus, 268);

typedef struct {
    int32_t kind;         /* 3 */
    int32_t channelCount; /* 0: the recorder itself */
    int32_t channels[512];
    char path[384]; /* in the local 8-bit encoding, with backslashes for slashes */
} KAVRIX_UPGRADE_CHANNELS_S;
KAVRIX_ASSERT_SIZE(KAVRIX_UPGRADE_CHANNELS_S, 2440);
KAVRIX_ASSERT_OFFSET(KAVRIX_UPGRADE_CHANNELS_S, path, 2056);

/* Prepares the device for its firmware; both take a zeroed KAVRIX_UPGRADE_S. */
int32_t KAVRIX_UpgradeDevice(void* login, int32_t three, void* upgrade);
/* Returns when the transfer has ended. The path is in the local 8-bit encoding. */
int32_t KAVRIX_UploadDeviceFirmware(void* login, const char* path, void* upgrade);
/* Channel 0 is the device itself. */
int32_t KAVRIX_GetUpgradeStatus(void* login, int32_t channel, stUpgradeStatus* status);
int32_t KAVRIX_UpgradeDeviceChl(void* login, const KAVRIX_UPGRADE_CHANNELS_S* request, char result[512]);

/* ---- Channels and alarm outputs ---------------------------------------------------------------------- */

typedef struct {
    int32_t id;
    int32_t reserved1;
    int32_t status; /* 1 online */
    int32_t reserved2;
    char name[64];
    int32_t reserved3;
} KAVRIX_CHANNEL_S;
KAVRIX_ASSERT_SIZE(KAVRIX_CHANNEL_S, 84);
KAVRIX_ASSERT_OFFSET(KAVRIX_CHANNEL_S, status, 8);
KAVRIX_ASSERT_OFFSET(KAVRIX_CHANNEL_S, name, 16);

typedef struct {
    int32_t id;
    int32_t reserved1;
    int32_t status; /* 0 offline, 1 online, 2 unused */
    int32_t reserved2;
    int32_t lapi; /* 1: configured by LAPI requests */
    uint8_t reserved3[76];
    char name[136];
    uint32_t access;
    uint8_t reserved4[28];
} KAVRIX_CHANNEL_EX_S;
KAVRIX_ASSERT_SIZE(KAVRIX_CHANNEL_EX_S, 264);
KAVRIX_ASSERT_OFFSET(KAVRIX_CHANNEL_EX_S, lapi, 16);
KAVRIX_ASSERT_OFFSET(KAVRIX_CHANNEL_EX_S, name, 96);
KAVRIX_ASSERT_OFFSET(KAVRIX_CHANNEL_EX_S, access, 232);

/* The camera behind a channel. */
typedef struct {
    int32_t channel;
    char model[64];
    char serial[64];
    char version[64];
    uint8_t reserved[640];
} KAVRIX_CHANNEL_BASIC_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_CHANNEL_BASIC_INFO_S, 836);
KAVRIX_ASSERT_OFFSET(KAVRIX_CHANNEL_BASIC_INFO_S, serial, 68);
KAVRIX_ASSERT_OFFSET(KAVRIX_CHANNEL_BASIC_INFO_S, version, 132);

/* An encoder channel of a display controller; its number is its place in the list, from 0. */
typedef struct {
    int32_t reserved1[3];
    int32_t status; /* 1 usable */
    int32_t reserved2;
    char name[64];
    uint8_t reserved3[128];
} KAVRIX_XW_VIDEO_IN_INFO_S, *LPKAVRIX_XW_VIDEO_IN_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_XW_VIDEO_IN_INFO_S, 212);
KAVRIX_ASSERT_OFFSET(KAVRIX_XW_VIDEO_IN_INFO_S, status, 12);
KAVRIX_ASSERT_OFFSET(KAVRIX_XW_VIDEO_IN_INFO_S, name, 20);

typedef struct {
    uint32_t count; /* in: room, out: filled */
    uint32_t reserved1;
    KAVRIX_XW_VIDEO_IN_INFO_S* entries;
    uint8_t reserved2[120];
} KAVRIX_XW_CHANNELS_LIST_S, *LPKAVRIX_XW_CHANNELS_LIST_S;
KAVRIX_ASSERT_SIZE(KAVRIX_XW_CHANNELS_LIST_S, 136);
KAVRIX_ASSERT_OFFSET(KAVRIX_XW_CHANNELS_LIST_S, entries, 8);

typedef struct {
    int32_t id; /* source number x 100 + output number; source 0 is the recorder itself */
    uint8_t reserved[676];
} KAVRIX_ALARM_OUTPUT_S;
KAVRIX_ASSERT_SIZE(KAVRIX_ALARM_OUTPUT_S, 680);

/* Both lists take the room in `count` and leave there how many entries they filled. */
int32_t KAVRIX_QueryVideoChlDetailList(void* login, int32_t* count, KAVRIX_CHANNEL_S* entries);
int32_t KAVRIX_QueryVideoChlDetailListEx(void* login, int32_t* count, KAVRIX_CHANNEL_EX_S* entries);
int32_t KAVRIX_GetDevChlBasicInfo(void* login, int32_t channel, KAVRIX_CHANNEL_BASIC_INFO_S* info);
int32_t KAVRIX_XW_GetChannelsInfoList(void* login, KAVRIX_XW_CHANNELS_LIST_S* list);

void* KAVRIX_FindDevChnList(void* login, int32_t channel, int32_t kind);
/* Fills a KAVRIX_ALARM_OUTPUT_S; 1 while there is an entry. */
int32_t KAVRIX_FindNextDevChn(void* find, void* entry, int32_t size, int32_t* returned);
int32_t KAVRIX_FindCloseDevChn(void* find);

/* ---- LAPI requests and streams ----------------------------------------------------------------------- */

typedef struct {
    int32_t channel;
    int32_t streamKind; /* 0 */
    int32_t linkMode;   /* 1 */
    int32_t reserved1;
    void* window;
    uint8_t reserved2[264];
} KAVRIX_REAL_PLAY_S;
KAVRIX_ASSERT_SIZE(KAVRIX_REAL_PLAY_S, 288);
KAVRIX_ASSERT_OFFSET(KAVRIX_REAL_PLAY_S, window, 16);

/* 1 also when the device refuses in its reply, which must be released. */
int32_t KAVRIX_HttpSendWithWait(void* login, const char* path, int32_t method, const char* body, char** reply,
                                int32_t* length);
int32_t KAVRIX_HttpSendDataFree(char* reply);

int32_t KAVRIX_GetStreamUrl(void* login, int32_t channel, int32_t zero, char url[512]);
void* KAVRIX_RealPlayByUrl(void* login, const char* url, const KAVRIX_REAL_PLAY_S* request, void* null1,
                           void* null2);
/* Pictures of 56 bytes arrive on the stream's own thread. */
int32_t KAVRIX_SetPlayDecodeVideoCB(void* play, void (*callback)(void* play, void* picture, void* user),
                                    int32_t zero, void* user);
/* No picture arrives after it has returned. */
int32_t KAVRIX_StopRealPlay(void* play);

#ifdef __cplusplus
}
#endif
