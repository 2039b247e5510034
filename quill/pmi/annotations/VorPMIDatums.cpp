/*
 * Manages the references from a datum feature symbol to its datum targets. They are links in the
 * implementation object and not table entries, so the methods use Access for journal, messages and
 * status but count, read and remove through the reference calls. Reading and unsetting first pass
 * hasTarget, which checks the index against the current count.
 */
#include <quill/pmi/VorPMIDatumFeatureSymbol.h>
#include <quill/pmi/VorPMIDatumTarget.h>
#include <quill/pmi/VorPMIDimensionText.h>
#include <quill/pmi/accessors/Links.h>
#include <quill/pmi/annotations/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIDatumFeatureSymbol.inc>
#include <quill/pmi/annotations/VorPMIDatumTarget.inc>

// The targets of a datum are references, each with its place as its index path.

ROW(VorPMIDatumFeatureSymbol, DatumTargetReference, .key = "",
    .fails = {.add = "{head}Failed to add the supplied reference\n",
              .num = "{head}Failed to count number of DatumTargetReferences\n"})

int VorPMIDatumFeatureSymbol::addDatumTargetReference(int dstId, int dstType, const VorString& path,
                                                      int reason) {
    Access access = ACCESS(add, VorPMIDatumFeatureSymbol, DatumTargetReference);
    journalLink(access.call, dstId, dstType, path, reason);
    // Checked before the data is touched, so a link to anything but a datum target changes
    // nothing.
    if (dstType != endDatumTarget)
        return access.fail("{name}( ).\nSupplied reference is not to a DatumTarget\n");
    _VorPMIGenericImpl* data = getImpl();
    // The new link's place is the count before it is added: with two targets present it gets the
    // path {2}. The test of data comes first because the arguments dereference it.
    const bool ok =
        data && data->addReference(dstId, dstType, path, reason, false, 1, {data->numReferences(datumLinks)});
    return ok ? access.status(1) : access.fail();
}

int VorPMIDatumFeatureSymbol::numDatumTargetReferences(int& number) const {
    Access access(*this, "numDatumTargetReferences", rowVorPMIDatumFeatureSymbolDatumTargetReference);
    if (access.call) access.call.out("number", number);
    number = getImpl() ? getImpl()->numReferences(datumLinks) : 0;
    return access.status(access.open());
}

// Counts through the public method, which opens an Access of its own within the caller's. With
// three targets the indexes 0 to 2 pass, while -1 and 3 lead to the out-of-bounds message.
static bool hasTarget(const VorPMIDatumFeatureSymbol& symbol, Access& access, int index) {
    int count = 0;
    if (!symbol.numDatumTargetReferences(count)) return false;
    return (index >= 0 && index < count) || access.say({outOfBounds.text, VorInfo::VorERROR});
}

static int getTarget(const VorPMIDatumFeatureSymbol& symbol, int index, const LinkOutputs& link) {
    Access access(symbol, "getDatumTargetReference", rowVorPMIDatumFeatureSymbolDatumTargetReference);
    if (access.call) access.call.in("index", index);
    link.begin(access.call);
    if (!hasTarget(symbol, access, index)) return access.status(0);
    // getImpl() can be dereferenced because an index in range needs a count above 0, which is
    // given only when there is data.
    if (link.read(*symbol.getImpl(), {index}, datumLinks)) return access.status(1);
    // The temporary string lives until the end of the return statement, so the pointer stays valid
    // while fail uses it.
    return access.fail(("{head}Failed to get reference at index " + std::to_string(index) + "\n").c_str());
}

int VorPMIDatumFeatureSymbol::getDatumTargetReference(int index, int& dstId, int& dstType, VorString& path,
                                                      int& reason) const {
    return getTarget(*this, index, {dstId, dstType, path, &reason});
}

int VorPMIDatumFeatureSymbol::getDatumTargetReference(int index, int& dstId, int& dstType,
                                                      VorString& path) const {
    return getTarget(*this, index, {dstId, dstType, path});
}

int VorPMIDatumFeatureSymbol::unsetDatumTargetReference(int index) {
    Access access = ACCESS(unset, VorPMIDatumFeatureSymbol, DatumTargetReference);
    if (access.call) access.call.in("index", index);
    return access.status(hasTarget(*this, access, index) &&
                         getImpl()->unsetReferenceByPath({index}, datumLinks));
}
