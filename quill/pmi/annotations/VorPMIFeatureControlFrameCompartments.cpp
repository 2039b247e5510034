/*
 * Manages the datums in the tolerance compartments of a feature control frame, along with the link
 * each may have to a datum feature symbol. The datum's keys live in the table that Access opens,
 * its link in the implementation object, and both are addressed by compartment, group and item.
 * Methods that touch links therefore open Access first, which checks the way to the datum, and
 * then build the index path with datumOf.
 */
#include <quill/pmi/VorPMIFeatureControlFrame.h>
#include <quill/pmi/VorPMIFeatureControlFrameIndicator.h>
#include <quill/pmi/accessors/Links.h>
#include <quill/pmi/annotations/SharedRows.h>

using namespace quill;
using namespace quill::pmi;
using Frame = VorPMIFeatureControlFrame;

#include <quill/pmi/annotations/VorPMIFeatureControlFrameCompartments.inc>

// A datum is a group of keys, and its link a reference whose index path names compartment, group and place.
// The two must move together.

static IndexPath datumOf(const Access& access) { return {access.index(0), access.index(1), access.index(2)}; }

int Frame::addToleranceCompartmentDatum(int tc, VorPMIFCFDatumGroup dg) {
    return ACCESS(add, VorPMIFeatureControlFrame, ToleranceCompartmentDatum, tc, dg).appendItem();
}

int Frame::numToleranceCompartmentDatum(int tc, VorPMIFCFDatumGroup dg, int& number) const {
    return ACCESS(num, VorPMIFeatureControlFrame, ToleranceCompartmentDatum, tc, dg).count(number);
}

int Frame::unsetToleranceCompartmentDatum(int tc, VorPMIFCFDatumGroup dg, int datumItem) {
    Access access = ACCESS(unset, VorPMIFeatureControlFrame, ToleranceCompartmentDatum, tc, dg, datumItem);
    // Links go first, and the keys are removed only if that succeeded, so a failure there leaves
    // the datum's keys in place. For compartment 0, group value 1 and item 2 the path is {0, 1,
    // 2}.
    return access.status(access.open() && getImpl()->unsetReferencesOf(datumOf(access), datumLinks) &&
                         access.table().removePath(access.key()));
}

int Frame::setToleranceCompartmentDatumReference(int tc, VorPMIFCFDatumGroup dg, int datumItem, int dstId,
                                                 int dstType, const VorString& path, int reason) {
    Access access =
        ACCESS(set, VorPMIFeatureControlFrame, ToleranceCompartmentDatumReference, tc, dg, datumItem);
    journalLink(access.call, dstId, dstType, path, reason);
    // Needs no data, so a wrong kind of target is refused before the datum is even looked up.
    if (dstType != endDatumFeatureSymbol)
        return access.fail("{name}.\nReference must be to a Datum Feature Symbol\n");
    // Must come before getImpl() is dereferenced below.
    if (!access.open()) return access.status(0);
    _VorPMIGenericImpl& data = *getImpl();
    // One path serves both adding and deleting. A datum that already had a link has two under this
    // path for a moment, until the last step removes the earlier one.
    const IndexPath datum = datumOf(access);
    if (!data.addReference(dstId, dstType, path, reason, false, 1, datum))
        return access.fail("{name}.\nFailed to add reference");
    // Only now, so that a link that is refused doesn't cost the datum the one it has.
    return access.status(data.deleteReferencesAt(datum, datumLinks, 1));
}

// Serves both public getters, which differ only in whether link has somewhere to put the reason.
// They journal under the same method name.
static int getLink(const Frame& frame, int tc, VorPMIFCFDatumGroup dg, int datumItem,
                   const LinkOutputs& link) {
    Access access(frame, "getToleranceCompartmentDatumReference",
                  rowVorPMIFeatureControlFrameToleranceCompartmentDatumReference, {tc, dg, datumItem});
    link.begin(access.call);
    if (!access.open()) return access.status(0);
    return link.read(*frame.getImpl(), datumOf(access), datumLinks) ? access.status(1) : access.fail();
}

int Frame::getToleranceCompartmentDatumReference(int tc, VorPMIFCFDatumGroup dg, int datumItem, int& dstId,
                                                 int& dstType, VorString& path, int& reason) const {
    return getLink(*this, tc, dg, datumItem, {dstId, dstType, path, &reason});
}

int Frame::getToleranceCompartmentDatumReference(int tc, VorPMIFCFDatumGroup dg, int datumItem, int& dstId,
                                                 int& dstType, VorString& path) const {
    return getLink(*this, tc, dg, datumItem, {dstId, dstType, path});
}

int Frame::unsetToleranceCompartmentDatumReference(int tc, VorPMIFCFDatumGroup dg, int datumItem) {
    Access access =
        ACCESS(unset, VorPMIFeatureControlFrame, ToleranceCompartmentDatumReference, tc, dg, datumItem);
    // Removes the link alone; the datum's keys stay, so it can be given another reference later.
    return access.status(access.open() && getImpl()->deleteReferencesAt(datumOf(access), datumLinks));
}
