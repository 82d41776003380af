#pragma once

/// What this build tells logs and the cloud of itself.
constexpr char BuildVersion[] = "HRQTV100R001B22V3.5.5.0";
constexpr char BuildDate[] = "20250829";
