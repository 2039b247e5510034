#pragma once

#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/mesh/ReduceTriangles.h>

#include <vector>

namespace Jt {

/// The triangles of several strip sets in the same coordinates, to be made fewer as one surface: sets and
/// face groups that meet stay joined.
///
/// Corners are joined where their positions are equal, whatever normal or identifier their records carry.
/// Each corner that stays takes one of the records that were there, the one whose normal suits its new
/// triangle best. So nothing is made up, and creases stay sharp.
class Decimation {
  public:
    void add(const JtTriStripSet& set);

    std::size_t numTriangles() const { return _corners.size() / 3; }
    /// Three a triangle, with one number for each place.
    Array<int> places();

    /// Comes as near to that many triangles as the surface allows, never down to none. Borders may be kept
    /// only as long as that does it.
    void reduce(std::size_t target, const ReductionLimits& limits, bool mayJoinParts);
    /// What is left of the sets, in the order in which they were added; null where nothing is.
    std::vector<SharedPtr<JtTriStripSet>> results();

  private:
    struct Set {
        const JtTriStripSet* node;
        SharedPtr<const JtTopoMesh> mesh;
        TopoMeshConstInternals view;
    };
    struct Label { // what all triangles at a vertex have in common
        unsigned set, group;
        float winding; // below 0 when the triangles are wound against their normals
    };
    struct Member { // a record at a vertex; those of equal normals count as one
        unsigned label, record, next;
    };
    struct Triangle {
        unsigned label;
        unsigned members[3];
    };

    void addGroup(const Set& set, const FaceGroup& group);
    void addMember(unsigned vertex, unsigned label, unsigned record);
    void joinPlaces();
    void forgetLabels();
    const float* normal(const Member& member) const;
    float closeness(const Member& member, const JtVec3f& direction) const;
    unsigned labelOf(const unsigned* corners, const JtVec3f& direction) const;
    unsigned bestMember(unsigned corner, unsigned label, const JtVec3f& direction) const;
    SharedPtr<JtTriStripSet> rebuilt(const Set& set, std::span<const Triangle> triangles,
                                     Array<unsigned>& newRecords) const;

    std::vector<Set> _sets;
    Array<Label> _labels;

    // Records are joined into vertices, and vertices into places when labels have to give way.
    Array<unsigned> _corners; // of triangles
    Array<SurfacePoint> _vertices, _places;
    Array<unsigned> _firstMember; // of each vertex
    Array<Member> _members;
    SharedPtr<JtVertexRecordPool> _pool; // of the set that was added last
    Array<unsigned> _vertexOfRecord;     // there
    Array<unsigned> _placeOf;            // of each vertex
    bool _labelsCount = true;            // corners are vertices, not places
};

} // namespace Jt
