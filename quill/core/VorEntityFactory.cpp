/*
 * Releases memory that the library handed out and puts remarks in the journal. Each function opens
 * a Call first and notes its arguments only while that call tests true; both releases answer 1, or
 * 0 with a warning on null.
 */
#include <quill/core/VorEntityFactory.h>

#include <quill/core/Message.h>
#include <quill/journal/Call.h>

#include <cstdlib>

using quill::Call;
using quill::post;

namespace {

int refuseNull() {
    post(VorInfo::VorWARN, "VorEntityFactory::deleteMemory()\n", "NULL pointer detected.\n");
    return 0;
}

} // namespace

int VorEntityFactory::deleteMemory(VorString* memory) {
    Call call(className, "deleteMemory");
    if (call) call.in("memory", memory);
    if (!memory) return call.status(refuseNull());
    // The array form runs each string's destructor, which free would skip.
    delete[] memory;
    return call.status(1);
}

int VorEntityFactory::deleteMemory(void* memory) {
    Call call(className, "deleteMemory");
    if (call) call.in("memory", memory);
    if (!memory) return call.status(refuseNull());
    // Only blocks of the malloc family may come here, never memory from new.
    std::free(memory);
    return call.status(1);
}

void VorEntityFactory::journalComment(const VorString& comment) {
    Call call(className, "journalComment");
    if (call) call.in("comment", comment);
}
