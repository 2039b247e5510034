#pragma once

#include <quill/JtBrep/UlpBrep.h>
#include <quill/tarn/mesh/JtBrepTessParams.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>

#include <functional>

namespace quill {
/// As many as the host lets mesh precise geometry; its options lie on a higher floor.
int meshThreads();
/// Calls work(0) to work(count - 1) for the faces, edges or curves of a body: on as many as that when there
/// is much to do.
void onMeshThreads(std::size_t count, const std::function<void(std::uint32_t)>& work);
} // namespace quill

/// Turns faces of a B-rep into triangle strips, on several threads. Neighbouring faces share the points of
/// their edges, so there are no gaps between them, and the mesh doesn't depend on the number of threads.
class JtParaBrepTessellator : public Jt::RefCounted {
  public:
    explicit JtParaBrepTessellator(Jt::SharedPtr<Jt::UlpBrep<float>> brep);

    void setBrep(Jt::SharedPtr<Jt::UlpBrep<float>> brep) { _brep = std::move(brep); }
    /// Face groups and bad faces then have the numbers that the faces had in the B-rep's source.
    void numberBySource() { _bySource = true; }
    void setThreadCount(int count); ///< 1 or more; otherwise as many as the host allows

    /// Appends the triangles of each face to `mesh`, as the face group of the face's number, and what it
    /// knows about their vertex records to `info`. Positive lengths among the parameters are relative to the
    /// size of the B-rep.
    ///
    /// A face that can't be meshed is left out, and stands in badFaces() afterwards. Any other error is
    /// raised.
    void tessellate(const std::vector<std::uint32_t>& faces, const JtBrepTessParams& params,
                    Jt::SharedPtr<JtTopoMesh> mesh, GuardedVertexInfoList& info);
    void tessellateAll(const JtBrepTessParams& params, Jt::SharedPtr<JtTopoMesh> mesh);
    const std::vector<std::uint32_t>& badFaces() const { return _badFaces; }

    /// Makes lengths absolute: positive ones are multiplied by `size`, negative ones lose their sign.
    static void scaleTessParams(JtBrepTessParams& params, float size);

  private:
    Jt::SharedPtr<Jt::UlpBrep<float>> _brep;
    int _threadCount = 0;
    bool _bySource = false;
    std::vector<std::uint32_t> _badFaces;
};
