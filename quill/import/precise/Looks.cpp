/*
 * Finds the material and texture for each face or wire of a B-rep from the shapes of its node. The
 * constructor settles whether the shapes list the looks by index or are meshes, which it first
 * splits with _VorPFGAConverter. ofFaces and dress then map each face or wire to an index into
 * _shapes, and lookOf converts that shape's attributes once and keeps them. With meshes, faces are
 * matched by computeBrepColorFromShape and wires by the ends of strips, or else by distance.
 * Reading a mesh may throw, which the caller has to catch.
 */
#include <quill/import/precise/Looks.h>

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/import/ImportRun.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/precise/JtBrepColors.h>

#include <algorithm>
#include <cmath>
#include <limits>

namespace quill {
namespace {

/// As far as a record tells, which has six decimals.
bool haveOneColour(VorMaterial& a, VorMaterial& b) {
    const Jt::Material &x = *impl(a).material(), &y = *impl(b).material();
    using M = Jt::Material;
    // The negated comparison makes a NaN count as a difference. 0.1234567 and 0.123457 are one
    // colour, being 3e-7 apart.
    for (const auto colour : {&M::ambientColor, &M::diffuseColor, &M::specularColor, &M::emissionColor})
        for (int i = 0; i < 4; ++i)
            if (!(std::abs((x.*colour)()[i] - (y.*colour)()[i]) < 1e-5f)) return false;
    return std::abs(x.shininess() - y.shininess()) < 1e-4f;
}

// Turns a packed mesh that can't be unpacked into an exception. Shapes of other types, or not
// packed, pass.
void read(const JtShape& shape) {
    const auto* vertices = Jt::as<const JtVertexShape>(&shape);
    if (vertices && vertices->isPacked() && !vertices->topoMesh()) Jt::throwStdExceptionFromErrorState();
}

} // namespace

Looks::Looks(const Jt::SharedPtrVec<JtShape>& shapes, TextureCache& textures, VorEntityList* faults)
    : _textures(textures), _faults(faults) {
    // Without any attributes there are no looks to find. _shapes stays empty, at which ofFaces and
    // dress return early.
    if (std::ranges::none_of(shapes, [](const auto& shape) { return shape->numAttributes() > 0; })) return;
    _areListed = shapes.front()->isA(JtNullShape::classTypeID());
    if (_areListed) {
        _shapes = shapes;
        _looks.resize(_shapes.size());
        return;
    }
    _VorPFGAConverter splitter;
    for (const Jt::SharedPtr<JtShape>& shape : shapes) {
        // A shape with a palette has to be readable before the converter works on it.
        if (Jt::firstAttribute<Jt::PaletteMap>(*shape)) read(*shape);
        const auto group = Jt::make<JtGroup>();
        group->appendChild(shape);
        splitter.convertFromPFGA(group.get(), faults);
        // The shapes are collected again from the group, as the converter may have put others in
        // place of the one given. _looks is sized after that, since both share their indices.
        Jt::collectShapeNodes(*group, JtVertexShape::classTypeID(), _shapes);
    }
    _looks.resize(_shapes.size());
}

// Without one of them, its faces and wires would look like their neighbours.
void Looks::readAll() const {
    for (const Jt::SharedPtr<JtShape>& shape : _shapes) read(*shape);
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
    // Each face starts with shape 0, so a single mesh serves them all without being read. A
    // negative index gives a face an empty look: {0, -1, 1} leaves the second of three faces bare.
    JtVec<int> shapeOfFace(brep.numFaces(), 0);
    if (_areListed) shapeOfFace = LookNodes::read(_shapes, std::size_t(brep.numFaces()));
    Jt::SharedPtrVec<const JtTriStripSet> sets;
    // One entry for each shape, null if it is no strip set, keeps the indices equal to those of
    // _shapes.
    for (const Jt::SharedPtr<JtShape>& shape : _shapes) sets.push_back(Jt::as<JtTriStripSet>(shape));
    if (sets.size() > 1 && !_areListed) {
        readAll();
        brep.computeBrepColorFromShape(sets, shapeOfFace);
    }
    std::vector<_VorBrep::Look> looks;
    for (int shape : shapeOfFace) looks.push_back(shape < 0 ? _VorBrep::Look() : lookOf(shape));
    return looks;
}

// Maps the first and last point of each strip, as six floats, to the index of its shape. Ends
// found in shapes 0 and 2 become several, while two such strips within shape 0 still give 0.
void Looks::findStrips() {
    readAll();
    _strips.emplace();
    for (std::size_t s = 0; s < _shapes.size(); ++s) {
        const Jt::SharedPtr<JtTopoMesh> mesh = _shapes[s]->topoMesh();
        for (unsigned p = 0; mesh && p < mesh->numPrims(); ++p) {
            const std::span<const unsigned> records = mesh->primIndices(p);
            if (records.empty()) continue;
            const float* const coords = mesh->vtxRecPool()->arrays().coords.data();
            Ends ends;
            std::copy_n(coords + 3 * std::size_t(records.front()), 3, ends.begin());
            std::copy_n(coords + 3 * std::size_t(records.back()), 3, ends.begin() + 3);
            // A NaN doesn't equal itself, so a key with one could never be looked up properly.
            if (!std::ranges::all_of(ends, [](float x) { return std::isfinite(x); })) continue;
            if (std::size_t& shape = _strips->try_emplace(ends, s).first->second; shape != s) shape = several;
        }
    }
}

// A strip that was made of a curve begins and ends where that does. Only where several shapes have such a
// strip, or none has, do distances tell.
int Looks::shapeOf(const JtBrepXYZCurve& curve) {
    if (_shapes.size() == 1) return 0;
    if (!_strips) findStrips();
    JtVec3d a, b;
    curve.getEndPoints(a, b);
    // Ends are rounded to float, as the mesh has them, and must then match exactly and in the same
    // direction. A curve that runs against its strip falls through to nearestTo.
    const auto strip =
        _strips->find({float(a[0]), float(a[1]), float(a[2]), float(b[0]), float(b[1]), float(b[2])});
    return int(strip == _strips->end() || strip->second == several ? nearestTo(curve) : strip->second);
}

// Wires meet and cross, so no single place tells: the shape wins that is nearest at most of them.
std::size_t Looks::nearestTo(const JtBrepXYZCurve& curve) const {
    double range[2];
    // Without a parameter range there are no points to test, so the first shape is taken.
    if (!curve.getParamRange(range)) return 0;
    constexpr int steps = 8;
    std::vector<int> votes(_shapes.size());
    std::vector<float> distances(_shapes.size());
    // Both ends count, which makes nine points: a range from 0 to 4 is tested at 0, 0.5, 1 and so
    // on up to 4.
    for (int i = 0; i <= steps; ++i) {
        JtVec3d point;
        curve.ulpGeometry()->evaluate(std::lerp(range[0], range[1], double(i) / steps), point);
        for (std::size_t s = 0; s < _shapes.size(); ++s)
            if (!Jt::nearestDistance(*_shapes[s], point, distances[s]))
                distances[s] = std::numeric_limits<float>::max();
        // A shape whose distance can't be had is at the largest float and loses to any that is
        // nearer. Shapes at equal distance all get the vote, and at the end the lowest index wins:
        // votes of 4, 6 and 6 give shape 1.
        const float least = std::ranges::min(distances);
        for (std::size_t s = 0; s < _shapes.size(); ++s) votes[s] += distances[s] == least;
    }
    return std::size_t(std::ranges::max_element(votes) - votes.begin());
}

void Looks::dress(const _VorBrep::Wires& wires, const std::vector<const JtBrepXYZCurve*>& curves) {
    if (_shapes.empty()) return;
    const JtVec<int> listed = _areListed ? LookNodes::read(_shapes, curves.size()) : JtVec<int>();
    for (std::size_t w = 0; w < curves.size(); ++w) {
        _VorWire& wire = impl(*wires.at(int(w)));
        // A list applies to hidden wires too. Without one, a hidden wire gets -1 and keeps what it
        // has, which saves the search.
        const int shape = _areListed ? listed[w] : wire.visible ? shapeOf(*curves[w]) : -1;
        if (shape >= 0) dress(wire, std::size_t(shape));
    }
}

// What the record of a wire has said holds: the nearest shape may be another wire's. A material of the shape
// has its name and properties too. Each wire gets one of its own, since the host may change it.
void Looks::dress(_VorWire& wire, std::size_t shape) {
    const _VorBrep::Look& look = lookOf(shape);
    // A wire with a material from its record takes the shape's only if the colours agree. One
    // without takes it only if its multiCADCount is 0.
    if (look.material &&
        (wire.material ? haveOneColour(*wire.material, *look.material) : wire.multiCADCount == 0))
        wire.material = convertMaterial(*Jt::firstAttribute<Jt::Material>(*_shapes[shape]), _faults);
    // Unlike the material, the texture is shared by the wires of a shape, and it replaces the
    // wire's even when the shape has none.
    wire.texImage = look.texImage;
}

} // namespace quill
