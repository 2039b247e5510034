#pragma once

class VorHierarchy;

/// A node that was read from a file may have left its heavy content there. Whatever reads or changes such
/// content asks for it first; import installs the function that reads it. For every other node this does
/// nothing.
class VorLateLoad {
  public:
    enum Content : int { UNREAD = 1, PMI = 8, SHAPES = 256, XT_BREP = 2048, EVERYTHING = 8192 };
    using Loader = void (*)(VorHierarchy& node, int content);

    static void load(VorHierarchy* node, Content content) {
        if (_loader) [[unlikely]]
            _loader(*node, content);
    }
    /// For a node whose file was not read, before the host changes what that holds: it is read now, so that
    /// the change joins the rest.
    static void beforeChange(VorHierarchy* node) { load(node, UNREAD); }
    static void install(Loader loader) { _loader = loader; } ///< null takes it away

  private:
    static inline Loader _loader = nullptr;
};
