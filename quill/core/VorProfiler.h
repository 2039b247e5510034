#pragma once

#include <quill/core/VorApi.h>

/// Times a few costly searches into a log file. Timers don't nest.
class QUILL_API _VorProfiler {
  public:
    enum ProfileContent : unsigned {
        nodeTableSearch = 1,
        cadPropertyKeyTest = 2,
        referenceId = 4,
        referenceResolution = 8,
        listSearchByKey = 16,
        xtBodyTypeSearch = 32
    };

    static bool openLogFile(const char* path); ///< false while a log is open
    static void closeLogFile();
    static void setProfiling(unsigned mask) { _logging = mask; }
    static bool profiling(ProfileContent bits) { return (_logging & bits) != 0; }
    static void startFunctionTimer();
    static void endFunctionTimer(const char* name);

    /// Times one such search, to the end of the block:
    ///     _VorProfiler::Timer timer(_VorProfiler::listSearchByKey);
    class Timer {
      public:
        explicit Timer(ProfileContent bit) : _bit(bit) {
            if (profiling(_bit)) [[unlikely]]
                startFunctionTimer();
        }
        ~Timer() {
            if (profiling(_bit)) [[unlikely]]
                endFunctionTimer(label(_bit));
        }
        Timer(const Timer&) = delete;
        Timer& operator=(const Timer&) = delete;

      private:
        ProfileContent _bit;
    };

  private:
    static const char* label(ProfileContent bit);

    static unsigned _logging;
};
