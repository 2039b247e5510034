#pragma once

#include <quill/tarn/base/Platform.h>

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <vector>

/// The argument is the number of threads that the core layer may use. The roads above it have only one.
inline void withOneThreadAndAll(benchmark::internal::Benchmark* b) {
    b->ArgName("threads")->Arg(1)->Arg(Jt::Platform::instance()->nProc());
    b->Iterations(21)->Unit(benchmark::kMillisecond);
}

/// Two pieces of work that run in turn, so that whatever else the machine does disturbs both alike.
class SideBySide {
  public:
    template <class A, class B> SideBySide(benchmark::State& state, A&& first, B&& second) {
        for (auto _ : state) {
            _first.push_back(milliseconds(first));
            _second.push_back(milliseconds(second));
        }
    }

    // The middle ones of all turns, in milliseconds
    double first() const { return median(_first); }
    double second() const { return median(_second); }

  private:
    /// What the work answers goes only when the clock has stopped.
    template <class F> static double milliseconds(F& work) {
        const auto start = std::chrono::steady_clock::now();
        [[maybe_unused]] const auto result = work();
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }
    static double median(std::vector<double> times) {
        std::ranges::sort(times);
        return times[times.size() / 2];
    }

    std::vector<double> _first, _second;
};
