/*
 * Adds holes to the polygons of the set, hands them out again and moves them with a
 * transformation. addHole checks the call and copies the arrays into a local Hole; place then puts
 * it in order, tests it against the outline and the holes near it, and stores it only as its last
 * step, so a refused hole is never kept. Each polygon's holes come with boxes in the same order,
 * which narrow the search for neighbours and have to be kept in step with them.
 */
#include <quill/core/HandOut.h>
#include <quill/journal/Call.h>
#include <quill/shapes/ShapeJournal.h>
#include <quill/shapes/sets/PlanePolygon.h>
#include <quill/shapes/sets/_VorPolygonSet.h>
#include <quill/shapes/vertices/PrimData.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <algorithm>
#include <array>
#include <map>
#include <set>

using namespace quill;

namespace {

// Returns 0 so that it can serve as the status of a call and as false in a condition.
template <class... T> int refuseHole(const T&... why) {
    post(VorInfo::VorERROR, "VorPolygonSet::addHole\n", why...);
    return 0;
}

// Stores what is given for each vertex; the last record serves those without one. False when the polygons and
// the call don't agree about whether there is anything.
bool store(std::vector<float>& to, const float* values, int count, int width, int vertices, bool bound) {
    if (!values) return count == 0 && !bound;
    if (count < 1 || !bound) return false;
    // Two normals for four vertices give 6 floats here and 12 in the end, with records 2 and 3
    // repeating record 1.
    to.assign(values, values + std::size_t(count) * std::size_t(width));
    // A copy, because inserting from the vector into itself would read through iterators that the
    // insertion can make invalid.
    const std::vector<float> last(to.end() - width, to.end());
    for (int i = count; i < vertices; ++i) to.insert(to.end(), last.begin(), last.end());
    return true;
}

void normalize(std::vector<float>& normals, int count) {
    for (int i = 0; i < count && !normals.empty(); ++i) {
        float* n = normals.data() + 3 * i;
        const JtVec3f normal = JtVec3f::from(n);
        // Normals that have unit length within the tolerance keep their exact values; (0, 0, 2)
        // has a squared length of 4 and is replaced.
        if (std::abs(dot(normal, normal) - 1) > 1e-6f) std::copy_n(unit(normal).data(), 3, n);
    }
}

} // namespace

// Everything that belongs to a vertex.
template <class F> void _VorPolygonSet::Hole::forEachArray(F&& call) {
    // reverse and removeDuplicates change the arrays through this list, which keeps record i of
    // each with vertex i. An array can be empty, so the functions passed in check for that.
    call(verts, 3);
    call(norms, 3);
    call(colors, 3);
    call(textures, 2);
}

// Swaps whole records from both ends inwards: with 5 vertices 0 and 4, then 1 and 3, while 2
// stays.
void _VorPolygonSet::Hole::reverse() {
    const int n = count();
    forEachArray([n](std::vector<float>& array, int width) {
        if (array.empty()) return;
        for (int i = 0, j = n - 1; i < j; ++i, --j)
            std::swap_ranges(array.begin() + width * i, array.begin() + width * (i + 1),
                             array.begin() + width * j);
    });
}

// Keeps the first of the vertices whose coordinates are exactly equal, whether or not they are
// neighbours. For A, B, A, C the kept indices are 0, 1, 3, and record 3 moves to place 2. An index
// in kept is never smaller than its place, so no record is overwritten before it has been copied.
bool _VorPolygonSet::Hole::removeDuplicates() {
    const int before = count();
    std::set<std::array<float, 3>> known;
    std::vector<int> kept;
    for (int i = 0; i < before; ++i) {
        const float* v = &verts[3 * std::size_t(i)];
        if (known.insert({v[0], v[1], v[2]}).second) kept.push_back(i);
    }
    const int after = int(kept.size());
    forEachArray([&](std::vector<float>& array, int width) {
        if (array.empty()) return;
        for (int i = 0; i < after; ++i)
            std::copy_n(array.begin() + width * kept[std::size_t(i)], width, array.begin() + width * i);
        array.erase(array.begin() + width * after, array.begin() + width * before);
    });
    return after < before;
}

