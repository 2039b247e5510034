/*
 * Notes the making, the end and the comparison of client data in the journal; equality itself is
 * left to VorEntity, which compares only the types.
 */
#include <quill/core/VorClientData.h>

#include <quill/journal/Call.h>

using quill::Call;

VorClientData::VorClientData() { Call call(this, className, "VorClientData"); }

VorClientData::~VorClientData() { Call call(this, className, "~VorClientData"); }

int VorClientData::operator==(const VorClientData& otherClientData) const {
    Call call(this, className, "operator==");
    if (call) call.in("otherClientData", otherClientData);
    return call.status(VorEntity::operator==(otherClientData));
}
