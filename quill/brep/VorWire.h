#pragma once

#include <quill/brep/VorTopology.h>
#include <quill/core/VorString.h>

class VorCurve;
class VorMaterial;
class VorProperty;
class VorTexImage;
class VorXYZCurve;

/// A curve of a B-rep that belongs to no face, with how it is shown. A setter of such a setting refuses the
/// default: a file keeps only what differs from it.
class QUILL_API VorWire : public VorTopology {
    VOR_CLASS(VorWire, VorWIRE)

    VOR_ENUM(lineType, VorSOLID, VorDASHED, VorDOTTED, VorDASHED_DOTTED, VorDASHED_DOTTED_DOTTED,
             VorLONG_DASHED, VorCENTER_DASHED_DASHED, VorINVISIBLE, VorCENTER_DASHED, VorLONG_DASHED_DOTTED,
             VorLONG_DASHED_DOUBLE_DOTTED, VorLONG_DASHED_TRIPLE_DOTTED, VorLONG_DASHED_DOUBLE_SHORT_DASHED,
             VorUNDULATING, VorSOLID_WITH_ZIGZAGS, VorRAILWAY)
    VOR_ENUM(lineWidth, VorNORMAL, VorTHICK, VorTHIN, VorORIGINAL, VorCUSTOM)

    /// A wire has one curve, the last one set, in an analytic form or as NURBS; a getter makes the other form
    /// from it. Null is refused.
    int setCurve(VorCurve* theCurve);
    int setCurve(VorXYZCurve* xyzCurve);
    int getCurve(VorCurve*& theCurve); ///< the NURBS curve when it is no line, circle or ellipse
    int getCurve(VorXYZCurve*& xyzCurve);
    int getId(int& id) const; ///< 0 when it has none

    int setMaterial(VorMaterial* material);
    int getMaterial(VorMaterial*& material) const;
    int setTexImage(VorTexImage* texImage);
    int getTexImage(VorTexImage*& texImage) const;

    int addProp(VorProperty* prop); ///< it becomes a hidden one
    int numProps(int& numProps) const;
    int numMultiCADProps() const; ///< how often a property or a setting was given
    int getProp(int index, VorString& key, VorProperty*& prop) const;
    int deleteProp(int index);
    int deleteProp(const VorString& key);

    int setName(const VorString& name);
    int getName(VorString& name) const;
    int setVisibility(int visibility);       ///< only 0
    int setReferenceGeom(int referenceGeom); ///< only 1
    void getVisibility(int& visibility) const;
    void getReferenceGeom(int& referenceGeom) const;
    int setDrawStyle(lineType type, lineWidth width,
                     float customWidth = -1); ///< that one goes with VorCUSTOM
    void getDrawStyle(lineType& type, lineWidth& width, float& customWidth) const;
    void getDrawStyle(lineType& type, lineWidth& width) const;
    int setLayer(int layer);
    void getLayer(int& layer) const; ///< -1 for none

    /// By id, curve, material, texture and custom width.
    int operator==(const VorWire& otherWire) const;
    int operator!=(const VorWire& other) const { return !(*this == other); }
};
