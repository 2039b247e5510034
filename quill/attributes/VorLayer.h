#pragma once

#include <quill/core/VorEntity.h>

/// A numbered layer of the model. Nodes may be on many layers, PMI entities and wires on one. The layer
/// manager owns all layers; a layer forgets its members when they are destroyed.
class QUILL_API VorLayer : public VorEntity {
    VOR_CLASS(VorLayer, VorLAYER)

    int getId(int& nId) const;
    int numMembers() const;
    VorEntity* member(int nIndex) const;
    int add(VorEntity* pEntity);
    int remove(int nStartAt, int nNumItems); ///< a count below 1 takes the rest
    int remove(VorEntity* pEntity);
    int find(VorEntity* pEntity, int& nIndex, int startAt) const;
};
