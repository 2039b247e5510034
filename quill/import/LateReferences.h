#pragma once

class VorUnitHierarchy;

namespace quill {

/// Once the file of a node has been read: lets references of the nodes above lead on to what that holds.
void followReferencesInto(VorUnitHierarchy& node);
/// Once it has placed nodes again that the model had already: their references may begin at assemblies that
/// are above them only now.
void followReferencesFromNewPlaces(VorUnitHierarchy& node);

} // namespace quill
