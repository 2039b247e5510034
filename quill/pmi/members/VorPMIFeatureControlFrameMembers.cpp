/*
 * Defines the members of the classes of feature control frames, most of them through the included
 * .inc files. The reference of a datum is written by hand, because its one property travels as
 * four values: id, type, path and reason. Each method opens an Access, tells its call about the
 * arguments and leaves the work to the Access.
 */
#include <quill/pmi/VorPMIFeatureControlFrameDatumGroup.h>
#include <quill/pmi/VorPMIFeatureControlFrameDatumReference.h>
#include <quill/pmi/VorPMIFeatureControlFrameIndicator.h>
#include <quill/pmi/VorPMIText.h>
#include <quill/pmi/accessors/Links.h>
#include <quill/pmi/members/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/members/VorPMIFeatureControlFrameDatumGroup.inc>
#include <quill/pmi/members/VorPMIFeatureControlFrameDatumReference.inc>
#include <quill/pmi/members/VorPMIFeatureControlFrameIndicator.inc>

using Datum = VorPMIFeatureControlFrameDatumReference;

int Datum::getReference(int& dstId, int& dstType, VorString& path, int& reason) const {
    // These values mean that nothing is known, and they are set before the first step that can
    // fail.
    dstId = dstType = reason = -1;
    path = VorString();
    Access access = ACCESS(get, VorPMIFeatureControlFrameDatumReference, Reference);
    LinkOutputs{dstId, dstType, path, &reason}.begin(access.call);
    return access.getReference(dstId, dstType, path, reason);
}

int Datum::setReference(int dstId, int dstType, const VorString& path, int reason,
                        VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIFeatureControlFrameDatumReference, Reference);
    journalLink(access.call, dstId, dstType, path, reason);
    return access.setReference(dstId, dstType, path, reason, visibility);
}

int Datum::unsetReference() {
    return ACCESS(unset, VorPMIFeatureControlFrameDatumReference, Reference).unset();
}
