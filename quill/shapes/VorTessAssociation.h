#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/marbel/VorKernelTags.h>

class VorBrep;
class VorEntityList;
class VorFace;
class VorPart;
class VorTessGroup;
class VorTriStripSet;
class VorXTFace;

/// Ties the precise faces of a model to the strips that tessellate them, and back. Each face and each strip
/// belongs to one group at most.
class QUILL_API VorTessAssociation : public VorRefCounted {
    VOR_CLASS(VorTessAssociation, VorTESSASSOCIATION)

    /// From the face groups of the strips alone, or together with the faces of kernel bodies, XT bodies or a
    /// B-rep.
    virtual int buildAssociations(VorEntityList* tsSetList) = 0;
    virtual int buildAssociations(MB_BODY_t* mbBodyList, int nBodies, VorEntityList* tsSetList) = 0;
    virtual int buildAssociations(VorEntityList* xtBodyList, VorEntityList* tsSetList) = 0;
    virtual int buildAssociations(VorBrep* brep, VorEntityList* tsSetList) = 0;
    /// Numbers the face groups of the part's tri-strip sets as its precise faces are ordered. Strips without
    /// a group are dropped.
    virtual int applyAssociations(VorPart* part) = 0;

    virtual int numTessGroups(int& c) const = 0;
    virtual int getTessGroup(int i, VorTessGroup*& outGrp) const = 0;
    virtual int findTessGroup(VorTessGroup* grp, int& i) const = 0;
    virtual int removeTessGroups(int i, int c) = 0; ///< a count of -1 takes the rest
    virtual int addTessGroup(VorTessGroup* grp) = 0;
    virtual int hasTessGroup(VorTessGroup* grp) const = 0;
    virtual int removeTessGroup(VorTessGroup* grp) = 0;
    virtual int clear() = 0;
    virtual int shrink() = 0;

    virtual int getGroupByFace(MB_FACE_t face, VorTessGroup*& outGrp) const = 0;
    virtual int getGroupByFace(VorXTFace* face, VorTessGroup*& outGrp) const = 0;
    virtual int getGroupByFace(VorFace* face, VorTessGroup*& outGrp) const = 0;
    virtual int getGroupByFace(VorTriStripSet* tsSet, int setNum, VorTessGroup*& outGrp) const = 0;
};
