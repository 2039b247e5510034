#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/marbel/VorKernelTags.h>

class VorEntityList;
class VorFace;
class VorLineStripSet;
class VorTessAssociation;
class VorTriStripSet;
class VorXTFace;
enum VorUnits : int;

/// The strips of one tri-strip set that tessellate one precise face. While the group belongs to an
/// association its strips and its face are fixed.
class QUILL_API VorTessGroup : public VorRefCounted {
    VOR_CLASS(VorTessGroup, VorTESSGROUP)

    VOR_ENUM(FaceType, tFaceNone, tFaceVorFace, tFaceVorXTFace, tFaceMBFace)

    virtual VorTessAssociation* parent() const = 0;
    virtual int getTriStripSet(VorTriStripSet*& outTSSet) const = 0;
    virtual int setTriStripSet(VorTriStripSet* tsset) = 0; ///< empties the list of strips

    /// The strips by their numbers in the set, in increasing order.
    virtual int getNumSets(int& numSets) const = 0;
    virtual int getSetNum(int i, int& setNum) const = 0;
    virtual int addSetNum(int setNum) = 0;

    virtual int hasFace() const = 0;
    virtual int getFaceType(FaceType& outType) const = 0;
    virtual int getFace(MB_FACE_t& outFace) const = 0;
    virtual int getFace(VorXTFace*& outFace) const = 0;
    virtual int getFace(VorFace*& outFace) const = 0;
    virtual int setFace(MB_FACE_t face) = 0;
    virtual int setFace(VorXTFace* face) = 0;
    virtual int setFace(VorFace* face) = 0;

    /// The border of the strips as polylines, each with the precise edge that it follows.
    virtual int getBoundaryEdges(int*& outPreciseEdges, VorLineStripSet*& outEdges, VorUnits unit) = 0;
    virtual int getBoundaryEdges(VorEntityList*& outPreciseEdges, VorLineStripSet*& outEdges,
                                 VorUnits unit) = 0;
    virtual int getBoundaryEdges(VorLineStripSet*& outEdges) = 0;

    /// 1 when the strips lie where the face does. A positive eps is a part of the face's size, a negative one
    /// a length.
    virtual int verify(VorUnits unit, float eps) = 0;

    /// Same set, same strips, same face.
    bool operator==(const VorTessGroup& grp) const;
    bool operator!=(const VorTessGroup& grp) const { return !(*this == grp); }

    /// One new group for each face group of the tri-strip sets in the list, in the order of their ids. No two
    /// sets may use the same id.
    static int buildGroupList(VorEntityList* tsSetList, VorEntityList*& outGrpList);
};
