#pragma once

/* Layouts of the configuration and capability records of KAVRIX_GetDevConfig, KAVRIX_SetDevConfig and
 * KAVRIX_GetDeviceCapability. Include KavrixSDK.h, which brings the types and assertions used here. */
