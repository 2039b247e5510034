/*
 * Remembers attributes for kernel faces that may have no object of their own, in one cache for the
 * whole process, keyed by the face's tag. start() has to run first: it makes the cache and
 * registers the callback that drops a face's entry when the kernel deletes the face. Entries come
 * from the colours of bodies, from tessellated shapes or from a direct call, and new ones pass
 * through addFaceAttribs, which marks the face in the kernel before it stores anything.
 * looksOfXTFace reads the cache only when the face's object offers no attributes.
 */
#include <quill/xt/attributes/FaceAttribsCache.h>

#include <quill/attributes/VorTexImage.h>
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/shapes/VorTessAssociation.h>
#include <quill/shapes/VorTessGroup.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/precise/JtBrepColors.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/attributes/KernelAttributes.h>
#include <quill/xt/attributes/_VorXTMaterial.h>
#include <quill/xt/session/XTSession.h>
#include <quill/xt/topology/_VorXTTopology.h>

#include <algorithm>
#include <array>
#include <iostream>
#include <map>

using namespace quill;

namespace {

xtFaceAttribsCache* cache = nullptr;

bool isOf(const VorAttrib* attrib, VorEntity::TypeID type) {
    return type == VorEntity::VorNONE || attrib->isOfType(type);
}

// Puts the mark on the face that start() ties to the deletion callback, and writes the face's own
// tag into it. The kernel calls answer 0 for success, hence the negations.
bool trackFace(int face) {
    int mark = 0;
    return isKernelEntityOfClass(face, MB_CLASS_face) &&
           !firstOrNewAttrib(face, VorXT::getFaceInCacheAttrDef(), mark) &&
           !MB_ATTRIB_set_ints(mark, 0, 1, &face);
}

std::vector<int> facesOf(const int* bodies, int count) {
    std::vector<int> all;
    for (int i = 0; bodies && i < count; ++i)
        std::ranges::copy(kernelFacesOf(bodies[i]), std::back_inserter(all));
    return all;
}

/// Strips with flags on their vertices know the faces that they came from.
bool knowsItsFaces(VorEntity* shape) {
    const _VorShape* part = _VorShape::cast(dynamic_cast<VorShape*>(shape));
    return part && part->getJtShape() && Jt::Bindings(part->getJtShape()->bindings()).flags();
}

// The shapes from the index that firstOfLatest picks up to the end: with 5 shapes and index 2,
// those at 2, 3 and 4. A shape that is no strip set still gets a null entry in `sets`, so that an
// index there means the same shape in `shapes`.
VorEntityPtr<VorEntityList> latestOf(const VorEntityList& shapes, std::size_t numFaces) {
    Jt::SharedPtrVec<const JtTriStripSet> sets;
    for (VorEntity* shape : items(shapes)) {
        const _VorShape* part = _VorShape::cast(dynamic_cast<VorShape*>(shape));
        sets.emplace_back(part ? Jt::as<const JtTriStripSet>(part->getJtShape()) : nullptr);
    }
    const VorEntityPtr<VorEntityList> latest = new _VorEntityList;
    for (std::size_t s = Jt::firstOfLatest(sets, numFaces); s < sets.size(); ++s)
        latest->append(items(shapes)[s]);
    return latest;
}

// Equal values are not enough: two attributes that differ in name or properties are both kept on a
// face.
bool areEqual(const VorAttrib& a, const VorAttrib& b) {
    return &a == &b || (a == b && attributesNamesAndPropertiesEqual(&a, &b));
}

void printValues(const VorAttrib& attrib) {
    const auto four = [](const char* kind, const JtVec4f& c) {
        std::cout << kind << "\t " << c[0] << ' ' << c[1] << ' ' << c[2] << ' ' << c[3];
    };
    if (attrib.isOfType(VorEntity::VorMATERIAL))
        return four("VorMATERIAL", impl(static_cast<const VorMaterial&>(attrib)).material()->diffuseColor());
    if (attrib.isOfType(VorEntity::VorXTMATERIAL))
        return four("VorXTMATERIAL", JtVec4f(impl(static_cast<const VorXTMaterial&>(attrib)).color()));
    // What is neither kind of material is taken for a texture image without a check, so a further
    // kind of attribute needs a branch of its own above.
    const auto& image = static_cast<const VorTexImage&>(attrib);
    int channel = 0;
    VorString file;
    image.getTextureChannel(channel);
    image.getImageFileName(file);
    std::cout << "VorTEXIMAGE\t " << channel << (file.isEmpty() ? "" : " ") << file;
}

} // namespace

