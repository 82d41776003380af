/*
 * Lays out the records that a program and a device exchange as raw memory. The structs use
 * fixed-width numbers and character arrays, and small records are nested in lists inside larger
 * ones. Assertions behind the structs pin the sizes and chosen offsets, so a field that is added,
 * removed or resized stops the build instead of shifting what follows. New fields have to be cut
 * out of reserved bytes. Most lists are a fixed array with a count, which a reader limits to the
 * array's length before it loops.
 */
#pragma once

/* Configuration and capability records of the device SDK. All numbers are little-endian; texts are UTF-8 and
 * end with a zero unless they fill their field. Start from a zeroed record (`KAVRIX_DST_CFG_S cfg{};`), and
 * write back what was read: devices keep data of their own in the reserved bytes. Counts come from the device
 * and can exceed the room of their list. Include KavrixSDK.h, which brings the types and assertions used
 * here.
 */

/* ---- The device as a whole --------------------------------------------------------------------------- */

/* How a network card gets its address. */
typedef enum KAVRIX_ADDRESS_MODE_E {
    /* The records hold these values in a uint32_t, not in the enum type, whose width is up to the
       compiler. A number read from a device can lie outside the three. */
    KAVRIX_ADDRESS_STATIC = 0,
    KAVRIX_ADDRESS_PPPOE = 1,
    KAVRIX_ADDRESS_DHCP = 2,
} KAVRIX_ADDRESS_MODE_E;

typedef struct KAVRIX_NETWORK_CARD_S {
    uint32_t cardId; /* from 1, by position */
    uint8_t reserved1[256];
    uint32_t cardSelector;
    uint8_t reserved2[440];
    uint32_t workingMode;
    uint32_t addressMode; /* KAVRIX_ADDRESS_MODE_E */
    char pppoeUserName[64];
    /* Room differs from text to text: 132 bytes here, 64 for the user name. Take the limit of a
       copy from sizeof of the field itself. */
    char pppoePassword[132];
    char ipAddress[64];
    char subnetMask[64];
    char gateway[64];
    uint8_t reserved3[2536];
} KAVRIX_NETWORK_CARD_S;
/* The parts add up: gateway ends at 1036 + 64 = 1100, and the 2536 reserved bytes lead to 3636. A
   field carved out of them must shorten them by its own size. */
KAVRIX_ASSERT_SIZE(KAVRIX_NETWORK_CARD_S, 3636);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_CARD_S, cardSelector, 260);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_CARD_S, workingMode, 704);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_CARD_S, addressMode, 708);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_CARD_S, pppoeUserName, 712);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_CARD_S, pppoePassword, 776);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_CARD_S, ipAddress, 908);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_CARD_S, subnetMask, 972);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_CARD_S, gateway, 1036);

typedef struct KAVRIX_NETWORK_CARDS_S {
    uint32_t cardNum;
    uint32_t reserved1;
    uint32_t cardSelector; /* recorders: only cards with the same selector can be edited */
    /* Card n, counted from 0, starts at 12 + 3636 * n, the second one at 3648. A change to the
       card's size would move all later cards and the end of this record: 12 + 8 * 3636 + 128 =
       29228. */
    KAVRIX_NETWORK_CARD_S cards[8];
    uint8_t reserved2[128];
} KAVRIX_NETWORK_CARDS_S;
KAVRIX_ASSERT_SIZE(KAVRIX_NETWORK_CARDS_S, 29228);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_CARDS_S, cardSelector, 8);
KAVRIX_ASSERT_OFFSET(KAVRIX_NETWORK_CARDS_S, cards, 12);

/* Working modes that the network card accepts. */
typedef struct KAVRIX_NIC_CAP_S {
    uint8_t reserved1[40];
    uint32_t workingModeNum;
    /* 152 is the room to the end of the record, (652 - 44) / 4, and no promise that so many modes
       exist; workingModeNum tells how many entries count. */
    uint32_t workingModes[152];
} KAVRIX_NIC_CAP_S;
KAVRIX_ASSERT_SIZE(KAVRIX_NIC_CAP_S, 652);
KAVRIX_ASSERT_OFFSET(KAVRIX_NIC_CAP_S, workingModeNum, 40);
KAVRIX_ASSERT_OFFSET(KAVRIX_NIC_CAP_S, workingModes, 44);

/* Has the same size as KAVRIX_NIC_CAP_S, 652 bytes, so a size check can't tell the two apart when
   the wrong one is passed. */
typedef struct KAVRIX_DNS_CFG_S {
    uint8_t reserved1[8];
    char preferredServer[260];
    char alternateServer[260];
    uint8_t reserved2[124];
} KAVRIX_DNS_CFG_S;
KAVRIX_ASSERT_SIZE(KAVRIX_DNS_CFG_S, 652);
KAVRIX_ASSERT_OFFSET(KAVRIX_DNS_CFG_S, preferredServer, 8);
KAVRIX_ASSERT_OFFSET(KAVRIX_DNS_CFG_S, alternateServer, 268);

typedef struct KAVRIX_DEVICE_PORT_S {
    uint32_t httpPort;
    uint32_t httpsPort;
    uint8_t reserved1[68];
} KAVRIX_DEVICE_PORT_S;
KAVRIX_ASSERT_SIZE(KAVRIX_DEVICE_PORT_S, 76);
KAVRIX_ASSERT_OFFSET(KAVRIX_DEVICE_PORT_S, httpsPort, 4);

typedef struct KAVRIX_VRP_CFG_S {
    uint32_t enabled;
    /* An input even when the record is being read: a record that was merely zeroed isn't ready for
       the call. */
    uint32_t request; /* the caller sets 255 before it reads */
    uint32_t authentication;
    uint8_t reserved1[8];
    char userName[64];
    char password[256];
    /* These four bytes move serverAddress from 340, where password ends, to 344. */
    uint8_t reserved2[4];
    char serverAddress[64];
    uint32_t serverPort;
    uint8_t reserved3[452];
} KAVRIX_VRP_CFG_S;
KAVRIX_ASSERT_SIZE(KAVRIX_VRP_CFG_S, 864);
KAVRIX_ASSERT_OFFSET(KAVRIX_VRP_CFG_S, authentication, 8);
KAVRIX_ASSERT_OFFSET(KAVRIX_VRP_CFG_S, userName, 20);
KAVRIX_ASSERT_OFFSET(KAVRIX_VRP_CFG_S, password, 84);
KAVRIX_ASSERT_OFFSET(KAVRIX_VRP_CFG_S, serverAddress, 344);
KAVRIX_ASSERT_OFFSET(KAVRIX_VRP_CFG_S, serverPort, 408);

