/*
 * Puts faces that look alike into buckets and decides when two looks count as the same. Materials
 * are compared with a small tolerance and other attributes exactly, so a look has no single key to
 * be found by. BucketFinder therefore sorts the buckets into coarse cells, gathers candidates from
 * neighbouring cells and leaves the decision to hasEqualAttribs. The search functions walk a list
 * from a start position instead. digestOf serves another purpose: it mixes the exact content of an
 * attribute into a number, by which a later change can be noticed.
 */
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/core/Digest.h>

#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/Message.h>
#include <quill/core/VorDebug.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/graph/attributes/TexImage.h>
#include <quill/tarn/storage/JtStorageLocation.h>

#include <algorithm>
#include <array>
#include <cmath>

using namespace quill;

namespace {

// Everything that the comparison with tolerance looks at.
std::array<float, 17> valuesOf(const Jt::Material& m) {
    std::array<float, 17> values;
    float* to = values.data();
    for (const JtVec4f* color :
         {&m.ambientColor(), &m.diffuseColor(), &m.specularColor(), &m.emissionColor()})
        to = std::copy_n(color->data(), 4, to);
    *to = m.shininess();
    return values;
}

bool isClose(float a, float b) { return std::abs(a - b) <= std::abs(a + b) * 0.01 * 0.5; }

// The verdict at the end covers these 17 values alone. attributesEqualWithTolerance may still say
// no after it, because of the pattern, the standard material, the name or the properties.
void traceComparison(const std::array<float, 17>& a, const std::array<float, 17>& b) {
    for (std::size_t i = 0; i < a.size(); ++i)
        post(VorInfo::VorMESSAGE, std::abs(a[i] - b[i]), " <= ", std::abs(a[i] + b[i]) * 0.01 * 0.5, "? ",
             isClose(a[i], b[i]) ? "YES" : "NO", lineEnd);
    post(VorInfo::VorMESSAGE, "sameMaterial? ",
         std::equal(a.begin(), a.end(), b.begin(), isClose) ? "Vor_OK" : "Vor_ERROR", lineEnd, lineEnd);
}

// A negative start counts as 0, and one past the end finds nothing. The entities are cast without
// a look at their type, so the list must hold nothing but buckets.
template <class Test> int findBucket(const VorEntityList& buckets, int& index, int start, Test&& fits) {
    const _VorEntityList& list = items(buckets);
    for (index = std::max(start, 0); index < list.size(); ++index)
        if (fits(*static_cast<const AttributeBucket*>(list.begin()[index]))) return 1;
    index = -1;
    return 0;
}

} // namespace

bool quill::attributesNamesAndPropertiesEqual(const VorAttrib* a, const VorAttrib* b) {
    const _VorAttrib *partA = _VorAttrib::cast(a), *partB = _VorAttrib::cast(b);
    if (partA == partB) return true;
    if (!partA || !partB || !(partA->name() == partB->name())) return false;
    const _VorPropTable &first = partA->properties(), &second = partB->properties();
    return std::is_permutation(
        first.begin(), first.end(), second.begin(), second.end(),
        [](const VorProperty* p, const VorProperty* q) { return impl(*p).equals(impl(*q)); });
}

// std::hash promises equal results for equal bytes only within one run of the program, so a digest
// must not be stored for a later run.
static std::int64_t hashOf(std::string_view bytes) {
    return std::int64_t(std::hash<std::string_view>()(bytes));
}

