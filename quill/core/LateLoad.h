#pragma once

class VorHierarchy;

/// A node that was read from a file may have left its heavy content there. Whatever reads or changes such
/// content asks for it first; import installs the function that reads it. For every other node this does
/// nothing.
class VorLateLoad {
  public:
    enum Content : int { PMI = 8, SHAPES = 256, XT_BREP = 2048, EVERYTHING = 8192 };
    using Loader = void (*)(VorHierarchy& node, int content);

    static void load(VorHierarchy* node, Content content) {
        if (_loader) [[unlikely]]
            _loader(*node, content);
    }
    static void install(Loader loader) { _loader = loader; } ///< null takes it away

  private:
    static inline Loader _loader = nullptr;
};