typedef struct KAVRIX_NTP_CFG_S {
    int64_t filled; /* 1 when the sender gives settings; not the device's */
    int32_t enabled;
    /* Written out so that addressKind falls on 16 whether the compiler aligns 64-bit numbers to 4
       or to 8 bytes. */
    uint8_t reserved1[4];
    /* Tells which of the two texts below counts. The values skip 1, so this is no yes-or-no flag:
       compare with 0 and 2. */
    int64_t addressKind; /* 0 ipAddress, 2 domainName */
    char ipAddress[64];
    char domainName[64];
    int64_t port;
    int64_t interval; /* seconds */
    uint8_t reserved2[1408];
} KAVRIX_NTP_CFG_S;
KAVRIX_ASSERT_SIZE(KAVRIX_NTP_CFG_S, 1576);
KAVRIX_ASSERT_OFFSET(KAVRIX_NTP_CFG_S, enabled, 8);
KAVRIX_ASSERT_OFFSET(KAVRIX_NTP_CFG_S, addressKind, 16);
KAVRIX_ASSERT_OFFSET(KAVRIX_NTP_CFG_S, ipAddress, 24);
KAVRIX_ASSERT_OFFSET(KAVRIX_NTP_CFG_S, domainName, 88);
KAVRIX_ASSERT_OFFSET(KAVRIX_NTP_CFG_S, port, 152);
KAVRIX_ASSERT_OFFSET(KAVRIX_NTP_CFG_S, interval, 160);

typedef struct KAVRIX_NTP_MODE_S {
    /* Compare with 3; a test for non-zero would take other modes for NTP as well. */
    int32_t mode; /* 3 the clock follows NTP, anything else it does not */
    uint8_t reserved1[256];
} KAVRIX_NTP_MODE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_NTP_MODE_S, 260);

/* Start and end are rules for any year, not dates. Month 3, week 5, weekday 0 and hour 2 mean the
   last Sunday of March at 2 o'clock. Week 5 also fits months in which that weekday comes four
   times. */
typedef struct KAVRIX_DST_CFG_S {
    uint32_t enabled;
    uint32_t startMonth;   /* 1 to 12 */
    uint32_t startWeek;    /* 1 to 5 of the month, 5 is the last */
    uint32_t startWeekday; /* 0 Sunday to 6 Saturday */
    uint32_t startHour;
    uint32_t endMonth;
    uint32_t endWeek;
    uint32_t endWeekday;
    uint32_t endHour;
    uint32_t bias; /* minutes */
    uint8_t reserved1[128];
} KAVRIX_DST_CFG_S;
KAVRIX_ASSERT_SIZE(KAVRIX_DST_CFG_S, 168);
KAVRIX_ASSERT_OFFSET(KAVRIX_DST_CFG_S, startHour, 16);
KAVRIX_ASSERT_OFFSET(KAVRIX_DST_CFG_S, endMonth, 20);
KAVRIX_ASSERT_OFFSET(KAVRIX_DST_CFG_S, bias, 36);

typedef struct KAVRIX_DEV_UTC_TIME_S {
    uint8_t reserved1[8];
    /* Local time needs the zone added, and the bias of KAVRIX_DST_CFG_S, in minutes, while
       daylight saving is in force: a bias of 60 adds 3600 seconds. */
    int64_t seconds; /* since 1970, never with daylight saving */
    uint8_t reserved2[224];
} KAVRIX_DEV_UTC_TIME_S;
KAVRIX_ASSERT_SIZE(KAVRIX_DEV_UTC_TIME_S, 240);
KAVRIX_ASSERT_OFFSET(KAVRIX_DEV_UTC_TIME_S, seconds, 8);

typedef struct KAVRIX_STORAGE_INFO_S {
    uint8_t reserved1[7052];
    /* Unsigned, so check that it doesn't exceed totalMB before you subtract: 0 - 100 would give
       4294967196 MB in use. */
    uint32_t remainMB;
    uint32_t totalMB;
    uint8_t reserved2[64];
    /* The values from 4 to 8 have no meaning written down here; show them as some other state, not
       as normal. */
    int32_t status; /* 0 no card, 1 unformatted, 2 formatting, 3 normal, ... 8 */
    uint8_t reserved3[32936];
} KAVRIX_STORAGE_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_STORAGE_INFO_S, 40064);
KAVRIX_ASSERT_OFFSET(KAVRIX_STORAGE_INFO_S, remainMB, 7052);
KAVRIX_ASSERT_OFFSET(KAVRIX_STORAGE_INFO_S, totalMB, 7056);
KAVRIX_ASSERT_OFFSET(KAVRIX_STORAGE_INFO_S, status, 7124);

/* What the card records. Streams: 0 main, 1 sub. */
typedef struct KAVRIX_CHL_STORAGE_STRATEGY_S {
    int32_t request;    /* written as 0 */
    int32_t recordMode; /* 0 manual and alarm recording, 1 scheduled or alarm recording */
    int32_t reserved1;
    /* The three stream fields are separate choices. alarmStream matters in both record modes,
       since both record on an alarm. */
    int32_t scheduledStream;
    int32_t manualStream;
    int32_t alarmStream;
    uint8_t reserved2[1296];
} KAVRIX_CHL_STORAGE_STRATEGY_S;
KAVRIX_ASSERT_SIZE(KAVRIX_CHL_STORAGE_STRATEGY_S, 1320);
KAVRIX_ASSERT_OFFSET(KAVRIX_CHL_STORAGE_STRATEGY_S, recordMode, 4);
KAVRIX_ASSERT_OFFSET(KAVRIX_CHL_STORAGE_STRATEGY_S, scheduledStream, 12);
KAVRIX_ASSERT_OFFSET(KAVRIX_CHL_STORAGE_STRATEGY_S, manualStream, 16);
KAVRIX_ASSERT_OFFSET(KAVRIX_CHL_STORAGE_STRATEGY_S, alarmStream, 20);

