#include <quill/core/Message.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/journal/Call.h>

using quill::Call;
using quill::post;

// Precise geometry: a part can't hold any of it yet. Whatever asks for some is answered as for a part
// without; whatever would add, convert or tessellate some says that it can't.

namespace {

const char* const owner = VorPart::className;

int none(const VorPart* part, const char* method, int answer = 0) {
    Call call(part, owner, method);
    return call.status(answer);
}

int refuse(const VorPart* part, const char* method) {
    Call call(part, owner, method);
    post(VorInfo::VorERROR, owner, "::", method, "( )\n", "Precise geometry is not supported yet.\n");
    return call.status(0);
}

} // namespace

int VorPart::convertBrep() { return refuse(this, "convertBrep"); }

int VorPart::hasSTT() const { return none(this, "hasSTT"); }
