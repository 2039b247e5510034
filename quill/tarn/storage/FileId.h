#pragma once

#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/text/JtString.h>

#include <cstdint>
#include <vector>

class JtPropBase;
class JtStorageLocation;

namespace Jt {
class CInfoSegment;

/// Tells a file from namesakes. It says so of itself and keeps its number through later saves; what refers to
/// it repeats that. So one that isn't where it should be can be told among what lies elsewhere.
struct FileId {
    /// In the info segment of a file and on references. Hosts don't see it.
    static constexpr char key[] = "JT_PROP_FILE_ID";

    JtString number; ///< empty when nothing is known
    std::int64_t savedAt = 0;
    std::vector<JtString> former; ///< numbers, by which others may still name it; the last one first

    static FileId ofFile(const CInfoSegment& info);
    static FileId ofFile(const SharedPtr<JtStorageLocation>& place); ///< nothing when it can't be read either
    static FileId ofReference(const JtPropBase& reference);
    void addTo(CInfoSegment& info) const;
    void addTo(JtPropBase& reference) const;

    /// What a file is for somebody who looks for this one. Another edition is older, or may be a copy that
    /// has gone its own way.
    enum Match { same, otherEdition, unknown, other };
    Match match(const FileId& file) const;
};

} // namespace Jt
