/*
 * Turns CAD tags into ids and entity types and back. A packed value has the type in its low 9 bits
 * and the id above them, which makeCADTag writes and splitCADTag takes apart; the other decoders
 * build on that split or read a plain id. Problems are posted as warnings and reported as false.
 */
#include <quill/core/entities/Identifiers.h>

#include <quill/core/Message.h>
#include <quill/tarn/base/JtCADTag.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <limits>

namespace quill {
namespace {

constexpr int typeBits = 9;
constexpr std::int64_t typeMask = (1 << typeBits) - 1;
constexpr std::int64_t largestId = std::numeric_limits<std::int64_t>::max() >> (typeBits - 1);
constexpr std::int64_t largestPacked = std::numeric_limits<std::int32_t>::max(); // in a 32-bit tag

bool readTag(const JtCADTag& tag, std::int64_t& value) {
    // For a tag without a value the result is false, and the value read must not be used.
    value = tag.kind() == JtCADTag::tInt32 ? tag.int32Value() : tag.int64Value();
    return tag.kind() != JtCADTag::tNone;
}

// Ids are signed or unsigned, after the system that made them.
bool fitsInt(std::int64_t id) {
    // Accepts -2147483648 to 4294967295. The upper half turns negative in an int: 4294967295 is
    // handed out as -1.
    return id >= std::numeric_limits<std::int32_t>::min() && id <= std::numeric_limits<std::uint32_t>::max();
}

// The result is false every time, so a check followed by || warn(...) posts only on failure and
// returns the outcome of both.
template <class... Text> bool warn(const char* consequence, const Text&... problem) {
    post(VorInfo::VorWARN, problem..., lineEnd, consequence, lineEnd);
    return false;
}
constexpr const char* pmiIsLost = "References to the PMI may not resolve correctly.";
constexpr const char* geometryIsLost = "References to the geometry may not resolve correctly.";

} // namespace

bool splitCADTag(const JtCADTag& tag, std::int64_t& id, int& type) {
    id = type = -1;
    std::int64_t value;
    if (!readTag(tag, value)) return warn(pmiIsLost, "Invalid PMI Identifier type.");
    id = value >> typeBits;
    type = int(value & typeMask);
    return true;
}

bool decodePMIIdentifier(const JtCADTag& tag, int& pmiId, int& type) {
    std::int64_t id;
    // An empty tag leaves pmiId as it was, with -1 in type.
    if (!splitCADTag(tag, id, type)) return false;
    pmiId = int(id);
    return fitsInt(id) || warn(pmiIsLost, "Invalid PMI Identifier.");
}

void decodePMIIdentifierType(const JtCADTag& tag, int& type) {
    int id;
    // The result is ignored because the type is good even when the id doesn't fit.
    decodePMIIdentifier(tag, id, type);
}

bool decodeGeometryIdentifier(const JtCADTag& tag, int& id, bool packed) {
    int type;
    if (packed) return decodePMIIdentifier(tag, id, type);
    id = -1;
    std::int64_t value;
    if (!readTag(tag, value)) return warn(geometryIsLost, "Invalid geometry identifier type.");
    id = int(value);
    return fitsInt(value) || warn(geometryIsLost, "Geometry identifier is out of supported range: ", value);
}

bool makeCADTag(std::int64_t id, int type, JtCADTag& out) {
    out = JtCADTag();
    if (!PMIDataManager::s_bPersistCADTags) {
        // The type is dropped here, so such a tag has to be read as a plain id.
        out = JtCADTag(std::int32_t(id));
        return true;
    }
    if (id > largestId)
        return warn("Supplied identifier is out of range.", "Unable to generate reference identifer.");
    // Id 5 with type 3 gives 5 * 512 + 3 = 2563, and splitting gives 5 and 3 again. The shift is
    // unsigned so that negative ids keep their bits; a type above 511 loses its high ones.
    const auto value = std::int64_t((type & typeMask) | (std::uint64_t(id) << typeBits));
    // Id 4194303 still fits into 32 bits with any type, while 4194304 gives at least 2147483648
    // and needs the wide tag.
    const bool wide = value > largestPacked || value < -largestPacked || id > largestPacked >> (typeBits - 1);
    out = wide ? JtCADTag(value) : JtCADTag(std::int32_t(value));
    return true;
}

bool copyCADTag(JtCADTag& out, const JtCADTag& in) {
    if (in.kind() == JtCADTag::tNone) return false;
    out = in;
    return true;
}

} // namespace quill
