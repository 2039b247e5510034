/*
 * Defines the members of the table classes through the included .inc files, and by hand what those
 * rows don't cover. That is the number of columns of an entity and the reference of a table value.
 * The reference goes through the same Access calls as that of a datum, but has no reason to offer.
 */
#include <quill/pmi/VorPMIAnnotationOutline.h>
#include <quill/pmi/VorPMITable.h>
#include <quill/pmi/VorPMITableCell.h>
#include <quill/pmi/VorPMITableColumn.h>
#include <quill/pmi/VorPMITableListValue.h>
#include <quill/pmi/VorPMITableMember.h>
#include <quill/pmi/VorPMITableRow.h>
#include <quill/pmi/VorPMITableValue.h>
#include <quill/pmi/members/SharedRows.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/members/VorPMITableCell.inc>
#include <quill/pmi/members/VorPMITableColumn.inc>
#include <quill/pmi/members/VorPMITableListValue.inc>
#include <quill/pmi/members/VorPMITableMember.inc>
#include <quill/pmi/members/VorPMITableRow.inc>
#include <quill/pmi/members/VorPMITableValue.inc>

unsigned quill::pmi::columnCountOf(const _VorPMIGenericImpl& entity) {
    unsigned count = 0;
    // The type has to be tested first, because the static_cast checks nothing itself.
    if (entity.type() == VorEntity::VorPMITABLE)
        static_cast<const VorPMITable*>(entity.getEntity())->getColumnCount(count);
    return count;
}

int VorPMITableValue::getReference(int& targetId, int& targetType, VorString& targetPath) const {
    targetId = targetType = -1;
    targetPath = VorString();
    Access access = ACCESS(get, VorPMITableValue, Reference);
    if (Call& call = access.call) {
        call.out("targetId", targetId);
        call.out("targetType", targetType);
        call.out("targetPath", targetPath);
    }
    // Access::getReference hands out a reason too; it is dropped here, as the caller has no
    // parameter for it.
    int unused = -1;
    return access.getReference(targetId, targetType, targetPath, unused);
}

int VorPMITableValue::setReference(int targetId, int targetType, const VorString& targetPath,
                                   VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMITableValue, Reference);
    if (Call& call = access.call) {
        call.in("targetId", targetId);
        call.in("targetType", targetType);
        call.in("targetPath", targetPath);
    }
    // The -1 stands where the reason goes and equals reasonUnset.
    return access.setReference(targetId, targetType, targetPath, -1, visibility);
}

int VorPMITableValue::unsetReference() { return ACCESS(unset, VorPMITableValue, Reference).unset(); }
