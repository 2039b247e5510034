#include <quill/core/VorSysMonitor.h>

#include <chrono>
#include <fstream>
#include <string>

namespace {

long memoryAtReset = 0;

// The sum of the wanted lines of the system's report on this process, such as "VmRSS:     1234 kB".
template <class... Names> long kilobytes(const Names&... names) {
    long sum = 0;
    std::ifstream report("/proc/self/status");
    for (std::string line; std::getline(report, line);)
        if ((line.starts_with(names) || ...)) sum += std::stol(line.substr(line.find(':') + 1));
    return sum;
}

long sinceStart() {
    static const auto start = std::chrono::steady_clock::now();
    const auto elapsed = std::chrono::steady_clock::now() - start;
    return long(std::chrono::duration_cast<std::chrono::milliseconds>(elapsed).count());
}
long timeAtReset = sinceStart(); // the first reading is taken when the library is loaded

} // namespace

long VorSysMonitor::getMemUsage(int reset) {
    const long now = kilobytes("VmRSS:");
    if (reset) memoryAtReset = now;
    return now - memoryAtReset;
}

long VorSysMonitor::getPeakMemUsage() { return kilobytes("VmHWM:"); }
long VorSysMonitor::getVirtualMemUsage() { return kilobytes("VmRSS:", "VmSwap:"); }
long VorSysMonitor::getPeakVirtualMemUsage() { return kilobytes("VmHWM:", "VmSwap:"); }

long VorSysMonitor::getTime(int reset) {
    const long now = sinceStart();
    if (reset) timeAtReset = now;
    return now - timeAtReset;
}
