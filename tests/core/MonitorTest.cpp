#include <quill/core/VorProfiler.h>
#include <quill/core/VorSysMonitor.h>

#include <Folder.h>
#include <gmock/gmock.h>

#include <chrono>
#include <thread>
#include <vector>

namespace {

TEST(Monitor, TellsWhatWasTakenSinceTheReset) {
    EXPECT_EQ(VorSysMonitor::getMemUsage(1), 0);
    std::vector<char> block(64 << 20);
    for (std::size_t page = 0; page < block.size(); page += 4096)
        static_cast<volatile char&>(block[page]) = 'x'; // else the compiler may leave out the block
    EXPECT_GT(VorSysMonitor::getMemUsage(0), 60000);
    EXPECT_GE(VorSysMonitor::getPeakMemUsage(), 64 << 10);
    EXPECT_GE(VorSysMonitor::getPeakVirtualMemUsage(), 64 << 10);
    EXPECT_EQ(VorSysMonitor::getTime(1), 0);
    std::this_thread::sleep_for(std::chrono::milliseconds(30));
    EXPECT_GE(VorSysMonitor::getTime(0), 29); // elapsed time, not that of the processor
}

TEST(Profiler, LogsTheSearchesThatWereAskedFor) {
    const Folder folder;
    const std::string path = folder / "profile";
    EXPECT_FALSE(_VorProfiler::openLogFile(nullptr));
    EXPECT_FALSE(_VorProfiler::openLogFile("/no/such/folder/log"));
    ASSERT_TRUE(_VorProfiler::openLogFile(path.c_str()));
    EXPECT_FALSE(_VorProfiler::openLogFile(path.c_str()));
    _VorProfiler::setProfiling(_VorProfiler::referenceId);
    {
        _VorProfiler::Timer timed(_VorProfiler::referenceId), other(_VorProfiler::nodeTableSearch);
    }
    _VorProfiler::setProfiling(0);
    _VorProfiler::closeLogFile();
    _VorProfiler::closeLogFile();
    EXPECT_THAT(contents(path), testing::MatchesRegex(
                                    "_VorHierarchy::_getReferenceId : 0\\.[0-9]+\nTOTAL TIME: 0\\.[0-9]+\n"));
}

} // namespace
