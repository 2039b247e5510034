/*
 * Makes a section or section group take over the planes of a cutting plane symbol and keeps a link
 * between the two. derive checks the pair, notes the section's plane keys, and lets copyPlane or
 * copyPlanes read the symbol and call the setters. Success sets the link; failure puts the noted
 * keys back. Unsetting the link also removes the plane data from the section. The helpers answer
 * with an error text or null, and the public methods turn that into a posted message and a status.
 */
#include <quill/core/Message.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMICuttingPlaneSymbol.h>
#include <quill/pmi/VorPMISectionGroup.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <algorithm>

// A section takes a copy of a symbol's planes through its own setters, so that their rules hold. The link is
// set last and cleared first, since it locks those setters.

using namespace quill;
using namespace quill::pmi;
using Symbol = VorPMICuttingPlaneSymbol;

namespace {

constexpr const char* unreadable = "Failed to get required details of plane from cutting plane symbol.\n";
constexpr const char* unfit = "Failed to set details of plane to section.\n";

// One plane as read from a symbol. The arrays have no values until one of the read functions has
// returned true.
struct Plane {
    double origin[3], xAxis[3], normal[3];

    // For a plane in the symbol's list, chosen by index. The normal is turned only after the read
    // has delivered the side.
    bool readListed(const Symbol& symbol, int index) {
        int side = 1;
        return symbol.getPlane(index, origin, xAxis, normal, side) && face(side);
    }
    // For a symbol whose numPlanes gives 0: the plane is put together from separate getters, and
    // the first that fails ends the read.
    bool readSingle(const Symbol& symbol) {
        int side = 1;
        return symbol.getPlaneOrigin(origin[0], origin[1], origin[2]) &&
               symbol.getPlaneXAxis(xAxis[0], xAxis[1], xAxis[2]) &&
               symbol.getPlaneZAxis(normal[0], normal[1], normal[2]) && symbol.getMaterialSide(side) &&
               face(side);
    }

  private:
    bool face(int materialSide) {
        // Side 0 turns the normal round and other values leave it. (0, 0, 1) becomes (0, 0, -1); a
        // plain minus would make the first two components -0.
        if (materialSide == 0)
            for (double& component : normal) component = 0 - component; // no -0 in the text
        return true;
    }
};

/// The keys that say where a section cuts.
std::vector<PMIPropHash::Entry> planeKeysOf(const _VorPMIPropTableUser& table) {
    // Keys are matched by how they begin, which takes in the keys of a group's planes built on the
    // same starts. The geometry type belongs here because copyPlanes changes it.
    static const JtString starts[] = {"CLIP_POSITION", "CLIP_NORMAL", "CLIP_HATCH_REF_AXIS",
                                      "CLIP_GEOMETRY_TYPE"};
    // The entries are gathered in a list of their own, so derive can remove keys while it goes
    // through them.
    std::vector<PMIPropHash::Entry> found;
    for (const PMIPropHash::Entry& entry : table.entries())
        if (std::ranges::any_of(starts,
                                [&](const JtString& start) { return beginsWith(entry.key->text(), start); }))
            found.push_back(entry);
    return found;
}

// These answer what went wrong, or null.

const char* copyPlane(VorPMISection& section, const Symbol& symbol, int planes,
                      VorPMIPropertyVisibility visibility) {
    // A plain section has room for one plane. A count of 1 reads the list at index 0, and 0 falls
    // back on the single-plane getters.
    if (planes > 1)
        return "Invalid cutting plane symbol. Number of planes does not match expected number for section.\n";
    Plane p;
    if (planes == 1 && !p.readListed(symbol, 0)) return unreadable;
    if (planes == 0 && !p.readSingle(symbol))
        return "Failed to get required details of plane from cutting plane symbol.\n"
               "Plane origin, xaxis, zaxis and material side required.\n";
    const bool fits = section.setPosition(p.origin[0], p.origin[1], p.origin[2], visibility) &&
                      section.setNormal(p.normal[0], p.normal[1], p.normal[2], visibility) &&
                      section.setReferenceAxis(p.xAxis[0], p.xAxis[1], p.xAxis[2], visibility);
    return fits ? nullptr : unfit;
}

const char* copyPlanes(VorPMISectionGroup& group, const Symbol& symbol, int planes,
                       VorPMIPropertyVisibility visibility) {
    if (planes != 2 && planes != 6)
        return "Invalid cutting plane symbol. Number of planes does not match expected number for section "
               "group.\n";
    // setGeometryType keeps the planes when the type stays the same, so they are cleared here
    // first. The group then starts at plane 0, and index i below names the plane just added.
    group.unsetGeometryType();
    // The type must be there before addPlane, which refuses a plane without it and picks its rules
    // by it. Two planes make a parallel pair and six a box.
    group.setGeometryType(planes == 2 ? SectionGroupGeometryPARALLELPLANES : SectionGroupGeometryBOX,
                          visibility);
    for (int i = 0; i < planes; ++i) {
        Plane p;
        if (!p.readListed(symbol, i)) return unreadable;
        // The plane goes in before its axis, since setPlaneReferenceAxis checks the axis with the
        // normal stored under that index.
        if (!group.addPlane(p.origin, p.normal, visibility) ||
            !group.setPlaneReferenceAxis(i, p.xAxis, visibility))
            return unfit;
    }
    return nullptr;
}

VorPMISectionGroup* asGroup(VorPMISection& section) {
    return section.isOfType(VorEntity::VorPMISECTIONGROUP) ? static_cast<VorPMISectionGroup*>(&section)
                                                           : nullptr;
}

// The refusals up to the snapshot come before any change to the table. From there on, a failure
// has to pass through the restoring loops at the end.
const char* derive(VorPMISection& section, Symbol* symbol, VorPMIPropertyVisibility visibility) {
    _VorPMIGenericImpl* data = section.getImpl();
    if (!symbol) return "Invalid null pointer passed to API.\n";
    if (data && data->derivesFrom())
        return "Section is already set to derive from cutting plane symbol.\n"
               "Please call unsetDerivesFromCuttingPlaneSymbol to remove that relation first.\n";
    // A symbol whose type can't be read is refused in the same way as one of another type.
    if (VorPMICuttingPlaneSymbolType type{}; !symbol->getCuttingPlaneSymbol(type) || type != CutterTypePLANE)
        return "Cutting plane symbol must set to PLANE type for section to derive from it.\n";
    if (!data || !sameOwnerNode(&section, symbol))
        return "Cutting plane symbol not on same owning VorUnitHierarchy node as section.\n";

    // Must be taken before copying, because copyPlanes begins by clearing the group.
    const std::vector<PMIPropHash::Entry> before = planeKeysOf(*data);
    int planes = 0;
    symbol->numPlanes(planes);
    VorPMISectionGroup* group = asGroup(section);
    const char* failure = group ? copyPlanes(*group, *symbol, planes, visibility)
                                : copyPlane(section, *symbol, planes, visibility);
    if (!failure) {
        data->setDerivesFrom(symbol);
        return nullptr;
    }
    // Removing comes before putting back, so that keys the failed copy added don't stay. If a box
    // group fails on the second plane of a two-plane symbol, the new type and plane 0 go, and the
    // old type and six planes return. The values are written straight to the table, without the
    // setters' checks.
    for (const auto& [key, value] : planeKeysOf(*data)) data->removeKey(key->text());
    for (const auto& [key, value] : before) data->putAtoms(key->text(), value);
    return failure;
}

} // namespace

