#pragma once

#include <quill/tarn/storage/FileId.h>
#include <quill/tarn/storage/JtStorageLocation.h>

#include <string>
#include <unordered_set>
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
    /// Where paths to search begin that are relative; empty for the current directory. Answers the one
    /// before.
    static JtString searchFrom(const JtString& directory);

    /// The file of that name. Where there is none, backslashes stand between directories.
    static Jt::SharedPtr<JtStorageLocation> find(const JtString& path);
    /// The first file that is there, under its whole reference or its bare name, which may be written with
    /// backslashes. Without one, where it should be. What lies elsewhere must not be known for another file,
    /// and when the reference begins with "./", it must be known for that one.
    static Jt::SharedPtr<JtStorageLocation>
    resolve(const JtString& reference, const JtStorageLocation* parent, const Jt::FileId& id = {});
    /// The way from a parent to a file that it refers to, so that both can be moved together.
    static JtString reference(const JtStorageLocation* file, const JtStorageLocation* parent);
    /// The same as the parent writes it: with "./" where another file beside it has the bare name.
    static JtString textInFile(const JtStorageLocation* file, const JtStorageLocation* parent);
    /// While this lives, textInFile() knows of files that are yet to be written.
    class ComingFiles {
      public:
        explicit ComingFiles(std::unordered_set<std::string> paths);
        ~ComingFiles();
        ComingFiles(const ComingFiles&) = delete;
    };
};
