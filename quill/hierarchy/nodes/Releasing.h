#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/VorHierarchy.h>

namespace quill {

/// Gives up what a node that dies held below it. A structure may be deeper than the stack, so the nodes below
/// don't die inside the node above: the outermost call destroys them one after the other before it returns.
void releaseLater(VorEntityPtr<VorHierarchy> node);

} // namespace quill
