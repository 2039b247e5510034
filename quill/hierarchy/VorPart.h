#pragma once

#include <quill/hierarchy/VorUnitHierarchy.h>

class VorAdvPrimSet;
class VorBrep;
class VorEntityList;
class VorPrim;
class VorShape;
class VorTessParams;
class VorWrep;
class VorXTBody;
class _VorPart;

/// A leaf of the product structure: the node that carries geometry. It may hold tessellated shapes in levels
/// of detail, level 0 the finest, and beside them one or more kinds of precise geometry.
class QUILL_API VorPart : public VorUnitHierarchy {
  public:
    VOR_CLASS_TYPE(VorPart, VorPART)

    int setBrep(int brepHandle); ///< one kernel body in place of all; 0 removes them
    int setBrep(VorBrep* brep);
    int getBrep(int index, int& brepHandle);
    int getBrep(VorBrep*& brep);
    int convertBrep();
    int tessellateVorBrep(const VorTessParams* TessParams, VorEntityList*& TessResults);

    int numXtBodies(int& numBodies);
    int generateXTBodiesForEditing();
    int setBody(VorXTBody* xtBody, VorEntityList*& pFaultsList, int& error);
    int setBody(VorXTBody* xtBody, int& error); ///< one body in place of all
    int addBody(VorXTBody* xtBody, VorEntityList*& pFaultsList, int& error);
    int addBody(VorXTBody* xtBody, int& error);
    int getBody(int index, VorXTBody*& xtBody, int& error);
    int getBodies(VorEntityList*& xtBodies); ///< a new list, the caller's
    int tessellateXTBodies(const VorTessParams* tessParams, VorEntityList*& tessResults,
                           VorEntityList*& pFaultsList);
    int tessellateXTBodies(const VorTessParams* tessParams, VorEntityList*& tessResults);
    int addBrep(int brepHandle);
    int getBreps(int*& brepHandles, int& nBreps); ///< the caller frees the array
    int tessellateXTBrep(const VorTessParams* tessParams, VorEntityList*& tessResults,
                         VorEntityList*& pFaultsList);
    int tessellateXTBrep(const VorTessParams* tessParams, VorEntityList*& tessResults);

    int setWrep(VorWrep* wrep);
    int getWrep(VorWrep*& wrep);

    /// Adding to a level makes the levels before it too; they may stay empty. Counts answer -1 for a level
    /// that doesn't exist.
    int addPolyShape(VorShape* theShape, int lodIndex);
    int numPolyLODs();
    int numPolyShapes(int lodIndex);
    int getPolyShape(VorShape*& shape, int lodIndex, int index);
    int deletePolyShape(int lodIndex, int Index);
    int addPrimShape(VorPrim* thePrim, int lodIndex);
    int numPrimLODs();
    int numPrimShapes(int lodIndex);
    int getPrimShape(VorPrim*& prim, int lodIndex, int index);
    int deletePrimShape(int lodIndex, int index);

    int setAdvPrim(VorAdvPrimSet* ThePrim);
    int getAdvPrim(VorAdvPrimSet*& ThePrim);
    int autoNormalsON();
    int autoNormalsOFF();

    /// Reads the part of a file into this one, beside what that holds, with its units. The name stays.
    int loadPart(const VorString& filename);

    /// Makes the light form. The precision, from 0.001 to 0.1, is how many millimetres a point may move so
    /// that free-form curves and surfaces get simpler.
    int generateULP(float precision);
    int hasULP();
    int tessellateULP(const VorTessParams* tessParams, VorEntityList*& tessResult);

    /// The tolerances that a level of detail was made with, in the part's units; the caller owns the object.
    int getTessParams(int lodIndex, VorTessParams*& tessParams);
    int numTessParams(int& NumParams);
    int hasSTT() const;

  protected:
    friend class _VorPart;
    VorPart(_VorHierarchy& block, _VorUnitHierarchy& units) : VorUnitHierarchy(block, units) {}
    ~VorPart() override = default;

  private:
    _VorPart& part();
    const _VorPart& part() const;
};