// Floats go in by their bits, so a change far below the tolerance of isClose counts too.
// Bumpiness, reflectivity and the inheritance of the fields are also mixed in, although valuesOf
// leaves them out.
static void mixValues(std::uint64_t& digest, const VorMaterial& material) {
    const Jt::Material& core = *impl(material).material();
    for (const auto colour : {&Jt::Material::ambientColor, &Jt::Material::diffuseColor,
                              &Jt::Material::specularColor, &Jt::Material::emissionColor})
        for (int i = 0; i < 4; ++i) mix(digest, std::bit_cast<std::int32_t>((core.*colour)()[i]));
    for (const float number : {core.shininess(), core.bumpiness(), core.reflectivity()})
        mix(digest, std::bit_cast<std::int32_t>(number));
    for (int field = 0; field < _VorMaterial::fieldCount; ++field)
        mix(digest, impl(material).inheritance(_VorMaterial::Field(field)));
    mix(digest, core.overrideVertexColors());
    mix(digest, hashOf(core.stdMaterial()));
    if (const VorCrosshatchPattern* pattern = impl(material).pattern())
        mix(digest,
            hashOf(Jt::CrossHatchUtil::writeCrossHatchPatterns({pattern->impl()->toJtCrossHatchPattern()})
                       .utf8()));
}

void quill::mixFields(std::uint64_t& digest, const Jt::TexImage& texture) {
    std::apply(
        [&](const auto&... field) {
            static_assert((std::is_trivially_copyable_v<std::remove_cvref_t<decltype(field)>> && ...));
            (mix(digest, hashOf({reinterpret_cast<const char*>(&field), sizeof(field)})), ...);
        },
        texture.fields());
    for (const auto& location : texture.locations()) mix(digest, hashOf(location->name().utf8()));
}

// Images that are still packed are as their file had them.
static void mixValues(std::uint64_t& digest, const Jt::TexImage& texture) {
    mixFields(digest, texture);
    const Jt::HeavyData& images = texture.images();
    // The address of the packed data stands for the pixels, which saves unpacking them. Once they
    // are unpacked, the bytes of the levels are hashed instead.
    mix(digest, reinterpret_cast<std::intptr_t>(images.packed().get()));
    if (images.have() && !images.packed())
        for (const JtImage& image : static_cast<const JtImages&>(*images.value()).images)
            for (const auto& level : image.pixels())
                mix(digest, hashOf({reinterpret_cast<const char*>(level.data()), level.size()}));
}

std::uint64_t quill::digestOf(const VorAttrib& attrib) {
    std::uint64_t digest = 1;
    const _VorAttrib& part = *_VorAttrib::partOf(&attrib);
    if (attrib.isOfType(VorEntity::VorMATERIAL))
        mixValues(digest, static_cast<const VorMaterial&>(attrib));
    else if (const auto* const texture = Jt::as<const Jt::TexImage>(part.getJtAttribute()))
        mixValues(digest, *texture);
    else
        mix(digest, attrib.allocIndex());
    mix(digest, std::int64_t(std::hash<JtString>()(part.name())));
    for (const VorProperty* property : part.properties()) {
        mix(digest, std::int64_t(std::hash<JtString>()(impl(*property).key())));
        mix(digest, impl(*property).value() ? std::int64_t(impl(*property).value()->hash()) : -1);
        mix(digest, impl(*property).visibility());
    }
    return digest;
}

bool quill::attributesEqualWithTolerance(const VorMaterial* a, const VorMaterial* b) {
    if (a == b) return true;
    if (!a || !b) return false;
    const auto valuesA = valuesOf(*impl(*a).material()), valuesB = valuesOf(*impl(*b).material());
    if (_VorDebug::testOption(_VorDebug::VorPER_REGION_TESS, 1)) traceComparison(valuesA, valuesB);
    VorCrosshatchPattern *patternA = nullptr, *patternB = nullptr;
    a->getPattern(patternA);
    b->getPattern(patternB);
    const bool hatchedAlike =
        patternA == patternB || (patternA && patternB && patternA->impl()->isAlike(*patternB->impl()));
    return hatchedAlike && impl(*a).material()->stdMaterial() == impl(*b).material()->stdMaterial() &&
           attributesNamesAndPropertiesEqual(a, b) &&
           std::equal(valuesA.begin(), valuesA.end(), valuesB.begin(), isClose);
}

