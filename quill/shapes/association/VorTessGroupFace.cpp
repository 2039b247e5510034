/*
 * Finds the border lines of a group's strips, pairs them with the edges of its face, and checks
 * the strips against that face. The calls start from the mesh of the set; those that need the face
 * get it through preciseFace, which returns null for a group without one. matchedBorder serves
 * both forms of getBoundaryEdges that return edges, while the form with lines alone traces the
 * mesh and needs no face. verify hands mesh, strips and face to check, which posts a warning for
 * what doesn't fit.
 */
#include <quill/shapes/association/_VorTessGroup.h>

#include <quill/brep/VorFace.h>
#include <quill/core/HandOut.h>
#include <quill/core/VorDebug.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/shapes/association/Borders.h>
#include <quill/shapes/sets/_VorLineStripSet.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/session/XTCall.h>
#include <quill/xt/session/_VorXTEntity.h>

#include <algorithm>
#include <array>
#include <set>
#include <sstream>

// What compares the strips of a group with its face.

using namespace quill;

namespace {

// Null for a null set. A set that is given must cast to a _VorShape, as the result is used at
// once.
Jt::SharedPtr<JtTopoMesh> meshOf(const VorTriStripSet* set) {
    return set ? _VorShape::cast(set)->topoMesh() : nullptr;
}

/// Polylines over the records of the strips.
VorLineStripSet* linesOf(const std::vector<BorderPiece>& pieces, const JtTopoMesh& strips,
                         unsigned faceGroup) {
    const auto core = Jt::make<JtPolylineSet>();
    // The lines share the vertex records of the strips, so the record numbers in the pieces hold
    // for them unchanged and no coordinates are copied.
    core->topoMesh()->setVtxRecPool(strips.vtxRecPool());
    for (const BorderPiece& piece : pieces) {
        // Each piece becomes a polyline of its own, in the order of the pieces: one of 5 records
        // gets the starts {0, 5}. Callers can thus pair line i with piece i.
        const unsigned starts[] = {0, unsigned(piece.records.size())};
        core->topoMesh()->addPrimitives(faceGroup, 1, starts, piece.records.data());
    }
    auto* lines = new _VorLineStripSet;
    lines->init(core.get());
    return lines;
}

// Returns 0 so that a check can post and fail in one statement. A caller that drops the result
// turns it into a mere warning.
int refuse(const char* why) {
    post(VorInfo::VorWARN, "VorTessGroup::verify -- ", why);
    return 0;
}

/// Whether the strips lie in the box of the face, and their flagged records at its corners.
int check(const JtTopoMesh& mesh, const std::vector<unsigned>& strips, const PreciseFace& face, float eps) {
    const std::optional<JtBox3f> box = face.box();
    if (!box) return refuse("Failed to get an expected bounding box for the face.\n");
    // A positive eps is a share of the box diagonal, at most all of it; otherwise its negative is
    // a plain distance. With a diagonal of 50, eps 0.01 gives a pad of 0.5, and eps -0.2 gives 0.2
    // for a box of any size.
    const float pad = eps > 0 ? std::min(1.0f, eps) * box->diagonal() : -eps;

    const Jt::VertexArrays& arrays = mesh.vtxRecPool()->arrays();
    std::vector<JtVec3f> flagged;
    std::set<std::array<float, 3>> seen;
    for (const unsigned strip : strips)
        for (const unsigned record : mesh.primIndices(strip)) {
            const JtVec3f at = JtVec3f::from(&arrays.coords[3 * std::size_t(record)]);
            // The negated test also fails a coordinate that is NaN.
            for (int i = 0; i < 3; ++i)
                if (!(at[i] >= box->min[i] - pad && at[i] <= box->max[i] + pad))
                    return refuse("Found a vertex record outside of the expected bounding box.\n");
            // The flags may be fewer than the records, and a record beyond them counts as not
            // flagged. Strips can meet at the same place, so each position is taken once.
            if (record < arrays.flags.size() && arrays.flags[record] &&
                seen.insert({at[0], at[1], at[2]}).second)
                flagged.push_back(at);
        }
    // Without flagged records the box test alone decides.
    if (flagged.empty()) return 1;

    std::vector<JtVec3f> corners;
    if (!face.corners(corners)) return refuse("Testing of start and end points failed.\n");
    if (corners.empty()) return 1; // rings begin anywhere
    // Holds pointers into flagged, which must not grow from here on. As a set, it counts a record
    // once even when several corners lie near it.
    std::set<const JtVec3f*> matched;
    for (const JtVec3f& corner : corners)
        if (const auto near =
                std::ranges::find_if(flagged, [&](const JtVec3f& at) { return length(at - corner) <= pad; });
            near != flagged.end())
            matched.insert(&*near);
    if (matched.empty()) return refuse("Could not find any start or end points that matched.\n");
    // The result is dropped on purpose of the rule that one match is enough: with 4 flagged
    // records and 3 matched, this warns and the check still passes.
    if (matched.size() < flagged.size()) refuse("Found some but not all start and end points.\n");
    return 1;
}

const char* verdict(bool passed) { return passed ? "PASSED!\n" : "FAILED!\n"; }

} // namespace

std::unique_ptr<PreciseFace> _VorTessGroup::preciseFace(VorUnits unit) const {
    // A VorFace is used as it is; unit and _unitScale play no part.
    if (_faceType == tFaceVorFace) return PreciseFace::of(static_cast<const VorFace&>(*_face));
    const int tag =
        _faceType == tFaceVorXTFace ? kernelTagOf(static_cast<const VorXTEntity*>(_face.get())) : _kernelFace;
    // The group's own scale is the starting value, so it has to be set before unitsToMeters gets
    // it.
    double scale = _unitScale;
    VorXT::unitsToMeters(unit, scale);
    // Tag 0 covers both a group without a face and a VorXTFace that has no kernel tag.
    return tag ? PreciseFace::ofKernel(tag, scale) : nullptr;
}

