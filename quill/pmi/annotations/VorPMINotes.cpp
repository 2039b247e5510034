/*
 * Builds balloons, notes and user-defined symbols from their .inc files and adds setters for type
 * codes and names, where a note goes through the shared pmi::setPMIType and a symbol writes to its
 * own record.
 */
#include <quill/pmi/VorPMIBalloon.h>
#include <quill/pmi/VorPMINote.h>
#include <quill/pmi/VorPMIUserDefinedSymbol.h>
#include <quill/pmi/accessors/Data.h>
#include <quill/pmi/annotations/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIBalloon.inc>
#include <quill/pmi/annotations/VorPMINote.inc>
#include <quill/pmi/annotations/VorPMIUserDefinedSymbol.inc>

int VorPMINote::setPMIType(int type, const VorString& name) {
    return pmi::setPMIType(*this, className, type, name, {256, 257, 258, 777}, {256, "Note"});
}

// No list limits the code here, but an empty name gives 0 and leaves the record as it was. The
// code is kept in 16 bits, so 65537 would be stored as 1.
int VorPMIUserDefinedSymbol::setPMIType(int type, const VorString& name) {
    Call call(this, className, "setPMIType");
    if (call) {
        call.in("pmiType", type);
        call.in("pmiTypeName", name);
    }
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMIUserDefinedSymbol::setPMIType( )\n");
    if (!data || name.isEmpty()) return call.status(0);
    data->pmiData().typeCode = std::uint16_t(type);
    data->pmiData().typeName = core(name);
    return call.status(1);
}

int VorPMIUserDefinedSymbol::setParentPMIType(int type, const VorString& name) {
    Call call(this, className, "setParentPMIType");
    if (call) {
        call.in("parentPMIType", type);
        call.in("parentPMITypeName", name);
    }
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMIUserDefinedSymbol::setParentPMIType( )\n");
    if (!data || name.isEmpty()) return call.status(0);
    // Code and name are written together or not at all, and the symbol's own type stays as it is.
    data->pmiData().parentCode = std::uint16_t(type);
    data->pmiData().parentName = core(name);
    return call.status(1);
}
