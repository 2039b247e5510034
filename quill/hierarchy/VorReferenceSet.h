#pragma once

#include <quill/core/VorEntity.h>
#include <quill/core/VorString.h>

class VorAssembly;
class VorPart;

/// A named selection of what one assembly contains: parts, wires of its parts, reference geometry. It belongs
/// to the VorReferenceSetManager and holds no references on its members; a member that is destroyed leaves
/// it.
class QUILL_API VorReferenceSet : public VorEntity {
    VOR_CLASS(VorReferenceSet, VorREFERENCESET)

    /// Which data of a part the set stands for; without a hint its precise data.
    VOR_ENUM(DataHint, VorNOHINT = -1, VorPOINTSET, VorWIREFRAME, VorLIGHTWEIGHT)

    virtual VorAssembly* node() const = 0;
    virtual VorString name() const = 0;
    virtual int setIsModelSet(bool trueFalse) = 0; ///< one set of an assembly may stand for the whole model
    virtual int isModelSet() const = 0;
    virtual int numMembers() const = 0;
    virtual int member(int index, VorPart*& part, DataHint& hint) const = 0;
    virtual VorEntity* member(int index) const = 0;
    /// The part stands in the assembly itself, is marked by setIsComponent and has no PMI. It holds meshes,
    /// which go with VorLIGHTWEIGHT, or one of these: points with VorPOINTSET, wires with VorWIREFRAME,
    /// precise geometry with VorNOHINT or, for its meshes, VorLIGHTWEIGHT.
    virtual int add(VorPart* part, DataHint dataset) = 0;
    virtual int add(VorEntity* entity) = 0;        ///< for a part, its content says which data
    virtual int remove(int index, int number) = 0; ///< a negative number takes the rest
    virtual int remove(VorEntity* entity) = 0;
    virtual int find(VorEntity* entity) const = 0; ///< -1 when it is no member
};
