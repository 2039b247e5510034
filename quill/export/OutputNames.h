#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <optional>
#include <utility>
#include <vector>

namespace quill {

/// Where the files of an exporter go, and what is replaced in their names.
struct OutputPaths {
    JtString exportPath;                               ///< empty, or with "/" at its end
    std::optional<JtString> commonParts;               ///< as it was set
    std::vector<std::pair<JtString, JtString>> macros; ///< texts to find, and what takes their place

    void cleanse(JtString& name, bool characters) const; ///< the characters too, or the macros only
};

/// Directories that are searched for files that others name, in this order. They are separated by "*".
void searchCommonParts(const JtString& paths);

} // namespace quill