typedef struct KAVRIX_RESET_PWD_EMAIL_S {
    char address[256];
    uint8_t reserved1[512];
} KAVRIX_RESET_PWD_EMAIL_S;
KAVRIX_ASSERT_SIZE(KAVRIX_RESET_PWD_EMAIL_S, 768);

/* ---- Picture ----------------------------------------------------------------------------------------- */

typedef struct KAVRIX_IMAGE_ENHANCE_S {
    int32_t brightness;
    int32_t contrast;
    int32_t saturation;
    int32_t sharpness;
    int32_t imageRotation;
    int32_t noiseReduce2D;
    int32_t noiseReduce3D;
    uint8_t reserved1[252];
} KAVRIX_IMAGE_ENHANCE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_IMAGE_ENHANCE_S, 280);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_ENHANCE_S, imageRotation, 16);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_ENHANCE_S, noiseReduce3D, 24);

/* Settings come in groups with reserved blocks between them: iris, shutter, gain, wide dynamic
   range, metering, day and night. Copying a run of fields as one block would take such a gap
   along, so go field by field. */
typedef struct KAVRIX_IMAGE_EXPOSURE_S {
    int32_t mode;
    int32_t compensationLevel; /* -100 to 100 */
    int32_t hlcSensitivity;
    int32_t iris;
    int32_t minIris;
    int32_t maxIris;
    uint8_t reserved1[128];
    /* The larger number is the shorter time: 25 is 1/25 s and 1000 is 1/1000 s. Turn the values
       into durations before you compare them as such, and handle 0 first, since it would divide by
       zero. */
    int32_t shutter; /* N for 1/N s, 0 automatic; also in the next two and in slowestShutter */
    int32_t minShutter;
    int32_t maxShutter;
    int32_t isEnableSlowShutter;
    int32_t slowestShutter;
    uint8_t reserved2[128];
    int32_t gain;
    int32_t minGain;
    int32_t maxGain;
    uint8_t reserved3[128];
    int32_t wideDynamicMode;
    int32_t wideDynamicLevel;
    int32_t wideDynamicOpenSensitivity;
    int32_t wideDynamicCloseSensitivity;
    int32_t wideDynamicAntiFlicker;
    uint8_t reserved4[128];
    int32_t meteringMode;
    int32_t meteringRefBrightness;
    int32_t meteringHoldTime;
    /* The rectangle is split: left and top lie at 600 and 604, right and bottom behind a reserved
       block at 736 and 740. It can't be read or written as four numbers in a row. */
    int32_t meteringLeft;
    int32_t meteringTop;
    uint8_t reserved5[128];
    int32_t meteringRight;
    int32_t meteringBottom;
    uint8_t reserved6[384];
    int32_t dayNightMode;
    int32_t dayNightSensitivity;
    int32_t dayNightTime; /* seconds */
    uint8_t reserved7[128];
    int32_t aeRecoveryTime;
    uint8_t reserved8[252];
} KAVRIX_IMAGE_EXPOSURE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_IMAGE_EXPOSURE_S, 1524);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_EXPOSURE_S, maxIris, 20);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_EXPOSURE_S, shutter, 152);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_EXPOSURE_S, slowestShutter, 168);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_EXPOSURE_S, gain, 300);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_EXPOSURE_S, wideDynamicMode, 440);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_EXPOSURE_S, wideDynamicAntiFlicker, 456);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_EXPOSURE_S, meteringMode, 588);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_EXPOSURE_S, meteringLeft, 600);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_EXPOSURE_S, meteringRight, 736);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_EXPOSURE_S, dayNightMode, 1128);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_EXPOSURE_S, aeRecoveryTime, 1268);

/* Smart illumination. */
typedef struct KAVRIX_IMAGE_LAMP_S {
    int32_t enabled;
    int32_t type;
    int32_t mode;
    /* Half brightness is 500 on one kind of channel and 5 on the other. A value carried from one
       to the other needs the factor 100, or the lamp ends up nearly dark or out of range. */
    int32_t nearLevel; /* 0 to 1000; 0 to 10 on channels that are set over HTTP */
    int32_t middleLevel;
    int32_t farLevel;
    int32_t superFarLevel;
    int32_t laserAngle;
    uint8_t reserved1[256];
} KAVRIX_IMAGE_LAMP_S;
KAVRIX_ASSERT_SIZE(KAVRIX_IMAGE_LAMP_S, 288);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_LAMP_S, nearLevel, 12);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_LAMP_S, laserAngle, 28);

typedef struct KAVRIX_WHITE_BALANCE_S {
    int32_t mode;
    int32_t redOffset; /* -127 to 127 */
    int32_t blueOffset;
    uint8_t reserved1[256];
} KAVRIX_WHITE_BALANCE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_WHITE_BALANCE_S, 268);
KAVRIX_ASSERT_OFFSET(KAVRIX_WHITE_BALANCE_S, blueOffset, 8);

/* What one type of lamp can do. The five flags follow the order of the levels and the laser angle
   in KAVRIX_IMAGE_LAMP_S, and they can differ between the types of one device, so look them up
   again when the type changes. */
typedef struct KAVRIX_LAMP_TYPE_CAP_S {
    int32_t lampType;
    uint32_t ctrlModeNum;
    int32_t ctrlModes[16];
    int32_t nearLevelSupported;
    int32_t midLevelSupported;
    int32_t farLevelSupported;
    int32_t superFarLevelSupported;
    int32_t laserAngleSupported;
    uint8_t reserved1[520];
} KAVRIX_LAMP_TYPE_CAP_S;
KAVRIX_ASSERT_SIZE(KAVRIX_LAMP_TYPE_CAP_S, 612);
KAVRIX_ASSERT_OFFSET(KAVRIX_LAMP_TYPE_CAP_S, ctrlModes, 8);
KAVRIX_ASSERT_OFFSET(KAVRIX_LAMP_TYPE_CAP_S, nearLevelSupported, 72);
KAVRIX_ASSERT_OFFSET(KAVRIX_LAMP_TYPE_CAP_S, laserAngleSupported, 88);

