#pragma once

#include <quill/tarn/base/SharedPtr.h>

class JtStorageLocation;
class VorUnitHierarchy;

namespace quill {

/// Once the file of a node has been read: lets references of the nodes above lead on to what that holds.
void followReferencesInto(VorUnitHierarchy& node);
/// Once it has placed nodes again that the model had already: their references may begin at assemblies that
/// are above them only now.
void followReferencesFromNewPlaces(VorUnitHierarchy& node);
/// An export has written it. Nodes that were not read may lead there.
void noteNewFile(const Jt::SharedPtr<JtStorageLocation>& place);

} // namespace quill
