/*
 * Skips lines that hold no value, a comment silently and a dummy entry after posting its message,
 * with status 0 for both.
 */
#include <quill/config/VorConfigDummyData.h>

#include <quill/config/values/ValueCalls.h>

using namespace quill;

int VorConfigCommentData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    call.skipLine();
    return call.status(0);
}

int VorConfigDummyData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    post(VorInfo::VorWARN, _message, lineEnd);
    call.skipLine();
    return call.status(0);
}