/* What of the picture can be set. The lists without a known end have the room up to the next field. */
typedef struct tagKAVRIXImageCapabilities {
    uint8_t reserved1[8];
    uint32_t rotationNum;
    int32_t rotationModes[16];
    int32_t sharpnessSupported;
    int32_t nr2DSupported;
    int32_t nr3DSupported;
    uint8_t reserved2[660];
    uint32_t lampTypeNum;
    /* Entries are 612 bytes long: 752 + 16 * 612 + 512 = 11056, where compensationSupported must
       lie. */
    KAVRIX_LAMP_TYPE_CAP_S lampTypes[16];
    uint8_t reserved3[512];
    int32_t compensationSupported;
    uint32_t exposureModeNum;
    int32_t exposureModes[16];
    int32_t irisSupported;
    uint8_t reserved4[68];
    /* Unsigned, while gain in KAVRIX_IMAGE_EXPOSURE_S is signed. Convert to one type before
       comparing: next to an unsigned limit, -1 counts as 4294967295. */
    uint32_t gainMin;
    uint32_t gainMax;
    int32_t hlcSensitivitySupported;
    int32_t meteringFlag1; /* metering is supported when both flags are set */
    uint8_t reserved5[4];
    int32_t meteringFlag2;
    uint8_t reserved6[64];
    int32_t shutterSupported;
    uint8_t reserved7[4];
    uint32_t shutterNum;
    /* The room up to slowShutterSupported: (11412 - 11300) / 4 = 28. */
    int32_t shutters[28];
    int32_t slowShutterSupported;
    uint32_t slowestShutterNum;
    /* Found in the same way: (11996 - 11420) / 4 = 144 places, far more than the count need ask
       for. */
    int32_t slowestShutters[144];
    int32_t wdrSupported;
    uint32_t wdrModeNum;
    int32_t wdrModes[156];
    int32_t dayNightSupported;
    uint32_t dayNightModeNum;
    int32_t dayNightModes[16];
    int32_t dayNightSensitivitySupported;
    int32_t dayNightTimeSupported;
    uint8_t reserved8[1024];
    uint32_t whiteBalanceModeNum;
    int32_t whiteBalanceModes[144];
    int32_t sceneSupported;
    uint8_t reserved9[4];
    uint32_t sceneTypeNum;
    int32_t sceneTypes[16];
    uint8_t reserved10[4];
    uint32_t sceneCondNum;
    /* Runs to the end of the record: (15328 - 14396) / 4 = 233. */
    int32_t sceneConds[233]; /* 0 illumination range, 1 elevation range */
} tagKAVRIXImageCapabilities, KAVRIX_IMAGE_CAP_S;
/* A forward declaration must use the tag tagKAVRIXImageCapabilities. KAVRIX_IMAGE_CAP_S is a
   typedef for it, and declaring a struct of that name ahead would clash. */
KAVRIX_ASSERT_SIZE(KAVRIX_IMAGE_CAP_S, 15328);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, rotationNum, 8);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, sharpnessSupported, 76);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, lampTypeNum, 748);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, lampTypes, 752);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, compensationSupported, 11056);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, irisSupported, 11128);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, gainMin, 11200);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, meteringFlag1, 11212);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, meteringFlag2, 11220);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, shutterSupported, 11288);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, shutterNum, 11296);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, slowShutterSupported, 11412);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, slowestShutters, 11420);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, wdrSupported, 11996);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, dayNightSupported, 12628);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, dayNightTimeSupported, 12704);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, whiteBalanceModeNum, 13732);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, sceneSupported, 14312);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, sceneTypeNum, 14320);
KAVRIX_ASSERT_OFFSET(KAVRIX_IMAGE_CAP_S, sceneCondNum, 14392);

/* One number about scenes: the template in force, the template in use, or whether the schedule is on. */
typedef struct KAVRIX_SCENE_VALUE_S {
    /* The record doesn't say which of the three numbers it carries; the caller has to know from
       its request. */
    int32_t value;
    uint8_t reserved1[256];
} KAVRIX_SCENE_VALUE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_SCENE_VALUE_S, 260);

typedef struct KAVRIX_SCENE_TEMPLATE_S {
    char name[128];
    uint32_t enabled; /* takes part in the schedule */
    /* The template's own number, kept apart from its position in the list. Don't take one for the
       other. */
    uint32_t templateIndex;
    uint32_t sceneType;
    uint8_t reserved1[8];
    /* Eight characters and the zero need 9 of the 16 bytes. Fixed width with leading zeros lets
       times be compared as text: "08:00:00" sorts before "17:30:00". */
    char startTime[16]; /* "hh:mm:ss" */
    char endTime[16];
    uint8_t reserved2[8];
    /* The pair for condition 0 of sceneConds; elevationStart and elevationEnd belong to condition
       1. Both pairs are present in every template, whatever the device supports. */
    uint32_t illuminationStart; /* 0 to 100 */
    uint32_t illuminationEnd;
    uint8_t reserved3[260];
    uint32_t elevationStart; /* 0 to 90 */
    uint32_t elevationEnd;
    uint8_t reserved4[3252];
} KAVRIX_SCENE_TEMPLATE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_SCENE_TEMPLATE_S, 3716);
KAVRIX_ASSERT_OFFSET(KAVRIX_SCENE_TEMPLATE_S, enabled, 128);
KAVRIX_ASSERT_OFFSET(KAVRIX_SCENE_TEMPLATE_S, templateIndex, 132);
KAVRIX_ASSERT_OFFSET(KAVRIX_SCENE_TEMPLATE_S, sceneType, 136);
KAVRIX_ASSERT_OFFSET(KAVRIX_SCENE_TEMPLATE_S, startTime, 148);
KAVRIX_ASSERT_OFFSET(KAVRIX_SCENE_TEMPLATE_S, endTime, 164);
KAVRIX_ASSERT_OFFSET(KAVRIX_SCENE_TEMPLATE_S, illuminationStart, 188);
KAVRIX_ASSERT_OFFSET(KAVRIX_SCENE_TEMPLATE_S, elevationStart, 456);

