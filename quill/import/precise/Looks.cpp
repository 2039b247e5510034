#include <quill/import/precise/Looks.h>

#include <quill/brep/wires/_VorWire.h>
#include <quill/import/ImportRun.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/precise/JtBrepColors.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace quill {

Looks::Looks(const Jt::SharedPtrVec<JtShape>& shapes, TextureCache& textures, VorEntityList* faults)
    : _textures(textures), _faults(faults) {
    if (std::ranges::none_of(shapes, [](const auto& shape) { return shape->numAttributes() > 0; })) return;
    _VorPFGAConverter splitter;
    for (const Jt::SharedPtr<JtShape>& shape : shapes) {
        const auto group = Jt::make<JtGroup>();
        group->appendChild(shape);
        splitter.convertFromPFGA(group.get(), faults);
        Jt::collectShapeNodes(*group, JtVertexShape::classTypeID(), _shapes);
    }
    _looks.resize(_shapes.size());
}

const _VorBrep::Look& Looks::lookOf(std::size_t shape) {
    std::optional<_VorBrep::Look>& look = _looks[shape];
    if (look) return *look;
    look.emplace();
    if (auto* material = Jt::firstAttribute<Jt::Material>(*_shapes[shape]))
        look->material = convertMaterial(*material, _faults);
    if (auto* texture = Jt::firstAttribute<Jt::TexImage>(*_shapes[shape]))
        look->texImage = convertJtTexImage(texture, _textures, _faults);
    return *look;
}

std::vector<_VorBrep::Look> Looks::ofFaces(const JtBrep& brep) {
    if (_shapes.empty()) return {};
    JtVec<int> shapeOfFace(brep.numFaces(), 0);
    Jt::SharedPtrVec<const JtTriStripSet> sets;
    for (const Jt::SharedPtr<JtShape>& shape : _shapes) sets.push_back(Jt::as<JtTriStripSet>(shape));
    if (sets.size() > 1) brep.computeBrepColorFromShape(sets, shapeOfFace);
    std::vector<_VorBrep::Look> looks;
    for (int shape : shapeOfFace) looks.push_back(shape < 0 ? _VorBrep::Look() : lookOf(shape));
    return looks;
}

// Wires meet and cross, so no single place tells: the shape wins that is nearest at most of them.
std::size_t Looks::nearestTo(const JtBrepXYZCurve& curve) const {
    double range[2];
    if (_shapes.size() == 1 || !curve.getParamRange(range)) return 0;
    constexpr int steps = 8;
    std::vector<int> votes(_shapes.size());
    std::vector<float> distances(_shapes.size());
    for (int i = 0; i <= steps; ++i) {
        JtVec3d point;
        curve.ulpGeometry()->evaluate(std::lerp(range[0], range[1], double(i) / steps), point);
        for (std::size_t s = 0; s < _shapes.size(); ++s)
            if (!Jt::nearestDistance(*_shapes[s], point, distances[s]))
                distances[s] = std::numeric_limits<float>::max();
        const float least = std::ranges::min(distances);
        for (std::size_t s = 0; s < _shapes.size(); ++s) votes[s] += distances[s] == least;
    }
    return std::size_t(std::ranges::max_element(votes) - votes.begin());
}

void Looks::dress(VorWire& wire, const JtBrepXYZCurve& curve) {
    if (_shapes.empty()) return;
    const std::size_t shape = nearestTo(curve);
    impl(wire).material = lookOf(shape).material;
    impl(wire).texImage = lookOf(shape).texImage;
    if (const auto* style = Jt::firstAttribute<JtLineStyle>(*_shapes[shape])) impl(wire).setLineStyle(*style);
}

} // namespace quill
