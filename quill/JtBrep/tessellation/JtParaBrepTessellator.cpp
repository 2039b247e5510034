/*
 * Meshes chosen faces of a B-rep: checks the request, turns relative tolerances into lengths, then
 * lets a BrepTessellation do the work and fill the mesh. Faces are handled by their index in the
 * B-rep throughout, and source numbers come in only when results are handed out.
 */
#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>

#include <quill/JtBrep/tessellation/BrepTessellation.h>
#include <quill/tarn/base/threads/Parallel.h>

#include <numeric>

void quill::onMeshThreads(std::size_t count, const std::function<void(std::uint32_t)>& work) {
    constexpr std::size_t batch = 64;
    const std::size_t batches = (count + batch - 1) / batch;
    // 130 items make 3 batches, the last with 2 items, on at most 2 threads; a single batch gets
    // one thread. Calls to `work` may overlap, so it must not write to shared data unguarded.
    Jt::parallel(batches, std::min(batches / 2 + 1, std::size_t(meshThreads())), [&](std::size_t b) {
        for (std::size_t i = b * batch; i < std::min(count, (b + 1) * batch); ++i) work(std::uint32_t(i));
    });
}

JtParaBrepTessellator::JtParaBrepTessellator(Jt::SharedPtr<Jt::UlpBrep<float>> brep)
    : _brep(std::move(brep)) {}

void JtParaBrepTessellator::setThreadCount(int count) {
    if (count < 1) Jt::throwStdException(JtSTATE);
    _threadCount = count;
}

void JtParaBrepTessellator::scaleTessParams(JtBrepTessParams& params, float size) {
    // Decided once for all three lengths: a positive minimum edge length is scaled only if the
    // chordal or length tolerance is positive too. With size 10, a chordal tolerance of 0.01
    // becomes 0.1 and -0.5 becomes 0.5.
    const bool relative = params.chordalTol() > 0 || params.lengthTol() > 0;
    const auto scaled = [&](float length) {
        return length > 0 && relative ? length * size : std::abs(length);
    };
    const float chordal = scaled(params.chordalTol()), length = scaled(params.lengthTol()),
                edge = scaled(params.minEdgeLength());
    params.setChordalTol(chordal);
    params.setLengthTol(length);
    params.setMinEdgeLength(edge);
}

void JtParaBrepTessellator::tessellate(const std::vector<std::uint32_t>& faces,
                                       const JtBrepTessParams& params, Jt::SharedPtr<JtTopoMesh> mesh,
                                       GuardedVertexInfoList& info) {
    _badFaces.clear();
    if (!_brep) Jt::throwStdException(JtSTATE);
    if (!mesh) Jt::throwStdException(JtARGUMENT);
    if (faces.empty()) return;
    for (std::uint32_t face : faces)
        if (!_brep->isValidFace(face)) Jt::throwStdException(JtARGUMENT);
    // More valid faces than the B-rep has means that some are repeated. The source table needs one
    // entry per face because face indices look up their numbers in it.
    if (faces.size() > _brep->numFaces() || (_bySource && _brep->sourceFaces.size() != _brep->numFaces()))
        Jt::throwStdException(JtSTATE);

    Jt::guarded([&] {
        const int most = _threadCount > 0 ? _threadCount : quill::meshThreads();
        const std::size_t threads = Jt::usableThreads(std::min(faces.size(), std::size_t(most)));
        // The box is that of the whole B-rep, so relative tolerances don't vary with the faces
        // chosen.
        const JtBox3f box = quill::BrepTessellation::modelBox(*_brep, threads);
        JtBrepTessParams absolute = params;
        scaleTessParams(absolute, box.diagonal());
        quill::BrepTessellation run(*_brep, absolute, box, faces, mesh, threads);
        run.run();
        std::span<const std::uint32_t> numbers;
        if (_bySource) numbers = _brep->sourceFaces;
        run.fillMesh(info, numbers);
        _badFaces = run.badFaces();
        // Bad faces arrive as indices: if entry 2 of the table is 7, bad face 2 is listed as 7.
        if (_bySource)
            for (std::uint32_t& face : _badFaces) face = numbers[face];
        if (!_badFaces.empty()) Jt::makeStdException(JtREPORT);
    });
}

void JtParaBrepTessellator::tessellateAll(const JtBrepTessParams& params, Jt::SharedPtr<JtTopoMesh> mesh) {
    // Checked here as well, because the face count is read before tessellate() can test the
    // pointer.
    if (!_brep) Jt::throwStdException(JtSTATE);
    std::vector<std::uint32_t> faces(_brep->numFaces());
    std::iota(faces.begin(), faces.end(), 0u);
    GuardedVertexInfoList info;
    tessellate(faces, params, std::move(mesh), info);
}