int VorPMISection::setDerivesFromCuttingPlaneSymbol(VorPMICuttingPlaneSymbol* derivesFrom,
                                                    VorPMIPropertyVisibility visibility) {
    Call call(this, className, "setDerivesFromCuttingPlaneSymbol");
    if (call) {
        call.in("derivesFrom", derivesFrom);
        call.in("visibility", visibility);
    }
    const char* failure = derive(*this, derivesFrom, visibility);
    if (failure) post(VorInfo::VorERROR, "VorPMISection::setDerivesFromCuttingPlaneSymbol( ).\n", failure);
    return call.status(!failure);
}

int VorPMISection::getDerivesFromCuttingPlaneSymbol(VorPMICuttingPlaneSymbol*& derivesFrom) const {
    Call call(this, className, "getDerivesFromCuttingPlaneSymbol");
    if (call) call.out("derivesFrom", derivesFrom);
    VorPMIEntity* symbol = getImpl() ? getImpl()->derivesFrom() : nullptr;
    // A link to another kind of entity counts as no link: the output is null, a warning is posted
    // and the status is 0.
    derivesFrom =
        symbol && symbol->isOfType(VorPMICUTTINGPLANESYMBOL) ? static_cast<Symbol*>(symbol) : nullptr;
    if (!derivesFrom)
        post(VorInfo::VorWARN, "VorPMISection::getDerivesFromCuttingPlaneSymbol( ).\n",
             "No VorPMICuttingPlaneSymbol located.\n");
    return call.status(derivesFrom != nullptr);
}

int VorPMISection::unsetDerivesFromCuttingPlaneSymbol() {
    Call call(this, className, "unsetDerivesFromCuttingPlaneSymbol");
    // Without a link there is nothing to undo. This succeeds and leaves planes that were set by
    // hand untouched.
    if (!getImpl() || !getImpl()->derivesFrom()) return call.status(1);
    getImpl()->setDerivesFrom(nullptr);
    VorPMISectionGroup* group = asGroup(*this);
    if (!group) return call.status(unsetReferenceAxis() && unsetPosition() && unsetNormal());
    // The planes are counted while their positions are still there. unsetGeometryType takes away
    // positions and normals but not reference axes, so the axes are removed first.
    int planes = 0;
    for (group->numPlanes(planes); planes > 0; --planes) group->unsetPlaneReferenceAxis(0);
    return call.status(group->unsetGeometryType());
}
