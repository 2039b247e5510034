/*
 * Turns B-reps into triangle strips and curves into points. One mesher is kept for the current
 * B-rep, and a map holds those asked for ahead; setBrep() picks between them and has to come
 * before tessellate(). The overloads for B-reps all go through run(), which makes a mesher when
 * none is held and turns its exceptions into the error state. The curve sampler at the end shares
 * no state with them.
 */
#include <quill/tarn/precise/JtBrepTessellator.h>

#include <quill/JtBrep/tessellation/JtParaXYZCurveTessellator.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>

void JtBrepTessellator::setBrep(const Jt::SharedPtr<JtBrep>& brep) {
    // Setting the same B-rep again keeps its mesher. Another one drops it, as it was made from the
    // old body.
    if (const auto ahead = _ahead.find(brep); ahead != _ahead.end())
        _meshes = ahead->second;
    else if (brep != _brep)
        _meshes.reset();
    _brep = brep;
}

const Jt::SharedPtr<Jt::BodyMesher>& JtBrepTessellator::meshesOf(const Jt::SharedPtr<JtBrep>& brep) {
    // The reference returned points into the map: further entries leave it valid, but
    // forgetMeshes() ends it.
    Jt::SharedPtr<Jt::BodyMesher>& meshes = _ahead[brep];
    if (!meshes) meshes = brep == _brep && _meshes ? _meshes : Jt::make<Jt::BodyMesher>(brep->trimmedBody());
    return meshes;
}

JtBox3d JtBrepTessellator::boxOf(const Jt::SharedPtr<JtBrep>& brep) {
    setBrep(brep);
    if (_meshes && _meshes->isConverted()) return brep->geometryBox();
    if (!_meshes) _meshes = Jt::make<Jt::BodyMesher>(brep->trimmedBody());
    const JtBox3d box = _meshes->box();
    JtErrorState::clearError();
    return box;
}

void JtBrepTessellator::forgetMeshes() {
    _ahead.clear();
    if (_meshes && !_meshes->isConverted()) _meshes.reset(); // nobody meshed it after all
}

bool JtBrepTessellator::run(const JtBrepFace* only, const JtBrepTessParams& params, JtTriStripSet* set) {
    _badFaces.clear();
    const Jt::SharedPtr<JtTopoMesh> mesh = set ? set->topoMesh() : nullptr;
    if (!_brep || !mesh) return Jt::throwStdError(JtNULL);
    try {
        if (!only && !_meshes) _meshes = Jt::make<Jt::BodyMesher>(_brep->trimmedBody());
        // The mesher for a single face serves once, and _meshes stays as it was.
        _badFaces =
            only ? Jt::BodyMesher(_brep->trimmedBody(only)).fill(mesh, params) : _meshes->fill(mesh, params);
    } catch (const Jt::StdException& e) {
        return Jt::throwStdError(e.code());
    }
    // Counted before the filter, as the list may also name tags without a face and, for a single
    // face, the others. With 6 faces and one meshed alone, 5 < 6 is a success; 6 means that this
    // one gave nothing either.
    const bool any = int(_badFaces.size()) < _brep->numFaces();
    std::erase_if(_badFaces,
                  [&](std::uint32_t f) { return !_brep->face(int(f)) || (only && only->tag() != int(f)); });
    return any || Jt::throwStdError(JtSTATE);
}

bool JtBrepTessellator::tessellate(const JtBrepTessParams& params, JtTriStripSet* set) {
    return run(nullptr, params, set);
}

bool JtBrepTessellator::tessellate(const JtBrepFace* face, const JtBrepTessParams& params,
                                   JtTriStripSet* set) {
    return face ? run(face, params, set) : Jt::throwStdError(JtNULL);
}

bool JtBrepTessellator::tessellate(const JtBrepTessParams& params,
                                   const Jt::SharedPtrVec<Jt::Material>& slots, const JtVec<int>& slotOfFace,
                                   Jt::SharedPtrVec<JtTriStripSet>& sets) {
    if (sets.empty() || !sets.front()) return Jt::throwStdError(JtNULL);
    // One run for all, or neighbours in different sets would not share the points of their edge.
    const auto all = Jt::make<JtTriStripSet>(sets.front()->bindings());
    if (!run(nullptr, params, all.get())) return false;
    // This drops the set that came in, so its bindings had to be read before.
    sets.assign(slots.size() + 1, nullptr);
    const JtTopoMesh& mesh = *all->topoMesh();
    for (const Jt::FaceGroup& group : mesh.faceGroups()) {
        // With two slots there are three sets: slot 1 goes to sets[1], while -1, 5 or a face
        // beyond the end of slotOfFace goes to sets[2].
        const int slot = group.number < slotOfFace.size() ? slotOfFace[group.number] : -1;
        Jt::SharedPtr<JtTriStripSet>& set =
            slot >= 0 && std::size_t(slot) < slots.size() ? sets[slot] : sets.back();
        if (!set) set = Jt::make<JtTriStripSet>(all->bindings());
        if (!set->topoMesh()->addPrimitives(group.number, mesh, group.firstPrim, mesh.numPrims(group.number)))
            return false;
    }
    for (const Jt::SharedPtr<JtTriStripSet>& set : sets)
        if (set)
            const ScopedTopoMeshWrite lock(set->topoMesh()); // what it noted for copying goes with the lock
    return true;
}

bool JtBrepXYZCurveTessellator::tessellate() {
    // Emptied first and filled by the swaps at the end, so a failure leaves no points of an
    // earlier curve.
    _points.clear();
    _params.clear();
    if (!_curve || !_curve->ulpGeometry()) return Jt::throwStdError(JtNULL);
    JtParaXYZCurveTessellator<double> sampler(
        const_cast<Jt::XYZCurve<double>*>(_curve->ulpGeometry().get())); // it only reads
    sampler.chordalTol = std::abs(_chordal);
    sampler.angularTol = _angular;
    if (!_curve->tessellate(&sampler)) return false;
    // Checked as floats: 1e39 is finite as a double but beyond the largest float, about 3.4e38.
    if (!std::ranges::all_of(sampler.points,
                             [](const JtVec3d& p) { return std::isfinite(length(JtVec3f(p))); }))
        return Jt::throwStdError(JtDOMAIN);
    _points.swap(sampler.points);
    _params.swap(sampler.params);
    return true;
}
