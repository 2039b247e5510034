/*
 * Describes the kinds of primitive definition in one constexpr table, so that a creator needs
 * little more than a type id. A row joins the public class, the function that makes its object,
 * the names for messages, the core kind, the caps and the fields with their rules. The two
 * findDefKind functions look up a row, by type id or from a core primitive. The order of the names
 * within the fields matters, as the creators list their values in the same order.
 */
#include <quill/JtBrep/primitives/LoopPrimitives.h>
#include <quill/advprim/VorAdvPrimAreaDef.h>
#include <quill/advprim/VorAdvPrimBoxDef.h>
#include <quill/advprim/VorAdvPrimConeDef.h>
#include <quill/advprim/VorAdvPrimCylinderDef.h>
#include <quill/advprim/VorAdvPrimCylinderPipeDef.h>
#include <quill/advprim/VorAdvPrimDiskDef.h>
#include <quill/advprim/VorAdvPrimExtrudedAreaDef.h>
#include <quill/advprim/VorAdvPrimExtrudedProfileDef.h>
#include <quill/advprim/VorAdvPrimNullDef.h>
#include <quill/advprim/VorAdvPrimRevolvedAreaDef.h>
#include <quill/advprim/VorAdvPrimRevolvedProfileDef.h>
#include <quill/advprim/VorAdvPrimRingDef.h>
#include <quill/advprim/VorAdvPrimSphereDef.h>
#include <quill/advprim/VorAdvPrimTorusDef.h>
#include <quill/advprim/VorAdvPrimTorusPipeDef.h>
#include <quill/advprim/_VorAdvPrimDef.h>

