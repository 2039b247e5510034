#pragma once

#include <quill/tarn/storage/JtStorageLocation.h>

#include <vector>

/// Puts one location in the place of another, for programs that keep their files elsewhere.
class JtStorageManager : public Jt::RefCounted {
  public:
    static Jt::SharedPtr<JtStorageManager> instance();
    static void setInstance(const Jt::SharedPtr<JtStorageManager>& manager); ///< null: the standard one again

    virtual Jt::SharedPtr<JtStorageLocation> map(const JtStorageLocation*) const {
        return nullptr;
    } ///< null: none
};

/// Where files that another file refers to are looked for, in order.
class JtFSStorageManager : public JtStorageManager {
  public:
    static constexpr const char* relativeToParent =
        "%%RELATIVE_TO_PARENT%%"; ///< the referring file's directory

    static void removeAllSearchPaths();
    static void appendSearchPath(const JtString& path); ///< "" is the current directory
    static std::vector<JtString> searchPaths();
    static void reset(); ///< the parent's directory, then the current one

    /// The first existing file, or null.
    static Jt::SharedPtr<JtStorageLocation> find(const JtStorageLocation* wanted,
                                                 const JtStorageLocation* parent);
};
