/*
 * Reads and writes the material side, the planes and the curve of a cutting plane symbol as keys
 * in its property table. Each method opens an Access for its row, journals its parameters, and
 * ends with a status. A symbol has either the values of a single plane or a list of planes:
 * addPlane refuses to start a list beside single values, and getMaterialSide refuses to answer for
 * a list.
 */
#include <quill/pmi/VorPMICuttingPlaneSymbol.h>

#include <quill/pmi/views/SharedRows.h>

#include <algorithm>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/views/VorPMICuttingPlaneSymbol.inc>

int VorPMICuttingPlaneSymbol::getMaterialSide(int& materialSide) const {
    Access access = ACCESS(get, VorPMICuttingPlaneSymbol, MaterialSide);
    if (access.call) access.call.out("materialSide", materialSide);
    // Cleared before the first exit, so a failed call leaves 0.
    materialSide = 0;
    if (!access.open()) return access.status(0);
    if (hasPlaneList(access))
        return access.fail("{name}( ).\nFailed to get the material side.\n"
                           "Cutting plane symbol has multiple planes, please use getPlane instead.\n");
    if (access.table().getKeyValue(access.key(), materialSide)) return access.status(1);
    // Reached when no side is stored. A cutter of type CutterTypePLANE then has side 1, while
    // another type, or none, makes the call fail.
    if (int type = 0; !access.table().getKeyValue("type", type) || type != CutterTypePLANE)
        return access.fail();
    materialSide = 1;
    return access.status(1);
}

int VorPMICuttingPlaneSymbol::setMaterialSide(int materialSide, VorPMIPropertyVisibility visibility) {
    return ACCESS(set, VorPMICuttingPlaneSymbol, MaterialSide).set(materialSide, visibility);
}

int VorPMICuttingPlaneSymbol::unsetMaterialSide() {
    return ACCESS(unset, VorPMICuttingPlaneSymbol, MaterialSide).unset();
}

// The list of planes

int VorPMICuttingPlaneSymbol::addPlane(const double origin[3], const double xaxis[3], const double zaxis[3],
                                       int materialSide, VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(add, VorPMICuttingPlaneSymbol, Plane);
    const bool complete = beginInputs(access.call, {{"origin", origin}, {"xaxis", xaxis}, {"zaxis", zaxis}});
    if (access.call) access.call.in("materialSide", materialSide);
    // The check waits until all parameters are in the journal, so that a call with a null array is
    // recorded too.
    if (!complete) return access.fail(nullArray);
    if (!access.openNext()) return access.status(0);
    _VorPMIPropTableUser& table = access.table();
    // The single keys matter only until there is a list. One of them is enough to refuse, before
    // this method has written anything.
    if (!hasPlaneList(access) &&
        std::ranges::any_of(singlePlaneKeys, [&](const char* key) { return table.hasKey(key); }))
        return access.fail("{head}Values have been set already with singular plane API.\n");
    table.setProperty(access.key(), {}, Hidden);
    // Each part has a key of its own, made from the plane's key and a suffix; getPlane reads the
    // same four suffixes.
    writePoint(table, access.key(".origin"), origin, visibility);
    writePoint(table, access.key(".xaxis"), xaxis, visibility);
    writePoint(table, access.key(".zaxis"), zaxis, visibility);
    return access.status(table.setKeyValue(access.key(".materialSide"), materialSide, visibility));
}

int VorPMICuttingPlaneSymbol::numPlanes(int& number) const {
    return Access(*this, "numPlanes", rowVorPMICuttingPlaneSymbolPlane).count(number);
}

int VorPMICuttingPlaneSymbol::getPlane(int index, double origin[3], double xaxis[3], double zaxis[3],
                                       int& materialSide) const {
    Access access = ACCESS(get, VorPMICuttingPlaneSymbol, Plane, index);
    // Arrays that aren't null are zeroed even if another one is null and the call fails.
    const PointOutputs points(access.call, {{"origin", origin}, {"xaxis", xaxis}, {"zaxis", zaxis}});
    if (access.call) access.call.out("materialSide", materialSide);
    materialSide = 0;
    if (!points.complete) return access.fail(nullArray);
    if (!access.open()) return access.status(0);
    const _VorPMIPropTableUser& table = access.table();
    // The parts are read in order, and the first that is missing picks the message and stops the
    // rest. Without ".zaxis", the origin and the x-axis are already filled in, and materialSide is
    // still 0.
    const char* failure =
        !readPoint(table, access.key(".origin"), origin) ? "{head}Failed to get plane origin.\n"
        : !readPoint(table, access.key(".xaxis"), xaxis) ? "{head}Failed to get plane x-axis.\n"
        : !readPoint(table, access.key(".zaxis"), zaxis) ? "{head}Failed to get plane z-axis.\n"
        : !table.getKeyValue(access.key(".materialSide"), materialSide)
            ? "{head}Failed to get plane material side.\n"
            : nullptr;
    return failure ? access.fail({failure, VorInfo::VorERROR}) : access.status(1);
}

int VorPMICuttingPlaneSymbol::unsetPlane(int index) {
    return ACCESS(unset, VorPMICuttingPlaneSymbol, Plane, index).unset();
}

// The curve

int VorPMICuttingPlaneSymbol::getCurveRef(int& dstId, int& dstType, VorString& path) const {
    Access access = ACCESS(get, VorPMICuttingPlaneSymbol, CurveRef);
    LinkOutputs{dstId, dstType, path}.begin(access.call);
    // Receives the fourth value of the reference, which setCurveRef writes as 0 and the caller
    // doesn't get.
    int extra = 0;
    return access.getReference(dstId, dstType, path, extra);
}

int VorPMICuttingPlaneSymbol::setCurveRef(int dstId, int dstType, const VorString& path,
                                          VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMICuttingPlaneSymbol, CurveRef);
    journalCurve(access.call, dstId, dstType, path, visibility);
    // The table is used only if the symbol opens; otherwise the status is 0 and nothing is
    // written.
    return access.status(access.open() &&
                         access.table().setKeyValue(access.key(), dstId, dstType, path, 0, visibility));
}

int VorPMICuttingPlaneSymbol::unsetCurveRef() {
    return ACCESS(unset, VorPMICuttingPlaneSymbol, CurveRef).unset();
}
