/*
 * Groups the visible wires of a B-rep by look, so that one set of strips can serve each group.
 * sortWires keys a wire on texture, line type, line width and whether it has a material, and lets
 * Materials decide by content when two material objects count as one. newSet then makes a set
 * dressed like the first wire of a bucket, which speaks for the rest.
 */
#include <quill/export/precise/WireStrips.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/shapes/sets/_VorLineStripSet.h>

#include <map>
#include <tuple>
#include <utility>

namespace quill {
namespace {

/// Tells apart the materials of wires that have all else in common.
class Materials {
  public:
    /// The number of the first one that looks the same
    std::size_t numberOf(VorMaterial* material) {
        const VorEntityPtr<AttributeBucket> look = new AttributeBucket;
        look->addAttrib(material);
        return std::size_t(_finder.placeOf(look));
    }

  private:
    // Must stay ahead of the finder, which is constructed from it.
    _VorEntityList _looks;
    BucketFinder _finder{_looks};
};

} // namespace

VorEntityPtr<VorLineStripSet> WireBucket::newSet() const {
    // Needs a bucket with at least one wire, which sortWires ensures by adding one right after it
    // makes a bucket.
    const _VorWire& first = *wires.front();
    VorEntityPtr<VorLineStripSet> set = VorEntityFactory::createLineStripSet(
        VorShape::VorNONE, VorShape::VorNONE, first.texImage ? VorShape::VorVERTEX : VorShape::VorNONE);
    if (first.material) set->setMaterial(first.material);
    if (first.texImage) set->setTexImage(first.texImage);
    if (style) static_cast<_VorLineStripSet&>(*set).setJtLineStyle(style.get());
    return set;
}

std::vector<WireBucket> sortWires(const _VorBrep& brep) {
    std::vector<WireBucket> buckets;
    using Kind = std::tuple<VorTexImage*, int, float, bool>; // of line, and whether it has a material
    std::map<Kind, Materials> materials;
    std::map<std::pair<Kind, VorMaterial*>, std::size_t> known;
    std::map<std::pair<Kind, std::size_t>, std::size_t> alike;
    for (VorWire& each : brep.wires()) {
        _VorWire& wire = impl(each);
        const Jt::SharedPtr<JtLineStyle> style = wire.lineStyle();
        // Comes before the test for visibility, so a hidden wire marks the feature too.
        if (style && style->lineType() > 8) markFeatures(lineStyles106);
        if (!wire.visible) continue;
        const Kind kind{wire.texImage, style ? style->lineType() : -1, style ? style->lineWidth() : 0,
                        wire.material};
        const auto [place, isNew] = known.try_emplace({kind, wire.material}, buckets.size());
        if (isNew) {
            // Two alike materials A and B of one kind: A opens bucket 0. B is new to `known` and
            // starts at 1, but gets A's number, so `alike` answers 0 and no bucket is added.
            const std::size_t number = materials[kind].numberOf(wire.material);
            place->second = alike.try_emplace({kind, number}, buckets.size()).first->second;
            if (place->second == buckets.size()) buckets.push_back({style, {}});
        }
        buckets[place->second].wires.push_back(&wire);
    }
    return buckets;
}

bool hasVisibleWires(const _VorBrep& brep) {
    if (brep.areWiresInFile()) return true;
    for (const VorWire& wire : brep.wires())
        if (impl(wire).visible) return true;
    return false;
}

} // namespace quill
