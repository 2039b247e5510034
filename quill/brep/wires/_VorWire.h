#pragma once

#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorTexImage.h>
#include <quill/attributes/properties/_VorPropTable.h>
#include <quill/brep/Members.h>
#include <quill/brep/VorAnalyticCurve.h>
#include <quill/brep/VorWire.h>
#include <quill/brep/VorXYZCurve.h>
#include <quill/core/entities/Observers.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/Vectors.h>

#include <array>

class JtLineStyle;
class _VorBrep;

class _VorWire : public VorWire, public _VorSubjectEntity {
  public:
    explicit _VorWire(int id_) : id(id_) {}
    ~_VorWire() override;

    /// Whether a file needs a record for it: it was given a setting or a property, or is on a layer or in a
    /// set.
    bool hasMultiCADData() const;
    Jt::SharedPtr<JtLineStyle> lineStyle() const; ///< null for a solid line of the normal width

    int id; ///< an export gives one to a wire that needs it
    VorEntityPtr<VorXYZCurve> nurbs;
    VorEntityPtr<VorAnalyticCurve> analytic;
    enum class Derived {
        none,
        nurbs,
        analytic
    } derived = Derived::none; ///< the form that was made from the other
    using Points = std::array<JtVec3d, 3>;
    Points analyticPoints() const;
    Points pointsThen = {}; ///< when one form was made from the other
    bool hasMoved() const { return derived != Derived::none && analyticPoints() != pointsThen; }
    VorEntityPtr<VorMaterial> material;
    VorEntityPtr<VorTexImage> texImage;
    _VorPropTable properties;

    VorString name;
    bool visible = true, referenceGeometry = false;
    lineType type = VorSOLID;
    lineWidth width = VorNORMAL;
    float customWidth = -1;
    int layer = -1; ///< while layers aren't managed
    int multiCADCount = 0;
    Jt::Few<_VorBrep*> breps; ///< that it stands in
};

QUILL_IMPL(VorWire)