// Both kinds of faces add to _ids, but they have separate lists. Once both kinds are in, or a face
// was removed, a position in _ids need not match one in _faces.
void AttributeBucket::addEntity(VorEntity* face, unsigned id) {
    _faces.push_back(face);
    _ids.push_back(id);
}

void AttributeBucket::addXTFace(VorEntity* face, unsigned id) {
    _xtFaces.push_back(face);
    _ids.push_back(id);
}

int AttributeBucket::removeEntity(int index) {
    if (index < 0 || index >= numEntities()) return 0;
    _faces.erase(_faces.begin() + index);
    return 1;
}

int AttributeBucket::getEntity(int index, VorEntity*& out) const {
    const bool found = index >= 0 && index < numEntities();
    out = found ? _faces[std::size_t(index)] : nullptr;
    return found;
}

int AttributeBucket::addAttrib(VorAttrib* attrib) { return !attrib || _attribs.append(attrib); }

// An attribute that cannot be appended does not stop the rest; the 0 says that at least one
// failed. A null list gives 1, and entities that are not attributes are passed over.
int AttributeBucket::addAttribs(const VorEntityList* attribs) {
    int added = 1;
    if (attribs)
        for (VorEntity* entity : items(*attribs))
            if (entity && entity->isOfSubType(VorATTRIB) && !addAttrib(static_cast<VorAttrib*>(entity)))
                added = 0;
    return added;
}

int AttributeBucket::countOfType(VorEntity::TypeID type) const {
    if (type == VorNONE || type == VorATTRIB) return _attribs.size();
    if (type != VorMATERIAL && type != VorTEXIMAGE && type != VorXTMATERIAL) return 0;
    return int(
        std::count_if(_attribs.begin(), _attribs.end(), [&](VorEntity* a) { return a->isOfType(type); }));
}

VorEntityPtr<VorEntityList> AttributeBucket::collectOfType(VorEntity::TypeID type) const {
    VorEntityPtr<VorEntityList> found;
    for (VorEntity* attrib : _attribs)
        if (attrib->isOfType(type)) {
            if (!found) found = new _VorEntityList;
            found->append(attrib);
        }
    return found;
}

VorEntity* AttributeBucket::findFirstOfType(VorEntity::TypeID type) const {
    const auto found =
        std::find_if(_attribs.begin(), _attribs.end(), [&](VorEntity* a) { return a->isOfType(type); });
    return found == _attribs.end() ? nullptr : *found;
}

bool AttributeBucket::hasEqualAttrib(const VorAttrib* attrib) const {
    if (!attrib) return false;
    const VorEntity::TypeID type = attrib->typeID();
    return std::any_of(_attribs.begin(), _attribs.end(), [&](VorEntity* entity) {
        if (entity == attrib) return true;
        if (!entity->isOfType(type)) return false;
        if (type == VorMATERIAL)
            return attributesEqualWithTolerance(static_cast<VorMaterial*>(entity),
                                                static_cast<const VorMaterial*>(attrib));
        return *attrib == *static_cast<VorAttrib*>(entity) &&
               attributesNamesAndPropertiesEqual(attrib, static_cast<VorAttrib*>(entity));
    });
}

// Faces and ids are replaced, but the attributes are added to those already here. The ids of XT
// faces come along, as _ids does not tell the kinds apart.
void AttributeBucket::copyFrom(const AttributeBucket& other) {
    _faces = other._faces;
    _ids = other._ids;
    addAttribs(&other._attribs);
}

bool AttributeBucket::hasEqualAttribs(const AttributeBucket& other) const {
    return _attribs.size() == other._attribs.size() &&
           std::ranges::all_of(other._attribs, [&](VorEntity* attrib) {
               return hasEqualAttrib(static_cast<VorAttrib*>(attrib));
           });
}

