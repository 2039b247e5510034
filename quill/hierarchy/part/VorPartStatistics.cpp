#include <quill/attributes/PlacedAttributes.h>
#include <quill/attributes/_VorAttrib.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/attributes/textures/_VorImageStamp.h>
#include <quill/core/Message.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/precise/JtWrep.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <numbers>

using quill::post;

// What a part writes about itself onto its core node: measures of its levels of detail, and its attributes.

namespace {

/// All sides, in steps of 36 degrees. Coordinates lie apart, and there are more places than sides, so that
/// the machine takes several at once.
struct Sides {
    static constexpr std::size_t places = 32;
    using Areas = std::array<float, places>;
    Areas x{}, y{}, z{};

    Sides() {
        for (std::size_t i = 0; i < 25; ++i) {
            const float theta = float(i / 5) * 0.62831855f, phi = float(i % 5) * 0.62831855f;
            x[i] = std::cos(phi) * std::cos(theta);
            y[i] = std::cos(phi) * std::sin(theta);
            z[i] = std::sin(phi);
        }
    }
    void add(const JtVec3f& triangle, Areas& areas) const { // as a normal of twice its area
        for (std::size_t k = 0; k < places; ++k) {
            const float seen = triangle[0] * x[k] + triangle[1] * y[k] + triangle[2] * z[k];
            areas[k] += 0.5f * (seen > 0 ? seen : 0.0f);
        }
    }
};

/// The areas of all triangles of some strips that face a side, as seen from there. False when triangles
/// without normals were left out.
bool coveredBy(const JtTopoMesh& mesh, unsigned first, unsigned count, Sides::Areas& areas) {
    static const Sides sides;
    const Jt::VertexArrays& records = mesh.vtxRecPool()->arrays();
    Jt::Array<unsigned> corners;
    mesh.appendTriangles(first, count, corners);
    bool all = true;
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        JtVec3f p[3], normal;
        for (std::size_t k = 3; k-- > 0;) { // the first one that says something counts
            const std::size_t at = std::size_t(corners[i + k]) * 3;
            p[k] = JtVec3f::from(records.coords.data() + at);
            if (records.normals.empty()) continue;
            const JtVec3f own = JtVec3f::from(records.normals.data() + at);
            if (dot(own, own) != 0.0f) normal = own;
        }
        const JtVec3f triangle = cross(p[0] - p[1], p[1] - p[2]);
        const float side = dot(triangle, normal);
        if (dot(normal, normal) == 0.0f)
            all = false;
        else
            sides.add(side < 0 ? -triangle : triangle, areas);
    }
    return all;
}

/// The same for a whole mesh, a portion of its strips at a time.
void addCoverage(const JtTopoMesh& mesh, Sides::Areas& areas) {
    constexpr unsigned portion = 1 << 16;
    std::vector<unsigned> starts{0};
    const auto& ends = mesh.prims().primEnds;
    for (unsigned prim = 1; prim <= mesh.numPrims(); ++prim)
        if (prim == mesh.numPrims() || ends[prim] - ends[starts.back()] >= portion) starts.push_back(prim);

    std::vector<Sides::Areas> parts(starts.size() - 1);
    std::atomic<bool> all = true;
    Jt::parallel(parts.size(), parts.size(), [&](std::size_t i) {
        Sides::Areas own{}; // in the list, threads would take its cache lines from each other
        if (!coveredBy(mesh, starts[i], starts[i + 1] - starts[i], own)) all = false;
        parts[i] = own;
    });
    for (const Sides::Areas& part : parts)
        for (std::size_t k = 0; k < Sides::places; ++k) areas[k] += part[k];
    if (!all)
        post(VorInfo::VorWARN, "_VorPart::_coverage()\n", "normals don't exist for this triangle, ",
             "setting coverage to 1.\n");
}

} // namespace