int _VorPolygonSet::addHole(int nPolygonNum, float* pVertices, int nNumVertices, float* pNormalCoords,
                            int nNumNormals, float* pColorValues, int nNumColors, float* pTextureCoords,
                            int nNumTextures) {
    Call call(this, className, "addHole");
    if (call) {
        call.in("nPolygonNum", nPolygonNum);
        call.array("pVertices", numValues(nNumVertices, 3), pVertices);
        call.in("nNumVertices", nNumVertices);
        call.array("pNormalCoords", numValues(nNumNormals, 3), pNormalCoords);
        call.in("nNumNormals", nNumNormals);
        call.array("pColorValues", numValues(nNumColors, 3), pColorValues);
        call.in("nNumColors", nNumColors);
        call.array("pTextureCoords", numValues(nNumTextures, 2), pTextureCoords);
        call.in("nNumTextures", nNumTextures);
    }
    if (nPolygonNum < 0 || nPolygonNum >= numOfSets())
        return call.status(refuseHole("Specified polygon number is out of range.\n", "Aborting...\n"));
    if (nNumVertices < 3)
        return call.status(refuseHole("Hole polygon must have at least 3 vertices.\n", "Aborting...\n"));
    RecordArrays outline;
    if (!read(nPolygonNum, outline))
        return call.status(refuseHole("Outer polygon cache failure detected.\n", "Aborting...\n"));
    const PlanePolygon outer(outline.verts.get(), outline.count);
    if (!pVertices)
        return call.status(
            refuseHole("Error in setting vertex coordinates ", "of the hole polygon.\n", "Aborting...\n"));

    Hole hole;
    hole.verts.assign(pVertices, pVertices + 3 * std::size_t(nNumVertices));
    Binding norms, colors, textures;
    getBindings(norms, colors, textures);
    const auto take = [&](std::vector<float>& to, const float* values, int count, int width, bool bound,
                          const char* what) {
        return store(to, values, count, width, nNumVertices, bound) ||
               refuseHole("Incorrect number of ", what, " for ", "specified binding.\n", "Aborting...\n");
    };
    // Stops at the first array that doesn't fit, so only that one is reported, and place runs only
    // when all three were taken.
    return call.status(take(hole.norms, pNormalCoords, nNumNormals, 3, norms, "normals") &&
                       take(hole.colors, pColorValues, nNumColors, 3, colors, "colors") &&
                       take(hole.textures, pTextureCoords, nNumTextures, 2, textures, "texture coords") &&
                       place(hole, nPolygonNum, outer));
}

PlanePolygon _VorPolygonSet::outlineOf(const Hole& hole) { return {hole.verts.data(), hole.count()}; }

// Brings the hole into order and adds it, when it lies where a hole may lie.
int _VorPolygonSet::place(Hole& hole, int polygon, const PlanePolygon& outer) {
    normalize(hole.norms, hole.count());
    PlanePolygon shape = outlineOf(hole);
    // Grows with the polygon's size and its distance from the origin, as float coordinates get
    // coarser there: a centre 90 away and a diagonal of 10 give 10 * 100 * 1e-6 = 0.001.
    const double tolerance =
        outer.box().valid() ? 10 * (length(outer.box().centre()) + outer.box().diagonal()) * 1e-6 : 1e-6;
    // Parallel normals give 1 or -1. A hole without a plane has a zero normal and gives 0, far
    // outside a tolerance such as 0.001, and the negated comparisons below also refuse NaN. With
    // the planes parallel, the distance of a single outer point is enough.
    const double cosine = dot(shape.normal(), outer.normal());
    if (!(std::abs(std::abs(cosine) - 1) < tolerance) ||
        !(std::abs(shape.distance(outer.point(0))) < tolerance))
        return refuseHole("Hole is not in the same plane ", "as outer polygon.\n", "Aborting...\n");
    if (cosine > 0) {
        post(VorInfo::VorWARN, "VorPolygonSet::addHole\n", "Hole and outer polygon normals should be ",
             "anti-parallel.\n", "Auto-reversing order of vertices in hole ", "polygon to achieve this.\n");
        hole.reverse();
    }
    if (hole.removeDuplicates())
        post(VorInfo::VorWARN, "VorPolygonSet::addHole\n", "Duplicate vertices detected in hole polygon.\n",
             "Removing duplicates and associated normals, ", "colors, and texture coordinates.\n");
    // Reversing and removing vertices both change the outline, and shape still has the old one.
    shape = outlineOf(hole);
    if (shape.crossesItself()) return refuseHole("Self-intersecting hole detected. ", "Aborting...\n");

    // _holes grows only when a hole gets this far, so it can be shorter than the number of
    // polygons, and a refusal below can leave an empty entry. holesOf allows for both.
    if (std::size_t(polygon) >= _holes.size()) _holes.resize(std::size_t(polygon) + 1);
    Holes& others = _holes[std::size_t(polygon)];
    // Sorted by number, so a message names the lowest hole at fault whatever order the search has.
    // The outlines serve both loops below, and holes out of reach can neither cross nor contain
    // this one.
    std::map<std::size_t, PlanePolygon> near;
    others.boxes.find(shape.reach(), [&](std::size_t h) { near.emplace(h, outlineOf(others[h])); });
    for (const auto& [h, other] : near)
        if (shape.crosses(other))
            return refuseHole("Hole intersects existing hole#", h, ".\n", "Aborting...\n");
    for (const auto& [h, other] : near) {
        if (other.contains(shape))
            return refuseHole("Hole polygon contained in existing hole#", h, ".\n", "Aborting...\n");
        if (shape.contains(other))
            return refuseHole("Hole polygon contains existing hole#", h, ".\n", "Aborting...\n");
    }
    if (shape.crosses(outer)) return refuseHole("Hole polygon intersects outer polygon. ", "Aborting...\n");
    if (!outer.contains(shape))
        return refuseHole("Hole polygon not contained in outer polygon.", "Aborting...\n");

    // Box and hole go in together, because the number that find passes on is used as an index into
    // the holes.
    others.boxes.add(shape.box());
    others.push_back(std::move(hole));
    return 1;
}