typedef struct KAVRIX_SCENE_TEMPLATES_S {
    /* Not a count, though it stands where other lists have one. The record gives none, so all five
       templates are there to be looked at: 4 + 5 * 3716 + 256 = 18840. */
    uint32_t reserved1;
    KAVRIX_SCENE_TEMPLATE_S templates[5];
    uint8_t reserved2[256];
} KAVRIX_SCENE_TEMPLATES_S;
KAVRIX_ASSERT_SIZE(KAVRIX_SCENE_TEMPLATES_S, 18840);
KAVRIX_ASSERT_OFFSET(KAVRIX_SCENE_TEMPLATES_S, templates, 4);

/* ---- Encoding and audio ------------------------------------------------------------------------------ */

typedef struct KAVRIX_CAPTURE_MODE_S {
    uint32_t width;
    uint32_t height;
    uint32_t frameRate;
} KAVRIX_CAPTURE_MODE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_CAPTURE_MODE_S, 12);

typedef struct KAVRIX_STREAM_INFO_S {
    uint32_t enabled;
    /* Not enough to find the picture on show: a device may list several main streams. Look for
       streamType 0 together with mainStreamKind 0. */
    uint32_t streamType;     /* 0 main, 1 sub, 2 third */
    uint32_t mainStreamKind; /* of a main stream: 0 the one that is shown */
    uint32_t reserved1;
    uint32_t encodeFormat; /* 0 MJPEG, 1 H.264, 2 H.265 */
    uint32_t width;
    uint32_t height;
    uint32_t bitRate;     /* Kbps */
    uint32_t bitRateType; /* 0 constant, 1 variable */
    uint32_t frameRate;
    uint32_t gopType; /* 0 IP, 1 IBP, 2 IBBP, 3 I */
    uint32_t iFrameInterval;
    uint32_t imageQuality; /* 1 to 9 */
    uint32_t smoothing;    /* 1 to 9 */
    uint32_t smartMode;    /* 0 off, 1 basic, 2 advanced */
} KAVRIX_STREAM_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_STREAM_INFO_S, 60);
KAVRIX_ASSERT_OFFSET(KAVRIX_STREAM_INFO_S, encodeFormat, 16);
KAVRIX_ASSERT_OFFSET(KAVRIX_STREAM_INFO_S, smartMode, 56);

typedef struct KAVRIX_STREAM_CFG_EX_S {
    uint32_t streamNum;
    /* Find a stream by its streamType, not by its position, and look at no more than 16 entries
       even if streamNum is larger. */
    KAVRIX_STREAM_INFO_S streams[16];
} KAVRIX_STREAM_CFG_EX_S;
KAVRIX_ASSERT_SIZE(KAVRIX_STREAM_CFG_EX_S, 964);

typedef struct KAVRIX_RESOLUTION_CAP_S {
    uint32_t width;
    uint32_t height;
    /* The limits belong to this resolution. When the resolution changes, the bit rate has to be
       checked again, as the old value may lie outside the new range. */
    uint32_t bitRateMin; /* Kbps */
    uint32_t bitRateMax;
    uint32_t reserved1;
} KAVRIX_RESOLUTION_CAP_S;
KAVRIX_ASSERT_SIZE(KAVRIX_RESOLUTION_CAP_S, 20);

typedef struct KAVRIX_STREAM_CAP_S {
    uint32_t streamType;
    uint32_t resolutionNum;
    uint32_t reserved1;
    /* Treat 0 as unknown and not as a limit, or no frame rate would be left to choose. */
    uint32_t maxFrameRate; /* with H.264 and H.265; 0 not given */
    uint32_t maxMjpegFrameRate;
    uint8_t reserved2[64];
    KAVRIX_RESOLUTION_CAP_S resolutions[32];
    /* Smart modes are listed by codec: these for encodeFormat 1, the next list for 2. MJPEG has no
       list. The three places suit the values 0 to 2 of smartMode. */
    uint32_t h264SmartModeNum;
    uint32_t h264SmartModes[3];
    uint32_t h265SmartModeNum;
    uint32_t h265SmartModes[3];
} KAVRIX_STREAM_CAP_S;
KAVRIX_ASSERT_SIZE(KAVRIX_STREAM_CAP_S, 756);
KAVRIX_ASSERT_OFFSET(KAVRIX_STREAM_CAP_S, maxFrameRate, 12);
KAVRIX_ASSERT_OFFSET(KAVRIX_STREAM_CAP_S, resolutions, 84);
KAVRIX_ASSERT_OFFSET(KAVRIX_STREAM_CAP_S, h264SmartModeNum, 724);
KAVRIX_ASSERT_OFFSET(KAVRIX_STREAM_CAP_S, h265SmartModeNum, 740);

typedef struct KAVRIX_VIDEO_ENCODE_CAP_S {
    uint8_t reserved1[12];
    uint32_t formatNum;
    uint32_t formats[3];
    uint32_t iFrameIntervalMin;
    uint32_t iFrameIntervalMax;
    uint32_t gopTypeNum;
    uint32_t gopTypes[4];
    uint32_t captureModeNum;
    KAVRIX_CAPTURE_MODE_S captureModes[16];
    uint32_t streamCapNum;
    /* Starts at 256 and takes 16 * 756 = 12096 bytes, so a change to the size of
       KAVRIX_STREAM_CAP_S breaks the assertion here too. */
    KAVRIX_STREAM_CAP_S streamCaps[16]; /* main, sub, third */
    uint8_t reserved2[260];
} KAVRIX_VIDEO_ENCODE_CAP_S;
KAVRIX_ASSERT_SIZE(KAVRIX_VIDEO_ENCODE_CAP_S, 12612);
KAVRIX_ASSERT_OFFSET(KAVRIX_VIDEO_ENCODE_CAP_S, formatNum, 12);
KAVRIX_ASSERT_OFFSET(KAVRIX_VIDEO_ENCODE_CAP_S, iFrameIntervalMin, 28);
KAVRIX_ASSERT_OFFSET(KAVRIX_VIDEO_ENCODE_CAP_S, gopTypeNum, 36);
KAVRIX_ASSERT_OFFSET(KAVRIX_VIDEO_ENCODE_CAP_S, captureModeNum, 56);
KAVRIX_ASSERT_OFFSET(KAVRIX_VIDEO_ENCODE_CAP_S, streamCapNum, 252);
KAVRIX_ASSERT_OFFSET(KAVRIX_VIDEO_ENCODE_CAP_S, streamCaps, 256);

