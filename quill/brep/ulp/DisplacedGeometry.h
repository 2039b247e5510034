#pragma once

#include <quill/hierarchy/part/_VorPart.h>
#include <quill/tarn/precise/JtXTBrep.h>

namespace quill {

/// What an export has taken off a part, in whose file the light form stands alone. It stays with that form,
/// so that a later export which wants the rest still finds it.
struct DisplacedGeometry {
    ~DisplacedGeometry();

    VorEntityPtr<VorBrep> brep;
    Jt::SharedPtr<JtXTBrep> bodies;
    _VorPart::Levels shapes, solids;
    bool areMeshesKept = false; ///< LevelsInFile::areKept before that
};

/// Takes off all geometry but the light form. `bodies` are the part's own while an export works on a copy.
void displaceGeometry(_VorPart& part, const Jt::SharedPtr<JtXTBrep>& bodies);
/// Nothing when there is none, or the host has replaced it since.
void putBackGeometry(_VorPart& part);

} // namespace quill