xtFaceAttribsCache* xtFaceAttribsCache::instance() { return cache; }

int xtFaceAttribsCache::start() {
    cache = new xtFaceAttribsCache;
    const int mark = VorXT::getFaceInCacheAttrDef();
    if (!mark) return xtNoDefinition;
    if (const int error = MB_ATTDEF_set_callback_flags(mark, {false, false, true, false, false, false}))
        return error;
    const auto onDelete = [](int face) {
        // The kernel can still call this after stop(), when there is no cache left.
        if (cache) cache->_faces.erase(face);
    };
    return MB_ATTDEF_register_cb(mark, {nullptr, nullptr, onDelete}, {1, 22051});
}

// The pointer is null before the destructor runs, so code that is reached while the attributes are
// released finds no cache.
void xtFaceAttribsCache::stop() { delete std::exchange(cache, nullptr); }

// Merges into what the face already has. An attribute equal to a held one is skipped, also when
// both come in the same call, since `held` grows during the loop. An empty list succeeds without
// marking the face, which keeps faces without attributes out of the map.
bool xtFaceAttribsCache::addFaceAttribs(int face, const Attribs& attribs) {
    if (!isKernelEntityOfClass(face, MB_CLASS_face)) return false;
    if (attribs.empty()) return true;
    if (!isFaceCached(face) && !trackFace(face)) return false;
    Attribs& held = _faces[face];
    for (VorAttrib* attrib : attribs)
        if (std::ranges::none_of(held, [&](const VorAttrib* other) { return areEqual(*attrib, *other); }))
            held.emplace_back(attrib);
    return true;
}

// Unlike addFaceAttribs, this swaps an equal held attribute for the caller's object.
// removeFaceAttrib compares addresses, so the caller can later remove it by the same pointer.
bool xtFaceAttribsCache::putFaceAttrib(int face, VorAttrib* attrib) {
    if (const auto entry = _faces.find(face); entry != _faces.end())
        for (VorEntityPtr<VorAttrib>& held : entry->second)
            if (areEqual(*attrib, *held)) return held = attrib, true;
    return addFaceAttribs(face, {attrib});
}

// Faces of one colour share one material: ten faces in two colours make two objects. Faces without
// a colour are passed over, and a face that is refused doesn't stop the rest but turns the answer
// to false.
bool xtFaceAttribsCache::addXTMaterialsFromBodies(const int* bodies, int count) {
    std::map<std::array<double, 4>, VorEntityPtr<_VorXTMaterial>> materials;
    bool all = true;
    for (const int face : facesOf(bodies, count)) {
        _VorXTMaterial::Color rgba;
        if (!_VorXTMaterial::colorOf(face, rgba)) continue;
        VorEntityPtr<_VorXTMaterial>& material = materials[{rgba[0], rgba[1], rgba[2], rgba[3]}];
        if (!material) (material = new _VorXTMaterial)->setColorValues(rgba);
        // A face has one colour: that of an earlier look at it is past.
        removeIf(face, [&](const VorAttrib* held) {
            return held->isOfType(VorEntity::VorXTMATERIAL) && *held != *material;
        });
        all &= addFaceAttribs(face, {material.get()});
    }
    return all;
}

