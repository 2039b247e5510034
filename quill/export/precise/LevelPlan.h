#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/export/precise/KeptMeshes.h>
#include <quill/shapes/VorTessParams.h>

#include <vector>

class _VorBrep;
class _VorCADExporter;
class _VorPart;

namespace quill {

/// The levels of detail that an export gives to the precise geometry of a part: those that it had in its
/// file, as long as the host asks for no others, or the exporter's. Meshes with CAE results stay whatever is
/// asked.
struct LevelPlan {
    struct Level {
        VorEntityPtr<VorTessParams> params;
        Shapes faces, wires;     ///< that came with the part, and still fit
        bool keepsWires = false; ///< also when none is visible
        bool goesByFile = false; ///< the params are those of the file
    };
    std::vector<Level> levels;
    bool goesByFile = false;
    bool isTold = true; ///< how fine they are
};
LevelPlan planLevels(const _VorCADExporter& exporter, _VorPart& part, const _VorBrep& brep, double diagonal);
LevelPlan planXTLevels(const _VorCADExporter& exporter, _VorPart& part);
LevelPlan planUlpLevels(const _VorCADExporter& exporter, _VorPart& part);

/// A file may have been written without the strips of some.
bool showAllWires(const Shapes& strips, const _VorBrep& brep);
/// Whether the host leaves all that makes a mesh to the parts' files.
bool asksForNone(const _VorCADExporter& exporter);
/// Whether the meshes in a part's file still fit its XT bodies. A body never changes: a host that edits one
/// gives the part another.
bool fitXTMeshes(_VorPart& part);

// A level of detail as the exporter has it

/// Of a JT B-rep: a relative chord becomes one for a body of that size.
VorEntityPtr<VorTessParams> levelOfBrep(const _VorCADExporter& exporter, int level, double diagonal);
VorEntityPtr<VorTessParams> levelOfXT(const _VorCADExporter& exporter, int level);

} // namespace quill