int _VorPolygonSet::getHoleInternal(int nPolygonNum, int nHoleNum, float*& pVertices, int& nNumVertices,
                                    float*& pNormalCoords, int& nNumNormals, float*& pColorValues,
                                    int& nNumColors, float*& pTextureCoords, int& nTextureCount) const {
    Call call(this, className, "getHoleInternal");
    int floats[4] = {};
    if (call) {
        call.in("nPolygonNum", nPolygonNum);
        call.in("nHoleNum", nHoleNum);
        call.outArray("pVertices", &floats[0], &pVertices);
        call.out("nNumVertices", nNumVertices);
        call.outArray("pNormalCoords", &floats[1], &pNormalCoords);
        call.out("nNumNormals", nNumNormals);
        call.outArray("pColorValues", &floats[2], &pColorValues);
        call.out("nNumColors", nNumColors);
        call.outArray("pTextureCoords", &floats[3], &pTextureCoords);
        call.out("nTextureCount", nTextureCount);
    }
    const auto* holes = holesOf(nPolygonNum);
    if (!holes || nHoleNum < 0 || std::size_t(nHoleNum) >= holes->size()) return call.status(0);
    const Hole& hole = (*holes)[std::size_t(nHoleNum)];
    // The count is in records, the total in floats: 12 floats of width 3 make a count of 4. An
    // empty array gives 0 and leaves the caller's pointer as it was.
    const auto give = [](const std::vector<float>& from, int width, float*& array, int& count, int& total) {
        total = int(from.size());
        count = total / width;
        if (total > 0) array = handOut(from.data(), from.size());
    };
    give(hole.verts, 3, pVertices, nNumVertices, floats[0]);
    give(hole.norms, 3, pNormalCoords, nNumNormals, floats[1]);
    give(hole.colors, 3, pColorValues, nNumColors, floats[2]);
    give(hole.textures, 2, pTextureCoords, nTextureCount, floats[3]);
    return call.status(1);
}

// Null stands both for a number out of range and for a polygon without holes. The pointer leads
// into _holes, so adding a hole can make it invalid.
const std::vector<_VorPolygonSet::Hole>* _VorPolygonSet::holesOf(int polygon) const {
    const bool has =
        polygon >= 0 && std::size_t(polygon) < _holes.size() && !_holes[std::size_t(polygon)].empty();
    return has ? &_holes[std::size_t(polygon)] : nullptr;
}

int _VorPolygonSet::numHoles(int nPolygonNum, int& nNumHolesInCurrPoly) const {
    Call call(this, className, "numHoles");
    if (call) {
        call.in("nPolygonNum", nPolygonNum);
        call.out("nNumHolesInCurrPoly", nNumHolesInCurrPoly);
    }
    const auto* holes = holesOf(nPolygonNum);
    nNumHolesInCurrPoly = holes ? int(holes->size()) : 0;
    // The count is 0 for a polygon without holes and for a number out of range; only the status
    // tells them apart.
    return call.status(nPolygonNum >= 0 && nPolygonNum < numOfSets());
}

// As records of a mesh, so that they move exactly as the polygons do.
void _VorPolygonSet::transformHoles(const JtMatrix4d& matrix) {
    for (Holes& holes : _holes) {
        for (Hole& hole : holes) {
            const bool hasNormals = !hole.norms.empty();
            const auto mesh = Jt::make<JtTopoMesh>(
                Jt::Bindings::tCoords | (hasNormals ? Jt::Bindings::tNormals : 0), JtTopoMesh::tPolygons);
            mesh->addPrimitive(0, unsigned(hole.count()), hole.verts.data(),
                               hasNormals ? hole.norms.data() : nullptr);
            mesh->transform(matrix);
            const Jt::VertexArrays& moved = mesh->vtxRecPool()->arrays();
            std::copy(moved.coords.begin(), moved.coords.end(), hole.verts.begin());
            std::copy(moved.normals.begin(), moved.normals.end(), hole.norms.begin());
            // A first index other than 0 is taken to mean that the transformation turned the order
            // round; reversing does the same here and takes colors and texture coordinates along.
            if (mesh->primIndices(0).front() != 0) hole.reverse();
        }
        // The old boxes no longer fit the moved vertices. Adding them by index keeps box h with
        // hole h.
        holes.boxes.clear();
        holes.boxes.addAll(holes.size(), [&](std::size_t h) { return outlineOf(holes[h]).box(); });
    }
}
