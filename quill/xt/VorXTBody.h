#pragma once

#include <quill/core/VorString.h>
#include <quill/marbel/VorKernelTags.h>
#include <quill/xt/VorXTTopology.h>

class VorEntityList;
class VorTessParams;
class VorXTBodyMoniker;
class VorXTRegion;

/// A solid, a sheet or a wire. The kernel works on copies of it, its kernel bodies, which are prepared when
/// the body is checked, tessellated or put on a part. After an edit, put it on the part again.
class QUILL_API VorXTBody : public VorXTTopology {
    VOR_CLASS(VorXTBody, VorXTBODY)
    VOR_XT_EQUALITY(VorXTBody)

    VOR_ENUM(VorXTBodyType, VorBODY_TYPE_UNKNOWN, VorBODY_TYPE_MINIMUM, VorBODY_TYPE_ACORN, VorBODY_TYPE_WIRE,
             VorBODY_TYPE_SHEET, VorBODY_TYPE_SOLID, VorBODY_TYPE_GENERAL, VorBODY_TYPE_COMPOUND)
    VOR_ENUM(VorXTFacetGeometryType, VorFACET_GEOMETRY_TYPE_UNKNOWN, VorFACET_GEOMETRY_TYPE_NONE,
             VorFACET_GEOMETRY_TYPE_ALL, VorFACET_GEOMETRY_TYPE_MIXED)

    int addChild(VorXTRegion* region, int& error);
    int insertChild(VorXTRegion* region, VorXTRegion* previous, int& error); ///< first when previous is null
    int insertChild(VorXTRegion* region, int position, int& error);
    int getChild(VorXTRegion*& region, int index, int& error) const;
    int deleteChild(int index, int& error);
    int numChildren(int& error) const;

    int texCoordGenerationON(int& error);
    int texCoordGenerationOFF(int& error);
    /// One switch for the whole process, whichever body is asked.
    int setWriteNominalGeom(bool writeNominalGeom, int& error);
    int getWriteNominalGeom(bool& writeNominalGeom, int& error) const;

    /// The host's number for the body, -1 when there is none. That of a kernel body must be above 0.
    int setBodyId(int bodyId, int& error);
    int getBodyId(int& bodyId, int& error) const;
    static int setBodyId(MB_BODY_t XTBody, int bodyId, int& error);
    static int getBodyId(MB_BODY_t XTBody, int& bodyId, int& error);

    /// The widest gap that the preparation closes; 0.01 mm at first.
    int setCleaningTolerance(VorUnits units, double tolerance, int& error);
    int setCleaningTolerance(double tolerance, int& error);
    int getCleaningTolerance(VorUnits units, double& tolerance, int& error) const;
    int getCleaningTolerance(double& tolerance, int& error) const;

    /// Both answer 1 when they could look, and give VorXTFaults in the caller's list or a new one. The first
    /// checks the kernel's copy, so after an edit call VorPart::setBody before it. The second needs no copy.
    int checkValidity(int& numFaults, VorEntityList*& pFaultsList, int& error);
    int checkXTBody(int& numFaults, VorEntityList*& pFaultsList, int& error) const;
    int findType(VorXTBodyType& type, int& error) const;
    int findFacetGeometryType(VorXTFacetGeometryType& type, int& error) const; ///< of the kernel bodies

    /// Listings for people and for tools. An empty name gives VorXTBodyInfo.out and VorXTBodyInfo.xml.
    int print(VorUnits units, const VorString& outputFile, int& error) const;
    int print(const VorString& outputFile, int& error) const;
    int printXML(VorUnits units, const VorString& outputFile, int& error) const;
    int printXML(const VorString& outputFile, int& error) const;

    /// One VorTriStripSet for each look of the faces. The angular tolerance is in radians.
    int tessellate(VorUnits units, const VorTessParams* params, VorEntityList*& tessResults,
                   VorEntityList*& pFaultsList);
    int tessellate(const VorTessParams* params, VorEntityList*& tessResults, VorEntityList*& pFaultsList);
    int tessellate(VorUnits units, const VorTessParams* params, VorEntityList*& tessResults);
    int tessellate(const VorTessParams* params, VorEntityList*& tessResults);
    static int tessellate(VorUnits units, MB_BODY_t body, const VorTessParams* params,
                          VorEntityList*& tessResult, VorEntityList*& pFaultsList);
    static int tessellate(MB_BODY_t body, const VorTessParams* params, VorEntityList*& tessResult,
                          VorEntityList*& pFaultsList);
    static int tessellate(VorUnits units, MB_BODY_t body, const VorTessParams* params,
                          VorEntityList*& tessResult);
    static int tessellate(MB_BODY_t body, const VorTessParams* params, VorEntityList*& tessResult);

    /// Monikers are written only when every face of every body of the part has one.
    int addBodyMoniker(VorXTBodyMoniker* bodyMoniker);
    int numBodyMonikers() const;
    int getBodyMoniker(VorXTBodyMoniker*& bodyMoniker, int index) const;
    int deleteBodyMoniker(int index);
};
