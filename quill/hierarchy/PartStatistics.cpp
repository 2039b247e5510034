/*
 * Prepares the core node of a part for writing: it measures the levels of detail, stores the
 * results as properties and attaches attributes. applyLODStatistics takes the coverage of the
 * finest level from _coverageMax and the size of each level from countTriangles. exportAttributes
 * carries over properties, names and shared attributes, and exportKeptAttributes adds core
 * attributes that the part holds beside them. Both append through appendOnce, so an attribute that
 * both come across is on the node once.
 */
#include <quill/attributes/_VorAttrib.h>
#include <quill/attributes/_VorImageStamp.h>
#include <quill/attributes/_VorMaterial.h>
#include <quill/core/Message.h>
#include <quill/core/_VorJtVersionContent.h>
#include <quill/hierarchy/_VorPart.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/precise/PreciseShapes.h>

#include <algorithm>
#include <cmath>
#include <numbers>

using quill::post;

// What a part writes about itself onto its core node: measures of its levels of detail, and its attributes.

namespace {

// From every side, in steps of 36 degrees.
const std::array<JtVec3f, 25>& coverageDirections() {
    // Built on the first call and then kept, since the directions are asked for 25 times per
    // triangle.
    static const std::array<JtVec3f, 25> directions = [] {
        std::array<JtVec3f, 25> all;
        for (int i = 0; i < 5; ++i)
            for (int j = 0; j < 5; ++j) {
                // The factor is pi / 5. Each entry is a unit vector, so a dot product with it
                // needs no scaling. Entry 5, from i = 1 and j = 0, is about (0.81, 0.59, 0).
                const float theta = float(i) * 0.62831855f, phi = float(j) * 0.62831855f;
                all[std::size_t(5 * i + j)] = {std::cos(phi) * std::cos(theta),
                                               std::cos(phi) * std::sin(theta), std::sin(phi)};
            }
        return all;
    }();
    return directions;
}

void appendOnce(JtNode& node, JtAttribute* attribute) {
    if (node.findAttribute(attribute) < 0) node.appendAttribute(Jt::SharedPtr<JtAttribute>(attribute));
}

} // namespace

// The areas of all triangles that face a direction, seen from there, against the section of the sphere around
// them.
float _VorPart::_coverageMax() const {
    // Here 0 means that there is nothing to measure, and applyLODStatistics then writes no
    // coverage.
    if (!_rangeLOD || _rangeLOD->numChildren() == 0) return 0.0f;
    JtNode* finest = _rangeLOD->firstChild();
    JtSearchTraverser search(JtTriStripSet::classTypeID());
    if (!search.traverse(finest) || search.hits().empty()) return 0.0f;

    std::array<float, 25> areas{};
    for (const JtNode* strips : search.hits())
        static_cast<const JtTriStripSet*>(strips)->forEachTriangle(
            [&](const JtVec3f* p, const JtVec3f* normals) {
                // One corner normal that isn't zero is enough, as it only decides which side is
                // the front.
                const auto normal =
                    std::find_if(normals, normals + 3, [](const JtVec3f& n) { return length(n) != 0.0f; });
                if (normal == normals + 3) {
                    post(VorInfo::VorWARN, "_VorPart::_coverage()\n",
                         "normals don't exist for this triangle, ", "setting coverage to 1.\n");
                    return;
                }
                // The cross product is twice as long as the triangle's area, hence the 0.5 below.
                // It is turned to agree with the stored normal, so the order of the corners
                // doesn't matter. A triangle of area 2 whose normal is 60 degrees off a direction
                // adds 1 to it; one that faces away adds 0.
                JtVec3f n = cross(p[0] - p[1], p[1] - p[2]);
                if (dot(n, *normal) < 0) n = -n;
                for (std::size_t k = 0; k < areas.size(); ++k)
                    areas[k] += 0.5f * std::max(0.0f, dot(n, coverageDirections()[k]));
            });

    finest->computeState();
    const JtBox3f box = finest->bBoxRaw();
    if (!box.valid()) return 1.0f;
    const float radius = 0.5f * box.diagonal();
    post(VorInfo::VorDEBUG, "_VorPart::_coverageMax\n", "Radius is ", radius, "\n");
    if (radius == 0.0f) return 0.0f; // all points are one
    // A cube with edge 2 has a radius of 1.73 and a section of 9.42. With both angles at 36
    // degrees, its three front faces project to 6.87, the largest sum, which gives about 0.73.
    // Triangles behind others count too, so the result may exceed 1.
    const float section = float(radius * radius * std::numbers::pi);
    return *std::max_element(areas.begin(), areas.end()) / section;
}

int _VorPart::countTriangles(JtNode* node) {
    JtSearchTraverser shapes(JtShape::classTypeID());
    shapes.traverse(node);
    int count = 0;
    // Wire sets are shapes as well and turn up in the search, but they stay out of the count.
    for (JtNode* shape : shapes.hits())
        if (!shape->isA(JtWireSet::classTypeID())) count += static_cast<JtShape*>(shape)->numTriangles();
    return count;
}

void _VorPart::applyLODStatistics() {
    KivMetaDataNode& node = *Jtmember();
    // An import brings the measures of its file along as properties.
    for (const char* key : {"BSphereCoverageFractionMax", "_nTrisLODs"}) node.removeProp(JtString(key));
    // The old value is already gone, so a coverage of 0 leaves the node without the property and
    // not with a stale one.
    if (const float coverage = _coverageMax(); coverage != 0.0f)
        node.addProp(Jt::make<JtStringPropAtom>("BSphereCoverageFractionMax"),
                     Jt::make<JtFloat32PropAtom>(coverage));
    if (!_rangeLOD) return;
    // The number of levels comes first, then the triangles of each in order: levels of 1200, 400
    // and 80 triangles give 3::1200::400::80.
    std::string counts = std::to_string(_rangeLOD->numChildren());
    for (const Jt::SharedPtr<JtNode>& level : _rangeLOD->children())
        counts += "::" + std::to_string(countTriangles(level.get()));
    post(VorInfo::VorWARN, "_VorPart::applyProperties()\n", nameText(), ": LOD Data = ", counts, "\n");
    node.addProp(Jt::make<JtStringPropAtom>("_nTrisLODs"), Jt::make<JtStringPropAtom>(JtString(counts)));
}

void _VorPart::exportAttributes(VorEntityList* faults) {
    bool hasData = false;
    for (VorEntity* entity : attributes()) {
        _VorAttrib* attribute = _VorAttrib::cast(static_cast<VorAttrib*>(entity));
        if (!attribute) continue;
        // Properties and names are applied before the scope is looked at, so attributes that
        // aren't shared get them too.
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
        if (core->isPostV90Content()) quill::markFeatures(quill::textureTypes91);
        appendOnce(*Jtmember(), attribute->getJtAttribute());
    }
    // This second pass handles stamps and materials whatever their scope, including those that the
    // first pass didn't append.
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
    for (int i = 0; i < numCoreAttributes(1); ++i) {
        JtAttribute* kept = nullptr;
        getSharedCoreAttribute(i, kept);
        markKeptAttribute(*kept);
        // exportAttributes may have put the same attribute on the node before; it isn't added
        // again then.
        appendOnce(*Jtmember(), kept);
    }
}
