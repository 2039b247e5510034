#include <quill/export/precise/WireStrips.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/shapes/sets/_VorLineStripSet.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <optional>
#include <tuple>
#include <utility>

namespace quill {
namespace {

/// The strips of wires that came with a file.
class Strips {
  public:
    explicit Strips(const KeptMeshes::Shapes& shapes) {
        for (const VorShape* shape : shapes) {
            const JtVertexShape* const core = _VorShape::cast(shape)->getJtShape();
            const Jt::SharedPtr<JtTopoMesh> mesh = core ? core->topoMesh() : nullptr;
            for (unsigned p = 0; mesh && p < mesh->numPrims(); ++p) {
                const auto corners = mesh->primIndices(p);
                const float* const coords = mesh->vtxRecPool()->arrays().coords.data();
                const auto at = [&](std::size_t i) {
                    return JtVec3d(JtVec3f::from(coords + 3 * std::size_t(corners[i])));
                };
                if (corners.size() < 2) continue;
                const std::size_t middle = (corners.size() - 1) / 2;
                const Strip strip{core, p, at(0), at(corners.size() - 1),
                                  (at(middle) + at(middle + 1)) * 0.5};
                _strips.emplace(keyOf(strip.start, strip.end), strip);
            }
        }
    }

    struct Strip {
        const JtVertexShape* shape;
        unsigned number;
        JtVec3d start, end, middle; ///< of its middle line
    };
    /// That of a wire, which no other gets then. Several may begin and end alike.
    std::optional<Strip> take(const JtBrepXYZCurve& curve) {
        JtVec3d start, end;
        double range[2];
        if (!curve.getEndPoints(start, end) || !curve.getParamRange(range)) return {};
        const double near = 1e-5 * (length(start) + length(end)), key = keyOf(start, end);
        auto best = _strips.end();
        double least = 0;
        for (auto each = _strips.lower_bound(key - 4 * near);
             each != _strips.end() && each->first <= key + 4 * near; ++each) {
            const Strip& strip = each->second;
            if (length(strip.start - start) > near || length(strip.end - end) > near) continue;
            const double distance = distanceTo(curve, range, strip.middle);
            if (best == _strips.end() || distance < least) best = each, least = distance;
        }
        if (best == _strips.end()) return {};
        const Strip found = best->second;
        _strips.erase(best);
        return found;
    }

  private:
    // Many wires may begin in one plane, or on one line.
    static double keyOf(const JtVec3d& start, const JtVec3d& end) {
        return dot(start, {0.577, 0.211, 0.789}) + dot(end, {0.353, 0.823, 0.149});
    }
    static double distanceTo(const JtBrepXYZCurve& curve, const double (&range)[2], const JtVec3d& point) {
        constexpr int steps = 32;
        double least = std::numeric_limits<double>::max();
        for (int i = 0; i <= steps; ++i) {
            JtVec3d on;
            curve.ulpGeometry()->evaluate(std::lerp(range[0], range[1], double(i) / steps), on);
            least = std::min(least, length(on - point));
        }
        return least;
    }

    std::multimap<double, Strip> _strips;
};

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
    _VorEntityList _looks;
    BucketFinder _finder{_looks};
};

} // namespace

VorEntityPtr<VorLineStripSet> WireBucket::newSet() const {
    const _VorWire& first = *wires.front();
    VorEntityPtr<VorLineStripSet> set = VorEntityFactory::createLineStripSet(
        VorShape::VorNONE, VorShape::VorNONE, first.texImage ? VorShape::VorVERTEX : VorShape::VorNONE);
    dress(*set);
    return set;
}

void WireBucket::dress(VorLineStripSet& set) const {
    const _VorWire& first = *wires.front();
    if (first.material) set.setMaterial(first.material);
    if (first.texImage) set.setTexImage(first.texImage);
    if (style) static_cast<_VorLineStripSet&>(set).setJtLineStyle(style.get());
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
        if (style && style->lineType() > 8) markFeatures(lineStyles106);
        if (!wire.visible) continue;
        const Kind kind{wire.texImage, style ? style->lineType() : -1, style ? style->lineWidth() : 0,
                        wire.material};
        const auto [place, isNew] = known.try_emplace({kind, wire.material}, buckets.size());
        if (isNew) {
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

KeptMeshes::Shapes stripsOfWires(const KeptMeshes::Shapes& shapes, const _VorBrep& brep, bool& areAll) {
    Strips strips(shapes);
    KeptMeshes::Shapes painted;
    for (const WireBucket& bucket : sortWires(brep)) {
        std::map<const JtVertexShape*, Jt::SharedPtr<JtTopoMesh>> ofShapes;
        for (_VorWire* wire : bucket.wires) {
            VorXYZCurve* curve = nullptr;
            const auto strip = wire->isAsInFile() && wire->getCurve(curve) && coreOf(curve)
                                   ? strips.take(*coreOf(curve))
                                   : std::nullopt;
            if (!strip || (wire->texImage && !Jt::Bindings(strip->shape->bindings()).channel(0))) {
                areAll = false;
                continue;
            }
            const Jt::SharedPtr<JtTopoMesh> from = strip->shape->topoMesh();
            Jt::SharedPtr<JtTopoMesh>& target = ofShapes[strip->shape];
            if (!target) {
                const auto core = Jt::make<JtPolylineSet>(strip->shape->bindings());
                (target = core->topoMesh())->setVtxRecPool(from->vtxRecPool());
                const VorEntityPtr<VorLineStripSet> set = VorEntityFactory::createLineStripSet();
                _VorShape::cast(set)->init(core.get());
                bucket.dress(*set);
                painted.emplace_back(set.get());
            }
            const ScopedTopoMeshWrite lock(target);
            target->addPrimitives(0, *from, strip->number, 1);
        }
    }
    return painted;
}

} // namespace quill
