#pragma once

class KivMetaDataNode;
class VorEntity;
class VorEntityList;
class _VorBrep;

namespace quill {

class ReferenceSetImport;

/// Gives wires their names, line styles, layers, colours, sets and properties, which lie among the PMI of
/// their node. False when that can't be read.
bool readWireRecords(KivMetaDataNode& node, _VorBrep& brep, ReferenceSetImport& sets, VorEntity* context,
                     VorEntityList* faults);

} // namespace quill
