#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <cstdint>

class JtCADTag;

// Tags tie PMI entities and geometry to their ids in a file. A packed one holds an entity type of 9 bits and
// an id.

namespace quill {

/// False, with -1 in both, for a tag without a value.
bool splitCADTag(const JtCADTag& tag, std::int64_t& id, int& type);
/// False when the id doesn't fit into 32 bits; `pmiId` then has its low bits.
bool decodePMIIdentifier(const JtCADTag& tag, int& pmiId, int& type);
void decodePMIIdentifierType(const JtCADTag& tag, int& type);
/// Geometry tags hold a packed value or the plain id.
bool decodeGeometryIdentifier(const JtCADTag& tag, int& id, bool packed);

/// Packs type and id while the PMI manager keeps CAD tags (set its switch for each manager before writing);
/// otherwise the tag is the plain id.
bool makeCADTag(std::int64_t id, int type, JtCADTag& out);
/// False, and `out` untouched, when `in` is empty.
bool copyCADTag(JtCADTag& out, const JtCADTag& in);

} // namespace quill
