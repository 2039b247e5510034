#pragma once

class VorUnitHierarchy;

namespace quill {

/// Once the file of a node has been read: lets references of the nodes above lead on to what that holds.
void followReferencesInto(VorUnitHierarchy& node);

} // namespace quill
