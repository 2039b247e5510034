#pragma once

#include <quill/tarn/base/JtGUID.h>
#include <quill/tarn/graph/Shapes.h>

/// Gives each record a number of its own, as the meshes of a host have.
inline void number(JtTriStripSet& set) {
    const auto numbers = Jt::make<Jt::AuxVertexField>();
    JtGUID guid;
    guid.createGUID();
    numbers->setGUID(guid);
    numbers->setKind(Jt::AuxVertexField::tInt32);
    numbers->setSteps(1);
    numbers->activateStep(0);
    set.topoMesh()->vtxRecPool()->bindAuxField(numbers);
    for (unsigned i = 0; i < set.topoMesh()->numVtxRecs(); ++i) numbers->ints(0)[i] = int(i) + 1;
}
