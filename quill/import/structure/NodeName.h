#pragma once

#include <quill/tarn/base/text/JtString.h>

class JtNode;

namespace quill {

/// What a file calls a node, "name.part;version;id:", taken apart.
struct NodeName {
    enum Kind { other, assembly, part }; ///< as the extension tells

    JtString base;      ///< without the extension
    JtString extension; ///< of other kinds, with its dot
    Kind kind = other;
    int version = 0;
    int id = -1;
    bool known = false; ///< many core nodes have no name; they belong to the node above them

    NodeName() = default;
    /// `room` is any text that is no longer needed, whose memory may serve again.
    explicit NodeName(const JtString& property, JtString&& room = {});

    bool isSame(const NodeName& o) const { ///< whatever version and id
        return kind == o.kind && base == o.base && extension == o.extension;
    }
};

/// Holds what an assembly itself is called where its places go by other names. A name of the usual form below
/// a place would make it one more assembly.
inline constexpr char itemNameKey[] = "NAME_OF_ITEM";

/// The name as it stands on the node; empty when there is none.
const JtString& nameProperty(const JtNode& node);

} // namespace quill
