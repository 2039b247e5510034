/*
 * Makes and keeps the light form of precise geometry, gives its faces a palette of materials, and
 * meshes it. Conversions from a JtBrep or JtXTBrep run through convert(), which sets the options
 * and hands the result to setUlpBrep() for its parameter mesh, while fromUlpShape() takes over
 * finished data. The palettes from buckets and from a JtLibra need that B-rep first, as they go by
 * its sourceFaces. A face's palette entry is the paletteIndex of its material, so paletteMap and
 * materials have to change together. shapeForFile() and tessellateUlpPart() pass both on.
 */
#include <quill/brep/ulp/_VorULP.h>

#include <quill/JtBrep/geometry/UlpGeometry.h>
#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>
#include <quill/attributes/CoreAttributes.h>
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/tarn/precise/JtBrepColors.h>
#include <quill/tarn/precise/JtLibra.h>
#include <quill/tarn/precise/JtXTBrep.h>

#include <algorithm>
#include <set>

using namespace quill;

namespace {

constexpr std::uint32_t noMaterial = JtAttribute::noPalette;

} // namespace

void _VorULP::setConvOptions(const JtBox3f& box, double scale, bool flag, double precision) {
    meshOption.angular = 0.69813174f;
    // One hundredth of the box diagonal, divided by the scale: a diagonal of 0.5 and a scale of
    // 0.001 give 5. An invalid box gives 0.
    meshOption.chordal = box.valid() ? float(box.diagonal() * 0.01 / scale) : 0;
    convFlag = flag;
    // 0 leaves the precision as it stands, which is how fromLibra() keeps convPrecision.
    if (precision != 0) convPrecision = float(precision);
}

// The box comes as a callable, so that it is computed only for a source that exists, and inside
// the try, where a Jt::StdException turns into 0. A failure ahead of setUlpBrep() leaves the
// earlier ulpShape in place.
template <class Source, class Box>
int _VorULP::convert(const Source* source, Box&& box, double scale, double precision, bool flag) {
    if (!source) return 0;
    try {
        setConvOptions(box(), scale, flag, precision);
        const auto brep = Jt::BrepConversion::GenerateUlpBrep(*source, {convPrecision, convFlag, scale});
        return brep ? setUlpBrep(brep) : 0;
    } catch (const Jt::StdException&) {
        return 0;
    }
}

int _VorULP::fromJtBrep(const Jt::SharedPtr<JtBrep>& brep, double scale, double precision, bool flag) {
    return convert(brep.get(), [&] { return toFloatBox(brep->geometryBox()); }, scale, precision, flag);
}

int _VorULP::fromXTBrep(const Jt::SharedPtr<JtXTBrep>& brep, double scale, double precision, bool flag) {
    const auto box = [&] {
        JtBox3f all;
        brep->getBBox(all);
        return all;
    };
    return convert(brep.get(), box, scale, precision, flag);
}

int _VorULP::fromLibra(const Jt::SharedPtr<JtLibra>& data, double scale, bool flag) {
    return fromJtBrep(data, scale, 0, flag);
}

int _VorULP::fromUlpShape(const Jt::SharedPtr<Jt::UlpShape>& shape, bool readNow) {
    if (!shape || !shape->haveUlpBrep()) return 0;
    // The new shape takes over the data alone, not the palette or materials of the source. With
    // readNow false, the reading waits for ulpBrep(). ulpShape is set last, so a failed read
    // leaves the earlier one.
    const auto own = Jt::make<Jt::UlpShape>();
    own->ulpData() = shape->ulpData();
    if (readNow && !own->ensureUlpBrep()) return 0;
    ulpShape = own;
    return 1;
}

int _VorULP::setUlpBrep(const Jt::SharedPtr<Brep>& brep) {
    // Dropped before the mesh is made, so that a failure leaves no shape rather than one of the
    // earlier geometry.
    ulpShape.reset();
    const auto mesh = Jt::Utility::GenerateParamMesh(brep, meshOption);
    if (!mesh) return 0;
    ulpShape = Jt::make<Jt::UlpShape>();
    return ulpShape->setUlp(brep, mesh);
}

Jt::SharedPtr<_VorULP::Brep> _VorULP::ulpBrep() const {
    return ulpShape && ulpShape->ensureUlpBrep() ? ulpShape->ulpBrep() : nullptr;
}

Jt::SharedPtr<Jt::UlpShape> _VorULP::shapeForFile() const {
    const Jt::SharedPtr<Brep> brep = ulpBrep();
    if (!brep) return nullptr;
    const auto shape = Jt::make<Jt::UlpShape>();
    shape->setUlp(brep, ulpShape->paramMesh());
    // Materials mean nothing without a map that names them, so they go along only with it.
    if (!paletteMap) return shape;
    shape->appendAttribute(paletteMap);
    for (const auto& material : materials) shape->appendAttribute(material);
    return shape;
}

// Materials

Jt::SharedPtr<Jt::Material> quill::writtenCopyOf(VorMaterial& material) {
    return Jt::as<Jt::Material>(copyForFile(impl(material), &material));
}

VorEntityPtr<VorMaterial> quill::materialOfInstance(Jt::Material& core) {
    VorEntityPtr<VorMaterial> material = VorEntityFactory::createMaterial();
    convertJtMaterial(&core, material);
    _VorAttrib::partOf(material)->setScope(VorAttrib::VorINSTANCE, VorEntity::VorHIERARCHY);
    copyCorePropertiesToAttrib(&core, material);
    return material;
}

