/*
 * Puts several shapes onto one common vertex pool. The entry point refuses a null or empty list,
 * canMerge() checks every shape, and merge() then joins clones of their meshes and attaches the
 * results to the shapes. A single shape needs no merging and just yields the pool it has. Faults
 * gather in one MergeFaults object along the way, and the caller receives them as a list at the
 * end.
 */
#include <quill/core/Faults.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/journal/Call.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/vertices/_VorVertexPool.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>

using namespace quill;

namespace {

// What went wrong, for the caller's list and as a warning.
class MergeFaults {
  public:
    void add(const std::string& message, VorEntity* shape = nullptr, const FaultContext& context = {}) {
        addFault(_faults.get(),
                 {VorFault::VorVERTEX_POOL_MERGE_FAULT, VorFault::VorERROR_SEVERITY,
                  VorFault::VorVERTEXPOOL_CATEGORY},
                 message.c_str(), shape, context);
        post(VorInfo::VorWARN, "VorVertexPool::mergeShapeVertexPools()", lineEnd, message, lineEnd);
    }
    // Null when nothing went wrong, so the caller gets no empty list.
    VorEntityList* handOut() { return _faults->length() ? _faults.handOut() : nullptr; }

  private:
    VorEntityPtr<_VorEntityList> _faults = new _VorEntityList;
};

// Must pass before merge() runs, which casts each entity with static_cast and uses the result
// unchecked. Stops at the first shape that does not fit.
bool canMerge(const _VorEntityList& shapes, MergeFaults& faults) {
    std::uint64_t bindings = 0;
    for (int i = 0; i < shapes.size(); ++i) {
        VorEntity* entity = shapes.begin()[i];
        const _VorShape* shape = _VorShape::cast(dynamic_cast<VorShape*>(entity));
        const JtVertexShape* core = shape ? shape->getJtShape() : nullptr;
        if (!core) {
            faults.add(
                "At least one entity in 'Shapes' is either NULL or not derived from VorShape. Index: " +
                    std::to_string(i),
                entity, i);
            return false;
        }
        // The first shape sets the bindings that all the others must match.
        if (i == 0) bindings = core->bindings();
        if (core->bindings() != bindings) {
            faults.add("Shape binding are not the same and cannot be merged");
            return false;
        }
    }
    return true;
}

VorVertexPool* merge(const _VorEntityList& shapes, MergeFaults& faults) {
    std::vector<Jt::SharedPtr<JtTopoMesh>> clones;
    for (VorEntity* entity : shapes) {
        const auto mesh = _VorShape::cast(static_cast<VorShape*>(entity))->topoMesh();
        if (!mesh) return nullptr;
        // Work is done on clones, so the shapes still point to their own meshes if the merge
        // fails.
        clones.push_back(mesh.clone());
    }
    const Jt::SharedPtr<JtTopoMesh> master = new JtTriStripTopoMesh(clones[0]->bindings());
    const ScopedTopoMeshWrite lock(master);
    if (!JtTopoMesh::mergePoolList(*master, clones, false)) {
        faults.add("Failed to merge vertex pools");
        return nullptr;
    }

    // Wraps the record pool of the first clone; every shape attached below gets this same wrapper.
    const VorEntityPtr<VorVertexPool> pool = new _VorVertexPool(clones[0]->vtxRecPool().get());
    bool merged = true;
    for (int i = 0; i < shapes.size(); ++i) {
        _VorShape& shape = *_VorShape::cast(static_cast<VorShape*>(shapes.begin()[i]));
        if (shape.getJtShape()->setTopoMesh(clones[std::size_t(i)])) {
            shape.setVertexPool(pool.get());
        } else {
            // The loop goes on after a refusal, so each failing shape gets its own fault. When
            // null is returned, other shapes may already use the merged pool.
            faults.add("Failed to re-attach vertex pools for shape " + std::to_string(i), shapes.begin()[i],
                       i);
            merged = false;
        }
    }
    return merged ? pool.get() : nullptr; // the shapes hold it
}

} // namespace

VorVertexPool* VorVertexPool::mergeShapeVertexPools(VorEntityList* shapes, VorEntityList*& faultsList) {
    Call call("VorEntityFactory", "mergeShapeVertexPools");
    if (call) {
        call.in("shapes", shapes);
        call.out("faultsList", faultsList);
    }
    faultsList = nullptr;
    MergeFaults faults;
    VorVertexPool* pool = nullptr;
    if (!shapes)
        faults.add("Shape list is NULL");
    else if (shapes->length() == 0)
        faults.add("Shape list is empty");
    else if (canMerge(items(*shapes), faults)) {
        // The list is not empty here and canMerge() has passed, so the cast of a single entity
        // holds. getVertexPool() fills pool before the condition tests it.
        if (shapes->length() > 1)
            pool = merge(items(*shapes), faults);
        else if (static_cast<VorShape*>(*items(*shapes).begin())->getVertexPool(pool); !pool)
            faults.add("The vertex pool for a single shape is NULL");
    }
    faultsList = faults.handOut();
    return call.result(pool);
}
