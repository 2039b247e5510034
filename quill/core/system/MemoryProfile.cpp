#include <quill/core/system/MemoryProfile.h>

#include <quill/core/VorEnvironment.h>
#include <quill/core/VorSysMonitor.h>

#include <iostream>
#include <sstream>

void quill::memoryProfile(const char* label) {
    if (!VorEnvironment::testOption(VorEnvironment::VorMEMORY_PROFILE_ENABLED, 1)) return;
    std::ostringstream line; // read whole before anything is written
    line << label << ", " << double(VorSysMonitor::getTime(0)) / 1000.0 << ", "
         << VorSysMonitor::getMemUsage(0) << ", " << VorSysMonitor::getPeakMemUsage() << ", "
         << VorSysMonitor::getVirtualMemUsage() << ", " << VorSysMonitor::getPeakVirtualMemUsage() << "\n";
    std::cerr << line.str();
}
