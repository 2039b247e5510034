/*
 * Saves and restores light geometry with its mesh options, works out the bounds of shapes that
 * show it, and makes it from a JtBrep or from kernel bodies. UlpData writes and reads its tables
 * through the one transferTables(), so that their order agrees; options, origin and curves are
 * handled around it and have to be kept in step by hand. UlpShape gives out geometry only once it
 * is loaded, and reading it is left to the ensure calls.
 */
#include <quill/tarn/precise/UlpShape.h>

#include <quill/JtBrep/conversion/TrimmedBody.h>
#include <quill/JtBrep/geometry/SPXYZCurve.h>
#include <quill/tarn/precise/JtBrep.h>
#include <quill/tarn/precise/StoredFields.h>
#include <quill/tarn/precise/XtGate.h>

#include <bit>

namespace Jt {
namespace {

using Brep = UlpBrep<float>;
using OriginBits =
    std::array<std::uint32_t, 6>; // the file keeps these reals as floats, which is too little for it

// Tables for meshes have an entry for each face of the source, which a file only counts.
constexpr std::size_t mostFacesLeftOut = 1 << 20;

// Each flag passes through a bool of its own, so the stream needs no reference to the stored item,
// which may be a proxy.
template <class IO, class Flags> void transferFlags(IO& io, Flags& flags) {
    transferList(io, flags, [&](auto&& flag) {
        bool on = flag;
        io(on);
        if constexpr (reads<IO>) flag = on;
    });
}

/// All but the curves in parameter planes and the origin.
template <class IO, class B> void transferTables(IO& io, B& brep) {
    const auto number = [&](auto& value) { io(value); };
    const auto geometry = [&](auto& held) { transfer(io, held); };
    // Points come before the ends of edges, which are checked against the number of points.
    transferList(io, brep.points, number);
    transferList(io, brep.edgeVertices, [&](auto& ends) {
        for (auto& end : ends) transferIndex(io, end, brep.points.size());
    });
    for (auto* table : {&brep.faceLoops, &brep.loopCoedges, &brep.coedgeEdges, &brep.sourceFaces})
        transferList(io, *table, number);
    for (auto* flags : {&brep.reversedFaces, &brep.reversedCoedges, &brep.furtherOuterLoops})
        transferFlags(io, *flags);
    io(brep.numSourceFaces);
    transferList(io, brep.surfaces, geometry);
}

SharedPtr<Brep> unlessEmpty(SharedPtr<Brep> brep) { return brep && brep->numFaces() > 0 ? brep : nullptr; }

} // namespace

void UlpData::write(GeometryWriter& out) const {
    out(mesh->option.angular), out(mesh->option.chordal), out(mesh->option.limit);
    // Three doubles fill six words of 32 bits, so the origin comes back bit for bit.
    for (std::uint32_t word : std::bit_cast<OriginBits>(brep->origin)) out(word);
    transferTables(out, std::as_const(*brep));
    // No count is written. The reader takes it from the tables, which therefore have to come
    // first.
    for (Brep::Index c = 0; c < brep->numCoedges(); ++c) out.uvCurve(brep->coedgeUVCurve(c));
    // Those on surfaces were made on the way, and will be again.
    for (const auto& curve : brep->xyzCurves)
        out.xyzCurve(as<SPXYZCurve<float>>(curve.published()) ? nullptr : curve.published());
}

void UlpData::read(GeometryReader& in) {
    UlpMeshOption option;
    in(option.angular), in(option.chordal), in(option.limit);
    mesh = make<ParamMesh>(option);
    brep = make<Brep>();
    OriginBits origin;
    for (std::uint32_t& word : origin) in(word);
    brep->origin = std::bit_cast<JtVec3d>(origin);
    transferTables(in, *brep);
    for (Brep::Index c = 0; c < brep->numCoedges(); ++c) brep->uvCurves.push_back(in.uvCurve<float>());
    for (Brep::Index e = 0; e < brep->numEdges(); ++e) brep->xyzCurves.push_back(in.xyzCurve<float>());
    brep->complete();
    const std::vector<Brep::Index>& sources = brep->sourceFaces;
    // Written as a negated comparison so that a NaN origin fails too. Source faces must rise
    // strictly: 0, 2, 5 passes, 0, 2, 2 doesn't. Being sorted, only the last needs comparing with
    // numSourceFaces. That number is bounded because tables are sized by it: 10 faces allow at
    // most 1048586.
    if (!(length(brep->origin) < std::numeric_limits<float>::max()) || sources.size() > brep->numFaces() ||
        std::ranges::adjacent_find(sources, std::greater_equal()) != sources.end() ||
        (!sources.empty() && sources.back() >= brep->numSourceFaces) ||
        brep->numSourceFaces > brep->numFaces() + mostFacesLeftOut)
        throwStdException(JtCORRUPT_FILE);
}

bool UlpShape::setUlp(const SharedPtr<Brep>& brep, const SharedPtr<ParamMesh>& mesh) {
    if (!brep || !mesh) return throwStdError(JtNULL);
    // New data each time, so whoever still holds the former UlpData sees no change.
    const auto data = make<UlpData>();
    data->brep = brep;
    data->mesh = mesh;
    _data.set(data);
    return true;
}

// Doesn't start reading; call ensureUlpBrep() first when the geometry is needed.
SharedPtr<Brep> UlpShape::ulpBrep() const {
    return _data.loaded() ? as<UlpData>(_data.value())->brep : nullptr;
}
SharedPtr<ParamMesh> UlpShape::paramMesh() const {
    return _data.loaded() ? as<UlpData>(_data.value())->mesh : nullptr;
}

void UlpShape::ownBounds(Bounds& out, bool) const {
    // Asking for bounds doesn't load the geometry. With no data at all, `out` stays untouched.
    if (!_data.loaded()) {
        if (_data.have()) out = bounds(); // as it was when the file was written
        return;
    }
    try {
        // The box is relative to the origin. Corners are moved in double and rounded to float
        // once, at the end, which loses less far from zero.
        const JtBox3f& box = ulpBrep()->bbox();
        if (box.valid())
            for (const JtVec3f& corner : {box.min, box.max})
                out.box.extend(JtVec3f(JtVec3d(corner) + ulpBrep()->origin));
    } catch (const StdException&) { // without geometry it has no extent
    }
}

// The tolerance is turned from metres into units of the part. A precision of 0.01 mm is 0.00001 m;
// at a scale of 0.001 m a unit that makes 0.01 units.
SharedPtr<Brep> BrepConversion::GenerateUlpBrep(const JtBrep& brep, const Option& option) {
    return unlessEmpty(toUlpBrep(brep.trimmedBody(), 1, option.tolerance() / option.scale));
}

// Null also when no kernel is installed or the stored bytes don't decode. The gate gets scale and
// tolerance apart, the latter still in metres.
SharedPtr<Brep> BrepConversion::GenerateUlpBrep(const JtXTBrep& brep, const Option& option) {
    XtGate* const gate = XtGate::installed();
    JtVec<int> tags;
    return gate && brep.getPart(tags) ? unlessEmpty(gate->ulp(tags, option.scale, option.tolerance()))
                                      : nullptr;
}

SharedPtr<ParamMesh> Utility::GenerateParamMesh(const SharedPtr<Brep>& brep, const UlpMeshOption& option) {
    // The sum is finite only if both numbers are, so one test covers infinity and NaN in either.
    // The brep is only checked for null.
    return brep && std::isfinite(option.angular + option.chordal) ? make<ParamMesh>(option) : nullptr;
}

} // namespace Jt
