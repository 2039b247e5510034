/*
 * Sets up, finds and removes extra fields on vertex records, and looks up records by position. A
 * GUID links the field functions: setup gives one to a field, and the others ask the pool for the
 * field by it. The two functions that start from a shape go through its mesh and fail without one.
 */
#include <quill/shapes/vertices/AuxFields.h>

#include <quill/core/text/TextTools.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/mesh/search/BoxTree.h>
#include <quill/tarn/mesh/search/NearestAtom.h>

#include <cfloat>

namespace quill {

// Returned by reference, so a GUID that one caller makes here is seen by all later ones.
JtGUID& recordIdentifierField() {
    static JtGUID guid;
    return guid;
}

int setupAuxVertexField(Jt::AuxVertexField* field, unsigned kind, unsigned char flag, unsigned steps,
                        unsigned char mode, std::span<const int> activeSteps, JtGUID* guid) {
    if (!field) return 0;
    JtGUID fresh;
    if (!guid) guid = &fresh;
    // Comes before the first change to the field, so a failure leaves the field as it was.
    if (guid->isNull() && !guid->createGUID()) return 0;
    field->setGUID(*guid);
    // Only the lowest bit counts: 3 is stored as 1, and 2 as 0.
    field->setFlag(flag & 1);
    field->setKind(kind);
    field->setSteps(steps);
    field->setMode(mode);
    field->setStepMask(true);
    for (int step : activeSteps)
        if (step >= 0) field->activateStep(unsigned(step));
    return 1;
}

bool findAuxField(const JtVertexRecordPool* pool, const JtGUID& guid,
                  Jt::SharedPtr<Jt::AuxVertexField>& field) {
    field = pool ? pool->auxField(guid) : nullptr;
    return bool(field);
}

bool findAuxFieldByGuidText(const JtVertexRecordPool* pool, const JtString& guidText,
                            Jt::SharedPtr<Jt::AuxVertexField>& field) {
    // Cleared first, so that text which is no GUID leaves no earlier field behind.
    field.reset();
    JtGUID guid;
    return plainStringToGuid(guidText, guid) && findAuxField(pool, guid, field);
}

bool unbindAuxField(JtVertexRecordPool* pool, const Jt::AuxVertexField* field) {
    // An exception from the pool becomes false, like a missing pool or field.
    try {
        return pool && field && pool->unbindAuxField(field->guid());
    } catch (const Jt::StdException&) {
        return false;
    }
}

int unbindVertexAuxField(JtShape* shape, const JtGUID& guid) {
    const auto mesh = shape ? shape->topoMesh() : nullptr;
    JtVertexRecordPool* pool = mesh ? mesh->vtxRecPool().get() : nullptr;
    if (!pool) return 0;
    const auto field = pool->auxField(guid);
    if (!field) return 1;
    const bool unbound = unbindAuxField(pool, field.get());
    // The collocated mark is taken off before collocate() runs, since records that differed only
    // in this field may now be equal.
    if (!pool->refusesChanges()) pool->setCollocated(false);
    pool->collocate(true);
    return unbound;
}

bool findCollocatedVertices(JtShape* shape, const float point[3], std::vector<int>& indices) {
    const auto mesh = shape ? shape->topoMesh() : nullptr;
    unsigned atom = 0;
    const JtVec3f at = JtVec3f::from(point);
    if (!mesh || !Jt::nearestAtom(mesh->boxTree(), at, atom)) return false;

    mesh->collocate();
    Jt::TopoMeshConstInternals view;
    mesh->_acquireInternals(view);
    const auto isThere = [&](unsigned record) {
        const float* coords = view.coords + 3 * std::size_t(record);
        // Written as a negated <= so that a NaN coordinate counts as not there.
        for (int i = 0; i < 3; ++i)
            if (!(std::abs(coords[i] - at[i]) <= FLT_EPSILON)) return false;
        return true;
    };
    for (unsigned record : mesh->primIndices(mesh->boxTree().primOfAtom(atom))) {
        if (!isThere(record)) continue;
        indices.push_back(int(record));
        // Follows the chain of equal records until it ends with a negative number or comes round
        // to its start.
        for (int next = view.nextEquivalent(record); next >= 0 && next != int(record);
             next = view.nextEquivalent(unsigned(next)))
            indices.push_back(next);
    }
    return !indices.empty();
}

} // namespace quill
