/*
 * Turns a record of separate triangles into one of triangle strips over shared vertices. Equal
 * vertices are merged into a new record while the triangles are sorted by identifier; each
 * identifier then becomes a face group of a mesh, so that the groups of the stripped mesh can be
 * led back to their identifiers. The given record is replaced in the last step, and an early
 * return leaves it as it was.
 */
#include <quill/pmi/glyphs/Polygons.h>

#include <quill/tarn/base/Tables.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/mesh/strips/JtTriStripperEngine.h>

#include <algorithm>
#include <map>

namespace quill {
namespace {

using Jt::PolygonData;

const float* at(const std::vector<float>& values, bool bound, int each, int index) {
    return bound ? values.data() + std::size_t(each) * std::size_t(index) : nullptr;
}

// Points into the arrays of the record, so it holds only until these grow or are moved. What the
// record doesn't have is null.
struct VertexOf {
    VertexOf(const PolygonData& r, int i)
        : position(at(r.vertices, true, r.dimension, i)), normal(at(r.normals, r.hasNormals, r.dimension, i)),
          colour(at(r.colours, r.hasColours, 3, i)), texCoord(at(r.texCoords, r.hasTexCoords, 2, i)) {}
    const float *position, *normal, *colour, *texCoord;
};

bool hasIdentifiers(const PolygonData& record) {
    return (record.flags & Jt::PMI_IDENTIFIERS) && !record.identifierEnds.empty();
}

bool isWorthStripping(const PolygonData& record) {
    // With fewer than 4 vertices there are no two different triangles to join.
    if (!record.isSound() || record.numVertices() < 4) return false;
    for (std::size_t i = 1; i < record.primTypes.size(); i += 2)
        if (record.primTypes[i] != PolygonData::STRIP) return false;
    // A primitive of more than three indices is a strip already, and the record is then left
    // alone.
    for (std::size_t i = 1; i < record.primIndices.size(); ++i)
        if (record.primIndices[i] - record.primIndices[i - 1] > 3) return false;
    // As many runs of identifiers as primitives also rules it out: 4 triangles in 4 runs stay as
    // they are, 4 in 2 runs go on.
    return !hasIdentifiers(record) || (record.identifiers.size() >= record.identifierEnds.size() &&
                                       int(record.identifierEnds.size()) != record.numPrimitives());
}

/// The corners of the triangles of each identifier, as vertices of `target`.
std::map<std::uint32_t, std::vector<unsigned>> sharedTriangles(const PolygonData& record,
                                                               PolygonData& target) {
    // Ordered by identifier, and the position in that order later becomes the number of the face
    // group. Runs apart from each other with the same identifier end up together.
    std::map<std::uint32_t, std::vector<unsigned>> triangles;
    VertexSharing sharing;
    const bool identified = hasIdentifiers(record);
    std::size_t run = 0;
    for (std::size_t p = 0; p + 1 < record.primIndices.size(); ++p) {
        // An end is one more than the number of primitives up to there: with an end of 3,
        // primitives 0 and 1 belong to the run and 2 starts the next. The last run takes whatever
        // remains.
        while (identified && run + 1 < record.identifierEnds.size() &&
               int(p) + 1 >= record.identifierEnds[run])
            ++run;
        // Skipped before the map is touched, so that an empty primitive doesn't create a group
        // without triangles.
        if (record.primIndices[p + 1] - record.primIndices[p] < 3) continue;
        std::vector<unsigned>& corners = triangles[identified ? record.identifiers[run] : 0];
        for (int k = record.primIndices[p]; k < record.primIndices[p + 1]; ++k) {
            const VertexOf v(record, record.vertIndices[std::size_t(k)]);
            corners.push_back(unsigned(sharing.indexOf(target, v.position, v.normal, v.colour, v.texCoord)));
        }
    }
    return triangles;
}

} // namespace

std::size_t VertexSharing::Hash::operator()(const Vertex& vertex) const {
    // Hashes the raw bytes of the whole key, so unused places must be zero and equal values must
    // have equal bits.
    return std::size_t(Jt::VolatileHash::hash8(vertex.data(), sizeof vertex));
}

// Answers the index of an equal vertex, or appends this one. Only the attributes that the record
// has are compared, and for those the pointers must not be null.
int VertexSharing::indexOf(PolygonData& record, const float* position, const float* normal,
                           const float* colour, const float* texCoord) {
    const auto forArrays = [&](const float* p, const float* n, const float* c, const float* t, auto&& use) {
        use(p, record.dimension, record.vertices);
        if (record.hasNormals) use(n, record.dimension, record.normals);
        if (record.hasColours) use(c, 3, record.colours);
        if (record.hasTexCoords) use(t, 2, record.texCoords);
    };
    const auto keyOf = [&](const float* p, const float* n, const float* c, const float* t) {
        Vertex key{};
        float* next = key.data();
        forArrays(p, n, c, t, [&](const float* values, int count, std::vector<float>&) {
            for (int i = 0; i < count; ++i) *next++ = values[i] + 0.0f; // -0 must hash as 0 does
        });
        return key;
    };
    // Catches up with vertices added since the last call, including the one that call appended
    // itself, which is why nothing is entered below. Of equal vertices the first keeps its index.
    for (; _seen < record.numVertices(); ++_seen) {
        const VertexOf v(record, _seen);
        const Vertex key = keyOf(v.position, v.normal, v.colour, v.texCoord);
        if (key == key) _indices.try_emplace(key, _seen); // one with a NaN equals nothing
    }
    if (const auto found = _indices.find(keyOf(position, normal, colour, texCoord)); found != _indices.end())
        return found->second;
    // The values go in as given, not as in the key, so a -0 keeps its sign.
    forArrays(position, normal, colour, texCoord,
              [](const float* values, int count, std::vector<float>& array) {
                  array.insert(array.end(), values, values + count);
              });
    return record.numVertices() - 1;
}

void buildTriStripSetFromPolygonData(PolygonData& record, bool keepTrailing) {
    if (!isWorthStripping(record)) return;
    // The dimension and the attributes must be set before any vertex is shared, since they decide
    // what is compared and stored.
    PolygonData result{.dimension = record.dimension,
                       .hasNormals = record.hasNormals,
                       .hasColours = record.hasColours,
                       .hasTexCoords = record.hasTexCoords,
                       .flags = record.flags};
    const auto triangles = sharedTriangles(record, result);

    // The mesh takes three coordinates for each vertex; in two dimensions the third stays 0.
    std::vector<float> coordinates(3 * std::size_t(result.numVertices()));
    for (int i = 0; i < result.numVertices(); ++i)
        std::copy_n(VertexOf(result, i).position, result.dimension, &coordinates[3 * std::size_t(i)]);
    const auto single = Jt::make<JtTopoMesh>(), strips = Jt::make<JtTopoMesh>();
    unsigned first = 0, group = 0;
    if (triangles.empty() ||
        !single->vtxRecPool()->addVtxRecords(unsigned(result.numVertices()), first, coordinates.data()))
        return;
    std::vector<std::uint32_t> identifiers;
    for (const auto& [identifier, corners] : triangles) {
        std::vector<unsigned> starts;
        // Every group has a multiple of three corners, and the last start only closes the list: 6
        // corners give 0, 3 and 6 for two triangles.
        for (unsigned start = 0; start <= corners.size(); start += 3) starts.push_back(start);
        if (!single->addPrimitives(group++, unsigned(starts.size()) - 1, starts.data(), corners.data()))
            return;
        // Entry g belongs to face group g, which the stripped mesh is asked for below.
        identifiers.push_back(identifier);
    }
    if (!JtTriStripperEngine().apply(*strips, *single) || strips->numPrims() == 0) return;

    const Jt::PrimArrays& prims = strips->prims();
    result.primTypes = {int(strips->numPrims()) + 2, PolygonData::STRIP};
    result.primIndices.assign(prims.primEnds.begin(), prims.primEnds.end());
    result.vertIndices.assign(prims.indices.begin(), prims.indices.end());
    if (hasIdentifiers(record))
        for (const Jt::FaceGroup& run : strips->faceGroups()) {
            result.identifiers.push_back(identifiers[run.number]);
            result.identifierEnds.push_back(int(run.firstPrim + strips->numPrims(run.number)) + 1);
        }
    // An empty last primitive, as in the indices 0 3 6 6, was lost on the way. It is added again
    // on request, and the last run of identifiers grows to include it.
    if (keepTrailing && record.primIndices.back() == record.primIndices[record.primIndices.size() - 2]) {
        result.primIndices.push_back(result.primIndices.back());
        if (!result.identifierEnds.empty()) ++result.identifierEnds.back();
    }
    record = std::move(result);
}

} // namespace quill
