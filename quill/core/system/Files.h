#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <cstdint>
#include <cstdio>
#include <fstream>
#include <optional>

// Files and path texts. Slash, backslash and colon all separate, since names come from files of any system;
// nothing else about a path is interpreted. The forms that take a text by reference change it in place.

namespace quill {

void basename(const JtString& path, JtString& out); ///< what follows the last separator
void basename(JtString& path);
void dirname(const JtString& path, JtString& out); ///< with the last separator; "./" when there is none
void dirname(JtString& path);
/// What follows the last slash of a file that is there: a colon is a letter of its name.
JtString fileNameOf(const JtString& path);
void removeExtension(JtString& path); ///< cuts at the last full stop; give it a base name

bool fileExists(const JtString& path, int mode = 0); ///< true for an empty path
bool changeDirectory(const JtString& path);
bool getCurrentDirectory(JtString& out);
bool makeDirectory(const JtString& path);                  ///< one level
bool removeFile(const JtString& path);                     ///< false only for an empty path
bool renameFile(const JtString& from, const JtString& to); ///< false when either is empty

bool openFileStream(std::ofstream& stream, const JtString& path,
                    std::ios_base::openmode mode = std::ios_base::out);
/// To be read; null for a pipe or a device. The caller closes it.
std::FILE* openCFile(const JtString& path);

/// Tells a file from any other that lies at its place later.
struct FileStamp {
    std::uint64_t device = 0, number = 0;
    std::int64_t size = 0, seconds = 0, nanoseconds = 0;
    bool operator==(const FileStamp&) const = default;
};
std::optional<FileStamp> stampOf(const std::string& path); ///< nothing when there is no file

/// A name from a node or a file as a path that stays where it starts: sub-directories are fine, "..", a
/// leading separator and a drive letter are not.
JtString keptInside(const JtString& name);

} // namespace quill
