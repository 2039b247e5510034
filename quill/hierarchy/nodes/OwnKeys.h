#pragma once

#include <quill/tarn/base/text/JtString.h>

class JtPropAtom;
class JtPropBase;
class VorEntityList;
class _VorHierarchy;

// Under some keys a file holds what the library itself says of a node, such as how its PMI is sorted. Hosts
// may have properties with these keys.

namespace quill {

/// Whether it has such a key, but a value of another kind: it is a host's property.
bool onlyHasOwnKey(const JtString& key, const JtPropAtom& value);

/// Tells the host of properties that the file lacks, as it has what the library says under their keys. `core`
/// is what the file gets for the node.
void reportReplaced(const _VorHierarchy& node, const JtPropBase& core, VorEntityList* faults);

} // namespace quill
