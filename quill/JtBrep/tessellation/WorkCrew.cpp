/*
 * Runs one loop after another on threads that stay alive in between. Two barrier waits frame each
 * loop: forEach fills the shared fields before the first, which releases the others into share,
 * and looks at _error after the second, when nobody works any more. The destructor uses the first
 * wait with a null _work, so that run returns.
 */
#include <quill/JtBrep/tessellation/WorkCrew.h>

#include <algorithm>

namespace quill {

WorkCrew::WorkCrew(int size) {
    const int others = size - 1;
    if (others < 1) return;
    // Threads keep pointers to these entries, so the vector must not reallocate while it grows.
    _members.reserve(others);
    _threads.reserve(others);
    // The caller doesn't wait here, so the full count holds early threads back until the rest
    // exist.
    _barrier.setReleaseCount(size);
    for (int i = 1; i <= others; ++i) {
        _members.push_back({this, i});
        _threads.emplace_back(run, &_members.back());
        if (_threads.back().create()) continue;
        _threads.pop_back();
        break;
    }
    _barrier.setReleaseCount(this->size());
}

WorkCrew::~WorkCrew() {
    if (_threads.empty()) return;
    _work = nullptr;
    _barrier.wait();
    for (JtThread& thread : _threads) thread.waitForExit();
}

void WorkCrew::run(void* argument) {
    const Member& member = *static_cast<Member*>(argument);
    WorkCrew& crew = *member.crew;
    JtThread::setThreadName("BrepTess");
    for (crew._barrier.wait(); crew._work; crew._barrier.wait()) {
        crew.share(member.number);
        crew._barrier.wait();
    }
}

void WorkCrew::share(int member) {
    try {
        for (std::uint32_t item; (item = _next.fetch_add(_portion, std::memory_order_relaxed)) < _items;)
            for (const std::uint32_t end = item + std::min(_portion, _items - item); item < end; ++item)
                (*_work)(item, member);
    } catch (...) {
        const std::lock_guard lock(_errorMutex);
        if (!_error) _error = std::current_exception();
        _next = _items; // the others stop too
    }
}

void WorkCrew::forEach(std::uint32_t items, const Work& work) {
    _work = &work;
    _items = items;
    // Neighbouring items often lie in the same cache lines. Small portions even out the work at the end.
    _portion = std::clamp(items / (64 * std::uint32_t(size())), 1u, 32u);
    _next = 0;
    if (!_threads.empty()) _barrier.wait();
    share(0);
    if (!_threads.empty()) _barrier.wait();
    // Taking the error out leaves the crew ready for the next loop.
    if (const std::exception_ptr error = std::exchange(_error, nullptr)) std::rethrow_exception(error);
}

} // namespace quill
