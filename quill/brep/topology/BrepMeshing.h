#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/Vectors.h>

#include <cstdint>
#include <set>
#include <span>
#include <string>

class JtBrep;
class JtBrepXYZCurve;
class VorEntityList;
class VorLineStripSet;
class VorTessParams;
class VorWire;

namespace quill {

/// The last B-rep stays ready for another mesh. Its owner says when it ends.
void forgetMeshedBrep(const JtBrep* brep);
void forgetMeshesOfBreps(); ///< those that were ordered, and what was begun for a box
JtBox3d boxBeforeMeshes(const Jt::SharedPtr<JtBrep>& brep);

std::string describeFace(const JtBrep& brep, int tag); ///< "Face 3", or "Face 3 (id 57)"

/// What is said of the faces that are missing in the meshes of a part: once of each, whatever the levels.
struct LostFaces {
    std::string part; ///< its name, if that is known
    std::set<int> known;

    std::string textOf(int face, const std::string& name, bool hasSurface); ///< empty for a known one
};

/// Adds one strip to the set, which is made when there is none. Failures are posted, and recorded where there
/// is a list.
int tessellateCurve(const VorTessParams* params, JtBrepXYZCurve* curve, VorEntityPtr<VorLineStripSet>& set,
                    VorEntity* context, VorEntityList* faults);
int singleWireTessellate(VorEntity* brep, VorWire& wire, const VorTessParams* params,
                         VorEntityPtr<VorLineStripSet>& set, VorEntityList* faults);

} // namespace quill
