#pragma once

#include <quill/xt/VorXTBCurve.h>
#include <quill/xt/VorXTBSurf.h>
#include <quill/xt/VorXTBlendSurf.h>
#include <quill/xt/VorXTCircle.h>
#include <quill/xt/VorXTCone.h>
#include <quill/xt/VorXTCylinder.h>
#include <quill/xt/VorXTEllipse.h>
#include <quill/xt/VorXTICurve.h>
#include <quill/xt/VorXTLine.h>
#include <quill/xt/VorXTMesh.h>
#include <quill/xt/VorXTOffset.h>
#include <quill/xt/VorXTPlane.h>
#include <quill/xt/VorXTPoint.h>
#include <quill/xt/VorXTPolyline.h>
#include <quill/xt/VorXTSPCurve.h>
#include <quill/xt/VorXTSphere.h>
#include <quill/xt/VorXTSpun.h>
#include <quill/xt/VorXTSwept.h>
#include <quill/xt/VorXTTorus.h>
#include <quill/xt/session/_VorXTEntity.h>

#include <cstdint>
#include <initializer_list>
#include <memory>

namespace quill {

/// The state of a point, curve or surface. Its values lie in the store alone.
class XTGeometry : public _VorXTEntity {
  public:
    int xtType = 0;
    // What it is built on
    VorEntityPtr<VorXTSurface> surface;
    VorEntityPtr<VorXTCurve> curve;
};

inline XTGeometry& geometryOf(const VorXTGeometry& geometry) {
    return static_cast<XTGeometry&>(_VorXTEntity::of(geometry));
}

class XTValues;

/// One class of geometry.
struct XTClass {
    VorEntity::TypeID type;
    const char* name;
    int itemClass, xtType;
    VorXTGeometry* (*make)();
    std::unique_ptr<XTValues> (*values)(); ///< an empty record; null for a class without values

    // In the XML dump: its element, and its fields in their order there, as attributes and as inner elements.
    const char* element;
    const char *attributes = "", *lists = "";
    // In the text dump: to which width its labels are filled, and what stands around three numbers.
    int labelWidth = 0;
    const char *open = "( ", *close = " )";
};

const XTClass& xtClassOf(VorEntity::TypeID type);
const XTClass* findXTClass(int itemClass); ///< null for one that no public class stands for

/// Some classes of geometry: those that a certain place takes.
class XTClasses {
  public:
    constexpr XTClasses(std::initializer_list<VorEntity::TypeID> types) {
        for (const VorEntity::TypeID type : types) _bits |= bit(type);
    }
    constexpr XTClasses operator+(VorEntity::TypeID type) const {
        XTClasses more = *this;
        more._bits |= bit(type);
        return more;
    }
    constexpr bool has(VorEntity::TypeID type) const { return _bits & bit(type); }

  private:
    static constexpr std::uint32_t bit(VorEntity::TypeID type) {
        return type >= VorEntity::VorXTPOINT && type <= VorEntity::VorXTPOLYLINE
                   ? 1u << (type - VorEntity::VorXTPOINT)
                   : 0;
    }
    std::uint32_t _bits = 0;
};

inline constexpr XTClasses xtPoints{VorEntity::VorXTPOINT};
inline constexpr XTClasses xtSimpleCurves{VorEntity::VorXTLINE, VorEntity::VorXTCIRCLE,
                                          VorEntity::VorXTELLIPSE, VorEntity::VorXTBCURVE};
inline constexpr XTClasses xtBaseCurves = xtSimpleCurves + VorEntity::VorXTICURVE;
inline constexpr XTClasses xtFinCurves{VorEntity::VorXTSPCURVE, VorEntity::VorXTPOLYLINE};
inline constexpr XTClasses xtCurves = xtBaseCurves + VorEntity::VorXTSPCURVE + VorEntity::VorXTPOLYLINE;
inline constexpr XTClasses xtSimpleSurfaces{
    VorEntity::VorXTPLANE,  VorEntity::VorXTCYLINDER, VorEntity::VorXTCONE,
    VorEntity::VorXTSPHERE, VorEntity::VorXTTORUS,    VorEntity::VorXTBSURF,
    VorEntity::VorXTOFFSET, VorEntity::VorXTSWEPT,    VorEntity::VorXTSPUN};
inline constexpr XTClasses xtBaseSurfaces = xtSimpleSurfaces + VorEntity::VorXTBLENDSURF;
inline constexpr XTClasses xtSurfaces = xtBaseSurfaces + VorEntity::VorXTMESH;

} // namespace quill

class _VorXTMesh : public quill::XTObject<VorXTMesh, quill::XTGeometry> {
  public:
    enum Filling { empty, loose, indexed } filling = empty;
    bool hasNormals = false, completed = false;
};

namespace quill {
inline _VorXTMesh& impl(const VorXTMesh& mesh) {
    return static_cast<_VorXTMesh&>(const_cast<VorXTMesh&>(mesh));
}
} // namespace quill
