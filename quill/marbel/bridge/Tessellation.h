#pragma once

#include <quill/JtBrep/conversion/BodyMesher.h>
#include <quill/marbel/model/Entities.h>
#include <quill/tarn/precise/JtXTBrep.h>

namespace marbel {

/// What the converter takes. A face on a mesh, and one that is unsound, stands there without a surface.
Jt::TrimmedBody trimmedBodyOf(const std::vector<Face*>& faces);
JtBrepTessParams forEngine(const JtXTBrep::XtBrepTessParams& params);

// Lengths come out multiplied by `scale`; those among the parameters are meant after that.

/// Face group i gets face i. Answers the faces that got no triangles. `ahead` may have their meshes.
std::vector<Face*> tessellate(const std::vector<Face*>& faces, const JtXTBrep::XtBrepTessParams& params,
                              double scale, const Jt::SharedPtr<JtTopoMesh>& mesh,
                              Jt::BodyMesher* ahead = nullptr);
std::vector<JtVec3f> tessellate(const Edge& edge, const JtXTBrep::XtBrepTessParams& params, double scale);

/// Three points a triangle, in metres: enough to tell what lies where. The chord is a part of the size.
std::vector<Point> roughTriangles(const std::vector<Face*>& faces, double chord = 2e-3);
Point innerPoint(Face& face); ///< refuses a face that can't be tessellated

} // namespace marbel
