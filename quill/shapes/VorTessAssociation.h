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
    int buildAssociations(VorEntityList* tsSetList);
    int buildAssociations(MB_BODY_t* mbBodyList, int nBodies, VorEntityList* tsSetList);
    int buildAssociations(VorEntityList* xtBodyList, VorEntityList* tsSetList);
    int buildAssociations(VorBrep* brep, VorEntityList* tsSetList);
    /// Numbers the face groups of the part's tri-strip sets as its precise faces are ordered. Strips without
    /// a group are dropped.
    int applyAssociations(VorPart* part);

    int numTessGroups(int& c) const;
    int getTessGroup(int i, VorTessGroup*& outGrp) const;
    int findTessGroup(VorTessGroup* grp, int& i) const;
    int removeTessGroups(int i, int c); ///< a count of -1 takes the rest
    int addTessGroup(VorTessGroup* grp);
    int hasTessGroup(VorTessGroup* grp) const;
    int removeTessGroup(VorTessGroup* grp);
    int clear();
    int shrink();

    int getGroupByFace(MB_FACE_t face, VorTessGroup*& outGrp) const;
    int getGroupByFace(VorXTFace* face, VorTessGroup*& outGrp) const;
    int getGroupByFace(VorFace* face, VorTessGroup*& outGrp) const;
    int getGroupByFace(VorTriStripSet* tsSet, int setNum, VorTessGroup*& outGrp) const;
};
