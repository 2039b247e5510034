/*
 * Gives a ULP brep a material palette drawn from the looks of the XT faces it came from. The
 * attributes of a face go into a bucket, equal looks share one palette index, and each new index
 * adds its material. A missing source, cache, brep or face list gives 0 and leaves the palette
 * alone.
 */
#include <quill/brep/ulp/_VorULP.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/core/VorEnvironment.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/attributes/FaceAttribsCache.h>
#include <quill/xt/attributes/_VorXTMaterial.h>

using namespace quill;

int _VorULP::paletteFromXTBrep(const JtXTBrep* source) {
    const Jt::SharedPtr<Brep> brep = ulpBrep();
    JtVec<int> faces;
    if (!source || !xtFaceAttribsCache::instance() || !brep || !source->indexedFaceList(faces)) return 0;
    const bool preferColor = VorEnvironment::testOption(VorEnvironment::VorXT_BREP_TESS_PREFER_XT_COLOR, 1);
    JtVec<std::uint32_t> palette(brep->numFaces(), JtAttribute::noPalette);
    _VorEntityList buckets;
    BucketFinder finder(buckets);
    materials.clear();
    for (std::size_t f = 0; f < palette.size(); ++f) {
        const VorEntityPtr<AttributeBucket> look = new AttributeBucket;
        for (VorAttrib* attrib : looksOfXTFace(faces[brep->sourceFaces[f]])) look->addAttrib(attrib);
        VorEntity* const material = look->findFirstOfType(VorEntity::VorMATERIAL);
        auto* const color = static_cast<_VorXTMaterial*>(look->findFirstOfType(VorEntity::VorXTMATERIAL));
        // A face without either kind keeps noPalette.
        if (!material && !color) continue;
        const int known = buckets.size(), index = finder.placeOf(look);
        // The size is read before placeOf() can lengthen the list: with 2 buckets known, index 2
        // is a new look, while 0 or 1 repeats one.
        if (index == known) {
            if (color && (preferColor || !material))
                materials.emplace_back(color->toCoreMaterial())->setPaletteIndex(unsigned(index));
            else
                addMaterial(material, unsigned(index));
        }
        palette[f] = std::uint32_t(index);
    }
    setPalette(palette);
    return 1;
}
