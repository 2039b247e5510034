#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMICrosshatchPattern;

/// Areas of a surface that other PMI applies to.
class QUILL_API VorPMIRegion : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIRegion, VorPMIREGION)

    VOR_ITEMS(Area, Areas) ///< an area takes its curves with it
    VOR_ITEM_PROPERTY(AreaType, VorPMIRegionArea)
    VOR_ITEM_PROPERTY(AreaDiameter, double)
    VOR_ITEM_PROPERTY(AreaInnerDiameter, double)
    VOR_ITEM_PROPERTY(AreaHeight, double)
    VOR_ITEM_PROPERTY(AreaLength, double)
    VOR_ITEM_PROPERTY(AreaWidth, double)
    VOR_ITEM_PROPERTY(AreaOriginAnchor, VorPMIOriginAnchor)
    VOR_ITEM_POINT(AreaInsidePoint)
    VOR_ITEM_POINT(AreaPlaneOrigin) ///< 0, 0, 0 by default
    VOR_ITEM_POINT(AreaPlaneXAxis)  ///< 1, 0, 0 by default
    VOR_ITEM_POINT(AreaPlaneZAxis)  ///< 0, 0, 1 by default

    // The edges that bound an area, and the faces that the region covers. A reason of -1 takes the usual one.
    int addAreaCurveReference(int areaIndex, int dstId, int dstType, const VorString& path = {},
                              int reason = -1);
    int numAreaCurveReferences(int areaIndex, int& number) const;
    int getAreaCurveReference(int areaIndex, int refIndex, int& dstId, int& dstType, VorString& path,
                              int& reason) const;
    int getAreaCurveReference(int areaIndex, int refIndex, int& dstId, int& dstType, VorString& path) const;
    int unsetAreaCurveReference(int areaIndex, int refIndex);
    int addFace(int dstId, int dstType, const VorString& path = {}, int reason = -1);
    int numFaces(int& count) const;
    int getFace(int index, int& dstId, int& dstType, VorString& path, int& reason) const;
    int getFace(int index, int& dstId, int& dstType, VorString& path) const;
    int unsetFace(int index);
    VOR_PROPERTY(ConformsToFaces, int)

    /// The pattern belongs to this entity, and lives until it is unset.
    int addPattern(VorPMICrosshatchPattern*& createdPattern);
    int getPattern(VorPMICrosshatchPattern*& existingPattern) const;
    int unsetPattern(); ///< 0 when there is none
};
