/*
 * Joins the triangles of several strip sets into one indexed surface, reduces it, and gives each
 * set its share back. add turns records into vertices, kept apart between face groups so that each
 * corner tells its label. The reducing methods see only _corners and _vertices, and forgetLabels
 * trades vertices for places when labels hold the reduction back. results then picks a label for
 * each triangle and a member for each corner, and rebuilt copies their records into new meshes.
 * All sets have to be added before places or reduce, since joinPlaces maps the vertices only once.
 */
#include <quill/tarn/graph/simplify/Decimation.h>

#include <quill/tarn/base/FirstEqual.h>
#include <quill/tarn/graph/Rebuild.h>
#include <quill/tarn/mesh/PairEdges.h>
#include <quill/tarn/mesh/records/RecordValues.h>
#include <quill/tarn/mesh/strips/TriangleList.h>

#include <bit>
#include <cmath>

namespace Jt {
namespace {

// Hashes the bits of the floats, so 0 and -0 would part here although samePlace finds them equal.
// vertexAt therefore stores only one kind of zero.
std::uint64_t hashOf(const SurfacePoint& p) {
    const auto bits = [](float x) { return std::bit_cast<std::uint32_t>(x); };
    return hashPlace(bits(p.x), bits(p.y), bits(p.z));
}
bool samePlace(const SurfacePoint& a, const SurfacePoint& b) {
    return a.x == b.x && a.y == b.y && a.z == b.z;
}

bool sameLooks(const TopoMeshConstInternals& view, unsigned a, unsigned b) {
    float looks[4 + 4 * Bindings::numChannels];
    int count = 0, same = 0;
    eachLook(view, a, [&](float value) { looks[count++] = value; });
    // same is both the number of matches and the index of the next value to match. One mismatch is
    // enough to leave it below count: 1, 5, 3 against 1, 2, 3 ends at 1 of 3.
    eachLook(view, b, [&](float value) { same += value == looks[same]; });
    return same == count;
}

JtVec3f areaVector(const float* a, const float* b, const float* c) {
    return cross(JtVec3f::from(b) - JtVec3f::from(a), JtVec3f::from(c) - JtVec3f::from(a));
}

/// How far the triangles are wound as their normals say: below 0 when it is the other way round.
float windingOf(const TopoMeshConstInternals& view, const Array<unsigned>& records) {
    float sum = 0;
    // Without normals the sum stays 0, which closeness treats like triangles wound as their
    // normals say.
    for (std::size_t i = 0; view.normals && i + 2 < records.size(); i += 3) {
        const auto at = [&](const float* values, std::size_t k) {
            return values + 3 * std::size_t(records[i + k]);
        };
        const JtVec3f area = areaVector(at(view.coords, 0), at(view.coords, 1), at(view.coords, 2));
        // The area vector isn't scaled to unit length, so large triangles outweigh slivers in the
        // sign of the sum.
        sum += dot(area, JtVec3f::from(at(view.normals, 0)));
    }
    return sum;
}

} // namespace

// A set without a mesh still takes an entry, so that results can answer with one pointer for each
// added set.
void Decimation::add(const JtTriStripSet& node) {
    const SharedPtr<JtTopoMesh> mesh = node.topoMesh();
    _sets.push_back({&node, mesh ? mesh->compacted() : nullptr, {}});
    const Set& set = _sets.back();
    if (!set.mesh) return;
    set.mesh->_acquireInternals(_sets.back().view);
    if (_pool != set.mesh->vtxRecPool()) { // what another set left for the same pool has other labels
        _pool = set.mesh->vtxRecPool();
        _vertexOfRecord.clear();
        _vertexOfRecord.resize(set.mesh->numVtxRecs(), none);
    }
    for (const FaceGroup& group : set.mesh->faceGroups()) addGroup(set, group);
}

void Decimation::addGroup(const Set& set, const FaceGroup& group) {
    const TopoMeshConstInternals& view = set.view;
    // Labels are numbered in the order of the sets and their groups. results relies on that when
    // it sorts triangles by label to bring those of each set together.
    const unsigned label = unsigned(_labels.size());
    _labels.push_back({unsigned(_sets.size()) - 1, group.number, 0});

    // Whichever member comes first will do for the looks, as records share a vertex only if their
    // looks are equal.
    const auto recordOf = [&](unsigned vertex) { return _members[_firstMember[vertex]].record; };
    // Lives for this group only, so that equal corners of two groups stay two vertices.
    FirstEqual joined(
        [&](unsigned vertex) {
            std::uint64_t hash = hashOf(_vertices[vertex]);
            // Adding 0.0f turns -0 into 0. sameLooks holds the two equal, and equal vertices need
            // equal hashes.
            eachLook(view, recordOf(vertex),
                     [&](float value) { hash = mixBits(hash) + std::bit_cast<std::uint32_t>(value + 0.0f); });
            return hash;
        },
        [&](unsigned a, unsigned b) {
            return samePlace(_vertices[a], _vertices[b]) && sameLooks(view, recordOf(a), recordOf(b));
        });
    // Gives a record's vertex in this group, or none where the position isn't finite. The
    // candidate is appended first, because hash and comparison read it by index, and taken off
    // again when joined finds an equal one.
    const auto vertexAt = [&](unsigned record) {
        const float* p = view.coords + 3 * std::size_t(record);
        if (!std::isfinite(p[0]) || !std::isfinite(p[1]) || !std::isfinite(p[2])) return none;
        unsigned& vertex = _vertexOfRecord[record];
        // Groups may share a record, which then needs a vertex in each of them. So a remembered
        // vertex counts only with this group's label.
        if (vertex != none && _vertices[vertex].label == label) return vertex;
        const unsigned next = unsigned(_vertices.size());
        _vertices.push_back({p[0] + 0.0f, p[1] + 0.0f, p[2] + 0.0f, label}); // both zeros are one place
        _firstMember.push_back(unsigned(_members.size()));
        _members.push_back({label, record, none});
        vertex = joined(next);
        if (vertex != next) {
            _vertices.pop_back();
            _firstMember.pop_back();
            _members.pop_back();
            // The record becomes one more normal to choose from at the vertex. Without normals
            // there would be nothing to choose by.
            if (view.normals) addMember(vertex, label, record);
        }
        return vertex;
    };

    constexpr unsigned portion = 4096; // strips at a time, so that a large mesh needs no second copy
    const unsigned end = group.firstPrim + set.mesh->numPrims(group.number);
    Array<unsigned> records;
    for (unsigned first = group.firstPrim; first < end; first += portion) {
        records.clear();
        set.mesh->appendTriangles(first, std::min(portion, end - first), records);
        // Judged by the first portion alone and kept for the whole group.
        if (first == group.firstPrim) _labels.back().winding = windingOf(view, records);
        _corners.makeRoom(_corners.size() + records.size());
        for (std::size_t i = 0; i + 2 < records.size(); i += 3) {
            const unsigned corners[] = {vertexAt(records[i]), vertexAt(records[i + 1]),
                                        vertexAt(records[i + 2])};
            // One corner without a finite position drops the whole triangle.
            if (isProperTriangle(corners) && std::find(corners, corners + 3, none) == corners + 3)
                _corners.append(corners, 3);
        }
    }
}

// Puts the record at the head of the vertex's list, unless an equal normal is there or the list
// already holds 32. The set must have normals, as they are read here without a check.
void Decimation::addMember(unsigned vertex, unsigned label, unsigned record) {
    constexpr int enough = 32; // to choose among, where a whole fan comes together
    const Member member{label, record, _firstMember[vertex]};
    const float* n = normal(member);
    int count = 0;
    for (unsigned m = member.next; m != none; m = _members[m].next)
        if (++count == enough || std::equal(n, n + 3, normal(_members[m]))) return;
    _firstMember[vertex] = unsigned(_members.size());
    _members.push_back(member);
}

const float* Decimation::normal(const Member& member) const {
    const float* normals = _sets[_labels[member.label].set].view.normals;
    return normals ? normals + 3 * std::size_t(member.record) : nullptr;
}

// Numbers places by first appearance: vertices at places P, Q, P make _placeOf 0, 1, 0. Once
// _placeOf is filled, further calls do nothing.
void Decimation::joinPlaces() {
    if (!_placeOf.empty()) return;
    FirstEqual joined([&](unsigned place) { return hashOf(_places[place]); },
                      [&](unsigned a, unsigned b) { return samePlace(_places[a], _places[b]); });
    for (const SurfacePoint& vertex : _vertices) {
        const unsigned next = unsigned(_places.size());
        _places.push_back(vertex);
        _placeOf.push_back(joined(next));
        if (_placeOf.back() != next) _places.pop_back();
    }
}

// To be called while corners are still vertices, since _placeOf is indexed by vertex. Triangles
// that collapse are left out, so the list may be shorter than numTriangles suggests.
Array<int> Decimation::places() {
    joinPlaces();
    Array<int> places;
    places.reserve(_corners.size());
    for (std::size_t i = 0; i < _corners.size(); i += 3) {
        const unsigned triangle[] = {_placeOf[_corners[i]], _placeOf[_corners[i + 1]],
                                     _placeOf[_corners[i + 2]]};
        if (!isProperTriangle(triangle)) continue; // as at a pole, where only texture coordinates differ
        for (unsigned place : triangle) places.push_back(int(place));
    }
    return places;
}

// Corners become places, with the members of all vertices there.
void Decimation::forgetLabels() {
    joinPlaces();
    // Packs the triangles in place. kept never runs ahead of i, so no corner is overwritten before
    // it is read; if the second of three triangles collapses, kept goes 3, 3, 6.
    std::size_t kept = 0;
    for (std::size_t i = 0; i < _corners.size(); i += 3) {
        unsigned* triangle = _corners.data() + kept;
        for (int k = 0; k < 3; ++k) triangle[k] = _placeOf[_corners[i + std::size_t(k)]];
        if (isProperTriangle(triangle)) kept += 3;
    }
    _corners.resize(kept);

    Array<unsigned> firstMember;
    firstMember.resize(_places.size(), none);
    // Hangs what the place has so far behind the last member of this vertex, and makes the
    // vertex's first member the head. Going backwards puts the members of the lowest vertex in
    // front: with vertices 0 and 2 at one place, those of 2 come first into the list and end up
    // behind those of 0.
    for (unsigned vertex = unsigned(_vertices.size()); vertex-- > 0;) {
        unsigned last = _firstMember[vertex];
        while (_members[last].next != none) last = _members[last].next;
        _members[last].next = std::exchange(firstMember[_placeOf[vertex]], _firstMember[vertex]);
    }
    // From here on _vertices holds the places and _firstMember their lists, so reducing and
    // results go on with the same fields. _placeOf still speaks of the former vertices.
    _firstMember.swap(firstMember);
    _vertices.swap(_places);
    _labelsCount = false;
}

void Decimation::reduce(std::size_t target, const ReductionLimits& limits, bool mayJoinParts) {
    // A tenth too many is near enough: for a target of 1000, 1100 triangles will do and 1101
    // won't.
    const auto isReached = [&] { return numTriangles() * 10 <= target * 11; };
    const auto tryWith = [&](auto method, const ReductionLimits& limits) {
        if (isReached()) return;
        // An empty answer leaves the corners as they were for the next method.
        Array<unsigned> fewer = method(_corners, _vertices, target, limits);
        if (!fewer.empty()) _corners.swap(fewer);
    };
    // Where nearly each triangle has a label or looks of its own, nothing could move along the seams.
    if (_vertices.size() < _corners.size() / 2) tryWith(collapseEdges, limits);
    if (!isReached()) {
        // Labels are given up only when keeping them didn't reach the target. Joining the places
        // may itself drop enough triangles, and tryWith then skips the collapse.
        forgetLabels();
        tryWith(collapseEdges, {limits.maxError, false});
    }
    if (mayJoinParts) tryWith(clusterPoints, limits);
}

// direction isn't of unit length, so values compare only for one and the same triangle. The sign
// is turned for labels wound against their normals, so that larger means closer for them too.
float Decimation::closeness(const Member& member, const JtVec3f& direction) const {
    const float* n = normal(member);
    if (!n) return 0;
    const float close = dot(JtVec3f::from(n), direction);
    return _labels[member.label].winding < 0 ? -close : close;
}

// Of a triangle whose corners lie where several labels meet: the one that most of its corners have, and the
// closest one among equals.
unsigned Decimation::labelOf(const unsigned* corners, const JtVec3f& direction) const {
    struct Vote {
        unsigned label, corners, last;
        float closeness;
    };
    // last is the corner counted most recently, so several members of a label at one corner count
    // once. With labels A and B at two corners and A alone at the third, A has 3 and B has 2, and
    // A wins whatever the normals say.
    std::vector<Vote> votes;
    for (unsigned k = 0; k < 3; ++k)
        for (unsigned m = _firstMember[corners[k]]; m != none; m = _members[m].next) {
            const Member& member = _members[m];
            auto vote = std::find_if(votes.begin(), votes.end(),
                                     [&](const Vote& v) { return v.label == member.label; });
            if (vote == votes.end()) vote = votes.insert(vote, {member.label, 0, none, 0});
            vote->corners += vote->last != k;
            vote->last = k;
            vote->closeness = std::max(vote->closeness, closeness(member, direction));
        }
    // There is at least one vote, as each vertex has a member. Of full equals the first one met
    // wins.
    return std::max_element(votes.begin(), votes.end(),
                            [](const Vote& a, const Vote& b) {
                                return std::pair(a.corners, a.closeness) < std::pair(b.corners, b.closeness);
                            })
        ->label;
}

// The label is compared before the closeness, so a member of another label is taken only where the
// corner has none of the triangle's own. rebuilt may then have to borrow its record from another
// set.
unsigned Decimation::bestMember(unsigned corner, unsigned label, const JtVec3f& direction) const {
    unsigned best = _firstMember[corner];
    if (_members[best].next == none) return best;
    const auto fitness = [&](const Member& m) {
        return std::pair(m.label == label, closeness(m, direction));
    };
    auto bestFitness = fitness(_members[best]);
    for (unsigned m = _members[best].next; m != none; m = _members[m].next)
        if (const auto fits = fitness(_members[m]); fits > bestFitness) {
            best = m;
            bestFitness = fits;
        }
    return best;
}

std::vector<SharedPtr<JtTriStripSet>> Decimation::results() {
    const auto at = [&](unsigned corner) { return &_vertices[corner].x; };
    std::vector<Triangle> triangles(numTriangles());
    for (std::size_t t = 0; t < triangles.size(); ++t) {
        const unsigned* corners = _corners.data() + 3 * t;
        const JtVec3f direction = areaVector(at(corners[0]), at(corners[1]), at(corners[2]));
        // addGroup makes a triangle from vertices of one label, so the first corner's is enough as
        // long as labels count.
        const unsigned label = _labelsCount ? _vertices[corners[0]].label : labelOf(corners, direction);
        triangles[t].label = label;
        for (int k = 0; k < 3; ++k) triangles[t].members[k] = bestMember(corners[k], label, direction);
    }
    // The loop over the sets needs each set's triangles in one run, and the votes may have mixed
    // them.
    if (!_labelsCount)
        std::stable_sort(triangles.begin(), triangles.end(),
                         [](const Triangle& a, const Triangle& b) { return a.label < b.label; });

    Array<unsigned> newRecords; // of the members, none as long as nobody needs them
    newRecords.resize(_members.size(), none);
    std::vector<SharedPtr<JtTriStripSet>> sets;
    auto first = triangles.begin();
    for (unsigned i = 0; i < _sets.size(); ++i) {
        // With triangles of sets 0, 0 and 2, the run for set 1 is empty and null takes its
        // position.
        const auto end = std::find_if(first, triangles.end(),
                                      [&](const Triangle& t) { return _labels[t.label].set != i; });
        sets.push_back(first == end ? nullptr : rebuilt(_sets[i], {first, end}, newRecords));
        first = end;
    }
    return sets;
}

SharedPtr<JtTriStripSet> Decimation::rebuilt(const Set& set, std::span<const Triangle> triangles,
                                             Array<unsigned>& newRecords) const {
    // Exchanging none for 0 only marks a member as met, so that it is listed once. Its real number
    // follows when its record is copied.
    Array<unsigned> used; // in the order in which the triangles meet them
    for (const Triangle& triangle : triangles)
        for (const unsigned member : triangle.members)
            if (std::exchange(newRecords[member], 0) == none) used.push_back(member);
    const auto lenderOf = [&](unsigned member) { return _labels[_members[member].label].set; };
    // Sorting gives each lender a single run, and so a single copy from its pool.
    if (!_labelsCount) // a neighbour may have lent some
        std::stable_sort(used.begin(), used.end(),
                         [&](unsigned a, unsigned b) { return lenderOf(a) < lenderOf(b); });

    const auto mesh = make<JtTriStripTopoMesh>(set.mesh->bindings());
    Array<unsigned> records;
    for (const unsigned* member = used.begin(); member != used.end();) {
        const unsigned lender = lenderOf(*member);
        records.clear();
        for (; member != used.end() && lenderOf(*member) == lender; ++member) {
            // The batch goes behind the records already in the mesh: if it has 10, the fourth of
            // the batch becomes 13.
            newRecords[*member] = mesh->numVtxRecs() + unsigned(records.size());
            records.push_back(_members[*member].record);
        }
        unsigned first;
        if (!mesh->vtxRecPool()->addVtxRecords(first, *_sets[lender].mesh->vtxRecPool(), records))
            throwStdExceptionFromErrorState();
    }

    TriangleList list;
    // Groups keep their numbers, even where one has lost all its triangles.
    list.numFaceGroups = set.mesh->numFaceGroups();
    for (const Triangle& triangle : triangles)
        list.add(_labels[triangle.label].group, newRecords[triangle.members[0]],
                 newRecords[triangle.members[1]], newRecords[triangle.members[2]]);
    // All sets share the table, and a member used here may get another number in a later set's
    // mesh.
    for (const unsigned member : used) newRecords[member] = none;
    return mesh->adopt(list.prims()) ? withMesh(*set.node, mesh) : nullptr;
}

} // namespace Jt
