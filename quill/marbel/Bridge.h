#pragma once

#include <quill/tarn/precise/Ferit.h>
#include <quill/tarn/precise/JtXTBrep.h>

// The bridge: it starts the kernel, brings JT data in and triangles out.

class JtBrep;
class JtPolylineSet;

namespace MarbelSupt {
/// Calls nest: only the last fini stops the kernel, and ends all its bodies and the store.
void init(bool = true);
void fini(bool = true);
} // namespace MarbelSupt

/// The kernel, for the length of a scope.
struct MarbelScope {
    MarbelScope() { MarbelSupt::init(); }
    MarbelScope(const MarbelScope&) = delete;
    ~MarbelScope() { MarbelSupt::fini(); }
};

/// Facets are always on.
namespace MbfUtil {
inline bool IsFacetGeometryEnabled() { return true; }
inline void EnableFacetGeometryInSession() {}
} // namespace MbfUtil

namespace Jt::XtUtil {
/// A debug file in the working directory, named after a part; answers 1 when it was written.
int SaveFile(int n, const int* bodies, const char* name, bool nominal);
struct BrepProblem {
    int code = 0;  ///< MB_result or MB_state
    int face = -1; ///< its tag in the B-rep; -1 when it is no single one
};
/// One body a region, or a solid and a sheet, with the faces in their order; faces and edges remember their
/// JT tags. `units` is 1 to 11, or 0 for metres. With option 0x10, faces also join where each has an edge of
/// its own. Answers 0 without bodies when the kernel is off or the B-rep is unsound. With bodies, the problem
/// is why faces that may be meant as a solid are none: MB_TURNED_FACE or MB_EDGES_APART.
int GetMarbelFromJtBrep(const JtBrep& brep, int units, int options, JtVec<int>& bodies,
                        BrepProblem* problem = nullptr);
} // namespace Jt::XtUtil

namespace Jt::FeritXtUtil {
struct FeritGenOption {
    int first = 1, second = 1;
};
/// Always null: STT data come only from files.
SharedPtr<Ferit> GenerateFeritFromXTBrep(JtXTBrep*, const FeritGenOption&, JtVec<int>& faults, bool);
} // namespace Jt::FeritXtUtil

/// Utilities on faces and edges of the kernel; true is success.
namespace JtXTBrepUtil {
bool addXtFaceColor(int face, double red, double green, double blue); ///< replaces, as the next
bool addXtFaceTrans(int face, double translucency);                   ///< 1 - alpha
bool xtFaceColorCB(int face, float (&rgba)[4]);                       ///< false without a colour
int jtFaceTagFromXtFace(int face, int attdef);                        ///< below 0: none
int jtEdgeTagFromXtEdge(int edge, int attdef);
/// The definition of one of the library's own attributes, which it makes when first asked; 0 without a
/// kernel.
int ensureAttdef(const char* name);
bool addXtIdenToXtIdx(int entity, int id); ///< the id by which PMI finds a face or an edge
bool getFaceFromBody(const JtVec<int>& bodies, JtVec<int>& faces);
bool xtFace(JtXTBrep*, JtVec<int>& faces, bool = true);
bool xtEdge(JtXTBrep*, JtVec<int>& edges, bool = true);
bool obtainScaleToXt(int body, double& scale); ///< metres a unit of the part; false when no body says so
bool obtainScaleToXt(JtXTBrep*, double& scale);

// These two work in the units of the part, by the scale of the body: the tolerances that come in and the
// points that go out. A set gets what its bindings ask for.
bool xtBrepFaceTess(const JtVec<int>& faces, JtTriStripSet*, const JtXTBrep::XtBrepTessParams&);
bool xtBrepEdgeTess(const JtVec<int>& edges, JtPolylineSet*, const JtXTBrep::XtBrepTessParams&, bool = false);
} // namespace JtXTBrepUtil
