#pragma once

#include <quill/core/VorApi.h>

/// Memory of the process, in kilobytes, and elapsed time, in milliseconds. What can't be read is 0.
class QUILL_API VorSysMonitor {
  public:
    VorSysMonitor& operator=(const VorSysMonitor&) { return *this; }

    static long getMemUsage(int reset); ///< change since the last reset; a reset gives 0
    static long getPeakMemUsage();
    static long getVirtualMemUsage(); ///< with what was swapped out
    static long getPeakVirtualMemUsage();
    static long getTime(int reset); ///< since the last reset, at first since the process started
};