// The areas of all triangles that face a direction, seen from there, against the section of the sphere around
// them.
float _VorPart::_coverageMax() const {
    if (!_rangeLOD || _rangeLOD->numChildren() == 0) return 0.0f;
    JtNode* finest = _rangeLOD->firstChild();
    JtSearchTraverser search(JtTriStripSet::classTypeID());
    if (!search.traverse(finest) || search.hits().empty()) return 0.0f;

    Sides::Areas areas{};
    for (const JtNode* strips : search.hits())
        if (const auto mesh = static_cast<const JtTriStripSet*>(strips)->topoMesh())
            addCoverage(*mesh, areas);

    finest->update(JtNode::s_uBoxesOnly);
    const JtBox3f box = finest->bBoxRaw();
    if (!box.valid()) return 1.0f;
    const float radius = 0.5f * box.diagonal();
    post(VorInfo::VorDEBUG, "_VorPart::_coverageMax\n", "Radius is ", radius, "\n");
    if (radius == 0.0f) return 0.0f; // all points are one
    const float section = float(radius * radius * std::numbers::pi);
    return *std::max_element(areas.begin(), areas.end()) / section;
}

long long _VorPart::countTriangles(JtNode* node) {
    JtSearchTraverser shapes(JtShape::classTypeID());
    shapes.traverse(node);
    long long count = 0;
    for (JtNode* shape : shapes.hits())
        if (!shape->isA(JtWireSet::classTypeID())) count += static_cast<JtShape*>(shape)->numTriangles();
    return count;
}

void _VorPart::applyLODStatistics() {
    KivMetaDataNode& node = *Jtmember();
    // An import brings the measures of its file along as properties.
    for (const char* key : {"BSphereCoverageFractionMax", "_nTrisLODs"}) node.removeProp(JtString(key));
    if (const float coverage = _coverageMax(); coverage != 0.0f)
        node.addProp(Jt::make<JtStringPropAtom>("BSphereCoverageFractionMax"),
                     Jt::make<JtFloat32PropAtom>(coverage));
    if (!_rangeLOD) return;
    std::string counts = std::to_string(_rangeLOD->numChildren());
    for (const Jt::SharedPtr<JtNode>& level : _rangeLOD->children())
        counts += "::" + std::to_string(countTriangles(level.get()));
    post(VorInfo::VorWARN, "_VorPart::applyProperties()\n", nameText(), ": LOD Data = ", counts, "\n");
    node.addProp(Jt::make<JtStringPropAtom>("_nTrisLODs"), Jt::make<JtStringPropAtom>(JtString(counts)));
}

void _VorPart::exportAttributes(VorEntityList* faults) {
    bool hasData = false;
    quill::PlacedAttributes placing(*Jtmember());
    for (VorEntity* entity : attributes()) {
        _VorAttrib* attribute = _VorAttrib::cast(static_cast<VorAttrib*>(entity));
        if (!attribute) continue;
        if (JtAttribute* core = attribute->getJtAttribute()) core->removeAllProps(); // of the last file
        if (attribute->properties().numProps() > 0) {
            attribute->applyProperties(this, faults);
            hasData = true;
        }
        if (!attribute->name().empty()) {
            attribute->applyName();
            hasData = true;
        }
        const JtAttribute* core = attribute->getJtAttribute();
        if (attribute->scope() != VorAttrib::VorSHARED || !core) continue;
        if (attribute->needsJt81()) quill::markFeatures(quill::attributes81);
        markKeptAttribute(*core);
        placing.add(attribute->getJtAttribute());
    }
    for (VorEntity* entity : attributes()) {
        if (entity->isOfType(VorIMAGESTAMP)) applyStamp(*static_cast<_VorImageStamp*>(entity), faults);
        if (!entity->isOfType(VorMATERIAL)) continue;
        auto& material = *static_cast<VorMaterial*>(entity);
        quill::impl(material).applyFieldScopes();
        applyPattern(material);
    }
    if (hasData) quill::markFeatures(quill::attributeProperties);
}

void _VorPart::exportKeptAttributes() {
    quill::PlacedAttributes placing(*Jtmember());
    for (int i = 0; i < numCoreAttributes(1); ++i) {
        JtAttribute* kept = nullptr;
        getSharedCoreAttribute(i, kept);
        markKeptAttribute(*kept);
        placing.add(kept);
    }
}