bool xtFaceAttribsCache::addAttribsFromShapes(const int* bodies, int count, VorEntityList* shapes) {
    // Having nothing to carry over counts as success, even without bodies.
    if (!shapes ||
        std::ranges::all_of(items(*shapes), [](const VorEntity* shape) { return looksOf(shape).empty(); }))
        return true;
    if (!bodies || count < 1) return false;
    const std::vector<int> faces = facesOf(bodies, count);
    const VorEntityPtr<VorEntityList> latest = latestOf(*shapes, faces.size());
    shapes = latest;
    VorEntityPtr<VorTessAssociation> association;
    // The first shape decides for the whole list: either an association leads from a face to its
    // strip set, or each face is matched to the shapes one by one.
    if (knowsItsFaces(items(*shapes)[0])) {
        association = VorEntityFactory::createTessAssociation();
        std::vector<int> tags(bodies, bodies + count);
        if (!association || association->buildAssociations(tags.data(), count, shapes) != 1) return false;
    }
    bool any = false, all = true;
    for (const int face : faces) {
        Attribs looks;
        VorTessGroup* group = nullptr;
        VorTriStripSet* set = nullptr;
        if (int error = 0; !association)
            looks = matchXTFaceToTessFace(face, *shapes, error);
        else if (association->getGroupByFace(face, group) && group && group->getTriStripSet(set))
            looks = looksOf(set);
        any |= !looks.empty();
        all &= addFaceAttribs(face, looks);
    }
    // Faces without looks don't count as failures: with looks for 2 of 6 faces the answer is true,
    // with looks for none it is false, and one refused face also makes it false.
    return any && all;
}

xtFaceAttribsCache::Attribs xtFaceAttribsCache::getFaceAttribs(int face, VorEntity::TypeID type) const {
    Attribs found;
    if (const auto entry = _faces.find(face); entry != _faces.end())
        std::ranges::copy_if(entry->second, std::back_inserter(found),
                             [=](const VorAttrib* attrib) { return isOf(attrib, type); });
    return found;
}

bool xtFaceAttribsCache::bodiesHaveFaceAttribs(const int* bodies, int count, VorEntity::TypeID type) const {
    // With an empty cache the kernel isn't asked for the faces at all.
    return !_faces.empty() &&
           std::ranges::any_of(facesOf(bodies, count), [&](int face) { return hasFaceAttribs(face, type); });
}

// True when at least one attribute went. With the last one the entry goes too, along with the
// face's kernel attributes of MB_ATT_cached, so no face stays in the map with an empty list.
template <class Test> bool xtFaceAttribsCache::removeIf(int face, Test&& goes) {
    const auto entry = _faces.find(face);
    if (entry == _faces.end() || !std::erase_if(entry->second, goes)) return false;
    if (entry->second.empty()) {
        _faces.erase(entry);
        deleteKernelAttribs(face, MB_ATT_cached);
    }
    return true;
}

bool xtFaceAttribsCache::removeFaceAttrib(int face, const VorAttrib* attrib) {
    return removeIf(face, [=](const VorAttrib* held) { return held == attrib; });
}

void xtFaceAttribsCache::removeFaceAttribsOfType(int face, VorEntity::TypeID type) {
    removeIf(face, [=](const VorAttrib* held) { return isOf(held, type); });
}

void xtFaceAttribsCache::print() {
    if (!cache) return;
    std::cout << "MB_FACE\tAttrib Type\tAttrib Values\n";
    // The copy into a std::map puts the faces in the order of their tags.
    for (const auto& [face, attribs] : std::map(cache->_faces.begin(), cache->_faces.end()))
        for (const VorAttrib* attrib : attribs) {
            std::cout << face << "\t";
            printValues(*attrib);
            std::cout << "\n";
        }
}

bool quill::isLookOfXTFace(const VorAttrib& attrib) {
    return !attrib.isOfType(VorEntity::VorMATERIAL) ||
           !impl(static_cast<const VorMaterial&>(attrib)).isCopyOfColour();
}

// The cache is a fallback for the face as a whole, and copies of colours are dropped only at the
// end. An object that holds nothing but such a copy therefore yields an empty list, even if the
// cache has looks for that face. The pointers carry no ownership.
std::vector<VorAttrib*> quill::looksOfXTFace(int face) {
    std::vector<VorAttrib*> looks;
    if (const auto* const object = static_cast<VorXTFace*>(xtFaceOfKernelTag(face)))
        for (VorEntity* attrib : impl(*object).attribs) looks.push_back(static_cast<VorAttrib*>(attrib));
    if (looks.empty() && cache)
        for (VorAttrib* attrib : cache->getFaceAttribs(face)) looks.push_back(attrib);
    std::erase_if(looks, [](const VorAttrib* attrib) { return !isLookOfXTFace(*attrib); });
    return looks;
}
