#pragma once

/// The version text that this build writes into logs and sends to the cloud service.
constexpr char BuildVersion[] = "HRQTV100R001B22V3.5.5.0";
constexpr char BuildDate[] = "20250829";