int _VorULP::addMaterial(VorEntity* attribute, unsigned paletteIndex) {
    if (!attribute || attribute->typeID() != VorEntity::VorMATERIAL) return 0;
    materials.push_back(writtenCopyOf(*static_cast<VorMaterial*>(attribute)));
    materials.back()->setPaletteIndex(paletteIndex);
    return 1;
}

void _VorULP::setPalette(const JtVec<std::uint32_t>& indexOfFace) {
    // A new map each time, because a shape from shapeForFile() may still hold the old one.
    paletteMap = Jt::make<Jt::PaletteMap>();
    paletteMap->setPaletteMap(indexOfFace);
}

int _VorULP::paletteFromBrepBuckets(const JtBrep* source, const VorEntityList& buckets) {
    const Jt::SharedPtr<Brep> brep = ulpBrep();
    if (!source || !brep || buckets.length() == 0) return 0;
    // The binary search below relies on these being in ascending order. With sources 2, 5, 9 and a
    // bucket 1 for faces 5 and 7, the palette gets 1 at place 1, and face 7, which the light form
    // lacks, is passed over.
    const std::vector<Brep::Index>& sources = brep->sourceFaces;
    JtVec<std::uint32_t> palette(brep->numFaces(), noMaterial);
    materials.clear();
    for (int b = 0; b < buckets.length(); ++b) {
        const auto& bucket = *static_cast<const AttributeBucket*>(buckets[b]);
        VorEntity* const material = bucket.findFirstOfType(VorEntity::VorMATERIAL);
        bool used = false;
        for (unsigned face : bucket.faceIds())
            if (const auto at = std::ranges::lower_bound(sources, face);
                material && at != sources.end() && *at == face) {
                palette[at - sources.begin()] = b;
                used = true;
            }
        // A bucket's place in the list is its palette index, so unused buckets leave gaps in the
        // numbers and don't shift the later ones.
        if (used) addMaterial(material, b);
    }
    setPalette(palette);
    return 1;
}

int _VorULP::paletteFromLibra(const JtLibra* data) {
    const Jt::SharedPtr<Brep> brep = ulpBrep();
    if (!data || !brep) return 0;
    JtVec<std::uint32_t> palette;
    for (Brep::Index face : brep->sourceFaces) palette.push_back(data->materialIndex(face));
    setPalette(palette);
    materials.clear();
    // One that no face has would count as a palette that doesn't fit its shape.
    for (std::uint32_t index : std::set<std::uint32_t>(palette.begin(), palette.end())) {
        if (index == noMaterial) continue;
        // Cloned, because the index is set on the copy and the source's own material must stay as
        // it was.
        materials.push_back(data->materials[index].clone());
        materials.back()->setPaletteIndex(index);
    }
    return 1;
}

// Materials of the node that no face names are the whole part's, and none of this holder's.
int _VorULP::paletteFromNodeState(const JtNode* node) {
    if (!node) return 0;
    // Cleared before the search, so that a node without a palette leaves no old one behind and
    // still counts as a success.
    paletteMap.reset();
    materials.clear();
    const auto* map = Jt::firstAttribute<Jt::PaletteMap>(*node);
    if (!map || map->paletteMap().empty()) return 1;
    setPalette(map->paletteMap());
    for (const auto& attribute : node->attributes())
        if (attribute->isA(Jt::Material::classTypeID()) && attribute->paletteIndex() != noMaterial)
            materials.push_back(attribute.clone());
    return 1;
}

// Tessellation

int quill::tessellateUlpPart(const _VorULP& ulp, const JtBrepTessParams& params,
                             Jt::SharedPtr<JtTriStripSet>& out, std::vector<std::uint32_t>* failed) {
    out.reset();
    const Jt::SharedPtr<_VorULP::Brep> brep = ulp.ulpBrep();
    if (!brep) return 0;
    // Groups can take source numbers only when each face has a source; otherwise a face's own
    // index is its group.
    const bool bySource = brep->sourceFaces.size() == brep->numFaces();
    const auto groupOf = [&](std::uint32_t face) { return bySource ? brep->sourceFaces[face] : face; };
    const auto set = Jt::make<JtTriStripSet>(0x4A);
    try {
        JtParaBrepTessellator tessellator(brep);
        if (bySource) tessellator.numberBySource();
        tessellator.tessellateAll(params, set->topoMesh());
        // Handed out before the test that gives up when no face could be meshed, so the caller
        // learns of the faces in that case too. A B-rep without faces passes that test and is
        // answered with a set.
        if (failed) *failed = tessellator.badFaces();
        if (brep->numFaces() > 0 && tessellator.badFaces().size() == brep->numFaces()) return 0;
    } catch (const Jt::StdException&) {
        return 0;
    }
    if (ulp.paletteMap) {
        const JtVec<std::uint32_t>& ofFace = ulp.paletteMap->paletteMap();
        // Here the palette goes from faces to groups. Two faces from sources 4 and 7 with entries
        // 1 and 0 put 1 at group 4 and 0 at group 7, and the groups between them keep noMaterial.
        JtVec<std::uint32_t> ofGroup(set->topoMesh()->numFaceGroups(), noMaterial);
        for (std::uint32_t f = 0; f < brep->numFaces() && f < ofFace.size(); ++f)
            if (groupOf(f) < ofGroup.size()) ofGroup[groupOf(f)] = ofFace[f];
        const auto map = Jt::make<Jt::PaletteMap>();
        map->setPaletteMap(ofGroup);
        set->appendAttribute(map);
        for (const auto& material : ulp.materials) set->appendAttribute(material);
    }
    out = set;
    return 1;
}
