#pragma once

#include <quill/features/model/VorFeatureImpl.h>

class JtTopoMesh;

// What a viewer draws of a feature, in the form that its entity has.

namespace quill::features {

inline constexpr char damagedPolylines[] =
    "The polylines of a feature don't fit their vertices. Leaving them out...";

Jt::PMIPolylineData writePolylines(const Polylines& lines);
/// Empty when the indices don't fit the vertices.
Polylines readPolylines(const Jt::PMIPolylineData& stored);

/// Empty for a type that is none of the four, and for a prism with more sides than anybody means.
Jt::PolygonData _buildWeldSymbolPolygonData(const WeldSymbol& symbol, const double transform[16]);
Jt::PolygonData _topoMeshToPolygonData(const JtTopoMesh* mesh);
/// Null for another dimension than 3, and when the arrays don't fit each other.
VorEntityPtr<VorTriStripSet> readLightweightRepresentation(Jt::PolygonData stored);

} // namespace quill::features
