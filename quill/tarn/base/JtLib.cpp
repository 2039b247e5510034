/*
 * Counts nested starts and stops of the core layer and keeps the file versions, all under one
 * mutex. The first start forgets the chosen version, runs the registered resets and clears the
 * error state. The stop that brings the count to 0 ends the parallel work and shrinks the large
 * pages.
 */
#include <quill/tarn/base/JtLib.h>

#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/memory/LargePages.h>
#include <quill/tarn/base/threads/Parallel.h>

#include <algorithm>
#include <mutex>
#include <vector>

namespace {

struct Version {
    unsigned major, minor;
    auto operator<=>(const Version&) const = default;
};

std::mutex mutex;
int started = 0;
Version highest{10, 7};
Version written{0, 0}; // 0: the highest
std::vector<void (*)()> resets;

} // namespace

void JtLib::init() {
    std::unique_lock lock(mutex);
    if (started++ > 0) return;
    written = {0, 0};
    // Copied so that the resets run without the lock; one that calls back into this class would
    // otherwise block on it.
    const auto calls = resets;
    lock.unlock();
    for (const auto reset : calls) reset();
    JtErrorState::clearError();
}

void JtLib::atStart(void (*reset)()) {
    const std::lock_guard lock(mutex);
    if (std::find(resets.begin(), resets.end(), reset) == resets.end()) resets.push_back(reset);
}

void JtLib::fini() {
    const std::lock_guard lock(mutex);
    if (started > 0) --started;
    if (started > 0) return;
    Jt::stopParallel();
    Jt::LargePages::shrink();
}

const char* JtLib::build() { return "Quill core 1"; } // no date: the same model gives the same file

void JtLib::getMaxJtVersion(unsigned& major, unsigned& minor) {
    const std::lock_guard lock(mutex);
    major = highest.major;
    minor = highest.minor;
}

void JtLib::setMaxJtVersion(unsigned major, unsigned minor) {
    const std::lock_guard lock(mutex);
    const Version wanted{major, minor};
    // The major number decides first: 9.12 and 10.8 pass, 10.9 and 11.0 raise.
    if (started > 0 || wanted > Version{10, 8}) Jt::throwStdException(JtNOT_SUPPORTED);
    highest = wanted;
}

void JtLib::setVersion(unsigned major, unsigned minor) {
    const std::lock_guard lock(mutex);
    written = {major, minor};
}

void JtLib::getVersion(unsigned& major, unsigned& minor) {
    const std::lock_guard lock(mutex);
    // A major number of 0 means that nobody has chosen, so a changed highest version shows here as
    // well.
    const Version version = written.major ? written : highest;
    major = version.major;
    minor = version.minor;
}