namespace quill {
namespace {

// Each rule is written so that it refuses what is no number.
bool any(const double*) { return true; }
bool positive(const double* v) { return v[0] > 0; }
bool notNegative(const double* v) { return v[0] >= 0; }
// v[0] is the outer radius and v[1] the inner one: 5, 3 passes, while 3, 3 and 5, 0 don't.
bool nested(const double* v) { return v[0] > v[1] && v[1] > 0; }
// Reads three numbers, with the pair starting at v[1]. The first isn't compared with the others,
// so 1, 3, 2 passes.
bool positiveAndNested(const double* v) { return positive(v) && nested(v + 1); }
// The upper limit is the quarter turn after rounding to float, not the double constant itself;
// using that one would move the limit in about the eighth digit.
bool acute(const double* v) { return v[0] > 0 && v[0] < double(float(Jt::quarterTurn)); }
bool upToFullTurn(const double* v) { return v[0] > 0 && v[0] <= Jt::fullTurn; }
// Works on the squared length, which underflows for tiny vectors: components of 1e-200 give a
// square of 0, and the vector is refused like a null one.
bool hasLength(const double* v) { return dot(JtVec3d::from(v), JtVec3d::from(v)) > 0; }
bool isUnit(const double* v) { return Jt::isUnitVector(JtVec3d::from(v)); }

constexpr DefField radius{"setRadius", {"radius"}, positive};
constexpr DefField height{"setHeight", {"height"}, positive};
// One field with two names, because nested has to see both numbers side by side.
constexpr DefField radii{"setOuterRadius", {"outerRadius", "innerRadius"}, nested};
constexpr DefField bend{"setAngle", {"angle"}, any};

// The trailing 3 marks a vector of three numbers; fields of single numbers leave it out.
constexpr DefField box[] = {{"setTopOrigin", {"topOrigin"}, any, 3},
                            {"setXBaseSize", {"xBaseSize"}, positive},
                            {"setYBaseSize", {"yBaseSize"}, positive},
                            {"setXTopSize", {"xTopSize"}, positive},
                            {"setYTopSize", {"yTopSize"}, positive}};
// Has a radius field of its own, as the shared one would refuse the 0 of an apex.
constexpr DefField cone[] = {
    {"setRadius", {"radius"}, notNegative}, {"setSemiAngle", {"semiAngle"}, acute}, height};
constexpr DefField sphere[] = {
    radius, {"setStartAngle", {"startAngle"}, any}, {"setEndAngle", {"endAngle"}, any}};
constexpr DefField cylinder[] = {radius, height};
constexpr DefField cylinderPipe[] = {radii, height};
constexpr DefField torus[] = {{"setMajRadius", {"majRadius", "minRadius"}, nested}, bend};
constexpr DefField torusPipe[] = {
    {"setMajRadius", {"majRadius", "minOuterRadius", "minInnerRadius"}, positiveAndNested}, bend};
constexpr DefField disk[] = {radius};
constexpr DefField ring[] = {radii};
constexpr DefField extruded[] = {{"setPath", {"path"}, hasLength, 3}};
// The angle can't be the shared bend field, which accepts whatever it is given.
constexpr DefField revolved[] = {{"setRevolvingPoint", {"revPoint"}, any, 3},
                                 {"setRevolvingDir", {"revDir"}, isUnit, 3},
                                 {"setAngle", {"angle"}, upToFullTurn}};
constexpr DefField null[] = {{"", {"nFaces"}, positive}};

// Joins the public face and the data in one object, with one class for each Public. Public stands
// first among the bases, so it is constructed before _VorAdvPrimDef receives *this.
template <class Public> class Definition final : public Public, public _VorAdvPrimDef {
  public:
    explicit Definition(const DefKind& kind) : _VorAdvPrimDef(*this, kind) {}

  private:
    // Const methods of the public class reach the data this way too, hence the const_cast.
    _VorAdvPrimDef* part() const override { return const_cast<Definition*>(this); }
};

using E = VorEntity;
using K = Jt::PrimKind;
using enum DefKind::Caps;
using enum DefKind::Section;

template <class Public>
constexpr DefKind row(E::TypeID type, const char* creator, const char* word, K coreKind,
                      std::span<const DefField> fields, DefKind::Caps caps,
                      DefKind::Section section = plain) {
    // Captures nothing, so it can be stored as a plain function in a constexpr row; the class it
    // makes is fixed by Public.
    const auto make = [](const DefKind& kind) -> VorAdvPrimDef* { return new Definition<Public>(kind); };
    return {type, Public::className, make, creator, word, coreKind, fields, caps, section};
}

// The core kinds extruded and revolved stand here twice, once for areas and once for profiles, and
// the section tells them apart. Type ids must stay unique, because the lookup takes the first
// match.
constexpr DefKind kinds[] = {
    row<VorAdvPrimBoxDef>(E::VorADVPRIMBOXDEF, "createAdvPrimBox", "box", K::box, box, asGiven),
    row<VorAdvPrimConeDef>(E::VorADVPRIMCONEDEF, "createAdvPrimCone", "cone", K::cone, cone, asGiven),
    row<VorAdvPrimSphereDef>(E::VorADVPRIMSPHEREDEF, "createAdvPrimSphere", "sphere", K::sphere, sphere,
                             asGiven),
    row<VorAdvPrimCylinderDef>(E::VorADVPRIMCYLINDERDEF, "createAdvPrimCylinder", "cylinder", K::cylinder,
                               cylinder, asGiven),
    row<VorAdvPrimCylinderPipeDef>(E::VorADVPRIMCYLINDERPIPEDEF, "createAdvPrimCylinderPipe", "cylinder pipe",
                                   K::cylinderPipe, cylinderPipe, asGiven),
    row<VorAdvPrimTorusDef>(E::VorADVPRIMTORUSDEF, "createAdvPrimTorus", "torus", K::torus, torus, asGiven),
    row<VorAdvPrimTorusPipeDef>(E::VorADVPRIMTORUSPIPEDEF, "createAdvPrimTorusPipe", "torus pipe",
                                K::torusPipe, torusPipe, asGiven),
    row<VorAdvPrimDiskDef>(E::VorADVPRIMDISKDEF, "createAdvPrimDisk", "disk", K::disk, disk, never),
    row<VorAdvPrimRingDef>(E::VorADVPRIMRINGDEF, "createAdvPrimRing", "ring", K::ring, ring, never),
    row<VorAdvPrimAreaDef>(E::VorADVPRIMAREADEF, "createAdvPrimArea", "area", K::area, {}, never, loops),
    row<VorAdvPrimExtrudedAreaDef>(E::VorADVPRIMEXTRUDEDAREADEF, "createAdvPrimExtrudedArea", "extruded area",
                                   K::extruded, extruded, asFlag, loops),
    row<VorAdvPrimRevolvedAreaDef>(E::VorADVPRIMREVOLVEDAREADEF, "createAdvPrimRevolvedArea", "revolved area",
                                   K::revolved, revolved, asGiven, loops),
    row<VorAdvPrimExtrudedProfileDef>(E::VorADVPRIMEXTRUDEDPROFILEDEF, "createAdvPrimExtrudedProfile",
                                      nullptr, K::extruded, extruded, never, profile),
    row<VorAdvPrimRevolvedProfileDef>(E::VorADVPRIMREVOLVEDPROFILEDEF, "createAdvPrimRevolveProfile", nullptr,
                                      K::revolved, revolved, never, profile),
    row<VorAdvPrimNullDef>(E::VorADVPRIMNULLDEF, nullptr, nullptr, K::null, null, never)};

} // namespace

// Null for a type without a row, such as that of VorAdvPrimAreaBaseDef.
const DefKind* findDefKind(VorEntity::TypeID type) {
    for (const DefKind& kind : kinds)
        if (kind.type == type) return &kind;
    return nullptr;
}

const DefKind* findDefKind(const Jt::AecPrimitive<double>& primitive) {
    const K coreKind = primitive.kind();
    for (const DefKind& kind : kinds) {
        if (kind.coreKind != coreKind) continue;
        // Plain kinds match by core kind alone, and that test has to come first, since the cast
        // below needs a primitive with loops. An extruded primitive with isArea false passes over
        // the area row, where false meets true, and matches the profile row, where both sides are
        // false.
        if (kind.section == plain ||
            static_cast<const Jt::LoopPrimitive&>(primitive).loops.isArea == (kind.section == loops))
            return &kind;
    }
    return nullptr;
}

} // namespace quill
