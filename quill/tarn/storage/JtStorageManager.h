#pragma once

#include <quill/tarn/storage/JtStorageLocation.h>

#include <vector>

/// Puts one location in the place of another, for programs that keep their files elsewhere.
class JtStorageManager : public Jt::RefCounted {
  public:
    static Jt::SharedPtr<JtStorageManager> instance();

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
    /// Where paths to search begin that are relative; empty for the current directory. Answers the one
    /// before.
    static JtString searchFrom(const JtString& directory);

    /// The file of that name. Where there is none, backslashes stand between directories.
    static Jt::SharedPtr<JtStorageLocation> find(const JtString& path);
    /// The first file that is there, under its whole reference or its bare name, which may be written with
    /// backslashes. Without one, where it should be.
    static Jt::SharedPtr<JtStorageLocation> resolve(const JtString& reference,
                                                    const JtStorageLocation* parent);
    /// The way from a parent to a file that it refers to, so that both can be moved together.
    static JtString reference(const JtStorageLocation* file, const JtStorageLocation* parent);
};
