#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <vector>

namespace quill::pmi {

/// What an association is to the entity that made it. Keys tell it by the text of the destination, which
/// several associations may share. A list of these, one for each in the file's order, always tells.
struct ReferenceRole {
    static constexpr int plain = 0, numbered = 1, firstIntersection = 2;

    int sub = 0;       ///< the sub-entity that made it, counted from 1; 0 for the entity itself
    int place = plain; ///< or an intersection, which is that of one other as well
    int origin = 0;
};

using ReferenceRoles = std::vector<ReferenceRole>;
JtString formatRoles(const ReferenceRoles& roles);
/// Empty for a text that is no such list, or that names an intersection other than twice.
ReferenceRoles parseRoles(const JtString& text);

} // namespace quill::pmi
