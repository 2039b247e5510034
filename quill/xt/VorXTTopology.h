#pragma once

#include <quill/xt/VorXTEntity.h>

/// How a body hangs together: body, regions, shells, facades, faces, loops, fins, edges, spokes, vertices.
/// To delete a child takes it out of the model altogether, also from its other parents. A sense is 1 or 0.
class QUILL_API VorXTTopology : public VorXTEntity {
    VOR_CLASS(VorXTTopology, VorXTTOPOLOGY)
    VOR_XT_EQUALITY(VorXTTopology)
};
