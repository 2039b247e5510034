#pragma once

class VorUnitHierarchy;

namespace quill {

/// Once the file of a node has been read: the references of the nodes above it, and of those that lead
/// beside, are looked for again as far as they lead nowhere yet.
void followReferencesInto(VorUnitHierarchy& node);

} // namespace quill
