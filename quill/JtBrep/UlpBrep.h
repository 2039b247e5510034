#pragma once

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/Surface.h>

#include <array>

namespace Jt {

/// The tables of a body that is to be meshed, whatever form it came in, the light one included: faces own
/// loops, loops own coedges, two coedges share an edge. Whoever builds one fills the tables and calls
/// complete(); after that, any number of threads may read. Indices are checked, none is -1.
template <class T> class UlpBrep : public JtBase {
  public:
    JT_TYPE(UlpBrep, JtBase)
    static constexpr std::uint32_t none = 0xFFFFFFFF;
    using Index = std::uint32_t;

    // What the builder fills. The first loop of a face is its boundary.
    std::vector<Index> faceLoops{0};   ///< loops of face f: from entry f up to entry f + 1
    std::vector<Index> loopCoedges{0}; ///< coedges of loop l likewise
    std::vector<Index> coedgeEdges;
    std::vector<std::array<Index, 2>> edgeVertices; ///< start and end
    std::vector<JtVec3<T>> points;
    std::vector<bool>
        reversedFaces; ///< whose normal looks into the body; may be shorter than the faces are many
    std::vector<bool> reversedCoedges; ///< that run against their edge; the same
    std::vector<SharedPtr<Surface<T>>> surfaces;
    mutable std::vector<SharedPtr<UVCurve<T>>> uvCurves; ///< may have gaps where a stored curve stands
    mutable std::vector<SharedPtr<XYZCurve<T>>>
        xyzCurves;                       ///< may have gaps: such an edge follows its first coedge
    std::vector<bool> furtherOuterLoops; ///< of faces with several boundaries; may be shorter too
    std::vector<Index> sourceFaces;      ///< rising places in the list of the B-rep that this one came from
    Index numSourceFaces = 0;            ///< in that list
    std::vector<UVBox<T>> texturePieces; ///< that surfaces show; none when all show the whole texture
    JtVec3d origin; ///< what was taken off all geometry, so that a body far out keeps its digits

    struct StoredUVCurve { // the short form of lines and circles
        int kind = 0;      // 1 line, 2 circle
        Index index = none;
        T range[2] = {0, 0};
    };
    struct StoredUVLine {
        JtVec2<T> point, direction;
    };
    std::vector<StoredUVCurve> storedUVCurves; ///< one for each coedge, or none at all
    std::vector<StoredUVLine> storedUVLines;
    std::vector<SharedPtr<UVCircle<T>>> storedUVCircles;

    /// Derives the rest, and gives every table its size. Raises when the tables don't fit together.
    void complete();

    Index numFaces() const { return Index(faceLoops.size() - 1); }
    Index numLoops() const { return Index(loopCoedges.size() - 1); }
    Index numCoedges() const { return Index(coedgeEdges.size()); }
    Index numEdges() const { return Index(edgeVertices.size()); }

    std::vector<Index> facesLeftOut() const; ///< of the source

    void nextFace(Index& face) const; ///< to -1 after the last
    bool isValidFace(Index face) const { return face < numFaces(); }
    bool isFaceReversed(Index face) const { return face < reversedFaces.size() && reversedFaces[face]; }
    Index numLoopsOnFace(Index face) const;
    Index loopOnFace(Index face, Index i) const;
    Index numCoedgesOnLoop(Index loop) const;
    Index coedgeOnLoop(Index loop, Index i) const;
    Index faceOfLoop(Index loop) const;
    bool isOuterLoop(Index loop) const;
    Index loopOfCoedge(Index coedge) const;
    Index edgeOfCoedge(Index coedge) const;
    Index partnerCoedge(Index coedge) const; ///< the other one on its edge
    bool isCoedgeReversed(Index coedge) const;
    const std::array<Index, 2>& coedgesOfEdge(Index edge) const;
    Index startVertex(Index edge) const;
    Index endVertex(Index edge) const;
    bool isEdgeDegenerate(Index edge, T squaredTolerance) const;

    // Geometry. Curves that have gaps in their table are made when they are first asked for. All of it
    // lives as long as the B-rep: threads that counted on it would hold each other up.
    Surface<T>* faceSurface(Index face) const;
    UVCurve<T>* coedgeUVCurve(Index coedge) const; ///< null when there is none
    XYZCurve<T>* edgeXYZCurve(Index edge) const;   ///< null when there is none
    const JtBox3<T>& bbox() const;                 ///< without the origin; made on first use, by one thread

  private:
    SharedPtr<UVCurve<T>> makeUVCurve(Index coedge) const;
    UVCurve<T>* setCoedgeUVCurve(Index coedge, const SharedPtr<UVCurve<T>>& curve) const;
    XYZCurve<T>* setEdgeXYZCurve(Index edge, const SharedPtr<XYZCurve<T>>& curve) const;

    std::vector<Index> _loopFaces;
    std::vector<Index> _coedgeLoops;
    std::vector<std::array<Index, 2>> _edgeCoedges;
    mutable JtBox3<T> _box;
};

} // namespace Jt