typedef struct KAVRIX_AUDIO_CFG_S {
    /* A switch turned round: a zeroed record has sound on. Invert it for a check box that says
       "enabled". */
    uint32_t audioOff;
    uint32_t reserved1;
    uint32_t audioFormat;
    /* Not in hertz: a rate such as 8000 must be turned into its code before it is written. */
    uint32_t sampleRate; /* a code, 0 for 8 kHz to 7 for 96 kHz */
    uint32_t inputGain;  /* 0 to 255 */
    uint8_t reserved2[4748];
} KAVRIX_AUDIO_CFG_S;
KAVRIX_ASSERT_SIZE(KAVRIX_AUDIO_CFG_S, 4768);
KAVRIX_ASSERT_OFFSET(KAVRIX_AUDIO_CFG_S, audioFormat, 8);
KAVRIX_ASSERT_OFFSET(KAVRIX_AUDIO_CFG_S, inputGain, 16);

typedef struct KAVRIX_AUDIO_FORMAT_CAP_S {
    uint32_t audioFormat;
    uint32_t sampleRateNum;
    uint32_t sampleRates[40];
} KAVRIX_AUDIO_FORMAT_CAP_S;
KAVRIX_ASSERT_SIZE(KAVRIX_AUDIO_FORMAT_CAP_S, 168);

typedef struct KAVRIX_AUDIO_CAP_S {
    uint32_t audioInputNum;
    uint8_t reserved1[2688];
    /* Signed, unlike the other counts of these records. Refuse a negative number before it is
       converted to unsigned, where it would become huge and pass for a full list. */
    int32_t formatCapNum;
    KAVRIX_AUDIO_FORMAT_CAP_S formatCaps[49];
    uint8_t reserved2[96];
} KAVRIX_AUDIO_CAP_S;
KAVRIX_ASSERT_SIZE(KAVRIX_AUDIO_CAP_S, 11024);
KAVRIX_ASSERT_OFFSET(KAVRIX_AUDIO_CAP_S, formatCapNum, 2692);
KAVRIX_ASSERT_OFFSET(KAVRIX_AUDIO_CAP_S, formatCaps, 2696);

/* ---- On-screen display ------------------------------------------------------------------------------- */

typedef struct KAVRIX_OSD_CAP_S {
    uint32_t osdSupported;
    uint32_t fontSizeSupported;
    uint32_t fontColorSupported;
    uint32_t areaNum;
    uint32_t contentNum;
    uint32_t areaContentNum; /* contents of one area */
    /* The three counts stand in the reverse order of their lists: content types, times, dates
       here, but dates, times, content types below. Pair them by name, not by position. */
    uint32_t contentTypeNum;
    uint32_t timeFormatNum;
    uint32_t dateFormatNum;
    uint32_t dateFormats[15];
    uint32_t timeFormats[7];
    uint32_t contentTypes[33];
    uint32_t fontStyleNum;
    uint8_t reserved1[16];
    uint32_t fontStyles[132];
} KAVRIX_OSD_CAP_S;
KAVRIX_ASSERT_SIZE(KAVRIX_OSD_CAP_S, 804);
KAVRIX_ASSERT_OFFSET(KAVRIX_OSD_CAP_S, dateFormats, 36);
KAVRIX_ASSERT_OFFSET(KAVRIX_OSD_CAP_S, timeFormats, 96);
KAVRIX_ASSERT_OFFSET(KAVRIX_OSD_CAP_S, contentTypes, 124);
KAVRIX_ASSERT_OFFSET(KAVRIX_OSD_CAP_S, fontStyleNum, 256);
KAVRIX_ASSERT_OFFSET(KAVRIX_OSD_CAP_S, fontStyles, 276);

typedef struct KAVRIX_OSD_CONTENT_INFO_S {
    uint32_t contentType; /* 0 ends the list */
    /* 67 bytes of text and the zero. With three-byte characters that is 22 of them, 66 bytes; cut
       a longer text between characters, or the last one becomes invalid UTF-8. */
    char text[68];        /* UTF-8, always terminated */
} KAVRIX_OSD_CONTENT_INFO_S;
KAVRIX_ASSERT_SIZE(KAVRIX_OSD_CONTENT_INFO_S, 72);

typedef struct KAVRIX_OSD_AREA_S {
    int32_t enabled;
    uint32_t areaId; /* from 0 */
    /* Two things end the list: this count and a contentType of 0. Stop at whichever comes first,
       and at 8 entries in any case. */
    uint32_t contentNum;
    /* A share, so it holds for every stream size: 5000 is pixel 960 on a picture 1920 wide and 320
       on one 640 wide. */
    uint32_t x; /* 1/10000 of the picture width */
    uint32_t y; /* 1/10000 of the picture height */
    KAVRIX_OSD_CONTENT_INFO_S contents[8];
} KAVRIX_OSD_AREA_S;
KAVRIX_ASSERT_SIZE(KAVRIX_OSD_AREA_S, 596);
KAVRIX_ASSERT_OFFSET(KAVRIX_OSD_AREA_S, contents, 20);

typedef struct KAVRIX_OSD_CONTENT_S {
    uint32_t areaNum; /* at most 8 are in use */
    KAVRIX_OSD_AREA_S areas[32];
    uint8_t reserved1[68];
} KAVRIX_OSD_CONTENT_S;
KAVRIX_ASSERT_SIZE(KAVRIX_OSD_CONTENT_S, 19144);
KAVRIX_ASSERT_OFFSET(KAVRIX_OSD_CONTENT_S, areas, 4);

typedef struct KAVRIX_OSD_CONTENT_STYLE_S {
    uint32_t fontStyle;
    uint32_t fontSize;
    uint32_t fontColor; /* 0xRRGGBB */
    uint32_t dateFormat;
    uint32_t timeFormat;
    /* Eight places, while KAVRIX_OSD_CONTENT_S has room for 32 areas. Check that the area's number
       is below 8 before using it as an index. */
    uint32_t alignments[8]; /* by area: 0 left, 1 right */
    uint32_t minMargin;
} KAVRIX_OSD_CONTENT_STYLE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_OSD_CONTENT_STYLE_S, 56);
KAVRIX_ASSERT_OFFSET(KAVRIX_OSD_CONTENT_STYLE_S, alignments, 20);
KAVRIX_ASSERT_OFFSET(KAVRIX_OSD_CONTENT_STYLE_S, minMargin, 52);

