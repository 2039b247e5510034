#pragma once

#include <quill/JtBrep/polygons/PVEdgeInfo.h>
#include <quill/JtBrep/polygons/PVPolygon.h>

#include <quill/tarn/base/memory/Array.h>

#include <tuple>

/// Triangle strips with one record a vertex. Strip k runs from ends[k] to ends[k + 1] in `indices`.
struct PVStrips {
    std::vector<std::uint32_t> indices;
    std::vector<std::uint32_t> ends{0};
    std::vector<JtVec3f> positions;
    std::vector<JtVec3f> normals;
    std::vector<JtVec2f> texCoords;
    std::vector<JtVec2f> params; ///< in the plane of the triangulation
    Jt::Array<bool> flags;
    std::vector<PVSourceRef> sourceRefs;

    bool consistent() const { return !ends.empty() && ends.back() == indices.size(); }
    int numStrips() const { return int(ends.size()) - 1; }
    void clear();
    void resizeVertices(std::size_t count);
    template <class T> void setVertex(std::size_t i, const PVVertex<T>& vertex);
    void append(const PVStrips& other);
    /// Turns every triangle over by swapping the indices pairwise. A strip must cover a convex or ruled
    /// stretch.
    void turnOver();
};

/// What one thread needs for triangulating: the triangles it made, and storage that is used again and again.
///
/// The triangulators build the strips of one polygon or grid in `strips` and flush them to `output`, from
/// where the caller takes them.
class JtParaTessCntxThread {
  public:
    PVStrips output;
    PVStrips strips;

    std::uint32_t currentFace = 0;    ///< marks vertices that lie inside the face
    bool currentFaceReversed = false; ///< turns the triangles over
    float currentFaceRounding = 0;    ///< of places on its surface
    bool convexShortcut = true;       ///< flat convex polygons become one strip
    bool onlyGood = false;            ///< gives a polygon up whose good diagonals take too long to find

    PVEdgeInfo edgeInfo;

    /// Working storage of the polygon triangulator.
    struct Candidate {
        double score;
        int target;
        bool measured;
    };
    struct {
        std::vector<Candidate> candidates;
        std::vector<std::pair<int, int>> deepest;
        std::vector<int> ring;
        std::vector<std::uint8_t> flags;
        std::vector<std::pair<int, int>> partners; ///< along v and along u, -1 for none
        std::vector<int> places;
        std::vector<std::pair<int, int>> pending; ///< start and count of the polygons still to be split
    } scratch;

    void startFace(std::uint32_t face, bool reversed, float rounding);

    /// Moves `strips` to `output`. Raises when its arrays don't fit together.
    void flushPrimitives();

    /// An empty polygon from the pool: one that nobody else holds any more, or a new one.
    template <class T>
    Jt::SharedPtr<PVPolygon<T>> acquirePVPolygon(bool reversed = false,
                                                 const PVPgonEdgeErrFtor<T>* edgeError = nullptr);

  private:
    template <class T> struct Pool {
        std::vector<Jt::SharedPtr<PVPolygon<T>>> polygons;
        std::size_t next = 0;
    };
    std::tuple<Pool<float>, Pool<double>> _pools;
};