VorLineStripSet* _VorTessGroup::matchedBorder(VorUnits unit, std::vector<BorderPiece>& pieces) const {
    const Jt::SharedPtr<JtTopoMesh> mesh = meshOf(_set);
    const std::unique_ptr<PreciseFace> face = preciseFace(unit);
    // The face group id is checked against the mesh before matchBorders uses it, since a group can
    // hold an id that its present mesh lacks.
    if (!mesh || !face || _faceGroupId >= mesh->numFaceGroups() ||
        !matchBorders(*mesh, _faceGroupId, *face, pieces))
        return nullptr;
    return linesOf(pieces, *mesh, _faceGroupId);
}

int _VorTessGroup::getBoundaryEdges(int*& outPreciseEdges, VorLineStripSet*& outEdges, VorUnits unit) {
    // The journal call is given count together with the array, and the loop below raises it as it
    // fills the array.
    int count = 0;
    XTCall call(*this, "getBoundaryEdges", answered("outPreciseEdges", count, outPreciseEdges),
                answered("outEdges", outEdges), given("unit", unit));
    std::vector<BorderPiece> pieces;
    outPreciseEdges = nullptr;
    // The array holds kernel tags, so a group with a VorFace gets null for both outputs and status
    // 0.
    outEdges = _faceType == tFaceVorFace ? nullptr : matchedBorder(unit, pieces);
    if (!outEdges) return call.status(0);
    outPreciseEdges = handOut<int>(pieces.size());
    for (const BorderPiece& piece : pieces) outPreciseEdges[count++] = piece.edge.fin;
    return call.status(1);
}

int _VorTessGroup::getBoundaryEdges(VorEntityList*& outPreciseEdges, VorLineStripSet*& outEdges,
                                    VorUnits unit) {
    XTCall call(*this, "getBoundaryEdges", answered("outPreciseEdges", outPreciseEdges),
                answered("outEdges", outEdges), given("unit", unit));
    outPreciseEdges = nullptr;
    outEdges = nullptr;
    std::vector<BorderPiece> pieces;
    // Needs a face object, so a group that holds just a kernel tag fails here. The smart pointers
    // keep lines and edges until the end, and an early return leaves both outputs null.
    VorEntityPtr<VorLineStripSet> lines = _face ? matchedBorder(unit, pieces) : nullptr;
    // No pieces is a failure for a VorXTFace, but for a VorFace it gives an empty list and status
    // 1.
    if (!lines || (pieces.empty() && _faceType == tFaceVorXTFace)) return call.status(0);
    VorEntityPtr<VorEntityList> edges = new _VorEntityList;
    // A piece without a coedge is looked up by its tag. One edge that can't be found fails the
    // whole call, so the list and the lines stay in step.
    for (const BorderPiece& piece : pieces)
        if (VorEntity* edge = piece.edge.coedge ? piece.edge.coedge : findByKernelTag(piece.edge.fin))
            edges->append(edge);
        else
            return call.status(0);
    outPreciseEdges = edges.handOut();
    outEdges = lines.handOut();
    return call.status(1);
}

int _VorTessGroup::getBoundaryEdges(VorLineStripSet*& outEdges) {
    XTCall call(*this, "getBoundaryEdges", answered("outEdges", outEdges));
    const Jt::SharedPtr<JtTopoMesh> mesh = meshOf(_set);
    outEdges = mesh && _faceGroupId < mesh->numFaceGroups()
                   ? linesOf(traceBorders(*mesh, _faceGroupId), *mesh, _faceGroupId)
                   : nullptr;
    return call.status(outEdges != nullptr);
}

int _VorTessGroup::verify(VorUnits unit, float eps) {
    XTCall call(*this, "verify", given("unit", unit), given("eps", eps));
    const bool tracing = _VorDebug::testOption(_VorDebug::VorTESS_ASSOCIATION, 1);
    if (tracing) {
        std::ostringstream strips;
        for (std::size_t i = 0; i < std::min<std::size_t>(_setNums.size(), 255); ++i)
            strips << (i % 16 ? " " : "\n\t\t") << _setNums[i];
        post(VorInfo::VorMESSAGE, "VorTessGroup Verification:\n", "\thasTSSet: ", verdict(_set),
             "\thasFace: ", verdict(_faceType != tFaceNone), "\tFGrpId: ", _faceGroupId, "\n",
             "\tnumPrims: ", _setNums.size(), "\n", "\tprimIdxArray (0-255 max):", strips.str(), "\n");
    }
    if (!_set) return call.status(0);
    // Without a face there is nothing to compare, so the group passes: preciseFace gives null and
    // this 1 stands. With a face that preciseFace can't provide, the 0 stands and the warning is
    // posted.
    int passed = _faceType == tFaceNone;
    if (const std::unique_ptr<PreciseFace> face = preciseFace(unit)) {
        const Jt::SharedPtr<JtTopoMesh> mesh = meshOf(_set);
        passed = mesh ? check(*mesh, _setNums, *face, eps) : refuse("Failed to get TopoMesh.\n");
    } else if (!passed) {
        post(VorInfo::VorWARN, "_VorTessGroup::verify -- Unable to get XT face from VorXTFace.  "
                               "The parent MBL_BODY_t object must be processed first.\n");
    }
    if (tracing) post(VorInfo::VorMESSAGE, "\tverification: ", verdict(passed));
    return call.status(passed);
}
