/*
 * Builds the solid of a weld symbol as strips, copies a mesh into the same kind of record, and
 * turns a stored record into a strip set. Prisms are computed here vertex by vertex; spheres,
 * cylinders and cones are handed to a primitive set, whose mesh passes through
 * _topoMeshToPolygonData. closeStrips ends a record with the total number of indices, and
 * readLightweightRepresentation strips the repeated totals again before it hands the strips over.
 */
#include <quill/core/Indexed.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/features/exchange/Drawing.h>
#include <quill/tarn/graph/JtAggPrimSet.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <cmath>

// The solid of a weld symbol and the mesh of a seam, as strips. Only the mesh is read back: a symbol is built
// anew from its keys.

namespace quill::features {
namespace {

using Join = VorDiscreteJoinFeature;

constexpr unsigned mostPrismSides = 4096; // the number may come from a file

// After the start of each strip stands the number of all indices, twice.
void closeStrips(Jt::PolygonData& record) {
    // Call this once, after all indices and strip starts are in place, since it counts both. The
    // starts 0 and 6 with 12 indices become 0, 6, 12, 12, and the type entry is 4.
    record.dimension = 3;
    record.primIndices.insert(record.primIndices.end(), 2, countOf(record.vertIndices));
    record.primTypes = {countOf(record.primIndices), Jt::PolygonData::STRIP};
}

/// Appends the point that lies so far along each axis of the transform.
void addVertex(Jt::PolygonData& record, const double* m, double a, double b, double c) {
    for (int i = 0; i < 3; ++i)
        record.vertices.push_back(float(m[12 + i] + a * m[4 * i] + b * m[4 * i + 1] + c * m[4 * i + 2]));
}

Jt::PolygonData triangularPrism(const WeldSymbol& symbol, const double* m) {
    const double r = symbol.radius, h = symbol.height, a = float(r) * 0.866025f, b = float(r) * 0.5f;
    const double corners[6][3] = {{0, r, 0}, {-a, -b, 0}, {a, -b, 0}, {-a, -b, h}, {a, -b, h}, {0, r, h}};
    Jt::PolygonData record;
    for (const double* corner : corners) addVertex(record, m, corner[0], corner[1], corner[2]);
    // The first strip covers the base 0 1 2, the side between corners 1 and 2, and the top 3 4 5.
    // The second covers the other two sides, which makes 8 triangles in all.
    record.vertIndices = {0, 1, 2, 3, 4, 5, 3, 1, 5, 0, 4, 2};
    record.primIndices = {0, 6};
    closeStrips(record);
    return record;
}

Jt::PolygonData prism(const WeldSymbol& symbol, const double* m) {
    constexpr double degree = 0.017453293005625408;
    // Needs more than 3 sides, which the caller sees to; that also rules out a division by zero.
    // For 7 sides the step is 51 degrees, six steps make 306, and the last side spans 54.
    const int n = int(symbol.sides), step = 360 / n; // whole degrees: the last side takes what is left
    const double r = symbol.radius;
    Jt::PolygonData record;
    for (const double height : {0.0, symbol.height}) {
        addVertex(record, m, 0, r, height);
        for (int k = 1; k < n; ++k) {
            const double angle = (90 + k * step) * degree;
            addVertex(record, m, r * std::cos(angle), r * std::sin(angle), height);
        }
    }
    // For 6 sides the base runs 0 5 1 4 2 3, and the top is the same with 6 added.
    for (const int base : {0, n}) // a cap zigzags from both ends of its ring
        for (int i = 0; i < n; ++i) record.vertIndices.push_back(base + (i % 2 ? n - 1 - i / 2 : i / 2));
    // Going up to n inclusive repeats the first pair and so closes the wall. For 6 sides the caps
    // take 12 indices and the wall 14, so the strips start at 0, 6 and 12 and end at 26.
    for (int i = 0; i <= n; ++i) record.vertIndices.insert(record.vertIndices.end(), {i % n, i % n + n});
    record.primIndices = {0, n, 2 * n};
    closeStrips(record);
    return record;
}

Jt::PolygonData roundSolid(const WeldSymbol& symbol, const double* m) {
    const JtVec3f origin{float(m[12]), float(m[13]), float(m[14])};
    const float r = float(symbol.radius), h = float(symbol.height);
    const auto solids = Jt::make<JtAggPrimSet>(Jt::Bindings::tCoords | Jt::Bindings::tNormals);
    // Only the origin and the third axis come from m; the radius goes in as it is. A cone is a
    // cylinder whose far radius is 0, and a sphere has no use for the height.
    if (symbol.type == Join::VorSYMBOLTYPE_SPHERE)
        solids->add(JtAggPrimSet::SPHERE, origin, r);
    else
        solids->add(JtAggPrimSet::CYLINDER, origin,
                    JtVec3f{float(m[2]) * h, float(m[6]) * h, float(m[10]) * h}, r,
                    symbol.type == Join::VorSYMBOLTYPE_CONE ? 0 : r);
    // The mesh is held by a temporary that lives until the end of this statement, so the copy must
    // be made within it.
    return _topoMeshToPolygonData(solids->topoMesh().get());
}

// Only the first of the eight texture channels is ever filled. A record without vertices gives an
// empty pool, whereas vertices that can't be added give null.
VorEntityPtr<VorVertexPool> poolOf(Jt::PolygonData& stored) {
    using Pool = VorVertexPool;
    const auto bindingOf = [](bool bound) { return bound ? Pool::VorVERTEX : Pool::VorNONE; };
    const Pool::TextureChannelBindings channels[8] = {stored.hasTexCoords ? Pool::Vor2D_CHANNEL_BINDINGS
                                                                          : Pool::VorNO_CHANNEL_BINDINGS};
    const VorEntityPtr<Pool> pool = VorEntityFactory::createVertexPool(
        bindingOf(stored.hasNormals), bindingOf(stored.hasColours), channels);
    const int count = stored.numVertices();
    if (!pool || count == 0) return pool;

    float* textures[8] = {stored.hasTexCoords ? stored.texCoords.data() : nullptr};
    int textureCounts[8] = {stored.hasTexCoords ? count : 0}, first = 0, end = 0;
    const bool added =
        pool->addVertices(stored.vertices.data(), count, stored.hasNormals ? stored.normals.data() : nullptr,
                          stored.hasNormals ? count : 0, stored.hasColours ? stored.colours.data() : nullptr,
                          stored.hasColours ? count : 0, textures, textureCounts, first, end);
    return added ? pool : nullptr;
}

} // namespace

Jt::PolygonData _buildWeldSymbolPolygonData(const WeldSymbol& symbol, const double transform[16]) {
    switch (symbol.type) {
    case Join::VorSYMBOLTYPE_SPHERE:
    case Join::VorSYMBOLTYPE_CYLINDER:
    case Join::VorSYMBOLTYPE_CONE:
        return roundSolid(symbol, transform);
    case Join::VorSYMBOLTYPE_PRISM:
        // The bound is tested before the number is narrowed to int. Any number up to 3, even 0,
        // gives the triangular prism.
        if (symbol.sides > mostPrismSides) return {};
        return symbol.sides > 3 ? prism(symbol, transform) : triangularPrism(symbol, transform);
    default:
        return {};
    }
}

Jt::PolygonData _topoMeshToPolygonData(const JtTopoMesh* mesh) {
    Jt::PolygonData record;
    if (!mesh) return record;
    record.dimension = 3;
    Jt::TopoMeshConstInternals view;
    // The view points to data of the mesh, so everything is copied before the release, which also
    // has to happen if there is nothing to copy.
    mesh->_acquireInternals(view);
    if (view.coords && view.numPrims && view.numIndices) {
        const std::size_t floats = std::size_t(view.numVtxRecs) * 3;
        record.vertices.assign(view.coords, view.coords + floats);
        record.hasNormals = view.normals != nullptr;
        if (view.normals) record.normals.assign(view.normals, view.normals + floats);
        record.vertIndices.assign(view.indices, view.indices + view.numIndices);
        record.primIndices.assign(view.primEnds, view.primEnds + view.numPrims);
        closeStrips(record);
    }
    mesh->_releaseInternals(view);
    return record;
}

VorEntityPtr<VorTriStripSet> readLightweightRepresentation(Jt::PolygonData stored) {
    // Makes sure that starts.back() below has an element: a record without strips gets the single
    // start 0 and ends as an empty set.
    if (stored.primIndices.empty()) stored.primIndices = {0};
    if (stored.dimension != 3 || !stored.isSound()) return nullptr;
    const VorEntityPtr<VorVertexPool> pool = poolOf(stored);
    VorEntityPtr<VorTriStripSet> set = pool ? VorEntityFactory::createTriStripSet(pool) : nullptr;

    std::vector<unsigned> starts(stored.primIndices.begin(), stored.primIndices.end());
    // The starts 0, 6, 12, 12 shrink to 0, 6, 12, which are two strips with 12 indices.
    while (starts.size() > 1 && starts.back() == starts[starts.size() - 2])
        starts.pop_back(); // a set takes no empty strip
    std::vector<unsigned> indices(stored.vertIndices.begin(), stored.vertIndices.begin() + starts.back());
    if (set && starts.size() > 1 &&
        !set->addPrims(unsigned(starts.size() - 1), starts.data(), indices.data(), starts.back(), 0))
        return nullptr;
    return set;
}

} // namespace quill::features