/* ---- Motion detection -------------------------------------------------------------------------------- */

typedef struct KAVRIX_ALARM_CAP_S {
    uint32_t bIsSupportDetectionCfg;
    uint8_t reserved1[1952];
} KAVRIX_ALARM_CAP_S;
KAVRIX_ASSERT_SIZE(KAVRIX_ALARM_CAP_S, 1956);

typedef struct KAVRIX_MOTION_MODE_S {
    /* Decides which record holds the areas to watch: KAVRIX_MOTION_AREA_S for 0,
       KAVRIX_MOTION_GRID_S for 1. */
    uint32_t mode; /* 0 areas, 1 grid */
    uint8_t reserved1[128];
} KAVRIX_MOTION_MODE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_MOTION_MODE_S, 132);

typedef struct KAVRIX_MOTION_GRID_S {
    uint32_t enabled; /* the motion detection switch of a recorder channel */
    uint32_t sensitivity;
    /* The row comes first. Row 2, column 3 is cell 2 * 22 + 3 = 47 and lies at byte 8 + 47 * 2 =
       102. The cells are 16 bits wide, so an array of bytes or bits can't be copied in. */
    uint16_t cells[18][22]; /* rows top down, columns left to right */
    uint8_t reserved1[256];
} KAVRIX_MOTION_GRID_S;
KAVRIX_ASSERT_SIZE(KAVRIX_MOTION_GRID_S, 1056);
KAVRIX_ASSERT_OFFSET(KAVRIX_MOTION_GRID_S, cells, 8);

typedef struct KAVRIX_MOTION_AREA_ENTRY_S {
    uint32_t areaIndex;
    uint32_t enabled;
    uint32_t sensitivity;
    uint32_t reserved1;
    uint32_t objectSize;
    /* The four values are edges, not a position with a size: left 2500 and right 7500 cover the
       middle half. A width has to be worked out as right - left. */
    uint32_t left; /* 1/10000 of the picture width; so on for the others */
    uint32_t top;
    uint32_t right;
    uint32_t bottom;
    uint8_t reserved2[128];
} KAVRIX_MOTION_AREA_ENTRY_S;
KAVRIX_ASSERT_SIZE(KAVRIX_MOTION_AREA_ENTRY_S, 164);
KAVRIX_ASSERT_OFFSET(KAVRIX_MOTION_AREA_ENTRY_S, objectSize, 16);

typedef struct KAVRIX_MOTION_AREA_S {
    uint32_t areaNum;
    KAVRIX_MOTION_AREA_ENTRY_S areas[8];
    uint8_t reserved1[128];
} KAVRIX_MOTION_AREA_S;
KAVRIX_ASSERT_SIZE(KAVRIX_MOTION_AREA_S, 1444);

typedef struct KAVRIX_MOTION_INTERVAL_S {
    /* Neither time may be 0, so a zeroed record has to be filled in before it is written. */
    uint32_t suppressTime; /* seconds, 5 to 3600 */
    uint32_t clearTime;    /* seconds, 1 to 600 */
    uint8_t reserved1[512];
} KAVRIX_MOTION_INTERVAL_S;
KAVRIX_ASSERT_SIZE(KAVRIX_MOTION_INTERVAL_S, 520);

typedef struct KAVRIX_TIME_SECTION_S {
    char startTime[32]; /* "HH:MM:SS" */
    char endTime[32];
    uint32_t reserved1;
} KAVRIX_TIME_SECTION_S;
KAVRIX_ASSERT_SIZE(KAVRIX_TIME_SECTION_S, 68);

typedef struct KAVRIX_DAY_PLAN_S {
    /* Counts differently from the weekdays of KAVRIX_DST_CFG_S, where Sunday is 0. (weekday + 6) %
       7 + 1 converts: Sunday 0 becomes 7, Monday 1 stays 1. */
    uint32_t day; /* 1 Monday to 7 Sunday, 8 holiday */
    uint32_t sectionNum;
    KAVRIX_TIME_SECTION_S sections[8];
} KAVRIX_DAY_PLAN_S;
KAVRIX_ASSERT_SIZE(KAVRIX_DAY_PLAN_S, 552);

typedef struct KAVRIX_WEEK_PLAN_S {
    uint32_t enabled; /* always written as 1 */
    uint32_t dayNum;
    /* Seven weekdays and the holiday fill the eight places. Go by the day field of an entry, since
       dayNum may be smaller and the order isn't laid down here. */
    KAVRIX_DAY_PLAN_S days[8];
    uint8_t reserved1[512];
} KAVRIX_WEEK_PLAN_S;
KAVRIX_ASSERT_SIZE(KAVRIX_WEEK_PLAN_S, 4936);
KAVRIX_ASSERT_OFFSET(KAVRIX_WEEK_PLAN_S, days, 8);

typedef struct KAVRIX_LINKED_OUTPUT_S {
    /* Names an output only together with source: output 0 of the recorder and output 0 of
       connected device 1 are two different ones. */
    int32_t output; /* 0 to 99 */
    int32_t source; /* 0 the recorder, n its connected device n */
    int32_t reserved1;
} KAVRIX_LINKED_OUTPUT_S;
KAVRIX_ASSERT_SIZE(KAVRIX_LINKED_OUTPUT_S, 12);

