#pragma once

/// Start and stop of the core layer, and the versions of the files it writes. A start after a stop finds
/// everything as at the first start, but for the highest version.
class JtLib {
  public:
    static void init(); ///< calls nest: the last fini() stops
    static void fini();
    /// Calls this at every start from now on, for what a folder above keeps and a new start must not find.
    static void atStart(void (*reset)());

    static const char* build();

    static void getMaxJtVersion(unsigned& major, unsigned& minor);
    static void setMaxJtVersion(unsigned major, unsigned minor); ///< raises after init(), or above 10.8
    static void getSupportedJTVersion(unsigned& major, unsigned& minor) { getMaxJtVersion(major, minor); }

    static void setVersion(unsigned major, unsigned minor); ///< of every later save
    static void getVersion(unsigned& major, unsigned& minor);
};
