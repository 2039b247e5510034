#pragma once

#include <quill/core/VorInfo.h>
#include <quill/pmi/VorPMIEntity.h>
#include <quill/pmi/store/_VorPMIPropTableUser.h>

namespace quill::pmi {

/// The attributes of a generic entity or a model view, under any key. Each method is one whole public call.
struct AttrProperties {
    const VorPMIEntity& holder;
    const char* owner;
    const _VorPMIPropTableUser* table; ///< null for a handle without data

    int get(const VorString& key, VorString& value, int& hidden) const;
    int get(int index, VorString& key, VorString& value, int& hidden) const;

  private:
    int fail(VorInfo::Streams level, const char* brackets, const JtString& why) const;
};

} // namespace quill::pmi
