#pragma once

#include <quill/journal/Call.h>
#include <quill/pmi/store/_VorPMIEntityImpl.h>

// The parameters by which calls name the other end of a reference.

namespace quill::pmi {

inline void journalLink(Call& call, int dstId, int dstType, const VorString& path, int reason) {
    if (!call) return;
    call.in("dstId", dstId);
    call.in("dstType", dstType);
    call.in("path", path);
    call.in("reason", reason);
}

/// The outputs of a getter. Each comes in two forms, with and without the reason.
struct LinkOutputs {
    int& dstId;
    int& dstType;
    VorString& path;
    int* reason = nullptr;

    /// Names them in the journal and empties the path.
    void begin(Call& call) const {
        if (call) {
            call.out("dstId", dstId);
            call.out("dstType", dstType);
            call.out("path", path);
            if (reason) call.out("reason", *reason);
        }
        path = VorString();
    }
    /// From the reference with that index path in that list; false when there is none.
    bool read(const _VorPMIEntityImpl& entity, const IndexPath& at, int list) const {
        int unwanted = -1, origin = 0;
        return entity.getReferenceByPath(at, dstId, dstType, path, reason ? *reason : unwanted, origin, list);
    }
};

} // namespace quill::pmi