/* What a motion alarm of a recorder channel triggers. Too large for the stack of a worker thread. */
typedef struct KAVRIX_MOTION_LINKAGE_S {
    /* Nearly all of the record is reserved. To change one action, read the whole record, set the
       field and write all of it back; a fresh one would wipe what the device keeps in between. */
    uint8_t reserved1[73052];
    int32_t buzzer;
    uint8_t reserved2[73040];
    int32_t email;
    uint8_t reserved3[73880];
    uint32_t recordingNum;
    /* Only the first recordingNum entries count. A zero behind them is unused room and no channel
       id. */
    int32_t recordings[512]; /* channel ids */
    uint8_t reserved4[143264];
    uint32_t outputNum;
    KAVRIX_LINKED_OUTPUT_S outputs[64];
    uint8_t reserved5[291588];
} KAVRIX_MOTION_LINKAGE_S;
KAVRIX_ASSERT_SIZE(KAVRIX_MOTION_LINKAGE_S, 657656);
KAVRIX_ASSERT_OFFSET(KAVRIX_MOTION_LINKAGE_S, buzzer, 73052);
KAVRIX_ASSERT_OFFSET(KAVRIX_MOTION_LINKAGE_S, email, 146096);
KAVRIX_ASSERT_OFFSET(KAVRIX_MOTION_LINKAGE_S, recordingNum, 219980);
KAVRIX_ASSERT_OFFSET(KAVRIX_MOTION_LINKAGE_S, outputNum, 365296);

/* ---- Platforms that a camera reports to -------------------------------------------------------------- */

typedef struct KAVRIX_INTELLIGENT_SERVER_S {
    int32_t value1; /* an imported record carries 1 */
    uint8_t reserved1[4];
    int32_t value2;        /* an imported record carries 1 */
    uint32_t platformType; /* 1 the maker's protocol, 51 GA/T1400 */
    char cameraNo[128];
    char deviceNo[128];
    char serverIp[32];
    uint32_t serverPort;
    uint8_t reserved2[128];
    char deviceId[64];
    uint8_t reserved3[64];
    char userName[132];
    /* Because the code itself isn't sent, an empty accessCode in a record that was read doesn't
       show that none is set. */
    int32_t accessCodeGiven;
    char accessCode[128]; /* never sent by a device */
    uint8_t reserved4[256];
    uint32_t coordinateMode; /* 0 percentage, 1 pixel, 2 normalized */
    uint8_t reserved5[64];
    uint32_t connectionMode;  /* 0 standard, 1 short connection */
    /* Bits that add up: 5 is 1 + 4, faces and motor vehicles. Test with & and not with ==, and
       leave bits you don't know as they are. */
    uint32_t reportDataTypes; /* 1 face, 2 person, 4 motor vehicle, 8 non-motor vehicle */
    uint8_t reserved6[4316];
} KAVRIX_INTELLIGENT_SERVER_S;
KAVRIX_ASSERT_SIZE(KAVRIX_INTELLIGENT_SERVER_S, 5476);
KAVRIX_ASSERT_OFFSET(KAVRIX_INTELLIGENT_SERVER_S, platformType, 12);
KAVRIX_ASSERT_OFFSET(KAVRIX_INTELLIGENT_SERVER_S, deviceNo, 144);
KAVRIX_ASSERT_OFFSET(KAVRIX_INTELLIGENT_SERVER_S, serverIp, 272);
KAVRIX_ASSERT_OFFSET(KAVRIX_INTELLIGENT_SERVER_S, serverPort, 304);
KAVRIX_ASSERT_OFFSET(KAVRIX_INTELLIGENT_SERVER_S, deviceId, 436);
KAVRIX_ASSERT_OFFSET(KAVRIX_INTELLIGENT_SERVER_S, userName, 564);
KAVRIX_ASSERT_OFFSET(KAVRIX_INTELLIGENT_SERVER_S, accessCodeGiven, 696);
KAVRIX_ASSERT_OFFSET(KAVRIX_INTELLIGENT_SERVER_S, accessCode, 700);
KAVRIX_ASSERT_OFFSET(KAVRIX_INTELLIGENT_SERVER_S, coordinateMode, 1084);
KAVRIX_ASSERT_OFFSET(KAVRIX_INTELLIGENT_SERVER_S, connectionMode, 1152);
KAVRIX_ASSERT_OFFSET(KAVRIX_INTELLIGENT_SERVER_S, reportDataTypes, 1156);

typedef struct KAVRIX_MANAGER_SERVER_S {
    uint32_t value1; /* an imported record carries 1 */
    uint8_t reserved1[4];
    /* A zeroed record already means ORMIX, so GB/T28181 has to be set explicitly. The numbers have
       nothing to do with platformType of KAVRIX_INTELLIGENT_SERVER_S. */
    uint32_t protocol; /* 1 GB/T28181, 0 ORMIX */
    char deviceId[64];
    char serverId[64];
    char deviceName[64];
    /* A password of 32 bytes fills the field and leaves no zero behind it. Read it with a limit of
       32, or the read runs on into videoChannelId. */
    char password[32];
    char videoChannelId[64];
    char audioChannelId[64];
    uint32_t expirationTime; /* seconds */
    /* 64 bytes here but 32 in KAVRIX_INTELLIGENT_SERVER_S: an address copied over to that record
       needs its length checked. */
    char serverIp[64];
    uint32_t serverPort;
    uint8_t reserved2[2448];
} KAVRIX_MANAGER_SERVER_S;
KAVRIX_ASSERT_SIZE(KAVRIX_MANAGER_SERVER_S, 2884);
KAVRIX_ASSERT_OFFSET(KAVRIX_MANAGER_SERVER_S, protocol, 8);
KAVRIX_ASSERT_OFFSET(KAVRIX_MANAGER_SERVER_S, deviceId, 12);
KAVRIX_ASSERT_OFFSET(KAVRIX_MANAGER_SERVER_S, serverId, 76);
KAVRIX_ASSERT_OFFSET(KAVRIX_MANAGER_SERVER_S, deviceName, 140);
KAVRIX_ASSERT_OFFSET(KAVRIX_MANAGER_SERVER_S, password, 204);
KAVRIX_ASSERT_OFFSET(KAVRIX_MANAGER_SERVER_S, videoChannelId, 236);
KAVRIX_ASSERT_OFFSET(KAVRIX_MANAGER_SERVER_S, audioChannelId, 300);
KAVRIX_ASSERT_OFFSET(KAVRIX_MANAGER_SERVER_S, expirationTime, 364);
KAVRIX_ASSERT_OFFSET(KAVRIX_MANAGER_SERVER_S, serverIp, 368);
KAVRIX_ASSERT_OFFSET(KAVRIX_MANAGER_SERVER_S, serverPort, 432);
