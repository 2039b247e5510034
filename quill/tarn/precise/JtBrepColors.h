#pragma once

#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Material.h>

// A file keeps no colours with precise geometry. They are those of the shapes that lie on it.

class JtBrep;

namespace Jt {

/// Appends the shapes of a class at and below a node, of the finest level of detail only.
void collectShapeNodes(JtNode& node, const JtType& type, SharedPtrVec<JtShape>& shapes);

/// Where shapes of an earlier trip came along, each face has several. Those that were made last have all
/// faces between them, and tell how they look now: this is the first of them, or 0.
std::size_t firstOfLatest(const SharedPtrVec<const JtTriStripSet>& sets, std::size_t numFaces);

/// From a point to the nearest primitive; false when the shape has none.
bool nearestDistance(const JtShape& shape, const JtVec3d& point, float& distance);

template <class Attribute> Attribute* firstAttribute(const JtNode& node) {
    for (const SharedPtr<JtAttribute>& attribute : node.attributes())
        if (Attribute* const found = as<Attribute>(attribute.get())) return found;
    return nullptr;
}

class AttrUtil {
  public:
    /// The strip sets below a node, each with its own material or null.
    static void ExtractMaterialTSSList(JtNode& node, SharedPtrVec<const JtTriStripSet>& sets,
                                       SharedPtrVec<Material>& materials);
};

} // namespace Jt
