/*
 * Translates between the material tables of a set and the attributes of a shape in a file. Writing
 * links numbered copies of the materials and a map of faces to a clone of the shape. Reading first
 * records the primitives, then gives them their materials through addAttrib, which refuses handles
 * that aren't recorded yet.
 */
#include <quill/advprim/_VorAdvPrimSet.h>

#include <quill/attributes/CoreAttributes.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Material.h>

// In a file the materials of a set are numbered attributes of its shape, and a palette map has the number of
// each face, primitive after primitive.

using namespace quill;

namespace {

VorEntityPtr<VorMaterial> materialFromFile(Jt::Material& core, VorEntityList* faults) {
    const VorEntityPtr<VorMaterial> material =
        VorEntityFactory::createMaterial(VorAttrib::VorFIELD_INHERITANCE_UNSET);
    convertJtMaterial(&core, material, faults);
    copyCorePropertiesToAttrib(&core, material, faults);
    impl(*material).material()->setPaletteIndex(
        JtAttribute::noPalette); // on a node it would apply to nothing
    return material;
}

} // namespace

Jt::SharedPtr<Jt::AecShape> _VorAdvPrimSet::buildPrimSetPalette(VorEntityList* faults) {
    if (!_coreShape) return nullptr;
    // The links go to a clone, so the set's own shape stays without attributes and can be written
    // again.
    const Jt::SharedPtr<Jt::AecShape> shape = _coreShape.clone();
    // The numbers have to equal the places in _attribContents, which attrib refers to. So a
    // material that no primitive uses any more is written too.
    for (std::uint32_t index = 0; const AttribContent& content : _attribContents) {
        const Jt::SharedPtr<JtAttribute> material = copyForFile(impl(*content.material), this, faults);
        material->setPaletteIndex(index++);
        shape->linkAttribute(material);
    }
    JtVec<std::uint32_t> entries;
    // One entry per face: a primitive of 3 faces with material 0 and one of 2 faces without any
    // give 0, 0, 0, noPalette, noPalette.
    for (const PrimContent& content : _primContents)
        entries.insert(entries.end(), content.numFaces, content.attrib);
    const auto map = Jt::make<Jt::PaletteMap>();
    map->setPaletteMap(entries);
    shape->linkAttribute(map);
    return shape;
}

void _VorAdvPrimSet::_importPrimitives() {
    // Relies on the shape listing its handles from 0 upwards without gaps, because _primContents
    // is indexed by handle.
    for (const std::uint32_t handle : _coreShape->allPrimitives())
        _primContents.push_back(contentOf(*_coreShape->getPrimitive(handle)));
}

// A primitive has one material: that of its first face.
void _VorAdvPrimSet::_importAttributes(VorEntityList* faults) {
    std::span<const std::uint32_t> entries;
    std::unordered_map<std::uint32_t, VorEntityPtr<VorMaterial>> materials;
    for (const Jt::SharedPtr<JtAttribute>& attribute : _coreShape->attributes()) {
        if (const auto* map = Jt::as<Jt::PaletteMap>(attribute.get())) entries = map->paletteMap();
        auto* material = Jt::as<Jt::Material>(attribute.get());
        if (material && material->paletteIndex() != JtAttribute::noPalette)
            materials[material->paletteIndex()] = materialFromFile(*material, faults);
    }
    // The first face of the current primitive. With 6 and 3 faces, entries 0 and 6 are read. A map
    // that is too short leaves the rest without a material.
    std::size_t face = 0;
    for (VorAdvPrimHandle handle = 0; handle < _primContents.size() && face < entries.size(); ++handle) {
        if (const auto found = materials.find(entries[face]); found != materials.end())
            addAttrib(handle, found->second);
        face += _primContents[handle].numFaces;
    }
    // Last, because entries is only a view of the map's numbers.
    _coreShape->removeAllAttributes();
}