int quill::findBucketByFace(const VorEntityList& buckets, unsigned faceId, int& index, int start) {
    const auto has = [](const auto& all, auto one) { return std::ranges::find(all, one) != all.end(); };
    if (findBucket(buckets, index, start, [&](const AttributeBucket& b) { return has(b.faceIds(), faceId); }))
        return 1;
    // The tag may be that of an earlier preparation of the same face.
    const VorEntity* face = xtFaceOfKernelTag(int(faceId));
    // The first search left index at -1, which stands when no face belongs to the tag. This one
    // begins at start again, so a matching id late in the list wins over a matching face early in
    // it.
    return face && findBucket(buckets, index, start,
                              [&](const AttributeBucket& b) { return has(b.xtFaces(), face); });
}

int quill::findBucketWithAttrib(const VorEntityList& buckets, const VorAttrib* attrib, int& index,
                                int start) {
    return findBucket(buckets, index, start, [&](const AttributeBucket& bucket) {
        return attrib ? bucket.attribs().size() == 1 && bucket.hasEqualAttrib(attrib)
                      : bucket.attribs().size() == 0;
    });
}

// Equal looks have the same kinds of attributes, and as much red, green and blue in them up to the percent by
// which materials may differ. A cell is a bit wider, so that they lie at most one apart.
BucketFinder::Cell BucketFinder::cellOf(const AttributeBucket& look) {
    // A sum does not depend on the order of the attributes, just as hasEqualAttribs does not.
    // Different looks may share a sum; that costs placeOf a comparison but does not change its
    // answer.
    std::size_t kinds = 0;
    std::array<double, 3> tint{};
    for (const VorEntity* attrib : look.attribs()) {
        const _VorAttrib& part = *_VorAttrib::partOf(static_cast<const VorAttrib*>(attrib));
        kinds += std::size_t(attrib->typeID()) * 1'000'003;
        if (attrib->isOfType(VorEntity::VorMATERIAL)) kinds += std::hash<JtString>()(part.name());
        for (const VorProperty* property : part.properties()) // such as the number of a face, in any order
            if (const JtPropAtom* const value = impl(*property).value()) kinds += value->hash();
        const std::array<double, 3> own = part.tint();
        for (int i = 0; i < 3; ++i) tint[i] += own[i];
    }
    // Sums within one percent of their mean have a ratio of at most 1.005 / 0.995, with a
    // logarithm of about 0.01. Steps of 0.0101 keep them at most one apart: 0.999 gives -1 and
    // 1.001 gives 0. For positive finite doubles the steps stay within about 74,000 of zero, well
    // clear of dark.
    const auto step = [](double sum) {
        constexpr int dark = -1'000'000; // far from the logarithm of any number
        return sum > 0 && std::isfinite(sum) ? int(std::floor(std::log(sum) / 0.0101)) : dark;
    };
    return {kinds, step(tint[0]), step(tint[1]), step(tint[2])};
}

AttributeBucket& BucketFinder::at(int place) const {
    return *static_cast<AttributeBucket*>(items(*_buckets).begin()[place]);
}

int BucketFinder::placeOf(AttributeBucket* look) {
    const VorEntityPtr<AttributeBucket> kept = look;
    // Enters the buckets appended since the last call, here or elsewhere. A bucket keeps the cell
    // it got then, so its attributes should not change afterwards.
    for (; _known < _buckets->length(); ++_known) _cells.emplace(cellOf(at(_known)), _known);

    // Now the length of the list, which stands for not found. Several buckets can be close to the
    // look and the cells do not follow the order of the list, so the smallest position is kept, as
    // a walk from the front would find it.
    int first = _known;
    const auto [kinds, red, green, blue] = cellOf(*look);
    for (int r = red - 1; r <= red + 1; ++r)
        for (int g = green - 1; g <= green + 1; ++g)
            for (auto cell = _cells.lower_bound({kinds, r, g, blue - 1});
                 cell != _cells.end() && cell->first <= Cell(kinds, r, g, blue + 1); ++cell)
                if (cell->second < first && at(cell->second).hasEqualAttribs(*look)) first = cell->second;
    // The new bucket lands at position _known, which first already holds. Its cell is entered by
    // the loop above on the next call.
    if (first == _known) _buckets->append(look);
    return first;
}
