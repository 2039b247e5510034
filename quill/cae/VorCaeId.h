#pragma once

#include <quill/core/VorEntity.h>

class VorEntityList;
class VorShape;

/// Ties a number of the simulation's mesh to tessellated geometry: a node to a position on shapes, an element
/// to primitives of one shape, or both. Ids belong to VorCaeManager and hold a reference on their shapes.
class QUILL_API VorCaeId : public VorEntity {
    VOR_CLASS(VorCaeId, VorCAEID)

    VOR_ENUM(VorCaeIdType, VorCAE_TYPE_NONE, VorCAE_TYPE_NODAL, VorCAE_TYPE_ELEMENTAL,
             VorCAE_TYPE_ELEMENT_NODAL)

    /// Without such a number these answer 0 and give 2147483647.
    int nodeId(int& id) const;
    int elementId(int& id) const;
    VorCaeIdType type() const;
    int nodeLocation(float*& nodeLocation) const; ///< 3 floats for VorEntityFactory::deleteMemory

    /// Only a nodal id has a list of shapes: tri-strip, line-strip and point sets.
    int addShape(VorShape* shape);
    int remove(VorShape* shape);
    int shapes(VorEntityList*& shapes) const; ///< the id's own list: never release it
};
