#pragma once

#include <quill/tarn/base/memory/Prefetch.h>
#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/graph/attributes/Attributes.h>

namespace Jt {

/// For a loop over a long list of nodes that is at `i`, and goes on by `step`. Waiting for each node, its
/// transform and its name takes longer than most work on them, so those of the next ones are fetched
/// meanwhile. To let go of something is to write to it, if only to its count.
template <Access access>
void lookAhead(const Few<SharedPtr<JtNode>>& nodes, std::size_t i, std::ptrdiff_t step = 1) {
    const std::size_t soon = i + std::size_t(6 * step), later = i + std::size_t(12 * step);
    if (later >= nodes.size()) return;
    prefetch<Access::write>(nodes[later].get(), sizeof(JtNode));

    const JtNode& node = *nodes[soon];
    constexpr std::size_t ofAttribute = access == Access::read ? sizeof(JtXform) : sizeof(JtAttribute);
    if (node.numAttributes()) prefetch<access>(node.attributes().front().get(), ofAttribute);
    if (node.numProps()) prefetch<access>(node.props().front().value.get(), 2 * sizeof(JtStringPropAtom));
    if (node.numChildren()) prefetch<access>(node.children().front().get(), sizeof(JtNode));
}

} // namespace Jt
