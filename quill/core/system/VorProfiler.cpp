#include <quill/core/VorProfiler.h>

#include <quill/core/system/Files.h>

#include <chrono>
#include <iomanip>
#include <memory>

namespace {

using Clock = std::chrono::steady_clock;

std::unique_ptr<std::ofstream> logFile; // null when no log is open
Clock::time_point opened, started;

std::ostream& writeTime(const char* name, const char* separator, Clock::time_point since) {
    const std::chrono::duration<double> seconds = Clock::now() - since;
    return *logFile << name << separator << std::fixed << std::setprecision(9) << seconds.count() << "\n";
}

} // namespace

unsigned _VorProfiler::_logging = 0;

bool _VorProfiler::openLogFile(const char* path) {
    if (logFile || !path) return false;
    auto file = std::make_unique<std::ofstream>();
    if (!quill::openFileStream(*file, JtString(path))) return false;
    logFile = std::move(file);
    opened = Clock::now();
    return true;
}

void _VorProfiler::closeLogFile() {
    if (!logFile) return;
    writeTime("TOTAL TIME", ": ", opened);
    logFile.reset();
}

void _VorProfiler::startFunctionTimer() {
    if (logFile) started = Clock::now();
}

void _VorProfiler::endFunctionTimer(const char* name) {
    if (logFile && name) writeTime(name, " : ", started);
}

const char* _VorProfiler::label(ProfileContent bit) {
    switch (bit) {
    case nodeTableSearch:
        return "NodeTable::search";
    case cadPropertyKeyTest:
        return "_VorCADPropertyStore::isCadPropertyKey";
    case referenceId:
        return "_VorHierarchy::_getReferenceId";
    case referenceResolution:
        return "VorReference::resolve";
    case listSearchByKey:
        return "_VorEntityList::searchByKey";
    case xtBodyTypeSearch:
        return "_VorXTBody::findType";
    }
    return nullptr;
}
